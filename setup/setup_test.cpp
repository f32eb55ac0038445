/*
 * Tests that settings are carried over, that LxShare ends when asked, and what account commands
 * do, each in a root of its own. The Accounts fixture puts hooks in place of tools and prompts;
 * they write down what would have run or been asked, so the tests compare texts and the computer's
 * accounts stay as they are.
 */
#include <fstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/base/prompt.h"
#include "platform/service/account_password.h"
#include "platform/service/host_tools.h"
#include "platform/service/other_program.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "setup/accounts.h"
#include "setup/old_settings.h"

namespace setup {
namespace {

using platform::Hive;
using platform::SettingsKey;
using testing::ElementsAre;

constexpr char kSuite[] = "Software\\Tavrion\\Orvid\\";

// What a key holds, with all below it, as a text.
std::string Below(Hive hive, const std::string& key) {
    const std::string text = *platform::ExportSettings(hive, kSuite + key);
    // Cuts off the first key name, which differs between versions, up to its bracket. Without a
    // bracket find gives npos, and min turns that into an empty text where substr would throw.
    return text.substr(std::min(text.size(), text.find(']')));
}

TEST(OldSettings, ComeFromTheLatestEarlierVersion) {
    platform::TestRoot root;
    EXPECT_EQ(LxCopyOldReg(), kNoSource);
    // V4.0 and V3.0 are missing, so the search must pass over them and stop at V2.0 before it gets
    // to V1.0.
    for (Hive hive : {Hive::Machine, Hive::User})
        for (const char* version : {"V1.0", "V2.0"})
            SettingsKey::Create(hive, std::string(kSuite) + version + "\\Signs\\Main")->SetText("From", version);
    EXPECT_EQ(LxCopyOldReg(), kCopied);
    for (Hive hive : {Hive::Machine, Hive::User})
        EXPECT_EQ(platform::ReadText(hive, std::string(kSuite) + "V5.0\\Signs\\Main", "From"), "V2.0");

    // Makes the source differ from the copy, so that a second copy or a merge would show.
    SettingsKey::Open(Hive::Machine, std::string(kSuite) + "V2.0")->SetText("Later", "x");
    const std::string before = Below(Hive::Machine, "V5.0");
    EXPECT_EQ(LxCopyOldReg(), kNoDestination) << "it exists";
    EXPECT_EQ(Below(Hive::Machine, "V5.0"), before);
    EXPECT_EQ(LxCopyRegKey(Hive::Machine, kSuite, "", "V6.0"), kBadArguments);
}

// The sign service of a new version starts after it.
TEST(SharedFiles, EndAtOnceThoughAShareHangsThere) {
    platform::TestRoot root;
    // The share is mounted at `at`, inside the drive that LxShare watches.
    const std::filesystem::path behind = root.Folder() / "behind", at = root.Folder() / "drive_c" / "share";
    for (const std::filesystem::path& folder : {behind, at}) std::filesystem::create_directories(folder);
    platform::QuietShare share(behind, at);
    if (!share.IsThere()) GTEST_SKIP() << "nobody may mount here";
    share.Hang();
    platform::OtherProgram program;
    const auto own = std::filesystem::read_symlink("/proc/self/exe");
    // LxShare must lie in the same folder as this test program.
    ASSERT_EQ(program.StartNative(own.parent_path() / "LxShare"), 0u);
    // Time for the program to reach the hanging share; asked sooner, it might end before it ever
    // got there.
    platform::Sleep(100);
    program.AskToEnd();
    EXPECT_TRUE(program.Ended().Wait(3000));
}

// The tools of the host are not run, but written down; "root" and the group "users" are there on every system.
class Accounts : public testing::Test {
protected:
    Accounts() {
        // Setting a hook gives back the one before it, which the destructor needs.
        m_tools = platform::SetToolHook([this](const std::vector<std::string>& command, const std::string& input) {
            std::string line;
            for (const std::string& word : command) line += (line.empty() ? "" : " ") + word;
            m_ran.push_back(input.empty() ? line : line + " < " + input);
            // True counts as a failed tool. While m_refused is empty, no tool matches it and all
            // succeed.
            return command.front() == m_refused;
        });
        m_prompts = platform::SetPromptHook([this](const platform::Prompt& prompt) {
            // The first line is enough to tell prompts apart, as the usage text is long.
            m_asked.push_back(prompt.text.substr(0, prompt.text.find('\n')));
            return prompt.preset;
        });
    }
    // The hooks hold `this`, so they must be gone before the fixture is.
    ~Accounts() override {
        platform::SetToolHook(m_tools);
        platform::SetPromptHook(m_prompts);
    }

    platform::TestRoot m_root;
    std::vector<std::string> m_ran, m_asked;
    std::string m_refused;  // the tool that fails

private:
    platform::ToolHook m_tools;
    platform::PromptHook m_prompts;
};

TEST_F(Accounts, AreMadeWithTheirPassword) {
    std::ofstream(m_root.Folder() / "account-password") << "s3cret\n";
    EXPECT_EQ(LxUserCommand("/a Northern"), 0);
    // The two blanks after "--comment" enclose the empty comment, which is an argument of its own.
    EXPECT_THAT(m_ran, ElementsAre("useradd --create-home --comment  -- Northern", "chpasswd < Northern:s3cret\n"));
    m_ran.clear();
    // As useradd was only written down, Northern still doesn't exist, and the same command goes
    // through all steps again.
    m_refused = "chpasswd";
    EXPECT_NE(LxUserCommand("/A Northern"), 0);
    EXPECT_EQ(m_ran.back(), "userdel --remove -- Northern") << "the next try makes it with its password";
    m_refused = "useradd";
    EXPECT_NE(LxUserCommand("/A Northern"), 0);
}

TEST_F(Accounts, TakeNoPasswordOutOfARootThatOperatorsShare) {
    std::ofstream(m_root.Folder() / "account-password") << "s3cret\n";
    // With these rights the root counts as shared, and the password file is looked for outside it,
    // as the next line shows.
    chmod(m_root.Folder().c_str(), 02750);
    EXPECT_EQ(platform::AccountPasswordFile(), "/etc/orvid/account-password");
    EXPECT_EQ(LxUserCommand("/a Northern"), 0);
    // The host may have a password file of its own, so only the text written above must not turn
    // up.
    for (const std::string& command : m_ran) EXPECT_EQ(command.find("s3cret"), command.npos);
}

TEST_F(Accounts, JoinGroupsByKeyword) {
    // "root" exists, so useradd is not run, and "Nonsense" is passed over. The privilege needs no
    // tool, which leaves a single command.
    EXPECT_EQ(LxUserCommand("/A root /G:Users,Nonsense /P:SeServiceLogonRight"), 0);
    EXPECT_THAT(m_ran, ElementsAre("gpasswd --add root users"));
    EXPECT_EQ(LxUserCommand("/A root /-G:Users"), 0) << "was no member";
    EXPECT_EQ(m_ran.size(), 1u);
    EXPECT_NE(LxUserCommand("/A root /G:Rep"), 0) << "a group that this system doesn't have";
    EXPECT_NE(LxUserCommand("/A root /P:SeBackupPrivilege"), 0);
}

TEST_F(Accounts, RefuseOtherCommands) {
    // Three of these ask: the empty line and "/?" show the usage, and "/M North" is refused. "/A"
    // lacks a user, and the last two are bad commands that are only printed, so the refusal of
    // "/M" stays the last prompt.
    for (const char* line : {"", "/?", "/M North", "/A", "/X North", "A North"})
        EXPECT_EQ(LxUserCommand(line), -1) << line;
    EXPECT_EQ(m_asked.size(), 3u);
    EXPECT_EQ(m_asked.back(), "This command is not supported at the present time!");
    // A missing user counts as removed, without a run of userdel.
    EXPECT_EQ(LxUserCommand("/R nobody-of-that-name"), 0);
    EXPECT_TRUE(m_ran.empty());
}

}  // namespace
}  // namespace setup
