/*
 * Tests deleting, copying and shutting down on the files that ServersTest lays out. Answers holds
 * the replies of the person in the order of the questions, and its Texts show what was asked, so a
 * question too many or too few is noticed. The fixture leads XDG_DATA_HOME into the test's own
 * folder, where IsInTrash then looks for what was deleted.
 */
#include "libs/commondlg/files/shell_files.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include <gmock/gmock.h>

#include "libs/commondlg/files/servers_testing.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::ElementsAre;
using testing::StartsWith;

// Ends with a backslash so that file names can follow directly; tests that need the folder itself
// write it without one.
const std::string kLibrary = "C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib\\";

class ShellFiles : public ServersTest {
protected:
    ShellFiles() { setenv("XDG_DATA_HOME", m_data.c_str(), 1); }
    ~ShellFiles() override { unsetenv("XDG_DATA_HOME"); }

    bool IsInTrash(const char* name) const { return std::filesystem::exists(m_data / "Trash/files" / name); }

    // Uses m_root, which belongs to the base class and is therefore built first. The constructor's
    // body can then use m_data.
    const std::filesystem::path m_data = m_root.Folder() / "home/share";  // not there yet
};

TEST_F(ShellFiles, DeletedOnesGoToTheTrash) {
    Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    EXPECT_FALSE(lxcmnDeleteFile(kLibrary + "Intro.SQX"));
    EXPECT_TRUE(Exists(kLibrary + "Intro.SQX"));
    EXPECT_TRUE(lxcmnDeleteFile({kLibrary + "Intro.SQX", kLibrary + "Week.SDX"}));
    EXPECT_THAT(answers.Texts(), ElementsAre("Move Intro.SQX to the trash?", "Move these 2 files to the trash?"));
    EXPECT_FALSE(Exists(kLibrary + "Intro.SQX"));
    EXPECT_TRUE(IsInTrash("Intro.SQX") && IsInTrash("Week.SDX"));

    File open;
    // The open handle makes Welcome.SQX held. Of the three paths below, one is held, one is
    // missing and one goes to the trash, so the result is false although the loop ran to its end.
    ASSERT_EQ(open.Open(kLibrary + "Welcome.SQX", Access::ReadWrite, Share::Read), 0u);
    EXPECT_FALSE(lxcmnDeleteFile({kLibrary + "Welcome.SQX", kLibrary + "Exit 52 closed.SQX", kLibrary + "Gone.SQX"},
                                 kDeleteWithoutAsking));
    EXPECT_TRUE(Exists(kLibrary + "Welcome.SQX")) << "somebody edits it";
    EXPECT_TRUE(IsInTrash("Exit 52 closed.SQX"));

    // While the file was open, the search through the library would have found it and kept the
    // whole folder.
    open.Close();
    EXPECT_TRUE(lxcmnDeleteFile("C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib", kDeleteWithoutAsking));
    EXPECT_TRUE(IsInTrash("Default.Lib/Welcome.SQX"));
}

TEST_F(ShellFiles, FoldersBehindLinksAreLeftAlone) {
    const std::string library = "C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib";
    MakeFolder("C:\\Larger");
    File open;
    // Stays open during the deletion. A search that followed the link would find this file in use
    // and refuse to delete the library.
    ASSERT_EQ(open.Open("C:\\Larger\\Played.SQX", Access::ReadWrite, Share::Read, Disposition::CreateAlways), 0u);
    std::filesystem::create_directory_symlink(*NativePath("C:\\Larger"), *NativePath(library + "\\Larger"));
    // Following this link would bring the search back to where it began.
    std::filesystem::create_directory_symlink(*NativePath(library), *NativePath(library + "\\Itself"));
    EXPECT_TRUE(lxcmnDeleteFile(library, kDeleteWithoutAsking));
    EXPECT_FALSE(Exists(library));
    EXPECT_TRUE(Exists("C:\\Larger\\Played.SQX"));
}

TEST_F(ShellFiles, NothingIsLostWithoutATrash) {
    // With a file named "home", the folder "home/share" cannot be made, so there is no trash. Yes
    // then agrees to the move, and No refuses the final deletion.
    std::ofstream(m_root.Folder() / "home") << "a file in the place of the folder";
    Answers answers({PromptAnswer::Yes, PromptAnswer::No});
    EXPECT_FALSE(lxcmnDeleteFile(kLibrary + "Intro.SQX"));
    EXPECT_EQ(answers.Texts().size(), 2u) << "whether to delete it for good";
    EXPECT_TRUE(Exists(kLibrary + "Intro.SQX"));
}

TEST_F(ShellFiles, CopiesReplaceNothingUnasked) {
    // For the second, third and fourth copying; the first finds nothing to replace and the last
    // copies a file onto itself, so neither asks.
    Answers answers({PromptAnswer::No, PromptAnswer::Cancel, PromptAnswer::Yes});
    const std::string target = "C:\\Orvid\\16x80.Mono1.I.Sign\\Games.Lib";
    // The last one is a folder. It is left out and does not spoil the result.
    const std::vector<std::string> files = {kLibrary + "Intro.SQX", kLibrary + "Week.SDX", "C:\\Orvid"};
    EXPECT_TRUE(lxcmnCopyFile(files, target));
    EXPECT_FALSE(Exists(target + "\\Orvid"));
    ASSERT_EQ(WriteWhole(target + "\\Intro.SQX", "older"), 0u);
    auto isOlder = [&] {
        std::string bytes;
        return ReadWhole(target + "\\Intro.SQX", bytes) == 0 && bytes == "older";
    };
    // Intro.SQX and Week.SDX are there from the first copying and stay after No, while Welcome.SQX
    // is new and is copied.
    EXPECT_FALSE(lxcmnCopyFile({files[0], files[1], kLibrary + "Welcome.SQX"}, target)) << "two were kept";
    EXPECT_TRUE(isOlder() && Exists(target + "\\Welcome.SQX"));
    EXPECT_FALSE(lxcmnCopyFile(files, target));
    EXPECT_TRUE(isOlder());
    EXPECT_TRUE(lxcmnCopyFile(files[0], target));
    EXPECT_FALSE(isOlder());
    const std::string both = "2 of these files exist already in\n" + target + "\nReplace them?";
    EXPECT_THAT(answers.Texts(), ElementsAre(both, both, StartsWith(target + "\\Intro.SQX\nFile already exists.")));
    EXPECT_FALSE(lxcmnCopyFile(kLibrary + "Intro.SQX", "c:\\orvid\\16X80.Mono1.I.Sign\\default.lib")) << "onto itself";
    EXPECT_EQ(answers.Texts().size(), 3u);
}

TEST_F(ShellFiles, TheComputerIsShutDownWhenThePersonAgrees) {
    const std::filesystem::path program = m_root.Folder() / "systemctl", told = m_root.Folder() / "told";
    // Found before the real systemctl through PATH, so the computer keeps running. It appends its
    // arguments, one line for each call.
    std::ofstream(program) << "#!/bin/sh\necho $@ >> " << told.string() << "\n";
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    const std::string path = std::getenv("PATH");
    setenv("PATH", (m_root.Folder().string() + ":" + path).c_str(), 1);
    {
        Answers answers({PromptAnswer::No, PromptAnswer::Yes});
        EXPECT_FALSE(lxcmnShutdownSystem("Reboot now?", true));
        EXPECT_TRUE(lxcmnShutdownSystem("Reboot now?", true));
        // An empty question asks nobody, hence two questions for three calls.
        EXPECT_TRUE(lxcmnShutdownSystem({}, false));
        EXPECT_EQ(answers.Texts().size(), 2u);
    }
    setenv("PATH", path.c_str(), 1);
    std::string calls;
    // Reads up to a zero byte, which the text does not have, and so gets both lines at once.
    std::getline(std::ifstream(told), calls, '\0');
    EXPECT_EQ(calls, "reboot\npoweroff\n");
}

}  // namespace
