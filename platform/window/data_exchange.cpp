/*
 * Carries values between a dialog's controls and the variables behind them. Binding finds a
 * control by its number and stores closures that show, check and save one value; ShowData and
 * SaveData run through these in the order of binding. The closures hold references to the caller's
 * variables, which must therefore outlive the use of the exchange. Rules that let a button enable
 * other controls work beside this, driven by the button's own signals and events.
 */
#include "platform/window/data_exchange.h"

#include <QAbstractButton>
#include <QApplication>
#include <QButtonGroup>
#include <QComboBox>
#include <QDateTimeEdit>
#include <QDoubleSpinBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QPlainTextEdit>
#include <QSlider>
#include <QTabWidget>
#include <QTreeView>
#include <algorithm>
#include <utility>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/control_values.h"
#include "platform/window/spin_box.h"

namespace platform {
namespace {

std::string RangeMessage(int low, int high) {
    if (low == INT_MIN && high == INT_MAX) return "Enter a whole number.";
    return Format("Enter a whole number from %d to %d.", low, high);
}

std::string RangeMessage(double low, double high) {
    if (low == -DBL_MAX && high == DBL_MAX) return "Enter a number.";
    return Format("Enter a number from %g to %g.", low, high);
}

template <class... Types>
void MustBe(const QWidget* control, const char* value) {
    if ((qobject_cast<const Types*>(control) || ...)) return;
    qFatal("\"%s\": control %d is a %s, which cannot hold %s", qUtf8Printable(control->window()->windowTitle()),
           NumberOf(*control), control->metaObject()->className(), value);
}

// Opens the tabs that the control lies on.
void BringToFront(QWidget* control) {
    // A tab widget keeps its pages in a stack of its own, so it is two parents above a page. The
    // walk goes on up to the window, which opens nested tabs as well, the innermost first.
    for (QWidget* page = control; page; page = page->parentWidget()) {
        QWidget* stack = page->parentWidget();
        auto* tabs = stack ? qobject_cast<QTabWidget*>(stack->parentWidget()) : nullptr;
        if (tabs) tabs->setCurrentWidget(page);
    }
}

// Hears when a button is checked, and when something else enables it.
class ButtonRule : public QObject {
public:
    ButtonRule(QAbstractButton& button, bool isChecked, std::vector<QWidget*> controls)
        : QObject(&button), m_button(button), m_isChecked(isChecked), m_controls(std::move(controls)) {
        connect(&button, &QAbstractButton::toggled, this, [this] { Apply(); });
        // Rules can form a chain: when another rule disables this button, no toggle is signalled,
        // and just the filter tells that the controls behind it must follow.
        button.installEventFilter(this);
        Apply();
    }

private:
    bool eventFilter(QObject* /*button*/, QEvent* event) override {
        if (event->type() == QEvent::EnabledChange) Apply();
        return false;
    }
    void Apply() {
        for (QWidget* control : m_controls)
            control->setEnabled(m_button.isEnabled() && m_button.isChecked() == m_isChecked);
    }

    QAbstractButton& m_button;
    bool m_isChecked;
    std::vector<QWidget*> m_controls;
};

}  // namespace

void DataExchange::ShowData() {
    // The former state is put back at the end rather than false, so that a ShowData called from
    // within another one doesn't switch change reports on too early.
    const bool wasShowing = std::exchange(m_isShowing, true);
    for (const Binding& binding : m_bindings) {
        if (binding.show) binding.show();
    }
    m_isShowing = wasShowing;
}

bool DataExchange::SaveData() {
    // All checks come before the first save, so a refusal leaves every bound value as it was, and
    // the save closures can read their controls again without testing the result.
    for (const Binding& binding : m_bindings) {
        if (binding.check && !binding.check()) return false;
    }
    m_hasSaved = true;
    for (const Binding& binding : m_bindings) {
        if (binding.save) binding.save();
    }
    return true;
}

void DataExchange::KeepValues() {
    m_kept.clear();
    // Each keeper copies its value into a function that writes it back. The copies survive
    // RestoreValues, and the next KeepValues replaces them.
    for (const auto& keep : m_keepers) m_kept.push_back(keep());
    m_hasSaved = false;
}

void DataExchange::RestoreValues() {
    for (const auto& restore : m_kept) restore();
    m_hasSaved = false;
}

bool DataExchange::Refuse(int number, std::string_view message, std::string_view caption) {
    auto* control = Control<QWidget>(number);
    // The page comes to the front before the message, so that the person sees the field it speaks
    // of; the focus follows last, after the message.
    BringToFront(control);
    Ask({std::string(message), std::string(caption), PromptIcon::Warning});
    FocusAndSelect(*control);
    return false;
}

void DataExchange::Add(QWidget* control, Binding binding) {
    m_bindings.push_back(std::move(binding));
    Watch(control);
}

void DataExchange::Watch(QWidget* control) {
    OnChange(control, &m_window, [this] {
        // ShowData changes controls as well, and without the flag, opening a dialog would count as
        // an edit.
        if (!m_isShowing) DataChanged();
    });
}

void DataExchange::BindNumber(int number, Get get, Set set, int low, int high) {
    auto* control = Control<QWidget>(number);
    MustBe<QSpinBox, QLineEdit, QLabel, QAbstractSlider, QComboBox, QListView, QTreeView>(control, "a whole number");
    LimitSteps(control, low, high);
    if (auto* box = qobject_cast<SpinBox*>(control)) box->KeepWhatIsTyped();
    // An empty result means that no number could be read. Both bounds belong to the range: with 1
    // to 160, 160 passes and 161 is refused.
    auto check = [=, this] {
        const auto value = ReadNumber(control);
        return (value && *value >= low && *value <= high) || Refuse(number, RangeMessage(low, high));
    };
    Add(control, {[=] { ShowNumber(control, get()); }, check, [=] { set(*ReadNumber(control)); }});
}

void DataExchange::Bind(int number, double& value, double low, double high) {
    auto* control = Control<QWidget>(number);
    MustBe<QDoubleSpinBox, QLineEdit, QLabel>(control, "a decimal number");
    auto* spin = qobject_cast<QDoubleSpinBox*>(control);
    if (spin && (low != -DBL_MAX || high != DBL_MAX)) spin->setRange(low, high);
    auto check = [=, this] {
        const auto read = ReadDecimal(control);
        // Written so that NaN, for which both comparisons are false, is refused.
        return (read && *read >= low && *read <= high) || Refuse(number, RangeMessage(low, high));
    };
    Add(control, {[=, &value] { ShowDecimal(control, value); }, check, [=, &value] { value = *ReadDecimal(control); }});
    Keep(value);
}

void DataExchange::Bind(int number, bool& value) {
    auto* control = Control<QWidget>(number);
    MustBe<QAbstractButton, QGroupBox>(control, "yes or no");
    if (auto* group = qobject_cast<QGroupBox*>(control)) {
        Add(group, {[=, &value] { group->setChecked(value); }, {}, [=, &value] { value = group->isChecked(); }});
    } else if (auto* button = qobject_cast<QAbstractButton*>(control)) {
        Add(button, {[=, &value] { button->setChecked(value); }, {}, [=, &value] { value = button->isChecked(); }});
    }
    Keep(value);
}

void DataExchange::Bind(int number, std::string& value, size_t length) {
    auto* control = Control<QWidget>(number);
    MustBe<QLineEdit, QLabel, QComboBox, QPlainTextEdit, QListView, QTreeView>(control, "a text");
    if (auto* choices = qobject_cast<QComboBox*>(control); choices && choices->isEditable()) TakeTyped(*choices);
    auto check = [=, this] {
        if (SelectUnknownLetters(*control)) {
            Refuse(number, "The selected letters cannot be stored.");
            // Refuse ends by selecting in the control anew, so the letters that the message speaks
            // of have to be selected once more.
            SelectUnknownLetters(*control);
            return false;
        }
        // The default length SIZE_MAX would turn into -1 as a signed number and refuse every text;
        // the cap at INT_MAX prevents that.
        return ReadText(control).size() <= static_cast<qsizetype>(std::min<size_t>(length, INT_MAX)) ||
               Refuse(number, Format("Enter no more than %zu characters.", length));
    };
    Add(control, {[=, &value] { ShowText(control, ToQt(value), length); }, check,
                  [=, &value] { value = FromQt(ReadText(control)); }});
    Keep(value);
}

void DataExchange::Bind(int number, std::tm& value) {
    auto* edit = Control<QDateTimeEdit>(number);
    auto show = [=, &value] {
        // tm counts years from 1900 and months from 0: 124, 1, 29 is 29 February 2024. A tm
        // without a date has day 0, which makes an invalid QDate that the control ignores.
        edit->setDate(QDate(value.tm_year + 1900, value.tm_mon + 1, value.tm_mday));
        // A tm may hold second 60 for a leap second, which would make the whole QTime invalid.
        edit->setTime(QTime(value.tm_hour, value.tm_min, std::min(value.tm_sec, 59)));
    };
    auto save = [=, &value] {
        edit->interpretText();  // also while somebody types
        const auto sections = edit->displayedSections();
        if (sections & QDateTimeEdit::DateSections_Mask) {
            const QDate date = edit->date();
            value.tm_year = date.year() - 1900;
            value.tm_mon = date.month() - 1;
            value.tm_mday = date.day();
            // Qt counts Monday as 1 up to Sunday as 7, tm has Sunday as 0, and 7 % 7 gives 0.
            value.tm_wday = date.dayOfWeek() % 7;
            value.tm_yday = date.dayOfYear() - 1;
        }
        if (sections & QDateTimeEdit::TimeSections_Mask) {
            const QTime time = edit->time();
            value.tm_hour = time.hour();
            value.tm_min = time.minute();
            value.tm_sec = time.second();
        }
        value.tm_isdst = -1;  // not known for the new time
    };
    Add(edit, {show, {}, save});
    Keep(value);
}

void DataExchange::Bind(int number, std::vector<int>& value) {
    auto* list = Control<QAbstractItemView>(number);
    Add(list, {[=, &value] { ShowRows(list, value); }, {}, [=, &value] { value = ReadRows(list); }});
    Keep(value);
}

void DataExchange::BindButtons(const std::vector<int>& numbers, Get get, Set set) {
    auto* group = new QButtonGroup(&m_window);
    for (int i = 0; int number : numbers) {
        auto* button = Control<QAbstractButton>(number);
        // The id is the button's place in the list, so checkedId gives the value to store at once,
        // -1 when none is chosen.
        group->addButton(button, i++);
        Watch(button);
    }
    auto show = [=] {
        group->setExclusive(false);  // else the chosen button could not be let go
        for (QAbstractButton* button : group->buttons()) button->setChecked(group->id(button) == get());
        group->setExclusive(true);
        // The Tab key leads to the chosen one.
        for (QAbstractButton* button : group->buttons()) {
            // With none chosen, every button takes the Tab key, else the group could not be
            // reached by it.
            const bool takesTab = button->isChecked() || !group->checkedButton();
            button->setFocusPolicy(takesTab ? Qt::StrongFocus : Qt::ClickFocus);
        }
    };
    m_bindings.push_back({show, {}, [=] { set(group->checkedId()); }});
}

void DataExchange::EnableBy(int button, bool isChecked, const std::vector<int>& controls) {
    std::vector<QWidget*> found;
    for (const int number : controls) found.push_back(Control<QWidget>(number));
    new ButtonRule(*Control<QAbstractButton>(button), isChecked, std::move(found));
}

void DataExchange::OnClick(int number, std::function<void()> run) {
    QObject::connect(Control<QAbstractButton>(number), &QAbstractButton::clicked, &m_window, std::move(run));
}

void DataExchange::OnLeft(int number, std::function<void()> run) {
    auto* control = Control<QWidget>(number);
    auto changed = [=, window = &m_window](QWidget* from, QWidget* to) {
        // Nothing runs when the focus leaves the window or the program, moves within the control,
        // or goes to number 2, so that a person who cancels isn't held up by a message.
        const bool stays = !to || to->window() != window->window() || control->isAncestorOf(to) || NumberOf(*to) == 2;
        const bool left = from && (from == control || control->isAncestorOf(from));
        // Queued, so that the change of focus is complete before run opens a window or moves the
        // focus again.
        if (left && !stays) QMetaObject::invokeMethod(window, run, Qt::QueuedConnection);
    };
    // The focus also moves while the window is being destroyed, when the control may have gone before.
    QObject::connect(qApp, &QApplication::focusChanged, control, changed);
}

}  // namespace platform
