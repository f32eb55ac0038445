// Windows that show several documents.
#include <QCloseEvent>
#include <QMdiSubWindow>
#include <QMenu>
#include <algorithm>
#include <cmath>

#include "platform/base/text.h"
#include "platform/window/document_window.h"
#include "platform/window/focus_below.h"
#include "platform/window/qt_text.h"
#include "platform/window/standard_commands.h"

namespace platform {

// One window inside the main window.
class MultiDocumentWindow::Frame : public QMdiSubWindow {
public:
    Frame(MultiDocumentWindow& owner, Document& shown, QWidget* view, Role role)
        : document(&shown), role(role), m_owner(owner) {
        // A frame that closes is also destroyed, so a pointer to one must not be used after
        // close() has succeeded and control is back in the event loop.
        setAttribute(Qt::WA_DeleteOnClose);
        setWidget(view);
    }

    Document* document;  // null once it closes
    const Role role;

protected:
    void closeEvent(QCloseEvent* event) override {
        // MayClose() comes last because it does more than ask: when it agrees, the view is already
        // gone and document is null. A frame without a document closes without a question.
        if (document && (IsDialogRunning() || !m_owner.MayClose(*this))) return event->ignore();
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
    // The commands below follow ActiveFrame() and ActiveDocument() without a null check, so they
    // rely on being disabled while no document is active.
    const CommandUpdate hasDocument = EnabledIf([this] { return ActiveDocument(); });
    commands.Add({
        {.number = kFileClose, .run = [this] { ActiveFrame()->close(); }, .update = hasDocument},
        {.number = kCascade, .run = [this] { Cascade(); }, .update = hasDocument},
        {.number = kTile, .run = [] {}, .update = hasDocument},
        {.number = kTileHorizontally, .run = [this] { Tile(Qt::Vertical); }, .update = hasDocument},
        {.number = kTileVertically, .run = [this] { Tile(Qt::Horizontal); }, .update = hasDocument},
        {.number = kArrangeIcons, .run = [this] { ArrangeIcons(); }, .update = hasDocument},
    });
    // kTile does nothing when run and only carries these two. Tiling horizontally passes
    // Qt::Vertical, since two windows then stand one above the other at full width.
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
    // Deleting the active frame can make the area activate another and signal it, and ShowTitles()
    // must not run in the midst of that. Deletion sends no close event, so nobody is asked about
    // changes.
    m_area->disconnect(this);
    qDeleteAll(m_area->subWindowList());
}

std::vector<MultiDocumentWindow::Frame*> MultiDocumentWindow::Frames() const {
    std::vector<Frame*> frames;
    for (QMdiSubWindow* window : m_area->subWindowList()) {
        // A frame whose document is null is on its way out and counts no more. The list is in
        // order of creation, which settles the numbers in titles and in the window menu.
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
        // Moved only as far as needed: in a room 800 wide, a frame 400 wide at x 500 goes to 400,
        // and one 900 wide there shrinks to 800 and goes to 0.
        const QSize room = m_area->viewport()->size(), size = frame->size().boundedTo(room);
        frame->setGeometry({std::min(frame->x(), room.width() - size.width()),
                            std::min(frame->y(), room.height() - size.height()), size.width(), size.height()});
    };
    // With the frame as context, Qt drops the call if the frame is destroyed before it runs.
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
    // Looked up anew each round, since closing the last main frame deletes the others. The
    // document may be dropped by then, so it serves only as an address to compare.
    for (Frame* frame = FrameOf(document); frame && frame->close(); frame = FrameOf(document)) continue;
}

// The last main window of a document takes the side windows and the document with it.
bool MultiDocumentWindow::MayClose(Frame& frame) {
    const Document* document = frame.document;
    std::vector<Frame*> others = Frames();
    std::erase_if(others, [&](Frame* other) { return other == &frame || other->document != document; });
    const auto isMain = [](Frame* other) { return other->role == Role::Main; };
    // With two main windows and a side window, closing one main window asks nothing, closing the
    // second does; a side window never counts as last.
    const bool isLast = isMain(&frame) && std::ranges::none_of(others, isMain);
    if (isLast && !DocumentWindow::MayClose(*frame.document)) return false;
    // Null first, so that Frames() passes over this one from here on. Views go before Drop(), as
    // they may still refer to the document.
    frame.document = nullptr;
    delete frame.widget();
    if (isLast) {
        // Deleted rather than closed, so they do not come back here through closeEvent().
        for (Frame* other : others) delete other;
        Drop(*document);
    }
    return true;
}

bool MultiDocumentWindow::SaveAll() {
    bool isComplete = true;
    // SaveDocument() stands first so that a failure does not keep the remaining documents from
    // being saved.
    for (Document* document : Documents()) isComplete = SaveDocument(*document) && isComplete;
    return isComplete;
}

void MultiDocumentWindow::ShowTitles() {
    DocumentWindow::ShowTitles();
    const auto frames = Frames();
    for (Frame* frame : frames) {
        const auto isSame = [&](Frame* other) { return other->document == frame->document; };
        std::string title = frame->document->Title();
        // With frames of A, B and A, the first gets ":1" and the third ":2", as one of the same
        // document precedes it; B gets no number.
        if (std::ranges::count_if(frames, isSame) > 1)
            title += Format(":%td", 1 + std::count_if(frames.begin(), std::ranges::find(frames, frame), isSame));
        // Qt shows its mark for changes in place of "[*]", so the title must hold it before
        // setWindowModified().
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
    // The separator bears the name as well, so it goes with the old entries while the menu's
    // commands stay.
    for (QAction* former : menu.findChildren<QAction*>(kWindow, Qt::FindDirectChildrenOnly)) delete former;
    const auto add = [&](QAction* action) {
        action->setObjectName(kWindow);
        return action;
    };
    for (int number = 1; Frame * frame : Frames()) {
        if (number == 1) add(menu.addSeparator());
        const std::string title = FromQt(frame->windowTitle().remove(QStringLiteral("[*]")));
        // Only 1 to 9 get a key; "&10" would claim the 1 again.
        QAction* action = add(menu.addAction(ToQt(Format(number < 10 ? "&%d " : "%d ", number)) + CaptionOf(title)));
        action->setCheckable(true);
        action->setChecked(frame == ActiveFrame());
        connect(action, &QAction::triggered, frame, [this, frame] { m_area->setActiveSubWindow(frame); });
        ++number;
    }
}

// One behind the other, each as large as it was, with all title bars in sight.
void MultiDocumentWindow::Cascade() {
    QPoint next;
    for (QMdiSubWindow* frame : m_area->subWindowList(QMdiArea::StackingOrder)) {
        if (frame->isMinimized()) continue;
        frame->showNormal();
        frame->move(next);
        // What the frame has beyond its view, title bar and borders: 330 against 300 moves the
        // next one by 30 both ways. The list runs from the back, so the front window ends lowest.
        const int titleBar = frame->height() - frame->widget()->height();
        next += {titleBar, titleBar};
    }
}

void MultiDocumentWindow::Tile(Qt::Orientation direction) {
    std::vector<QMdiSubWindow*> frames;
    for (QMdiSubWindow* frame : m_area->subWindowList(QMdiArea::StackingOrder)) {
        if (frame->isMinimized()) continue;
        frame->showNormal();
        // Put in front, as the list runs from the back: the window on top gets the first place.
        frames.insert(frames.begin(), frame);
    }
    const QSize room = m_area->viewport()->size();
    const int count = static_cast<int>(frames.size());
    const int lines = static_cast<int>(std::sqrt(count));  // many in one line would be too small to use
    for (int line = 0, placed = 0; line < lines; ++line) {
        // Five windows give two lines: 5 / 2 puts two in the first, and the remaining 3 / 1 three
        // in the second. Without windows there are no lines and nothing is divided.
        const int inLine = (count - placed) / (lines - line);
        for (int i = 0; i < inLine; ++i) {
            int column = i, columns = inLine, row = line, rows = lines;
            if (direction == Qt::Vertical) std::swap(column, row), std::swap(columns, rows);
            // Multiplied before dividing so that rounding does not add up: three columns in 1000
            // start at 0, 333 and 666.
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
        // In 500 pixels, icons 200 wide start a new row at the third, as 400 + 200 is too much. An
        // icon too wide for the area still takes an empty row.
        if (next.x() > 0 && next.x() + frame->width() > m_area->viewport()->width())
            next = {0, next.y() - frame->height()};
        frame->move(next.x(), next.y() - frame->height());
        next.rx() += frame->width();
    }
}

}  // namespace platform
