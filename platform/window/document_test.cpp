#include "platform/window/document.h"

#include <QLabel>
#include <QPlainTextEdit>
#include <map>

#include <gmock/gmock.h>

#include "platform/testing/test_root.h"
#include "platform/window/program.h"
#include "platform/window/prompts.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

using testing::ElementsAre;

std::map<std::string, std::string> g_disk;

class Note : public Document {
public:
    bool Open(const std::string& path) override {
        text = g_disk[path];
        return !text.empty();
    }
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

class NoteWindow : public DocumentWindow {
public:
    NoteWindow()
        : DocumentWindow("Notes",
                         {[] { return std::make_unique<Note>(); }, [](Document& note) { return new NoteView(note); }}) {
        GetCommands().Add({{kFileClose, "&Close"},
                           {kFileSave, "&Save", "Ctrl+S", "Save the note"},
                           {6400, "C&lear", "Ctrl+L", "Clear the note"},
                           {kTileHorizontally, "&Horizontally"},
                           {32782, "&Status"}});
        AddRecentFiles(*AddMenu("&File", {kFileSave, kFileClose}));
        AddMenu("&Edit", {6400});
        AddBar(128, "Toolbar", {kFileSave, 0, 6400});
        HandleBar(32782, AddDialogBar(147, "Help Bar", new QLabel(ToQt("What the note is for"))));
    }
};

class Documents : public testing::Test {
protected:
    Documents() { g_disk = {{"C:\\a.txt", "alpha"}, {"C:\\b.txt", "beta"}}; }
    TestRoot m_root;
};

TEST_F(Documents, OpenOnceAndShowEveryChangeInAllViews) {
    NoteWindow window;
    window.show();
    Document* note = window.OpenDocument("C:\\a.txt");
    ASSERT_TRUE(note);
    EXPECT_TRUE(window.OpenDocument("C:\\b.txt"));
    EXPECT_FALSE(window.OpenDocument("C:\\missing.txt"));
    EXPECT_EQ(window.OpenDocument("c:\\A.TXT"), note);
    EXPECT_EQ(window.ActiveDocument(), note);
    EXPECT_EQ(window.Documents().size(), 2u);

    auto* second = new NoteView(*note);
    window.AddView(*note, second);
    EXPECT_TRUE(window.GetCommands().Run(6400)) << "the active view handles it";
    EXPECT_EQ(static_cast<NoteView*>(note->Views()[0])->updates, 7);
    EXPECT_EQ(second->updates, 0);
    window.GetCommands().Run(kTileHorizontally);
    SavePicture(window, "documents");
}

TEST_F(Documents, OfferToSaveBeforeTheyClose) {
    NoteWindow window;
    window.show();
    Document* note = window.OpenDocument("C:\\a.txt");
    static_cast<NoteView*>(note->Views()[0])->Write("changed");
    {
        Answers answers({PromptAnswer::Cancel});
        EXPECT_FALSE(window.close());
        EXPECT_THAT(answers.Texts(), ElementsAre("Save changes to a.txt?"));
    }
    Answers answers({PromptAnswer::Yes});
    EXPECT_TRUE(window.GetCommands().Run(kFileClose));
    EXPECT_EQ(g_disk["C:\\a.txt"], "changed");
    EXPECT_TRUE(window.Documents().empty());
    EXPECT_FALSE(window.GetCommands().Run(kFileClose));

    const FileHook former = SetFileHook([](const FileQuestion&) { return "C:\\new.txt"; });
    note = window.NewDocument();
    static_cast<NoteView*>(note->Views()[0])->Write("new");
    EXPECT_TRUE(window.GetCommands().Run(kFileSave));
    SetFileHook(former);
    EXPECT_EQ(g_disk["C:\\new.txt"], "new");
    EXPECT_EQ(Profile().GetText("Recent File List", "File1"), "C:\\new.txt");
    EXPECT_EQ(Profile().GetText("Recent File List", "File2"), "C:\\a.txt");
}

TEST_F(Documents, WindowAndBarsComeBackWhereTheyWere) {
    {
        NoteWindow window;
        window.show();
        window.setGeometry(60, 70, 500, 300);
        EXPECT_TRUE(window.GetCommands().State(32782).isChecked);
        window.GetCommands().Run(32782);
        window.close();
    }
    NoteWindow window;
    window.show();
    EXPECT_EQ(window.size(), QSize(500, 300));
    EXPECT_FALSE(window.GetCommands().State(32782).isChecked);
}

}  // namespace
}  // namespace platform
