#include "apps/capture/ports_dialogs.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>

#include "platform/base/prompt.h"
#include "platform/base/text.h"

namespace captureeditor {

using namespace platform;

namespace {

constexpr int kUsualLength = 1000;  // in a new file

}  // namespace

// --- All ports

CLxCRtdDlgPorts::CLxCRtdDlgPorts(CLxFileCRtd& file, std::string_view title, QWidget* parent)
    : CLxCmnDialog(137, "Configure Ports - " + std::string(title), parent),
      m_file(file),
      m_longest(file.GetMaxTransLength() > 0 ? file.GetMaxTransLength() : kUsualLength) {
    RememberPlaceAs("Configure Ports");
    while (file.GetOutputCount() < kOutputCount) file.AddOutput(-1);
    while (file.GetOutputCount() > kOutputCount) file.RemoveOutput(kOutputCount);

    auto* input = Make<QLineEdit>(kInput);
    input->setReadOnly(true);
    input->setFocusPolicy(Qt::NoFocus);
    auto* outputs = Make<QListWidget>(kOutputs);
    outputs->setMinimumSize(outputs->fontMetrics().averageCharWidth() * 50, outputs->fontMetrics().height() * 17);
    auto* fields =
        Form({{"Input:", input}, {"Outputs:", outputs}, {"&Maximum Transmission Length:", Make<QLineEdit>(kLongest)}});
    auto* buttons =
        Column({Make<QPushButton>(kEditInput, "Edit &Input"), Make<QPushButton>(kEditOutput, "Edit &Output"),
                Make<QPushButton>(kClearOutput, "C&lear Output"), Stretch()});
    SetContents(Row({{fields, 1}, buttons}), {{kOk.number, "&Close"}, kHelp});
    Bind(kLongest, m_longest, 1, 100'000);
    OnClick(kEditInput, [this] { EditInput(); });
    OnClick(kEditOutput, [this] { EditOutput(); });
    OnClick(kClearOutput, [this] { ClearOutput(); });
    connect(outputs, &QListWidget::itemDoubleClicked, this, [this] { EditOutput(); });
    ShowPorts();
}

bool CLxCRtdDlgPorts::SaveData() {
    if (!CLxCmnDialog::SaveData()) return false;
    m_file.SetMaxTransLength(m_longest);
    return true;
}

void CLxCRtdDlgPorts::ShowPorts() {
    Control<QLineEdit>(kInput)->setText(ToQt(m_file.GetInputPtr()->GetDescription()));
    auto* outputs = Control<QListWidget>(kOutputs);
    const int selected = outputs->currentRow();
    outputs->clear();
    for (int i = 0; i < m_file.GetOutputCount(); ++i)
        outputs->addItem(ToQt(Format("%d:  ", i + 1) + m_file.GetOutputPtr(i)->GetDescription()));
    outputs->setCurrentRow(selected);
}

CLxFileCRtdPort* CLxCRtdDlgPorts::SelectedOutput() {
    return m_file.GetOutputPtr(Control<QListWidget>(kOutputs)->currentRow());
}

void CLxCRtdDlgPorts::EditInput() {
    if (CLxCRtdDlgPort(*m_file.GetInputPtr(), &m_file, this).exec() == Accepted) ShowPorts();
}

void CLxCRtdDlgPorts::EditOutput() {
    CLxFileCRtdPort* output = SelectedOutput();
    if (!output)
        Ask({"Select output to edit."});
    else if (CLxCRtdDlgPort(*output, nullptr, this).exec() == Accepted)
        ShowPorts();
}

void CLxCRtdDlgPorts::ClearOutput() {
    CLxFileCRtdPort* output = SelectedOutput();
    if (!output) {
        Ask({"Select output to clear."});
        return;
    }
    output->SetType(CLxFileCRtdPort::kNone);
    ShowPorts();
}

// --- One of them

namespace {

// The transmission that a line has carried out; the first choice is none.
class TransmissionBox : public QComboBox {
public:
    void showPopup() override {
        if (count() < 2)
            Ask({"Need to configure transmissions before comm event can be configured."});
        else
            QComboBox::showPopup();
    }
};

int ParityOf(const CLxFileCRtdPort& port) {
    const char first = port.GetParity().empty() ? 'N' : port.GetParity()[0];
    return first == 'E' ? 1 : first == 'O' ? 2 : 0;
}

}  // namespace

CLxCRtdDlgPort::CLxCRtdDlgPort(CLxFileCRtdPort& port, const CLxFileCRtd* file, QWidget* parent)
    : CLxCmnDialog(138, "Enter Port Parameters", parent),
      m_port(port),
      m_isInput(file),
      m_name(port.GetName()),
      m_baud(std::to_string(port.GetBaud() ? port.GetBaud() : 9600)),
      m_type(port.GetType()),
      m_parity(ParityOf(port)),
      m_dataBits(port.GetDatabits() == 7),
      m_cts(port.GetCTSTrans() + 1),
      m_dsr(port.GetDSRTrans() + 1),
      m_rlsd(port.GetRLSDTrans() + 1),
      m_ring(port.GetRINGTrans() + 1) {
    if (m_type == CLxFileCRtdPort::kSerial) m_number = Format("COM%d", port.GetPort());
    if (m_type == CLxFileCRtdPort::kIpxSocket) m_number = Format("%5d", port.GetPort());

    auto* type = Make<QComboBox>(kType);
    type->addItems({ToQt("COM Port"), ToQt("IPX Socket")});
    auto* number = Make<QComboBox>(kPort);
    auto* baud = Make<QComboBox>(kBaud);
    for (QComboBox* typed : {number, baud}) TakeTyped(*typed);
    for (int rate : {300, 1200, 2400, 4800, 9600, 19200, 38400, 57600, 115200}) baud->addItem(QString::number(rate));

    auto* contents = Column({
        Form({{"Na&me:", Make<QLineEdit>(kName)}, {"Port &Type:", type}, {"&Port:", number}, {"&Baud Rate", baud}}),
        Row({Group("P&arity", Row({Make<QRadioButton>(kNone, "&None"), Make<QRadioButton>(kEven, "&Even"),
                                   Make<QRadioButton>(kOdd, "&Odd")})),
             Group("&Data Bits",
                   Row({Make<QRadioButton>(kEightBits, "&8 Bits"), Make<QRadioButton>(kSevenBits, "&7 Bits")}))}),
    });
    if (file) contents->addWidget(Group("Comm Event Setup", MakeLines(*file)));
    SetContents(contents, {kOk, kCancel, kHelp});

    Bind(kName, m_name);
    Bind(kType, m_type);
    Check([this] { return CheckPort(); });
    Bind(kPort, m_number);
    Check([this] {
        const auto* rate = Control<QComboBox>(kBaud);
        return !rate->isEnabled() || rate->currentText().trimmed().toInt() > 0 ||
               Refuse(kBaud, "The baud rate must be a whole number above 0.");
    });
    Bind(kBaud, m_baud);
    BindChoice({kNone, kEven, kOdd}, m_parity);
    BindChoice({kEightBits, kSevenBits}, m_dataBits);
    if (file) {
        const std::pair<int, int*> lines[] = {{kCts, &m_cts}, {kDsr, &m_dsr}, {kRlsd, &m_rlsd}, {kRing, &m_ring}};
        for (const auto& [line, transmission] : lines) {
            if (*transmission < 0 || *transmission > file->GetTransCount()) *transmission = 0;
            Bind(line, *transmission);
        }
    }
    connect(type, &QComboBox::currentIndexChanged, this, [this] {
        FillPorts();
        EnableFields();
    });
    FillPorts();
    EnableFields();
}

QLayout* CLxCRtdDlgPort::MakeLines(const CLxFileCRtd& file) {
    const auto make = [&file](int number) {
        auto* box = new TransmissionBox;
        SetNumber(*box, number);
        box->addItem(ToQt("Disable Comm Event"));
        for (int i = 0; i < file.GetTransCount(); ++i)
            box->addItem(ToQt(Format("%3d   ", i + 1) + file.GetTransPtr(i)->GetDescription()));
        return box;
    };
    return Form({{"&CTS (5):", make(kCts)},
                 {"D&SR (6):", make(kDsr)},
                 {"&RLSD (8):", make(kRlsd)},
                 {"R&ING (22):", make(kRing)}});
}

void CLxCRtdDlgPort::FillPorts() {
    auto* ports = Control<QComboBox>(kPort);
    const QString typed = ports->currentText();
    ports->clear();
    switch (Control<QComboBox>(kType)->currentIndex()) {
        case CLxFileCRtdPort::kSerial:
            for (int port = 1; port <= 64; ++port) ports->addItem(ToQt(Format("COM%d", port)));
            break;
        case CLxFileCRtdPort::kIpxSocket:
            for (int thousand = 17; thousand <= 32; ++thousand)
                for (int port = 0; port < 5; ++port) ports->addItem(ToQt(Format("%5d", 1000 * thousand + port)));
            break;
    }
    ports->setCurrentText(typed);
}

void CLxCRtdDlgPort::EnableFields() {
    const bool isSerial = Control<QComboBox>(kType)->currentIndex() != CLxFileCRtdPort::kIpxSocket;
    for (int control : {int{kBaud}, int{kNone}, int{kEven}, int{kOdd}, int{kEightBits}, int{kSevenBits}})
        Control<QWidget>(control)->setEnabled(isSerial);
    if (!m_isInput) return;
    for (int control : {int{kCts}, int{kDsr}, int{kRlsd}, int{kRing}}) Control<QWidget>(control)->setEnabled(isSerial);
}

int CLxCRtdDlgPort::PortNumber() const {
    const std::string text = FromQt(Control<QComboBox>(kPort)->currentText());
    if (Control<QComboBox>(kType)->currentIndex() != CLxFileCRtdPort::kSerial) return LeadingInt(text);
    return StartsWithNoCase(text, "COM") ? LeadingInt(text.substr(3)) : 0;  // "17003" is left from a socket
}

bool CLxCRtdDlgPort::CheckPort() {
    const int port = PortNumber();
    switch (Control<QComboBox>(kType)->currentIndex()) {
        case CLxFileCRtdPort::kSerial:
            return (port >= 1 && port <= 64) || Refuse(kPort, "COM Port number must be from 1 to 64");
        case CLxFileCRtdPort::kIpxSocket:
            return (port >= 16384 && port <= 32767) || Refuse(kPort, "IPX Socket number must be from 16384 to 32767");
        default:
            return Refuse(kType, "Must select port type.");
    }
}

bool CLxCRtdDlgPort::SaveData() {
    if (!CLxCmnDialog::SaveData()) return false;
    constexpr const char* kParities[] = {"None", "Even", "Odd"};
    m_port.SetName(m_name);
    m_port.SetType(m_type);
    m_port.SetPort(PortNumber());
    m_port.SetBaud(LeadingInt(m_baud));
    m_port.SetParity(kParities[m_parity]);
    m_port.SetDatabits(m_dataBits ? 7 : 8);
    m_port.SetCTSTrans(m_cts - 1);
    m_port.SetDSRTrans(m_dsr - 1);
    m_port.SetRLSDTrans(m_rlsd - 1);
    m_port.SetRINGTrans(m_ring - 1);
    return true;
}

}  // namespace captureeditor
