#include "platform/window/document.h"

#include <QCloseEvent>
#include <QDragEnterEvent>
#include <QDropEvent>
#include <QMdiSubWindow>
#include <QMimeData>
#include <QScreen>
#include <QUrl>
#include <algorithm>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/program.h"
#include "platform/window/prompts.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

View* ViewIn(const QMdiSubWindow* frame) {
    return frame ? dynamic_cast<View*>(frame->widget()) : nullptr;
}

}  // namespace

void Document::SetPath(std::string path) {
    m_path = std::move(path);
    TitleChanged();
}

std::string Document::Title() const {
    return m_path.empty() ? "Untitled" : std::string(FileName(m_path));
}

void Document::SetModified(bool modified) {
    m_isModified = modified;
    TitleChanged();
}

void Document::TitleChanged() {
    for (View* view : m_views) {
        auto* widget = dynamic_cast<QWidget*>(view);
        widget->setWindowTitle(ToQt(Title()) + QStringLiteral("[*]"));
        widget->setWindowModified(m_isModified);
    }
}

void Document::UpdateAllViews(const View* sender, intptr_t hint) {
    for (View* view : std::vector(m_views)) {
        if (view != sender) view->Update(sender, hint);
    }
}

View::View(Document& document) : m_document(document) {
    document.m_views.push_back(this);
}

View::~View() {
    std::erase(m_document.m_views, this);
}

// One window inside the main window. The last one of a document takes the document with it.
class DocumentWindow::Frame : public QMdiSubWindow {
public:
    Frame(DocumentWindow& owner, Document& document, QWidget* view) : m_owner(owner), m_document(document) {
        setAttribute(Qt::WA_DeleteOnClose);
        setWidget(view);
    }

protected:
    void closeEvent(QCloseEvent* event) override {
        const bool isLast = m_document.Views().size() == 1;
        if (isLast && !m_owner.MayClose(m_document)) return event->ignore();
        delete widget();
        if (isLast) m_owner.Drop(m_document);
        QMdiSubWindow::closeEvent(event);
    }

private:
    DocumentWindow& m_owner;
    Document& m_document;
};

DocumentWindow::DocumentWindow(std::string_view title, Type type)
    : MainWindow(title), m_type(std::move(type)), m_recentFiles(m_type.recentFiles), m_area(new QMdiArea) {
    setCentralWidget(m_area);
    setAcceptDrops(true);
    resize(screen()->availableSize() * 2 / 3);
    m_area->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    m_area->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);

    Commands& commands = GetCommands();
    commands.Offer([this] { return ActiveView(); });
    commands.Offer([this] { return ActiveDocument(); });
    const CommandUpdate hasDocument = EnabledIf([this] { return ActiveDocument(); });
    commands.Handle(
        kFileClose, [this] { m_area->currentSubWindow()->close(); }, hasDocument);
    commands.Handle(
        kFileSave, [this] { SaveDocument(*ActiveDocument()); }, hasDocument);
    commands.Handle(
        kFileSaveAs, [this] { SaveDocument(*ActiveDocument(), true); }, hasDocument);
    commands.Handle(kFileExit, [this] { close(); });
    commands.Handle(
        kCascade, [this] { m_area->cascadeSubWindows(); }, hasDocument);
    commands.Handle(
        kTileHorizontally, [this] { Tile(Qt::Vertical); }, hasDocument);
    commands.Handle(
        kTileVertically, [this] { Tile(Qt::Horizontal); }, hasDocument);
}

DocumentWindow::~DocumentWindow() {
    delete m_area;  // the views go before their documents
}

void DocumentWindow::Tile(Qt::Orientation direction) {
    std::vector<QMdiSubWindow*> frames;
    for (QMdiSubWindow* frame : m_area->subWindowList(QMdiArea::StackingOrder)) {
        if (frame->isMinimized()) continue;
        frame->showNormal();
        frames.insert(frames.begin(), frame);
    }
    const QSize room = m_area->viewport()->size();
    const int count = static_cast<int>(frames.size());
    for (int i = 0; i < count; ++i) {
        const QRect place = direction == Qt::Vertical
                                ? QRect(0, room.height() * i / count, room.width(), room.height() / count)
                                : QRect(room.width() * i / count, 0, room.width() / count, room.height());
        frames[static_cast<size_t>(i)]->setGeometry(place);
    }
}

View* DocumentWindow::ActiveView() const {
    return ViewIn(m_area->currentSubWindow());
}

Document* DocumentWindow::ActiveDocument() const {
    const View* view = ActiveView();
    return view ? &view->GetDocument() : nullptr;
}

std::vector<Document*> DocumentWindow::Documents() const {
    std::vector<Document*> documents;
    for (const auto& document : m_documents) documents.push_back(document.get());
    return documents;
}

void DocumentWindow::AddView(Document& document, QWidget* view) {
    auto* frame = new Frame(*this, document, view);
    m_area->addSubWindow(frame);
    document.SetPath(document.Path());  // the title of the new window
    frame->show();
}

Document* DocumentWindow::NewDocument() {
    Document& document = *m_documents.emplace_back(m_type.makeDocument());
    AddView(document, m_type.makeView(document));
    return &document;
}

Document* DocumentWindow::OpenDocument(const std::string& path) {
    for (QMdiSubWindow* frame : m_area->subWindowList()) {
        const View* view = ViewIn(frame);
        if (!view || !EqualNoCase(view->GetDocument().Path(), path)) continue;
        m_area->setActiveSubWindow(frame);
        return &view->GetDocument();
    }
    auto document = m_type.makeDocument();
    if (!document->Open(path)) return nullptr;
    document->SetPath(path);
    m_recentFiles.Remember(path);
    m_documents.push_back(std::move(document));
    AddView(*m_documents.back(), m_type.makeView(*m_documents.back()));
    return m_documents.back().get();
}

bool DocumentWindow::SaveDocument(Document& document, bool underNewName) {
    const std::string path = underNewName || document.Path().empty() ? AskPath(document) : document.Path();
    if (path.empty() || !document.Save(path)) return false;
    document.SetPath(path);
    document.SetModified(false);
    m_recentFiles.Remember(path);
    return true;
}

std::string DocumentWindow::AskPath(const Document& document) {
    return AskForFile({.kind = FileQuestion::Save, .title = "Save As", .path = document.Path()}, this).value_or("");
}

bool DocumentWindow::MayClose(Document& document) {
    if (!document.IsModified()) return true;
    const PromptAnswer answer = Ask({Format("Save changes to %s?", document.Title().c_str()), "", PromptIcon::Warning,
                                     PromptButtons::YesNoCancel, PromptAnswer::Yes});
    return answer == PromptAnswer::No || (answer == PromptAnswer::Yes && SaveDocument(document));
}

bool DocumentWindow::MayClose() {
    return std::ranges::all_of(Documents(), [this](Document* document) { return MayClose(*document); });
}

void DocumentWindow::Drop(Document& document) {
    std::erase_if(m_documents, [&](const auto& owned) { return owned.get() == &document; });
}

QMenu* DocumentWindow::AddRecentFiles(QMenu& menu) {
    return m_recentFiles.AddTo(menu, [this](const std::string& path) { OpenDocument(path); });
}

void DocumentWindow::dragEnterEvent(QDragEnterEvent* event) {
    if (event->mimeData()->hasUrls()) event->acceptProposedAction();
}

void DocumentWindow::dropEvent(QDropEvent* event) {
    for (const QUrl& url : event->mimeData()->urls()) {
        if (const auto path = StoredPath(url.toLocalFile().toStdString())) OpenDocument(*path);
    }
}

}  // namespace platform
