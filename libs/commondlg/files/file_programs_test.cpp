/*
 * Checks that files are opened and printed by the programs in the configured folder. Shell scripts
 * play two of these programs and write their name and arguments to a trace file, which the test
 * awaits, reads and removes after each start.
 */
#include "libs/commondlg/files/file_programs.h"

#include <QTest>
#include <QWidget>
#include <filesystem>
#include <fstream>
#include <iterator>

#include <gtest/gtest.h>

#include "libs/datafile/registry.h"
#include "platform/testing/test_root.h"

namespace {

namespace fs = std::filesystem;

TEST(FilePrograms, AreThoseOfTheSuiteWhereverTheyLie) {
    const platform::TestRoot root;
    CLxRegistry::SetFileLocations("C:\\Suite", "C:\\Data");
    // The path set above as C:\Suite lies under drive_c in the test root.
    const fs::path suite = root.Folder() / "drive_c/Suite", trace = root.Folder() / "trace";
    fs::create_directories(suite);
    for (const char* name : {"LXEDIT", "LXSCHED"}) {
        // The script writes another file and renames it, so the trace appears only when its line
        // is whole.
        std::ofstream(suite / name) << "#!/bin/sh\necho $(basename $0) \"$@\" > " << trace.string() << ".new\nmv "
                                    << trace.string() << ".new " << trace.string() << "\n";
        fs::permissions(suite / name, fs::perms::owner_all);
    }
    const auto started = [&] {
        EXPECT_TRUE(QTest::qWaitFor([&] { return fs::exists(trace); }));
        std::ifstream file(trace);
        const std::string line{std::istreambuf_iterator<char>(file), {}};
        // Without this the next call would find the old line and not wait for the next program.
        fs::remove(trace);
        return line;
    };
    QWidget window;
    OpenFile(&window, "C:\\Data\\Intro.SQX");
    EXPECT_EQ(started(), "LXEDIT C:\\Data\\Intro.SQX\n");
    PrintFile(&window, "C:\\Data\\Week.SDX");
    EXPECT_EQ(started(), "LXSCHED -print C:\\Data\\Week.SDX\n");
    EXPECT_TRUE(IsPrintable("sqx") && IsPrintable("SCX"));
    // AVI is a known kind, but no program of the suite is named for it.
    EXPECT_FALSE(IsPrintable("AVI"));
}

}  // namespace
