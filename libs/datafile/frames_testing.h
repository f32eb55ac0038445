// Frames for the sequences of tests.
#pragma once

#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "common/bulb_layout.h"
#include "common/four_cc.h"
#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/include_frame.h"
#include "libs/datafile/sequence_file.h"
#include "libs/transitions/effects.h"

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

// One second of a sequence whose pictures tell where it is.
struct LitFrame {
    int lit;  // bulbs of each row from the left on; below 0 a frame without a picture
    std::string includes = {};
    std::string_view gradient = {};  // the picture that its entry follows
};

// For a sign of 16 rows and 80 columns.
inline void SaveLitFrames(const std::string& path, const std::vector<LitFrame>& frames,
                          tag_LX_SIGN_COLOR color = LX_MONO1) {
    CLxSequenceFile file;
    EXPECT_TRUE(file.OpenCreate(path, 16, 80, color, LX_LED));
    for (const LitFrame& frame : frames) {
        if (!frame.includes.empty()) {
            AddIncludes(file, {frame.includes});
        } else if (frame.lit < 0) {
            file.AddFrame(FourCC("cmd "), -1);
        } else {
            auto& picture = AddFrame<CLxGphFrame>(file, "grp ");
            picture.GphHdr()->holdTime = kFrameTicksPerSecond;
            picture.GphHdr()->entryEffect = frame.gradient.empty() ? kTransChange : kTransGradient;
            frame.gradient.copy(picture.GphHdr()->gradientMap, sizeof picture.GphHdr()->gradientMap);
            for (size_t row = 0; row < 16; ++row)
                for (int x = 0; x < frame.lit; ++x)
                    picture.BulbData()[row * PlaneRowBytes(80) + static_cast<size_t>(x) / 8] |=
                        std::byte(0x80 >> x % 8);
        }
    }
    EXPECT_TRUE(file.Update()) << file.GetPtrToErrorString();
}
