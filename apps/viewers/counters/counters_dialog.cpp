/*
 * Shows the running counters of one sign and, on request, a list of frame timings for its windows.
 * A timer drives Read, which first has the signs listed and from then on fetches readings;
 * ShowCounters sets each against the former one, so a rate needs two readings of the same sign in
 * a row. Requests go through AskService, whose callbacks bring the answers back to the dialog. The
 * timings go their own way: GetJitter fetches and keeps them, and ShowJitter fills the list from
 * what is kept.
 */
#include "apps/viewers/counters/counters_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFontDatabase>
#include <QKeyEvent>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>
#include <string>
#include <utility>

#include "libs/asking/ask_service.h"
#include "platform/window/prompts.h"
#include "platform/window/spin_box.h"

namespace counters {

using namespace platform;

namespace {

constexpr char kThisComputer[] = "Local";
constexpr int kPatience = 3000;  // milliseconds until people see that the service is silent
constexpr int kMostWindows = 8;  // that the arrows reach
constexpr size_t kMostRecords = 240;
constexpr int kKeptStart = 8;  // characters by which a selected line is found again

using Records = std::vector<FrameTraceEntry>;

QLabel* MakeValue(int number) {
    auto* value = Make<QLabel>(number, "0");
    value->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    value->setMinimumWidth(value->fontMetrics().horizontalAdvance(QStringLiteral("00000000")));
    return value;
}

}  // namespace

CountersDialog::CountersDialog() : Dialog(102, "LxPfDsp"), m_timer([this] { Read(); }) {
    const auto values = [](size_t first, size_t last) {
        auto* form = new QFormLayout;
        // The number of a label follows from its row: row 7 gets kFirstValue + 7 = 1027, where
        // ShowCounters looks for it. As that walks through the whole of kCounterRows, a row added
        // there needs a label here too.
        for (size_t i = first; i < last; ++i)
            form->addRow(ToQt(kCounterRows[i].label), MakeValue(kFirstValue + static_cast<int>(i)));
        return form;
    };
    auto* heading = new QLabel(ToQt("    Host #  Time    Diff        Wnd  #  Time    Diff  Early"));
    auto* jitter = Make<QListWidget>(kJitter);
    jitter->setUniformItemSizes(true);
    for (QWidget* text : std::initializer_list<QWidget*>{heading, jitter})
        text->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    heading->setIndent(jitter->frameWidth() + 3);

    SetContents(
        Column({
            Form({
                {"Select &Sign:", Make<QComboBox>(kSign)},
                {"&Update Rate:", Row({Make<QRadioButton>(kOneSecond, "&One Second"),
                                       Make<QRadioButton>(kHalfSecond, "&Half Second"), Stretch()})},
            }),
            Row({values(0, 5), Stretch(), values(5, 10)}),
            Row({Form({{"&Window:", Make<SpinBox>(kWindow)}}), Make<QPushButton>(kGetJitter, "&Get Window Jitter"),
                 Make<QCheckBox>(kShowTicks, "Show &Ticks"), Stretch()}),
            heading,
            {jitter, 1},
        }),
        {{kAbout, "&About LxPfDsp..."}});
    Control<QPushButton>(kAbout)->setAutoDefault(false);
    Control<QPushButton>(kGetJitter)->setDefault(true);
    Control<QRadioButton>(kOneSecond)->setChecked(true);
    Control<SpinBox>(kWindow)->SetStepRange(0, kMostWindows);
    RememberPlace(Restore::PlaceAndSize);

    OnClick(kOneSecond, [this] { m_timer.Start(1000); });
    OnClick(kHalfSecond, [this] { m_timer.Start(500); });
    OnClick(kGetJitter, [this] { GetJitter(); });
    OnClick(kShowTicks, [this] { ShowJitter(); });
    OnClick(kAbout, [] { Ask({"LxPfDsp Version 1.0", "About LxPfDsp", PromptIcon::Information}); });
    connect(Control<SpinBox>(kWindow), &QSpinBox::valueChanged, this, [this] { ShowJitter(); });
    connect(Control<QComboBox>(kSign), &QComboBox::currentIndexChanged, this, [this] {
        // A reading of another sign is no base for rates: the first values would be differences
        // between two signs.
        m_former.reset();
        Read();
    });
    m_timer.Start(1000);
    Read();
}

std::string CountersDialog::Sign() const {
    return FromQt(Control<QComboBox>(kSign)->currentText());
}

void CountersDialog::ListSigns() {
    AskService(
        this, kThisComputer, [](CLxCmnSS& signs, std::vector<std::string>& names) { return signs.GetSignList(names); },
        [this](const std::vector<std::string>& names) {
            // The first name added to the empty box becomes current, which fires
            // currentIndexChanged and so the first Read for a sign. If no names come, the box
            // stays empty and the next tick asks again.
            for (const std::string& name : names) Control<QComboBox>(kSign)->addItem(ToQt(name));
        });
}

void CountersDialog::Read() {
    // With a tick every 500 ms and a patience of 3000, six requests could pile up on a silent
    // service if Read did not wait for the open one.
    if (isMinimized() || AwaitsService(this, kThisComputer)) return;
    const std::string sign = Sign();
    if (sign.empty()) return ListSigns();
    AskService(
        this, kThisComputer,
        [sign](CLxCmnSS& signs, CounterReading& reading) {
            OutBytes counters;
            const Error error = signclient::lxssSignGetPerfData(signs.Service(), sign, counters);
            // Taken right after the call, so that the time belongs to the counters and not to the
            // later moment when the dialog shows them.
            reading.ticks = Ticks();
            return error == 0 && counters.GetRecord(reading.counters);
        },
        [this, sign](const CounterReading& reading) { sign == Sign() ? ShowCounters(reading) : Read(); },
        [this](const std::string&) { ShowCounters({}); }, kPatience);
}

void CountersDialog::ShowCounters(const std::optional<CounterReading>& reading) {
    for (size_t i = 0; i < kCounterRows.size(); ++i) {
        // Without a former reading the new one is compared with itself, so rates begin at 0. The
        // lambda dereferences the reading and may run only when there is one.
        const auto value = [&] { return ValueOf(kCounterRows[i], *reading, m_former.value_or(*reading)); };
        Control<QLabel>(kFirstValue + static_cast<int>(i))
            ->setText(reading ? QString::number(value()) : QStringLiteral("-"));
    }
    // No reading also clears the former one, so after a gap the rates start afresh instead of
    // spanning it.
    m_former = reading;
}

void CountersDialog::GetJitter() {
    AskService(
        this, kThisComputer,
        [sign = Sign(), window = Control<SpinBox>(kWindow)->value()](CLxCmnSS& signs, Records& records) {
            OutBytes bytes(kMostRecords * sizeof(FrameTraceEntry));
            const Error error = signclient::lxssGetSignWindowJitter(signs.Service(), sign, window, bytes);
            records = bytes.GetRecords<FrameTraceEntry>();
            return error == 0;
        },
        [this](const Records& records) {
            m_jitter = records;
            ShowJitter();
        });
}

void CountersDialog::ShowJitter() {
    auto* list = Control<QListWidget>(kJitter);
    // Clearing the list destroys its items, so the selection is carried over as text and goes to
    // the first new line that begins with it.
    const QString selected = list->currentItem() ? list->currentItem()->text().left(kKeptStart) : QString();
    list->clear();
    const auto window = static_cast<uint32_t>(Control<SpinBox>(kWindow)->value());
    for (const std::string& line : JitterLines(m_jitter, window, Control<QCheckBox>(kShowTicks)->isChecked()))
        list->addItem(ToQt(line));
    if (selected.isEmpty()) return;
    const auto found = list->findItems(selected, Qt::MatchStartsWith);
    if (!found.isEmpty()) list->setCurrentItem(found.constFirst());
}

// It is the whole program: only its frame closes it.
void CountersDialog::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Escape) Dialog::keyPressEvent(event);
}

}  // namespace counters
