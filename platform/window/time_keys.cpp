#include "platform/window/time_keys.h"

#include <QApplication>
#include <QDateTimeEdit>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMouseEvent>

namespace platform {
namespace {

// Once a number is complete, the field goes on to the next one by itself: the separator that is typed then would pass
// over that. And it takes nothing in the place of a selection of several numbers, nor into a number that is complete:
// so a click selects one, and beside the text the first.
class TimeKeys : public QObject {
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject* object, QEvent* event) override {
        if (event->type() == QEvent::MouseButtonRelease) SelectClicked(object, static_cast<QMouseEvent&>(*event));
        if (event->type() != QEvent::KeyPress) return false;
        auto* field = qobject_cast<QDateTimeEdit*>(object);
        const QString typed = static_cast<QKeyEvent*>(event)->text();
        if (!field || typed.isEmpty()) return false;
        const bool hasGoneOn = field == m_field && field->currentSectionIndex() != m_section;
        const bool isSeparator = typed[0].isPrint() && !typed[0].isLetterOrNumber();
        const bool isNumber = typed[0].isDigit();
        if (isNumber && field->findChild<QLineEdit*>()->selectedText() == field->text())
            field->setSelectedSection(field->sectionAt(0));
        m_field = isNumber ? field : nullptr;
        m_section = field->currentSectionIndex();
        return isSeparator && hasGoneOn;
    }

    void SelectClicked(QObject* object, const QMouseEvent& click) {
        auto* edit = qobject_cast<QLineEdit*>(object);
        auto* field = edit ? qobject_cast<QDateTimeEdit*>(edit->parent()) : nullptr;
        if (!field || click.button() != Qt::LeftButton || edit->hasSelectedText()) return;
        const QPoint before = click.position().toPoint() - QPoint(edit->fontMetrics().averageCharWidth(), 0);
        const bool isBeside = edit->cursorPositionAt(before) == edit->text().size();
        field->setSelectedSection(isBeside ? field->sectionAt(0) : field->currentSection());
        m_field = nullptr;
    }

    const QObject* m_field = nullptr;  // in which a digit was typed last
    int m_section = 0;                 // there
};

}  // namespace

void TakeTimeKeys() {
    qApp->installEventFilter(new TimeKeys(qApp));
}

}  // namespace platform
