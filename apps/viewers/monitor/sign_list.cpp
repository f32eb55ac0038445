#include "apps/viewers/monitor/sign_list.h"

#include <QAbstractItemView>
#include <QStandardItemModel>
#include <QStylePainter>

#include "platform/window/posted_calls.h"
#include "platform/window/qt_text.h"

namespace monitor {

using platform::ToQt;

namespace {

constexpr int kPatience = 200;  // milliseconds until the list opens with what is known

}  // namespace

SignList::SignList(std::function<void(const SignChoice&)> choose)
    : m_choose(std::move(choose)), m_patience([this] { Open(); }) {
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(16);
    setMaxVisibleItems(30);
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

void SignList::showPopup() {
    if (m_isAsking) return Open();
    m_isAsking = true;
    setCursor(Qt::BusyCursor);
    KnownServices known = LocalServices();
    Fill(known);
    m_patience.StartOnce(kPatience);

    platform::StartWork([this, post = platform::Post(this), known = std::move(known)] {
        AskServices(known, [&](const KnownServices& services) { post([this, services] { Fill(services); }); });
        post([this] {
            m_isAsking = false;
            unsetCursor();
            if (m_patience.Runs()) Open();
        });
    });
}

void SignList::Open() {
    m_patience.Stop();
    QComboBox::showPopup();
}

// An open list keeps the place of the pointer in it, and grows.
void SignList::Fill(const KnownServices& services) {
    const int former = view()->isVisible() ? view()->currentIndex().row() : -1;
    const SignChoice pointed = former >= 0 ? m_choices.at(former) : SignChoice{{}, m_watched};
    m_choices = SignChoices(services);

    auto* items = new QStandardItemModel(this);
    int current = 0;
    for (const SignChoice& choice : m_choices) {
        auto* item = new QStandardItem(ToQt(choice.text));
        item->setEnabled(choice.isChoosable);
        if (choice.isChoosable && choice.watched == pointed.watched) current = items->rowCount();
        items->appendRow(item);
    }
    setModel(items);  // the former one goes
    setCurrentIndex(current);
    if (former >= 0) QComboBox::showPopup();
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
