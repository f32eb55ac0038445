#include "platform/window/document_window.h"

#include <QCloseEvent>
#include <QDragEnterEvent>
#include <QDropEvent>
#include <QMdiSubWindow>
#include <QMenu>
#include <QMimeData>
#include <QScopedValueRollback>
#include <QScreen>
#include <QUrl>
#include <algorithm>
#include <cmath>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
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
    std::optional<std::string> bytes;  // of one that is written whole
};

// Nothing when the person cancels, as long as the file's folder doesn't answer.
std::optional<StoredFile> LookAtFile(const Document& document, const char* title) {
    const auto look = [path = document.Path(),
                       isWhole = document.IsWrittenWhole()](Progress& progress) -> std::optional<StoredFile> {
        progress.Report(0, 0, path);
        StoredFile file;
        FileInfo info;
        file.isThere = GetInfo(path, info) == 0;
        file.isReadOnly = file.isThere && info.isReadOnly;
        std::string bytes;
        if (isWhole && ReadWhole(path, bytes) == 0) file.bytes = std::move(bytes);
        if (progress.IsCancelled()) return std::nullopt;
        return file;
    };
    return RunWithProgress(nullptr, title, look).value_or(std::nullopt);
}

bool IsChanged(const Document& document, const StoredFile& file) {
    return file.bytes && !document.Remembers(*file.bytes);
}

// Somebody else may have saved the file meanwhile, or made a new one; or the disk of that has come back.
bool MayReplace(const Document& document, const StoredFile& file) {
    if (!document.IsNew()) return !IsChanged(document, file) || MayReplaceChanges(document.Path());
    if (!file.isThere) return true;
    const std::string question = std::string(FileName(document.Path())) +
                                 " is there by now. It wasn't when you began it here.\n"
                                 "Do you want to replace it, and lose what it holds?";
    return SaysYes(question, "", PromptIcon::Warning, PromptAnswer::No);
}

}  // namespace

DocumentWindow::DocumentWindow(std::string_view title, DocumentType type)
    : MainWindow(title), m_title(title), m_type(std::move(type)), m_recentFiles(m_type.recentFiles) {
    setAcceptDrops(true);
    resize(screen()->availableSize() * 2 / 3);

    Commands& commands = GetCommands();
    commands.Offer([this] { return ActiveView(); });
    commands.Offer([this] { return ActiveDocument(); });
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
    m_recentFiles.AddTo(commands, [this](const std::string& path) { OpenDocument(path); });
    commands.Handle(kPrintSetup, [this] { SetUpPrinter(this); });
}

std::vector<Document*> DocumentWindow::Documents() const {
    std::vector<Document*> documents;
    for (const auto& document : m_documents) documents.push_back(document.get());
    return documents;
}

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
    Place(added, m_type.makeView(added));
    ShowTitles();
    return &added;
}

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
    for (int i = 2; std::ranges::any_of(m_documents, isTaken); ++i)
        document->SetTitle(Format("%s %d", name.c_str(), i));
    return Add(std::move(document));
}

// Somebody else has saved the file, and nothing was changed here.
static bool IsOutdated(const Document& document) {
    const auto file = document.IsModified() ? std::nullopt : LookAtFile(document, "Open");
    return file && IsChanged(document, *file);
}

Document* DocumentWindow::OpenDocument(const std::string& path) {
    return OpenDocument(path, false);
}

Document* DocumentWindow::OpenOrCreate(const std::string& path) {
    return OpenDocument(path, !Exists(path));
}

Document* DocumentWindow::OpenDocument(const std::string& path, bool isNew) {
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
        document->RememberFile();
        m_recentFiles.Remember(path);
    }
    if (former) Remove(*former);
    return Add(std::move(document));
}

bool DocumentWindow::SaveDocument(Document& document, bool underNewName) {
    bool asks = underNewName || document.Path().empty();
    if (!asks) {
        const auto file = LookAtFile(document, "Save");
        if (!file || (!file->isReadOnly && !MayReplace(document, *file))) return false;
        asks = file->isReadOnly;
        if (!file->isThere) document.SetModified();  // nobody else has it: should it not be saved, it stays so
    }
    const std::string path = asks ? AskPath(document) : document.Path();
    if (path.empty() || !document.Save(path)) return false;
    if (path != document.Path()) document.SetPath(path);
    document.SetNew(false);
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
    if (!document.IsModified() || Program::IsSessionOver()) return true;
    if (m_isAsking) return false;  // closed once more, while somebody thinks or the file is being saved
    const QScopedValueRollback asking(m_isAsking, true);
    const PromptAnswer answer = Ask({Format("Save changes to %s?", document.Title().c_str()), "", PromptIcon::Warning,
                                     PromptButtons::YesNoCancel, PromptAnswer::Yes});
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
    setWindowTitle(ToQt(document ? m_title + " - " + document->Title() + "[*]" : m_title));
    setWindowModified(document && document->IsModified());
}

// Qt names a document in the title, too, while its window is maximised.
void DocumentWindow::changeEvent(QEvent* event) {
    MainWindow::changeEvent(event);
    if (event->type() == QEvent::WindowTitleChange) ShowTitles();
}

// Files stay where they are, so nobody may be told that they were moved.
static void TakeCopy(QDropEvent& event) {
    event.setDropAction(Qt::CopyAction);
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
    for (const QString& file : FilesIn(*event))
        if (const auto path = ChosenPath(file)) OpenDocument(*path);
}

// --- One at a time

SingleDocumentWindow::~SingleDocumentWindow() {
    delete takeCentralWidget();  // the views go before their document
}

Document* SingleDocumentWindow::ActiveDocument() const {
    return Documents().empty() ? nullptr : Documents().back();
}

void SingleDocumentWindow::Place(Document& document, QWidget* view) {
    delete takeCentralWidget();
    for (const Document* former : Documents()) {
        if (former != &document) Drop(*former);
    }
    setCentralWidget(view);
    view->setFocus();
}

// --- Several

// One window inside the main window.
class MultiDocumentWindow::Frame : public QMdiSubWindow {
public:
    Frame(MultiDocumentWindow& owner, Document& shown, QWidget* view, Role role)
        : document(&shown), role(role), m_owner(owner) {
        setAttribute(Qt::WA_DeleteOnClose);
        setWidget(view);
    }

    Document* document;  // null once it closes
    const Role role;

protected:
    void closeEvent(QCloseEvent* event) override {
        if (document && !m_owner.MayClose(*this)) return event->ignore();
        QMdiSubWindow::closeEvent(event);
    }

private:
    MultiDocumentWindow& m_owner;
};

namespace {

// Qt's takes Ctrl+Tab in dialogs, too, and shows another document behind one that is about this.
class DocumentArea : public QMdiArea {
private:
    bool eventFilter(QObject* object, QEvent* event) override {
        const auto* widget = qobject_cast<QWidget*>(object);
        return (!widget || widget->window() == window()) && QMdiArea::eventFilter(object, event);
    }
};

}  // namespace

MultiDocumentWindow::MultiDocumentWindow(std::string_view title, DocumentType type)
    : DocumentWindow(title, std::move(type)), m_area(new DocumentArea) {
    setCentralWidget(m_area);
    m_area->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    m_area->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    connect(m_area, &QMdiArea::subWindowActivated, this, [this] { ShowTitles(); });

    Commands& commands = GetCommands();
    const CommandUpdate hasDocument = EnabledIf([this] { return ActiveDocument(); });
    commands.Add({
        {.number = kFileClose, .run = [this] { ActiveFrame()->close(); }, .update = hasDocument},
        {.number = kCascade, .run = [this] { m_area->cascadeSubWindows(); }, .update = hasDocument},
        {.number = kTile, .run = [] {}, .update = hasDocument},
        {.number = kTileHorizontally, .run = [this] { Tile(Qt::Vertical); }, .update = hasDocument},
        {.number = kTileVertically, .run = [this] { Tile(Qt::Horizontal); }, .update = hasDocument},
        {.number = kArrangeIcons, .run = [this] { ArrangeIcons(); }, .update = hasDocument},
    });
    commands.AddTo(*commands.MakeMenu(kTile), {kTileHorizontally, kTileVertically});
    commands.Handle(
        kFileSaveAll, [this] { SaveAll(); }, hasDocument);
    commands.Handle(
        kNewWindow, [this] { AddView(*ActiveDocument(), Type().makeView(*ActiveDocument())); }, hasDocument);
}

MultiDocumentWindow::~MultiDocumentWindow() {
    DeleteViews();  // before their documents
}

void MultiDocumentWindow::DeleteViews() {
    m_area->disconnect(this);
    qDeleteAll(m_area->subWindowList());
}

std::vector<MultiDocumentWindow::Frame*> MultiDocumentWindow::Frames() const {
    std::vector<Frame*> frames;
    for (QMdiSubWindow* window : m_area->subWindowList()) {
        if (auto* frame = dynamic_cast<Frame*>(window); frame && frame->document) frames.push_back(frame);
    }
    return frames;
}

// Null also while the one that was active is being destroyed: the area still names it then.
MultiDocumentWindow::Frame* MultiDocumentWindow::ActiveFrame() const {
    return dynamic_cast<Frame*>(m_area->currentSubWindow());
}

Document* MultiDocumentWindow::ActiveDocument() const {
    const Frame* frame = ActiveFrame();
    return frame ? frame->document : nullptr;
}

QWidget* MultiDocumentWindow::ActiveWidget() const {
    const Frame* frame = ActiveFrame();
    return frame ? frame->widget() : nullptr;
}

void MultiDocumentWindow::AddView(Document& document, QWidget* view, Role role) {
    auto* frame = new Frame(*this, document, view, role);
    m_area->addSubWindow(frame);
    frame->show();
    const auto fit = [this, frame] {
        if (frame->isMaximized() || frame->isMinimized()) return;
        const QSize room = m_area->viewport()->size(), size = frame->size().boundedTo(room);
        frame->setGeometry({std::min(frame->x(), room.width() - size.width()),
                            std::min(frame->y(), room.height() - size.height()), size.width(), size.height()});
    };
    QMetaObject::invokeMethod(frame, fit, Qt::QueuedConnection);  // once the bars have taken their room
    ShowTitles();
}

// Null when none shows it.
MultiDocumentWindow::Frame* MultiDocumentWindow::FrameOf(const Document& document) const {
    const auto frames = Frames();
    const auto found = std::ranges::find_if(frames, [&](Frame* frame) { return frame->document == &document; });
    return found == frames.end() ? nullptr : *found;
}

void MultiDocumentWindow::BringToFront(Document& document) {
    m_area->setActiveSubWindow(FrameOf(document));
}

void MultiDocumentWindow::Remove(const Document& document) {
    for (Frame* frame = FrameOf(document); frame && frame->close(); frame = FrameOf(document)) continue;
}

// The last main window of a document takes the side windows and the document with it.
bool MultiDocumentWindow::MayClose(Frame& frame) {
    const Document* document = frame.document;
    std::vector<Frame*> others = Frames();
    std::erase_if(others, [&](Frame* other) { return other == &frame || other->document != document; });
    const auto isMain = [](Frame* other) { return other->role == Role::Main; };
    const bool isLast = isMain(&frame) && std::ranges::none_of(others, isMain);
    if (isLast && !DocumentWindow::MayClose(*frame.document)) return false;
    frame.document = nullptr;
    delete frame.widget();
    if (isLast) {
        for (Frame* other : others) delete other;
        Drop(*document);
    }
    return true;
}

bool MultiDocumentWindow::SaveAll() {
    bool isComplete = true;
    for (Document* document : Documents()) isComplete = SaveDocument(*document) && isComplete;
    return isComplete;
}

void MultiDocumentWindow::ShowTitles() {
    DocumentWindow::ShowTitles();
    const auto frames = Frames();
    for (Frame* frame : frames) {
        const auto isSame = [&](Frame* other) { return other->document == frame->document; };
        std::string title = frame->document->Title();
        if (std::ranges::count_if(frames, isSame) > 1)
            title += Format(":%td", 1 + std::count_if(frames.begin(), std::ranges::find(frames, frame), isSame));
        frame->setWindowTitle(ToQt(title) + QStringLiteral("[*]"));
        frame->setWindowModified(frame->document->IsModified());
    }
}

QMenu* MultiDocumentWindow::AddMenu(std::string_view title, std::initializer_list<int> commands) {
    QMenu* menu = DocumentWindow::AddMenu(title, commands);
    if (title == "&Window") connect(menu, &QMenu::aboutToShow, this, [this, menu] { ListWindows(*menu); });
    return menu;
}

void MultiDocumentWindow::ListWindows(QMenu& menu) {
    const QString kWindow = QStringLiteral("window");
    for (QAction* former : menu.findChildren<QAction*>(kWindow, Qt::FindDirectChildrenOnly)) delete former;
    const auto add = [&](QAction* action) {
        action->setObjectName(kWindow);
        return action;
    };
    for (int number = 1; Frame * frame : Frames()) {
        if (number == 1) add(menu.addSeparator());
        const std::string title = FromQt(frame->windowTitle().remove(QStringLiteral("[*]")));
        QAction* action = add(menu.addAction(ToQt(Format(number < 10 ? "&%d " : "%d ", number)) + CaptionOf(title)));
        action->setCheckable(true);
        action->setChecked(frame == ActiveFrame());
        connect(action, &QAction::triggered, frame, [this, frame] { m_area->setActiveSubWindow(frame); });
        ++number;
    }
}

void MultiDocumentWindow::Tile(Qt::Orientation direction) {
    std::vector<QMdiSubWindow*> frames;
    for (QMdiSubWindow* frame : m_area->subWindowList(QMdiArea::StackingOrder)) {
        if (frame->isMinimized()) continue;
        frame->showNormal();
        frames.insert(frames.begin(), frame);
    }
    const QSize room = m_area->viewport()->size();
    const int count = static_cast<int>(frames.size());
    const int lines = static_cast<int>(std::sqrt(count));  // many in one line would be too small to use
    for (int line = 0, placed = 0; line < lines; ++line) {
        const int inLine = (count - placed) / (lines - line);
        for (int i = 0; i < inLine; ++i) {
            int column = i, columns = inLine, row = line, rows = lines;
            if (direction == Qt::Vertical) std::swap(column, row), std::swap(columns, rows);
            frames[static_cast<size_t>(placed++)]->setGeometry(room.width() * column / columns,
                                                               room.height() * row / rows, room.width() / columns,
                                                               room.height() / rows);
        }
    }
}

void MultiDocumentWindow::ArrangeIcons() {
    QPoint next(0, m_area->viewport()->height());
    for (QMdiSubWindow* frame : m_area->subWindowList()) {
        if (!frame->isMinimized()) continue;
        if (next.x() > 0 && next.x() + frame->width() > m_area->viewport()->width())
            next = {0, next.y() - frame->height()};
        frame->move(next.x(), next.y() - frame->height());
        next.rx() += frame->width();
    }
}

}  // namespace platform
