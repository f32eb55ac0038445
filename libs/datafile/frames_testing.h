// Frames for the sequences of tests.
#pragma once

#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "common/four_cc.h"
#include "libs/datafile/include_frame.h"
#include "libs/datafile/sequence_file.h"

// At the end: AddFrame<CLxGphFrame>(file, "grp ").
template <class Frame>
Frame& AddFrame(CLxSequenceFile& file, const char (&kind)[5]) {
    return dynamic_cast<Frame&>(*file.Frame(file.AddFrame(FourCC(kind), -1)));
}

inline CLxIncFrame& AddIncludes(CLxSequenceFile& file, const std::vector<std::string>& paths) {
    auto& frame = AddFrame<CLxIncFrame>(file, "inc ");
    for (const std::string& path : paths) {
        const int field = frame.AddField();
        EXPECT_TRUE(frame.SetFieldPath(field, path) && frame.EnableField(field, true));
    }
    return frame;
}
