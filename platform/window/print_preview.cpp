/*
 * Shows a printout one page at a time in a QPrintPreviewWidget, which asks for its content by
 * paintRequested and gets page m_page from Draw. Buttons, keys and the number box lead to Show,
 * which limits the page and has the preview made again. Printing and turning the paper clear
 * m_isCounted, so that the next Draw counts the pages anew before it draws. The printer and the
 * printout are not copied and must outlive the dialog.
 */
#include "platform/window/print_preview.h"

#include <QAction>
#include <QActionGroup>
#include <QGraphicsView>
#include <QLabel>
#include <QPrintPreviewWidget>
#include <QScreen>
#include <QToolBar>
#include <QVBoxLayout>
#include <algorithm>

#include "platform/window/icons.h"
#include "platform/window/qt_text.h"
#include "platform/window/spin_box.h"
#include "platform/window/standard_commands.h"
#include "platform/window/wait_cursor.h"

namespace platform {

PrintPreview::PrintPreview(QPrinter& printer, const Printout& printout, PrintFrom print, QWidget* parent)
    : QDialog(parent),
      m_printout(printout),
      m_paper(new QPrintPreviewWidget(&printer)),
      m_number(new SpinBox),
      m_of(new QLabel) {
    setWindowTitle(ToQt("Print Preview - " + printout.title));
    // AddTools makes the layout that the next line uses, so it has to come first.
    AddTools(std::move(print));
    layout()->addWidget(m_paper);
    connect(m_paper, &QPrintPreviewWidget::paintRequested, this, [this](QPrinter* paper) { Draw(*paper); });
    m_paper->findChild<QGraphicsView*>()->setBackgroundBrush(palette().dark());  // else light on dark desktops, too
    resize(screen()->availableSize() * 3 / 4);
    m_paper->setFocus();
}

void PrintPreview::AddTools(PrintFrom print) {
    auto* bar = new QToolBar;
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(bar);

    const auto add = [&](const char* tip, const char* key, std::string_view icon, auto run) {
        QAction* action = bar->addAction(LineIcon(icon), ToQt(tip));
        // The text may hold several keys, as in "Ctrl++; Ctrl+=", and an empty one gives none.
        action->setShortcuts(QKeySequence::listFromString(ToQt(key)));
        connect(action, &QAction::triggered, this, run);
        return action;
    };
    add("Print", "Ctrl+P", FindStandardCommand(kPrint)->icon, [this, print = std::move(print)] {
        print(this);
        m_isCounted = false;  // the paper may be another now
        m_paper->updatePreview();
    });
    bar->addSeparator();
    m_first = add("First page", "Home", "<path d='M3.5 3v10M12.5 3.5v9l-6-4.5z'/>", [this] { Show(1); });
    m_previous = add("Previous page", "PgUp", "<path d='M11 3.5v9l-6-4.5z'/>", [this] { Show(m_page - 1); });
    bar->addWidget(m_number);
    bar->addWidget(m_of);
    m_next = add("Next page", "PgDown", "<path d='M5 3.5v9l6-4.5z'/>", [this] { Show(m_page + 1); });
    m_last = add("Last page", "End", "<path d='M12.5 3v10M3.5 3.5v9l6-4.5z'/>", [this] { Show(m_count); });
    bar->addSeparator();
    add("Zoom out", "Ctrl+-", FindStandardCommand(kZoomOut)->icon, [this] { m_paper->zoomOut(); });
    add("Zoom in", "Ctrl++; Ctrl+=", FindStandardCommand(kZoomIn)->icon, [this] { m_paper->zoomIn(); });
    add("Fit page", "",
        "<path d='M4.5 1.5h7v13h-7zM8 4v8M6.500 5.500l1.500-1.500 1.500 1.500M6.500 10.500l1.500 1.500 1.500-1.500'/>",
        [this] { m_paper->fitInView(); });
    add("Fit width", "",
        "<path d='M1.5 2.5h13v11h-13zM4 8h8M5.500 6.500l-1.500 1.500 1.500 1.500M10.500 6.500l1.500 1.500-1.500 "
        "1.500'/>",
        [this] { m_paper->fitToWidth(); });
    bar->addSeparator();
    // The group lets one action be checked at a time, so Draw checks just the one that fits the
    // paper. Checking it there does not emit triggered, so the paper isn't turned again.
    auto* orientations = new QActionGroup(this);
    const auto addOrientation = [&](const char* tip, const char* icon, QPageLayout::Orientation orientation) {
        QAction* action = add(tip, "", icon, [=, this] { Turn(orientation); });
        action->setCheckable(true);
        return orientations->addAction(action);
    };
    m_portrait = addOrientation("Portrait", "<path d='M3.5 1.5h9v13h-9zM5.500 11.500l2.500-7 2.500 7M6.500 9h3'/>",
                                QPageLayout::Portrait);
    m_landscape = addOrientation("Landscape", "<path d='M1.5 3.5h13v9h-13zM5.500 11l2.500-6 2.500 6M6.500 9h3'/>",
                                 QPageLayout::Landscape);

    // Otherwise typing 12 would show page 1 on the way.
    m_number->setKeyboardTracking(false);
    connect(m_number, &QSpinBox::valueChanged, this, [this](int page) { Show(page); });
}

void PrintPreview::Show(int page) {
    // Of 5 pages, 0 becomes 1 and 9 becomes 5. Before the first count m_count is 0, and the page
    // stays 1.
    const int shown = std::clamp(page, 1, std::max(m_count, 1));
    if (shown != m_page) {
        m_page = shown;
        m_paper->updatePreview();
    }
    // Also corrects the box when the page was out of range. If this changes its value,
    // valueChanged calls Show once more, which finds the page already on show and stops.
    m_number->setValue(m_page);
}

void PrintPreview::Turn(QPageLayout::Orientation orientation) {
    // Cleared first, because setOrientation makes the preview anew and Draw must then count for
    // the turned paper.
    m_isCounted = false;
    m_paper->setOrientation(orientation);
}

void PrintPreview::CountPages(const QPrinter& printer) {
    const WaitCursor busy;
    m_isCounted = true;
    m_count = m_printout.countPages(printer);
    // If turning leaves 6 pages while page 9 is on show, it becomes 6. This must precede setRange,
    // which moves the box to 6 and so calls Show: with m_page already there, no new preview is
    // started in the middle of this one.
    m_page = std::clamp(m_page, 1, std::max(m_count, 1));
    m_number->setRange(1, std::max(m_count, 1));
    m_number->SetStepRange(1, std::max(m_count, 1));
    m_of->setText(ToQt(" of " + std::to_string(m_count) + " "));
}

void PrintPreview::Draw(QPrinter& printer) {
    if (!m_isCounted) CountPages(printer);
    for (QAction* back : {m_first, m_previous}) back->setEnabled(m_page > 1);
    for (QAction* on : {m_next, m_last}) on->setEnabled(m_page < m_count);
    (m_paper->orientation() == QPageLayout::Portrait ? m_portrait : m_landscape)->setChecked(true);
    QPainter painter;
    // Without pages the painter is never begun and the paper stays empty.
    if (m_count > 0 && painter.begin(&printer)) DrawPage(m_printout, painter, m_page);
}

}  // namespace platform
