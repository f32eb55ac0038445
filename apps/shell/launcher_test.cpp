/*
 * Drives the real window with its configuration dialog inside a TestRoot folder. The first test
 * configures a folder with a small script in place of a program, and counts the starts by the
 * length of the file that the script writes. The second one looks at the Escape key and at the
 * text for a service that is not there.
 */
#include "apps/shell/launcher.h"

#include <QLabel>
#include <QTest>
#include <QToolButton>
#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "apps/shell/config/config_sheet.h"
#include "apps/shell/config/file_paths_page.h"
#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace shell {
namespace {

using namespace platform;

// A program that leaves a file behind, with a letter for each start.
void MakeProgram(const std::filesystem::path& program, const std::filesystem::path& trace) {
    std::filesystem::create_directories(program.parent_path());
    // Each start appends one x, so the size of the trace is the number of starts. Streaming a path
    // puts it in quotes, which the shell needs if it has spaces.
    std::ofstream(program) << "#!/bin/sh\nprintf x >> " << trace << "\n";
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
}

TEST(Launcher, StartsTheProgramsThatItFindsWhereTheyAreConfigured) {
    TestRoot root;
    MakeProgram(root.Folder() / "drive_c/Suite/LXSCHED", root.Folder() / "started");
    Launcher launcher;
    launcher.show();
    // Set up before the click, because the configuration dialog is modal and the click returns
    // only after it has closed.
    InNextDialog([](QDialog& dialog) {
        auto& sheet = dynamic_cast<ConfigSheet&>(dialog);
        Type(*sheet.ActivePage(), FilePathsPage::kPrograms, "C:\\Suite");
        Click(dialog, kOk.number);
    });
    Click(launcher, Launcher::kConfigure);
    ASSERT_TRUE(launcher.Control<QWidget>(Launcher::kSchedule)->isVisible());
    SavePicture(launcher, "launcher");
    auto& schedule = *launcher.Control<QToolButton>(Launcher::kSchedule);
    // Two clicks in a row stand for a double click; the second must start nothing.
    for (int i = 0; i < 2; ++i) schedule.click();
    EXPECT_FALSE(launcher.isMinimized()) << "what lies behind is not to be clicked";
    EXPECT_TRUE(QTest::qWaitFor([&] { return launcher.isMinimized(); }));
    EXPECT_TRUE(QTest::qWaitFor([&] { return std::filesystem::exists(root.Folder() / "started"); }));
    EXPECT_EQ(std::filesystem::file_size(root.Folder() / "started"), 1u);
}

TEST(Launcher, StaysOpenAtEscapeAndTellsWhatServicesDo) {
    TestRoot root;
    Launcher launcher;
    launcher.show();
    QTest::keyClick(&launcher, Qt::Key_Escape);
    EXPECT_TRUE(launcher.isVisible());
    EXPECT_EQ(FromQt(launcher.Control<QLabel>(Launcher::kSignServiceState)->text()), "Not Installed");
}

}  // namespace
}  // namespace shell
