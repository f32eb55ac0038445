/*
 * Shows help pages beside a tree of their sections and an index of the terms on the current page.
 * The tree, the index and Open all go through Follow, which sets the source of the text; links and
 * the Back and Forward buttons change that source directly. Each change ends in PageShown, which
 * prepares a new page, scrolls to the section and marks it in the tree. Items and history name a
 * place by the same kind of address, a file in the folder with an anchor. StayReadable makes the
 * window belong to whichever dialog is waiting, so that it isn't blocked.
 */
#include "platform/window/help_window.h"

#include <QApplication>
#include <QCloseEvent>
#include <QFileInfo>
#include <QSignalBlocker>
#include <QSplitter>
#include <QTabWidget>
#include <QTextBlock>
#include <QTextTable>
#include <QToolButton>
#include <QWindow>
#include <algorithm>
#include <utility>

#include "platform/window/icons.h"
#include "platform/window/layout.h"
#include "platform/window/placement.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

constexpr char kSection[] = "Help";
// Where tree and index items keep their address. The tree keeps the level of the section in the
// role after it.
constexpr int kAddress = Qt::UserRole;
constexpr int kMargin = 12;      // around the text
constexpr int kNarrowest = 260;  // in which the text can be read

// The path has no fragment, so "/help/signs.md#keys" gives "signs", the name under which
// ReadHelpPages stores the page.
QString PageAt(const QUrl& address) {
    return QFileInfo(address.path()).completeBaseName();
}

class Text : public QTextBrowser {
public:
    // Keeps a reference to the window's own map, so m_pages has to be declared, and thereby
    // initialised, before m_text.
    explicit Text(const HelpPages& pages) : m_pages(pages) {
        setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);  // pictures go by the room beside it
        setMinimumWidth(kNarrowest);
    }

    QVariant loadResource(int type, const QUrl& address) override {
        // Known pages come from memory, with what was added to them after reading. Everything else
        // is left to the base class.
        const auto page = m_pages.find(PageAt(address));
        if (type == QTextDocument::MarkdownResource && page != m_pages.end()) return page->second.text;
        const QVariant resource = QTextBrowser::loadResource(type, address);
        // What is no picture, or can't be decoded, gives a null image of width 0 and is returned
        // as it came.
        const QImage picture =
            type == QTextDocument::ImageResource ? QImage::fromData(resource.toByteArray()) : QImage();
        const int room = viewport()->width() - 2 * kMargin;
        if (picture.width() <= room) return resource;
        // Scaled to the dots of the screen to stay sharp: with room for 600 and a ratio of 2, the
        // picture gets 1200 dots and is still shown 600 wide.
        const int dots = qRound(room * devicePixelRatioF());
        QImage fitting = picture.convertToFormat(QImage::Format_RGB32).scaledToWidth(dots, Qt::SmoothTransformation);
        fitting.setDevicePixelRatio(devicePixelRatioF());
        return fitting;
    }

private:
    const HelpPages& m_pages;
};

// Links lead to headings by their anchors, which Qt doesn't give them.
void SetAnchors(QTextDocument& text, const HelpPage& page) {
    // Pairs the n-th heading with the n-th section, so the text and the sections of a page have to
    // agree in number and order.
    auto section = page.sections.begin();
    for (QTextBlock block = text.begin(); block.isValid() && section != page.sections.end(); block = block.next()) {
        if (!block.blockFormat().headingLevel()) continue;
        QTextCursor start(block);
        // An anchor is a property of characters, so the first one of the heading carries it.
        // Merging keeps the heading's look.
        start.movePosition(QTextCursor::NextCharacter, QTextCursor::KeepAnchor);
        QTextCharFormat format;
        format.setAnchor(true);
        format.setAnchorNames({section->anchor});
        start.mergeCharFormat(format);
        ++section;
    }
}

// Tables without a frame around each cell.
void SetLook(QTextDocument& text) {
    text.setDocumentMargin(kMargin);
    for (QTextFrame* frame : text.rootFrame()->childFrames()) {
        auto* table = qobject_cast<QTextTable*>(frame);
        if (!table) continue;
        QTextTableFormat format = table->format();
        format.setBorder(0);
        format.setCellPadding(3);
        format.setCellSpacing(0);
        table->setFormat(format);
    }
}

QToolButton* MakeButton(std::string_view icon, std::string_view tip, QKeySequence key) {
    auto* button = new QToolButton;
    button->setIcon(LineIcon(icon));
    button->setToolTip(ToQt(tip) + QStringLiteral(" (%1)").arg(key.toString(QKeySequence::NativeText)));
    button->setShortcut(key);
    button->setAutoRaise(true);
    // Stays off until the text reports that there is somewhere to go.
    button->setEnabled(false);
    return button;
}

}  // namespace

HelpWindow::HelpWindow(HelpPages pages, const QString& folder, const QString& ownPage)
    : m_pages(std::move(pages)), m_folder(folder), m_text(new Text(m_pages)) {
    setWindowTitle(QStringLiteral("Help"));
    setAttribute(Qt::WA_DeleteOnClose);
    // An open help window alone doesn't keep the program running.
    setAttribute(Qt::WA_QuitOnClose, false);
    auto* lists = new QTabWidget;
    lists->addTab(MakeContents(ownPage), QStringLiteral("&Contents"));
    lists->addTab(MakeIndex(), QStringLiteral("&Index"));
    // Connected after both tabs are there: adding the first one already changes the current tab,
    // and m_sought is made only with the second.
    connect(lists, &QTabWidget::currentChanged, this, [this] { m_sought->setFocus(); });
    auto* halves = new QSplitter;
    halves->addWidget(lists);
    halves->addWidget(MakeText());
    halves->setStretchFactor(1, 1);
    halves->setChildrenCollapsible(false);
    setLayout(Row({halves}));
    const QRect room = screen()->availableGeometry();
    layout()->activate();  // the window would grow and move when it is shown
    // A room of 1920 by 1080 would allow 1056 by 972, so the upper limits hold and give 950 by
    // 640. One of 1280 by 700 gives 704 by 630.
    resize(std::min(950, room.width() * 11 / 20), std::min(640, room.height() * 9 / 10));
    // The list yields first: a window 440 wide leaves it 180, so that the text keeps its 260.
    const int list = std::min(220, width() - kNarrowest);
    halves->setSizes({list, width() - list});
    if (!RestorePlacement(*this, kSection, Restore::PlaceAndSize)) MoveAside();
    connect(qApp, &QGuiApplication::focusWindowChanged, this, &HelpWindow::StayReadable, Qt::QueuedConnection);
}

// To where it hides the least of what the person asks about.
void HelpWindow::MoveAside() {
    const QWidget* asked = QApplication::activeWindow();
    const QRect room = screen()->availableGeometry();
    const bool isRight = asked && asked->geometry().center().x() > room.center().x();
    // Takes the side away from the active window, or the right when there is none. QRect::right()
    // is one less than left plus width, hence the 1: in a room from 0 to 1919, a window 950 wide
    // starts at 970.
    move(isRight ? room.left() : room.right() + 1 - width(), room.top());
    BringOnScreen(*this);
}

QWidget* HelpWindow::MakeContents(const QString& ownPage) {
    m_contents = new QTreeWidget;
    m_contents->setHeaderHidden(true);
    // Nests the sections by level. With levels 1, 2, 3, 2, the last one climbs from the 3 past the
    // first 2 and lands under the 1.
    const auto add = [this](const QString& name, const HelpPage& page) {
        QTreeWidgetItem* above = nullptr;
        for (const HelpSection& section : page.sections) {
            while (above && above->data(0, kAddress + 1).toInt() >= section.level) above = above->parent();
            auto* item = above ? new QTreeWidgetItem(above) : new QTreeWidgetItem(m_contents);
            item->setText(0, section.title);
            // The first level has no anchor, just as in Open. PageShown finds the item by
            // comparing whole addresses, so both have to build them alike.
            item->setData(0, kAddress, Address(name, section.level > 1 ? section.anchor : QString()));
            item->setData(0, kAddress + 1, section.level);
            above = item;
        }
    };
    // The program's own page leads; the rest follow in the order of their titles, which the map
    // sorts.
    add(ownPage, m_pages[ownPage]);
    std::map<QString, QString> others;  // by title
    for (const auto& [name, page] : m_pages)
        if (name != ownPage && !page.sections.empty()) others[page.sections.front().title] = name;
    for (const auto& [title, name] : others) add(name, m_pages[name]);
    connect(m_contents, &QTreeWidget::currentItemChanged, this, [this](QTreeWidgetItem* item) {
        if (item) Follow(item->data(0, kAddress));
    });
    return m_contents;
}

QWidget* HelpWindow::MakeIndex() {
    m_sought = new QLineEdit;
    m_sought->setPlaceholderText(QStringLiteral("Find"));
    m_sought->setClearButtonEnabled(true);
    m_index = new QListWidget;
    connect(m_sought, &QLineEdit::textChanged, this, [this] { FilterIndex(); });
    // The item is null when the list loses its current one, as when ListTerms empties it.
    connect(m_index, &QListWidget::currentItemChanged, this, [this](QListWidgetItem* item) {
        if (item) Follow(item->data(kAddress));
    });
    auto* part = new QWidget;
    part->setLayout(Column({m_sought, m_index}));
    return part;
}

QWidget* HelpWindow::MakeText() {
    auto* back = MakeButton("<path d='M9.5 3.5l-5 4.5 5 4.5'/>", "Back", QKeySequence::Back);
    auto* forward = MakeButton("<path d='M6.5 3.5l5 4.5-5 4.5'/>", "Forward", QKeySequence::Forward);
    connect(back, &QToolButton::clicked, m_text, &QTextBrowser::backward);
    connect(forward, &QToolButton::clicked, m_text, &QTextBrowser::forward);
    connect(m_text, &QTextBrowser::backwardAvailable, back, &QToolButton::setEnabled);
    connect(m_text, &QTextBrowser::forwardAvailable, forward, &QToolButton::setEnabled);
    connect(m_text, &QTextBrowser::sourceChanged, this, &HelpWindow::PageShown);
    auto* part = new QWidget;
    auto* column = Column({Row({back, forward, Stretch()}), m_text});
    column->setContentsMargins({});
    part->setLayout(column);
    return part;
}

QUrl HelpWindow::Address(const QString& page, const QString& anchor) const {
    QUrl address = QUrl::fromLocalFile(m_folder + u'/' + page + QStringLiteral(".md"));
    if (!anchor.isEmpty()) address.setFragment(anchor);
    return address;
}

// Works for a window that is new, hidden, minimised or already in view. A dialog without a
// section, or one on the first level, leads to the top of the page.
void HelpWindow::Open(const QString& page, int dialog) {
    winId();  // there has to be a window that can belong to a dialog before it shows
    StayReadable();
    isMinimized() ? showNormal() : show();
    const HelpSection* section = m_pages[page].About(dialog);
    Follow(Address(page, section && section->level > 1 ? section->anchor : QString()));
    raise();
    activateWindow();
}

void HelpWindow::Follow(const QVariant& address) {
    m_text->setSource(address.toUrl());
}

void HelpWindow::PageShown(const QUrl& address) {
    const QString name = PageAt(address);
    const HelpPage& page = m_pages[name];
    // Only a new page is formatted. For another section of the same page the document stays
    // untouched and is just scrolled.
    if (name != std::exchange(m_shown, name)) {
        const QSignalBlocker unchanged(m_text->document());  // or Qt reads the page again for each of its sections
        QTextCursor changes(m_text->document());
        changes.beginEditBlock();  // Qt forgets part of the page when it is laid out after each
        SetAnchors(*m_text->document(), page);
        SetLook(*m_text->document());
        changes.endEditBlock();
        ListTerms(page);
    }
    // Has to follow SetAnchors: when Qt loaded the page, its headings had no anchors to scroll to.
    if (address.hasFragment()) m_text->scrollToAnchor(address.fragment());
    // Choosing the item would otherwise call Follow and set the source once more.
    const QSignalBlocker follows(m_contents);
    for (QTreeWidgetItemIterator item(m_contents); *item; ++item) {
        // An address that no item has leaves the former choice in place.
        if ((*item)->data(0, kAddress) == address) m_contents->setCurrentItem(*item);
    }
    if (m_contents->currentItem()) m_contents->currentItem()->setExpanded(true);
}

void HelpWindow::ListTerms(const HelpPage& page) {
    m_index->clear();
    for (const HelpSection& section : page.sections) {
        for (const QString& term : QStringList(section.title) + section.terms) {
            auto* item = new QListWidgetItem(term, m_index);
            // Uses m_shown, so PageShown has to set it before it calls this.
            item->setData(kAddress, Address(m_shown, section.anchor));
        }
    }
    m_index->sortItems();
    // What was typed stays when the page changes, so the new terms have to be filtered too.
    FilterIndex();
}

void HelpWindow::FilterIndex() {
    for (int row = 0; row < m_index->count(); ++row) {
        QListWidgetItem* item = m_index->item(row);
        // An empty search is contained in every text and shows all rows.
        item->setHidden(!item->text().contains(m_sought->text(), Qt::CaseInsensitive));
    }
}

// A dialog that waits for its answer blocks all windows but those that belong to it.
void HelpWindow::StayReadable() {
    // Without a waiting dialog the owner becomes null, and the window stands by itself again.
    const QWidget* dialog = QApplication::activeModalWidget();
    QWindow* owner = dialog ? dialog->windowHandle() : nullptr;
    if (windowHandle() && windowHandle()->transientParent() != owner) windowHandle()->setTransientParent(owner);
}

bool HelpWindow::event(QEvent* event) {
    // Queued, so that the owner changes only after Qt has finished blocking the windows.
    if (event->type() == QEvent::WindowBlocked)
        QMetaObject::invokeMethod(this, &HelpWindow::StayReadable, Qt::QueuedConnection);
    return QWidget::event(event);
}

void HelpWindow::closeEvent(QCloseEvent* event) {
    // The window is deleted once closed; the next one takes its place and size from here.
    SavePlacement(*this, kSection);
    QWidget::closeEvent(event);
}

void HelpWindow::keyPressEvent(QKeyEvent* event) {
    // Goes through close(), so the placement is saved this way as well.
    if (event->key() == Qt::Key_Escape) close();
}

}  // namespace platform
