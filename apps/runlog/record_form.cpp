/*
 * Builds a form from a LogEditor's list of fields and carries values between its controls and a
 * record. The lists should be filled before Show, which selects entries by their values. Show also
 * reads each control back into m_shown, and Read later compares with that, so only what a person
 * altered is returned. Nothing is stored here: the caller receives the changes.
 */
#include "apps/runlog/record_form.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QTimeEdit>
#include <cmath>

#include "libs/commondlg/fields.h"
#include "libs/commondlg/warn.h"
#include "platform/base/text.h"
#include "platform/window/controls.h"
#include "platform/window/layout.h"

namespace runlog {

using namespace platform;

namespace {

const QString kTimeFormat = QStringLiteral("HH:mm:ss");
constexpr double kHighestPrice = 1e6;

bool IsList(const LogField& field) {
    return field.kind == FieldKind::Customer || field.kind == FieldKind::Sign || field.kind == FieldKind::RateCode;
}

// What a list offers, each text with the value that it stands for.
using Items = std::vector<std::pair<QString, QVariant>>;

// Nothing when they can't be read.
std::optional<Items> ReadItems(Database& database, FieldKind kind) {
    struct Source {
        const char *table, *text, *key;
    };
    // Rate codes have no key column: a null `key` means that the text itself is the value.
    const auto [table, text, key] = kind == FieldKind::Customer ? Source{"Customer", "Cust Name", "Cust Acct"}
                                    : kind == FieldKind::Sign   ? Source{"Sign", "Sign Name", "SID"}
                                                                : Source{"Rates", "Rate Code", nullptr};
    Items items;
    if (kind == FieldKind::Customer) items.emplace_back(QString(), qlonglong{0});
    RecordSet rows(database);
    // The condition leaves out rows without a text, and the sorting puts equal codes next to each
    // other. The `{}` is an empty optional, a failure, not an empty list.
    if (rows.Open(table, Format("[%s] > ''", text), {}, Format("[%s]", text))) return {};
    for (; !rows.AtEnd(); rows.MoveNext()) {
        const QString shown = ToQt(rows.GetText(text));
        if (key)
            items.emplace_back(shown, qlonglong{rows.GetNumber(key)});
        else if (items.empty() || items.back().first.compare(shown, Qt::CaseInsensitive) != 0)
            items.emplace_back(shown, shown);  // many customers have the same code
    }
    // A failure midway discards the entries read so far, so that half a list is not offered as a
    // whole one.
    return rows.Failure() ? std::nullopt : std::optional(items);
}

// What is chosen stays so, also where it is offered no more.
void Offer(const Items& items, QComboBox& list) {
    // Remembered by value, as clear() drops the selection and rows may move. If 5 was chosen and
    // is no longer among the items, it is appended with its old text and selected again.
    const QVariant chosen = list.currentData();
    const QString chosenText = list.currentText();
    list.clear();
    for (const auto& [text, value] : items) list.addItem(text, value);
    if (chosen.isValid() && list.findData(chosen) < 0) list.addItem(chosenText, chosen);
    list.setCurrentIndex(list.findData(chosen));
}

}  // namespace

RecordForm::RecordForm(EditorKind kind) : m_editor(GetEditor(kind)) {
    auto* form = Form({});
    QHBoxLayout* days = nullptr;
    for (const LogField& field : m_editor.fields) {
        QWidget* control = MakeField(field);
        if (field.kind != FieldKind::Flag) {
            form->addRow(LabelOf(field.label, control), control);
        } else if (!days) {
            form->addRow(QString(), control);
            // The first flag has a row of its own and the later ones share the row below it.
            // `days` is that row, and also the mark that the first flag has been placed.
            form->addRow(QString(), days = Row({}));
        } else {
            days->addWidget(control);
        }
    }
    if (days) days->addStretch();
    // This makes the controls children of the form, where Control looks them up by number.
    setLayout(form);
}

// ShowValue and ReadValue go by the class of control made here, so another class needs a branch in
// both of them. Kinds not named here get a line edit.
QWidget* RecordForm::MakeField(const LogField& field) {
    if (field.kind == FieldKind::Flag) return Make<QCheckBox>(field.number, field.label);
    if (IsList(field)) return Make<QComboBox>(field.number);
    if (field.kind == FieldKind::Time) {
        auto* time = Make<QTimeEdit>(field.number);
        time->setDisplayFormat(kTimeFormat);
        return time;
    }
    if (field.kind == FieldKind::Key) {
        auto* key = Make<QLabel>(field.number);
        key->setTextInteractionFlags(Qt::TextSelectableByMouse);
        return key;
    }
    auto* text = Make<QLineEdit>(field.number);
    text->setMinimumWidth(text->fontMetrics().averageCharWidth() * 44);
    return text;
}

bool RecordForm::FillLists(Database& database) {
    bool areRead = true;
    for (const LogField& field : m_editor.fields) {
        if (!IsList(field)) continue;
        const auto items = ReadItems(database, field.kind);
        // A list that can't be read keeps its entries while the others are still renewed; a single
        // failure makes the result false.
        if (items) Offer(*items, *Control<QComboBox>(*this, field.number));
        areRead = areRead && items;
    }
    return areRead;
}

void RecordForm::ShowValue(const LogField& field, const DbValue& value) {
    auto* control = Control<QWidget>(*this, field.number);
    if (auto* flag = qobject_cast<QCheckBox*>(control)) {
        flag->setChecked(NumberOf(value));
    } else if (auto* list = qobject_cast<QComboBox*>(control)) {
        // A customer or sign that isn't offered leaves nothing selected. ReadValue then gives 0,
        // and so does m_shown, so Read reports no change and the record keeps its number.
        if (field.kind != FieldKind::RateCode) return list->setCurrentIndex(list->findData(qlonglong{NumberOf(value)}));
        const QString code = ToQt(TextOf(value));
        // This match ignores case, so a stored "gold" selects an offered "Gold". An unknown code
        // is added to the list, and an empty one may leave nothing selected.
        int row = list->findData(code, Qt::UserRole, Qt::MatchFixedString);
        if (row < 0 && !code.isEmpty()) list->addItem(code, code), row = list->count() - 1;
        list->setCurrentIndex(row);
    } else if (auto* time = qobject_cast<QTimeEdit*>(control)) {
        const QTime read = QTime::fromString(ToQt(TextOf(value)), kTimeFormat);
        // Unreadable times appear as 00:00:00. That is also what m_shown gets, so looking at such
        // a record doesn't change it.
        time->setTime(read.isValid() ? read : QTime(0, 0));
    } else if (auto* label = qobject_cast<QLabel*>(control)) {
        label->setText(ToQt(TextOf(value)));
    } else if (auto* edit = qobject_cast<QLineEdit*>(control)) {
        const QString text = ToQt(field.kind == FieldKind::Price ? PriceText(RealOf(value)) : TextOf(value));
        // setText cuts off what exceeds the limit. A stored text of 14 letters in a field of 10
        // raises it to 14, and the next record sets it anew.
        edit->setMaxLength(std::max(field.length, static_cast<int>(text.size())));
        edit->setText(text);
        if (field.length <= 50) edit->setCursorPosition(0);  // of a path its end tells more
    }
}

DbValue RecordForm::ReadValue(const LogField& field) const {
    auto* control = Control<QWidget>(*this, field.number);
    if (auto* flag = qobject_cast<QCheckBox*>(control)) return int64_t{flag->isChecked()};
    if (auto* time = qobject_cast<QTimeEdit*>(control)) {
        time->interpretText();  // also while somebody types
        return FromQt(time->time().toString(kTimeFormat));
    }
    if (auto* list = qobject_cast<QComboBox*>(control)) {
        if (field.kind == FieldKind::RateCode) return FromQt(list->currentData().toString());
        return int64_t{list->currentData().toLongLong()};
    }
    auto* edit = qobject_cast<QLineEdit*>(control);
    // Rounded to the four decimals that PriceText shows: 1.23456 becomes 12345.6, then 12346, then
    // 1.2346. Text that is no number would count as 0, but Read calls Check first, which refuses
    // it.
    if (field.kind == FieldKind::Price) return std::round(DecimalOf(edit->text()).value_or(0) * 1e4) / 1e4;
    // A key's label is no line edit and yields the same empty value each time, so it doesn't count
    // as changed.
    return edit ? DbValue(std::string(Trim(FromQt(edit->text())))) : DbValue();
}

bool RecordForm::Check(const LogField& field, bool quiet) const {
    if (field.kind == FieldKind::Text && SelectUnknownLetters(*Control<QLineEdit>(*this, field.number))) {
        if (!quiet) Warn("The selected letters cannot be stored.");
        return false;
    }
    if (field.kind != FieldKind::Price) return true;
    auto* edit = Control<QLineEdit>(*this, field.number);
    const auto price = DecimalOf(edit->text());
    // An empty optional compares as less than 0, so text that is no number fails here too.
    if (price >= 0 && price <= kHighestPrice) return true;
    if (!quiet) {
        Warn(Format("Enter a number from 0 to %.0f.", kHighestPrice));
        FocusAndSelect(*edit);
    }
    return false;
}

void RecordForm::Show(const CLxRTLSet& records) {
    // Position 0 means that there is no record, and the form is disabled.
    setEnabled(records.Position());
    m_shown.clear();
    for (const LogField& field : m_editor.fields) {
        ShowValue(field, records.Get(field.column));
        // Kept as the control gives it back, not as the record has it, so that trimming, rounding
        // and replaced times don't look like a person's changes.
        m_shown.push_back(ReadValue(field));
    }
}

void RecordForm::FocusField(const CLxRTLSet& records) {
    const bool isPlayed = records.Get("Last Used") != DbValue();
    for (const LogField& field : m_editor.fields) {
        if (field.kind == FieldKind::Key || (isPlayed && field.kind == FieldKind::Text)) continue;
        return FocusAndSelect(*Control<QWidget>(*this, field.number));
    }
}

std::optional<CLxRTLSet::Changes> RecordForm::Read(bool quiet) const {
    CLxRTLSet::Changes changes;
    // Goes by m_shown, whose entries match the fields in order. Before the first Show it is empty,
    // and the result is an empty list of changes, not a failure.
    for (size_t i = 0; i < m_shown.size(); ++i) {
        const LogField& field = m_editor.fields[i];
        // Comes before the comparison, so fields that nobody touched have to pass as well.
        if (!Check(field, quiet)) return {};
        DbValue value = ReadValue(field);
        if (value == m_shown[i]) continue;
        if (value == DbValue(std::string()) && EqualNoCase(field.column, m_editor.mainColumn)) {
            // A record without it would be deleted as one that was never completed.
            if (!quiet) TellIncomplete(m_editor), FocusAndSelect(*Control<QWidget>(*this, field.number));
            return {};
        }
        changes.emplace_back(field.column, std::move(value));
    }
    return changes;
}

void TellIncomplete(const LogEditor& editor) {
    Warn(std::string("The current record is incomplete!\nPlease fill in the key field : ") + editor.mainField);
}

std::string PriceText(double price) {
    std::string text = Format("%.4f", price);
    // At most two zeros are removed, which leaves two decimals or more: 0.5 goes from 0.5000 to
    // 0.50, and 0.125 from 0.1250 to 0.125.
    for (int i = 0; i < 2 && text.ends_with('0'); ++i) text.pop_back();
    return text;
}

}  // namespace runlog
