// A data frame in memory, for tests.
#pragma once

#include <cstddef>
#include <span>
#include <string_view>
#include <vector>

#include <gtest/gtest.h>

#include "common/bulb_layout.h"
#include "libs/datafile/data_frame.h"
#include "libs/playback/field_place.h"

namespace designer {

// Gives tests a frame that lives in a buffer of their own. SetUpSign has to come first, since
// Record and Put reach into that buffer, and it may be called again for another sign.
class DataFrameTest : public testing::Test {
protected:
    void SetUpSign(uint32_t signRows, uint32_t signColumns, tag_LX_SIGN_COLOR signColor) {
        sign = {signRows, signColumns, signColor};
        settings.SetSizeAndColor(signRows, signColumns, signColor);
        frame = {};  // lets go of the memory
        frame.SetBulbCompInfoPtr(&settings);
        // The settings must be in place before the size is asked for. The empty frame is then
        // written into the buffer and attached to it, so that later changes land in these bytes.
        bytes.assign(frame.BytesRequired(1, 1), {});
        ASSERT_TRUE(frame.CopyEx(bytes, 1, 1));
        ASSERT_TRUE(frame.AttachToFile(bytes));
        platform::FontRecord font;
        font.height = -8;
        std::string_view("Lx Fixed  5 Wide").copy(font.face, sizeof font.face);
        for (auto& each : frame.DataHdr()->fonts) each = font;
    }

    // The reference holds until the next SetUpSign, which fills the buffer anew.
    tag_LX_DATA_FLD& Record(int field) { return frame.DataHdr()->fields[field]; }

    // A text of the first input.
    tag_LX_DATA_FLD& Put(int field, int column, int row, std::string_view sample) {
        tag_LX_DATA_FLD& record = Record(field);
        // Clears what an earlier Put left in the slot.
        record = {};
        record.kind = kInputText;
        record.column = static_cast<uint16_t>(column);
        record.row = static_cast<uint16_t>(row);
        record.font = 1;
        record.textColor = platform::Color{255, 255, 255, 255};
        record.source = {1, static_cast<uint16_t>(sample.size())};
        EXPECT_TRUE(frame.SetFieldSampleText(field, sample));
        return record;
    }

    SignSize sign;
    SLxBulbCompInfo settings;
    std::vector<std::byte> bytes;
    CLxDataFrame frame;
};

}  // namespace designer
