#include "platform/picture/picture_file.h"

#include <gtest/gtest.h>

#include "platform/picture/picture_testing.h"

namespace platform {
namespace {

TEST(PictureFile, WhatIsWrittenIsReadAgain) {
    for (int bits : {1, 4, 8, 16, 24}) {
        Bitmap picture = Gradient(41, 13, bits);
        for (const std::string& file : {WriteBmp(picture), WritePng(picture)}) {
            auto size = ReadPictureSize(file);
            ASSERT_TRUE(size);
            EXPECT_EQ(size->width, 41);
            EXPECT_EQ(size->height, 13);
            auto back = ReadPicture(file);
            ASSERT_TRUE(back);
            EXPECT_EQ(back->Bits(), 24);
            EXPECT_EQ(Difference(*back, picture), 0) << bits << " bits";
        }
    }
}

}  // namespace
}  // namespace platform
