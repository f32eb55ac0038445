#include "apps/designer/properties/data_field_page.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QSignalBlocker>
#include <QToolButton>
#include <algorithm>

#include "apps/designer/fields/field_list.h"
#include "apps/designer/palette_cell.h"
#include "apps/designer/pattern_dialog.h"
#include "apps/designer/properties/data_frame_page.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/icons.h"
#include "platform/window/spin_box.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kField = 2477, kFieldCount = 2476, kRow = 2471, kColumn = 2472, kTextColor = 2480;
constexpr int kFormat = 2494, kLanguage = 2491, kZone = 2513, kGroup = 2498;
constexpr int kName = 2641, kSample = 2640, kSortByName = 2854, kSortByItem = 2855;
constexpr int kInsert = 2820, kDelete = 2819, kDuplicate = 2487;
constexpr int kFont = 2473, kInput = 2528;

// The kinds in the order of their numbers.
constexpr struct {
    int button;
    const char *text, *caption;
} kKinds[] = {{2530, "Disa&ble", "Field Disabled"},
              {2531, "&RTD", "RTD Field"},
              {2532, "&Time", "Time Field"},
              {2533, "Dat&e", "Date Field"},
              {2534, "Tem&perature", "Temperature Field"},
              {2536, "&BMP RTD", "RTD Field"}};

constexpr std::pair<int, FieldValue> kNumbers[] = {
    {2505, FieldValue::Item}, {2519, FieldValue::Length}, {2911, FieldValue::Height}, {2913, FieldValue::Width}};
constexpr std::pair<int, FieldValue> kLists[] = {{kFont, FieldValue::Font},     {2637, FieldValue::Overlay},
                                                 {kInput, FieldValue::Input},   {2524, FieldValue::Justification},
                                                 {kFormat, FieldValue::Format}, {kLanguage, FieldValue::Language},
                                                 {kZone, FieldValue::TimeZone}};
constexpr struct {
    int control;
    FieldValue value;
    const char* text;
} kChecks[] = {
    {2981, FieldValue::AntiAlias, "Anti-alias"},       {2916, FieldValue::IsFixedSize, "&Fixed Size"},
    {2917, FieldValue::IsStretched, "&Stretch"},       {2616, FieldValue::ColorFromData, "Color Fro&m RTD"},
    {2617, FieldValue::FontFromData, "Font From RTD"}, {2618, FieldValue::EffectFromData, "Effect From RTD"}};

// The rows of the group below the kinds, by what must be there for them to be seen.
constexpr FieldValue kRows[] = {FieldValue::Input,         FieldValue::Input,         FieldValue::Item,
                                FieldValue::Length,        FieldValue::Justification, FieldValue::Input,
                                FieldValue::ColorFromData, FieldValue::IsFixedSize,   FieldValue::Height,
                                FieldValue::Format,        FieldValue::Language,      FieldValue::TimeZone};

constexpr struct {
    int button;
    const char *tip, *shapes;
    bool needsSeveral = true;
} kTools[] = {
    {2800, "Align Top Edges of Fields", "<path d='M1.5 2.5h13M3.5 5.5h3v8h-3zM9.5 5.5h3v4h-3z'/>"},
    {2801, "Align Bottom Edges of Fields", "<path d='M1.5 13.5h13M3.5 2.5h3v8h-3zM9.5 6.5h3v4h-3z'/>"},
    {2802, "Align Left Edges of Fields", "<path d='M2.5 1.5v13M5.5 3.5h8v3h-8zM5.5 9.5h4v3h-4z'/>"},
    {2803, "Align Right Edges of Fields", "<path d='M13.5 1.5v13M2.5 3.5h8v3h-8zM6.5 9.5h4v3h-4z'/>"},
    {2804, "Make Fields Same Length", "<path d='M3.5 2.5h9v3h-9zM3.5 10.5h9v3h-9zM3.5 7v2M12.5 7v2'/>"},
    {2805, "Center the Field(s) Horizontally in the Frame ",
     "<path d='M1.5 2.5v11M14.5 2.5v11M5.5 5.5h5v5h-5zM1.5 8h4M10.5 8h4'/>", false},
    {2806, "Center the Field(s) Vertically in the Frame",
     "<path d='M2.5 1.5h11M2.5 14.5h11M5.5 5.5h5v5h-5zM8 1.5v4M8 10.5v4'/>", false},
    {2807, "Evenly Space the Fields Horizontally", "<path d='M1.5 3.5h3v9h-3zM6.5 3.5h3v9h-3zM11.5 3.5h3v9h-3z'/>"},
    {2808, "Evenly Space the Fields Vertically", "<path d='M3.5 1.5h9v3h-9zM3.5 6.5h9v3h-9zM3.5 11.5h9v3h-9z'/>"},
};

// They share a list.
FieldValue LanguageOrSensor(uint32_t kind) {
    return kind == kTemperature ? FieldValue::Sensor : FieldValue::Language;
}

SpinBox* NumberBox(int number, int most, std::vector<SpinBox::Acceleration> acceleration) {
    auto* box = Make<SpinBox>(number);
    box->setRange(1, most);
    box->SetStepRange(1, most);
    box->SetAcceleration(std::move(acceleration));
    return box;
}

// A list whose rows stand for numbers.
QComboBox* ChoiceBox(int number) {
    auto* box = Make<QComboBox>(number);
    box->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    box->setMinimumContentsLength(16);
    return box;
}

void ShowText(QLineEdit& line, std::string_view text) {
    if (line.text() != ToQt(text)) line.setText(ToQt(text));
}

// In a row with others.
QLabel* LabelFor(QWidget* field, std::string_view text) {
    auto* label = Make<QLabel>(0, text);
    label->setBuddy(field);
    return label;
}

void AddTexts(QComboBox& box, std::span<const char* const> texts) {
    for (int i = 0; i < static_cast<int>(texts.size()); ++i) box.addItem(ToQt(texts[static_cast<size_t>(i)]), i);
}

QToolButton* Button(int number, const char* tip, const char* shapes) {
    auto* button = Make<QToolButton>(number);
    button->setIcon(LineIcon(shapes));
    button->setToolTip(ToQt(tip));
    button->setAutoRaise(true);
    return button;
}

bool MayLose(int firstField, const char* question) {
    return Ask({Format(question, firstField), "Data Field", PromptIcon::Warning, PromptButtons::YesNo,
                PromptAnswer::No}) == PromptAnswer::Yes;
}

}  // namespace

CLxPPDataFldParams::CLxPPDataFldParams(CLxeditView& view, CLxDataFrame& frame)
    : FramePage(1221, view, frame),
      m_frame(frame),
      m_fields(*view.Part<FieldsPart>()),
      m_keys(*this, [this](const QKeyEvent& key) { return TakeKey(key); }) {
    auto* contents = Make<QGroupBox>(kGroup);
    contents->setLayout(MakeContents());
    SetContents(Column({MakePlace(), MakeKinds(), {contents, 1}, MakeTools()}));
    ConnectTools();

    for (const auto& [control, value] : kLists) {
        auto* list = Control<QComboBox>(control);
        connect(list, &QComboBox::activated, this, [=, this, value = value] {
            Set(control == kLanguage ? LanguageOrSensor(Record(Current()).kind) : value, list->currentData().toInt());
        });
    }
    for (const auto& [control, value] : kNumbers) {
        connect(Control<SpinBox>(control), &SpinBox::valueChanged, this,
                [this, value = value](int to) { Set(value, to); });
    }
    for (const auto& check : kChecks) {
        connect(Control<QCheckBox>(check.control), &QCheckBox::clicked, this,
                [this, value = check.value](bool isOn) { Set(value, isOn); });
    }
}

// --- Layout

QLayout* CLxPPDataFldParams::MakePlace() {
    const SLxBulbLayout& sign = Sequence().Layout();
    const auto place = [](int number, uint32_t most) {
        return NumberBox(number, static_cast<int>(most), {{0, 1}, {1, 8}, {3, 16}});
    };
    auto* row = place(kRow, sign.rows);
    auto* column = place(kColumn, sign.columns);
    for (SpinBox* box : {row, column}) {
        connect(box, &SpinBox::valueChanged, this, [=, this] {
            m_fields.Tools().MoveTo(row->value(), column->value());
            FieldsChanged();
        });
    }
    auto* field = NumberBox(kField, kMaxDataFields, {});
    connect(field, &SpinBox::valueChanged, this, [this](int number) { SelectField(number - 1); });
    auto* overlay = ChoiceBox(2637);
    AddTexts(*overlay, kOverlayModes);
    auto* color = Make<QPushButton>(kTextColor, "Text Color");
    connect(color, &QPushButton::clicked, this, [this] { ChooseColor(); });
    return Form(
        {{"&Field", Row({field, Make<QLabel>(0, "of"), Make<QLabel>(kFieldCount, std::to_string(kMaxDataFields)),
                         Stretch(), Make<QPushButton>(kInsert, "In&sert"), Make<QPushButton>(kDelete, "&Delete"),
                         Make<QPushButton>(kDuplicate, "D&uplicate")})},
         {"Ro&w", Row({row, LabelFor(column, "  &Col"), column, Stretch(), color})},
         {"F&ont", ChoiceBox(kFont)},
         {"O&verlay Mode:", Row({{overlay, 1}, Make<QCheckBox>(kChecks[0].control, kChecks[0].text)})}});
}

QLayout* CLxPPDataFldParams::MakeKinds() {
    auto* kinds = new QButtonGroup(this);
    auto* row = Row({});
    for (int i = 0; i < static_cast<int>(std::size(kKinds)); ++i) {
        auto* button = Make<QRadioButton>(kKinds[i].button, kKinds[i].text);
        kinds->addButton(button, i);
        row->addWidget(button);
    }
    connect(kinds, &QButtonGroup::idClicked, this, [this](int kind) { ChooseKind(static_cast<uint32_t>(kind)); });
    return row;
}

QLayout* CLxPPDataFldParams::MakeContents() {
    const auto check = [](size_t i) { return Make<QCheckBox>(kChecks[i].control, kChecks[i].text); };
    auto* input = ChoiceBox(kInput);
    for (int i = 0; i < kDataInputs; ++i) input->addItem(ToQt(Format("Input %d", i + 1)), i);
    auto* justification = ChoiceBox(2524);
    AddTexts(*justification, kJustifications);
    auto* zone = ChoiceBox(kZone);
    constexpr int kZones = 98, kFirstZone = 24 * 60, kZoneStep = 30;  // minutes
    for (int i = 0; i < kZones; ++i) {
        const int minutes = kFirstZone - i * kZoneStep;
        zone->addItem(ToQt(Format("%5.1f", minutes / 60.0)), minutes);
    }
    const auto characters = [](int number, SpinBox::Acceleration second, SpinBox::Acceleration third) {
        return NumberBox(number, UINT16_MAX, {{0, 1}, second, third});
    };

    auto* name = ChoiceBox(kName);
    name->setEditable(true);
    name->setInsertPolicy(QComboBox::NoInsert);
    name->lineEdit()->setMaxLength(40);
    connect(name, &QComboBox::activated, this, [this] { SetFieldName(); });
    connect(name->lineEdit(), &QLineEdit::editingFinished, this, [this, name] {
        if (FromQt(name->currentText()) != m_frame.GetPtrToFieldDescription(Current())) SetFieldName();
    });
    auto* sorts = new QButtonGroup(this);
    auto* byName = Button(kSortByName, "Sort the Field Name list in alphabetical order.",
                          "<path d='M1.5 7.5l2.5-6 2.5 6M2.5 5.5h3M2 9.5h4l-4 5h4M11.5 2v12M9 11.5l2.5 2.5 2.5-2.5'/>");
    auto* byItem =
        Button(kSortByItem, "Sort the Field Name list in ascending order according to the\n item number of the field.",
               "<path d='M2.5 3l2-1.5v6M2 10.5c0-2 4-2 4 0 0 1.5-4 2-4 4h4M11.5 2v12M9 11.5l2.5 2.5 "
               "2.5-2.5'/>");
    for (QToolButton* sort : {byName, byItem}) {
        sort->setCheckable(true);
        sorts->addButton(sort);
        connect(sort, &QToolButton::clicked, this, [this] { ShowFieldNames(m_input); });
    }
    byName->setChecked(true);
    auto* sample = Make<QLineEdit>(kSample);
    sample->setMaxLength(100);
    connect(sample, &QLineEdit::editingFinished, this, [this, sample] {
        if (FromQt(sample->text()) != m_frame.GetPtrToFieldSampleText(Current())) SetSampleText();
    });

    auto* height = NumberBox(2911, kMaxRows, {});
    auto* width = NumberBox(2913, kMaxColumns, {});
    m_contents = Form({{"I&nput", input},
                       {"Field N&ame", Row({{name, 1}, byName, byItem})},
                       {"&Item#", Row({characters(2505, {1, 10}, {3, 50}), Stretch()})},
                       {"&Length", Row({characters(2519, {1, 5}, {3, 10}), Stretch()})},
                       {"&Justification", justification},
                       {"Sample Te&xt", sample},
                       {"", Row({check(3), check(4), check(5)})},
                       {"", Row({check(1), check(2), Stretch()})},
                       {"&Height", Row({height, LabelFor(width, "  &Width"), width, Stretch()})},
                       {"For&mat", ChoiceBox(kFormat)},
                       {"&Language", ChoiceBox(kLanguage)},
                       {"Time &Zone Offset", zone}});
    return m_contents;
}

QLayout* CLxPPDataFldParams::MakeTools() {
    auto* row = Row({});
    row->setSpacing(2);
    for (const auto& tool : kTools) row->addWidget(Button(tool.button, tool.tip, tool.shapes));
    row->addStretch();
    return row;
}

void CLxPPDataFldParams::ConnectTools() {
    const std::function<void()> tools[] = {
        [this] { m_fields.Tools().Align(Edge::Top); },
        [this] { m_fields.Tools().Align(Edge::Bottom); },
        [this] { m_fields.Tools().Align(Edge::Left); },
        [this] { m_fields.Tools().Align(Edge::Right); },
        [this] { Set(FieldValue::Length, Record(Current()).source.length); },
        [this] { m_fields.Tools().Center(Axis::Horizontal); },
        [this] { m_fields.Tools().Center(Axis::Vertical); },
        [this] { m_fields.Tools().SpaceOut(Axis::Horizontal); },
        [this] { m_fields.Tools().SpaceOut(Axis::Vertical); },
    };
    for (size_t i = 0; i < std::size(kTools); ++i) {
        OnClick(kTools[i].button, [this, use = tools[i]] {
            use();
            FieldsChanged();
        });
    }
    OnClick(kInsert, [this] { Insert(); });
    OnClick(kDelete, [this] { Delete(); });
    OnClick(kDuplicate, [this] { Duplicate(); });
}

// --- Coming and going

void CLxPPDataFldParams::Enter() {
    m_templates.clear();
    m_input = -1;
    Sequence().SetModified();
    ShowFonts();
    m_editing.reset();
    m_editing = m_fields.Edit([this] { ShowField(); });
    ShowField();
}

bool CLxPPDataFldParams::Leave() {
    SelectField(Current());
    m_editing.reset();
    return true;
}

void CLxPPDataFldParams::SelectField(int field) {
    m_formerKinds.clear();
    m_fields.SelectOnly(field);
    ShowField();
}

bool CLxPPDataFldParams::TakeKey(const QKeyEvent& key) {
    const int step = key.key() == Qt::Key_F11 ? -1 : key.key() == Qt::Key_F12 ? 1 : 0;
    if (step == 0 && key.key() != Qt::Key_Escape) return false;
    const int field = std::clamp(Current() + step, 0, kMaxDataFields - 1);
    if (step) FocusAndSelect(*Control<SpinBox>(kField));
    SelectField(field);
    return true;
}

// --- What the controls show

void CLxPPDataFldParams::ShowField() {
    const tag_LX_DATA_FLD field = Record(Current());
    const auto show = [this](int control, int value) {
        auto* box = Control<SpinBox>(control);
        const QSignalBlocker quiet(box);
        box->setValue(value);
    };
    const std::vector<int> selected = m_fields.Selection().GetSelectedFields();
    const auto differs = [&](auto valueOf) {
        return std::ranges::any_of(selected, [&](int each) { return valueOf(each) != valueOf(Current()); });
    };
    show(kField, Current() + 1);
    show(kRow, field.row);
    show(kColumn, field.column);
    ShowMixed(kRow, differs([this](int each) { return uint16_t{Record(each).row}; }));
    ShowMixed(kColumn, differs([this](int each) { return uint16_t{Record(each).column}; }));
    const bool hasKinds = differs([this](int each) { return uint32_t{Record(each).kind}; });
    for (uint32_t i = 0; i < std::size(kKinds); ++i) {
        Control<QRadioButton>(kKinds[i].button)->setChecked(i == field.kind);
        ShowMixed(kKinds[i].button, hasKinds);
    }
    if (m_kind != field.kind) ShowKind(field.kind);

    for (const auto& [control, value] : kNumbers) {
        show(control, GetValue(field, value));
        ShowMixed(control, Differs(value));
    }
    for (const auto& [control, listed] : kLists) {
        const FieldValue value = control == kLanguage ? LanguageOrSensor(field.kind) : listed;
        auto* list = Control<QComboBox>(control);
        const int now = GetValue(field, value);
        if (value == FieldValue::Language && list->findData(now) < 0) list->addItem(QStringLiteral("Unknown"), now);
        list->setCurrentIndex(list->findData(now));
        ShowMixed(control, Differs(value));
    }
    for (const auto& check : kChecks) {
        const Qt::CheckState state = GetValue(field, check.value) ? Qt::Checked : Qt::Unchecked;
        Control<QCheckBox>(check.control)->setTristate(false);
        Control<QCheckBox>(check.control)->setCheckState(Differs(check.value) ? Qt::PartiallyChecked : state);
    }
    if (HasValue(field.kind, FieldValue::Input)) {
        if (m_input != field.input) ShowFieldNames(field.input);
        ShowText(*Control<QComboBox>(kName)->lineEdit(), m_frame.GetPtrToFieldDescription(Current()));
        ShowText(*Control<QLineEdit>(kSample), m_frame.GetPtrToFieldSampleText(Current()));
        ShowMixed(kName, differs([this](int each) { return m_frame.GetPtrToFieldDescription(each); }));
        ShowMixed(kSample, differs([this](int each) { return m_frame.GetPtrToFieldSampleText(each); }));
    }
    const Color color = field.textColor;
    const BulbPattern shown(Sequence().Layout().color, {color.blue, color.green, color.red, color.reserved});
    Control<QPushButton>(kTextColor)->setIcon(QPixmap::fromImage(PictureOf(shown)));
    ShowMixed(kTextColor, differs([this](int each) { return Load32(Record(each).textColor.bytes); }));

    const bool hasSeveral = m_fields.Selection().GetSelectedFieldCount() > 1;
    Control<QWidget>(kInsert)->setEnabled(!hasSeveral);
    for (const auto& tool : kTools) Control<QWidget>(tool.button)->setEnabled(hasSeveral || !tool.needsSeveral);
}

// What there is to choose for fields of that kind.
void CLxPPDataFldParams::ShowKind(uint32_t kind) {
    m_kind = kind;
    Control<QGroupBox>(kGroup)->setTitle(ToQt(kKinds[kind < std::size(kKinds) ? kind : 0].caption));
    for (size_t i = 0; i < std::size(kRows); ++i) {
        const FieldValue value = kRows[i] == FieldValue::Language ? LanguageOrSensor(kind) : kRows[i];
        m_contents->setRowVisible(static_cast<int>(i), HasValue(kind, value));
    }
    Control<QWidget>(kChecks[0].control)
        ->setVisible(IsPacked(Sequence().Layout().color) && HasValue(kind, FieldValue::AntiAlias));

    auto* formats = Control<QComboBox>(kFormat);
    auto* languages = Control<QComboBox>(kLanguage);
    const auto setLabel = [this](QWidget* field, const char* text) {
        static_cast<QLabel*>(m_contents->labelForField(field))->setText(ToQt(text));
    };
    formats->clear();
    AddTexts(*formats, FormatsOf(kind));
    setLabel(formats, kind == kTime ? "Time For&mat" : kind == kDate ? "Date For&mat" : "Temperature For&mat");
    languages->clear();
    setLabel(languages, kind == kTemperature ? "&Sensor" : "&Language");
    if (kind == kTemperature) {
        for (int i = 0; i < 4; ++i) languages->addItem(ToQt(Format("Sensor %d", i + 1)), i);
    } else if (kind == kDate) {
        languages->addItem(QStringLiteral("System Default"), 2048);
        std::vector<std::string> names;
        CLxRegistry::GetLanguageList(names);
        for (const std::string& name : names) {
            DateLanguageSettings settings;
            CLxRegistry::GetDateLanguageConfig(name, settings);
            if (settings.id) languages->addItem(ToQt(name), settings.id);
        }
    }
}

void CLxPPDataFldParams::ShowFonts() {
    auto* fonts = Control<QComboBox>(kFont);
    fonts->clear();
    for (int i = 0; i < static_cast<int>(kDataFonts); ++i)
        fonts->addItem(ToQt(FontLine(i, m_frame.DataHdr()->fonts[i])), i);
}

// Those that the input's template knows.
void CLxPPDataFldParams::ShowFieldNames(int input) {
    m_input = input;
    auto* names = Control<QComboBox>(kName);
    const QString name = names->currentText();
    const CLxFileInputTemplate& layout = TemplateOf(input);
    names->clear();
    for (int i = 0; i < layout.GetNumFields(); ++i) names->addItem(ToQt(layout.GetFieldName(i)));
    if (Control<QToolButton>(kSortByName)->isChecked()) names->model()->sort(0);
    names->setEditText(name);
}

// In another colour: the selected fields do not agree, and keep what they have until something is chosen for all.
void CLxPPDataFldParams::ShowMixed(int control, bool isMixed) {
    if (!(isMixed ? m_mixed.insert(control).second : m_mixed.erase(control) > 0)) return;
    QPalette colors;
    for (const auto role : {QPalette::Text, QPalette::WindowText, QPalette::ButtonText})
        if (isMixed) colors.setColor(role, palette().color(QPalette::Link));
    Control<QWidget>(control)->setPalette(colors);
}

bool CLxPPDataFldParams::Differs(FieldValue value) const {
    const int now = GetValue(Record(Current()), value);
    const std::vector<int> fields = m_fields.Selection().GetSelectedFields();
    return std::ranges::any_of(fields, [&](int field) {
        return HasValue(Record(field).kind, value) && GetValue(Record(field), value) != now;
    });
}

// --- What people do

void CLxPPDataFldParams::ForSelected(const std::function<void(int field, tag_LX_DATA_FLD& record)>& change) {
    for (const int field : m_fields.Selection().GetSelectedFields()) change(field, Record(field));
    FieldsChanged();
}

void CLxPPDataFldParams::FieldsChanged() {
    m_hasChanges = true;
    Changed();
    ShowField();
}

const CLxFileInputTemplate& CLxPPDataFldParams::TemplateOf(int input) {
    return m_templates.try_emplace(input, m_frame.GetPtrToTemplateName(input)).first->second;
}

void CLxPPDataFldParams::Set(FieldValue value, int to) {
    ForSelected([&](int field, tag_LX_DATA_FLD& record) {
        SetValue(record, value, to);
        if (value == FieldValue::Length) TakeItemNumber(m_frame, field, TemplateOf(record.input));
    });
}

// Whoever comes back to a kind finds what he had chosen there.
void CLxPPDataFldParams::ChooseKind(uint32_t kind) {
    ForSelected([&](int field, tag_LX_DATA_FLD& record) {
        m_formerKinds[{field, uint32_t{record.kind}}] = record;
        const auto former = m_formerKinds.find({field, kind});
        former == m_formerKinds.end() ? SetKind(record, kind) : TakeKind(record, former->second);
    });
}

void CLxPPDataFldParams::SetFieldName() {
    const std::string name = FromQt(Control<QComboBox>(kName)->currentText());
    ForSelected([&](int field, const tag_LX_DATA_FLD& record) {
        if (!HasValue(record.kind, FieldValue::Input)) return;
        m_frame.SetFieldDescription(field, name);
        TakeTemplateField(m_frame, field, TemplateOf(record.input));
    });
}

void CLxPPDataFldParams::SetSampleText() {
    const std::string text = FromQt(Control<QLineEdit>(kSample)->text());
    ForSelected([&](int field, const tag_LX_DATA_FLD& record) {
        if (HasValue(record.kind, FieldValue::Input)) m_frame.SetFieldSampleText(field, text);
    });
}

void CLxPPDataFldParams::ChooseColor() {
    const Color now = Record(Current()).textColor;
    CDlgEditPattern dialog(this, Sequence().Layout().color, {now.blue, now.green, now.red, now.reserved});
    if (dialog.exec() != QDialog::Accepted) return;
    const SLxBulbValue chosen = dialog.Color();
    ForSelected([&](int, tag_LX_DATA_FLD& record) {
        record.textColor = Color{chosen.blue, chosen.green, chosen.red, chosen.white};
    });
}

void CLxPPDataFldParams::Insert() {
    if (WouldLoseFields(m_frame, 1) &&
        !MayLose(kMaxDataFields, "Any configured data in field #%d will be lost!\nDo you wish to continue anyway?"))
        return;
    InsertField(m_frame, Current());
    SelectField(Current());
    FieldsChanged();
}

void CLxPPDataFldParams::Delete() {
    DeleteFields(m_frame, m_fields.Selection().GetSelectedFields());
    SelectField(Current());
    FieldsChanged();
}

void CLxPPDataFldParams::Duplicate() {
    const std::vector<int> fields = m_fields.Selection().GetSelectedFields();
    const int count = static_cast<int>(fields.size());
    if (WouldLoseFields(m_frame, count) &&
        !MayLose(kMaxDataFields + 1 - count,
                 "Any configured data in or after field #%d will be lost!\nDo you wish to continue anyway?"))
        return;
    SelectField(DuplicateFields(m_frame, fields));
    FieldsChanged();
}

}  // namespace designer
