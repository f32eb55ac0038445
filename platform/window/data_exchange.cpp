#include "platform/window/data_exchange.h"

#include <QAbstractButton>
#include <QApplication>
#include <QButtonGroup>
#include <QComboBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QSlider>
#include <QTabWidget>
#include <algorithm>
#include <optional>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/address_box.h"
#include "platform/window/spin_box.h"

namespace platform {
namespace {

std::string RangeMessage(int low, int high) {
    if (low == INT_MIN && high == INT_MAX) return "Enter a whole number.";
    return Format("Enter a whole number from %d to %d.", low, high);
}

void ShowNumber(QWidget* control, int value) {
    if (auto* spin = qobject_cast<QSpinBox*>(control)) {
        spin->setValue(value);
    } else if (auto* slider = qobject_cast<QAbstractSlider*>(control)) {
        slider->setValue(value);
    } else if (auto* combo = qobject_cast<QComboBox*>(control)) {
        combo->setCurrentIndex(value);
    } else if (auto* label = qobject_cast<QLabel*>(control)) {
        label->setNum(value);
    } else if (auto* edit = qobject_cast<QLineEdit*>(control)) {
        edit->setText(QString::number(value));
    }
}

std::optional<int> ReadNumber(QWidget* control) {
    if (auto* spin = qobject_cast<QSpinBox*>(control)) {
        if (!spin->hasAcceptableInput()) return {};
        spin->interpretText();
        return spin->value();
    }
    if (auto* slider = qobject_cast<QAbstractSlider*>(control)) return slider->value();
    if (auto* combo = qobject_cast<QComboBox*>(control)) return combo->currentIndex();
    QString text;
    if (auto* edit = qobject_cast<QLineEdit*>(control)) text = edit->text();
    if (auto* label = qobject_cast<QLabel*>(control)) text = label->text();
    bool isNumber = false;
    const int number = text.trimmed().toInt(&isNumber);
    return isNumber ? std::optional(number) : std::nullopt;
}

void LimitSteps(QWidget* control, int low, int high) {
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
        edit->setMaxLength(limit);
        edit->setText(text);
    } else if (auto* editor = qobject_cast<QPlainTextEdit*>(control)) {
        editor->setPlainText(text);
    } else if (auto* label = qobject_cast<QLabel*>(control)) {
        label->setText(text);
    } else if (auto* combo = qobject_cast<QComboBox*>(control)) {
        if (combo->isEditable()) combo->lineEdit()->setMaxLength(limit);
        combo->isEditable() ? combo->setEditText(text) : combo->setCurrentIndex(combo->findText(text));
    }
}

QString ReadText(QWidget* control) {
    if (auto* address = dynamic_cast<AddressBox*>(control)) return ToQt(address->Address());
    if (auto* edit = qobject_cast<QLineEdit*>(control)) return edit->text();
    if (auto* editor = qobject_cast<QPlainTextEdit*>(control)) return editor->toPlainText();
    if (auto* label = qobject_cast<QLabel*>(control)) return label->text();
    if (auto* combo = qobject_cast<QComboBox*>(control)) return combo->currentText();
    return {};
}

// Opens the tabs that the control lies on.
void BringToFront(QWidget* control) {
    for (QWidget* page = control; page; page = page->parentWidget()) {
        QWidget* stack = page->parentWidget();
        auto* tabs = stack ? qobject_cast<QTabWidget*>(stack->parentWidget()) : nullptr;
        if (tabs) tabs->setCurrentWidget(page);
    }
}

}  // namespace

void DataExchange::ShowData() {
    for (const Binding& binding : m_bindings) {
        if (binding.show) binding.show();
    }
}

bool DataExchange::SaveData() {
    for (const Binding& binding : m_bindings) {
        if (binding.check && !binding.check()) return false;
    }
    for (const Binding& binding : m_bindings) {
        if (binding.save) binding.save();
    }
    return true;
}

bool DataExchange::Refuse(int number, std::string_view message) {
    auto* control = Control<QWidget>(number);
    BringToFront(control);
    Ask({std::string(message), "", PromptIcon::Warning});
    control->setFocus();
    if (auto* edit = qobject_cast<QLineEdit*>(control)) edit->selectAll();
    if (auto* spin = qobject_cast<QAbstractSpinBox*>(control)) spin->selectAll();
    return false;
}

void DataExchange::BindNumber(int number, Get get, Set set, int low, int high) {
    auto* control = Control<QWidget>(number);
    LimitSteps(control, low, high);
    auto check = [=, this] {
        const auto value = ReadNumber(control);
        return (value && *value >= low && *value <= high) || Refuse(number, RangeMessage(low, high));
    };
    m_bindings.push_back({[=] { ShowNumber(control, get()); }, check, [=] { set(*ReadNumber(control)); }});
}

void DataExchange::Bind(int number, bool& value) {
    if (auto* group = dynamic_cast<QGroupBox*>(Control<QWidget>(number))) {
        m_bindings.push_back(
            {[=, &value] { group->setChecked(value); }, {}, [=, &value] { value = group->isChecked(); }});
        return;
    }
    auto* button = Control<QAbstractButton>(number);
    m_bindings.push_back(
        {[=, &value] { button->setChecked(value); }, {}, [=, &value] { value = button->isChecked(); }});
}

void DataExchange::Bind(int number, std::string& value, size_t length) {
    auto* control = Control<QWidget>(number);
    auto check = [=, this] {
        return ReadText(control).size() <= static_cast<qsizetype>(std::min<size_t>(length, INT_MAX)) ||
               Refuse(number, Format("Enter no more than %zu characters.", length));
    };
    m_bindings.push_back({[=, &value] { ShowText(control, ToQt(value), length); }, check,
                          [=, &value] { value = FromQt(ReadText(control)); }});
}

void DataExchange::BindButtons(const std::vector<int>& numbers, Get get, Set set) {
    auto* group = new QButtonGroup(&m_window);
    for (int i = 0; int number : numbers) group->addButton(Control<QAbstractButton>(number), i++);
    auto show = [=] {
        group->setExclusive(false);  // else the chosen button could not be let go
        for (QAbstractButton* button : group->buttons()) button->setChecked(group->id(button) == get());
        group->setExclusive(true);
        // The Tab key leads to the chosen one.
        for (QAbstractButton* button : group->buttons()) {
            const bool takesTab = button->isChecked() || !group->checkedButton();
            button->setFocusPolicy(takesTab ? Qt::StrongFocus : Qt::ClickFocus);
        }
    };
    m_bindings.push_back({show, {}, [=] { set(group->checkedId()); }});
}

void DataExchange::OnClick(int number, std::function<void()> run) {
    QObject::connect(Control<QAbstractButton>(number), &QAbstractButton::clicked, &m_window, std::move(run));
}

void DataExchange::OnLeft(int number, std::function<void()> run) {
    auto* control = Control<QWidget>(number);
    auto changed = [=, this](QWidget* from, QWidget* to) {
        const bool stays = !to || to->window() != m_window.window() || control->isAncestorOf(to) || NumberOf(*to) == 2;
        const bool left = from && (from == control || control->isAncestorOf(from));
        if (left && !stays) QMetaObject::invokeMethod(&m_window, run, Qt::QueuedConnection);
    };
    QObject::connect(qApp, &QApplication::focusChanged, &m_window, changed);
}

}  // namespace platform
