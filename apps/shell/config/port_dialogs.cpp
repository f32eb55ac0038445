/*
 * Edits the inputs and outputs of data, each in a dialog of its own on a shared base. The base
 * binds the common fields, checks the source against the chosen kind and offers fitting sources;
 * the two functions add their own controls and decide which of them a kind needs. Both work on a
 * copy that replaces the caller's settings only on acceptance. The order matters: place the
 * controls, name the present source, bind, show the data, and then bring the offers and the
 * dependent controls in line.
 */
#include "apps/shell/config/port_dialogs.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <algorithm>

#include "apps/shell/config/ports.h"
#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/window/path_edit.h"
#include "platform/window/prompts.h"
#include "platform/window/spin_box.h"

namespace shell {

using namespace platform;

namespace {

constexpr size_t kLongestText = 256;
constexpr int32_t kBaudRates[] = {300, 1200, 2400, 4800, 9600, 19200, 38400, 57600, 115200};

SpinBox* MakeNumber(int number, std::vector<SpinBox::Acceleration> steps) {
    auto* box = Make<SpinBox>(number);
    box->SetAcceleration(std::move(steps));
    return box;
}

// What both dialogs have: the name, where data comes from or goes to, and the line of a serial port.
class PortDialog : public CLxCmnDialog {
public:
    // The rows of the box follow `kinds`, so its current index is also the index into m_kinds. The
    // dialog keeps only a span, and the kinds must outlive it.
    PortDialog(int number, std::string_view title, std::span<const PortKind> kinds, QWidget* parent)
        : CLxCmnDialog(number, title, parent), m_kinds(kinds) {
        for (const PortKind& of : kinds) kind->addItem(ToQt(of.title));
        TakeTypedPath(*source);  // it may be a file
        source->setMinimumContentsLength(30);
    }

    // A template, because input and output settings are different types that have these fields in
    // common.
    template <class Settings>
    void BindPort(Settings& port) {
        // Parity is matched against the capitals listed below, so a stored "Even" has to become
        // "EVEN" to find its row.
        port.parity = Upper(port.parity);
        Bind(kPortName, port.name, kLongestText);
        Bind(kPortKind, port.sourceType);
        Bind(kPortSource, port.source, kLongestText);
        // The values are given in the order of the rows that MakeSerial puts into the box. A rate
        // added to kBaudRates appears in both, while parity and data bits have to be kept in step
        // by hand.
        BindRows(kPortBaudRate, port.baudRate, {std::begin(kBaudRates), std::end(kBaudRates)});
        BindRows(kPortParity, port.parity, {"NONE", "EVEN", "ODD"});
        BindRows(kPortDataBits, port.dataBits, {8, 7, 6, 5});
        // The kind is looked up when the check runs, so the source is tested against the kind
        // chosen last.
        Check([this] {
            return m_kinds[kind->currentIndex()].isRight(FromQt(source->currentText())) ||
                   Refuse(kPortSource, "The RTD source is not valid for this source type!");
        });
        connect(kind, &QComboBox::currentIndexChanged, this, [this] { OfferSources(); });
    }

    // What is typed stays.
    void OfferSources() {
        // The text is saved first and put back last, since clearing the box empties it and the
        // first item added would take its place.
        const QString typed = source->currentText();
        source->clear();
        for (const std::string& offered : m_kinds[kind->currentIndex()].offered(m_present))
            source->addItem(ToQt(offered));
        source->setEditText(typed);
    }
    // Needed before OfferSources, which passes it on to the kind so that it can take the port in
    // use into account.
    void SetPresent(const std::string& present) { m_present = present; }

    QGroupBox* MakeSerial() {
        auto* baudRates = Make<QComboBox>(kPortBaudRate);
        for (int32_t rate : kBaudRates) baudRates->addItem(QString::number(rate));
        return Group("Serial Port", Form({{"&Baud Rate:", baudRates},
                                          {"P&arity:", MakeChoice(kPortParity, {"None", "Even", "Odd"})},
                                          {"&Data Bits:", MakeChoice(kPortDataBits, {"8", "7", "6", "5"})}}));
    }

    QComboBox* const kind = Make<QComboBox>(kPortKind);
    QComboBox* const source = Make<QComboBox>(kPortSource);

private:
    std::span<const PortKind> m_kinds;
    std::string m_present;  // the port that is used already
};

// The templates in the data folder, and the present one even if it is gone.
std::vector<std::string> Templates(const std::string& present) {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    const std::string pattern = Join(folder, "*.itf");
    std::vector<std::string> names = ReadInTime(pattern, [pattern] {
        std::vector<std::string> found;
        CLxFiles::FindFiles(found, pattern, false);
        return found;
    });
    // Names are compared without regard to case, so a template that is found isn't listed twice
    // because of its spelling.
    const auto isPresent = [&](const std::string& name) { return EqualNoCase(name, present); };
    if (std::ranges::none_of(names, isPresent) && !present.empty()) names.push_back(present);
    // The empty first row stands for no template, which is why an empty present name isn't added
    // above.
    names.insert(names.begin(), "");
    return names;
}

}  // namespace

bool EditInput(int number, InputSettings& input, QWidget* parent) {
    // The dialog is bound to this copy, so nothing typed reaches `input` if the person cancels.
    InputSettings edited = input;
    PortDialog dialog(132, Format("Edit RTD Input%d", number), InputKinds(), parent);
    auto* browse = Make<QPushButton>(kPortBrowse, "...");
    auto* protocol = MakeChoice(kPortProtocol, {"Standard", "Enhanced"});
    const std::vector<std::string> names = Templates(edited.defaultTemplate);
    auto* templates = MakeChoice(kInputTemplate, names);
    auto* serial = dialog.MakeSerial();
    auto* text = Group("File", Form({{"", Make<QCheckBox>(kInputIsText, "Text &Mode")},
                                     {"&Line Length:", MakeNumber(kInputLineSize, {{0, 1}, {3, 10}})},
                                     {"Ta&b Size:", MakeNumber(kInputTabSize, {{0, 1}, {3, 10}})}}));
    dialog.SetContents(Column({Form({{"&Name:", Make<QLineEdit>(kPortName)},
                                     {"Source &Type:", dialog.kind},
                                     {"&Source:", Row({{dialog.source, 1}, browse})},
                                     {"&Protocol:", protocol},
                                     {"Si&ze:", MakeNumber(kInputSize, {{0, 8}, {2, 128}, {6, 1024}})},
                                     {"Default &Input Template:", templates}}),
                               serial, text, Stretch()}));
    dialog.SetPresent(edited.source);
    dialog.BindPort(edited);
    // The values stand in the order of the rows: Standard is Legacy and Enhanced is Framed.
    dialog.BindRows(kPortProtocol, edited.protocol, {InputSettings::Legacy, InputSettings::Framed});
    dialog.Bind(kInputSize, edited.size, 32, 65536);
    dialog.Bind(kInputTemplate, edited.defaultTemplate);
    dialog.Bind(kInputIsText, edited.isTextFile);
    dialog.Bind(kInputLineSize, edited.lineSize, 0, 256);
    dialog.Bind(kInputTabSize, edited.tabSize, 0, 128);

    // The controls are captured as pointers by value, and the index of the kind is compared with
    // the enumerators of InputSettings, so InputKinds has to list the kinds in that order.
    const auto enable = [=, &dialog] {
        const int kind = dialog.kind->currentIndex();
        const bool isFile = kind == InputSettings::File;
        serial->setVisible(kind == InputSettings::Serial);
        text->setVisible(isFile);
        browse->setVisible(isFile);
        protocol->setEnabled(!isFile);
        // A file is read with the Legacy protocol only, so the choice is set and locked. Going
        // back to another kind unlocks it but doesn't bring back an earlier Framed.
        if (isFile) protocol->setCurrentIndex(InputSettings::Legacy);
    };
    QObject::connect(dialog.kind, &QComboBox::currentIndexChanged, &dialog, enable);
    dialog.EnableWith(kInputIsText, {kInputLineSize, kInputTabSize});
    dialog.OnClick(kPortBrowse, [&] {
        const auto file = AskForFile({.title = "Open",
                                      .path = FromQt(dialog.source->currentText()),
                                      .filters = {{"RTD Files", "*.txt;*.rtd;*.dat"}, {"All Files (*.*)", "*.*"}}},
                                     &dialog);
        // Without a chosen file the source keeps its text.
        if (file) dialog.source->setEditText(ToQt(*file));
    });
    dialog.ShowData();
    // Both calls are made by hand because the box signals only a change of its index. If the
    // stored kind is the row that was already current, showing the data signals nothing, and the
    // sources and visible groups would not fit the kind.
    dialog.OfferSources();
    enable();
    if (dialog.exec() != QDialog::Accepted) return false;
    input = edited;
    return true;
}

bool EditOutput(int number, OutputSettings& output, QWidget* parent) {
    OutputSettings edited = output;
    PortDialog dialog(133, Format("Edit TXD Output%d", number), OutputKinds(), parent);
    auto* serial = dialog.MakeSerial();
    dialog.SetContents(Column(
        {Form({{"&Name:", Make<QLineEdit>(kPortName)}, {"Source &Type:", dialog.kind}, {"&Source:", dialog.source}}),
         serial, Stretch()}));
    dialog.SetPresent(edited.source);
    dialog.BindPort(edited);
    // Here the serial group stays visible and is only disabled for other kinds, while an input
    // hides it.
    const auto enable = [=, &dialog] { serial->setEnabled(dialog.kind->currentIndex() == OutputSettings::Serial); };
    QObject::connect(dialog.kind, &QComboBox::currentIndexChanged, &dialog, enable);
    dialog.ShowData();
    // As for an input, the offers and the serial group are set once after the data is shown, since
    // the signal may not have come.
    dialog.OfferSources();
    enable();
    if (dialog.exec() != QDialog::Accepted) return false;
    // Reached only on acceptance, when the checks have passed.
    output = edited;
    return true;
}

}  // namespace shell
