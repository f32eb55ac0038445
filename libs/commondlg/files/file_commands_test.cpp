/*
 * Works the file selection dialog as a person would, in file manager mode and on servers made for
 * the test. Work opens the dialog and runs the test's steps inside it; the helpers find menus,
 * rows and folders through m_dialog. Lists are read and files are renamed in the background, so
 * most results are waited for instead of checked at once. Messages are gathered by Answers and
 * compared, in their order, after the dialog is done.
 */
#include "libs/commondlg/files/file_commands.h"

#include <QAction>
#include <QLineEdit>
#include <QMenu>
#include <QTest>
#include <filesystem>
#include <fstream>

#include <gmock/gmock.h>

#include "libs/commondlg/files/file_listing.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/commondlg/files/servers_testing.h"
#include "libs/datafile/datafile.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::ElementsAre;

const std::string kLibrary = "C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib\\";

// A person at work in the dialog.
class FileManager : public ServersTest {
protected:
    // The desktop's trash lies below XDG_DATA_HOME. Set to a folder in the test root, it keeps
    // deleted test files out of the trash of whoever runs the test.
    FileManager() { setenv("XDG_DATA_HOME", (m_root.Folder() / "home").c_str(), 1); }
    ~FileManager() override { unsetenv("XDG_DATA_HOME"); }

    void Work(const std::string& path, const std::function<void()>& act) {
        CLxCmnDlgFileSel dialog;
        dialog.SetMode(LX_FILE_MANAGER);
        dialog.SetPath(path);
        // Has to be arranged before DoFileSelection, which returns only when the dialog is done.
        // The steps run while it is open, and m_dialog must not be used after them.
        InNextDialog([&](QDialog& open) {
            m_dialog = &open;
            act();
        });
        dialog.DoFileSelection();
    }

    // Whether the person could.
    bool Choose(const char* text) const {
        for (QAction* action : m_dialog->findChildren<QAction*>()) {
            // The text has to match with its ampersand, as in "Cu&t".
            if (action->text() != ToQt(text)) continue;
            // Tells the menus that they are about to open, so that their actions can be brought up
            // to date before isEnabled is read.
            for (auto* menu : m_dialog->findChildren<QMenu*>()) Q_EMIT menu->aboutToShow();
            // Read before the trigger, because the command can change its own condition: pasting
            // what was cut empties the clip.
            const bool isPossible = action->isEnabled();
            // Qt ignores a trigger of a disabled action, so a test can also choose what should be
            // impossible.
            action->trigger();
            return isPossible;
        }
        ADD_FAILURE() << text;
        return false;
    }

    std::vector<std::string> Files() const {
        std::vector<std::string> names;
        for (const FileRow& file : Rows().Rows()) names.push_back(file.name);
        return names;
    }
    // Waits until names and order both match, for at most the five seconds that qWaitFor allows by
    // default. If they never do, the names seen last are printed.
    void SeesFiles(const std::vector<std::string>& files) const {
        EXPECT_TRUE(QTest::qWaitFor([&] { return Files() == files; })) << testing::PrintToString(Files());
    }
    void Selects(const std::vector<std::string>& files) const {
        Rows().SelectRows([&](int row) { return std::ranges::count(files, Rows().GetCellText(row, 0)) > 0; });
    }
    void GoesTo(const char* folder) const {
        auto* tree = Control<QTreeWidget>(*m_dialog, 1001);
        QList<QTreeWidgetItem*> found;
        auto isThere = [&] {
            // Searches at all depths, since libraries lie below sign types, which lie below
            // servers. Of several folders with the same name the first is taken.
            found = tree->findItems(ToQt(folder), Qt::MatchExactly | Qt::MatchRecursive);
            return !found.empty();
        };
        // The tree may still be filling, hence the wait. A failed ASSERT leaves this helper, so
        // constFirst is not called on an empty list.
        ASSERT_TRUE(QTest::qWaitFor(isThere)) << folder;
        tree->setCurrentItem(found.constFirst());
    }
    List<FileRow>& Rows() const { return *Control<List<FileRow>>(*m_dialog, 1062); }

    QDialog* m_dialog = nullptr;
};

TEST_F(FileManager, MovesRenamesAndDeletes) {
    Answers answers;
    Work(kLibrary, [&] {
        SeesFiles({"Exit 52 closed", "Intro", "Welcome"});
        EXPECT_FALSE(Choose("&Paste"));
        EXPECT_FALSE(Choose("&Delete"));
        Selects({"Intro", "Welcome"});
        EXPECT_FALSE(Choose("Re&name")) << "two are selected";
        EXPECT_TRUE(Choose("Cu&t"));
        GoesTo("Games");
        SeesFiles({"Goal"});
        EXPECT_TRUE(Choose("&Paste"));
        SeesFiles({"Goal", "Intro", "Welcome"});
        // The successful paste emptied the clip, which a copy would not have done.
        EXPECT_FALSE(Choose("&Paste")) << "what was cut is pasted once";

        Selects({"Intro"});
        Rows().setFocus();
        EXPECT_TRUE(Choose("Re&name"));
        auto* edit = qobject_cast<QLineEdit*>(m_dialog->focusWidget());
        ASSERT_TRUE(edit);
        // The blank at the end must not get into the file's name, as the check of the path below
        // shows.
        edit->setText(ToQt("Opening "));
        QTest::keyClick(edit, Qt::Key_Return);
        SeesFiles({"Goal", "Opening", "Welcome"});
        const std::string opening = "C:\\Orvid\\16x80.Mono1.I.Sign\\Games.Lib\\Opening.SQX";
        EXPECT_TRUE(QTest::qWaitFor([&] { return Exists(opening); })) << "without the blank";
        // The rows are now Goal, Opening and Welcome, so row 1 is Opening. Its new name is taken
        // by row 0, which makes the move fail.
        Rows().Model().setData(Rows().Model().index(1, 0), ToQt("Goal"), Qt::EditRole);
        EXPECT_TRUE(QTest::qWaitFor([&] { return !answers.Texts().empty(); })) << "another has that name";
        SeesFiles({"Goal", "Opening", "Welcome"});
        // The name field, too, has to go back to the old name after the failure.
        EXPECT_TRUE(QTest::qWaitFor([&] { return Control<QLineEdit>(*m_dialog, 1008)->text() == ToQt("Opening"); }));

        Selects({"Goal", "Welcome"});
        EXPECT_TRUE(Choose("&Delete"));
        SeesFiles({"Opening"});
        SavePicture(*m_dialog, "file_manager");
        EXPECT_TRUE(Choose("&Remove Library"));
        EXPECT_TRUE(QTest::qWaitFor([&] { return !Exists("C:\\Orvid\\16x80.Mono1.I.Sign\\Games.Lib"); }));
    });
    // The failed renaming comes first, then the two questions. The first counts the selected Goal
    // and Welcome; the second names the folder of the library.
    EXPECT_THAT(answers.Texts(), ElementsAre(testing::StartsWith("Rename failed\n"), "Move these 2 files to the trash?",
                                             "Move Games.Lib to the trash?"));
}

TEST_F(FileManager, OpensAFileOnceWhenSomebodyClicksTwice) {
    const std::filesystem::path program = m_root.Folder() / "drive_c/Suite/LXEDIT", trace = m_root.Folder() / "started";
    std::filesystem::create_directories(program.parent_path());
    // Each start of this script adds one letter and no line end, so the size of the trace is the
    // number of starts. Streaming a path puts it in quotes, which keeps blanks in it from
    // splitting the shell's command.
    std::ofstream(program) << "#!/bin/sh\nprintf x >> " << trace << "\n";
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    ASSERT_TRUE(CLxRegistry::SetFileLocations("C:\\Suite", "C:\\Orvid"));
    Work(kLibrary + "Intro.SQX", [&] {
        for (int i = 0; i < 2; ++i) Click(*m_dialog, 1);
        EXPECT_TRUE(QTest::qWaitFor([&] { return std::filesystem::exists(trace); }));
        // Leaves a second start some time to show itself; without this the size could be read too
        // early.
        RunWindows(100);
    });
    EXPECT_EQ(std::filesystem::file_size(trace), 1u);
}

TEST_F(FileManager, PrintsTheListOfALibrary) {
    for (int i = 0; i < 70; ++i) {
        CLxSequenceFile file;
        ASSERT_TRUE(file.OpenCreate(kLibrary + Format("Sequence %d of the season.SQX", i), 16, 80, LX_MONO1, LX_LED));
        ASSERT_TRUE(file.Update());
    }
    // Removes the files the library began with, so that exactly the 70 new ones are listed.
    for (const char* name : {"Intro", "Welcome", "Exit 52 closed"}) Delete(kLibrary + name + ".SQX");
    const char* pictures = std::getenv("ORVID_PICTURES");
    const std::filesystem::path pdf = (pictures ? std::filesystem::path(pictures) : m_root.Folder()) / "listing.pdf";
    // Printing goes to a PDF file instead of a printer. The former hook is put back at the end, so
    // that later tests are not affected.
    const auto former = SetPrinterHook([&] {
        auto printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
        printer->setOutputFormat(QPrinter::PdfFormat);
        printer->setOutputFileName(QString::fromStdString(pdf.string()));
        return printer;
    });
    Answers answers;
    Work(kLibrary, [&] {
        EXPECT_TRUE(QTest::qWaitFor([&] { return Files().size() == 70; }));
        EXPECT_TRUE(Choose("Print &File List"));
        EXPECT_TRUE(std::filesystem::exists(pdf));
        GoesTo("Games");
        SeesFiles({"Goal"});
        // The command is possible, since the library has a file, but Goal cannot be read as a
        // sequence. The one expected message comes from here.
        EXPECT_TRUE(Choose("Print &File List"));
    });
    SetPrinterHook(former);
    EXPECT_THAT(answers.Texts(),
                ElementsAre("Error opening Sequence: \nC:\\Orvid\\16x80.Mono1.I.Sign\\Games.Lib\\Goal.SQX"));
}

TEST(FileListing, HasALineForEachSequence) {
    ListedSequence file{.name = "Fourth of July fireworks",
                        .size = 12345,
                        .frames = 7,
                        .color = LX_QUAD256,
                        .rows = 16,
                        .columns = 128,
                        .runTime = 1050};
    std::tm time = {};
    // Years count from 1900 and months from 0, so 101, 2 and 5 are March 5, 2001.
    time.tm_year = 101, time.tm_mon = 2, time.tm_mday = 5, time.tm_hour = 14, time.tm_min = 7;
    file.writeTime = FileTimeOf(time);
    // The long name is cut to 13 characters and three dots, 12345 bytes become 12, 14:07 becomes
    // 02:07 PM, and a run time of 1050 becomes 1.05.
    EXPECT_EQ(file.Line(),
              "Fourth of Jul...       12     03-05-01    02:07 PM        7    Quad256       16x128       1.05");
}

}  // namespace
