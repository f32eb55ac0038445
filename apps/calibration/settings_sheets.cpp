/*
 * Shows the two sheets in which the person changes the settings, Configure and Customize. Both
 * work on copies: the pages are bound to the copy, and only an accepted sheet is copied back to
 * the caller and then stored, so Cancel leaves everything as it was. Most controls are bound
 * straight to a field; where the stored form differs from what is on show, as with the area mode
 * and the message types, the page holds its own values and turns them back in Accept.
 */
#include "apps/calibration/settings_sheets.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

#include "libs/commondlg/calibration/customize_pages.h"
#include "libs/commondlg/cmn_dialog.h"
#include "platform/base/prompt.h"
#include "platform/window/path_edit.h"
#include "platform/window/prompts.h"
#include "platform/window/property_sheet.h"
#include "platform/window/spin_box.h"

namespace calibration {

using platform::Column;
using platform::Form;
using platform::Make;
using platform::Page;
using platform::SpinBox;

namespace {

enum Control {
    kFreeArea = 1001,
    kModuleBased,
    kModuleSize,
    kSingle,
    kGroupOf,
    kRows,
    kColumns,
    kOffset = 1021,
    kAverage,
    kEnabled = 1041,
    kShowDate,
    kShowTime,
    kToFile,
    kLogFile,
    kBrowseLog,
    // The four kinds of message must stay consecutive and in the order of the bits that BitOf
    // gives: files 1, imports 2, areas 4, signs 8. OutputPage counts up from the first one.
    kLogFiles,
    kLogImports,
    kLogAreas,
    kLogSigns,
};

struct ModuleSize {
    uint32_t height, width;
    bool operator==(const ModuleSize&) const = default;
};
// The box is filled from this list and bound to it by row, so a new size needs to be added only
// here.
const std::vector<ModuleSize> kModuleSizes = {{1, 1}, {4, 4}, {8, 8}, {8, 16}, {16, 16}, {16, 32}, {32, 32}};

SpinBox* MakeSpin(int number, int highest) {
    auto* box = Make<SpinBox>(number);
    box->SetStepRange(1, highest);
    return box;
}

QLabel* MakeExplanation(std::string_view text) {
    auto* label = new QLabel(platform::ToQt(text));
    label->setWordWrap(true);
    constexpr int kWidth = 380;
    // The height of a wrapped label depends on its width, so the room it needs is worked out for a
    // fixed width; otherwise the last lines could be cut off.
    label->setMinimumSize(kWidth, label->heightForWidth(kWidth));
    return label;
}

// The three area modes appear as two choices of two: free or by module, and within the latter a
// single module or a group. Rows and columns of the group are bound straight to the settings,
// while the mode and the module size pass through members until Accept.
class AreaPage : public Page {
public:
    explicit AreaPage(CLxCalAreaSettings& area) : Page(131), m_area(area) {
        auto* sizes = Make<QComboBox>(kModuleSize);
        for (const auto& [height, width] : kModuleSizes)
            sizes->addItem(platform::ToQt(std::to_string(height) + "x" + std::to_string(width)));
        auto* grouping = new QWidget;  // its buttons exclude each other alone
        grouping->setLayout(
            Column({Make<QRadioButton>(kSingle, "&Single Module"),
                    platform::Row({Make<QRadioButton>(kGroupOf, "&Group of"), MakeSpin(kRows, 1000),
                                   new QLabel(platform::ToQt("X")), MakeSpin(kColumns, 1000), platform::Stretch()})}));
        grouping->layout()->setContentsMargins(20, 0, 0, 0);
        SetContents(Column({Make<QRadioButton>(kFreeArea, "&Free Area  ( unbound by module )"),
                            Make<QRadioButton>(kModuleBased, "&Module Based  ( restricted to module boundaries )"),
                            grouping, Form({{"Module &Size:", sizes}}), platform::Stretch()}));
        // The bound number is the position of the chosen button, so the order of the buttons
        // matters: 0 is the free area and 1 is by module.
        BindChoice({kFreeArea, kModuleBased}, m_isModuleBased);
        BindChoice({kSingle, kGroupOf}, m_isGroup);
        Bind(kRows, area.groupRows, 1, 1000);
        Bind(kColumns, area.groupColumns, 1, 1000);
        BindRows(kModuleSize, m_size, kModuleSizes);
        EnableWith(kModuleBased, {kSingle, kGroupOf, kModuleSize});
        EnableWith(kGroupOf, {kRows, kColumns});
    }

    void Accept() override {
        // The free area wins over the inner choice. With "Group of" still marked under a free area
        // the mode becomes kFree, and the next time the page starts with the single module.
        m_area.mode = !m_isModuleBased ? kFree : m_isGroup ? kModuleGroup : kSingleModule;
        m_area.moduleHeight = m_size.height;
        m_area.moduleWidth = m_size.width;
    }

private:
    // Has to stay above the members below, whose initial values are read through it; members are
    // set up in the order of their declaration.
    CLxCalAreaSettings& m_area;
    int m_isModuleBased = m_area.mode != kFree;
    int m_isGroup = m_area.mode == kModuleGroup;
    ModuleSize m_size{m_area.moduleHeight, m_area.moduleWidth};
};

// Both boxes stand for plain fields, so binding is enough and the page needs no Accept of its own.
// The settings must outlive the page, as it refers to them.
Page* MakeAdjustPage(CLxCalColorAdjSettings& adjust) {
    auto* page = new Page(132);
    page->SetContents(Column(
        {Make<QCheckBox>(kOffset, "&Use offset when adjusting color data."),
         MakeExplanation("Select this option if you want the color adjustments to be offset with existing color data.  "
                         "Otherwise, all pixels in the area will be set with the same data"),
         Make<QCheckBox>(kAverage, "&Show the average color values for current area."),
         MakeExplanation("Select this option if you want the color value to represent the average for the current "
                         "area.  Otherwise, the color value loaded into the color sliders will only represent only the "
                         "top-left pixel in the area."),
         platform::Stretch()}));
    page->Bind(kOffset, adjust.isOffset);
    page->Bind(kAverage, adjust.isAverage);
    return page;
}

// Shows the mask of message types as four check boxes. The other controls are bound straight to
// the settings.
class OutputPage : public Page {
public:
    explicit OutputPage(CLxCalOutputSettings& output) : Page(133), m_output(output) {
        auto* types =
            platform::Group("Message Types to View",
                            platform::Row({Make<QCheckBox>(kLogFiles, "F&ile"), Make<QCheckBox>(kLogImports, "I&mport"),
                                           Make<QCheckBox>(kLogAreas, "&Area"), Make<QCheckBox>(kLogSigns, "&Sign"),
                                           platform::Stretch()}));
        SetContents(Column({Make<QCheckBox>(kEnabled, "&Enabled"), Make<QCheckBox>(kShowDate, "Show &Date"),
                            Make<QCheckBox>(kShowTime, "Show &Time"), Make<QCheckBox>(kToFile, "&Log To File"),
                            Form({{"&File:", platform::Row({{Make<platform::PathEdit>(kLogFile), 1},
                                                            Make<QPushButton>(kBrowseLog, "...")})}}),
                            types, platform::Stretch()}));
        Bind(kEnabled, output.isEnabled);
        Bind(kShowDate, output.showsDate);
        Bind(kShowTime, output.showsTime);
        Bind(kToFile, output.logsToFile);
        Bind(kLogFile, output.logPath, 259);
        // Box and bit go together by position: kLogAreas is kLogFiles + 2 and stands for bit 2,
        // the value 4.
        for (size_t i = 0; i < m_types.size(); ++i) Bind(kLogFiles + static_cast<int>(i), m_types[i]);
        EnableWith(kEnabled, {kShowDate, kShowTime, kToFile});
        EnableWith(kToFile, {kLogFile, kBrowseLog});
        OnClick(kBrowseLog, [this] {
            const auto path = platform::AskForFile({.kind = platform::FileQuestion::Save, .extension = "log"}, this);
            // After Cancel in the file question the path that was typed before stays.
            if (path) Control<QLineEdit>(kLogFile)->setText(platform::ToQt(*path));
        });
    }

    void Accept() override {
        // The mask is built anew from the boxes: files and areas alone give 1 | 4 = 5. Starting
        // from 0 is what lets a cleared box take its bit away.
        m_output.types = 0;
        for (size_t i = 0; i < m_types.size(); ++i) m_output.types |= uint32_t{m_types[i]} << i;
    }

private:
    // The shift binds tighter than the &: a mask of 5 gives true for bits 0 and 2 and false for 1
    // and 3.
    bool HasType(int bit) const { return m_output.types >> bit & 1; }

    // Declared before m_types because HasType reads it while m_types is being set up.
    CLxCalOutputSettings& m_output;
    std::array<bool, 4> m_types{HasType(0), HasType(1), HasType(2), HasType(3)};  // by their bits
};

// Settings that cannot be stored hold until the program ends.
void TellUnless(bool areStored) {
    if (!areStored) platform::Ask({"The settings cannot be stored.", "", platform::PromptIcon::Warning});
}

}  // namespace

bool Configure(Configuration& settings, QWidget* parent) {
    // Stands before the sheet so that it outlives it, since the pages hold references into this
    // copy.
    Configuration edited = settings;
    platform::PropertySheet sheet(136, "Configure", parent);
    sheet.AddPage("Area", [&] { return new AreaPage(edited.area); });
    sheet.AddPage("Color Adjustment", [&] { return MakeAdjustPage(edited.adjust); });
    sheet.AddPage("Output", [&] { return new OutputPage(edited.output); });
    if (sheet.exec() != QDialog::Accepted) return false;
    settings = edited;
    // The caller has the new settings by now, so a failure to store them brings only a warning,
    // and the result is still true.
    TellUnless(Save(settings.area) && Save(settings.output) && Save(settings.adjust));
    return true;
}

bool Customize(CLxCalDisplaySettings& display, HotKeys& keys, QWidget* parent) {
    CLxCalDisplaySettings edited = display;
    // The keys are edited in a copy as well, and the caller's own take them over only once the
    // sheet is accepted.
    HotKeys editedKeys = keys;
    platform::PropertySheet sheet(137, "Customize", parent);
    sheet.SetHelpPage(kSharedDialogs);
    sheet.AddPage("Display", [&] { return MakeMarksPage(edited, {1, 2, 4, 6, 8, 10}); });
    sheet.AddPage("Keyboard", [&] { return MakeHotKeysPage(editedKeys); });
    if (sheet.exec() != QDialog::Accepted) return false;
    display = edited;
    keys.TakeKeys(editedKeys);
    // Both are saved from the caller's objects, so this has to follow the two lines that update
    // them.
    TellUnless(Save(display) && keys.Save());
    return true;
}

}  // namespace calibration
