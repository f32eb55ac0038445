/*
 * Builds a control for each field of a page that is shown, and carries values between the two. The
 * constructor lays out the controls, binds them to the members of their fields and only then shows
 * the data. While the person edits, DataChanged takes what the controls hold into the fields, lets
 * the page react and refreshes what depends on it; Save stores the data and then runs the caller's
 * check. The place of a field leads both to its entry in m_shown and to the number of its control,
 * so places must not shift while the form is in use.
 */
#include "libs/cmdpages/field_form.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QRegularExpressionValidator>
#include <QSignalBlocker>
#include <QSlider>
#include <algorithm>

#include "platform/window/layout.h"
#include "platform/window/spin_box.h"

using platform::Make;
using platform::SetNumber;
using platform::ToQt;

namespace {

// Takes 64 bits so that a number beyond int is cut to the range before it is narrowed: 1010 in {0,
// 1000} becomes 1000.
int Clamp(int64_t value, Field::Range range) {
    return static_cast<int>(std::clamp<int64_t>(value, range.low, range.high));
}

bool GrowsSideways(const QWidget& widget) {
    return widget.sizePolicy().expandingDirections() & Qt::Horizontal;
}

template <class Box>
Box* WithOptions(Box* box, const Field& field) {
    for (const Field::Option& option : field.options) box->addItem(ToQt(option.shown));
    return box;
}

}  // namespace

FieldForm::FieldForm(CLxCmnPPCmdWizard& page, Events events)
    : DataExchange(static_cast<QWidget&>(*this)), m_page(page), m_events(std::move(events)) {
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    if (!page.m_strCaption.empty()) column->addWidget(new QLabel(ToQt(page.m_strCaption)));
    column->addLayout(MakeRows());
    const bool grows = std::ranges::any_of(
        page.Fields(), [](const Field& field) { return field.kind == Field::List || field.kind == Field::Line; });
    // With neither a list nor a long text to take the spare height, the stretch takes it and keeps
    // the rows together at the top.
    if (!grows) column->addStretch();
    for (size_t place = 0; place < page.Fields().size(); ++place) {
        if (m_shown[place].control) BindField(place);
    }
    ShowData();
    Refresh();
}

// Parts follow each other downwards, and have columns beside each other.
QLayout* FieldForm::MakeRows() {
    auto* parts = new QVBoxLayout;
    QHBoxLayout* part = nullptr;
    QFormLayout* column = nullptr;
    QHBoxLayout* row = nullptr;
    const std::string* group = nullptr;
    // Runs when the next row begins and once more after the loop, since only then is it known
    // which widget ends the row. The stretch keeps narrow controls at the left; a last widget that
    // grows gets none, so that it can fill the row.
    const auto endRow = [&] {
        const QWidget* last = row ? row->itemAt(row->count() - 1)->widget() : nullptr;
        if (last && !GrowsSideways(*last)) row->addStretch();
    };
    for (size_t place = 0; place < m_page.Fields().size(); ++place) {
        const Field& field = m_page.Fields()[place];
        // Comes before the test of isShown: a hidden field gets an entry too, with null pointers,
        // and so m_shown keeps the same places as Fields().
        Shown& shown = m_shown.emplace_back();
        if (!field.isShown) continue;
        if (!group || field.group != *group || field.place == Field::NextColumn || field.place == Field::NextPart) {
            // Only NextColumn stays in the part that is open. A field placed Below whose group
            // differs from the one before starts a new part, as NextPart does.
            if (!part || field.place != Field::NextColumn) parts->addLayout(part = new QHBoxLayout);
            column = new QFormLayout;
            if (part->count() > 0) column->setContentsMargins(fontMetrics().height(), 0, 0, 0);
            group = &field.group;
            if (group->empty()) {
                part->addLayout(column, 1);
            } else {
                part->addWidget(platform::Group(*group, column), 1);
            }
        }
        shown.control = MakeControl(place);
        // A field that stands beside another joins the row of the last shown field, so it needs
        // one before it.
        const bool isBeside = field.place == Field::Beside || field.place == Field::BesideLast;
        if (!isBeside) {
            endRow();
            row = new QHBoxLayout;
            const bool hasLabel = !field.label.empty() && field.kind != Field::Check && field.kind != Field::Opener;
            if (hasLabel) {
                auto* label = new QLabel(ToQt(field.label));
                // The control of a Level is a plain widget around the slider, and the slider has
                // the number. Looking by number first lets the shortcut key of the label reach the
                // slider itself.
                label->setBuddy(platform::FindControl(*shown.control, NumberOf(place)));
                if (!label->buddy()) label->setBuddy(shown.control);
                column->addRow(label, row);
                shown.label = label;
            } else {
                column->addRow(row);
            }
        }
        row->addWidget(shown.control);
        if (isBeside) row->setAlignment(shown.control, field.place == Field::Beside ? Qt::AlignTop : Qt::AlignBottom);
        if (!field.note.empty()) row->addWidget(new QLabel(ToQt(field.note)));
    }
    endRow();
    return parts;
}

QWidget* FieldForm::MakeControl(size_t place) {
    const Field& field = m_page.Fields()[place];
    const int number = NumberOf(place);
    switch (field.kind) {
        case Field::Text:
            return Make<QLineEdit>(number);
        case Field::Digits: {
            auto* edit = Make<QLineEdit>(number);
            edit->setValidator(new QRegularExpressionValidator(QRegularExpression(QStringLiteral("[0-9]*")), edit));
            return edit;
        }
        case Field::Name: {
            // The options are left to Refresh, which compares them with the box each time, because
            // a page may change them while the form is open.
            auto* box = Make<QComboBox>(number);
            platform::TakeTyped(*box);
            box->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
            return box;
        }
        case Field::Number:
            return MakeNumber(field, number);
        case Field::Level:
            return MakeLevel(field, number);
        case Field::Check:
            return Make<QCheckBox>(number, field.label);
        case Field::Choice:
            return WithOptions(Make<QComboBox>(number), field);
        case Field::List: {
            auto* list = WithOptions(Make<QListWidget>(number), field);
            // An empty std::function throws when it is called, so the signal is connected only
            // when there is something to call.
            if (m_events.isDoubleClicked) connect(list, &QListWidget::doubleClicked, this, m_events.isDoubleClicked);
            return list;
        }
        case Field::Buttons:
            return MakeButtons(field, place);
        case Field::Shown: {
            auto* edit = Make<QLineEdit>(number);
            edit->setReadOnly(true);
            // Tab passes by, as there is nothing to type here, but a click still lets the person
            // select and copy the text.
            edit->setFocusPolicy(Qt::ClickFocus);
            return edit;
        }
        case Field::Line: {
            auto* text = Make<QPlainTextEdit>(number);
            text->setReadOnly(true);
            text->setTabChangesFocus(true);
            return text;
        }
        case Field::Opener: {
            auto* button = Make<QPushButton>(number, field.label);
            button->setAutoDefault(false);  // Enter goes on to the next page
            if (m_events.isOpened) connect(button, &QPushButton::clicked, this, m_events.isOpened);
            return button;
        }
    }
    return nullptr;
}

QWidget* FieldForm::MakeNumber(const Field& field, int number) {
    auto* box = Make<platform::SpinBox>(number);
    std::vector<platform::SpinBox::Acceleration> acceleration;
    for (const auto& [seconds, step] : field.acceleration) acceleration.push_back({seconds, step});
    box->SetAcceleration(std::move(acceleration));
    if (field.step) {
        // The hook copies the function and the range, so it does not depend on the field later on.
        // A step that leads past an end stops there: with steps of 0 to 1000, 1005 becomes 1000.
        box->SetStepHook([step = field.step, range = field.steps](int value, int change) {
            return Clamp(step(value, change), range);
        });
    }
    return box;
}

QWidget* FieldForm::MakeLevel(const Field& field, int number) {
    auto* slider = Make<QSlider>(number);
    // The 1 counts both ends: 0 to 1000 gives 1001 / 8 = 125 for a page and between two ticks.
    const int eighth = (field.steps.high - field.steps.low + 1) / 8;
    slider->setOrientation(Qt::Horizontal);
    slider->setRange(field.steps.low, field.steps.high);
    slider->setPageStep(eighth);
    slider->setTickInterval(eighth);
    slider->setTickPosition(QSlider::TicksBelow);

    auto* value = new QLabel;
    value->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    value->setMinimumWidth(value->fontMetrics().horizontalAdvance(QStringLiteral("-0000")));
    // The slider signals only a change. A field that holds the 0 at which the slider already
    // stands would leave the label empty without this.
    value->setNum(field.number);
    connect(slider, &QSlider::valueChanged, value, qOverload<int>(&QLabel::setNum));

    auto* level = new QWidget;
    auto* grid = new QGridLayout(level);
    grid->setContentsMargins({});
    grid->addWidget(slider, 0, 0, 1, 2);
    grid->addWidget(value, 0, 2);
    grid->setColumnStretch(0, 1);
    grid->setColumnStretch(1, 1);
    if (!field.lowEnd.empty()) grid->addWidget(new QLabel(ToQt(field.lowEnd)), 1, 0);
    if (!field.highEnd.empty()) {
        auto* highEnd = new QLabel(ToQt(field.highEnd));
        highEnd->setAlignment(Qt::AlignRight);
        grid->addWidget(highEnd, 1, 1);
    }
    // MakeRows looks at the policy of this outer widget, not at the slider's; as it expands, the
    // row ends without a stretch and the slider gets the width.
    level->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    return level;
}

QWidget* FieldForm::MakeButtons(const Field& field, size_t place) {
    auto* buttons = Make<QWidget>(NumberOf(place));
    auto* column = new QVBoxLayout(buttons);
    column->setContentsMargins({});
    // Each button has a number of its own: option 1 of the field at place 2 has 1003 * 100 + 1 =
    // 100301. The next field begins at 100400, so there is room for 100 options. The common parent
    // makes the buttons exclude each other.
    for (size_t i = 0; i < field.options.size(); ++i)
        column->addWidget(Make<QRadioButton>(NumberOf(place, i), field.options[i].shown));
    return buttons;
}

void FieldForm::BindField(size_t place) {
    Field& field = m_page.Fields()[place];
    const int number = NumberOf(place);
    if (field.kind == Field::Opener) return;
    if (field.kind == Field::Check) return Bind(number, field.isOn);
    if (field.kind == Field::Buttons) {
        std::vector<int> buttons;
        for (size_t i = 0; i < field.options.size(); ++i) buttons.push_back(NumberOf(place, i));
        return BindChoice(buttons, field.number);
    }
    // With a message for too long a text, typing is not limited, so that the person can go too far
    // and read it; without one the control itself stops at longest.
    if (field.IsText()) return Bind(number, field.text, field.tooLong.empty() ? field.longest : SIZE_MAX);
    // What is left here are Number, Level, Choice and List, all of which keep their value in
    // number.
    Bind(number, field.number, field.typed.low, field.typed.high);
    if (field.kind != Field::Number) return;
    auto* box = Control<platform::SpinBox>(number);
    box->SetStepRange(field.steps.low, field.steps.high);
    // The tidied number may lie beyond int, so it is clamped before it goes back into the box. It
    // is not held to the range of the steps, which is for the arrows and the slider.
    if (field.tidy)
        OnLeft(number, [=, tidy = field.tidy] { box->setValue(Clamp(tidy(box->value()), {INT_MIN, INT_MAX})); });
}

bool FieldForm::Save(const std::function<CLxCmnPPCmdWizard::Fault()>& check) {
    // The check comes second because it judges the fields, and they must hold what was entered by
    // then.
    if (!SaveData()) return false;
    const CLxCmnPPCmdWizard::Fault fault = check();
    if (fault.text.empty()) return true;
    const std::deque<Field>& fields = m_page.Fields();
    // Compared by address: the check must point to a field of this very page, not to a copy of it.
    const auto found = std::ranges::find_if(fields, [&](const Field& field) { return &field == fault.field; });
    // A fault without a field of this page goes to the first one. If it belongs to a Shown field
    // at place 2 with its Opener at 3, the loop moves on to 3, which is control 1004.
    size_t place = found == fields.end() ? 0 : static_cast<size_t>(found - fields.begin());
    while (fields[place].kind == Field::Shown && place + 1 < fields.size()) ++place;  // to the button that changes it
    return Refuse(NumberOf(place), fault.text);
}

void FieldForm::DataChanged() {
    // All fields are taken before the page hears of the change, since its Changed may look at
    // several of them at once.
    for (size_t place = 0; place < m_shown.size(); ++place) {
        if (m_shown[place].control) Take(place);
    }
    // True means that the page has other fields, which the controls no longer fit. Then there is
    // no Refresh, and nothing here uses the form after the event, whose receiver has to make a new
    // one.
    if (!m_page.Changed()) return Refresh();
    if (m_events.hasOtherFields) m_events.hasOtherFields();
}

// Reads the controls directly and checks nothing, so a page may see half-typed values in Changed.
// Shown, Line and Opener have no branch, because the person cannot edit them in the form.
void FieldForm::Take(size_t place) {
    Field& field = m_page.Fields()[place];
    const int number = NumberOf(place);
    if (field.kind == Field::Text || field.kind == Field::Digits)
        field.text = platform::FromQt(Control<QLineEdit>(number)->text());
    if (field.kind == Field::Number) field.number = Control<platform::SpinBox>(number)->value();
    if (field.kind == Field::Level) field.number = Control<QSlider>(number)->value();
    if (field.kind == Field::Check) field.isOn = Control<QCheckBox>(number)->isChecked();
    // Qt gives -1 when nothing is chosen, here and for the row of a list, which is also what
    // number means by none.
    if (field.kind == Field::Choice) field.number = Control<QComboBox>(number)->currentIndex();
    if (field.kind == Field::List) field.number = Control<QListWidget>(number)->currentRow();
    if (field.kind == Field::Name) field.text = platform::FromQt(Control<QComboBox>(number)->currentText());
    // While no button is pressed number stays as it was, so a -1 survives until the person
    // chooses.
    for (size_t i = 0; field.kind == Field::Buttons && i < field.options.size(); ++i) {
        if (Control<QRadioButton>(NumberOf(place, i))->isChecked()) field.number = static_cast<int>(i);
    }
}

void FieldForm::Refresh() {
    for (size_t place = 0; place < m_shown.size(); ++place) {
        const Field& field = m_page.Fields()[place];
        const auto [label, control] = m_shown[place];
        if (label) label->setEnabled(field.isEnabled);
        if (control) control->setEnabled(field.isEnabled);
        if (!control || field.kind != Field::Name) continue;
        auto* box = Control<QComboBox>(NumberOf(place));
        QStringList options;
        for (const Field::Option& option : field.options) options << ToQt(option.shown);
        QStringList offered;
        for (int i = 0; i < box->count(); ++i) offered << box->itemText(i);
        // This runs after each change, also while a person types, so a box whose list is still the
        // same is left alone.
        if (options == offered) continue;
        // Clearing and filling the box changes its text for a moment; unblocked signals would
        // report that as if the person had done it.
        const QSignalBlocker quiet(box);
        const QString text = box->currentText();
        box->clear();
        box->addItems(options);
        box->setCurrentIndex(box->findText(text));  // from which the arrow keys go on
        // Has to come last: clear empties the text, and setting an index replaces it, with nothing
        // if the text is not in the list (index -1).
        box->setEditText(text);
    }
}
