/*
 * Lets a person adjust the red, green and blue levels of a sign's face module by module while the
 * sign shows a test pattern. Start() reads the chosen file into m_corrections, the controls and
 * hot keys change that document, and after a pause without changes it goes to the sign; Stop()
 * saves it and makes it the file of the face. ShowState() sets the controls from the members, so
 * handlers change the members first and call it last. m_changes remembers which files were set, so
 * that MayCancel() can take them back.
 */
#include "apps/shell/diagnostics/intensity_page.h"

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QSignalBlocker>
#include <algorithm>

#include "apps/shell/text_report.h"
#include "libs/commondlg/calibration/active_files_dialog.h"
#include "libs/commondlg/calibration/calibration_files.h"
#include "libs/commondlg/calibration/customize_pages.h"
#include "libs/commondlg/calibration/delete_calibration_dialog.h"
#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/calibration_file.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/window/property_sheet.h"
#include "platform/window/spin_box.h"

namespace shell {

using namespace platform;

namespace {

constexpr int kPause = 2000;  // milliseconds without a change, until the sign gets the corrections

// The choices of kModuleSize stand in the same order, so its index leads straight into this table.
// Rows come before columns.
constexpr DriverSize kModuleSizes[] = {{1, 1}, {4, 4}, {8, 8}, {8, 16}, {16, 16}, {16, 32}, {32, 32}};
enum Pattern { kSingleModule, k3x3Modules, kFullSign };
// In the order of kColor, whose first choice is Red, so the channels stand as blue, green, red.
// The sixth choice lies past the end and takes its color from the settings.
constexpr Color kColors[] = {{0, 0, 255}, {0, 255, 0}, {255, 0, 0}, {255, 255, 255}, {0, 255, 255}};  // then the custom

bool IsYes(const char* question, const char* caption) {
    return SaysYes(question, caption, PromptIcon::Warning);
}

// Those in the data folder go by their names alone.
std::string ShownName(const std::string& path) {
    // The whole path is compared, so a file of the same name in another folder keeps its path.
    // NamedFile() turns the text back into a path.
    const std::string name(FileName(path));
    return EqualNoCase(path, InDataFolder(name)) ? name : path;
}

// Without a path there are no corrections yet. False after a message.
bool Read(const std::string& path, const SignSetup& sign, CLxCalDocument& corrections) {
    const auto rows = static_cast<uint32_t>(sign.rows), columns = static_cast<uint32_t>(sign.columns);
    if (path.empty()) {
        corrections.Begin(rows, columns);
        return true;
    }
    const bool isOpen = corrections.Open(path, rows, columns);
    // Asked whether or not the file opened: one that opened with trouble still counts as read.
    if (const std::string_view trouble = corrections.Trouble(); !trouble.empty())
        Ask({path + std::string(trouble), "", PromptIcon::Warning});
    return isOpen;
}

// Each tab in the text stands for the key of the next command.
std::string WithKeys(std::string_view text, const HotKeys& keys, std::initializer_list<int> commands) {
    // The commands are taken in order without a check for their end, so a text may not hold more
    // tabs than there are commands.
    std::string result;
    auto next = commands.begin();
    for (const char letter : text) letter == '\t' ? result += keys.GetKeyText(*next++, "No Hot Key") : result += letter;
    return result;
}

}  // namespace

// Hot keys act only while the page is running and kSign lacks the focus. SignChanged() has to come
// last, because it looks up controls all over the page.
IntensityPage::IntensityPage()
    : SignTestPage(156, Signs::OfAllServices),
      m_keys(*this, TakeHotKeys(
                        m_hotKeys, [this](int command) { Run(command); },
                        [this] { return m_isRunning && !Control<QWidget>(kSign)->hasFocus(); })) {
    auto* faces = Make<QComboBox>(kFace);
    for (char face = 'A'; face <= 'H'; ++face) faces->addItem(ToQt(std::string("Face ") + face));
    auto* sizes = Make<QComboBox>(kModuleSize);
    for (const auto& [rows, columns] : kModuleSizes) sizes->addItem(ToQt(Format("%dx%d", rows, columns)));
    // Index 2 is 8x8. It is set before the signal is connected, as ChooseModuleSize() needs the
    // row and column boxes, which are not made yet.
    sizes->setCurrentIndex(2);
    auto* files = Make<QComboBox>(kFile);
    TakeTyped(*files);
    files->setMinimumContentsLength(28);

    const auto makePlace = [this](int number, int down, int right) {
        auto* box = Make<SpinBox>(number);
        // A step moves by a whole module, and the hook gives back the place to show: with modules
        // 8 high, a step up from row 1 shows row 9. A down of zero marks the box for columns.
        box->SetStepHook([=, this](int, int step) {
            MoveModule(step > 0 ? down : -down, step > 0 ? right : -right);
            return down ? Module().top + 1 : Module().left + 1;
        });
        return box;
    };
    auto* levels = new QGridLayout;
    constexpr const char* names[] = {"Red", "Green", "Blue"};
    for (int i = 0; i < 3; ++i) {
        auto* level = m_levels[static_cast<size_t>(i)] = Make<QSlider>(kRedLevel + i);
        level->setOrientation(Qt::Vertical);
        // This is the range of int8_t, so the casts in the handler below lose nothing.
        level->setRange(-128, 127);
        level->setPageStep(25);
        level->setMinimumHeight(fontMetrics().height() * 8);
        auto* text = Make<QLabel>(kRedText + i, "+0");
        text->setMinimumWidth(fontMetrics().horizontalAdvance(ToQt("+1270")));
        text->setAlignment(Qt::AlignCenter);
        levels->addWidget(new QLabel(ToQt(names[i])), 0, i, Qt::AlignCenter);
        levels->addWidget(level, 1, i, Qt::AlignHCenter);
        levels->addWidget(text, 2, i);
        // One moved slider passes on all three levels, so the module takes every level shown and
        // not just the color that was moved.
        connect(level, &QSlider::valueChanged, this, [this] {
            const auto at = [this](size_t color) { return static_cast<int8_t>(m_levels[color]->value()); };
            SetLevels({.blue = at(2), .green = at(1), .red = at(0)});
        });
    }

    SetContents(Column({
        SignControls(),
        Row({{Column({
                  Form({{"Sign &Face:", faces},
                        {"Calibratio&n File:", files},
                        {"&Module Size:", sizes},
                        {"&Pattern:", MakeChoice(kPattern, {"Single Module", "3x3 Module", "Full Sign"})},
                        {"C&olor:", MakeChoice(kColor, {"Red", "Green", "Blue", "White", "Amber", "<Custom>"})},
                        {"&Row:", Row({makePlace(kRow, 1, 0), Stretch()})},
                        {"&Col:", Row({makePlace(kColumn, 0, 1), Stretch()})}}),
                  Stretch(),
              }),
              1},
             levels,
             Column({Make<QPushButton>(kStart, "S&tart"), Make<QPushButton>(kBlank, "&Blank Sign"),
                     Make<QPushButton>(kSend, "Sen&d"), Make<QPushButton>(kResetModule, "R&eset Module"),
                     Make<QPushButton>(kClearModule, "Clear Mod&ule"), Make<QPushButton>(kResetAll, "Reset &All"),
                     Make<QPushButton>(kAdvanced, "<< Ad&vanced"), Stretch()})}),
    }));

    // Set before ShowModule() is connected to the choice, so that nothing is drawn yet.
    Control<QComboBox>(kPattern)->setCurrentIndex(kFullSign);

    connect(faces, &QComboBox::currentIndexChanged, this, [this] {
        if (HasSign()) Sign().Blank();
        FillFiles();
    });
    // Whether Send is enabled depends on a file being named, so typing has to refresh the state.
    connect(files, &QComboBox::editTextChanged, this, [this] { ShowState(); });
    connect(sizes, &QComboBox::currentIndexChanged, this, [this] { ChooseModuleSize(); });
    for (const int choice : {kPattern, kColor})
        connect(Control<QComboBox>(choice), &QComboBox::currentIndexChanged, this, [this] { ShowModule(); });
    OnClick(kStart, [this] { m_isRunning ? void(Stop()) : Start(); });
    OnClick(kBlank, [this] {
        Sign().Blank();
        m_module = {};
        ShowState();
    });
    OnClick(kSend, [this] { Send(); });
    OnClick(kResetAll, [this] { ResetAll(); });
    // Takes back this module alone, without a question, and starts the pause like an adjustment.
    OnClick(kResetModule, [this] {
        m_corrections.ReloadArea(Module());
        Changed();
    });
    OnClick(kClearModule, [this] { SetLevels({}); });
    OnClick(kAdvanced, [this] { Advanced(); });
    ShowTips();
    SignChanged();
}

// Run() switches the marks in m_settings without storing them, so they are stored here.
IntensityPage::~IntensityPage() {
    Save(m_settings);
}

// These three members decide what MayCancel() keeps or takes back, so each visit starts them
// afresh.
void IntensityPage::Enter() {
    m_hasChosen = false;
    m_leftFile.clear();
    m_changes = {};
    SignTestPage::Enter();
}

// A name that was chosen but not yet used is remembered for MayCancel(), which may come when no
// sign is held. For the used file it is left empty, and UseFile() then does nothing.
bool IntensityPage::Leave() {
    if (!MayChangeSign()) return false;
    m_leftFile = NamedFile() == m_usedFile ? "" : NamedFile();
    return SignTestPage::Leave();
}

// --- The sign and the files of its faces

void IntensityPage::SignChanged() {
    m_module = {};
    m_isSending = false;
    // Stays true once a sign was held during the visit, even after it is let go. Without it
    // MayCancel() has no question to ask.
    m_hasChosen |= HasSign();
    FillFiles();
}

// Send stays disabled from a sending until this news, which also lets Changed() return to its
// usual pause.
void IntensityPage::SignTold(const HeldSign::News& news) {
    if (news.what == HeldSign::News::Corrected) m_isSending = false;
    ShowState();
}

FaceOfSign IntensityPage::Face() const {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    return {SignName(), Control<QComboBox>(kFace)->currentIndex() + 1, folder, m_settings.language};
}

// A backslash marks a path that is taken as it stands; other names belong to the data folder.
// Empty stays empty and means that no file is chosen.
std::string IntensityPage::NamedFile() const {
    const std::string name = FromQt(Control<QComboBox>(kFile)->currentText());
    return name.empty() || name.find('\\') != name.npos ? name : InDataFolder(name);
}

// Those that were made for the face, and the one that it uses, which is chosen: several faces may share one, and it may
// lie anywhere.
void IntensityPage::FillFiles() {
    auto* files = Control<QComboBox>(kFile);
    // Clearing and choosing would otherwise call ShowState() halfway through editTextChanged; it
    // is called once at the end instead.
    const QSignalBlocker quiet(files);
    files->clear();
    if (HasSign()) {
        const FaceOfSign face = Face();
        const std::string pattern = CLxFileCalibration::PatternOfNames(face.sign, face.face);
        for (const std::string& path : CalibrationFilter{face.sign, {}}.FindWhole())
            if (MatchesPattern(FileName(path), pattern)) files->addItem(ToQt(FileName(path)));
        SignCalibrationFiles used;
        if (IsOfThisComputer()) CLxRegistry::GetSignCalibration(face.sign, used);
        const QString name = ToQt(ShownName(used.paths.at(static_cast<size_t>(face.face - 1))));
        // A shared file or one from another folder may not be among those found, so it is added
        // here.
        if (!name.isEmpty() && files->findText(name, Qt::MatchFixedString) < 0) files->addItem(name);
        files->model()->sort(0);
        // The place is looked up after sorting, which moves the items. Qt chooses the first item
        // put into an empty box, so a face without a file needs the -1.
        files->setCurrentIndex(name.isEmpty() ? -1 : files->findText(name, Qt::MatchFixedString));
    }
    // Taken from the field and not from the registry, so that later comparisons with NamedFile()
    // see text made in the same way.
    m_usedFile = NamedFile();
    ShowState();
}

// What the person only left as it was may be another file by now. Signs of other computers have their settings there.
bool IntensityPage::UseFile(const std::string& path) {
    // True can also mean that there was nothing to do, so callers who need to know compare
    // m_usedFile before and after.
    if (path.empty() || path == m_usedFile || !IsOfThisComputer()) return true;
    FileInfo info;
    // A file that does not exist leaves the face with its former one, without a message; other
    // errors are told and stop the caller.
    if (const Error error = GetInfo(path, info)) {
        if (error != kErrorFileNotFound) TellFailure(path, error);
        return error == kErrorFileNotFound;
    }
    // Setting the file through m_changes is what lets MayCancel() take it back.
    if (!m_changes.Set(SignName(), Face().face, path)) return false;
    m_usedFile = path;
    return true;
}

bool IntensityPage::UseChosenFile(const std::string& path) {
    const std::string former = m_usedFile;
    if (!UseFile(path)) return false;
    if (m_usedFile != former) CorrectByFile(SignName(), Face().face);
    return true;
}

// For signs of this computer.
void IntensityPage::CorrectByFile(const std::string& sign, int face) {
    // The sign held by the page is used when it is the one meant; otherwise a HeldSign is made for
    // this call alone.
    if (HasSign() && IsOfThisComputer() && EqualNoCase(sign, SignName()))
        Sign().CorrectByFile(face);
    else
        HeldSign(".", sign, {}).CorrectByFile(face);
}

// --- Starting and stopping

void IntensityPage::Start() {
    // If the file cannot be read, the page does not start. Later m_isRunning has to be set before
    // ShowModule(), which draws only while running.
    if (!Read(NamedFile(), Setup(), m_corrections)) return;
    Sign().SelectFace(Face().face);
    m_isRunning = true;
    if (NamedFile() != m_usedFile) m_pause.StartOnce(kPause);  // the lamps have what the used one says
    ShowModule();
    // ShowModule() has disabled the fields of the sign, face and file, one of which may have had
    // the focus.
    Control<QWidget>(kStart)->setFocus();
}

// Unchanged corrections count as saved and are not written. Callers ask for GetPath() afterwards,
// since new corrections may get theirs by saving.
bool IntensityPage::SaveChanges(CLxCalDocument& corrections) {
    if (!corrections.IsModified() || corrections.Save(Face(), true)) return true;
    Ask({"The corrections cannot be saved in\n" + Face().folder, "", PromptIcon::Error});
    return false;
}

// Saving and setting the file can fail and come first, so a false leaves the page running with its
// corrections.
bool IntensityPage::Stop() {
    // Noted before saving, while the corrections can still tell it.
    const bool isChanged = m_corrections.IsModified();
    if (!SaveChanges(m_corrections)) return false;
    const std::string former = m_usedFile, name(FileName(m_corrections.GetPath()));
    if (!UseFile(m_corrections.GetPath())) return false;
    m_pause.Stop();
    // The sign is told to keep them only if the contents or the file of the face changed.
    if (isChanged || m_usedFile != former) Sign().KeepCorrections(m_corrections.GetBytes());
    Sign().SelectFace(0);
    m_isRunning = false;
    m_module = {};
    m_corrections.Close();
    FillFiles();
    // FillFiles() finds used files only for signs of this computer, so for others the name is put
    // back for the next start.
    if (NamedFile().empty()) Control<QComboBox>(kFile)->setEditText(ToQt(name));  // another computer's
    return true;
}

// While nothing is adjusted the face gets the chosen file, and uses it from then on.
void IntensityPage::Send() {
    // Stopping the pause keeps the same corrections from going out twice. While running they go
    // unsaved, as they stand, and Stop() saves them.
    m_pause.Stop();
    if (m_isRunning) {
        Sign().Correct(m_corrections.GetBytes(), static_cast<int>(m_settings.applyTimeOut));
    } else {
        // A failure here returns before m_isSending is set, so the button stays enabled for
        // another try.
        CLxCalDocument file;
        if (!Read(NamedFile(), Setup(), file) || !SaveChanges(file) || !UseFile(file.GetPath())) return;
        Control<QComboBox>(kFile)->setEditText(ToQt(ShownName(file.GetPath())));
        // The face is selected for this transfer alone and let go right after it.
        Sign().SelectFace(Face().face);
        Sign().KeepCorrections(file.GetBytes());
        Sign().SelectFace(0);
    }
    m_isSending = true;
    ShowState();
}

// False means that saving the corrections or setting the file failed.
bool IntensityPage::MayCancel() {
    if (!m_hasChosen) return true;
    if (IsYes("Do you wish to save any changes made to the configuration\nof sign calibration files?", "Calibration")) {
        if (m_isRunning && !Stop()) return false;
        // Without a sign the field names nothing, but Leave() has kept the name that was still to
        // be used.
        return UseChosenFile(HasSign() ? NamedFile() : m_leftFile);
    }
    m_pause.Stop();
    m_corrections.Close();
    m_isRunning = false;
    // Copied before TakeBack(), as each of these faces must then get the corrections of its
    // restored file.
    const auto faces = m_changes.Faces();
    m_changes.TakeBack();
    for (const auto& [sign, face] : faces) CorrectByFile(sign, face);
    return true;
}

// --- The module and its levels

BulbRect IntensityPage::Module() const {
    // Lamps count from 0 here, right and bottom are not included, and the sign's edge cuts the
    // module: with modules 16 wide, column 3 spans 32 to 48, but 32 to 40 on a sign 40 wide.
    const auto [height, width] = kModuleSizes[Control<QComboBox>(kModuleSize)->currentIndex()];
    const int left = (m_module.column - 1) * width, top = (m_module.row - 1) * height;
    return Common({left, top, left + width, top + height}, {0, 0, Setup().columns, Setup().rows});
}

void IntensityPage::MoveModule(int down, int right) {
    const auto [height, width] = kModuleSizes[Control<QComboBox>(kModuleSize)->currentIndex()];
    // Rounding up counts a module that is cut at the edge: 20 rows with modules 8 high give (20 +
    // 7) / 8 = 3. The least count of 1 keeps the limits of std::clamp in order when there are no
    // rows.
    m_module.row = std::clamp(m_module.row + down, 1, std::max((Setup().rows + height - 1) / height, 1));
    m_module.column = std::clamp(m_module.column + right, 1, std::max((Setup().columns + width - 1) / width, 1));
    ShowModule();
}

void IntensityPage::ChooseModuleSize() {
    const auto [height, width] = kModuleSizes[Control<QComboBox>(kModuleSize)->currentIndex()];
    // The boxes still show the first lamp of the former module, and the new module is the one that
    // holds it: row 13 of 4x4 modules falls to (13 - 1) / 16 + 1 = 1 with 16x16.
    const int row = Control<SpinBox>(kRow)->value(), column = Control<SpinBox>(kColumn)->value();
    m_module = m_isRunning ? DriverOf({row, column}, {height, width}) : LampPlace();
    ShowModule();
}

void IntensityPage::ShowModule() {
    if (m_isRunning) {
        const BulbRect module = Module(), sign = Canvas().Area();
        const int pattern = Control<QComboBox>(kPattern)->currentIndex();
        const auto color = static_cast<size_t>(Control<QComboBox>(kColor)->currentIndex());
        const auto [height, width] = kModuleSizes[Control<QComboBox>(kModuleSize)->currentIndex()];
        // One module more on each side, in whole modules even where this one is cut: 8 wide at
        // left 8, the area spans 0 to 24.
        const BulbRect around{module.left - width, module.top - height, module.left + 2 * width,
                              module.top + 2 * height};
        Canvas().Clear();
        Canvas().Fill(
            pattern == kFullSign     ? sign
            : pattern == k3x3Modules ? around
                                     : module,
            Canvas().InkFor(color < std::size(kColors) ? kColors[color] : ColorOf(m_settings.marks.customColor)));
        // The marks come after the fill, which would cover them otherwise.
        const AreaMarks& marks = m_settings.marks;
        if (marks.showsCross)
            Canvas().DrawCrosshairs(module, static_cast<int>(marks.crossWidth), static_cast<int>(marks.crossLength));
        if (marks.showsOutline) Canvas().DrawOutline(module, static_cast<int>(marks.outlineWidth));
        ShowCanvas();
    }
    ShowState();
}

void IntensityPage::SetLevels(PixelCorrection levels) {
    // Levels that change nothing do not start the pause.
    if (m_corrections.SetAreaValue(Module(), levels)) Changed();
}

void IntensityPage::Changed() {
    // Each change starts the pause again, so a run of slider steps is sent once. While an earlier
    // sending is unanswered, the wait is applyTimeOut.
    m_pause.StartOnce(m_isSending ? static_cast<int>(m_settings.applyTimeOut) : kPause);
    ShowState();
}

void IntensityPage::ResetAll() {
    if (!IsYes("Are you sure you want to reset all modules and lose any changes?", "Reset All")) return;
    // Reading into a second document leaves the present corrections as they are if it fails.
    CLxCalDocument former;
    if (!Read(m_corrections.GetPath(), Setup(), former)) return;
    m_corrections = std::move(former);
    Changed();
}

void IntensityPage::ShowState() {
    const auto enable = [this](std::initializer_list<int> controls, bool isOn) {
        for (const int number : controls) Control<QWidget>(number)->setEnabled(isOn);
    };
    enable({kStart, kBlank}, HasSign());
    // m_corrections belongs to one sign, face and file, so these may not change while it is
    // adjusted.
    enable({kSign, kFace, kFile, kAdvanced}, !m_isRunning);
    enable({kRow, kColumn, kRedLevel, kRedLevel + 1, kRedLevel + 2, kResetAll, kResetModule, kClearModule},
           m_isRunning);
    // One sending goes at a time, and while nothing is adjusted a file has to be named for it.
    enable({kSend}, HasSign() && !m_isSending && (m_isRunning || !NamedFile().empty()));
    Control<QPushButton>(kStart)->setText(ToQt(m_isRunning ? "S&top" : "S&tart"));
    auto* trouble = Control<QLabel>(kTrouble);
    if (HasSign() && trouble->text().isEmpty())
        trouble->setText(ToQt(!HasCalibration(Setup().color) ? HeldSign::kNoCorrections
                              : !IsOfThisComputer()          ? HeldSign::kNotKeptHere
                                                             : ""));

    const BulbRect module = Module();
    // Module() counts from 0 and the boxes from 1. If last is 0, the range is still 1 to 1.
    for (const auto& [number, place, last] :
         {std::tuple(int{kRow}, module.top, Setup().rows), std::tuple(int{kColumn}, module.left, Setup().columns)}) {
        auto* box = Control<SpinBox>(number);
        box->SetStepRange(1, std::max(last, 1));
        box->setMaximum(std::max(last, 1));
        box->setValue(place + 1);
    }
    PixelCorrection value;
    // The top left lamp stands for the whole module, even where its lamps differ.
    m_corrections.GetAreaTopLeft(module, value);
    const int levels[] = {value.red, value.green, value.blue};
    for (int i = 0; i < 3; ++i) {
        auto* level = m_levels[static_cast<size_t>(i)];
        // Otherwise the first slider set would call SetLevels() while the other two still show the
        // former module, and write that mixture into the corrections.
        const QSignalBlocker quiet(level);
        level->setValue(levels[i]);
        Control<QLabel>(kRedText + i)->setText(ToQt(Format(levels[i] < 0 ? "%d" : "+%d", levels[i])));
    }
}

// --- Keys

void IntensityPage::Run(int command) {
    const auto toggle = [this](bool& isShown) {
        isShown = !isShown;
        ShowModule();
    };
    // MoveModule() cuts this to the first or last module, and it is small enough not to overflow
    // the sum there.
    constexpr int kFar = 1 << 20;
    switch (command) {
        case kModuleLeft:
            return MoveModule(0, -1);
        case kModuleFarLeft:
            return MoveModule(0, -kFar);
        case kModuleRight:
            return MoveModule(0, 1);
        case kModuleFarRight:
            return MoveModule(0, kFar);
        case kModuleUp:
            return MoveModule(-1, 0);
        case kModuleTop:
            return MoveModule(-kFar, 0);
        case kModuleDown:
            return MoveModule(1, 0);
        case kModuleBottom:
            return MoveModule(kFar, 0);
        case kToggleOutline:
            return toggle(m_settings.marks.showsOutline);
        case kToggleCross:
            return toggle(m_settings.marks.showsCross);
        default:
            break;
    }
    // The groups are told apart from the top down, so patterns must be numbered above colors and
    // colors above levels. Levels come in pairs of up and down: kRedUp + 3 gives 3 / 2 = 1, green,
    // and 3 % 2 = 1, a step down.
    if (command >= kFirstPattern)
        Control<QComboBox>(kPattern)->setCurrentIndex(command - kFirstPattern);
    else if (command >= kFirstColor)
        Control<QComboBox>(kColor)->setCurrentIndex(command - kFirstColor);
    else
        m_levels[static_cast<size_t>(command - kRedUp) / 2]->triggerAction(
            (command - kRedUp) % 2 ? QAbstractSlider::SliderSingleStepSub : QAbstractSlider::SliderSingleStepAdd);
}

// The names of the keys are written into the texts, so Advanced() calls this again after the keys
// were changed.
void IntensityPage::ShowTips() {
    const auto show = [this](int control, std::string_view text, std::initializer_list<int> commands = {}) {
        Control<QWidget>(control)->setToolTip(ToQt(WithKeys(text, m_hotKeys, commands)));
    };
    show(kRow,
         "The y-coordinate of the module's top-left pixel.\n\t -to move the module up\n"
         "\t -to move the module to the top edge of the sign\n\t -to move the module down\n"
         "\t -to move the module to the bottom edge of the sign\n",
         {kModuleUp, kModuleTop, kModuleDown, kModuleBottom});
    show(kColumn,
         "The x-coordinate of the module's top-left pixel.\n\t -to move the module left\n"
         "\t -to move the module to the left edge of the sign\n\t -to move the module right\n"
         "\t -to move the module to the right edge of the sign",
         {kModuleLeft, kModuleFarLeft, kModuleRight, kModuleFarRight});
    show(kPattern,
         "Select which module pattern you wish view on the sign.\n\t -Show Single Module\n\t -Show 3x3 Pattern\n"
         "\t -Show Full Sign\n\n\t -to toggle the crosshairs\n\t -to toggle the bounding rectangle ",
         {kFirstPattern, kFirstPattern + 1, kFirstPattern + 2, kToggleCross, kToggleOutline});
    show(kFace, "Select the sign face that is to be calibrated (A, B, C, or D)");
    show(kColor,
         "Select the color that is to be shown on the sign\n\t -Show Red\n\t -Show Green\n\t -Show Blue\n"
         "\t -Show White\n\t -Show Amber\n\t -Show Custom Color",
         {kFirstColor, kFirstColor + 1, kFirstColor + 2, kFirstColor + 3, kFirstColor + 4, kFirstColor + 5});
    for (int i = 0; const char* color : {"red", "green", "blue"}) {
        // Format() gives a temporary that lives until the call ends, long enough for the
        // string_view that takes it.
        show(kRedLevel + i,
             Format("Select the calibration level for %s.\n\t -increment level (+1)\n\t -decrement level (-1)", color),
             {kRedUp + 2 * i, kRedUp + 2 * i + 1});
        ++i;
    }
    show(kModuleSize, "The width and height of the sign modules");
    show(kFile,
         "The calibration file to load.  Leave this item blank if you\nwish to create a new calibration file from "
         "scratch");
}

void IntensityPage::Advanced() {
    enum { kSetFiles = 0x3031, kDeleteFiles };
    // The pages edit these copies, which m_settings and m_hotKeys take over only on acceptance.
    // They are declared before the sheet and so outlive it.
    IntensitySettings settings = m_settings;
    HotKeys keys = m_hotKeys;
    PropertySheet sheet(117, "Advanced Calibration Settings", this,
                        {kOk, kCancel, {kSetFiles, "&Set Files"}, {kDeleteFiles, "&Delete Files"}});
    sheet.SetHelpPage(kSharedDialogs);
    sheet.AddPage("Display", [&] {
        return MakeMarksPage(settings.marks, {2, 4, 6, 8, 10, 12}, {"Module Crosshairs", "Module Rectangle"});
    });
    sheet.AddPage("Keyboard", [&] { return MakeHotKeysPage(keys); });
    const std::string sign = IsOfThisComputer() ? SignName() : "";
    sheet.OnClick(kSetFiles, [&] {
        CDlgActiveFiles files(&sheet, sign, "Set Calibration Files");
        files.exec();
        // Files set here count even if the sheet is cancelled; being in m_changes, they can still
        // be taken back by MayCancel().
        m_changes.Add(files.Changes());
        for (const auto& [of, face] : files.Changes().Faces()) CorrectByFile(of, face);
    });
    sheet.OnClick(kDeleteFiles, [&] { CDlgDeleteFiles(&sheet, m_settings.language, ".", sign).exec(); });
    if (sheet.exec() == QDialog::Accepted) {
        m_settings = settings;
        m_hotKeys.TakeKeys(keys);
        // The new settings are in use by now, even if they cannot be stored.
        if (!Save(m_settings) || !m_hotKeys.Save()) Ask({"The settings cannot be stored.", "", PromptIcon::Warning});
        ShowTips();
    }
    // Needed after a cancel too, as the two buttons may have set or deleted files.
    FillFiles();
}

}  // namespace shell
