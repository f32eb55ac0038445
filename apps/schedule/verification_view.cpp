/*
 * Shows a verification as a tree, with a row for each moment and the events due below it. Verify
 * runs the forecast and fills the rows; ShowDue adds the events when a row is first opened. Row
 * numbers are also the indexes into m_verification, so the two must change together. A change in
 * the document only marks the tree as outdated until it has the focus. The path kept with each
 * line feeds the property sheet as the selection moves, and Pages prints the rows as they are
 * opened at the time.
 */
#include "apps/schedule/verification_view.h"

#include <QContextMenuEvent>
#include <QHeaderView>
#include <array>

#include "libs/commondlg/icons.h"
#include "platform/base/text.h"
#include "platform/window/controls.h"
#include "platform/window/icons.h"
#include "platform/window/standard_commands.h"
#include "platform/window/table_pages.h"

namespace schedule {

using namespace platform;

constexpr int kSequence = Qt::UserRole;  // its path, with its lines

QSize CLxSchedVerTreeView::sizeHint() const {
    return {fontMetrics().averageCharWidth() * 110, fontMetrics().height() * 24};
}

// In the order of Verification::Icon.
static const QIcon& IconFor(Verification::Icon icon) {
    // Made at the first call and shared from then on. The value of the enum is the index, so a new
    // kind needs its icon at the same place.
    static const std::array<QIcon, 6> icons = {
        IconOfKind("SDX"),
        IconOfKind("SQX"),
        LineIcon("<path d='M2.5 8a5.5 5.5 0 0 1 9.5-3.8M13.5 8a5.5 5.5 0 0 1-9.5 3.8M12.5 1.5v3h-3M3.5 14.5v-3h3'/>"),
        LineIcon("<rect x='1.5' y='3.5' width='13' height='9'/><path d='M4.5 6.5h1M7.5 6.5h1M10.5 6.5h1M4.5 9.5h1M7.5 "
                 "9.5h1M10.5 9.5h1'/>"),
        LineIcon("<rect x='1.5' y='3.5' width='13' height='9'/><path d='M3.5 6.5h9M3.5 9.5h9'/>"),
        LineIcon("<rect x='1.5' y='3.5' width='13' height='9' fill='currentColor'/>"),
    };
    return icons[static_cast<size_t>(icon)];
}

CLxSchedVerTreeView::CLxSchedVerTreeView(CLxSchedDoc& document, Surroundings& surroundings,
                                         const VerificationPlan& plan)
    : View(document), m_document(document), m_surroundings(surroundings), m_plan(plan) {
    SetNumber(*this, kNumber);
    setHeaderHidden(true);
    // Spares Qt from measuring each row, which counts with thousands of moments.
    setUniformRowHeights(true);
    // Together with the next line this lets the column grow as wide as its longest text, so that
    // the tree scrolls sideways instead of cutting lines off.
    header()->setStretchLastSection(false);
    header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    connect(this, &QTreeWidget::itemExpanded, this, [this](QTreeWidgetItem* moment) { ShowDue(*moment); });
    connect(this, &QTreeWidget::currentItemChanged, this, [this] { FollowEvent(); });
    m_surroundings.HandleProperties(*this, [this] { return SelectedSequence(); });
    Handle(kPrint, [this] { Print(this, Pages()); });
    Handle(kPrintPreview, [this] { ShowPrintPreview(this, Pages()); });
    // Comes last, since selecting the first row already calls FollowEvent through the connection
    // above.
    Verify();
}

void CLxSchedVerTreeView::Verify() {
    // Reset before the run, so that an Update arriving in the meantime would still count.
    m_isOutdated = false;
    // The document holds this choice; the plan's own value is overwritten at each run.
    m_plan.hasRunTimes = m_document.HasRunTimes();
    // The old rows go before m_verification is replaced, as their numbers would no longer fit it.
    clear();
    // Captures copies, so the run does not depend on the document while it works.
    const auto verify = [events = m_document.Events(), schedule = m_document.Path(), plan = m_plan](
                            Progress& progress) { return Verification::Run(events, schedule, plan, progress); };
    m_verification = RunWithProgress(window(), "Verify Tree", verify);
    QFont bold = font();
    bold.setBold(true);
    QList<QTreeWidgetItem*> moments;
    for (size_t i = 0; m_verification && i < m_verification->Count(); ++i) {
        auto* moment = new QTreeWidgetItem({ToQt(m_verification->Text(i))});
        moment->setIcon(0, IconFor(Verification::Icon::Schedule));
        moment->setFont(0, bold);
        // Shows the arrow although there are no children yet; ShowDue takes this policy as the
        // sign that there is something to fetch.
        if (m_verification->IsAnythingDue(i)) moment->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
        moments << moment;
    }
    // Stands after the moments, so their row numbers still match. Without the indicator, ShowDue
    // never looks up a moment for this row.
    if (!m_verification || !m_verification->IsComplete())
        moments << new QTreeWidgetItem({ToQt("Incomplete, since the verification was cancelled")});
    addTopLevelItems(moments);
    if (!moments.empty()) setCurrentItem(moments.front());
}

// Only once somebody looks: thousands of moments may have hundreds of events each. Keys open also what has nothing
// below.
void CLxSchedVerTreeView::ShowDue(QTreeWidgetItem& moment) {
    // The first test keeps a row that is opened again from getting its lines twice.
    if (moment.childCount() > 0 || moment.childIndicatorPolicy() != QTreeWidgetItem::ShowIndicator) return;
    QList<QTreeWidgetItem*> lines;
    for (const Verification::Line& line : m_verification->Due(static_cast<size_t>(indexOfTopLevelItem(&moment)))) {
        auto* item = new QTreeWidgetItem({ToQt(line.text)});
        item->setIcon(0, IconFor(line.icon));
        item->setData(0, kSequence, ToQt(line.sequence));
        lines << item;
    }
    moment.addChildren(lines);
}

// Moments carry no data in this role, so they give an empty path, just like lines without
// properties.
std::string CLxSchedVerTreeView::SelectedSequence() const {
    return currentItem() ? FromQt(currentItem()->data(0, kSequence).toString()) : "";
}

// Never opens the sheet by itself. If it is open, moving to a row without a sequence passes an
// empty path and so closes it.
void CLxSchedVerTreeView::FollowEvent() {
    if (m_surroundings.ShowsProperties()) m_surroundings.ShowProperties(SelectedSequence());
}

void CLxSchedVerTreeView::Update(const View*, intptr_t) {
    // A run may take long, so without the focus it waits for focusInEvent, and several changes
    // then cost one run.
    m_isOutdated = true;
    if (hasFocus()) Verify();
}

void CLxSchedVerTreeView::focusInEvent(QFocusEvent* event) {
    QTreeWidget::focusInEvent(event);
    if (m_isOutdated) Verify();
    // The sheet may still show what was selected in another view.
    FollowEvent();
}

void CLxSchedVerTreeView::contextMenuEvent(QContextMenuEvent*) {
    if (!EditPlan(m_plan, m_document.Events().GetDisplay().is24Hour, this)) return;
    // Must come before Verify, which takes the choice from the document and would otherwise undo
    // what was just entered.
    m_document.SetRunTimes(m_plan.hasRunTimes);
    Verify();
}

// The lines that are to be seen, those below a moment a little to the right.
Printout CLxSchedVerTreeView::Pages() const {
    // 54 lines in 9 inches make 240 twips, a sixth of an inch, for each.
    constexpr int kMostLines = 54, kLineHeight = 9 * kTwipsPerInch / kMostLines;
    const auto linesOn = [](const QPaintDevice& paper) {
        return ListRowsOn(PageInTwips(paper), kLineHeight, kMostLines);
    };
    struct Line {
        std::string text;
        bool isMoment;
    };
    std::vector<Line> lines;
    for (int i = 0; i < topLevelItemCount(); ++i) {
        const QTreeWidgetItem* moment = topLevelItem(i);
        lines.push_back({FromQt(moment->text(0)), true});
        for (int child = 0; moment->isExpanded() && child < moment->childCount(); ++child)
            lines.push_back({FromQt(moment->child(child)->text(0)), false});
    }
    // Rounds up: 100 lines at 54 a page give 153 / 54 = 2 pages. An empty list still has one page.
    // The count is taken here because the lines are moved away below.
    const auto countPages = [=, count = static_cast<int>(lines.size())](const QPrinter& printer) {
        return std::max(1, (count + linesOn(printer) - 1) / linesOn(printer));
    };
    // Owns its title and lines, so the printout stays valid when the tree changes.
    const auto drawPage = [=, title = m_document.Title(), lines = std::move(lines)](QPainter& painter, int page) {
        const int right = PageInTwips(*painter.device()).width() - kTwipsPerInch / 8;
        const auto draw = [&](double inches, int top, const std::string& text) {
            const int left = static_cast<int>(inches * kTwipsPerInch);
            const int width = painter.fontMetrics().horizontalAdvance(ToQt(text));
            painter.save();
            painter.translate(left, top + painter.fontMetrics().ascent());
            // Squeezes a long line in width alone: 10 inches of text with 7 inches of room are
            // scaled by 0.7. The origin was moved to the start of the line first, so its left edge
            // stays in place.
            if (width > right - left) painter.scale(static_cast<double>(right - left) / width, 1);
            painter.drawText(0, 0, ToQt(text));
            painter.restore();
        };
        painter.setFont(PrintFont("Times New Roman", 18 * kTwipsPerInch / 96));
        if (page == 1) draw(1, kTwipsPerInch / 3, title);
        painter.setFont(PrintFont("Times New Roman", 12 * kTwipsPerInch / 96));
        // Pages count from 1: with 54 lines each, page 2 covers the indexes 54 to 107.
        const int perPage = linesOn(*painter.device()), first = (page - 1) * perPage;
        const int end = std::min(first + perPage, static_cast<int>(lines.size()));
        for (int i = first; i < end; ++i)
            draw(lines[i].isMoment ? 1 : 1.25, kListTop + (i - first) * kLineHeight, lines[i].text);
        DrawPageNumber(painter, page);
    };
    return {m_document.Title(), countPages, drawPage};
}

}  // namespace schedule
