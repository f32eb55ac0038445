// A computer of its own with a data folder, for tests of what lies in it.
#pragma once

#include <string>
#include <string_view>

#include <gtest/gtest.h>

#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"

class DataFolderTest : public testing::Test {
protected:
    DataFolderTest() {
        EXPECT_TRUE(CLxRegistry::SetFileLocations("C:\\Data", "C:\\Data"));
        EXPECT_EQ(platform::MakeFolder("C:\\Data"), 0u);
    }

    // Names are taken from the data folder.
    static void Write(std::string_view name, std::string_view bytes) {
        EXPECT_EQ(platform::WriteWhole(std::string("C:\\Data\\").append(name), bytes), 0u);
    }
    static std::string Contents(std::string_view name) {
        std::string bytes;
        platform::ReadWhole(std::string("C:\\Data\\").append(name), bytes);
        return bytes;
    }

    platform::TestRoot m_root;
};
