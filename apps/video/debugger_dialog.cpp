/*
 * Lets a person send raw commands to a video unit and read its answers in a transcript. The unit
 * is reached either through a serial port that is opened here or through the sign service;
 * choosing one gives up the other. SendTo turns the current choice into a function that no longer
 * needs the window, so it can run in the background. Single commands use it directly, while files
 * and tables go through Run, which adds a progress window and a way to stop. Text gets into the
 * transcript through Log, on the window's own thread.
 */
#include "apps/video/debugger_dialog.h"

#include <QComboBox>
#include <QDoubleSpinBox>
#include <QFontDatabase>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScrollBar>
#include <utility>

#include "apps/video/serial_unit.h"
#include "libs/facades/sign_service.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/time/clock.h"
#include "platform/window/prompts.h"
#include "platform/window/spin_box.h"

namespace video {

using namespace platform;

namespace {

constexpr int kPatience = 40'000;     // milliseconds that a unit at a serial line has to begin its answer
constexpr int kBetweenTables = 1000;  // milliseconds that the unit needs for one

// For how long an answer there is room. The service of a sign gives the unit a millisecond for each byte of it.
constexpr size_t kAnyAnswer = 1023;  // a whole configuration
constexpr size_t kLineAnswer = 128;  // to a line that asks for none
constexpr size_t kShortAnswer = 32;  // "OK", or what is wrong

constexpr char kEnd[] = "\r\n";

// Names the stage at which an exchange over the serial line ended. Empty means success, and
// callers test for just that; an error not listed counts as a failure to read the answer.
std::string HowFar(Error error) {
    switch (uint32_t{error}) {
        case 0:
            return {};
        case kUnitNotThere:
            return "No port is open.";
        case kUnitNotWritten:
            return "Write";
        case kUnitNoEcho:
            return "Read Echo";
        default:
            return "Read Rsp";
    }
}

// Shows a small dialog and tells whether it was accepted. `bind` runs after the contents are in
// place, because it refers to the controls by their numbers.
bool AskForNumbers(int number, std::string_view title, QLayout* contents, QWidget* parent,
                   const std::function<void(Dialog&)>& bind) {
    Dialog dialog(number, title, parent);
    dialog.SetContents(contents);
    bind(dialog);
    return dialog.exec() == QDialog::Accepted;
}

}  // namespace

CRxDebuggerDlg::CRxDebuggerDlg()
    : CLxCmnDialog(102, "Lx Ravex Debugger"), m_signs(new SignBox(kSign, [this] { SignChosen(); })) {
    setWindowFlags(Qt::Window);
    auto* ports = Make<QComboBox>(kPort);
    ports->setPlaceholderText(QStringLiteral(" "));
    for (const std::string& port : SerialPorts()) ports->addItem(ToQt(port));
    // Index -1 leaves the box without a choice, so no port looks open before the person has picked
    // one.
    ports->setCurrentIndex(-1);
    auto* rates = Make<QComboBox>(kBaudRate);
    for (const char* rate : {"1200", "2400", "4800", "9600", "19200", "38400", "57600", "115200"})
        rates->addItem(ToQt(rate));
    rates->setCurrentText(ToQt("9600"));
    // Both boxes listen to activated, which Qt emits only for a choice by the person. With
    // currentIndexChanged, the reset to -1 in SignChosen would open a port.
    connect(ports, &QComboBox::activated, this, [this] { PortChosen(); });
    connect(rates, &QComboBox::activated, this, [this] {
        // Without a port the new rate is simply read when one is chosen. With one, the port has to
        // be opened again to take it.
        if (m_port) PortChosen();
    });

    auto* transcript = Make<QPlainTextEdit>(kTranscript);
    transcript->setReadOnly(true);
    transcript->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    const int character = transcript->fontMetrics().horizontalAdvance(u'0');
    // An entry has 7 characters, as in "  8: 20", so stops at every 9 leave two blanks between
    // entries. Eight of them need 7 * 9 + 7 = 70 characters, which fits the 76 of the minimum
    // width.
    transcript->setTabStopDistance(9 * character);  // an entry of a table
    transcript->setMinimumSize(76 * character, 240);

    auto* buttons = Column({});
    const auto add = [&](int number, std::string_view text, void (CRxDebuggerDlg::*run)()) {
        auto* button = Make<QPushButton>(number, text);
        // Otherwise Qt would let a focused button take over the Enter key; so it stays with Send
        // Command, the default below.
        button->setAutoDefault(false);
        buttons->addWidget(button);
        connect(button, &QPushButton::clicked, this, run);
        return button;
    };
    auto* send = add(kSend, "&Send Command", &CRxDebuggerDlg::SendCommand);
    add(kSendFile, "Send &File", &CRxDebuggerDlg::SendFile);
    add(kSendGamma, "Send &Gama", &CRxDebuggerDlg::SendGamma);
    add(kSendColor, "Send &Color", &CRxDebuggerDlg::SendColor);
    buttons->addStretch();
    buttons->addWidget(platform::MakeQuestionMark(), 0, Qt::AlignRight);
    send->setDefault(true);

    auto* command = Make<QLineEdit>(kCommand);
    setLayout(Column(
        {Row({Form({{"S&ign:", m_signs}}), Form({{"&Port:", ports}}), Form({{"&Baud Rate:", rates}}), Stretch()}),
         Row({{Column({Form({{"C&ommand:", command}}), {transcript, 1}, Make<QLabel>(kStatus)}), 1}, buttons})}));
    layout()->setContentsMargins(12, 12, 12, 12);
    // Comes after the layout, since SignChosen looks up the port box, the status and the buttons
    // by number. Enable then follows, because it asks for the sign that is chosen now.
    m_signs->Recall();
    Enable();
    command->setFocus();
}

CRxDebuggerDlg::~CRxDebuggerDlg() {
    ClosePort();
}

// --- Which unit it is

void CRxDebuggerDlg::SignChosen() {
    ClosePort();
    // Shows that the port is no longer in use. This doesn't emit activated, so PortChosen isn't
    // called.
    Control<QComboBox>(kPort)->setCurrentIndex(-1);
    m_signs->Remember();
    ShowStatus({});
    Enable();
}

void CRxDebuggerDlg::PortChosen() {
    // When only the rate was changed, the port to be opened below is the same one, so it has to be
    // closed first.
    ClosePort();
    m_signs->Forget();
    // m_port stays set even if Open fails. The status then tells why, the buttons remain enabled,
    // and choosing another rate tries again.
    m_port = std::make_shared<SerialUnit>();
    ShowStatus(m_port->Open(FromQt(Control<QComboBox>(kPort)->currentText()),
                            Control<QComboBox>(kBaudRate)->currentText().toInt(), kPatience));
    Enable();
}

void CRxDebuggerDlg::ClosePort() {
    m_target.Change();
    // The buttons must not go on waiting for a unit that is no longer chosen.
    m_awaitsAnswer = false;
    // m_port is emptied before Close, so the window never holds a closed port. Work in the
    // background has its own shared pointer, and the object lives until that is done.
    if (const auto port = std::exchange(m_port, nullptr)) port->Close();
}

// Call this on the window's thread, as it reads the sign box. The result holds the port or a copy
// of the sign, so a later choice in the window doesn't redirect commands that are already under
// way.
CRxDebuggerDlg::SendFor CRxDebuggerDlg::SendTo() const {
    if (m_port)
        return [port = m_port](std::string_view command, size_t, const Progress* of) {
            Answer answer;
            answer.failure = HowFar(port->Exchange(command, answer.text, of));
            return answer;
        };
    return [to = m_signs->Sign()](std::string_view command, size_t room, const Progress*) {
        CLxCmnSS signs;
        // The reply can begin with an echo of the command, so there is room for that as well. For
        // "XG   0   0\r" with kShortAnswer this makes 11 + 32 + 1 = 44 bytes.
        OutBytes reply(command.size() + room + 1);
        const bool isTaken = signs.RxSendCommand(to.service, to.name, command, reply, "OK");
        const std::string_view text = reply.Text();
        // Drops the echo and whatever stands before it. Without an echo the whole text is kept, so
        // that the transcript still shows what came.
        const size_t echo = text.find(command);
        return Answer{std::string(echo == text.npos ? text : text.substr(echo + command.size())),
                      isTaken ? std::string() : signs.GetLastError()};
    };
}

// --- Commands

void CRxDebuggerDlg::SendCommand() {
    const std::string command = FromQt(Control<QLineEdit>(kCommand)->text()) + "\r";
    Log(">" + command + kEnd);
    // Set before Enable, which bars all four buttons until the answer comes or another unit is
    // chosen.
    m_awaitsAnswer = true;
    Enable();
    ShowStatus("Waiting for the answer...");
    // SendTo is called here, while the capture is made, and not in the background.
    InBackground(
        m_target, [send = SendTo(), command] { return send(command, kAnyAnswer, nullptr); },
        [this](const Answer& answer) {
            m_awaitsAnswer = false;
            if (!answer.text.empty()) Log("<" + answer.text);
            ShowStatus(answer.failure);
            Enable();
            FocusAndSelect(*Control<QLineEdit>(kCommand));
        });
    Control<QLineEdit>(kCommand)->clear();
}

// Many of them, which the person can stop. What `work` reports stands in the transcript at once.
void CRxDebuggerDlg::Run(std::string_view title,
                         const std::function<void(const Send&, const Report&, Progress&)>& work) {
    // `work` doesn't run on the window's thread, so its text is posted there. It is copied first,
    // because the view may refer to a string that is gone by the time the call runs.
    const Report log = [post = Post(m_target), this](std::string_view text) {
        post([this, text = std::string(text)] { Log(text); });
    };
    const auto failure = RunWithProgress(this, title, [=, send = SendTo(), port = m_port](Progress& progress) {
        // An exchange over the serial line may wait as long as kPatience, so cancelling has to
        // interrupt it. Commands through the sign service are not interrupted; there the work ends
        // at its next progress report.
        if (port) progress.OnCancel([port] { port->Interrupt(); });
        std::string last;
        const Send remember = [&](std::string_view command, size_t room) {
            Answer answer = send(command, room, &progress);
            // A later success doesn't clear this, so the status at the end shows the last failure
            // even if the final command went well.
            if (!answer.failure.empty()) last = answer.failure;
            return answer;
        };
        work(remember, log, progress);
        return last;
    });
    ShowStatus(failure.value_or(""));
}

void CRxDebuggerDlg::SendFile() {
    const auto path = AskForFile({.path = m_lastFile,
                                  .extension = "txt",
                                  .filters = {{"All Text Files", "*.txt;*.hex;*.cmd;*.rxc"},
                                              {"Text File (.TXT) ", "*.txt"},
                                              {"Hex File (.HEX) ", "*.hex"},
                                              {"Command File (.CMD)", "*.cmd"},
                                              {"Ravex Command File (.RXC) ", "*.rxc"}}},
                                 this);
    if (!path) return;
    m_lastFile = *path;
    std::string text;
    if (const Error error = ReadWhole(*path, text)) {
        TellFailure(*path, error, PromptIcon::Error);
        return;
    }
    Run("Send File", [text](const Send& send, const Report& log, Progress& progress) {
        // Split inside the function, so the views point into its own copy of the text and not into
        // the local one of SendFile.
        const std::vector<std::string_view> lines = Split(text, "\r\n");
        for (int64_t i = 0; const std::string_view line : lines) {
            if (!progress.Report(i++, std::ssize(lines), line)) return;
            const std::string command = std::string(line) + "\r";
            log(">" + command + kEnd);
            // Lines beginning with G or g ask for something and get room for a whole
            // configuration; others get 128 bytes. A failure doesn't end the loop, and the next
            // line is still sent.
            const bool isQuestion = Upper(line).starts_with('G');
            const Answer answer = send(command, isQuestion ? kAnyAnswer : kLineAnswer);
            if (!answer.text.empty()) log("<" + answer.text);
        }
    });
}

// --- Tables

namespace {

// An entry is short enough for eight in a line.
std::string EntryText(int index, int value) {
    // Indexes 0, 8, 16 and so on begin a new line, the others follow a tab: index 8 with value 20
    // gives a line break and "  8: 20".
    return Format("%s%3d:%3d", index % 8 ? "\t" : kEnd, index, value);
}

}  // namespace

void CRxDebuggerDlg::SendGamma() {
    auto* gamma = Make<QDoubleSpinBox>(1001);
    gamma->setSingleStep(0.1);
    if (!AskForNumbers(131, "Gamma Correction",
                       Form({{"Gamma Value:", gamma}, {"Black Cuttoff:", Make<SpinBox>(1002)}}), this,
                       [this](Dialog& dialog) {
                           // The lower limit keeps zero and negative numbers away from GammaTable.
                           dialog.Bind(1001, m_gamma, 0.01, 10);
                           dialog.Bind(1002, m_blackCutoff, 0, 255);
                       }))
        return;
    Log(Format("Gamma=%f  Cuttof=%d", m_gamma, m_blackCutoff));
    Run("Send Gamma",
        [table = GammaTable(m_gamma, m_blackCutoff)](const Send& send, const Report& log, Progress& progress) {
            // Progress is asked before each entry, so stopping leaves the unit with the entries
            // sent so far and the rest of its former table.
            for (int i = 0; i < 256 && progress.Report(i, 256); ++i) {
                send(Format("XG %3d %3d\r", i, table[i]), kShortAnswer);
                log(EntryText(i, table[i]));
            }
        });
    Log(kEnd);
}

void CRxDebuggerDlg::SendColor() {
    if (!AskForNumbers(130, "Color Correction", Form({{"GU:", Make<SpinBox>(1001)}, {"GV:", Make<SpinBox>(1002)}}),
                       this, [this](Dialog& dialog) {
                           dialog.Bind(1001, m_gu, -1000, 1000);
                           dialog.Bind(1002, m_gv, -1000, 1000);
                       }))
        return;
    const ColorCorrection correction(m_gu, m_gv);
    Log(Format("Red=%12.9f Green=%12.9f Blue=%12.9f \r\n", correction.red, correction.green, correction.blue));
    Run("Send Color", [correction](const Send& send, const Report& log, Progress& progress) {
        const struct {
            const char* name;
            const char* command;
            double coefficient;
        } kTables[] = {{"\r\nRed", "XX", correction.red},
                       {"\r\nGreen", "XY", correction.green},
                       {"\r\nBlue", "XZ", correction.blue}};
        send(Format("XS %d\r", correction.signs), kShortAnswer);
        // `sent` counts through all three tables, from 0 to 767, so the progress doesn't start
        // again with each colour. It also serves to skip the pause before the first table.
        for (int sent = 0; const auto& [name, command, coefficient] : kTables) {
            if (sent) Sleep(kBetweenTables);
            log(name);
            const LevelTable table = CorrectionTable(coefficient);
            for (int i = 0; i < 256; ++i) {
                // Ends the whole work, not just the table of this colour.
                if (!progress.Report(sent++, 3 * 256, Trim(name))) return;
                send(Format("%s %3d %3d\r", command, i, table[i]), kShortAnswer);
                log(EntryText(i, table[i]));
            }
        }
    });
    Log(kEnd);
}

// --- The window

void CRxDebuggerDlg::Log(std::string_view text) {
    auto* transcript = Control<QPlainTextEdit>(kTranscript);
    QString shown = ToQt(text);
    // The order matters: ">VB 9\r\r\n" first becomes ">VB 9\r\n" and then loses the \r that ended
    // the command. Removing \r first would leave no pairs to find, though single ones would go as
    // well.
    shown.replace(QStringLiteral("\r\n"), QStringLiteral("\n")).remove(u'\r');
    // A cursor of its own appends at the end without moving the person's cursor or selection.
    QTextCursor end(transcript->document());
    end.movePosition(QTextCursor::End);
    // An answer may end without a line break, and a command should still begin on a line of its
    // own.
    if (shown.startsWith(u'>') && !end.atBlockStart()) end.insertText(QStringLiteral("\n"));
    end.insertText(shown);
    transcript->verticalScrollBar()->setValue(transcript->verticalScrollBar()->maximum());
}

void CRxDebuggerDlg::ShowStatus(std::string_view text) {
    Control<QLabel>(kStatus)->setText(ToQt(text));
}

void CRxDebuggerDlg::Enable() {
    // An open port counts as a unit even when no sign is chosen, since PortChosen forgets the
    // sign.
    const bool hasUnit = m_port || !m_signs->Sign().name.empty();
    for (int button : {kSend, kSendFile, kSendGamma, kSendColor})
        Control<QPushButton>(button)->setEnabled(hasUnit && !m_awaitsAnswer);
}

}  // namespace video
