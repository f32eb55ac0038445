/*
 * Builds dialogs around their contents and ties the exchange of data to their life. Being shown
 * restores the place, loads the values into the controls and sets the focus; accepting saves the
 * values and closes only when all of them do; hiding stores the place. SetContents makes the row
 * of buttons and links it to accept, reject and help.
 */
#include "platform/window/dialog.h"

#include <QContextMenuEvent>
#include <QPushButton>
#include <QScreen>
#include <QStyle>
#include <QWindow>

#include "platform/window/focus_below.h"

namespace platform {
namespace {

std::string SectionOf(const std::string& place) {
    return "Dialogs\\" + place;
}

// The role decides which signal of the button box a click sends. Close shares number 2 with Cancel
// and so rejects; ActionRole has no signal that SetContents connects.
QDialogButtonBox::ButtonRole RoleOf(int number) {
    if (number == kOk.number) return QDialogButtonBox::AcceptRole;
    if (number == kCancel.number) return QDialogButtonBox::RejectRole;
    if (number == kHelp.number) return QDialogButtonBox::HelpRole;
    return QDialogButtonBox::ActionRole;
}

// With the icon and the buttons that the desktop puts beside it.
int TitleWidth(const QDialog& dialog) {
    QFont font = dialog.font();
    font.setBold(true);
    constexpr int kBeside = 5;
    return QFontMetrics(font).horizontalAdvance(dialog.windowTitle()) +
           kBeside * dialog.style()->pixelMetric(QStyle::PM_TitleBarHeight);
}

}  // namespace

QToolButton* MakeQuestionMark() {
    auto* button = new QToolButton;
    button->setText(QStringLiteral("?"));
    button->setToolTip(QStringLiteral("Explain what you click next (Shift+F1)"));
    button->setAutoRaise(true);
    // Without focus, a click leaves the field being edited active, and Tab passes the button by.
    button->setFocusPolicy(Qt::NoFocus);
    QObject::connect(button, &QToolButton::clicked, button, ExplainNextClick);
    return button;
}

Dialog::Dialog(int number, std::string_view title, QWidget* parent)
    : QDialog(parent), DataExchange(static_cast<QWidget&>(*this)), m_number(number), m_place(title) {
    setWindowTitle(ToQt(title));
}

Dialog::~Dialog() {
    // Once this destructor has run, hiding no longer reaches hideEvent of this class, so a dialog
    // destroyed while open stores its place here.
    if (isVisible()) KeepPlace();
}

void Dialog::SetContents(QLayout* contents, std::initializer_list<DialogButton> buttons) {
    m_buttons = new QDialogButtonBox;
    for (const DialogButton& button : buttons) AddButton(button);
    connect(m_buttons, &QDialogButtonBox::accepted, this, [this] { accept(); });
    connect(m_buttons, &QDialogButtonBox::rejected, this, [this] { reject(); });
    connect(m_buttons, &QDialogButtonBox::helpRequested, this, [this] { DefaultWinHelp(); });

    // A widget takes no second layout while it has one, so the old one must go first.
    delete layout();
    auto* column = new QVBoxLayout(this);
    column->addStrut(TitleWidth(*this));
    column->addLayout(contents, 1);
    column->addSpacing(column->spacing());
    column->addLayout(Row({MakeQuestionMark(), {m_buttons, 1}}));
    if (buttons.size() > 0)
        Control<QPushButton>(buttons.begin()->number)->setDefault(true);  // once it is in the dialog
}

QPushButton* Dialog::AddButton(const DialogButton& button) {
    // Needs the button box that SetContents makes.
    auto* added = m_buttons->addButton(ToQt(button.text), RoleOf(button.number));
    SetNumber(*added, button.number);
    return added;
}

int Dialog::exec() {
    return RunBeforeOthers(*this, [this] { return QDialog::exec(); });
}

void Dialog::accept() {
    if (SaveData()) QDialog::accept();
}

void Dialog::setVisible(bool visible) {
    if (visible && isHidden()) {
        const QSize title(0, style()->pixelMetric(QStyle::PM_TitleBarHeight));
        if (testAttribute(Qt::WA_Resized)) resize(size().boundedTo(screen()->availableSize() - title));
        if (m_remembers) RestorePlacement(*this, SectionOf(m_place), *m_remembers);
    }
    QDialog::setVisible(visible);
}

void Dialog::showEvent(QShowEvent* event) {
    // Spontaneous events come from the window system, as after minimizing; loading the data then
    // would overwrite what was typed.
    if (!event->spontaneous()) {
        const QPoint place = pos();
        ShowData();
        if (layout()) layout()->activate();
        // A dialog that has grown by its data would come to stand there without its frame.
        if (testAttribute(Qt::WA_Moved) && !isMaximized()) windowHandle()->setFramePosition(place);
        // A control that was given the focus before the dialog opened keeps it.
        focusWidget() ? FocusAndSelect(*focusWidget()) : FocusFirstControl(*this);
    }
    QDialog::showEvent(event);
}

void Dialog::hideEvent(QHideEvent* event) {
    if (!event->spontaneous()) {
        KeepPlace();
        if (focusWidget()) focusWidget()->clearFocus();  // it opens with the first field again
    }
    QDialog::hideEvent(event);
}

void Dialog::KeepPlace() {
    if (m_remembers) SavePlacement(*this, SectionOf(m_place));
}

void Dialog::DefaultWinHelp() {
    OpenHelp(GetHelpTopic());
}

void Dialog::contextMenuEvent(QContextMenuEvent* event) {
    if (m_rightClickHelp) {
        // Null where the click hits no child, so the dialog itself is explained.
        QWidget* control = childAt(event->pos());
        return Explain(control ? *control : *this);
    }
    QDialog::contextMenuEvent(event);
}

}  // namespace platform
