/*
 * Edits the fields of a data frame on a property page. The controls show the current field, but a
 * change goes to all selected fields, and controls on whose value these disagree get another
 * colour. Whatever is done here changes the records in the frame and ends in FieldsChanged, which
 * reports it and fills the controls from the records again. The selection belongs to FieldsPart,
 * which the view uses too; from Enter to Leave the page listens to it, so that selecting or
 * pulling fields there shows here.
 */
#include "apps/designer/properties/data_field_page.h"

#include <QCheckBox>
#include <QComboBox>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QToolButton>
#include <algorithm>

#include "apps/designer/colors/palette_cell.h"
#include "apps/designer/colors/pattern_dialog.h"
#include "apps/designer/fields/field_list.h"
#include "apps/designer/properties/data_frame_page.h"
#include "apps/designer/properties/field_controls.h"
#include "libs/commondlg/date_locales.h"
#include "libs/commondlg/fields.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/spin_box.h"

namespace designer {

using namespace platform;
using namespace fieldpage;

namespace {

constexpr int kGroup = 2498;
// Indexed by the kind of a field. Kinds 1 and 5 share a caption, and ShowField uses the first one
// for a kind beyond the end.
constexpr const char* kCaptions[] = {"Field Disabled", "RTD Field",         "Time Field",
                                     "Date Field",     "Temperature Field", "RTD Field"};

// Setting a text moves the cursor to the end and drops the selection and the undo steps, even when
// the text is the same. The controls are filled often, so an equal text is left alone.
void ShowText(QLineEdit& line, std::string_view text) {
    if (line.text() != ToQt(text)) line.setText(ToQt(text));
}

// Of a language that this computer's settings don't have.
QString SystemNameOf(int language) {
    const std::vector<DateLanguage> languages = SystemLanguages();
    const auto isIt = [language](const DateLanguage& known) { return static_cast<int>(known.settings.id) == language; };
    const auto found = std::ranges::find_if(languages, isIt);
    return found == languages.end() ? QStringLiteral("Unknown") : ToQt(found->name);
}

// The question must hold one %d, for the number of the first field at risk as people count it,
// from 1.
bool MayLose(int firstField, const char* question) {
    return SaysYes(Format(question, firstField), "Data Field", PromptIcon::Warning, PromptAnswer::No);
}

}  // namespace

// The view must have a FieldsPart, since the pointer to it is used without a check. The controls
// are made before the Connect methods run, because those look them up by number.
CLxPPDataFldParams::CLxPPDataFldParams(CLxeditView& view, CLxDataFrame& frame)
    : FramePage(1221, view, frame),
      m_frame(frame),
      m_fields(*view.Part<FieldsPart>()),
      m_contents(MakeFieldContents()),
      m_keys(*this, [this](const QKeyEvent& key) { return TakeKey(key); }) {
    auto* contents = Make<QGroupBox>(kGroup);
    contents->setLayout(m_contents);
    SetContents(Column({MakeFieldPlace(Sequence().Layout()), MakeKindButtons(), {contents, 1}, MakeFieldTools()}));
    ConnectValues();
    ConnectTexts();
    ConnectTools();
}

void CLxPPDataFldParams::ConnectValues() {
    auto *row = Control<SpinBox>(kRow), *column = Control<SpinBox>(kColumn);
    for (SpinBox* box : {row, column}) {
        // Only when all of it is typed: "1" on the way to "12" would press the other selected fields against the
        // border.
        box->setKeyboardTracking(false);
        // MoveTo wants both coordinates, so either box passes its own value together with the
        // other's.
        connect(box, &SpinBox::valueChanged, this, [=, this] {
            m_fields.Tools().MoveTo(row->value(), column->value());
            FieldsChanged();
        });
    }
    for (uint32_t kind = 0; kind < std::size(kKindButtons); ++kind)
        OnClick(kKindButtons[kind], [this, kind] { ChooseKind(kind); });
    for (const auto& [control, value] : kNumbers) {
        connect(Control<SpinBox>(control), &SpinBox::valueChanged, this,
                [this, value = value](int to) { Set(value, to); });
    }
    for (const auto& [control, value] : kLists) {
        auto* list = Control<QComboBox>(control);
        // This signal comes when a person chooses, not when ShowValues sets the index. Otherwise
        // showing a field would write its value to all the selected ones.
        connect(list, &QComboBox::activated, this, [=, this, control = control, value = value] {
            // One list serves for the language and for the sensor. Which of them it sets depends
            // on the kind of the current field at the moment of choosing, not when the signal is
            // connected.
            Set(control == kLanguage ? LanguageOrSensor(Record(Current()).kind) : value, list->currentData().toInt());
        });
    }
    for (const auto& [control, value] : kChecks) {
        // Like the lists: clicked doesn't come from setCheckState, so showing a state changes no
        // field.
        connect(Control<QCheckBox>(control), &QCheckBox::clicked, this,
                [this, value = value](bool isOn) { Set(value, isOn); });
    }
}

// What was typed counts when the control is left.
void CLxPPDataFldParams::ConnectTexts() {
    auto* name = Control<QComboBox>(kName);
    connect(name, &QComboBox::activated, this, [this] { SetFieldName(); });
    // Leaving the control sends this signal even if nothing was typed. Without the comparison,
    // passing through it would give the current field's name to all selected fields.
    connect(name->lineEdit(), &QLineEdit::editingFinished, this, [this, name] {
        if (FromQt(name->currentText()) != m_frame.GetPtrToFieldDescription(Current())) SetFieldName();
    });
    auto* sample = Control<QLineEdit>(kSample);
    connect(sample, &QLineEdit::editingFinished, this, [this, sample] {
        if (FromQt(sample->text()) != m_frame.GetPtrToFieldSampleText(Current())) SetSampleText();
    });
    // Both buttons list the names of the same input again; ShowFieldNames looks at which of them
    // is checked.
    for (const int sort : {kSortByName, kSortByItem}) OnClick(sort, [this] { ShowFieldNames(m_input); });
}

void CLxPPDataFldParams::ConnectTools() {
    const std::pair<int, std::function<void(const FieldTools&)>> tools[] = {
        {kAlignTop, [](const FieldTools& fields) { fields.Align(Edge::Top); }},
        {kAlignBottom, [](const FieldTools& fields) { fields.Align(Edge::Bottom); }},
        {kAlignLeft, [](const FieldTools& fields) { fields.Align(Edge::Left); }},
        {kAlignRight, [](const FieldTools& fields) { fields.Align(Edge::Right); }},
        {kCenterHorizontally, [](const FieldTools& fields) { fields.Center(Axis::Horizontal); }},
        {kCenterVertically, [](const FieldTools& fields) { fields.Center(Axis::Vertical); }},
        {kSpaceHorizontally, [](const FieldTools& fields) { fields.SpaceOut(Axis::Horizontal); }},
        {kSpaceVertically, [](const FieldTools& fields) { fields.SpaceOut(Axis::Vertical); }},
    };
    // FinishTyping goes before each tool, so that what is still being typed counts for the fields
    // as they are before the tool moves, inserts or deletes any.
    const auto onClick = [this](int control, const std::function<void()>& use) {
        OnClick(control, [this, use] {
            FinishTyping();
            use();
        });
    };
    for (const auto& [control, use] : tools) {
        // The function is copied into the handler, because the array of tools is gone when this
        // method returns.
        onClick(control, [this, use = use] {
            use(m_fields.Tools());
            FieldsChanged();
        });
    }
    // Gives the length of the current field to all selected ones. It goes through Set so that
    // their item numbers are brought up to date as well.
    onClick(kSameLength, [this] { Set(FieldValue::Length, Record(Current()).source.length); });
    onClick(kTextColor, [this] { ChooseColor(); });
    onClick(kInsert, [this] { Insert(); });
    onClick(kDelete, [this] { Delete(); });
    onClick(kDuplicate, [this] { Duplicate(); });
    // The box counts fields from 1, the frame from 0.
    connect(Control<SpinBox>(kField), &SpinBox::valueChanged, this, [this](int number) { SelectField(number - 1); });
}

// --- Coming and going

void CLxPPDataFldParams::Enter() {
    // Forgets the templates and the listed input, so both are read again for what the frame names
    // now. No input is -1, so the next field with an input has its names listed anew.
    m_templates.clear();
    m_input = -1;
    Sequence().SetModified();
    ShowFonts();
    // Ends the former editing before the new one begins. The assignment alone would begin the new
    // one first and end the old one after it.
    m_editing.reset();
    m_editing = m_fields.Edit([this](FieldsPart::Change change) {
        // Typing is finished when a change begins in the view, before the fields are altered
        // there. A new selection shows the whole field; any other change concerns place and size,
        // so ShowPlace is enough.
        if (change == FieldsPart::Change::Begins) return FinishTyping();
        if (change == FieldsPart::Change::Selection) return ShowField();
        m_hasChanges = true;
        ShowPlace(Record(Current()));
    });
    ShowField();
}

bool CLxPPDataFldParams::Leave() {
    FinishTyping();
    // Leaves just the current field selected. This comes while the editing is still open; the page
    // then stops listening. Leaving is not refused.
    SelectField(Current());
    m_editing.reset();
    return true;
}

void CLxPPDataFldParams::SelectField(int field) {
    // The remembered records are kept by field number. Insert, Delete and Duplicate move fields to
    // other numbers and call this method afterwards, so that no field gets back what belonged to
    // another.
    m_formerKinds.clear();
    m_fields.SelectOnly(field);
    ShowField();
}

bool CLxPPDataFldParams::TakeKey(const QKeyEvent& key) {
    // F11 goes one field back, F12 one forward, and Escape, with a step of 0, keeps the current
    // field and drops the others from the selection. At either end the number stays where it is:
    // F11 on field 1 selects field 1.
    const int step = key.key() == Qt::Key_F11 ? -1 : key.key() == Qt::Key_F12 ? 1 : 0;
    if (step == 0 && key.key() != Qt::Key_Escape) return false;
    const int field = std::clamp(Current() + step, 0, kMaxDataFields - 1);
    // Taking the focus away from a text control ends the typing in it. That must happen while the
    // former field is still selected, or the text would go to the next one.
    if (step) FocusAndSelect(*Control<SpinBox>(kField));
    SelectField(field);
    return true;
}

// --- What the controls show

void CLxPPDataFldParams::ShowField() {
    const tag_LX_DATA_FLD field = Record(Current());
    ShowNumber(kField, Current() + 1);
    ShowPlace(field);
    const bool hasKinds = Differs([this](int each) { return uint32_t{Record(each).kind}; });
    for (uint32_t i = 0; i < std::size(kKindButtons); ++i) {
        Control<QRadioButton>(kKindButtons[i])->setChecked(i == field.kind);
        ShowMixed(kKindButtons[i], hasKinds);
    }
    // The exchange keeps the new kind and compares the former one, so the group is rearranged only
    // when the kind differs from the one shown last. Going from 2 to 3 makes the caption "Date
    // Field"; a kind of 9 would get "Field Disabled".
    if (std::exchange(m_kind, field.kind) != field.kind) {
        Control<QGroupBox>(kGroup)->setTitle(ToQt(kCaptions[field.kind < std::size(kCaptions) ? field.kind : 0]));
        ShowContentsOf(field.kind, *m_contents);
        Control<QWidget>(kAntiAlias)
            ->setVisible(IsPacked(Sequence().Layout().color) && HasValue(field.kind, FieldValue::AntiAlias));
    }
    ShowValues(field);
    ShowTexts(field);

    // Inserting needs one definite place. Aligning, spacing and giving the same length need at
    // least two fields.
    const bool hasSeveral = m_fields.Selection().GetSelectedFieldCount() > 1;
    Control<QWidget>(kInsert)->setEnabled(!hasSeveral);
    for (const int tool :
         {kAlignTop, kAlignBottom, kAlignLeft, kAlignRight, kSameLength, kSpaceHorizontally, kSpaceVertically})
        Control<QWidget>(tool)->setEnabled(hasSeveral);
}

// And the size, which people can pull as well.
void CLxPPDataFldParams::ShowPlace(const tag_LX_DATA_FLD& field) {
    ShowNumber(kRow, field.row);
    ShowNumber(kColumn, field.column);
    ShowMixed(kRow, Differs([this](int each) { return uint16_t{Record(each).row}; }));
    ShowMixed(kColumn, Differs([this](int each) { return uint16_t{Record(each).column}; }));
    for (const auto& [control, value] : kNumbers) {
        ShowNumber(control, GetValue(field, value));
        ShowMixed(control, Differs(value));
    }
}

void CLxPPDataFldParams::ShowValues(const tag_LX_DATA_FLD& field) {
    for (const auto& [control, listed] : kLists) {
        const FieldValue value = control == kLanguage ? LanguageOrSensor(field.kind) : listed;
        auto* list = Control<QComboBox>(control);
        const int now = GetValue(field, value);
        // A language that is not in the list is added when a field has it. Otherwise findData
        // gives -1 and the list would show nothing for this field.
        if (value == FieldValue::Language && list->findData(now) < 0) list->addItem(SystemNameOf(now), now);
        list->setCurrentIndex(list->findData(now));
        ShowMixed(control, Differs(value));
    }
    for (const auto& [control, value] : kChecks) {
        const Qt::CheckState state = GetValue(field, value) ? Qt::Checked : Qt::Unchecked;
        auto* check = Control<QCheckBox>(control);
        // Showing the partly checked state also makes it one that a click can lead to. Switching
        // that off first gives a box on which the fields agree just on and off again.
        check->setTristate(false);
        check->setCheckState(Differs(value) ? Qt::PartiallyChecked : state);
    }
    const Color color = field.textColor;
    const BulbPattern shown(Sequence().Layout().color, {color.blue, color.green, color.red, color.reserved});
    Control<QPushButton>(kTextColor)->setIcon(QPixmap::fromImage(PictureOf(shown)));
    // Compares the four colour bytes as one number, so a difference in the reserved one counts
    // too.
    ShowMixed(kTextColor, Differs([this](int each) { return Load32(Record(each).textColor.bytes); }));
}

void CLxPPDataFldParams::ShowTexts(const tag_LX_DATA_FLD& field) {
    if (!HasValue(field.kind, FieldValue::Input)) return;
    // The names are listed again only for another input, as several fields in a row often share
    // one.
    if (m_input != field.input) ShowFieldNames(field.input);
    ShowText(*Control<QComboBox>(kName)->lineEdit(), m_frame.GetPtrToFieldDescription(Current()));
    ShowText(*Control<QLineEdit>(kSample), m_frame.GetPtrToFieldSampleText(Current()));
    ShowMixed(kName, Differs([this](int each) { return m_frame.GetPtrToFieldDescription(each); }));
    ShowMixed(kSample, Differs([this](int each) { return m_frame.GetPtrToFieldSampleText(each); }));
}

void CLxPPDataFldParams::ShowNumber(int control, int value) {
    ShowValue(*Control<SpinBox>(control), value);
}

void CLxPPDataFldParams::ShowFonts() {
    auto* fonts = Control<QComboBox>(kFont);
    fonts->clear();
    // Each line carries its index in the frame's font table as data, apart from the text that
    // people see.
    for (int i = 0; i < static_cast<int>(kDataFonts); ++i)
        fonts->addItem(ToQt(FontLine(i, m_frame.DataHdr()->fonts[i])), i);
}

// Those that the input's template knows.
void CLxPPDataFldParams::ShowFieldNames(int input) {
    m_input = input;
    auto* names = Control<QComboBox>(kName);
    // Clearing and filling the list also changes the text in its edit line, so that is kept here
    // and put back at the end.
    const QString name = names->currentText();
    const CLxFileInputTemplate& layout = TemplateOf(input);
    names->clear();
    for (int i = 0; i < layout.GetNumFields(); ++i) names->addItem(ToQt(layout.GetFieldName(i)));
    // Unsorted, the names stay in the order of the template.
    if (Control<QToolButton>(kSortByName)->isChecked()) names->model()->sort(0);
    names->setEditText(name);
}

// In another colour: the selected fields do not agree, and keep what they have until something is chosen for all.
void CLxPPDataFldParams::ShowMixed(int control, bool isMixed) {
    // insert and erase tell whether the control's state is new. A control that is already marked,
    // or already plain, returns here and its palette isn't set again.
    if (!(isMixed ? m_mixed.insert(control).second : m_mixed.erase(control) > 0)) return;
    // A palette in which no colour is set lets the control take its parent's colours again, which
    // is how the mark is removed.
    QPalette colors;
    for (const auto role : {QPalette::Text, QPalette::WindowText, QPalette::ButtonText})
        if (isMixed) colors.setColor(role, palette().color(QPalette::Link));
    Control<QWidget>(control)->setPalette(colors);
}

template <class ValueOf>
bool CLxPPDataFldParams::Differs(ValueOf valueOf) const {
    // Each selected field is compared with the current one. With nothing selected, or the current
    // field alone, there is no difference.
    const std::vector<int> fields = m_fields.Selection().GetSelectedFields();
    return std::ranges::any_of(fields, [&](int field) { return valueOf(field) != valueOf(Current()); });
}

// Among those that have such a value.
bool CLxPPDataFldParams::Differs(FieldValue value) const {
    const int now = GetValue(Record(Current()), value);
    // A field whose kind lacks the value counts as equal to the current one, so it can't mark the
    // control as mixed.
    return Differs(
        [&](int field) { return HasValue(Record(field).kind, value) ? GetValue(Record(field), value) : now; });
}

// --- What people do

void CLxPPDataFldParams::ForSelected(const std::function<void(int field, tag_LX_DATA_FLD& record)>& change) {
    // The records are changed in place, and the controls are filled once, after the last field.
    for (const int field : m_fields.Selection().GetSelectedFields()) change(field, Record(field));
    FieldsChanged();
}

void CLxPPDataFldParams::FieldsChanged() {
    m_hasChanges = true;
    Changed();
    ShowField();
}

const CLxFileInputTemplate& CLxPPDataFldParams::TemplateOf(int input) {
    // A template is made from its name the first time an input is asked for and then kept until
    // the next Enter.
    return m_templates.try_emplace(input, m_frame.GetPtrToTemplateName(input)).first->second;
}

void CLxPPDataFldParams::Set(FieldValue value, int to) {
    ForSelected([&](int field, tag_LX_DATA_FLD& record) {
        SetValue(record, value, to);
        // The item number goes with the length, so it is taken again from the template of the
        // field's own input; the selected fields may have different ones.
        if (value == FieldValue::Length && HasValue(record.kind, value))
            TakeItemNumber(m_frame, field, TemplateOf(record.input));
    });
}

// Whoever comes back to a kind finds what he had chosen there.
void CLxPPDataFldParams::ChooseKind(uint32_t kind) {
    ForSelected([&](int field, tag_LX_DATA_FLD& record) {
        // The present record is put away before the wanted one is looked up. Going from kind 1 to
        // 2 stores the record under 1 and, with none under 2, calls SetKind. Going back stores it
        // under 2 and finds the one under 1. Choosing the present kind finds the record just
        // stored.
        m_formerKinds[{field, uint32_t{record.kind}}] = record;
        const auto former = m_formerKinds.find({field, kind});
        former == m_formerKinds.end() ? SetKind(record, kind) : TakeKind(record, former->second);
    });
}

void CLxPPDataFldParams::SetFieldName() {
    const std::string name = FromQt(Control<QComboBox>(kName)->currentText());
    ForSelected([&](int field, const tag_LX_DATA_FLD& record) {
        if (!HasValue(record.kind, FieldValue::Input)) return;
        // The name must be in the frame first: TakeTemplateField is given the field's number, not
        // the name.
        m_frame.SetFieldDescription(field, name);
        TakeTemplateField(m_frame, field, TemplateOf(record.input));
    });
}

void CLxPPDataFldParams::SetSampleText() {
    const std::string text = FromQt(Control<QLineEdit>(kSample)->text());
    ForSelected([&](int field, const tag_LX_DATA_FLD& record) {
        // Selected fields of kinds without an input are passed over and keep their sample text.
        if (HasValue(record.kind, FieldValue::Input)) m_frame.SetFieldSampleText(field, text);
    });
}

void CLxPPDataFldParams::ChooseColor() {
    const Color now = Record(Current()).textColor;
    CDlgEditPattern dialog(this, Sequence().Layout().color, {now.blue, now.green, now.red, now.reserved});
    if (dialog.exec() != QDialog::Accepted) return;
    const SLxBulbValue chosen = dialog.Color();
    ForSelected([&](int, tag_LX_DATA_FLD& record) {
        // The dialog's white value goes to the record's reserved byte, from which it was also
        // handed to the dialog above.
        record.textColor = Color{chosen.blue, chosen.green, chosen.red, chosen.white};
    });
}

void CLxPPDataFldParams::Insert() {
    // A new field pushes the others one place on, and the last drops out. The question comes only
    // when something would be lost, and names the last field.
    if (WouldLoseFields(m_frame, 1) &&
        !MayLose(kMaxDataFields, "Any configured data in field #%d will be lost!\nDo you wish to continue anyway?"))
        return;
    InsertField(m_frame, Current());
    // Clears the remembered kinds, as the fields behind the new one have other numbers now.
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
    // As many fields drop out at the end as are duplicated. With three selected the first at risk
    // is kMaxDataFields - 2, which is kMaxDataFields + 1 - 3.
    if (WouldLoseFields(m_frame, count) &&
        !MayLose(kMaxDataFields + 1 - count,
                 "Any configured data in or after field #%d will be lost!\nDo you wish to continue anyway?"))
        return;
    SelectField(DuplicateFields(m_frame, fields));
    FieldsChanged();
}

}  // namespace designer
