// What the designer's tests share: a computer with folders for some signs.
#pragma once

#include <string>

#include <gtest/gtest.h>

#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/sequence_file.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "platform/window/loop.h"

namespace designer {

class DesignerTest : public testing::Test {
protected:
    ~DesignerTest() override { platform::FinishWork(); }

    // Of a sequence for that sign, "16x80.Mono1.I". Its folder is there, the file is not.
    static std::string PathFor(const std::string& sign, const std::string& name = "Intro") {
        const std::string folder = "C:\\" + sign + ".Sign";
        platform::MakeFolder(folder);
        platform::MakeFolder(folder + "\\Default.Lib");
        return folder + "\\Default.Lib\\" + name + ".SQX";
    }

    platform::TestRoot m_root;
};

// The number that a test gave a graphic frame as its hold time, to know it again.
inline uint32_t MarkOf(CLxFrame* frame) {
    auto* graphic = dynamic_cast<CLxGphFrame*>(frame);
    return graphic ? graphic->GphHdr()->holdTime : 0;
}

}  // namespace designer
