/*
 * Starts shell scripts in a root made for the test and checks what their starter says of them. The
 * scripts lie below drive_c, where the C: paths lead, under names that differ from these in case
 * or in ".exe", so the search for the file is tested along with the start.
 */
#include "platform/service/other_program.h"

#include <fstream>

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "platform/testing/test_root.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// A program that writes its arguments, one a line, and ends with 3.
void WriteScript(const fs::path& path, const char* last) {
    fs::create_directories(path.parent_path());
    // The unnamed stream closes at the end of this statement; a file still open for writing could
    // not be executed.
    std::ofstream(path) << "#!/bin/sh\nfor one in \"$@\"; do echo \"$one\"; done > \"$0.told\"\n" << last << "\n";
    fs::permissions(path, fs::perms::owner_all);
}

TEST(OtherProgram, GetsItsArgumentsAsTheyAre) {
    TestRoot root;
    const fs::path script = root.Folder() / "drive_c/Orvid/LXMNTR";
    WriteScript(script, "exit 3");
    OtherProgram program;
    ASSERT_EQ(program.Start("C:\\Orvid\\LxMntr.exe", {"a b", "$(touch x)", ""}), 0u);
    EXPECT_EQ(program.Result(), 3);
    EXPECT_FALSE(program.Runs());
    std::ifstream told(script.string() + ".told");
    EXPECT_EQ((std::string{std::istreambuf_iterator<char>(told), {}}), "a b\n$(touch x)\n\n");
    EXPECT_EQ(program.Start("C:\\Orvid\\Missing.exe"), kErrorFileNotFound);
    EXPECT_FALSE(program.Runs());
}

// Operators write the folders of a root that they share, and the settings.
TEST(OtherProgram, IsTheInstalledOneWhereOperatorsShareTheRoot) {
    TestRoot root;
    const std::string own = fs::read_symlink("/proc/self/exe").filename();
    WriteScript(root.Folder() / "drive_c/Orvid" / own, "exit 3");
    WriteScript(root.Folder() / "drive_c/Orvid/Other", "exit 3");
    const std::string path = "C:\\Orvid\\" + own + ".exe";
    EXPECT_EQ(FindOwnProgram(path), root.Folder() / "drive_c/Orvid" / own);
    // From here on the root counts as shared, and the script of the same name in it is passed
    // over.
    chmod(root.Folder().c_str(), 02750);
    EXPECT_EQ(FindOwnProgram(path), fs::read_symlink("/proc/self/exe"));
    EXPECT_EQ(OtherProgram().Start("C:\\Orvid\\Other.exe"), kErrorFileNotFound);
}

TEST(OtherProgram, RunsUntilItEnds) {
    TestRoot root;
    // With exec the sleep takes the place of the shell, so the request to end reaches the sleep
    // itself.
    WriteScript(root.Folder() / "drive_c/Wait.exe", "exec sleep 60");
    OtherProgram program;
    ASSERT_EQ(program.Start("C:\\wait.exe"), 0u);
    EXPECT_TRUE(program.Runs());
    EXPECT_FALSE(program.Ended().IsSet());
    program.AskToEnd();
    // Ten seconds are less than the sleep of 60, so an end within them comes from the request.
    EXPECT_TRUE(program.Ended().Wait(10'000));
    EXPECT_FALSE(program.Runs());
}

}  // namespace
}  // namespace platform
