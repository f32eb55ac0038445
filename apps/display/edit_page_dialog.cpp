/*
 * Edits the properties of one page at one place of a group and writes them to the page file and
 * the group. The controls are bound to m_settings; m_loaded keeps the values at the start,
 * m_untouched what the controls showed then, and m_stored what the files held. accept checks the
 * number of cells, asks the service for the sign if the page needs one, and hands over to Save
 * when the answer or a failure comes. Save gives up if the files differ from m_stored, and asks
 * before cells are cleared.
 */
#include "apps/display/edit_page_dialog.h"

#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <algorithm>

#include "common/sign_types.h"
#include "libs/asking/ask_service.h"
#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/signs/known_services.h"
#include "libs/datafile/display_group.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/window/spin_box.h"

namespace display {

using platform::Ask;
using platform::Format;
using platform::FromQt;
using platform::Make;
using platform::PromptAnswer;
using platform::PromptButtons;
using platform::PromptIcon;
using platform::SpinBox;
using platform::ToQt;

namespace {

enum Number { kFile = 1001, kType, kRows, kColumns, kService, kSign, kInterface, kPort };
// The values are the indexes of the type list and of kPageTypeNames, so the orders belong
// together.
enum Type { kQuickDisplay, kScripting, kInterfaceType };

// Limits for each counter alone: 50 x 25 would be 1250 cells, so CheckCellCount looks at the
// product.
constexpr int kMostRows = 50, kMostColumns = 25;
constexpr int kInputs = 16;
constexpr int kPatience = 3000;  // milliseconds for the service of the sign

SpinBox* MakeCounter(int number, int most) {
    auto* box = Make<SpinBox>(number);
    box->SetStepRange(1, most);
    return box;
}

// What is stored stays a choice, also when it is gone.
void Offer(QComboBox& box, const std::string& text) {
    if (!text.empty() && box.findText(ToQt(text)) < 0) box.addItem(ToQt(text));
}

std::vector<std::string> Interfaces() {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    const std::string pattern = platform::Join(folder, "Stats Interface\\*");
    const auto find = [pattern] { return platform::Find(pattern, platform::FindWhat::Folders); };
    std::vector<std::string> names;
    for (const auto& found : platform::ReadInTime(pattern, find)) names.push_back(found.name);
    return names;
}

std::vector<std::string> Ports() {
    std::vector<std::string> ports;
    // Input 1 is entry 0 of the list, and the page stores the index of the entry.
    for (int input = 1; input <= kInputs; ++input) {
        InputSettings settings;
        CLxRegistry::GetInputParams(input, settings);
        ports.push_back(Format("RTD %d: %s", input, settings.name.c_str()));
    }
    return ports;
}

}  // namespace

CLxDsplyDlgEditPage::CLxDsplyDlgEditPage(std::string group, int place, const std::string& name, bool isNew,
                                         QWidget* parent)
    : CLxCmnDialog(154, "Properties for " + name, parent),
      m_group(std::move(group)),
      m_place(place),
      m_page(name),
      m_isNew(isNew) {
    const CLxFileDCPage& file = m_page.file;
    m_settings = m_loaded = SettingsOf(file);
    // Read from the files by way of a second DisplayPage, so that Save can tell later whether
    // others have written meanwhile.
    m_stored = ReadStored();
    m_loadedSign.rows = static_cast<int32_t>(file.GetSignRows());
    m_loadedSign.columns = static_cast<int32_t>(file.GetSignCols());
    m_loadedSign.color = file.GetSignColor();
    m_loadedSign.pixelTech = file.GetSignPixel();

    auto* types = MakeChoice(kType, {kPageTypeNames[0], kPageTypeNames[1], kPageTypeNames[2]});
    auto* services = MakeChoice(kService, ConfiguredServices());
    auto* interfaces = MakeChoice(kInterface, Interfaces());
    Offer(*services, m_loaded.service);
    Offer(*interfaces, m_loaded.interface);
    auto* fileName = Make<QLabel>(kFile, name + ".dcp");
    fileName->setMinimumWidth(260);
    auto* form = platform::Form({{"File:", fileName},
                                 {"Page &Type:", types},
                                 {"&Rows:", MakeCounter(kRows, kMostRows)},
                                 {"&Cols:", MakeCounter(kColumns, kMostColumns)},
                                 {"S&ervice:", services},
                                 {"&Sign:", MakeChoice(kSign, {m_loaded.sign})},
                                 {"&Interface Name:", interfaces},
                                 {"Interface &Port:", MakeChoice(kPort, Ports())}});
    SetContents(form);
    RememberPlaceAs("Page Properties");

    Bind(kType, m_settings.type);
    Bind(kRows, m_settings.rows, 1, CLxFileDCPage::kCells);
    Bind(kColumns, m_settings.columns, 1, CLxFileDCPage::kCells);
    Bind(kService, m_settings.service);
    Bind(kSign, m_settings.sign);
    Bind(kInterface, m_settings.interface);
    Bind(kPort, m_settings.port);
    ShowData();
    ShowType();
    // Taken after ShowType, which may choose an interface by itself, so that reject does not take
    // this for a change by the user.
    m_untouched = Shown();
    FillSigns();
    connect(types, &QComboBox::currentIndexChanged, this, [this] { ShowType(); });
    connect(services, &QComboBox::currentIndexChanged, this, [this] { FillSigns(); });
}

CLxDsplyDlgEditPage::Settings CLxDsplyDlgEditPage::SettingsOf(const CLxFileDCPage& file) {
    const std::string service = file.GetServiceName();
    // An empty service counts as Local and a port of -1 as the first entry. The type is the sum of
    // two flags: 0 for quick display, 1 for scripting, 2 when both are set, which means an
    // interface.
    return {service.empty() ? "Local" : service,
            file.GetSignName(),
            file.IsScripting() + file.IsInterface(),
            file.GetGridRows(),
            file.GetGridCols(),
            file.GetInterfaceName(),
            std::max(0, file.GetRequestPort())};
}

CLxDsplyDlgEditPage::Stored CLxDsplyDlgEditPage::ReadStored() const {
    CLxFileDCGroup group(m_group);
    // A place that cannot be read counts as one without a page.
    return {group.ReadPage(m_place) ? group.GetPageName() : "", SettingsOf(DisplayPage(m_page.name).file)};
}

CLxDsplyDlgEditPage::Settings CLxDsplyDlgEditPage::Shown() const {
    const auto text = [this](int number) { return FromQt(Control<QComboBox>(number)->currentText()); };
    return {text(kService),
            text(kSign),
            Control<QComboBox>(kType)->currentIndex(),
            Control<SpinBox>(kRows)->value(),
            Control<SpinBox>(kColumns)->value(),
            text(kInterface),
            Control<QComboBox>(kPort)->currentIndex()};
}

void CLxDsplyDlgEditPage::ShowType() {
    const int type = Control<QComboBox>(kType)->currentIndex();
    auto* form = layout()->findChild<QFormLayout*>();
    // Quick display shows service and sign, an interface page service, interface and port, a
    // scripting page none of these.
    form->setRowVisible(Control<QWidget>(kService), type != kScripting);
    form->setRowVisible(Control<QWidget>(kSign), type == kQuickDisplay);
    form->setRowVisible(Control<QWidget>(kInterface), type == kInterfaceType);
    form->setRowVisible(Control<QWidget>(kPort), type == kInterfaceType);
    auto* interfaces = Control<QComboBox>(kInterface);
    if (type == kInterfaceType && interfaces->currentText().isEmpty()) interfaces->setCurrentIndex(0);
}

void CLxDsplyDlgEditPage::FillSigns() {
    const std::string service = FromQt(Control<QComboBox>(kService)->currentText());
    AskService(
        this, service, [](CLxCmnSS& signs, std::vector<std::string>& names) { return signs.GetSignList(names); },
        [=, this](const std::vector<std::string>& names) {
            // The user may have chosen another service while this one was asked. Its signs must
            // not end up in the list of the other.
            if (service != FromQt(Control<QComboBox>(kService)->currentText())) return;
            auto* box = Control<QComboBox>(kSign);
            // Compared before the list is cleared, since that changes what Shown returns. If
            // nothing was edited, the refilled list becomes the new untouched state.
            const bool isUntouched = Shown() == m_untouched;
            const std::string chosen = FromQt(box->currentText());
            box->clear();
            for (const std::string& name : names)
                if (!name.starts_with(kPreviewPrefix)) box->addItem(ToQt(name));
            if (service == m_loaded.service) Offer(*box, m_loaded.sign);
            // findText gives -1 for a sign that is not in the list; the first one is taken then.
            box->setCurrentIndex(std::max(0, box->findText(ToQt(chosen))));
            if (isUntouched) m_untouched = Shown();
        });
}

bool CLxDsplyDlgEditPage::CheckCellCount() {
    if (m_settings.rows * m_settings.columns <= CLxFileDCPage::kCells) return true;
    constexpr char kQuestion[] =
        "Total number of cells must be less than or equal to 100. (Rows x Cols <= 100).\n\nDo you wish to reset rows "
        "and columns?  (If you select No, changes will not be saved.)";
    if (!SaysYes(kQuestion, "", PromptIcon::Warning)) return false;
    // The loaded size may be too large itself; then 15 x 4 = 60 cells are used. With 20 x 6 = 120
    // entered and 10 x 5 loaded, Yes goes back to 10 x 5, and saving goes on with that.
    const bool fits = m_loaded.rows * m_loaded.columns <= CLxFileDCPage::kCells;
    m_settings.rows = fits ? m_loaded.rows : 15;
    m_settings.columns = fits ? m_loaded.columns : 4;
    return true;
}

// Sequences fit signs of one kind alone.
bool CLxDsplyDlgEditPage::NeedsOtherCells(const SignSetup* sign) const {
    // A new page has no cells to lose. A change of type needs clearing in any case, another sign
    // for quick display just if its size, color or pixelTech differ. Without an answer about that
    // sign (null) the cells count as unfit.
    if (m_isNew) return false;
    if (m_settings.type != m_loaded.type) return true;
    const bool isOther = m_settings.service != m_loaded.service || m_settings.sign != m_loaded.sign;
    if (m_settings.type != kQuickDisplay || m_loaded.sign.empty() || !isOther) return false;
    return !sign || sign->rows != m_loadedSign.rows || sign->columns != m_loadedSign.columns ||
           sign->color != m_loadedSign.color || sign->pixelTech != m_loadedSign.pixelTech;
}

bool CLxDsplyDlgEditPage::MayClearCells() {
    return SaysYes(
        "Changing the page type requires clearing all existing cells.\n\nClear all existing cells for this "
        "page?",
        "", PromptIcon::Question, PromptAnswer::No);
}

// Cells go by the size of the sign. The list of signs may still be on its way: then it is the first one.
void CLxDsplyDlgEditPage::accept() {
    // The service answers later, so a second OK in the meantime must not start another save.
    if (m_isSaving || !SaveData()) return;
    if (!CheckCellCount()) return done(Rejected);
    if (m_settings.type != kQuickDisplay) return Save(nullptr);
    m_isSaving = true;
    const auto save = [this](const SignSetup* sign) {
        // m_isSaving has to be reset first: Save may leave the dialog open, and the next OK would
        // do nothing.
        StopWaiting();
        Save(sign);
    };
    AskService(
        m_setup, m_settings.service,
        [sign = m_settings.sign, loaded = m_loaded, loadedSign = m_loadedSign](CLxCmnSS& signs, std::string& chosen,
                                                                               SignSetup& setup, SignSetup& former) {
            // Without a chosen sign the first of the service is taken. If there is none, false
            // leads to save(nullptr).
            std::vector<std::string> names = {sign};
            if (sign.empty() && (!signs.GetSignList(names = {}) || names.empty())) return false;
            chosen = names[0];
            // The loaded sign may belong to another service, so it is asked for on its own. If
            // that fails, the size stored in the page stands for it.
            if (!CLxCmnSS().GetSignConfig(loaded.service, loaded.sign, former)) former = loadedSign;
            return signs.GetSignConfig(chosen, setup);
        },
        [=, this](const std::string& sign, const SignSetup& setup, const SignSetup& former) {
            m_settings.sign = sign;
            m_loadedSign = former;
            save(&setup);
        },
        [save](const std::string&) { save(nullptr); }, kPatience);
}

void CLxDsplyDlgEditPage::StopWaiting() {
    m_setup.Change();
    m_isSaving = false;
}

void CLxDsplyDlgEditPage::Save(const SignSetup* sign) {
    // Comes before any write, so that changes by others are not overwritten.
    if (ReadStored() != m_stored) {
        Ask({kPageOfOthers});
        return done(Rejected);
    }
    const bool clears = NeedsOtherCells(sign);
    if (clears && !MayClearCells()) {
        // No keeps the dialog open with the former type, service and sign; rows and columns are
        // not put back.
        m_settings.type = m_loaded.type;
        m_settings.service = m_loaded.service;
        m_settings.sign = m_loaded.sign;
        return ShowData();
    }
    const int type = m_settings.type;
    CLxFileDCPage& file = m_page.file;
    // What does not belong to the type is stored empty, the port as -1.
    file.SetServiceName(type == kScripting ? "" : m_settings.service);
    file.SetSignName(type == kQuickDisplay ? m_settings.sign : "");
    file.SetGridRows(m_settings.rows);
    file.SetGridCols(m_settings.columns);
    file.SetPageType(kPageTypeNames[static_cast<size_t>(type)]);
    file.SetInterfaceName(type == kInterfaceType ? m_settings.interface : "");
    file.SetRequestPort(type == kInterfaceType ? m_settings.port : -1);
    // Null keeps the sign size that the page already has.
    if (sign) {
        file.SetSignRows(static_cast<uint32_t>(sign->rows));
        file.SetSignCols(static_cast<uint32_t>(sign->columns));
        file.SetSignColor(sign->color);
        file.SetSignPixel(sign->pixelTech);
    }
    CLxFileDCGroup group(m_group);
    group.SetPageName(m_page.name);
    // Cells are cleared last, so they stay if the page or the group cannot be written.
    m_isSaved = file.WritePageData() && group.WritePage(m_place) && (!clears || file.ClearCells());
    if (m_isSaved) return done(Accepted);
    Ask({"The page could not be saved."});
    // Otherwise the next OK would take this half-written state for a change by others.
    m_stored = ReadStored();  // some of it may have been
}

void CLxDsplyDlgEditPage::reject() {
    // Resets m_isSaving too; if a save were still marked as running, the accept below would return
    // at once.
    StopWaiting();
    if (Shown() != m_untouched) {
        const PromptAnswer answer = Ask({"Do you wish to save changes to " + m_page.name + "?", "",
                                         PromptIcon::Question, PromptButtons::YesNoCancel, PromptAnswer::Yes});
        if (answer == PromptAnswer::Yes) return accept();
        if (answer == PromptAnswer::Cancel) return;
    }
    done(Rejected);
}

}  // namespace display
