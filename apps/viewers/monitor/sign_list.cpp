/*
 * A combo box that searches for signs when it is opened and fills itself as they are found.
 * showPopup only starts the search; Open shows the list once the search is over or a short wait
 * has passed, and later finds refill the open list. The closed box paints the text set by
 * ShowChoice, not the current item.
 */
#include "apps/viewers/monitor/sign_list.h"

#include <QAbstractItemView>
#include <QStylePainter>

#include "libs/commondlg/signs/sign_rows.h"
#include "platform/window/qt_text.h"

namespace monitor {

using platform::ToQt;

namespace {

constexpr int kPatience = 80;  // milliseconds until the list opens with what is known

}  // namespace

SignList::SignList(std::function<void(const SignChoice&)> choose)
    : m_choose(std::move(choose)), m_search([this] { Fill(); }), m_patience([this] { Open(); }) {
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(16);
    setMaxVisibleItems(30);
    // activated comes only from the user, not from setCurrentIndex in Fill. The index fits
    // m_choices because Fill makes one row for each choice.
    connect(this, &QComboBox::activated, this, [this](int index) { m_choose(m_choices.at(index)); });
}

void SignList::ShowChoice(const MonitorView& view) {
    const WatchedSign watched = view.isTracking ? WatchedSign() : view.watched;
    const std::string text = view.isTracking ? kTrackChoice : watched.IsService() ? watched.service : watched.sign;
    if (text == m_text && watched == m_watched) return;
    m_watched = watched;
    m_text = text;
    update();
}

void SignList::focusInEvent(QFocusEvent* event) {
    QComboBox::focusInEvent(event);
    // Starts ahead of the first opening, so that signs may already be found by then.
    if (m_choices.empty()) m_search.Start();
}

void SignList::showPopup() {
    setCursor(Qt::BusyCursor);
    m_search.Start();
    // Must start before Fill, which opens a closed list only while this timer runs and the search
    // is over.
    m_patience.StartOnce(kPatience);
    Fill();
}

void SignList::Open() {
    // Keeps the timer from opening the list a second time.
    m_patience.Stop();
    unsetCursor();
    QComboBox::showPopup();
}

// An open list keeps the place of the pointer in it, and grows.
void SignList::Fill() {
    const int former = view()->isVisible() ? view()->currentIndex().row() : -1;
    // A copy, as m_choices is replaced next. In a closed list the watched sign is looked for
    // instead.
    const SignChoice pointed = former >= 0 ? m_choices.at(former) : SignChoice{{}, m_watched};
    m_choices = SignChoices(m_search.Found());

    auto* items = new SignRows(this);
    int current = 0;
    for (const SignChoice& choice : m_choices) {
        auto* item = new QStandardItem(ToQt(choice.text));
        item->setEnabled(choice.isChoosable);
        // Headings have an empty watched like the tracking entry, so isChoosable must be checked
        // too. Without a match row 0, tracking, becomes current.
        if (choice.isChoosable && choice.watched == pointed.watched) current = items->rowCount();
        items->appendRow(item);
    }
    setModel(items);  // the former one goes
    setCurrentIndex(current);
    if (former >= 0 || (m_patience.Runs() && m_search.IsOver())) Open();
}

void SignList::paintEvent(QPaintEvent*) {
    QStylePainter painter(this);
    QStyleOptionComboBox option;
    initStyleOption(&option);
    option.currentText = ToQt(m_text);
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    painter.drawControl(QStyle::CE_ComboBoxLabel, option);
}

}  // namespace monitor
