/*
 * Runs the file dialog as a person would, with keys, clicks and typed text, against the servers
 * that the fixture sets up. Each test prepares a dialog and hands Choose a script, which runs
 * while DoFileSelection is still waiting. The script acts and checks through Person, and
 * afterwards the test compares the returned path and often the messages that Answers collected.
 * The last choice outlives a dialog, so a test may depend on an earlier dialog or on
 * KeepLastPlace.
 */
#include "libs/commondlg/files/file_selection_dialog.h"

#include <QApplication>
#include <QComboBox>
#include <QContextMenuEvent>
#include <QHeaderView>
#include <QLineEdit>
#include <QMenu>
#include <QTest>
#include <QTimer>
#include <QToolButton>

#include <gmock/gmock.h>

#include "libs/commondlg/files/servers_testing.h"
#include "libs/remoteclient/remoteclient.h"
#include "platform/link/call_server.h"
#include "platform/time/event.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;

// Keeps its final backslash, so that a file name can be appended directly and the text of the path
// field compares equal.
const std::string kDefault = "C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib\\";

// What a person sees and does in the dialog.
class Person {
public:
    explicit Person(QDialog& dialog) : m_dialog(dialog) {}

    std::string Path() const { return FromQt(Control<QLineEdit>(m_dialog, 1011)->text()); }
    std::string Name() const { return FromQt(Control<QLineEdit>(m_dialog, 1008)->text()); }
    // Names come in the order of the rows and without extension: Intro.SQX is listed as "Intro".
    // Tests of sorting rely on that order.
    std::vector<std::string> Files() const {
        std::vector<std::string> names;
        for (const FileRow& file : Control<List<FileRow>>(m_dialog, 1062)->Rows()) names.push_back(file.name);
        return names;
    }

    // The list fills while the dialog is already open, so this keeps events running until the
    // names match or the wait times out. A failure prints what the list holds by then.
    void SeesFiles(const std::vector<std::string>& files) const {
        EXPECT_TRUE(QTest::qWaitFor([&] { return Files() == files; })) << testing::PrintToString(Files());
    }
    // One string for each visible row, indented by two spaces a level. The children of a closed
    // row must be left out.
    void SeesTree(const std::vector<std::string>& rows) const { SeesRows(*Control<QTreeWidget>(m_dialog, 1001), rows); }

    // Looks only once, so call SeesFiles first when the files may still be on their way. The
    // position among Rows() is used as the row in the view, which therefore has to show them in
    // the same order. A missing name ends this method but not the script that called it.
    void SelectsFile(const std::string& name) const {
        const std::vector<std::string> files = Files();
        const auto found = std::ranges::find(files, name);
        ASSERT_NE(found, files.end()) << name;
        Control<ListView>(m_dialog, 1062)->SelectRow(static_cast<int>(found - files.begin()));
    }
    // Qt emits activated only when a user picks an entry, not when code sets the text, so the
    // signal is sent by hand.
    void Chooses(int combo, const char* text) const {
        auto* control = Control<QComboBox>(m_dialog, combo);
        control->setCurrentText(ToQt(text));
        Q_EMIT control->activated(control->currentIndex());
    }
    // The key goes to whatever has the focus inside the dialog; a script moves the focus first
    // when another control should get it.
    void Presses(Qt::Key key) const { QTest::keyClick(m_dialog.focusWidget(), key); }

private:
    QDialog& m_dialog;
};

class FileSelection : public ServersTest {
protected:
    // The script must be registered before DoFileSelection, which returns only once the dialog has
    // closed. For the same reason the lambda can hold act by reference.
    static std::string Choose(CLxCmnDlgFileSel& dialog, std::function<void(QDialog&, const Person&)> act) {
        InNextDialog([&](QDialog& open) { act(open, Person(open)); });
        return dialog.DoFileSelection();
    }
};

// The first dialog chooses a file by keyboard alone. The second gets no path and must come back to
// the same library, file and window size.
TEST_F(FileSelection, FindsAFileAndComesBackToIt) {
    AddSign("North", 16, 80);
    CLxCmnDlgFileSel first;
    const std::string path = Choose(first, [](QDialog& dialog, const Person& person) {
        person.SeesTree({"C:\\Orvid", "C:\\North"});
        Control<QTreeWidget>(dialog, 1001)->setFocus();
        // Home goes to the first server and Right opens it. The sign added above then shows up in
        // the row of its type, as "(North)".
        for (Qt::Key key : {Qt::Key_Home, Qt::Key_Right}) person.Presses(key);
        person.SeesTree({"C:\\Orvid", "  16x80.Mono1.I , (North)", "  32x160.RGB16M.L", "C:\\North"});
        for (Qt::Key key : {Qt::Key_Down, Qt::Key_Right}) person.Presses(key);
        person.SeesTree(
            {"C:\\Orvid", "  16x80.Mono1.I , (North)", "    Default", "    Games", "  32x160.RGB16M.L", "C:\\North"});
        // A sign type is selected here but no library, so there are no files to list yet. One row
        // down is Default, and its files appear.
        EXPECT_THAT(person.Files(), IsEmpty());
        person.Presses(Qt::Key_Down);
        person.SeesFiles({"Exit 52 closed", "Intro", "Welcome"});
        EXPECT_EQ(person.Path(), kDefault);
        Control<ListView>(dialog, 1062)->setFocus();
        // Home selects "Exit 52 closed", Down the second row, "Intro", and the name field follows
        // the selection.
        for (Qt::Key key : {Qt::Key_Home, Qt::Key_Down}) person.Presses(key);
        EXPECT_EQ(person.Name(), "Intro");
        SavePicture(dialog, "files");
        // A size set on purpose, for the second dialog to restore.
        dialog.resize(720, 500);
        person.Presses(Qt::Key_Return);
    });
    EXPECT_EQ(path, kDefault + "Intro.SQX");

    // Only the type is set: the place has to come from the first dialog's choice.
    CLxCmnDlgFileSel second;
    second.SetType(LX_FILE_SEQUENCE);
    const std::string cancelled = Choose(second, [](QDialog& dialog, const Person& person) {
        person.SeesFiles({"Exit 52 closed", "Intro", "Welcome"});
        EXPECT_EQ(person.Name(), "Intro");
        EXPECT_TRUE(Control<List<FileRow>>(dialog, 1062)->Selected());
        EXPECT_EQ(dialog.size(), QSize(720, 500));
        Click(dialog, 1003);
        SavePicture(dialog, "files_again");
        Click(dialog, 1002);
        SavePicture(dialog, "files_names");
        Click(dialog, 2);
    });
    EXPECT_EQ(cancelled, "");
}

// Nor while the files of the library are still being read.
TEST_F(FileSelection, TheMenuOfALibraryIsAboutNoFile) {
    CLxCmnDlgFileSel dialog;
    dialog.SetPath(kDefault + "Intro.SQX");
    Choose(dialog, [](QDialog& open, const Person& person) {
        auto* tree = Control<QTreeWidget>(open, 1001);
        // Returns the texts of the entries that can be chosen now, each followed by a comma. The
        // timer has to be started before the event is sent, because sendEvent comes back only
        // after the menu is closed, and the timer's function is what reads and closes it.
        const auto offered = [&] {
            // The focus returns to the tree each time, even when a file is selected in the list,
            // since the menu should then be about the library.
            tree->setFocus();
            std::string offered;
            QTimer::singleShot(300, &open, [&] {
                auto* menu = dynamic_cast<QMenu*>(QApplication::activePopupWidget());
                ASSERT_TRUE(menu);
                for (const QAction* action : menu->actions())
                    if (action->isEnabled() && !action->isSeparator()) offered += FromQt(action->text()) + ",";
                menu->close();
            });
            QContextMenuEvent click(QContextMenuEvent::Mouse, {9, 9}, tree->mapToGlobal(QPoint(9, 9)));
            QApplication::sendEvent(tree->viewport(), &click);
            return offered;
        };
        const std::string ofLibrary = "Cu&t,&Copy,";
        // Asked before waiting for the files, to cover the time when the list may still be
        // filling.
        EXPECT_TRUE(offered().starts_with(ofLibrary));
        person.SeesFiles({"Exit 52 closed", "Intro", "Welcome"});
        person.SelectsFile("Intro");
        // Now a file is selected in the list, and still the menu of the tree must not offer to
        // delete.
        const std::string offer = offered();
        EXPECT_TRUE(offer.starts_with(ofLibrary)) << offer;
        EXPECT_EQ(offer.find("&Delete"), offer.npos) << offer;
    });
}

// Changing the kind of file changes the tree as well: palettes have folders of their own, while
// scripts lie directly in the server's folder. That is why the resulting path has neither sign nor
// library.
TEST_F(FileSelection, GoesToScriptsAndPalettes) {
    CLxCmnDlgFileSel dialog;
    dialog.SetPath(kDefault + "Intro.SQX");
    const std::string path = Choose(dialog, [](QDialog& open, const Person& person) {
        person.SeesFiles({"Exit 52 closed", "Intro", "Welcome"});
        person.Chooses(1063, "Palette files");
        person.SeesTree({"C:\\Orvid", "  Palette.Mono1.I", "C:\\North"});
        person.Chooses(1063, "Scripts");
        person.SeesTree({"C:\\Orvid", "C:\\North"});
        person.SeesFiles({"Morning"});
        SavePicture(open, "files_scripts");
        person.SelectsFile("Morning");
        Click(open, 1);
    });
    EXPECT_EQ(path, "C:\\Orvid\\Morning.SCX");
}

TEST_F(FileSelection, ShowsOnlyTheFoldersOfOneSign) {
    Answers answers;
    CLxCmnDlgFileSel dialog;
    dialog.SetPath(kDefault);
    // 6 rows are neither 7 nor a multiple of 8, which gives the first two messages. In the next
    // call 2048 x 4097 is 8390656, above 8388608, and 4097 is no multiple of 8, which gives the
    // other two.
    EXPECT_FALSE(dialog.SetSignParams(6, 80, LX_MONO1, LX_INCANDESCENT));
    EXPECT_FALSE(dialog.SetSignParams(2048, 4097, LX_MONO1, LX_INCANDESCENT));
    EXPECT_THAT(answers.Texts(),
                ElementsAre("Invalid number of rows.\n", "Number of rows must be 7 or a multiple of 8.\n",
                            "Rows x Cols cannot be > 8388608", "Number of columns must be a multiple of 8.\n"));
    // A valid sign wins over the path set before: the tree opens at 32x160, not at 16x80.
    EXPECT_TRUE(dialog.SetSignParams(32, 160, LX_RGB16M, LX_LED));
    dialog.SetShowSignDirOnly(true);
    dialog.SetType(LX_FILE_SEQUENCE_OR_VIDEO);
    Choose(dialog, [](QDialog& open, const Person& person) {
        person.SeesTree({"C:\\Orvid", "  32x160.RGB16M.L", "    Default", "C:\\North"});
        EXPECT_TRUE(Control<QToolButton>(open, 1080)->isChecked());
        SavePicture(open, "files_of_sign");
        Click(open, 1080);
        person.SeesTree({"C:\\Orvid", "  16x80.Mono1.I", "  32x160.RGB16M.L", "    Default", "C:\\North"});
        // Two steps up, from the library to the sign type and from there to the server. With no
        // sign type left to filter by, the button must refuse to stay checked.
        for (int i = 0; i < 2; ++i) Click(open, 1070);
        EXPECT_EQ(person.Path(), "C:\\Orvid\\");
        Click(open, 1080);
        EXPECT_FALSE(Control<QToolButton>(open, 1080)->isChecked()) << "no sign type is selected";
    });
}

// Without a path or an earlier choice, the sign alone decides. Its folder is opened, and as it has
// just one library, that one is selected too.
TEST_F(FileSelection, OpensAtTheSignAlsoWhenNothingWasEverChosen) {
    CLxCmnDlgFileSel dialog;
    EXPECT_TRUE(dialog.SetSignParams(32, 160, LX_RGB16M, LX_LED));
    Choose(dialog, [](QDialog& open, const Person& person) {
        person.SeesTree({"C:\\Orvid", "  16x80.Mono1.I", "  32x160.RGB16M.L", "    Default", "C:\\North"});
        EXPECT_EQ(person.Path(), "C:\\Orvid\\32x160.RGB16M.L.Sign\\Default.Lib\\") << "the only library";
        Click(open, 2);
    });
}

TEST_F(FileSelection, AsksBeforeAFileIsReplaced) {
    // One answer for each message, in order: the two impossible names are acknowledged, replacing
    // the file is declined once and then accepted. Declining keeps the dialog open for the next
    // name.
    Answers answers({PromptAnswer::Ok, PromptAnswer::Ok, PromptAnswer::No, PromptAnswer::Yes});
    CLxCmnDlgFileSel dialog;
    dialog.SetMode(LX_FILE_SAVE);
    dialog.SetPath(kDefault + "Intro.SQX");
    const std::string path = Choose(dialog, [](QDialog& open, const Person& person) {
        person.SeesFiles({"Exit 52 closed", "Intro", "Welcome"});
        EXPECT_EQ(open.focusWidget(), Control<QWidget>(open, 1008));
        // "Welcome " with a space at its end counts as the existing "Welcome", so it raises the
        // same question and returns the same path.
        for (const char* name : {"a;b", "---", "Welcome", "Welcome "}) {
            Type(open, 1008, name);
            Click(open, 1);
        }
    });
    EXPECT_EQ(path, kDefault + "Welcome.SQX");
    EXPECT_THAT(answers.Texts(), ElementsAre(testing::StartsWith("A filename cannot contain"),
                                             testing::StartsWith("A filename must have"),
                                             testing::StartsWith(path + "\nFile already exists.\n"),
                                             testing::StartsWith(path + "\nFile already exists.\n")));
}

// The last choice was a sequence, but this dialog saves another kind, so the name field has to
// start empty rather than propose "Intro".
TEST_F(FileSelection, OffersNoNameOfAnotherKindOfFile) {
    KeepLastPlace(FilePlace::Parse(kDefault + "Intro.SQX"));
    CLxCmnDlgFileSel dialog;
    dialog.SetType(LX_FILE_DOWNLOAD);
    dialog.SetMode(LX_FILE_SAVE);
    Choose(dialog, [](QDialog& open, const Person&) {
        EXPECT_EQ(Control<QLineEdit>(open, 1008)->text(), QString());
        Click(open, 2);
    });
}

TEST_F(FileSelection, OffersNoNewFileToWhoReadsOne) {
    const Answers answers;
    CLxCmnDlgFileSel dialog;
    dialog.SetType(LX_FILE_SEQUENCE);
    dialog.SetMustExist();
    dialog.SetPath(kDefault + "Wellcome.SQX");
    // OK only brings the message that the file is missing and leaves the dialog open; the second
    // click cancels it, hence the empty result.
    EXPECT_EQ(Choose(dialog, [](QDialog& open, const Person&) { Click(open, 1), Click(open, 2); }), "");
    EXPECT_THAT(answers.Texts(), ElementsAre(kDefault + "Wellcome.SQX\nFile not found."));
}

// A name without a library cannot be saved. The dialog says so, moves the focus to the tree and
// keeps the typed name, so that OK works once a library is selected. The extension, SDX, comes
// from the type.
TEST_F(FileSelection, LeadsToTheTreeWhileNoLibraryIsChosen) {
    CLxCmnDlgFileSel dialog;
    dialog.SetType(LX_FILE_SCHEDULE);
    dialog.SetMode(LX_FILE_SAVE_AS);
    const std::string path = Choose(dialog, [](QDialog& open, const Person& person) {
        Type(open, 1008, "Summer");
        Answers answers({PromptAnswer::Ok});
        Click(open, 1);
        EXPECT_THAT(answers.Texts(), ElementsAre("Select the library for \"Summer\" first."));
        auto* tree = Control<QTreeWidget>(open, 1001);
        EXPECT_EQ(open.focusWidget(), tree);
        for (Qt::Key key : {Qt::Key_Home, Qt::Key_Right}) person.Presses(key);
        person.SeesTree({"C:\\Orvid", "  16x80.Mono1.I", "  32x160.RGB16M.L", "C:\\North"});
        for (Qt::Key key : {Qt::Key_Down, Qt::Key_Right}) person.Presses(key);
        person.SeesTree({"C:\\Orvid", "  16x80.Mono1.I", "    Default", "    Games", "  32x160.RGB16M.L", "C:\\North"});
        person.Presses(Qt::Key_Down);
        // Hits the empty area, 9 pixels in from the lower right corner. The selected library must
        // survive that, or the OK below would have no place to save in.
        QTest::mouseClick(tree->viewport(), Qt::LeftButton, {}, tree->viewport()->rect().bottomRight() - QPoint(9, 9));
        EXPECT_EQ(person.Path(), kDefault) << "a click below the rows changes nothing";
        Click(open, 1);
    });
    EXPECT_EQ(path, kDefault + "Summer.SDX");
}

// Here the selection stops at the sign type, one level above the libraries. OK then saves into
// Default instead of asking for a library.
TEST_F(FileSelection, TakesTheUsualLibraryOfASign) {
    CLxCmnDlgFileSel dialog;
    dialog.SetMode(LX_FILE_SAVE_AS);
    const std::string path = Choose(dialog, [](QDialog& open, const Person& person) {
        Control<QTreeWidget>(open, 1001)->setFocus();
        for (Qt::Key key : {Qt::Key_Home, Qt::Key_Right}) person.Presses(key);
        person.SeesTree({"C:\\Orvid", "  16x80.Mono1.I", "  32x160.RGB16M.L", "C:\\North"});
        person.Presses(Qt::Key_Down);
        Type(open, 1008, "Summer");
        Click(open, 1);
    });
    EXPECT_EQ(path, kDefault + "Summer.SQX");
}

TEST_F(FileSelection, FollowsTypedPaths) {
    // The same folder as the file system knows it. Joined with a slash below, it shows that native
    // paths are accepted and turned into server paths.
    const std::string native = platform::NativePath(kDefault)->string();
    // What is typed, and the one message it must cause. None of these may close the dialog, as the
    // same one goes on to the next entry.
    const std::pair<std::string, const char*> refused[] = {
        {"C:\\Orvid\\None.Lib\\Intro.SQX", "C:\\Orvid\\None.Lib\nThe folder was not found."},
        {kDefault + "Week.SDX", "Invalid file type.\n"},
        {"a\\b", "a\nThe folder was not found."},
        {"C:\\", "C:\nThis is none of the file servers."},
        {"C:\\Orvid\\Intro", "Select the library for \"Intro\" first."},
    };
    // Full path, path without extension, native path, and a bare name that is looked up in the
    // current library.
    const std::string paths[] = {kDefault + "Intro.SQX", kDefault + "intro", native + "/Intro.SQX", "intro.sqx"};
    for (const std::string& typed : paths) {
        CLxCmnDlgFileSel dialog;
        dialog.SetType(LX_FILE_SEQUENCE);
        const std::string path = Choose(dialog, [&](QDialog& open, const Person& person) {
            for (const auto& [wrong, reason] : refused) {
                // A new collector each time, so that its texts hold the message of this entry
                // alone.
                Answers answers;
                Type(open, 1008, wrong);
                Click(open, 1);
                EXPECT_THAT(answers.Texts(), ElementsAre(reason));
            }
            // Typing a folder and pressing OK goes there without closing the dialog. The bare
            // "intro.sqx" depends on this step.
            Type(open, 1008, kDefault);
            Click(open, 1);
            person.SeesFiles({"Exit 52 closed", "Intro", "Welcome"});
            auto* name = Control<QLineEdit>(open, 1008);
            name->clear();
            QTest::keyClicks(name, ToQt(typed));
            Click(open, 1);
        });
        // Case is ignored because some of the names are typed in lower case.
        EXPECT_TRUE(platform::EqualNoCase(path, kDefault + "Intro.SQX")) << path;
    }
}

// The limit here is 32 characters, so the 33rd, "3", is dropped. Typing in the middle of a full
// name must neither push characters off its end nor move the cursor from 5.
TEST_F(FileSelection, KeepsALongNameAsItIsWhenMoreIsTyped) {
    CLxCmnDlgFileSel dialog;
    dialog.SetMode(LX_FILE_SAVE_AS);
    Choose(dialog, [](QDialog& open, const Person& person) {
        const std::string longest = "12345678901234567890123456789012";
        auto* name = Control<QLineEdit>(open, 1008);
        QTest::keyClicks(name, ToQt(longest + "3"));
        EXPECT_EQ(person.Name(), longest);
        name->setCursorPosition(5);
        QTest::keyClicks(name, ToQt("ab"));
        EXPECT_EQ(person.Name(), longest);
        EXPECT_EQ(name->cursorPosition(), 5);
        Click(open, 2);
    });
}

// A folder comes back without the final backslash, which is added for the comparison. The files
// are listed all the same.
TEST_F(FileSelection, ChoosesFolders) {
    CLxCmnDlgFileSel dialog;
    dialog.SetMode(LX_FILE_FOLDER);
    dialog.SetPath(kDefault);
    const std::string path = Choose(dialog, [](QDialog& open, const Person& person) {
        person.SeesFiles({"Exit 52 closed", "Intro", "Welcome"});
        Click(open, 1);
    });
    EXPECT_EQ(path + "\\", kDefault);

    // The last choice names a file. Choosing a folder must start from its library and return only
    // that.
    KeepLastPlace(FilePlace::Parse(kDefault + "Intro.SQX"));
    CLxCmnDlgFileSel again;
    again.SetMode(LX_FILE_FOLDER);
    EXPECT_EQ(Choose(again,
                     [](QDialog& open, const Person& person) {
                         person.SeesFiles({"Exit 52 closed", "Intro", "Welcome"});
                         Click(open, 1);
                     }) +
                  "\\",
              kDefault)
        << "not the file that was chosen last";
}

TEST_F(FileSelection, SortsByTheColumnThatIsClicked) {
    CLxCmnDlgFileSel dialog;
    dialog.SetPath("C:\\Orvid\\16x80.Mono1.I.Sign\\Games.Lib");
    Write("16x80.Mono1.I.Sign\\Games.Lib\\Foul.SQX", 1000);
    Write("16x80.Mono1.I.Sign\\Games.Lib\\Half time.SQX", 200'000);
    Choose(dialog, [](QDialog& open, const Person& person) {
        person.SeesFiles({"Foul", "Goal", "Half time"});
        auto* header = Control<ListView>(open, 1062)->header();
        auto click = [&](int column) {
            // Aims 20 pixels into the column and at half the height of the header, clear of the
            // left edge, where a drag would resize columns.
            QTest::mouseClick(header->viewport(), Qt::LeftButton, {},
                              {header->sectionViewportPosition(column) + 20, header->height() / 2});
        };
        // The first click on this column sorts downwards, the second turns the order round.
        click(1);
        EXPECT_THAT(person.Files(), ElementsAre("Half time", "Goal", "Foul"));
        click(1);
        EXPECT_THAT(person.Files(), ElementsAre("Foul", "Goal", "Half time"));
    });
}

// The service holds back its list of connections until the script lets it go. Meanwhile the files
// must appear; the third server, reached by phone, joins the tree once the answer is there.
TEST_F(FileSelection, NeverWaitsForTheRemoteService) {
    CLxRegistry::SetRegistryServers("C:\\Arena", "Local", "Phone to Arena");
    // Declared before the service, so that they still exist while it is being destroyed.
    Event isAsked, answers;
    CallServer service(remoteclient::kRemoteService);
    service.Answer(remoteclient::lxrsPing, [] {});
    service.Answer(remoteclient::lxrsListConnectedPhoneEntries, [&](remoteclient::OutBytes& entries) {
        isAsked.Set();
        answers.Wait();
        return entries.AddLine("Phone to Arena");
    });
    ASSERT_EQ(service.Start(), 0u);
    CLxCmnDlgFileSel dialog;
    dialog.SetPath(kDefault);
    Choose(dialog, [&](QDialog&, const Person& person) {
        // Blocks the dialog's own thread until the question has arrived, so the question must be
        // asked from another one. From here on the service is certainly busy.
        isAsked.Wait();
        person.SeesFiles({"Exit 52 closed", "Intro", "Welcome"});
        answers.Set();
        person.SeesTree({"C:\\Orvid", "  16x80.Mono1.I", "    Default", "    Games", "  32x160.RGB16M.L", "C:\\North",
                         "C:\\Arena"});
    });
}

TEST_F(FileSelection, TakesItsTimeToOpen) {
    CLxCmnDlgFileSel dialog;
    RunWindows(300);  // the remote service is known not to run by now
    Choose(dialog, [](QDialog&, const Person& person) { person.SeesTree({"C:\\Orvid", "C:\\North"}); });
}

// A library made from within the dialog becomes the selected one, and the name typed before,
// "Opening", is still there to be saved in it.
TEST_F(FileSelection, CreatesALibraryToSaveIn) {
    Answers answers;
    CLxCmnDlgFileSel dialog;
    dialog.SetType(LX_FILE_SEQUENCE);
    dialog.SetMode(LX_FILE_SAVE_AS);
    dialog.SetPath(kDefault + "Intro.SQX");
    const std::string path = Choose(dialog, [](QDialog& open, const Person& person) {
        person.SeesFiles({"Exit 52 closed", "Intro", "Welcome"});
        // Saving under another name opens in the library of the given file but does not propose
        // its name.
        EXPECT_EQ(person.Name(), "");
        Type(open, 1008, "Opening");
        // Has to be in place before the action is triggered, as the script can go on only after
        // that inner dialog closes. The space after "Finals" does not get into the folder's name.
        InNextDialog([](QDialog& library) {
            Type(library, 1011, "Finals ");
            SavePicture(library, "create_library");
            Click(library, 1);
        });
        // Finds the command by its text, ampersand included, so no menu has to be opened.
        for (QAction* action : open.findChildren<QAction*>()) {
            if (action->text() == QStringLiteral("Cre&ate Library...")) action->trigger();
        }
        person.SeesTree({"C:\\Orvid", "  16x80.Mono1.I", "    Default", "    Finals", "    Games", "  32x160.RGB16M.L",
                         "C:\\North"});
        // The selection may reach the new library later than its row appears, and OK saves
        // wherever the path points, so wait for it.
        EXPECT_TRUE(QTest::qWaitFor([&] { return person.Path().ends_with("\\Finals.Lib\\"); }));
        Click(open, 1);
    });
    EXPECT_EQ(path, "C:\\Orvid\\16x80.Mono1.I.Sign\\Finals.Lib\\Opening.SQX");
    EXPECT_THAT(answers.Texts(), ElementsAre("Create Library: \nC:\\Orvid\\16x80.Mono1.I.Sign\\Finals.Lib?"));
}

}  // namespace
