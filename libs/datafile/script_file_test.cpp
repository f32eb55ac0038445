/*
 * Checks splitting and joining in memory, and the way of lines to a file and back. Each test has
 * its own script and test root, and those that need a file make it at one fixed path. The script
 * shares its file with nobody, so a test closes it before it looks at the stored bytes or writes
 * new ones by path.
 */
#include "libs/datafile/script_file.h"

#include <gmock/gmock.h>

#include "platform/testing/test_root.h"

namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

constexpr char kPath[] = "C:\\Match.SCX";

class ScriptFile : public testing::Test {
protected:
    static std::string Contents() {
        std::string bytes;
        platform::ReadWhole(kPath, bytes);
        return bytes;
    }
    std::vector<std::string> Lines() const {
        std::vector<std::string> lines(m_script.GetLineCount());
        for (size_t i = 0; i < lines.size(); ++i) m_script.GetLine(static_cast<int>(i), lines[i]);
        return lines;
    }

    platform::TestRoot m_root;
    CLxFileScript m_script;
};

// Besides the plain cases these pin down where quotes count: at the start of a token they open it,
// within a bare one they are ordinary characters, and a closing one ends the token even with no
// blank after it.
TEST_F(ScriptFile, Tokens) {
    struct {
        const char* text;
        std::vector<const char*> tokens;
    } cases[] = {
        {"Play \"Main Sign\" 3", {"Play", "Main Sign", "3"}},
        {"", {}},
        {" \t\r\n", {}},
        {"\"\"", {""}},
        {"\"a b", {"a b"}},
        {"\"", {""}},
        {"a\"b c", {"a\"b", "c"}},
        {"\"a\"b", {"a", "b"}},
        {"\"a\"\"b\"", {"a", "b"}},
        {"a,b\tC\r\nd", {"a,b", "C", "d"}},
    };
    for (auto& c : cases) {
        m_script.ParseLine(c.text);
        std::vector<std::string> tokens(m_script.GetTokenCount());
        for (size_t i = 0; i < tokens.size(); ++i) EXPECT_TRUE(m_script.GetToken(static_cast<int>(i), tokens[i]));
        EXPECT_THAT(tokens, ElementsAreArray(c.tokens)) << c.text;
    }
}

TEST_F(ScriptFile, JoinedTokensComeBack) {
    using namespace std::string_literals;
    // The literals are split after \xFC because the d that follows is a hex digit and would become
    // part of the escape.
    const std::vector<std::string> held = {"Play",
                                           "Main Sign",
                                           "",
                                           "a\"b",
                                           "M\xFCnchen\tS\xFC"
                                           "d",
                                           "%1",
                                           "C:\\A.SQX"};
    const auto line = JoinTokens(held);
    ASSERT_TRUE(line);
    EXPECT_EQ(*line,
              "Play \"Main Sign\" \"\" a\"b \"M\xFCnchen\tS\xFC"
              "d\" %1 C:\\A.SQX");
    m_script.ParseLine(*line);
    EXPECT_EQ(m_script.Tokens(), held);
    // Each follows a good token, to show that one bad token spoils the whole line. The `s` suffix
    // keeps what comes after the zero in the last one.
    for (const std::string& refused : {"\"a"s, "a \"b\""s, "a\nb"s, "a\r"s, "a\0b"s})
        EXPECT_FALSE(JoinTokens(std::vector{"Play"s, refused})) << refused;
    EXPECT_EQ(QuoteToken("a", true), "\"a\"");
    // The quote inside outweighs the wish for quotes: "a"" would split into a and an empty token.
    EXPECT_EQ(QuoteToken("a\"", true), "a\"");
}

TEST_F(ScriptFile, LinesComeBack) {
    // The empty line counts, and so does the last one, which has no line end yet.
    ASSERT_EQ(platform::WriteWhole(kPath, "one\r\n\r\nthree\nfour"), 0u);
    ASSERT_TRUE(m_script.Open(kPath, false));
    EXPECT_EQ(m_script.ReadScriptFile(), 4);
    EXPECT_THAT(Lines(), ElementsAre("one", "", "three", "four"));
    EXPECT_TRUE(m_script.WriteScriptFile());
    // Still 4 through the same open file: the save replaced the text instead of adding to it, and
    // the read began at the front again.
    EXPECT_EQ(m_script.ReadScriptFile(), 4);
    CLxFileScript other;
    EXPECT_FALSE(other.Open(kPath, false));  // the save has not let go of the file

    EXPECT_TRUE(m_script.DeleteLine(0));
    // The same index again, as the lines have moved up: first "one" goes, then the empty line.
    EXPECT_TRUE(m_script.DeleteLine(0));
    EXPECT_TRUE(m_script.WriteScriptFile());
    m_script.Close();
    // The file has shrunk from 20 bytes to 13, with nothing left of the longer text.
    EXPECT_EQ(Contents(), "three\r\nfour\r\n");
    EXPECT_FALSE(m_script.WriteScriptFile());
    EXPECT_EQ(m_script.ReadScriptFile(), -1);
}

TEST_F(ScriptFile, MayComeFromAnyEditor) {
    // The same name in a single-byte encoding, in UTF-8, and in UTF-8 with a byte order mark; all
    // three come out in the single-byte form.
    for (const char* text :
         {"Play M\xFCnchen.SQX", "Play M\xC3\xBCnchen.SQX", "\xEF\xBB\xBFPlay M\xC3\xBCnchen.SQX\n"}) {
        ASSERT_EQ(platform::WriteWhole(kPath, text), 0u);
        ASSERT_TRUE(m_script.Open(kPath, false));
        EXPECT_EQ(m_script.ReadScriptFile(), 1);
        EXPECT_THAT(Lines(), ElementsAre("Play M\xFCnchen.SQX"));
        m_script.Close();
    }
}

TEST_F(ScriptFile, OnlyANewScriptIsMade) {
    EXPECT_FALSE(m_script.Open(kPath, false));
    EXPECT_TRUE(m_script.Open(kPath, true));
    // A new file is empty, which gives 0 lines and not the -1 of a failure.
    EXPECT_EQ(m_script.ReadScriptFile(), 0);
    m_script.AddLine("a", -1);
    EXPECT_TRUE(m_script.WriteScriptFile());
    // Opened again without a Close, and with `create` set: what was saved must still be there.
    EXPECT_TRUE(m_script.Open(kPath, true));
    EXPECT_EQ(m_script.ReadScriptFile(), 1);
}

TEST_F(ScriptFile, LinesAreAddedAnywhere) {
    EXPECT_EQ(m_script.AddLine("a", -1), 0);
    EXPECT_EQ(m_script.AddLine("b", 0), 0);
    // Two lines are there, so 2 and 3 are filled with empty ones.
    EXPECT_EQ(m_script.AddLine("c", 4), 4);
    EXPECT_THAT(Lines(), ElementsAre("b", "a", "", "", "c"));
    std::string text = "kept";
    // Just outside the five lines on either side. Here -1 does not stand for the end, as it does
    // when a line is added. No tokens exist, so both are outside for them as well.
    for (int outside : {-1, 5}) {
        EXPECT_FALSE(m_script.DeleteLine(outside));
        EXPECT_FALSE(m_script.SetLine(outside, "x"));
        EXPECT_FALSE(m_script.GetLine(outside, text));
        EXPECT_FALSE(m_script.ParseLine(outside));
        EXPECT_FALSE(m_script.GetToken(outside, text));
        EXPECT_FALSE(m_script.SetToken(outside, "x"));
    }
    EXPECT_EQ(text, "kept");
}

}  // namespace
