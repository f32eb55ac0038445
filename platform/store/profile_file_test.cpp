/*
 * Tests reading and changing of profiles through real files in a test root, mostly by way of
 * ReadProfile and ChangeProfile. The fixture's helpers open the file anew for each call, so every
 * check sees what was written and not what an object still holds. Expected contents are compared
 * byte for byte, line ends included, to show that untouched lines stay as they were. The last test
 * lets several processes change one file at the same time.
 */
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
    static ProfileText Read(const char* file = kFile) {
        ProfileText text;
        EXPECT_EQ(ReadProfile(file, text), 0u);
        return text;
    }
    static std::string Get(std::string_view section, std::string_view key) {
        // The word stands for an absent key, which must be told apart from a key with an empty
        // value.
        return Read().Get(section, key).value_or("missing");
    }
    static Error Set(std::string_view section, std::string_view key, std::string_view value) {
        return ChangeProfile(kFile, [&](ProfileText& text) { return text.Set(section, key, value); });
    }
    static Error SetSection(std::string_view section, const std::vector<std::string>& lines) {
        return ChangeProfile(kFile, [&](ProfileText& text) { return text.SetSection(section, lines); });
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
    } cases[] = {{"Cell1", "name", "Home = out"}, {"cell1", "TYPE", " a "}, {"Cell1", "no value", "missing"},
                 {"Cell1", "Lost", "missing"},    {"a]b", "Empty", ""},     {"Last", "Half", "\"x"},
                 {"None", "Name", "missing"}};
    // "name" must find the first of two such keys. "Lost" stands before any section, and the
    // header behind the semicolon opens none.
    for (auto& c : cases) EXPECT_EQ(Get(c.section, c.key), c.value) << c.key;
    EXPECT_EQ(Read("C:\\missing").Text(), "");

    ProfileText text = Read();
    // Unlike Get, this gives lines without a '=' and repeated keys as well, with the blanks around
    // '=' gone and the quotes kept.
    EXPECT_THAT(text.GetSection("Cell1"),
                ElementsAre("Name=\"Home = out\"", "no value", "Type=' a '", "NAME=second", "Rows=-1x"));
    EXPECT_THAT(text.SectionNames(), ElementsAre("CELL1", "a]b", "Last"));
}

TEST_F(Profile, ChangesOnlyWhatItIsToldTo) {
    // Mixes the cases that matter for inserting: a comment between keys, a blank line before the
    // next section, and a last line without an end.
    ASSERT_EQ(WriteWhole(kFile, "; mine\n[One]\nA=1\n; why B\nB=2\n\n[Two]\nA=3"), 0u);
    EXPECT_EQ(Set("one", "b", "x"), 0u);
    EXPECT_EQ(Set("One", "C", "-1"), 0u);
    EXPECT_EQ(Set("Two", "B", "4"), 0u);
    EXPECT_EQ(Set("Three", "A", "5"), 0u);
    // Only written lines have "\r\n". "C" lands before the blank line, and "A=3" gets its line end
    // because "B=4" follows it.
    EXPECT_EQ(Contents(), "; mine\n[One]\nA=1\n; why B\nb=x\r\nC=-1\r\n\n[Two]\nA=3\r\nB=4\r\n[Three]\r\nA=5\r\n");

    auto change = [](ProfileText& text) {
        text.DeleteSection("TWO");
        // Emptying "One" removes its keys but leaves the header, the comment and the blank line.
        return text.SetSection("Three", {"X=\"1\"", "Y=2"}) && text.SetSection("One", {});
    };
    EXPECT_EQ(ChangeProfile(kFile, change), 0u);
    EXPECT_EQ(Contents(), "; mine\n[One]\n; why B\n\n[Three]\r\nX=\"1\"\r\nY=2\r\n");
}

TEST_F(Profile, ValuesComeBackAsTheyWere) {
    // Each would lose something if written bare or is close to doing so: " 12" needs quotes for
    // its blank, "\"quoted\"" a second pair, while a lone quote is too short to be a pair.
    for (const char* value : {" ", " 12", "a\t", "\"quoted\"", "'", "\"", "a \"b\"", ""}) {
        ASSERT_EQ(Set("One", "A", value), 0u);
        EXPECT_EQ(Get("One", "A"), value);
    }
}

TEST_F(Profile, ASectionWithoutLinesIsThere) {
    EXPECT_EQ(SetSection("One", {}), 0u);
    EXPECT_EQ(Contents(), "[One]\r\n");
}

TEST_F(Profile, ALineEndInAValueMakesNoKey) {
    ASSERT_EQ(Set("One", "A", "1"), 0u);
    EXPECT_EQ(Set("One", "A", "x\nB=2"), kErrorInvalidParameter);
    // The first line is valid, but the second spoils the whole call, so "A=2" must not be written
    // either.
    EXPECT_EQ(SetSection("One", {"A=2", "B=x\r[Two]"}), kErrorInvalidParameter);
    EXPECT_EQ(Contents(), "[One]\r\nA=1\r\n");
}

TEST_F(Profile, ProcessesThatWriteAtOnceLoseNothing) {
    constexpr int kProcesses = 4, kKeys = 25;
    std::vector<std::unique_ptr<OtherProcess>> writers;
    for (int i = 0; i < kProcesses; ++i)
        writers.push_back(std::make_unique<OtherProcess>([i] {
            OtherProcess::LetGoOn();
            // Writers 0 and 2 share one section, 1 and 3 the other, so they compete within
            // sections and across them. The keys, i * 25 + k, are distinct from 0 to 99.
            std::string section = "Section" + std::to_string(i % 2);
            for (int k = 0; k < kKeys; ++k)
                if (Set(section, std::to_string(i * kKeys + k), std::to_string(k))) return 1;
            return 0;
        }));
    for (auto& writer : writers) EXPECT_EQ(writer->Result(), 0);
    // Works back from the key to its writer: 60 / 25 is writer 2, hence "Section0", and 60 % 25
    // gives the value 10.
    for (int i = 0; i < kProcesses * kKeys; ++i)
        EXPECT_EQ(Get("Section" + std::to_string(i / kKeys % 2), std::to_string(i)), std::to_string(i % kKeys));
}

}  // namespace
}  // namespace platform
