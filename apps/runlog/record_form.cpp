#include "apps/runlog/record_form.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QTimeEdit>
#include <cmath>

#include "platform/base/prompt.h"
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

}  // namespace

RecordForm::RecordForm(EditorKind kind) : m_editor(GetEditor(kind)) {
    auto* form = Form({});
    QHBoxLayout* days = nullptr;
    for (const LogField& field : m_editor.fields) {
        QWidget* control = MakeField(field);
        if (field.kind != FieldKind::Flag) {
            auto* label = new QLabel(ToQt(field.label));
            label->setBuddy(control);
            form->addRow(label, control);
        } else if (!days) {
            form->addRow(QString(), control);
            form->addRow(QString(), days = Row({}));
        } else {
            days->addWidget(control);
        }
    }
    if (days) days->addStretch();
    setLayout(form);
}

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
        const bool isRate = field.kind == FieldKind::RateCode, isSign = field.kind == FieldKind::Sign;
        const char* const table = isRate ? "Rates" : isSign ? "Sign" : "Customer";
        const char* const name = isRate ? "Rate Code" : isSign ? "Sign Name" : "Cust Name";
        std::vector<std::pair<QString, QVariant>> items;
        RecordSet rows(database);
        const Error error = rows.Open(table, Format("[%s] > ''", name), {}, Format("[%s]", name));
        for (; !rows.AtEnd(); rows.MoveNext()) {
            const QString text = ToQt(rows.GetText(name));
            items.emplace_back(text, isRate ? QVariant(text) : qlonglong{rows.GetNumber(isSign ? "SID" : "Cust Acct")});
        }
        if (error || rows.Failure()) {
            areRead = false;
            continue;
        }
        auto* list = Control<QComboBox>(*this, field.number);
        const QVariant chosen = list->currentData();
        const QString chosenText = list->currentText();
        list->clear();
        if (field.kind == FieldKind::Customer) list->addItem(QString(), qlonglong{0});
        for (const auto& [text, data] : items)
            if (!isRate || list->findData(data, Qt::UserRole, Qt::MatchFixedString) < 0) list->addItem(text, data);
        if (chosen.isValid() && list->findData(chosen) < 0) list->addItem(chosenText, chosen);
        list->setCurrentIndex(list->findData(chosen));
    }
    return areRead;
}

void RecordForm::ShowValue(const LogField& field, const DbValue& value) {
    auto* control = Control<QWidget>(*this, field.number);
    if (auto* flag = qobject_cast<QCheckBox*>(control)) {
        flag->setChecked(NumberOf(value));
    } else if (auto* list = qobject_cast<QComboBox*>(control)) {
        if (field.kind != FieldKind::RateCode) return list->setCurrentIndex(list->findData(qlonglong{NumberOf(value)}));
        const QString code = ToQt(TextOf(value));
        int row = list->findData(code, Qt::UserRole, Qt::MatchFixedString);
        if (row < 0 && !code.isEmpty()) list->addItem(code, code), row = list->count() - 1;
        list->setCurrentIndex(row);
    } else if (auto* time = qobject_cast<QTimeEdit*>(control)) {
        const QTime read = QTime::fromString(ToQt(TextOf(value)), kTimeFormat);
        time->setTime(read.isValid() ? read : QTime(0, 0));
    } else if (auto* label = qobject_cast<QLabel*>(control)) {
        label->setText(ToQt(TextOf(value)));
    } else if (auto* edit = qobject_cast<QLineEdit*>(control)) {
        const QString text = ToQt(field.kind == FieldKind::Price ? PriceText(RealOf(value)) : TextOf(value));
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
    if (field.kind == FieldKind::Price) return std::round(DecimalOf(edit->text()).value_or(0) * 1e4) / 1e4;
    return edit ? DbValue(std::string(Trim(FromQt(edit->text())))) : DbValue();
}

bool RecordForm::Check(const LogField& field, bool quiet) const {
    if (field.kind == FieldKind::Text && SelectUnknownLetters(*Control<QLineEdit>(*this, field.number))) {
        if (!quiet) Ask({"The selected letters cannot be stored.", "", PromptIcon::Warning});
        return false;
    }
    if (field.kind != FieldKind::Price) return true;
    auto* edit = Control<QLineEdit>(*this, field.number);
    const auto price = DecimalOf(edit->text());
    if (price >= 0 && price <= kHighestPrice) return true;
    if (!quiet) {
        Ask({Format("Enter a number from 0 to %.0f.", kHighestPrice), "", PromptIcon::Warning});
        FocusAndSelect(*edit);
    }
    return false;
}

void RecordForm::Show(const CLxRTLSet& records) {
    setEnabled(records.Position());
    m_shown.clear();
    for (const LogField& field : m_editor.fields) {
        ShowValue(field, records.Get(field.column));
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
    for (size_t i = 0; i < m_shown.size(); ++i) {
        const LogField& field = m_editor.fields[i];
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
    Ask({std::string("The current record is incomplete!\nPlease fill in the key field : ") + editor.mainField, "",
         PromptIcon::Warning});
}

std::string PriceText(double price) {
    std::string text = Format("%.4f", price);
    for (int i = 0; i < 2 && text.ends_with('0'); ++i) text.pop_back();
    return text;
}

}  // namespace runlog
