/*
 * Drives whole document windows through opening, saving, closing, dropping and restoring, with
 * small notes whose text lives in a map instead of on the disk. The window itself still looks at
 * real files under the test root, so a test that needs a file to change or to be read-only writes
 * it with WriteWhole besides. Questions and file dialogs are answered by Answers or by hooks that
 * are put in beforehand, because the calls under test wait for them.
 */
#include <QDropEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QTest>
#include <QTimer>
#include <QUrl>
#include <map>
#include <optional>

#include <gmock/gmock.h>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "platform/window/dialog.h"
#include "platform/window/document_window.h"
#include "platform/window/printing.h"
#include "platform/window/program.h"
#include "platform/window/prompts.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

using testing::ElementsAre;

// Path to text, all that a Note reads or writes. WriteWhole doesn't touch it, and Note::Save
// doesn't touch the real files.
std::map<std::string, std::string> g_disk;

class Note : public Document {
public:
    bool Open(const std::string& path) override {
        // The lookup adds an empty entry for an unknown path, so a missing note and an empty one
        // both fail to open.
        text = g_disk[path];
        return !text.empty();
    }
    bool Create(const std::string&) override { return true; }
    bool Save(const std::string& path) override {
        g_disk[path] = text;
        return true;
    }
    std::string text;
};

class NoteView : public QPlainTextEdit, public View {
public:
    explicit NoteView(Document& note) : View(note) {
        Handle(6400, [this] { Write(""); });
        // Nobody tells a new view of the text that is there already, so it fetches it itself; hint
        // 0 leaves the count at 0.
        Update(nullptr, 0);
    }
    void Write(const std::string& text) {
        static_cast<Note&>(GetDocument()).text = text;
        GetDocument().SetModified();
        GetDocument().UpdateAllViews(this, 7);
    }
    void Update(const View*, intptr_t hint) override {
        setPlainText(ToQt(static_cast<Note&>(GetDocument()).text));
        updates += static_cast<int>(hint);
    }
    int updates = 0;
};

const DocumentType kNotes = {
    [] { return std::make_unique<Note>(); }, [](Document& note) { return new NoteView(note); }, {"Notes", "*.txt"}};

class NoteWindow : public MultiDocumentWindow {
public:
    NoteWindow() : MultiDocumentWindow("Notes", kNotes) {
        GetCommands().Add(
            {{6400, "C&lear", "Ctrl+L", "Clear the note"}, {32782, "&Status"}, {kFileSaveAll}, {kNewWindow}});
        AddMenu("&File");
        AddMenu("&Edit", {6400});
        AddMenu("&Window");
        AddBar(128, "Toolbar", {kFileSave, 0, 6400});
        HandleBar(32782, AddDialogBar(147, "Help Bar", new QLabel(ToQt("What the note is for"))));
    }
    using MultiDocumentWindow::dropEvent;
    using MultiDocumentWindow::RestoreBars;
    using MultiDocumentWindow::SaveBars;
};

class Documents : public testing::Test {
protected:
    Documents() { g_disk = {{"C:\\a.txt", "alpha"}, {"C:\\b.txt", "beta"}}; }
    TestRoot m_root;
};

std::string TitleOf(const QWidget* widget) {
    return FromQt(widget->windowTitle());
}

// One file keeps one document, whether its path comes in other letter case or through a share
// mapped to the same folder. A second window on it is one more view, numbered in its title.
TEST_F(Documents, OpenOnceAndShowEveryChangeInAllViews) {
    NoteWindow window;
    window.show();
    Document* note = window.OpenDocument("C:\\a.txt");
    ASSERT_TRUE(note);
    EXPECT_TRUE(window.OpenDocument("C:\\b.txt"));
    EXPECT_FALSE(window.OpenDocument("C:\\missing.txt"));
    EXPECT_EQ(window.OpenDocument("c:\\A.TXT"), note);
    EXPECT_EQ(WriteWhole("C:\\a.txt", ""), 0u);
    EXPECT_TRUE(MapDrive("\\\\north\\data", m_root.Folder() / "drive_c"));
    EXPECT_EQ(window.OpenDocument("\\\\north\\data\\a.txt"), note);
    EXPECT_EQ(window.ActiveDocument(), note);
    EXPECT_EQ(window.Documents().size(), 2u);

    EXPECT_TRUE(window.GetCommands().Run(kNewWindow));
    auto* second = static_cast<NoteView*>(note->Views()[1]);
    EXPECT_EQ(TitleOf(second->parentWidget()), "a.txt:2[*]");
    EXPECT_TRUE(window.GetCommands().Run(6400)) << "the active view handles it";
    // The second view ran the command and was the sender, so it stays at 0, while the first got
    // one update with hint 7.
    EXPECT_EQ(static_cast<NoteView*>(note->Views()[0])->updates, 7);
    EXPECT_EQ(second->updates, 0);
    window.GetCommands().Run(kTileHorizontally);
    SavePicture(window, "documents");

    second->parentWidget()->showMaximized();
    EXPECT_EQ(TitleOf(&window), "Notes - a.txt[*]");

    QMenu* menu = window.menuBar()->actions().back()->menu();
    std::vector<std::string> listed;
    // Shown twice, so a list of windows that grew each time instead of being made anew would fail
    // below.
    for (int i = 0; i < 2; ++i) Q_EMIT menu->aboutToShow();
    for (const QAction* action : menu->actions())
        if (action->isCheckable()) listed.push_back(FromQt(action->text()) + (action->isChecked() ? " is active" : ""));
    EXPECT_THAT(listed, ElementsAre("&1 a.txt:1", "&2 b.txt", "&3 a.txt:2 is active"));
    // The three windows end the menu, so the last action but one is b.txt.
    menu->actions()[menu->actions().size() - 2]->trigger();
    EXPECT_EQ(TitleOf(&window), "Notes - b.txt[*]");
}

TEST_F(Documents, OpenWithinTheWindow) {
    NoteWindow window;
    window.resize(500, 400);
    window.show();
    window.activateWindow();
    const Document* note = window.OpenDocument("C:\\a.txt");
    window.resize(240, 220);  // as when bars take their room
    QCoreApplication::processEvents();
    const QWidget* frame = static_cast<NoteView*>(note->Views()[0])->parentWidget();
    EXPECT_TRUE(frame->parentWidget()->rect().contains(frame->geometry()));
}

TEST_F(Documents, StayInFrontWhileADialogAsksAboutThem) {
    NoteWindow window;
    window.show();
    window.OpenDocument("C:\\a.txt");
    const Document* asked = window.OpenDocument("C:\\b.txt");
    // The dialog's parent is the view, yet it lives on the stack. Declared after the window, it is
    // destroyed first and leaves its parent before the view would delete it.
    QDialog dialog(static_cast<NoteView*>(window.ActiveView()));
    dialog.show();
    QTest::keyClick(&dialog, Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_EQ(window.ActiveDocument(), asked);
    QTest::keyClick(static_cast<NoteView*>(window.ActiveView()), Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_NE(window.ActiveDocument(), asked);
}

// A view is the parent of dialogs that run in nested event loops. Were its frame to close and take
// the view along before such a loop returned, the dialog would be destroyed beneath its own exec.
TEST_F(Documents, OutliveTheirDialogsHoweverQuicklyOneClicks) {
    NoteWindow window;
    window.show();
    window.OpenDocument("C:\\a.txt");
    auto* view = static_cast<NoteView*>(window.ActiveView());
    QWidget* frame = view->parentWidget();
    const auto closeBoth = [&] {
        // Rejecting ends the loop only once control returns to it, so the dialog's exec is still
        // on the stack when the frame is asked to close.
        static_cast<QDialog*>(QApplication::activeModalWidget())->reject();
        EXPECT_FALSE(frame->close());
    };
    const std::function<void()> dialogs[] = {[&] { Dialog(1, "Info", view).exec(); },
                                             [&] { Print(view, TextPages("Notes", {"a"})); },
                                             [&] { ShowPrintPreview(view, TextPages("Notes", {"a"})); }};
    for (const auto& run : dialogs) {
        QTimer::singleShot(0, view, closeBoth);
        run();
    }
    EXPECT_TRUE(frame->close());
}

// A side window goes without a question, as the note keeps its own view. Closing that view's frame
// asks, saves on Yes and takes the remaining side window along.
TEST_F(Documents, OfferToSaveBeforeTheyClose) {
    NoteWindow window;
    window.show();
    Document* note = window.OpenDocument("C:\\a.txt");
    static_cast<NoteView*>(note->Views()[0])->Write("changed");
    window.AddView(*note, new QLabel, MultiDocumentWindow::Role::Side);
    {
        Answers answers({PromptAnswer::Cancel});
        EXPECT_FALSE(window.close());
        EXPECT_THAT(answers.Texts(), ElementsAre("Save changes to a.txt?"));
    }
    Answers answers({PromptAnswer::Yes});
    // The side window was added last and is the active one, so this closes it and leaves the Yes
    // unused for the note.
    EXPECT_TRUE(window.GetCommands().Run(kFileClose)) << "the side window";
    window.AddView(*note, new QLabel, MultiDocumentWindow::Role::Side);
    EXPECT_TRUE(answers.Texts().empty());
    dynamic_cast<QWidget*>(note->Views()[0])->parentWidget()->close();
    EXPECT_EQ(g_disk["C:\\a.txt"], "changed");
    EXPECT_TRUE(window.Documents().empty());
    EXPECT_FALSE(window.GetCommands().Run(kFileClose)) << "the side window went along";
}

TEST_F(Documents, CloseOnceHoweverOftenTheyAreTold) {
    NoteWindow window;
    window.show();
    for (const char* path : {"C:\\a.txt", "C:\\b.txt"}) ASSERT_TRUE(window.OpenDocument(path));
    static_cast<NoteView*>(window.ActiveView())->Write("changed");
    QWidget* frame = dynamic_cast<QWidget*>(window.ActiveView())->parentWidget();
    std::vector<std::string> asked;
    // While the question waits, the hook closes the frame and the window once more. MayClose finds
    // m_isAsking set and refuses, so the text is recorded once.
    const PromptHook former = SetPromptHook([&](const Prompt& prompt) {
        frame->close();
        EXPECT_FALSE(window.close());  // and asks nothing more
        asked.push_back(prompt.text);
        return PromptAnswer::No;
    });
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(frame->close());
    SetPromptHook(former);
    EXPECT_THAT(asked, ElementsAre("Save changes to b.txt?"));
    EXPECT_EQ(window.Documents().size(), 1u);
}

TEST_F(Documents, AreAllSavedAtOnceUnderNamesOfTheirOwn) {
    NoteWindow window;
    window.show();
    std::vector<std::string> asked;
    const FileHook former = SetFileHook([&](const FileQuestion& question) {
        asked.push_back(question.title);
        // The title is added first, so the numbers start at 1: the first answer is C:\new1.txt,
        // with the extension from the question.
        return Format("C:\\new%zu%s", asked.size(), question.extension.c_str());
    });
    for (const char* text : {"one", "two"}) {
        window.GetCommands().Run(kFileNew);
        static_cast<NoteView*>(window.ActiveView())->Write(text);
    }
    EXPECT_EQ(window.Documents()[0]->Title(), "Untitled");
    EXPECT_EQ(window.Documents()[1]->Title(), "Untitled 2");
    EXPECT_TRUE(window.GetCommands().Run(kFileSaveAll));
    EXPECT_EQ(g_disk["C:\\new1.txt"] + g_disk["C:\\new2.txt"], "onetwo");
    EXPECT_EQ(Profile().GetText("Recent File List", "File1"), "C:\\new2.txt");

    // A file that may not be written gets another name.
    ASSERT_EQ(WriteWhole("C:\\fixed.txt", "fixed"), 0u);
    ASSERT_EQ(SetReadOnly("C:\\fixed.txt", true), 0u);
    // The path now points at a read-only file, so SaveDocument asks for another name instead of
    // asking about replacing. It is the third name, which gives new3.txt.
    window.Documents()[0]->SetPath("C:\\fixed.txt");
    EXPECT_TRUE(window.SaveDocument(*window.Documents()[0]));
    EXPECT_EQ(window.Documents()[0]->Title(), "new3.txt");
    EXPECT_THAT(asked, ElementsAre("Save As", "Save As", "Save As"));
    SetFileHook(former);
}

// A note begun for a missing file stays new until its first save. If a file has turned up there
// meanwhile, replacing it takes a Yes.
TEST_F(Documents, NewOnesReplaceNothingUnasked) {
    NoteWindow window;
    window.show();
    Document* note = window.OpenOrCreate("C:\\new.txt");
    ASSERT_TRUE(note);
    EXPECT_TRUE(Profile().GetText("Recent File List", "File1").empty()) << "it isn't there yet";
    static_cast<NoteView*>(window.ActiveView())->Write("mine");
    ASSERT_EQ(WriteWhole("C:\\new.txt", "theirs"), 0u);
    const Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    EXPECT_FALSE(window.SaveDocument(*note));
    EXPECT_TRUE(note->IsModified() && g_disk["C:\\new.txt"].empty());
    EXPECT_TRUE(window.SaveDocument(*note));
    // The save before this remembered the real file, which still holds "theirs", as Note writes
    // into the map only. The state matches, and no third question comes.
    EXPECT_TRUE(window.SaveDocument(*note));
    EXPECT_EQ(answers.Texts().size(), 2u) << "from now on it is the same file";
}

TEST_F(Documents, AreReadAnewWhenOthersHaveSavedThemSince) {
    const std::string path = "C:\\a.txt";
    // Writes to both places: the map is what Note::Open reads, the real file is what the window
    // compares.
    const auto save = [&](const char* text) {
        g_disk[path] = text;
        ASSERT_EQ(WriteWhole(path, text), 0u);
    };
    NoteWindow window;
    window.show();
    save("first");
    const Document* first = window.OpenDocument(path);
    window.GetCommands().Run(kNewWindow);
    EXPECT_EQ(window.OpenDocument(path), first);
    save("theirs");
    // The note has no changes of its own and the file now differs from what it remembers, so a new
    // document replaces it. Both former views go, and one is made.
    const auto* second = static_cast<Note*>(window.OpenDocument(path));
    EXPECT_EQ(second->text, "theirs");
    EXPECT_THAT(window.Documents(), ElementsAre(second));
    EXPECT_EQ(second->Views().size(), 1u);

    static_cast<NoteView*>(window.ActiveView())->Write("mine");
    save("theirs again");
    // With changes of its own the note isn't compared with the file: it only comes to the front
    // and keeps its text.
    EXPECT_EQ(window.OpenDocument(path), second);
    EXPECT_EQ(second->text, "mine");
}

TEST_F(Documents, AreKeptElsewhereWhileTheirFolderDoesNotAnswer) {
    std::optional<QuietShare> share(std::in_place);
    if (!share->IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    NoteWindow window;
    window.show();
    g_disk["S:\\far.txt"] = "mine";
    Document* note = window.OpenDocument("S:\\far.txt");
    note->SetModified();

    share->Hang();
    InNextProgress([](QDialog& waiting) { Click(waiting, 2); });
    EXPECT_FALSE(window.SaveDocument(*note));
    InNextProgress([](QDialog& waiting) { Click(waiting, 2); });
    EXPECT_FALSE(window.OpenDocument("S:\\farther.txt"));
    std::string chosen = "S:\\farther.txt";
    const FileHook former = SetFileHook([&](const FileQuestion&) { return chosen; });
    InNextProgress([](QDialog& waiting) { Click(waiting, 2); });
    EXPECT_FALSE(window.SaveDocument(*note, true));
    EXPECT_TRUE(note->IsModified());
    chosen = "C:\\near.txt";
    // Saving under a new name doesn't look at the old path first, so the share that hangs can't
    // hold this up.
    EXPECT_TRUE(window.SaveDocument(*note, true));
    SetFileHook(former);
    EXPECT_EQ(g_disk["C:\\near.txt"], "mine");
    share.reset();  // whoever still waits learns that it is gone
    Sleep(200);
}

TEST_F(Documents, AskBeforeTheyReplaceWhatCannotBeRead) {
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    NoteWindow window;
    g_disk["S:\\far.txt"] = "mine";
    EXPECT_EQ(WriteWhole("B:\\far.txt", "mine"), 0u);
    Document* note = window.OpenDocument("S:\\far.txt");
    ASSERT_TRUE(note);
    // From here on the file can't be read, but it doesn't count as missing either. MayReplace has
    // nothing to compare and must ask; without a Yes the save is refused.
    share.Fail();
    const Answers answers;
    EXPECT_FALSE(window.SaveDocument(*note));
    EXPECT_THAT(answers.Texts(), ElementsAre(testing::HasSubstr("was changed by somebody else")));
}

TEST_F(Documents, OneAtATimeMakesRoomForTheNext) {
    SingleDocumentWindow window("Note", kNotes);
    window.show();
    window.NewDocument();
    static_cast<NoteView*>(window.ActiveView())->Write("text");
    // The first attempt uses up Cancel and leaves the untitled note in place; the second gets No,
    // which lets go of its text.
    Answers answers({PromptAnswer::Cancel, PromptAnswer::No});
    EXPECT_FALSE(window.OpenDocument("C:\\a.txt"));
    EXPECT_EQ(window.ActiveDocument()->Title(), "Untitled");
    EXPECT_TRUE(window.OpenDocument("C:\\a.txt"));
    EXPECT_EQ(window.Documents().size(), 1u);
    EXPECT_EQ(TitleOf(&window), "Note - a.txt[*]");
    EXPECT_EQ(window.ActiveView(), window.ActiveDocument()->Views()[0]);
}

TEST_F(Documents, AreOpenedWhenTheyAreDroppedAndStayWithTheirSource) {
    ASSERT_EQ(WriteWhole("C:\\a.txt", ""), 0u);
    NoteWindow window;
    QMimeData files;
    files.setUrls({QUrl(QStringLiteral("https://signs.example")),
                   QUrl::fromLocalFile(QString::fromStdString(NativePath("C:\\a.txt")->string()))});
    QDropEvent drop({1, 1}, Qt::CopyAction | Qt::MoveAction, &files, Qt::LeftButton, {});
    drop.setDropAction(Qt::MoveAction);  // what file managers propose on the same disk
    window.dropEvent(&drop);
    EXPECT_EQ(window.Documents().size(), 1u);
    EXPECT_TRUE(drop.isAccepted());
    // Answering with a move would let the source delete its file after the drop.
    EXPECT_EQ(drop.dropAction(), Qt::CopyAction);
}

TEST_F(Documents, FindTheControlsOfPanelsThatWereTakenOut) {
    NoteWindow window;
    window.show();
    auto* panel = Control<QDockWidget>(window, 147);
    SetNumber(*panel->widget(), 1025);
    panel->setFloating(true);
    ASSERT_EQ(panel->widget()->window(), panel);
    EXPECT_EQ(FindControl(window, 1025), panel->widget());
}

// A floating bar is a window of its own and holds the focus itself. Hiding the main window must
// still finish the edit, and just once.
TEST_F(Documents, HearOfWhatIsHalfTypedOnABarThatFloats) {
    NoteWindow window;
    window.show();
    auto* field = new QLineEdit;
    int changes = 0;
    QObject::connect(field, &QLineEdit::editingFinished, field, [&] { ++changes; });
    auto* bar = Control<QDockWidget>(window, 147);
    bar->setWidget(field);
    bar->setFloating(true);
    bar->activateWindow();
    field->setFocus();
    QApplication::processEvents();
    ASSERT_TRUE(field->hasFocus());
    QTest::keyClicks(field, QStringLiteral("12"));
    window.hide();
    EXPECT_EQ(changes, 1);
}

// A layout saved by name is a snapshot apart from the one that closing stores. The bar is shown in
// Wide and hidden on closing, so the second window starts without it until Wide is restored.
TEST_F(Documents, WindowAndBarsComeBackWhereTheyWere) {
    {
        NoteWindow window;
        window.show();
        window.setGeometry(60, 70, 500, 300);
        EXPECT_TRUE(window.GetCommands().State(32782).isChecked);
        window.SaveBars("Toolbars\\Settings\\Wide");
        window.GetCommands().Run(32782);
        window.close();
    }
    NoteWindow window;
    window.show();
    EXPECT_EQ(window.size(), QSize(500, 300));
    EXPECT_FALSE(window.GetCommands().State(32782).isChecked);
    EXPECT_THAT(Profile().Sections("Toolbars\\Settings"), ElementsAre("Wide"));
    EXPECT_TRUE(window.RestoreBars("Toolbars\\Settings\\Wide"));
    EXPECT_TRUE(window.GetCommands().State(32782).isChecked);
    EXPECT_FALSE(window.RestoreBars("Toolbars\\Settings\\Narrow"));
}

}  // namespace
}  // namespace platform
