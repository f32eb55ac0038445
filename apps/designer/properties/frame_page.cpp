/*
 * Moves typed text out of the controls and into the frame by way of the page's Leave and Accept,
 * and gathers what the controls hold so that a page can compare two moments.
 */
#include "apps/designer/properties/frame_page.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QLineEdit>
#include <QPlainTextEdit>

namespace designer {

void FramePage::FinishTyping() {
    QWidget* control = focusWidget();
    if (!control || !control->hasFocus()) return;
    // Taking the focus away makes the control end its edit; giving it back lets the person go on
    // typing.
    control->clearFocus();
    control->setFocus();
}

bool FramePage::TakeTyped() {
    FinishTyping();
    if (!m_hasTyped) return true;
    // After a refusal m_hasTyped stays set, so the next call tries again.
    if (!Leave()) return false;
    Accept();
    m_hasTyped = false;
    return true;
}

void FramePage::DataChanged() {
    Page::DataChanged();
    m_hasTyped = true;
    Sequence().SetModified();
}

std::vector<QString> FramePage::Contents() const {
    std::vector<QString> contents;
    for (const QWidget* control : findChildren<QWidget*>()) {
        if (const auto* button = qobject_cast<const QAbstractButton*>(control))
            contents.push_back(QString::number(button->isChecked()));
        else if (const auto* list = qobject_cast<const QComboBox*>(control))
            contents.push_back(list->currentText());
        else if (const auto* line = qobject_cast<const QLineEdit*>(control))
            contents.push_back(line->text());
        else if (const auto* text = qobject_cast<const QPlainTextEdit*>(control))
            contents.push_back(text->toPlainText());
    }
    return contents;
}

}  // namespace designer
