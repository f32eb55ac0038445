/*
 * Keeps a window's documents and decides when one may be opened, replaced, saved or closed. Add
 * takes a finished document into m_documents, which owns it, and has Place show its view; Drop
 * destroys it again. Before a file is overwritten or an open one is shown again, its present state
 * is compared with what the document remembers, and the person can cancel when a folder doesn't
 * answer. SingleDocumentWindow keeps one document: the one placed last replaces the one before.
 */
#include "platform/window/document_window.h"

#include <QDragEnterEvent>
#include <QDropEvent>
#include <QMimeData>
#include <QScopedValueRollback>
#include <QScreen>
#include <QUrl>
#include <algorithm>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/window/controls.h"
#include "platform/window/posted_calls.h"
#include "platform/window/printing.h"
#include "platform/window/program.h"
#include "platform/window/progress.h"
#include "platform/window/qt_text.h"
#include "platform/window/standard_commands.h"

namespace platform {
namespace {

// What lies at a document's path by now.
struct StoredFile {
    bool isThere = false;
    bool isReadOnly = false;
    std::optional<std::string> state;
};

// Nothing when the person cancels, as long as the file's folder doesn't answer.
std::optional<StoredFile> LookAtFile(const std::string& path, bool isHeld, const char* title) {
    const auto look = [=](Progress& progress) -> std::optional<StoredFile> {
        progress.Report(0, 0, path);
        StoredFile file;
        FileInfo info;
        const Error error = GetInfo(path, info);
        // Any error but a missing file counts as there, so what can't be read isn't overwritten
        // without a question.
        file.isThere = !IsMissing(error);
        file.isReadOnly = !error && info.isReadOnly;
        file.state = StateOfFile(path, isHeld);
        if (progress.IsCancelled()) return std::nullopt;
        return file;
    };
    return RunWithProgress(nullptr, title, look).value_or(std::nullopt);
}

// Whether it is there. As above, the person can cancel.
std::optional<bool> FindFile(const std::string& path, const char* title) {
    const auto isThere = [path] { return std::optional(MayExist(path)); };
    // A short try first, without a dialog. Only when no answer comes in that time does the
    // progress dialog take over.
    if (const auto answer = ReadInTime(path, isThere, kFolderMoment)) return answer;
    const auto file = LookAtFile(path, true, title);
    return file ? std::optional(file->isThere) : std::nullopt;
}

// Somebody else may have saved the file meanwhile, or made a new one; or the disk of that has come back. What can't be
// read may have been changed, too.
bool MayReplace(const Document& document, const StoredFile& file) {
    if (!file.isThere) return true;
    // No question comes as long as the file still matches. If "alpha" was remembered and the file
    // now holds "beta", or can't be read, the person decides.
    if (!document.IsNew()) return (file.state && document.Remembers(*file.state)) || MayReplaceChanges(document.Path());
    const std::string question = std::string(FileName(document.Path())) +
                                 " is there by now. It wasn't when you began it here.\n"
                                 "Do you want to replace it, and lose what it holds?";
    return SaysYes(question, "", PromptIcon::Warning, PromptAnswer::No);
}

}  // namespace

DocumentWindow::DocumentWindow(std::string_view title, DocumentType type)
    : MainWindow(title), m_title(title), m_type(std::move(type)), m_recentFiles(m_type.recentFiles) {
    setAcceptDrops(true);
    // Two thirds of the free screen: 1920 by 1080 gives 1280 by 720.
    resize(screen()->availableSize() * 2 / 3);

    Commands& commands = GetCommands();
    commands.Offer([this] { return ActiveView(); });
    commands.Offer([this] { return ActiveDocument(); });
    // Saving dereferences ActiveDocument(), so both commands rely on being disabled while there is
    // none.
    const CommandUpdate hasDocument = EnabledIf([this] { return ActiveDocument(); });
    const auto openChosen = [this] {
        for (const std::string& path : AskFilesToOpen()) OpenOrCreate(path);
    };
    commands.Add({
        {.number = kFileNew, .run = [this] { NewDocument(); }},
        {.number = kFileOpen, .run = openChosen},
        {.number = kFileSave, .run = [this] { SaveDocument(*ActiveDocument()); }, .update = hasDocument},
        {.number = kFileSaveAs, .run = [this] { SaveDocument(*ActiveDocument(), true); }, .update = hasDocument},
    });
    // Not OpenOrCreate: a recent file that is gone isn't begun anew.
    m_recentFiles.AddTo(commands, [this](const std::string& path) { OpenDocument(path); });
    commands.Handle(kPrintSetup, [this] { SetUpPrinter(this); });
}

std::vector<Document*> DocumentWindow::Documents() const {
    std::vector<Document*> documents;
    for (const auto& document : m_documents) documents.push_back(document.get());
    return documents;
}

// Among the document's views within the active widget, the one that has or contains the focus
// wins; if none does, the first counts.
View* DocumentWindow::ActiveView() const {
    const QWidget* shown = ActiveWidget();
    const Document* document = ActiveDocument();
    if (!shown || !document) return nullptr;  // a window that closes has no document any more
    View* first = nullptr;
    for (View* view : document->Views()) {
        const auto* widget = dynamic_cast<QWidget*>(view);
        if (widget != shown && !shown->isAncestorOf(widget)) continue;
        if (widget == shown->focusWidget() || widget->isAncestorOf(shown->focusWidget())) return view;
        if (!first) first = view;
    }
    return first;
}

Document* DocumentWindow::Add(std::unique_ptr<Document> document) {
    BeforePlace();
    Document& added = *m_documents.emplace_back(std::move(document));
    added.OnTitle([this] { ShowTitles(); });
    // The document must be in the list by now, as SingleDocumentWindow::Place finds it and its
    // forerunner through Documents().
    Place(added, m_type.makeView(added));
    ShowTitles();
    return &added;
}

// Destroys the document, so its views must be gone before: ~View takes itself out of the
// document's list.
void DocumentWindow::Drop(const Document& document) {
    std::erase_if(m_documents, [&](const auto& owned) { return owned.get() == &document; });
}

bool DocumentWindow::OpenGivenFiles() {
    for (const std::string& file : Program::Files())
        if (!OpenDocument(file)) return false;
    if (!Program::IsToPrint()) return true;
    Post{this}([this] {
        GetCommands().Run(kPrint);
        close();
    });
    return true;
}

Document* DocumentWindow::NewDocument() {
    if (!MakeRoom()) return nullptr;
    auto document = m_type.makeDocument();
    const std::string name = document->Title();
    const auto isTaken = [&](const auto& other) { return other->Title() == document->Title(); };
    // With "Untitled" and "Untitled 2" open, the third becomes "Untitled 3". A name that was freed
    // is used again, as counting starts anew each time.
    for (int i = 2; std::ranges::any_of(m_documents, isTaken); ++i)
        document->SetTitle(Format("%s %d", name.c_str(), i));
    return Add(std::move(document));
}

// Somebody else has saved the file, and nothing was changed here.
static bool IsOutdated(const Document& document) {
    // Own changes aren't given up for a newer file, and a held file is taken as unchanged without
    // a look.
    if (document.IsModified() || document.IsHeld()) return false;
    const auto file = LookAtFile(document.Path(), false, "Open");
    return file && file->state && !document.Remembers(*file->state);
}

Document* DocumentWindow::OpenDocument(const std::string& path) {
    return OpenDocument(path, false);
}

Document* DocumentWindow::OpenOrCreate(const std::string& path) {
    return OpenDocument(path, true);
}

// Opens into a document that isn't in the list yet, and adds it only when that succeeded. A file
// that fails to open thus leaves the former document with its views and text.
Document* DocumentWindow::OpenDocument(const std::string& path, bool mayBeNew) {
    const auto isThere = FindFile(path, "Open");
    if (!isThere) return nullptr;
    const bool isNew = mayBeNew && !*isThere;
    const auto isOpen = [&](const auto& document) { return IsSameInTime(document->Path(), path); };
    const auto found = std::ranges::find_if(m_documents, isOpen);
    Document* const former = found == m_documents.end() ? nullptr : found->get();
    if (former && !IsOutdated(*former)) {
        BringToFront(*former);
        return former;
    }
    if (!MakeRoom()) return nullptr;
    auto document = m_type.makeDocument();
    if (!(isNew ? document->Create(path) : document->Open(path))) return nullptr;
    document->SetPath(path);
    document->SetNew(isNew);
    if (!isNew) {
        // Reads the file at Path(), so SetPath has to come first.
        document->RememberFile();
        m_recentFiles.Remember(path);
    }
    if (former) Remove(*former);
    return Add(std::move(document));
}

bool DocumentWindow::SaveDocument(Document& document, bool underNewName) {
    FinishCell();
    bool asks = underNewName || document.Path().empty();
    if (!asks) {
        const auto file = LookAtFile(document.Path(), document.IsHeld(), "Save");
        // A read-only file needs no question about replacing, since it is left alone and another
        // name is asked for.
        if (!file || (!file->isReadOnly && !MayReplace(document, *file))) return false;
        asks = file->isReadOnly;
        if (!file->isThere) document.SetModified();  // nobody else has it: should it not be saved, it stays so
    }
    const std::string path = asks ? AskPath(document) : document.Path();
    // FindFile only has to answer here, whether the file is there or not. Nothing means that the
    // person stopped waiting, and then Save isn't tried.
    if (path.empty() || (asks && !FindFile(path, "Save")) || !document.Save(path)) return false;
    if (path != document.Path()) document.SetPath(path);
    document.SetNew(false);
    // Has to follow Save and SetPath, or the document's own save would look like somebody else's
    // next time.
    document.RememberFile();
    document.SetModified(false);
    m_recentFiles.Remember(path);
    return true;
}

std::vector<std::string> DocumentWindow::AskFilesToOpen() {
    const auto path = AskForFile(
        {.title = "Open", .extension = std::string(ExtensionOf(m_type.files.pattern)), .filters = {m_type.files}},
        this);
    return path ? std::vector{*path} : std::vector<std::string>();
}

std::string DocumentWindow::AskPath(const Document& document) {
    return AskForFile({.kind = FileQuestion::Save,
                       .title = "Save As",
                       .path = document.Path(),
                       .extension = std::string(ExtensionOf(m_type.files.pattern)),
                       .filters = {m_type.files}},
                      this)
        .value_or("");
}

bool DocumentWindow::MayClose(Document& document) {
    FinishCell();
    if (!document.IsModified() || Program::IsSessionOver()) return true;
    if (m_isAsking) return false;  // closed once more, while somebody thinks or the file is being saved
    const QScopedValueRollback asking(m_isAsking, true);
    const PromptAnswer answer = Ask({Format("Save changes to %s?", document.Title().c_str()), "", PromptIcon::Warning,
                                     PromptButtons::YesNoCancel, PromptAnswer::Yes});
    // Yes permits closing only if the save succeeds, so a cancelled file dialog keeps the document
    // open.
    return answer == PromptAnswer::No || (answer == PromptAnswer::Yes && SaveDocument(document));
}

bool DocumentWindow::MayClose() {
    return std::ranges::all_of(Documents(), [this](Document* document) { return MayClose(*document); });
}

bool DocumentWindow::HasChanges() const {
    return std::ranges::any_of(m_documents, [](const auto& document) { return document->IsModified(); });
}

void DocumentWindow::ShowTitles() {
    const Document* document = ActiveDocument();
    // Qt shows the [*] as a star while setWindowModified is true and leaves it out otherwise.
    setWindowTitle(ToQt(document ? m_title + " - " + document->Title() + "[*]" : m_title));
    setWindowModified(document && document->IsModified());
}

// Qt names a document in the title, too, while its window is maximised.
void DocumentWindow::changeEvent(QEvent* event) {
    MainWindow::changeEvent(event);
    // ShowTitles may set the title and so come back here once more. Then the title is the same,
    // for which Qt sends no event.
    if (event->type() == QEvent::WindowTitleChange) ShowTitles();
}

// Files stay where they are, so nobody may be told that they were moved.
static void TakeCopy(QDropEvent& event) {
    event.setDropAction(Qt::CopyAction);
    // Not acceptProposedAction, which would put the proposed move back.
    event.accept();
}

// Links into the web are none.
static QStringList FilesIn(const QDropEvent& event) {
    QStringList files;
    for (const QUrl& url : event.mimeData()->urls())
        if (url.isLocalFile()) files << url.toLocalFile();
    return files;
}

void DocumentWindow::dragEnterEvent(QDragEnterEvent* event) {
    if (!FilesIn(*event).isEmpty()) TakeCopy(*event);
}

void DocumentWindow::dropEvent(QDropEvent* event) {
    TakeCopy(*event);
    // A file for which ChosenPath gives nothing is passed over, and one that fails to open doesn't
    // stop the rest.
    for (const QString& file : FilesIn(*event))
        if (const auto path = ChosenPath(file)) OpenDocument(*path);
}

// --- One at a time

SingleDocumentWindow::~SingleDocumentWindow() {
    // Left to the base classes, the widgets would go after m_documents, and ~View would reach into
    // a document that is gone.
    delete takeCentralWidget();  // the views go before their document
}

Document* SingleDocumentWindow::ActiveDocument() const {
    return Documents().empty() ? nullptr : Documents().back();
}

void SingleDocumentWindow::Place(Document& document, QWidget* view) {
    // The old view goes before its document, which it still refers to. The loop then runs over a
    // copy of the list, as Drop erases from m_documents.
    delete takeCentralWidget();
    for (const Document* former : Documents()) {
        if (former != &document) Drop(*former);
    }
    setCentralWidget(view);
    view->setFocus();
}

}  // namespace platform
