/*
 * Turns a form into RTD messages and lists what goes out and comes back. The controls are bound to
 * the document's settings, so TakeValues copies the form straight into the document and then lets
 * UseSource replace the sender if the way of sending has changed. Menu commands and timer ticks
 * take the same path: TakeValues first, then Send, which hands the settings and command values to
 * the sender. The sender's lines come back through posted calls to Show. Commands and a change of
 * the way both stop a running timer.
 */
#include "apps/rtdtest/test_view.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QTime>
#include <algorithm>
#include <tuple>

#include "apps/rtdtest/command_dialogs.h"
#include "apps/rtdtest/command_numbers.h"
#include "common/control_names.h"
#include "libs/asking/ask_service.h"
#include "libs/commondlg/choice_box.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/link/datagram.h"
#include "platform/time/date_text.h"
#include "platform/window/address_box.h"
#include "platform/window/layout.h"
#include "platform/window/path_edit.h"
#include "platform/window/spin_box.h"

namespace rtdtest {

using namespace platform;

namespace {

// Both ends are included: "Sign%d" from 1 to 8 gives Sign1 to Sign8. The format must take exactly
// one int.
std::vector<std::string> Numbered(const char* format, int first, int last) {
    std::vector<std::string> texts;
    for (int i = first; i <= last; ++i) texts.push_back(Format(format, i));
    return texts;
}

// Five numbers from each whole thousand on.
std::vector<std::string> Ports(int firstThousand, int lastThousand) {
    std::vector<std::string> ports;
    // Ports(17, 32) gives 16 * 5 - 1 = 79 texts: 22000 is left out, while 22001 to 22004 stay. The
    // width of 5 puts a blank before numbers below 10000.
    for (int thousand = firstThousand; thousand <= lastThousand; ++thousand)
        for (int i = 0; i < 5; ++i)
            if (thousand != 22 || i != 0) ports.push_back(Format("%5d", 1000 * thousand + i));
    return ports;
}

// The text present matters for COM ports alone. A type without a case gets an empty list, and the
// user can still type a source.
std::vector<std::string> SourcesOf(int type, const std::string& present) {
    std::vector<std::string> sources;
    switch (type) {
        case kComPort:
            LxGetAvailableComPorts(sources, present);
            break;
        case kIpxSocket:
            return Ports(17, 32);
        case kFile:
            return {"File.rtd"};
        case kNamedPipe:
            return Numbered("LXRTD%d", 1, 16);
        case kApi:
            return {".", "North", "South"};
        case kIpSocket:
            sources = Ports(2, 10);
            sources.insert(sources.begin(), "1024");
            break;
    }
    return sources;
}

// Takes a temporary, so the dialog lives just as long as the question and is gone before the
// message is sent.
bool Agrees(QDialog&& dialog) {
    return dialog.exec() == QDialog::Accepted;
}

// Control characters show by their names.
QString Readable(const std::string& text) {
    std::string readable;
    for (char c : text) {
        // Unsigned, so that bytes from 0x80 up count as 128 to 255 and not as negative numbers.
        // Those lie beyond the table unless it is that long, and go through unchanged.
        const auto code = static_cast<uint8_t>(c);
        readable += code < kControlNames.size() ? Format("<%s>", kControlNames[code]) : std::string(1, c);
    }
    return ToQt(readable);
}

}  // namespace

CLxRtdTestView::CLxRtdTestView(CLxRtdTestDoc& document)
    : View(document),
      DataExchange(static_cast<QWidget&>(*this)),
      m_settings(document.settings),
      m_ticks([this] { Tick(); }) {
    // A broadcast address leaves the text empty. TakeValues goes the other way and stores
    // kBroadcast for a text that ParseHost rejects.
    if (m_settings.address != kBroadcast) m_address = DatagramAddress{m_settings.address}.HostText();
    // The callback holds this view, so the document must not call it once the view is gone.
    document.takeValues = [this] { return TakeValues(); };
    // The order counts: BindValues looks up the controls that MakeForm creates, ShowData fills
    // them from the bound values, and TypeChanged reads the type that ShowData has put into its
    // box.
    MakeForm();
    BindValues();
    HandleCommands();
    ShowData();
    TypeChanged();
    std::ignore = TakeValues();
    // TakeValues returns before its own UseSource when the form holds something unacceptable, and
    // Send uses m_sender without a check. After a success this call finds the same way and does
    // nothing.
    UseSource();  // in any case: there is always a sender
}

// --- The form

void CLxRtdTestView::MakeForm() {
    auto* source = Make<QComboBox>(kSource);
    TakeTypedPath(*source);  // it may be a file
    auto* signs = MakeChoice(kSign, Numbered("Sign%d", 1, 8));
    TakeTyped(*signs);
    auto* node = Make<QLineEdit>(kNode);
    node->setText(ToQt("FF-FF-FF-FF-FF-FF"));
    node->setReadOnly(true);
    // The order of the choices has a meaning: TypeChanged compares the index of the source type
    // with kComPort, kFile and the like, and index 1 of the protocol stands for enhanced. Of the
    // two Address rows TypeChanged shows one at most.
    m_way = Form({
        {"Source &Type",
         MakeChoice(kSourceType, {"NONE", "COM PORT", "IPX SOCKET", "FILE", "NAMED PIPE", "OTHER (API)", "IP SOCKET"})},
        {"&Source", source},
        {"&Protocol", MakeChoice(kProtocol, {"Standard", "Enhanced"})},
        {"&Baud Rate",
         MakeChoice(kBaudRate, {"300", "1200", "2400", "4800", "9600", "19200", "38400", "57600", "115200"})},
        {"P&arity", MakeChoice(kParity, {"None", "Even", "Odd", "Mark", "Space"})},
        {"&Data Bits", MakeChoice(kDataBits, {"8", "7", "6", "5"})},
        {"&Address", node},
        {"&Address", Make<AddressBox>(kAddress)},
        {"Sign &Name:", signs},
        {"RTD N&umber:", MakeChoice(kInput, Numbered("%d", 1, 16))},
        {"", Make<QCheckBox>(kAsksForReply, "Send Responce")},
    });
    const auto level = [](int number, int most) {
        auto* box = Make<SpinBox>(number);
        box->SetStepRange(0, most);
        return box;
    };
    auto* look = Column({
        Form({{"Red:", level(kRed, 3)},
              {"Green:", level(kGreen, 3)},
              {"Blue:", level(kBlue, 3)},
              {"White:", level(kWhite, 3)}}),
        Make<QCheckBox>(kSendsColor, "Send Co&lor"),
        Form({{"Font:", level(kFont, 16)}}),
        Make<QCheckBox>(kFlashes, "Flash Field"),
        Make<QCheckBox>(kSendsFont, "Send Font/Flash"),
        Stretch(),
    });
    auto* timers =
        Column({Make<QPushButton>(kStartTimer, "Start Timer"), Make<QPushButton>(kStopTimer, "Stop Timer"),
                Make<QPushButton>(kTimeOfDay, "TOD"), Make<QCheckBox>(kFormatsTimer, "For&mat Timer"), Stretch()});
    m_list = Make<QListWidget>(kList);
    auto* fields = Row({m_way, look, timers, Stretch()});
    // The second index allows for the first gap: after a gap at 1 the row is way, gap, look,
    // timers, so 3 falls between look and timers.
    for (int gap : {1, 3}) fields->insertSpacing(gap, 2 * fontMetrics().height());
    setLayout(Column({fields, {m_list, 1}}));
}

void CLxRtdTestView::BindValues() {
    Bind(kSourceType, m_settings.sourceType);
    Bind(kSource, m_settings.source);
    Bind(kProtocol, m_settings.isEnhanced);
    Bind(kBaudRate, m_settings.baudRate);
    Bind(kParity, m_settings.parity);
    Bind(kDataBits, m_settings.dataBits);
    Bind(kAddress, m_address);
    Bind(kSign, m_settings.sign);
    Bind(kInput, m_settings.input);
    const std::pair<int, int32_t*> checks[] = {
        {kAsksForReply, &m_settings.asksForReply}, {kFormatsTimer, &m_settings.formatsTimer},
        {kSendsColor, &m_settings.sendsColor},     {kFlashes, &m_settings.flashes},
        {kSendsFont, &m_settings.sendsFont},
    };
    // Check boxes bypass the data exchange: they get their state here and write each toggle
    // straight into the settings as 0 or 1. The handler copies the pointer, since the array it
    // comes from ends with this method.
    for (const auto& [control, value] : checks) {
        auto* box = Control<QCheckBox>(control);
        box->setChecked(*value);
        connect(box, &QCheckBox::toggled, this, [value = value](bool isOn) { *value = isOn; });
    }
    const std::pair<int, int32_t*> levels[] = {
        {kRed, &m_settings.red}, {kGreen, &m_settings.green}, {kBlue, &m_settings.blue}, {kWhite, &m_settings.white}};
    for (const auto& [control, value] : levels) Bind(control, *value, 0, 3);
    Bind(kFont, m_settings.font, 0, 16);

    const auto takeValues = [this] { std::ignore = TakeValues(); };
    // Qt emits activated for a choice by the user, not for one set by code, so refilling the boxes
    // doesn't come back here. TypeChanged goes before takeValues because it may reset the
    // protocol, which must then be stored.
    connect(Control<QComboBox>(kSourceType), &QComboBox::activated, this, [=, this] {
        StopTimers();
        TypeChanged();
        takeValues();
    });
    auto* source = Control<QComboBox>(kSource);
    connect(source, &QComboBox::activated, this, takeValues);
    // lineEdit() is null for a box that isn't editable, so this needs the source box as MakeForm
    // has set it up.
    connect(source->lineEdit(), &QLineEdit::editingFinished, this, takeValues);
    // These three are part of the way that UseSource compares, so a new choice must reach the
    // sender at once. Protocol, sign and RTD number have no such connection and are taken with the
    // next message.
    for (int control : {int{kBaudRate}, int{kParity}, int{kDataBits}})
        connect(Control<QComboBox>(control), &QComboBox::activated, this, takeValues);
    connect(Control<QLineEdit>(kAddress), &QLineEdit::editingFinished, this, takeValues);
    OnClick(kStartTimer, [this] { StartTimer(kStartTimer); });
    OnClick(kTimeOfDay, [this] { StartTimer(kTimeOfDay); });
    OnClick(kStopTimer, [this] { StopTimers(); });
}

// When SaveData refuses, the address and the sender stay as they were, and callers must not send.
bool CLxRtdTestView::TakeValues() {
    if (!SaveData()) return false;
    if (!ParseHost(m_address, m_settings.address)) m_settings.address = kBroadcast;
    UseSource();
    return true;
}

void CLxRtdTestView::TypeChanged() {
    // Read from the box and not from m_settings, which still has the former type when the user has
    // just chosen another.
    const int type = Control<QComboBox>(kSourceType)->currentIndex();
    const auto show = [this](std::initializer_list<int> controls, bool isShown) {
        for (int control : controls) m_way->setRowVisible(Control<QWidget>(control), isShown);
    };
    show({kBaudRate, kParity, kDataBits}, type == kComPort);
    show({kNode}, type == kIpxSocket);
    show({kAddress}, type == kIpSocket);
    show({kSign, kInput}, type == kApi);

    auto* source = Control<QComboBox>(kSource);
    // clear() would lose the typed text too, so it is kept and put back, even when the new list
    // doesn't contain it.
    const QString typed = source->currentText();
    source->clear();
    for (const std::string& each : SourcesOf(type, FromQt(typed))) source->addItem(ToQt(each));
    source->setCurrentText(typed);

    // Files take live data alone, which both protocols have.
    auto* protocol = Control<QComboBox>(kProtocol);
    if (type == kFile) protocol->setCurrentIndex(0);
    protocol->setEnabled(type != kFile);
}

// --- What goes out and comes back

void CLxRtdTestView::UseSource() {
    // The line breaks keep neighbouring values apart: without them type 1 with source "2" would
    // look like type 12 with no source. Protocol, sign and colors are not in here, as Send passes
    // them with each message.
    const std::string way =
        Format("%d\n%s\n%s\n%s\n%s\n%s", m_settings.sourceType, m_settings.source.c_str(), m_settings.baudRate.c_str(),
               m_settings.parity.c_str(), m_settings.dataBits.c_str(), m_address.c_str());
    // Timer ticks come through here up to ten times a second, so an unchanged way must leave the
    // sender and the timer alone. The first call gets past this, since a way contains line breaks
    // and m_sentTo starts empty.
    if (way == m_sentTo) return;
    m_sentTo = way;
    StopTimers();
    m_service.Change();
    // Assignment alone would construct the new sender while the old one still exists.
    m_sender.reset();  // gives up the line first
    // The text moves into the posted call, as Show may run after the sender's callback has
    // returned.
    m_sender =
        std::make_unique<RtdSender>(m_settings, [this, post = Post(this)](RtdSender::Line line, std::string text) {
            post([this, line, text = std::move(text)] { Show(line, text); });
        });
    if (m_settings.sourceType == kApi) AskForSigns();
}

void CLxRtdTestView::AskForSigns() {
    AskService(
        m_service, m_settings.source == "." ? "" : m_settings.source,
        [](CLxCmnSS& service, std::vector<std::string>& signs) { return service.GetSignList(signs); },
        [this](const std::vector<std::string>& signs) {
            auto* box = Control<QComboBox>(kSign);
            // Read when the answer is there, so a sign name typed in the meantime survives. With
            // nothing typed, Qt leaves the first sign added as the current one.
            const QString typed = box->currentText();
            box->clear();
            for (const std::string& sign : signs) box->addItem(ToQt(sign));
            if (!typed.isEmpty()) box->setCurrentText(typed);
        });
}

void CLxRtdTestView::Send(uint32_t type, bool isQuiet) {
    m_sender->Send({type, m_settings, m_values, isQuiet});
}

void CLxRtdTestView::Show(RtdSender::Line line, const std::string& text) {
    // Switching the monitor off hides received lines alone; the other kinds are still listed.
    if (line == RtdSender::Received && !m_monitors) return;
    constexpr int kMostLines = 10'000;
    // At 10,000 lines the oldest goes before the new one is added, so the count stays there.
    // takeItem gives up ownership, hence the delete.
    if (m_list->count() >= kMostLines) delete m_list->takeItem(0);
    m_list->addItem(Readable(text));
    m_list->setCurrentRow(m_list->count() - 1);
}

void CLxRtdTestView::HandleCommands() {
    // Asks the box, because m_settings.isEnhanced lags behind it until the next TakeValues.
    const auto isEnhanced = EnabledIf([this] { return Control<QComboBox>(kProtocol)->currentIndex() == 1; });
    const auto handle = [this](int command, uint32_t type, const CommandUpdate& update, auto ask) {
        // The timers stop first, or ticks would go on sending and overwriting m_settings.text
        // while the dialog is open. The form is taken before the question, as some dialogs depend
        // on the settings. Refused values or a cancelled dialog send nothing.
        Handle(
            command,
            [this, type, ask] {
                StopTimers();
                if (TakeValues() && ask()) Send(type);
            },
            update);
    };
    constexpr size_t kShort = 8, kLong = 32;
    const auto askSign = [this] { return Agrees(CDlgSelectFrame(m_values, true, false, this)); };
    const auto askStart = [this](size_t longest) {
        // Captured by value, since longest is gone by the time the command runs.
        return [=, this] { return Agrees(CDlgStartSequence(m_values, longest, this)); };
    };
    const auto askCapture = [this](size_t longest) {
        return [=, this] { return Agrees(CDlgCaptureRtd(m_values, longest, this)); };
    };
    handle(kBlankSign, kRtdBlankSign, isEnhanced, askSign);
    // Dimming, selecting a frame and sending RTD work with both protocols. Their dialogs are told
    // which one holds, where it matters, from settings that TakeValues has just refreshed.
    handle(kDimSign, kRtdDimSign, {},
           [this] { return Agrees(CDlgSignDimming(m_values, m_settings.isEnhanced, this)); });
    handle(kStartSequence, kRtdPlaySequence, isEnhanced, askStart(kShort));
    handle(kSelectFrame, kRtdSelectFrame, {},
           [this] { return Agrees(CDlgSelectFrame(m_values, m_settings.isEnhanced, true, this)); });
    handle(kSendRtd, kRtdWriteData, {}, [this] { return Agrees(CDlgSendRtd(m_settings, false, this)); });
    handle(kCaptureRtd, kRtdCaptureFrame, isEnhanced, askCapture(kShort));
    handle(kStartSchedule, kRtdRunSchedule, isEnhanced, askStart(kShort));
    handle(kEndSchedule, kRtdEndSchedule, isEnhanced, askSign);
    handle(kBlankRtd, kRtdBlankRanges, isEnhanced, [this] { return Agrees(CDlgBlankRtd(m_values, this)); });
    handle(kStartLongSequence, kRtdPlaySequenceLong, isEnhanced, askStart(kLong));
    handle(kStartLongSchedule, kRtdRunScheduleLong, isEnhanced, askStart(kLong));
    handle(kCaptureLongRtd, kRtdCaptureFrameLong, isEnhanced, askCapture(kLong));
    handle(kSendTsd, kRtdWriteFields, isEnhanced,
           [this] { return Agrees(CDlgSendRtd(m_settings, m_settings.sourceType == kApi, this)); });
    // There is nothing to ask here, so the message goes out as soon as the form is taken.
    handle(kSendInterface, kRtdStoreInterface, isEnhanced, [] { return true; });
    handle(kSendList, kRtdStoreList, isEnhanced, [] { return true; });
    const auto monitor = [this] { m_monitors = !m_monitors; };
    Handle(kMonitor, monitor, CheckedIf([this] { return m_monitors; }));
    Handle(kClear, [this] { m_list->clear(); });
}

// --- Timers

void CLxRtdTestView::StartTimer(int button) {
    // Both buttons share one timer, and m_timer tells Tick which text to make. Starting one while
    // the other runs switches over.
    m_timer = button;
    Control<QWidget>(kStartTimer)->setEnabled(button != kStartTimer);
    Control<QWidget>(kTimeOfDay)->setEnabled(button != kTimeOfDay);
    Control<QWidget>(kStopTimer)->setEnabled(true);
    // The counter needs a tick every tenth of a second, as each tick counts as one tenth. For the
    // clock half a second is enough to show each second.
    m_ticks.Start(button == kStartTimer ? 100 : 500);
}

// May be called with no timer running; the first UseSource relies on that to set the buttons.
// m_tenths is kept, so the counter goes on from where it stopped.
void CLxRtdTestView::StopTimers() {
    m_timer = 0;
    m_ticks.Stop();
    Control<QWidget>(kStartTimer)->setEnabled(true);
    Control<QWidget>(kTimeOfDay)->setEnabled(true);
    Control<QWidget>(kStopTimer)->setEnabled(false);
}

void CLxRtdTestView::Tick() {
    // Timer events still arrive while TakeValues waits with its message. They are dropped, and the
    // counter doesn't make up for them.
    if (m_isTicking) return;  // a message is open
    const QScopedValueRollback busy(m_isTicking, true);
    // Stopping keeps the same message from coming back with the next tick.
    if (!TakeValues()) return StopTimers();
    if (m_timer == kTimeOfDay) {
        const std::tm now = LocalTimeNow();
        m_settings.text = DateText("HH':'mm':'ss", now) + "  ";
        // The time, such as 12:34:56, has 8 characters, so the date lands before the two closing
        // blanks.
        if (m_settings.formatsTimer) m_settings.text.insert(8, " " + DateText("MM'/'dd'/'yy", now));
    } else {
        // A count of 36615 is 3661 seconds and shows as 1:01:01.5 when formatted, otherwise as the
        // bare count right-aligned in 8 places.
        const int count = ++m_tenths, seconds = count / 10;
        m_settings.text = m_settings.formatsTimer
                              ? Format("%d:%02d:%02d.%d  ", seconds / 3600, seconds / 60 % 60, seconds % 60, count % 10)
                              : Format("%8d    ", count);
    }
    Send(kRtdWriteData, true);
}

}  // namespace rtdtest
