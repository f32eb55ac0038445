/*
 * Shows the settings of a sign in a form, keeps them consistent while a person edits, and stores
 * them at the end. A change in most of the controls goes through React: Shown reads the form into
 * settings, a Fit function adjusts them, and Show writes them back. m_isShowing keeps the signals
 * of that last step from starting another round. The draft is shared by reference with the owner
 * of the page; apart from the number of outputs it gets the form's values only in SaveData, and
 * Accept then writes the draft to the registry.
 */
#include "apps/shell/config/sign_page.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <algorithm>
#include <utility>

#include "apps/shell/config/config_page.h"
#include "apps/shell/config/download_files.h"
#include "apps/shell/config/output_pieces.h"
#include "common/bulb_layout.h"
#include "libs/asking/ask_service.h"
#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/files/create_folders_dialog.h"
#include "libs/commondlg/files/sign_folders.h"
#include "libs/commondlg/signs/sign_controls.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"

namespace shell {

using namespace platform;

namespace {

constexpr size_t kUsualFrame = 32768;  // bytes that a card's driver has room for without being told

// The driver of a Mavec card has to keep a whole picture of the sign.
void MakeRoomForFrames(const SignSettings& sign) {
    const size_t frame = BulbBytes(sign.rows, sign.columns, sign.color);
    // Up to 32768 bytes nothing has to be stored, and other makes of card are left alone.
    if (MakeOf(sign.device) != CardMake::Mavec || frame <= kUsualFrame) return;
    const std::string card = WithoutDevicePrefix(sign.device);
    DriverSettings driver;
    // A missing buffer size counts as 0, and a buffer that is large enough stays as it is, so the
    // size only grows here. Without driver settings for the card nothing is written.
    if (!CLxRegistry::GetDriverConfig(card, driver) || frame <= driver.dmaBufferSize.value_or(0)) return;
    driver.dmaBufferSize = static_cast<uint32_t>(frame);
    ReportWriting(CLxRegistry::SetDriverConfig(card, driver));
}

}  // namespace

SignPage::SignPage(SignDraft& sign, std::function<void()> outputsChanged)
    : Page(120),
      m_sign(sign),
      m_outputsChanged(std::move(outputsChanged)),
      m_devices(FreeDevices(sign.name)),
      m_hasChosenProtocol(!sign.hasUsualProtocol) {
    // Must come before the form is shown, because Show looks for download files in this folder.
    CLxRegistry::GetExePath(m_programs);
    // A card that is not there at the moment stays the sign's.
    const std::string& device = sign.settings.device;
    const auto isIt = [&](const std::string& other) { return EqualNoCase(other, device); };
    if (!device.empty() && std::ranges::none_of(m_devices, isIt)) m_devices.push_back(device);
    // The empty entry at index 0 stands for no card. The device box is filled from this list, so
    // an index in the box is an index here, too.
    m_devices.insert(m_devices.begin(), "");

    SetContents(Column({
        MakeFaults(),
        MakeForm(),
        Row({Stretch(), Make<QPushButton>(kCreateFolder, "&Create Sign Folder")}),
        Stretch(),
    }));
    AddHandlers();
}

// What its service says is wrong with it now.
QLabel* SignPage::MakeFaults() {
    auto* faults = Make<QLabel>(kFaults);
    faults->setWordWrap(true);
    faults->hide();
    // The lambda holds a copy of the name and so does not depend on the draft.
    const auto ask = [name = m_sign.name](CLxCmnSS& signs, std::string& why) { return signs.GetSignFaults(name, why); };
    AskService(this, "Local", ask, [faults](const std::string& why) {
        faults->setText(ToQt(why));
        faults->setVisible(!why.empty());
    });
    return faults;
}

QLayout* SignPage::MakeForm() {
    auto* protocols = Row({});
    for (int i = 0; i < 3; ++i) protocols->addWidget(Make<QRadioButton>(kFirstProtocol + i, Format("DODE %d", i + 1)));
    protocols->addStretch();
    auto* outputs = Make<SpinBox>(kOutputs);
    auto* firstOutput = Make<SpinBox>(kFirstOutput);
    // 0 has to be allowed, as it is the count that FitDevice gives a Sepra card.
    for (SpinBox* box : {outputs, firstOutput}) box->setRange(0, kMostOutputs);
    outputs->SetStepRange(1, kMostOutputs);
    firstOutput->setEnabled(false);  // it follows from the device
    auto* file = Make<QComboBox>(kDownloadFile);
    TakeTyped(*file);
    auto* fault = Make<QLabel>(kDownloadFault);
    fault->setWordWrap(true);
    // Room for two lines is kept even when there is no fault, so the form does not jump when a
    // long one appears.
    fault->setMinimumHeight(2 * fault->fontMetrics().lineSpacing());
    return Form({
        {"Sign Name:", Make<QLabel>(kName, m_sign.name)},
        {"&Rows:", MakeRowsBox(kRows)},
        {"Co&lumns:", MakeColumnsBox(kColumns)},
        {"Color &Technology:", MakeColorBox(kColors)},
        {"&Pixel Technology:", MakePixelBox(kPixels)},
        {"&Device:", MakeChoice(kDevice, m_devices)},
        {"Output Type:", protocols},
        {"&Outputs:", outputs},
        {"First Output:", firstOutput},
        {"Or&ientation:", MakeChoice(kOrientation, {"Vertical", "Horizontal", "Quad"})},
        {"EPLD Download &File:", file},
        {" ", fault},
    });
}

void SignPage::AddHandlers() {
    // A rule that changes nothing: React still fits the protocol and the proposed download file to
    // the new value.
    const auto keep = [](SignSettings&) {};
    for (const int size : {kRows, kColumns}) {
        // While a number is being typed it is not rounded, or the 2 of 24 would at once become the
        // least number of rows. FitSize waits until the person leaves the box.
        connect(Control<SpinBox>(size), &SpinBox::valueChanged, this, [=, this] { React(keep); });
        OnLeft(size, [this] { React(FitSize); });
    }
    const auto onChoice = [this](int box, auto react) {
        connect(Control<QComboBox>(box), &QComboBox::currentIndexChanged, this, react);
    };
    // A true second argument replaces even a file name that the person typed. Colour, device and
    // protocol do so, whereas a new size replaces only a name that was proposed.
    onChoice(kColors, [this] { React(FitColor, true); });
    onChoice(kPixels, [this] { ChoosePixels(); });
    onChoice(kDevice, [this] { React(FitDevice, true); });
    onChoice(kOrientation, [this] { React(FitOrientation); });
    connect(Control<SpinBox>(kOutputs), &SpinBox::valueChanged, this, [this] { React(FitOutputCount); });
    connect(Control<QComboBox>(kDownloadFile), &QComboBox::editTextChanged, this, [=, this] { React(keep); });
    for (int i = 0; i < 3; ++i) {
        // clicked comes from the person alone and not from setChecked, so Show cannot set the
        // flag. From then on React leaves the protocol as chosen.
        connect(Control<QRadioButton>(kFirstProtocol + i), &QRadioButton::clicked, this,
                [=, this] { m_hasChosenProtocol = true, React(keep, true); });
    }
    OnClick(kCreateFolder, [this] { CreateFolder(); });
}

SignSettings SignPage::Shown() const {
    // Starting from the draft keeps the settings that have no control on this page.
    SignSettings sign = m_sign.settings;
    sign.rows = static_cast<uint32_t>(Control<SpinBox>(kRows)->value());
    sign.columns = static_cast<uint32_t>(Control<SpinBox>(kColumns)->value());
    sign.color = tag_LX_SIGN_COLOR(Control<QComboBox>(kColors)->currentIndex());
    // A box without a choice has index -1. For the colour that is kNoColorYet itself, and here the
    // added 1 makes it 0, which is kNoPixelsYet.
    sign.pixelTech = tag_LX_PIXEL_TECH(Control<QComboBox>(kPixels)->currentIndex() + 1);
    sign.device = m_devices[static_cast<size_t>(std::max(Control<QComboBox>(kDevice)->currentIndex(), 0))];
    for (uint32_t i = 0; i < 3; ++i)
        if (Control<QRadioButton>(kFirstProtocol + static_cast<int>(i))->isChecked()) sign.dodeType = i + 1;
    sign.outputCount = static_cast<uint32_t>(Control<SpinBox>(kOutputs)->value());
    sign.firstOutput = static_cast<uint32_t>(Control<SpinBox>(kFirstOutput)->value());
    sign.orientation = tag_LX_OUTPUT_ORIENTATION(Control<QComboBox>(kOrientation)->currentIndex());
    sign.epldFile = Trim(FromQt(Control<QComboBox>(kDownloadFile)->currentText()));
    return sign;
}

void SignPage::Show(const SignSettings& sign) {
    // The former value is put back at the end instead of false, so a call within another one does
    // not end the outer one's protection.
    const bool wasShowing = std::exchange(m_isShowing, true);
    const CardMake make = MakeOf(sign.device);
    Control<SpinBox>(kRows)->setValue(static_cast<int>(sign.rows));
    Control<SpinBox>(kColumns)->setValue(static_cast<int>(sign.columns));
    Control<QComboBox>(kColors)->setCurrentIndex(sign.color);
    Control<QComboBox>(kPixels)->setCurrentIndex(sign.pixelTech - 1);
    const auto isIt = [&](const std::string& device) { return EqualNoCase(device, sign.device); };
    Control<QComboBox>(kDevice)->setCurrentIndex(
        static_cast<int>(std::ranges::find_if(m_devices, isIt) - m_devices.begin()));
    for (uint32_t i = 0; i < 3; ++i) {
        auto* protocol = Control<QRadioButton>(kFirstProtocol + static_cast<int>(i));
        protocol->setChecked(sign.dodeType == i + 1);
        protocol->setEnabled(HasProtocol(sign, i + 1));
    }
    Control<SpinBox>(kOutputs)->setValue(static_cast<int>(sign.outputCount));
    Control<SpinBox>(kOutputs)->setEnabled(make == CardMake::Tolan);
    Control<SpinBox>(kFirstOutput)->setValue(static_cast<int>(sign.firstOutput));
    Control<QComboBox>(kOrientation)->setCurrentIndex(sign.orientation);
    Control<QComboBox>(kOrientation)->setEnabled(make == CardMake::Tolan && sign.outputCount > 1);

    auto* file = Control<QComboBox>(kDownloadFile);
    // Must be read before the list is rebuilt, since clear() also empties the text.
    const QString typed = file->currentText();
    if (std::vector<std::string> names = DownloadFiles(sign, m_programs); names != m_files) {
        m_files = std::move(names);
        file->clear();
        for (const std::string& name : m_files) file->addItem(ToQt(name));
    }
    // Shown trims the name, so a text that differs only by blanks at its ends is left as typed.
    // Setting the text again would also move the cursor while the person types.
    const bool isTyped = Trim(FromQt(typed)) == sign.epldFile;
    if (const QString text = isTyped ? typed : ToQt(sign.epldFile); text != file->currentText())
        file->setEditText(text);
    file->setEnabled(make == CardMake::Mavec || make == CardMake::Tolan);
    Control<QLabel>(kDownloadFault)->setText(ToQt(ComesWithCard(sign) ? "" : DownloadFileFault(sign, m_programs)));
    m_isShowing = wasShowing;
}

void SignPage::ShowData() {
    // React compares the name in the form with this one. A stored name that equals it counts as
    // proposed and follows later changes; another one stays until a change calls for a different
    // file.
    m_proposed = ProposeDownloadFile(m_sign.settings).name;
    Show(m_sign.settings);
}

bool SignPage::SaveData() {
    m_sign.settings = Shown();
    // The person may have left a size box with a number that no sign has, so the sizes are rounded
    // once more.
    FitSize(m_sign.settings);
    return true;
}

void SignPage::React(void (*fit)(SignSettings& sign), bool needsOtherFile) {
    if (m_isShowing) return;
    SignSettings sign = Shown();
    fit(sign);
    // Comes after the rule, so that it sees the device and size as fitted.
    if (!m_hasChosenProtocol) FitProtocol(sign);
    // Must be asked before m_proposed is replaced, or a name proposed earlier would pass for one
    // that was typed.
    const bool wasProposed = EqualNoCase(sign.epldFile, m_proposed);
    m_proposed = ProposeDownloadFile(sign).name;
    if (needsOtherFile || wasProposed) sign.epldFile = m_proposed;
    Show(sign);
    if (sign.outputCount == m_sign.settings.outputCount) return;
    // The draft gets the new count before the call, so whoever is told finds it there.
    m_sign.settings.outputCount = sign.outputCount;
    m_outputsChanged();
}

void SignPage::ChoosePixels() {
    if (m_isShowing) return;
    SignSettings sign = Shown();
    // Without a colour any pixels are accepted, which also keeps -1 from being an index into
    // kSignColorNames.
    if (sign.color != kNoColorYet && !CLxFiles::IsColorAndPixelTechValid(sign.color, sign.pixelTech)) {
        Ask({Format("%s pixel technology is not valid for %s color technology.", kPixelTechNames[sign.pixelTech],
                    kSignColorNames[sign.color])});
        sign.pixelTech = FittingPixels(sign.color, sign.pixelTech);
    }
    Show(sign);
}

void SignPage::CreateFolder() {
    // Takes what the form shows, even if it has not been saved to the draft yet.
    const SignSettings sign = Shown();
    CLxCmnDlgCreateSignFolders dialog(this);
    dialog.Initialize(static_cast<int>(sign.rows), static_cast<int>(sign.columns), ToSignColor(sign.color),
                      ToPixelTech(sign.pixelTech), true);
    dialog.exec();
}

// All channels of a card run the same program.
void SignPage::ShareDownloadFile() {
    std::string& file = m_sign.settings.epldFile;
    if (MakeOf(m_sign.settings.device) != CardMake::Tolan || file.empty()) return;
    // Dropping the channel digit leaves the prefix that all signs on the card share: Tolan0_2
    // becomes Tolan0_, which matches Tolan0_0 but not Tolan1_0.
    const std::string card = m_sign.settings.device.substr(0, m_sign.settings.device.size() - 1);
    std::vector<LocalSign> others = LocalSigns();
    // What remains are signs on the same card whose file is a different one. Signs without a file
    // do not count as a conflict.
    std::erase_if(others, [&](const LocalSign& other) {
        const std::string& theirs = other.settings.epldFile;
        return EqualNoCase(other.name, m_sign.name) || !StartsWithNoCase(other.settings.device, card) ||
               theirs.empty() || EqualNoCase(theirs, file);
    });
    if (others.empty()) return;
    const bool changesOthers = SaysYes(
        "This download file does not match the download file configured by another sign on this device.\n"
        "Do you wish to change all signs on this device to this download file?",
        "");
    if (!changesOthers) {
        // On a no, this sign gives way and takes the file of the first of the others.
        file = others[0].settings.epldFile;
        return;
    }
    for (auto& [name, settings] : others) {
        settings.epldFile = file;
        ReportWriting(CLxRegistry::SetSignConfig(name, settings), "Signs");
    }
}

void SignPage::Accept() {
    if (m_sign.settings.color == kNoColorYet) m_sign.settings.color = LX_MONO1;  // as it is read again
    // Must come before the sign is written, as the answer may change its download file.
    ShareDownloadFile();
    bool isWritten = CLxRegistry::SetSignConfig(m_sign.name, m_sign.settings);
    ProposePieces(m_sign);
    for (int output = 0; output < static_cast<int>(m_sign.settings.outputCount); ++output)
        isWritten &= StoreOutput(m_sign, output);
    InstallDownloadFile(m_sign.settings, m_programs);
    ReportWriting(isWritten, "Signs");
    MakeRoomForFrames(m_sign.settings);
}

}  // namespace shell
