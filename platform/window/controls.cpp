/*
 * Finds controls by the numbers in their object names, and moves the focus and the selection among
 * them. WindowOf settles what counts as one window, and FindControl relies on it to leave out the
 * controls of other windows. The functions that deal with the Tab key walk Qt's focus chain, a
 * ring through the whole window, and pick out what lies inside the part.
 */
#include "platform/window/controls.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QDockWidget>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTabBar>
#include <QTextEdit>
#include <QToolBar>
#include <algorithm>
#include <vector>

namespace platform {

void SetNumber(QWidget& control, int number) {
    control.setObjectName(QString::number(number));
}

int NumberOf(const QWidget& control) {
    // A name that isn't a number, such as those Qt gives to its inner widgets, also gives 0.
    return control.objectName().toInt();
}

QWidget* WindowOf(const QWidget& control) {
    QWidget* window = control.window();
    // A floating panel or bar is a window to Qt, so the search goes on from its parent. A dialog
    // is neither of these and stays a window of its own, even with a parent.
    while (window->parentWidget() && (qobject_cast<QDockWidget*>(window) || qobject_cast<QToolBar*>(window)))
        window = window->parentWidget()->window();
    return window;
}

QWidget* FindControl(const QWidget& window, int number) {
    const QString name = QString::number(number);
    // The search goes down into dialogs that have the window as their parent, hence the comparison
    // for each hit.
    for (auto* child : window.findChildren<QWidget*>(name)) {
        if (WindowOf(*child) == WindowOf(window)) return child;
    }
    return nullptr;
}

void MissingControl(const QWidget& window, int number, const char* type) {
    qFatal("\"%s\" has no control %d that is a %s", qUtf8Printable(window.windowTitle()), number, type);
}

void FocusAndSelect(QWidget& control) {
    // A proxy gets the focus in the control's place, so it is also the one whose content has to be
    // selected.
    if (control.focusProxy()) return FocusAndSelect(*control.focusProxy());
    control.setFocus(Qt::TabFocusReason);
    control.window()->setAttribute(Qt::WA_KeyboardFocusChange);  // a button shows its frame only then
    auto* combo = qobject_cast<QComboBox*>(&control);
    // A combo box that isn't editable has no field, and nothing is selected in it.
    if (auto* edit = combo ? combo->lineEdit() : qobject_cast<QLineEdit*>(&control)) edit->selectAll();
    if (auto* spin = qobject_cast<QAbstractSpinBox*>(&control)) spin->selectAll();
}

void FocusFirstControl(QWidget& part) {
    for (QWidget* next = part.nextInFocusChain(); next != &part; next = next->nextInFocusChain()) {
        // A control with a proxy is passed over, since the proxy can be met in the ring itself.
        const bool isField = next->focusPolicy() & Qt::TabFocus && !next->focusProxy() && !qobject_cast<QTabBar*>(next);
        // isVisibleTo asks whether the control would show along with the part, so this works
        // before the window is shown.
        if (isField && part.isAncestorOf(next) && next->isEnabled() && next->isVisibleTo(&part)) {
            return FocusAndSelect(*next);
        }
    }
}

void LeadTabKeyThrough(QWidget& part, QWidget& before) {
    std::vector<QWidget*> controls = {&before};
    for (QWidget* next = part.nextInFocusChain(); next != &part; next = next->nextInFocusChain()) {
        if (part.isAncestorOf(next) && next->focusPolicy() != Qt::NoFocus) controls.push_back(next);
    }
    // The order is set after the walk, because setTabOrder relinks the very chain that is walked.
    // For fields B and C behind A, it links A to B and then B to C.
    for (size_t i = 1; i < controls.size(); ++i) QWidget::setTabOrder(controls[i - 1], controls[i]);
}

void FinishCell() {
    const QWidget* typed = QApplication::focusWidget();
    const QWidget* viewport = typed ? typed->parentWidget() : nullptr;
    // A cell's editor is a child of the viewport, which is a child of the list. As the editor
    // loses the focus to the list, Qt's usual delegate commits the text.
    if (auto* list = viewport ? qobject_cast<QAbstractItemView*>(viewport->parentWidget()) : nullptr) list->setFocus();
}

bool SelectUnknownLetters(QWidget& control) {
    const auto* combo = qobject_cast<QComboBox*>(&control);
    auto* edit = combo ? combo->lineEdit() : qobject_cast<QLineEdit*>(&control);
    auto* plain = qobject_cast<QPlainTextEdit*>(&control);
    auto* rich = qobject_cast<QTextEdit*>(&control);
    const QString text = edit ? edit->text() : plain ? plain->toPlainText() : rich ? rich->toPlainText() : QString();

    // A letter is unknown when the conversion turns it into a question mark that it wasn't before.
    const auto isUnknown = [](QChar letter) { return letter != u'?' && FromQt(QString(letter)) == "?"; };
    const auto first = std::find_if(text.begin(), text.end(), isUnknown);
    // Controls without text end here, too, so below this one of the three pointers is set.
    if (first == text.end()) return false;
    const int start = static_cast<int>(first - text.begin());
    // Takes in all unknown letters that follow directly: in "ab", two unknown letters and "c",
    // start is 2 and end is 4.
    const int end = static_cast<int>(std::find_if_not(first, text.end(), isUnknown) - text.begin());
    if (edit) {
        edit->setSelection(start, end - start);
        return true;
    }
    QTextCursor letters = plain ? plain->textCursor() : rich->textCursor();
    letters.setPosition(start);
    // KeepAnchor leaves the anchor at the start, so the letters between are selected.
    letters.setPosition(end, QTextCursor::KeepAnchor);
    plain ? plain->setTextCursor(letters) : rich->setTextCursor(letters);
    return true;
}

void TakeTyped(QComboBox& choices) {
    // This has to come first: it creates the field along with a default completer, which is taken
    // away below.
    choices.setEditable(true);
    choices.setInsertPolicy(QComboBox::NoInsert);
    choices.setCompleter(nullptr);
}

}  // namespace platform
