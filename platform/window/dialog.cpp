#include "platform/window/dialog.h"

#include <QContextMenuEvent>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QStyle>
#include <QWindow>

#include "platform/window/focus_below.h"
#include "platform/window/help.h"

namespace platform {
namespace {

constexpr uint32_t kDialogTopics = 0x20000;

std::string SectionOf(const std::string& place) {
    return "Dialogs\\" + place;
}

QDialogButtonBox::ButtonRole RoleOf(int number) {
    if (number == kOk.number) return QDialogButtonBox::AcceptRole;
    if (number == kCancel.number) return QDialogButtonBox::RejectRole;
    if (number == kHelp.number) return QDialogButtonBox::HelpRole;
    return QDialogButtonBox::ActionRole;
}

// The control that a person means who points at this widget: a label stands for its field, the inside of a control for
// the control.
QWidget* ControlAt(QWidget* widget, const QWidget* dialog) {
    if (auto* label = qobject_cast<QLabel*>(widget); label && !NumberOf(*label)) {
        if (label->buddy()) return label->buddy();
        widget = label->nextInFocusChain();
        while (widget != label && !(widget->focusPolicy() & Qt::TabFocus)) widget = widget->nextInFocusChain();
        return widget == label ? nullptr : widget;
    }
    while (widget && widget != dialog && !NumberOf(*widget)) widget = widget->parentWidget();
    return widget;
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

Dialog::Dialog(int number, std::string_view title, QWidget* parent)
    : QDialog(parent), DataExchange(static_cast<QWidget&>(*this)), m_number(number), m_place(title) {
    setWindowTitle(ToQt(title));
}

Dialog::~Dialog() {
    if (isVisible()) KeepPlace();
}

void Dialog::SetContents(QLayout* contents, std::initializer_list<DialogButton> buttons) {
    m_buttons = new QDialogButtonBox;
    for (const DialogButton& button : buttons) AddButton(button);
    connect(m_buttons, &QDialogButtonBox::accepted, this, [this] { accept(); });
    connect(m_buttons, &QDialogButtonBox::rejected, this, [this] { reject(); });
    connect(m_buttons, &QDialogButtonBox::helpRequested, this, [this] { DefaultWinHelp(); });

    delete layout();
    auto* column = new QVBoxLayout(this);
    column->addStrut(TitleWidth(*this));
    column->addLayout(contents, 1);
    column->addSpacing(column->spacing());
    column->addWidget(m_buttons);
    if (buttons.size() > 0)
        Control<QPushButton>(buttons.begin()->number)->setDefault(true);  // once it is in the dialog
}

QPushButton* Dialog::AddButton(const DialogButton& button) {
    auto* added = m_buttons->addButton(ToQt(button.text), RoleOf(button.number));
    SetNumber(*added, button.number);
    return added;
}

int Dialog::exec() {
    const FocusBelow focus;
    return QDialog::exec();
}

void Dialog::accept() {
    if (SaveData()) QDialog::accept();
}

void Dialog::setVisible(bool visible) {
    if (visible && isHidden() && m_remembers) RestorePlacement(*this, SectionOf(m_place), *m_remembers);
    QDialog::setVisible(visible);
}

void Dialog::showEvent(QShowEvent* event) {
    if (!event->spontaneous()) {
        const QPoint place = pos();
        ShowData();
        if (layout()) layout()->activate();
        // A dialog that has grown by its data would come to stand there without its frame.
        if (testAttribute(Qt::WA_Moved) && !isMaximized()) windowHandle()->setFramePosition(place);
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
    RequestHelp({HelpKind::Topic, m_helpOffset + kDialogTopics + static_cast<uint32_t>(HelpNumber())});
}

void Dialog::HelpFor(QWidget* widget) {
    const QWidget* control = widget ? ControlAt(widget, this) : nullptr;
    const int number = control && control != this ? NumberOf(*control) : 0;
    if (!number) return DefaultWinHelp();
    RequestHelp(
        {HelpKind::Popup, m_helpOffset + (static_cast<uint32_t>(HelpNumber()) << 16) + static_cast<uint32_t>(number)});
}

void Dialog::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_F1) return HelpFor(focusWidget());
    QDialog::keyPressEvent(event);
}

void Dialog::contextMenuEvent(QContextMenuEvent* event) {
    if (m_rightClickHelp) return HelpFor(childAt(event->pos()));
    QDialog::contextMenuEvent(event);
}

}  // namespace platform
