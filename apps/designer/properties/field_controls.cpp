/*
 * Makes the controls for the fields of a data frame and fits the contents form to the kind of
 * field. The Make functions build the place, the kind buttons, the contents and the tools as
 * separate layouts for a page to put together. ShowContentsOf then hides or shows rows of the
 * contents form and refills its format and language lists. It looks the lists up through the
 * form's parent widget, so the form must be on a page by then. No values of fields are read or
 * written here.
 */
#include "apps/designer/properties/field_controls.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QToolButton>
#include <span>

#include "apps/designer/number_rules.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/window/controls.h"
#include "platform/window/icons.h"
#include "platform/window/layout.h"

namespace designer::fieldpage {

using namespace platform;

namespace {

// In the order of kKindButtons, since MakeKindButtons pairs the two arrays by index.
constexpr const char* kKindNames[] = {"Disa&ble", "&RTD", "&Time", "Dat&e", "Tem&perature", "&BMP RTD"};

// What there must be for a row of the contents to be seen.
constexpr FieldValue kRows[] = {FieldValue::Input,         FieldValue::Input,         FieldValue::Item,
                                FieldValue::Length,        FieldValue::Justification, FieldValue::Input,
                                FieldValue::ColorFromData, FieldValue::IsFixedSize,   FieldValue::Height,
                                FieldValue::Format,        FieldValue::Language,      FieldValue::TimeZone};

// The limit is cast to int, so it has to fit in one.
SpinBox* CountFrom1(int number, uint32_t most, std::vector<SpinBox::Acceleration> acceleration = {}) {
    SpinBox* box = CountBox(number, 1, static_cast<int>(most));
    box->SetAcceleration(std::move(acceleration));
    return box;
}

// Each item carries its position in the array as data, so reordering the texts changes the number
// behind a choice.
void AddTexts(QComboBox& box, std::span<const char* const> texts) {
    for (int i = 0; i < static_cast<int>(texts.size()); ++i) box.addItem(ToQt(texts[static_cast<size_t>(i)]), i);
}

QComboBox* ChoiceBox(int number, std::span<const char* const> texts = {}) {
    auto* box = Make<QComboBox>(number);
    // The width goes by the minimum of 16 characters, not by the longest item, so long names do
    // not widen the page.
    box->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    box->setMinimumContentsLength(16);
    AddTexts(*box, texts);
    return box;
}

QToolButton* Button(int number, const char* tip, const char* shapes) {
    auto* button = Make<QToolButton>(number);
    button->setIcon(LineIcon(shapes));
    button->setToolTip(ToQt(tip));
    button->setAutoRaise(true);
    return button;
}

// With the two buttons that sort the names.
QLayout* FieldNames() {
    auto* names = ChoiceBox(kName);
    // This has to come before the next line, because lineEdit() is null for a box that takes no
    // typed text.
    TakeTyped(*names);
    names->lineEdit()->setMaxLength(40);
    auto* byName = Button(kSortByName, "Sort the Field Name list in alphabetical order.",
                          "<path d='M1.5 7.5l2.5-6 2.5 6M2.5 5.5h3M2 9.5h4l-4 5h4M11.5 2v12M9 11.5l2.5 2.5 2.5-2.5'/>");
    auto* byItem =
        Button(kSortByItem, "Sort the Field Name list in ascending order according to the\n item number of the field.",
               "<path d='M2.5 3l2-1.5v6M2 10.5c0-2 4-2 4 0 0 1.5-4 2-4 4h4M11.5 2v12M9 11.5l2.5 2.5 2.5-2.5'/>");
    // The group is exclusive by default, so checking one sort order releases the other. As a child
    // of the name list, it is deleted with it.
    auto* sorts = new QButtonGroup(names);
    for (QToolButton* sort : {byName, byItem}) {
        sort->setCheckable(true);
        sorts->addButton(sort);
    }
    byName->setChecked(true);
    return Row({{names, 1}, byName, byItem});
}

QComboBox* TimeZones() {
    // The list runs down from 24.0 hours in half hours. The 98th entry is 1440 - 97 * 30 = -1470
    // minutes, shown as -24.5. The item data stays in minutes.
    constexpr int kZones = 98, kFirst = 24 * 60, kStep = 30;  // minutes
    auto* zones = ChoiceBox(2513);
    for (int minutes = kFirst; minutes > kFirst - kZones * kStep; minutes -= kStep)
        zones->addItem(ToQt(Format("%5.1f", minutes / 60.0)), minutes);
    return zones;
}

// Here the item data is the language's id and not its position, as it is with AddTexts. A language
// whose settings give an id of 0 is left out.
void AddLanguages(QComboBox& list) {
    list.addItem(QStringLiteral("System Default"), kSystemLanguage);
    std::vector<std::string> names;
    CLxRegistry::GetLanguageList(names);
    for (const std::string& name : names) {
        DateLanguageSettings settings;
        CLxRegistry::GetDateLanguageConfig(name, settings);
        if (settings.id) list.addItem(ToQt(name), settings.id);
    }
}

}  // namespace

// The sign's size limits row and column, both counted from 1. The font list starts out empty.
QLayout* MakeFieldPlace(const SLxBulbLayout& sign) {
    const std::vector<SpinBox::Acceleration> quicker = {{0, 1}, {1, 8}, {3, 16}};
    // Made ahead of the form because its label, in the middle of a row, needs the box it belongs
    // to.
    auto* column = CountFrom1(kColumn, sign.columns, quicker);
    return Form(
        {{"&Field", Row({CountFrom1(kField, kMaxDataFields), Make<QLabel>(0, "of"),
                         Make<QLabel>(kFieldCount, std::to_string(kMaxDataFields)), Stretch(),
                         Make<QPushButton>(kInsert, "In&sert"), Make<QPushButton>(kDelete, "&Delete"),
                         Make<QPushButton>(kDuplicate, "D&uplicate")})},
         {"Ro&w", Row({CountFrom1(kRow, sign.rows, quicker), LabelOf("  &Col", column), column, Stretch(),
                       Make<QPushButton>(kTextColor, "Text Color")})},
         {"F&ont", ChoiceBox(kFont)},
         {"O&verlay Mode:", Row({{ChoiceBox(2637, kOverlayModes), 1}, Make<QCheckBox>(kAntiAlias, "Anti-alias")})}});
}

// No button group is needed, as Qt keeps radio buttons with the same parent widget exclusive.
QLayout* MakeKindButtons() {
    auto* row = Row({});
    for (size_t i = 0; i < std::size(kKindButtons); ++i)
        row->addWidget(Make<QRadioButton>(kKindButtons[i], kKindNames[i]));
    return row;
}

// The rows must stay in the order of kRows, which ShowContentsOf matches by index. The Field Name
// and Sample Text rows, for instance, are seen when the kind has an input. A row added here needs
// an entry there at the same place.
QFormLayout* MakeFieldContents() {
    auto* input = ChoiceBox(kInput);
    // Inputs are shown from 1, but the item data counts from 0.
    for (int i = 0; i < kDataInputs; ++i) input->addItem(ToQt(Format("Input %d", i + 1)), i);
    auto* sample = Make<QLineEdit>(kSample);
    sample->setMaxLength(100);
    auto* width = CountFrom1(2913, kMaxColumns);
    // The format and language lists are fields of their rows directly, not wrapped in a Row,
    // because ShowContentsOf finds their labels with labelForField.
    return Form({{"I&nput", input},
                 {"Field N&ame", FieldNames()},
                 {"&Item#", Row({CountFrom1(2505, UINT16_MAX, {{0, 1}, {1, 10}, {3, 50}}), Stretch()})},
                 {"&Length", Row({CountFrom1(2519, UINT16_MAX, {{0, 1}, {1, 5}, {3, 10}}), Stretch()})},
                 {"&Justification", ChoiceBox(2524, kJustifications)},
                 {"Sample Te&xt", sample},
                 {"", Row({Make<QCheckBox>(2616, "Color Fro&m RTD"), Make<QCheckBox>(2617, "Font From RTD"),
                           Make<QCheckBox>(2618, "Effect From RTD")})},
                 {"", Row({Make<QCheckBox>(2916, "&Fixed Size"), Make<QCheckBox>(2917, "&Stretch"), Stretch()})},
                 {"&Height", Row({CountFrom1(2911, kMaxRows), LabelOf("  &Width", width), width, Stretch()})},
                 {"For&mat", ChoiceBox(kFormat)},
                 {"&Language", ChoiceBox(kLanguage)},
                 {"Time &Zone Offset", TimeZones()}});
}

QLayout* MakeFieldTools() {
    constexpr struct {
        int number;
        const char *tip, *shapes;
    } tools[] = {
        {kAlignTop, "Align Top Edges of Fields", "<path d='M1.5 2.5h13M3.5 5.5h3v8h-3zM9.5 5.5h3v4h-3z'/>"},
        {kAlignBottom, "Align Bottom Edges of Fields", "<path d='M1.5 13.5h13M3.5 2.5h3v8h-3zM9.5 6.5h3v4h-3z'/>"},
        {kAlignLeft, "Align Left Edges of Fields", "<path d='M2.5 1.5v13M5.5 3.5h8v3h-8zM5.5 9.5h4v3h-4z'/>"},
        {kAlignRight, "Align Right Edges of Fields", "<path d='M13.5 1.5v13M2.5 3.5h8v3h-8zM6.5 9.5h4v3h-4z'/>"},
        {kSameLength, "Make Fields Same Length", "<path d='M3.5 2.5h9v3h-9zM3.5 10.5h9v3h-9zM3.5 7v2M12.5 7v2'/>"},
        {kCenterHorizontally, "Center the Field(s) Horizontally in the Frame ",
         "<path d='M1.5 2.5v11M14.5 2.5v11M5.5 5.5h5v5h-5zM1.5 8h4M10.5 8h4'/>"},
        {kCenterVertically, "Center the Field(s) Vertically in the Frame",
         "<path d='M2.5 1.5h11M2.5 14.5h11M5.5 5.5h5v5h-5zM8 1.5v4M8 10.5v4'/>"},
        {kSpaceHorizontally, "Evenly Space the Fields Horizontally",
         "<path d='M1.5 3.5h3v9h-3zM6.5 3.5h3v9h-3zM11.5 3.5h3v9h-3z'/>"},
        {kSpaceVertically, "Evenly Space the Fields Vertically",
         "<path d='M3.5 1.5h9v3h-9zM3.5 6.5h9v3h-9zM3.5 11.5h9v3h-9z'/>"},
    };
    auto* row = Row({});
    row->setSpacing(2);
    // The buttons appear from left to right in the order of the table.
    for (const auto& tool : tools) row->addWidget(Button(tool.number, tool.tip, tool.shapes));
    row->addStretch();
    return row;
}

// Rows are hidden, not removed, so their indices stay the same whatever kinds were shown before.
void ShowContentsOf(uint32_t kind, QFormLayout& contents) {
    for (size_t i = 0; i < std::size(kRows); ++i) {
        // Dates and temperatures share one row, which holds either languages or sensors.
        // LanguageOrSensor says which value decides whether it is seen.
        const FieldValue value = kRows[i] == FieldValue::Language ? LanguageOrSensor(kind) : kRows[i];
        contents.setRowVisible(static_cast<int>(i), HasValue(kind, value));
    }
    // Relabels a list and empties it for refilling. The former choice is lost and the first new
    // item becomes current, so the value of the field has to be selected again afterwards.
    const auto begin = [&](int control, const char* label) {
        auto* list = Control<QComboBox>(*contents.parentWidget(), control);
        static_cast<QLabel*>(contents.labelForField(list))->setText(ToQt(label));
        list->clear();
        return list;
    };
    // Any kind other than time or date gets the temperature label here.
    AddTexts(*begin(kFormat, kind == kTime   ? "Time For&mat"
                             : kind == kDate ? "Date For&mat"
                                             : "Temperature For&mat"),
             FormatsOf(kind));
    // For kinds other than date and temperature, the shared list keeps its former items and label.
    if (kind == kDate) AddLanguages(*begin(kLanguage, "&Language"));
    if (kind == kTemperature) AddTexts(*begin(kLanguage, "&Sensor"), kSensors);
}

}  // namespace designer::fieldpage
