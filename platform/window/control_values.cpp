/*
 * Passes values between controls and plain types, finding out by casts which kind of control it
 * was given. In each chain of casts the first that fits decides, so the order counts where a
 * control fits more than one. Lists go through ShowRows and ReadRows, whichever kind of value is
 * asked for. OnChange reports through the signals of the same kinds of controls and some more, and
 * leaves it to the receiver to read the new value.
 */
#include "platform/window/control_values.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QDateTimeEdit>
#include <QDoubleSpinBox>
#include <QGroupBox>
#include <QItemSelectionModel>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QSlider>
#include <algorithm>

#include "platform/window/address_box.h"
#include "platform/window/key_box.h"
#include "platform/window/qt_text.h"
#include "platform/window/spin_box.h"

namespace platform {

void ShowRows(QAbstractItemView* list, const std::vector<int>& rows) {
    QItemSelectionModel& selection = *list->selectionModel();
    selection.clear();
    for (int row : rows) {
        const QModelIndex index = list->model()->index(row, 0);
        selection.select(index, QItemSelectionModel::Select | QItemSelectionModel::Rows);
        // The first row given becomes the current one, where the arrow keys go on from. NoUpdate
        // keeps the selection just made. Rows {4, 2} make 4 current, while ReadRows gives {2, 4}.
        if (row == rows.front()) selection.setCurrentIndex(index, QItemSelectionModel::NoUpdate);
    }
}

std::vector<int> ReadRows(const QAbstractItemView* list) {
    std::vector<int> rows;
    for (const QModelIndex& index : list->selectionModel()->selectedRows()) rows.push_back(index.row());
    // Qt promises no order for the selected rows, and callers take the front one as the topmost.
    std::sort(rows.begin(), rows.end());
    return rows;
}

void ShowNumber(QWidget* control, int value) {
    if (auto* spin = qobject_cast<QSpinBox*>(control)) {
        spin->setValue(value);
    } else if (auto* slider = qobject_cast<QAbstractSlider*>(control)) {
        slider->setValue(value);
    } else if (auto* combo = qobject_cast<QComboBox*>(control)) {
        combo->setCurrentIndex(value);
    } else if (auto* list = qobject_cast<QAbstractItemView*>(control)) {
        // A negative number clears the selection, which matches the -1 that ReadNumber gives for a
        // list without one. A combo box treats -1 the same way by itself.
        ShowRows(list, value < 0 ? std::vector<int>() : std::vector{value});
    } else if (auto* label = qobject_cast<QLabel*>(control)) {
        label->setNum(value);
    } else if (auto* key = qobject_cast<KeyBox*>(control)) {
        key->SetKey(static_cast<KeyCode>(value));
    } else if (auto* edit = qobject_cast<QLineEdit*>(control)) {
        edit->setText(QString::number(value));
    }
}

std::optional<int> ReadNumber(QWidget* control) {
    if (auto* spin = qobject_cast<QSpinBox*>(control)) {
        // What is typed may be unfinished: with a range of 10 to 99, a "1" is not acceptable yet
        // and gives nothing, rather than the last valid value.
        if (!spin->hasAcceptableInput()) return {};
        // Takes over text that is typed but not yet confirmed, so that value() is what the person
        // sees.
        spin->interpretText();
        return spin->value();
    }
    if (auto* slider = qobject_cast<QAbstractSlider*>(control)) return slider->value();
    if (auto* combo = qobject_cast<QComboBox*>(control)) return combo->currentIndex();
    if (auto* key = qobject_cast<KeyBox*>(control)) return static_cast<int>(key->Key());
    if (auto* list = qobject_cast<QAbstractItemView*>(control)) {
        const std::vector<int> rows = ReadRows(list);
        return rows.empty() ? -1 : rows.front();
    }
    QString text;
    if (auto* edit = qobject_cast<QLineEdit*>(control)) text = edit->text();
    if (auto* label = qobject_cast<QLabel*>(control)) text = label->text();
    bool isNumber = false;
    // " 12 " gives 12, while "12a" and an empty text give nothing. A control of another kind ends
    // here with an empty text, too.
    const int number = text.trimmed().toInt(&isNumber);
    return isNumber ? std::optional(number) : std::nullopt;
}

QString ReadText(QWidget* control) {
    if (auto* address = dynamic_cast<AddressBox*>(control)) return ToQt(address->Address());
    if (auto* edit = qobject_cast<QLineEdit*>(control)) return edit->text();
    if (auto* editor = qobject_cast<QPlainTextEdit*>(control)) return editor->toPlainText();
    if (auto* label = qobject_cast<QLabel*>(control)) return label->text();
    if (auto* combo = qobject_cast<QComboBox*>(control)) return combo->currentText();
    if (auto* list = qobject_cast<QAbstractItemView*>(control)) {
        const std::vector<int> rows = ReadRows(list);
        // A list's text is the first column of its topmost selected row. Without a selection the
        // result is empty.
        if (!rows.empty()) return list->model()->index(rows.front(), 0).data().toString();
    }
    return {};
}

void ShowDecimal(QWidget* control, double value) {
    // The fewest digits that read back as the same double: 0.1 becomes "0.1", without a tail of
    // rounding digits.
    const QString text = QString::number(value, 'g', QLocale::FloatingPointShortest);
    if (auto* spin = qobject_cast<QDoubleSpinBox*>(control)) {
        spin->setValue(value);
    } else if (auto* label = qobject_cast<QLabel*>(control)) {
        label->setText(text);
    } else if (auto* edit = qobject_cast<QLineEdit*>(control)) {
        edit->setText(text);
    }
}

std::optional<double> ReadDecimal(QWidget* control) {
    if (auto* spin = qobject_cast<QDoubleSpinBox*>(control)) {
        if (!spin->hasAcceptableInput()) return {};
        spin->interpretText();
        return spin->value();
    }
    // Every other control is read by its text, so the choice in a combo box or the selected row of
    // a list can be a decimal as well.
    return DecimalOf(ReadText(control).trimmed());
}

// Limits belong before the value: a new QSpinBox goes from 0 to 99, so 500 shown before a range of
// 0 to 1000 is set would end up as 99.
void LimitSteps(QWidget* control, int low, int high) {
    // The full range of int stands for no limits, and the control keeps the range it has.
    if (low == INT_MIN && high == INT_MAX) return;
    if (auto* box = qobject_cast<SpinBox*>(control)) {
        box->SetStepRange(low, high);
    } else if (auto* spin = qobject_cast<QSpinBox*>(control)) {
        spin->setRange(low, high);
    } else if (auto* slider = qobject_cast<QAbstractSlider*>(control)) {
        slider->setRange(low, high);
    }
}

void ShowText(QWidget* control, const QString& text, size_t length) {
    // A longer text that is there already stays whole until the person shortens it.
    const int limit = static_cast<int>(std::min<size_t>(std::max<size_t>(length, text.size()), 32767));
    if (auto* edit = qobject_cast<QLineEdit*>(control)) {
        // The limit goes first, since a smaller one from before would cut the new text.
        edit->setMaxLength(limit);
        edit->setText(text);
    } else if (auto* editor = qobject_cast<QPlainTextEdit*>(control)) {
        editor->setPlainText(text);
    } else if (auto* label = qobject_cast<QLabel*>(control)) {
        label->setText(text);
    } else if (auto* combo = qobject_cast<QComboBox*>(control)) {
        // A text that isn't among the choices gives -1, which leaves none chosen.
        combo->setCurrentIndex(combo->findText(text));  // also where the arrow keys go on from
        if (!combo->isEditable()) return;
        combo->lineEdit()->setMaxLength(limit);
        // Choosing an entry has rewritten the field, and -1 has emptied it, so the text is put in
        // after that.
        combo->setEditText(text);
    } else if (auto* list = qobject_cast<QAbstractItemView*>(control)) {
        const auto found = list->model()->match(list->model()->index(0, 0), Qt::DisplayRole, text, 1, Qt::MatchExactly);
        // Only the first exact match in the first column is selected; without one the selection is
        // cleared.
        ShowRows(list, found.isEmpty() ? std::vector<int>() : std::vector{found.front().row()});
    }
}

// Does nothing for a control of another type, so OnChange can try them one after the other. The
// connection holds its own copy of `run` and ends with the control or the owner, whichever goes
// first.
template <class Type, class Signal>
static void Connect(QWidget* control, Signal signal, QWidget* owner, const std::function<void()>& run) {
    if (auto* typed = qobject_cast<Type*>(control)) QObject::connect(typed, signal, owner, run);
}

void OnChange(QWidget* control, QWidget* owner, const std::function<void()>& run) {
    Connect<QLineEdit>(control, &QLineEdit::textChanged, owner, run);
    Connect<QPlainTextEdit>(control, &QPlainTextEdit::textChanged, owner, run);
    Connect<QSpinBox>(control, &QSpinBox::valueChanged, owner, run);
    Connect<QDoubleSpinBox>(control, &QDoubleSpinBox::valueChanged, owner, run);
    Connect<QDateTimeEdit>(control, &QDateTimeEdit::dateTimeChanged, owner, run);
    Connect<QAbstractSlider>(control, &QAbstractSlider::valueChanged, owner, run);
    Connect<QComboBox>(control, &QComboBox::currentIndexChanged, owner, run);
    // An editable combo box has both signals, so choosing an entry can call `run` twice. It should
    // bear being called more often than the value changes.
    Connect<QComboBox>(control, &QComboBox::editTextChanged, owner, run);
    Connect<QAbstractButton>(control, &QAbstractButton::toggled, owner, run);
    Connect<QGroupBox>(control, &QGroupBox::toggled, owner, run);
    if (auto* list = qobject_cast<QAbstractItemView*>(control)) {
        // The list needs its model before this: setModel brings a new selection model, which this
        // connection doesn't follow.
        QObject::connect(list->selectionModel(), &QItemSelectionModel::selectionChanged, owner, run);
    }
}

}  // namespace platform
