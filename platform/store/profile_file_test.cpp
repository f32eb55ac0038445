#include "platform/store/profile_file.h"

#include <memory>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/files/file.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

using testing::ElementsAre;

constexpr const char* kFile = "C:\\Page.dcp";

class Profile : public testing::Test {
protected:
    static std::string Contents() {
        std::string bytes;
        ReadWhole(kFile, bytes);
        return bytes;
    }

    TestRoot m_root;
};

TEST_F(Profile, ReadsWhatPeopleWrite) {
    ASSERT_EQ(WriteWhole(kFile,
                         "Lost=1\n"
                         "; [Cell1]\r\n"
                         " [ CELL1 ] \n"
                         "  Name = \"Home = out\"  \r\n"
                         ";Type=Comment\n"
                         "no value\n"
                         "Type=' a '\n"
                         "NAME=second\n"
                         "Rows=-1x\n"
                         "\n"
                         "[a]b]\n"
                         "Empty=\n"
                         "[Last]\n"
                         "Half=\"x"),
              0u);
    struct {
        const char *section, *key, *value;
    } cases[] = {{"Cell1", "name", "Home = out"}, {"cell1", "TYPE", " a "}, {"Cell1", "no value", "preset"},
                 {"Cell1", "Lost", "preset"},     {"a]b", "Empty", ""},     {"Last", "Half", "\"x"},
                 {"None", "Name", "preset"}};
    for (auto& c : cases) EXPECT_EQ(GetProfileText(kFile, c.section, c.key, "preset"), c.value) << c.key;
    EXPECT_EQ(GetProfileNumber(kFile, "Cell1", "Rows", 7), -1);
    EXPECT_EQ(GetProfileNumber(kFile, "Cell1", "Cols", 7), 7);
    EXPECT_EQ(GetProfileText("C:\\missing", "a", "b", "preset"), "preset");

    EXPECT_THAT(GetProfileSection(kFile, "Cell1"),
                ElementsAre("Name=\"Home = out\"", "no value", "Type=' a '", "NAME=second", "Rows=-1x"));
    EXPECT_THAT(GetProfileSectionNames(kFile), ElementsAre("CELL1", "a]b", "Last"));
}

TEST_F(Profile, ChangesOnlyWhatItIsToldTo) {
    ASSERT_EQ(WriteWhole(kFile, "; mine\n[One]\nA=1\n; why B\nB=2\n\n[Two]\nA=3"), 0u);
    EXPECT_EQ(SetProfileText(kFile, "one", "b", "x"), 0u);
    EXPECT_EQ(SetProfileNumber(kFile, "One", "C", -1), 0u);
    EXPECT_EQ(SetProfileText(kFile, "Two", "B", "4"), 0u);
    EXPECT_EQ(SetProfileText(kFile, "Three", "A", "5"), 0u);
    EXPECT_EQ(Contents(), "; mine\n[One]\nA=1\n; why B\nb=x\r\nC=-1\r\n\n[Two]\nA=3\r\nB=4\r\n[Three]\r\nA=5\r\n");

    EXPECT_EQ(DeleteProfileKey(kFile, "One", "A"), 0u);
    EXPECT_EQ(DeleteProfileSection(kFile, "TWO"), 0u);
    EXPECT_EQ(SetProfileSection(kFile, "Three", {"X=\"1\"", "Y=2"}), 0u);
    EXPECT_EQ(SetProfileSection(kFile, "One", {}), 0u);
    EXPECT_EQ(Contents(), "; mine\n[One]\n; why B\n\n[Three]\r\nX=\"1\"\r\nY=2\r\n");
}

TEST_F(Profile, ValuesComeBackAsTheyWere) {
    for (const char* value : {" ", " 12", "a\t", "\"quoted\"", "'", "\"", "a \"b\"", ""}) {
        ASSERT_EQ(SetProfileText(kFile, "One", "A", value), 0u);
        EXPECT_EQ(GetProfileText(kFile, "One", "A", "preset"), value);
    }
}

TEST_F(Profile, ASectionWithoutLinesIsThere) {
    EXPECT_EQ(SetProfileSection(kFile, "One", {}), 0u);
    EXPECT_EQ(Contents(), "[One]\r\n");
}

TEST_F(Profile, ALineEndInAValueMakesNoKey) {
    ASSERT_EQ(SetProfileText(kFile, "One", "A", "1"), 0u);
    EXPECT_EQ(SetProfileText(kFile, "One", "A", "x\nB=2"), kErrorInvalidParameter);
    EXPECT_EQ(SetProfileSection(kFile, "One", {"A=2", "B=x\r[Two]"}), kErrorInvalidParameter);
    EXPECT_EQ(Contents(), "[One]\r\nA=1\r\n");
}

TEST_F(Profile, ProcessesThatWriteAtOnceLoseNothing) {
    constexpr int kProcesses = 4, kKeys = 25;
    std::vector<std::unique_ptr<OtherProcess>> writers;
    for (int i = 0; i < kProcesses; ++i)
        writers.push_back(std::make_unique<OtherProcess>([i] {
            OtherProcess::LetGoOn();
            std::string section = "Section" + std::to_string(i % 2);
            for (int k = 0; k < kKeys; ++k)
                if (SetProfileNumber(kFile, section, std::to_string(i * kKeys + k), k)) return 1;
            return 0;
        }));
    for (auto& writer : writers) EXPECT_EQ(writer->Result(), 0);
    for (int i = 0; i < kProcesses * kKeys; ++i)
        EXPECT_EQ(GetProfileNumber(kFile, "Section" + std::to_string(i / kKeys % 2), std::to_string(i), -1), i % kKeys);
}

}  // namespace
}  // namespace platform
