#include "platform/window/input_rules.h"

#include <QApplication>
#include <QComboBox>
#include <QContextMenuEvent>
#include <QDateTimeEdit>
#include <QDoubleSpinBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMouseEvent>
#include <QRegularExpression>
#include <QScrollBar>
#include <QWindow>
#include <algorithm>

#include "platform/window/key_box.h"

namespace platform {
namespace {

class InputRules : public QObject {
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject* object, QEvent* event) override {
        if (!object->isWidgetType()) return false;
        auto& widget = static_cast<QWidget&>(*object);
        switch (event->type()) {
            case QEvent::Polish:
                if (widget.focusPolicy() == Qt::WheelFocus) widget.setFocusPolicy(Qt::StrongFocus);
                if (qobject_cast<QDoubleSpinBox*>(object)) widget.setLocale(QLocale::c());
                if (auto* line = qobject_cast<QLineEdit*>(object))
                    connect(line, &QLineEdit::textEdited, this, [line](const QString& text) { Tidy(*line, text); });
                return false;
            case QEvent::Wheel:
                if (!IsValue(widget) || widget.hasFocus()) return false;
                event->ignore();  // the page around it scrolls
                return true;
            case QEvent::KeyPress:
                return Takes(widget, static_cast<QKeyEvent&>(*event));
            case QEvent::MouseButtonRelease:
                SelectClicked(widget.parent(), static_cast<const QMouseEvent&>(*event));
                return false;
            default:
                return false;
        }
    }

    // Qt keeps line ends and tabs of pasted texts, and hides them. Only what differs is replaced, as a step of its own:
    // whoever undoes it is on his way to what was there before.
    static void Tidy(QLineEdit& line, const QString& text) {
        static const QRegularExpression atEnds(QStringLiteral("^[\\x01-\\x1F]+|[\\x01-\\x1F]+$"));
        static const QRegularExpression inside(QStringLiteral("[\\x01-\\x1F]+"));
        QString tidy = text.normalized(QString::NormalizationForm_C);
        tidy.remove(atEnds).replace(inside, QStringLiteral(" "));
        if (tidy == text || line.isRedoAvailable()) return;
        const auto start = std::ranges::mismatch(text, tidy).in1 - text.begin();
        const auto most = std::min(text.size(), tidy.size()) - start;
        qsizetype rest = 0;
        while (rest < most && text[text.size() - 1 - rest] == tidy[tidy.size() - 1 - rest]) ++rest;
        line.setSelection(static_cast<int>(start), static_cast<int>(text.size() - rest - start));
        line.insert(tidy.mid(start, tidy.size() - rest - start));
    }

    static bool IsValue(const QWidget& widget) {
        if (qobject_cast<const QAbstractSlider*>(&widget)) return !qobject_cast<const QScrollBar*>(&widget);
        return qobject_cast<const QComboBox*>(&widget) || qobject_cast<const QAbstractSpinBox*>(&widget);
    }

    bool Takes(QWidget& widget, QKeyEvent& key) {
        if (IsUnknownCommand(widget, key)) return key.ignore(), true;
        if (qobject_cast<QDoubleSpinBox*>(&widget) && key.text() == u',') return TypePoint(widget);
        if (auto* time = qobject_cast<QDateTimeEdit*>(&widget)) return IsPassedOver(*time, key.text());
        return widget.isWindow() && OpenMenu(widget, key);
    }

    // Alt with a letter that nothing in the window has. Qt types the letter, in place of what is selected.
    static bool IsUnknownCommand(const QWidget& widget, const QKeyEvent& key) {
        const bool isTyped = !key.text().isEmpty() && key.text()[0].isPrint();
        return isTyped && key.modifiers() & Qt::AltModifier && widget.testAttribute(Qt::WA_InputMethodEnabled) &&
               !qobject_cast<const KeyBox*>(&widget);
    }

    // Numbers have a point everywhere, whatever the desktop's language; there it would only part the thousands.
    static bool TypePoint(QWidget& field) {
        QKeyEvent point(QEvent::KeyPress, Qt::Key_Period, Qt::NoModifier, QStringLiteral("."));
        return QCoreApplication::sendEvent(&field, &point);
    }

    // A key comes to the window once no control has taken it.
    static bool OpenMenu(const QWidget& window, const QKeyEvent& key) {
        if (key.key() != Qt::Key_F10 || key.modifiers() != Qt::ShiftModifier) return false;
        QContextMenuEvent menu(QContextMenuEvent::Keyboard, {}, {});
        return QCoreApplication::sendEvent(window.windowHandle(), &menu);
    }

    // Once a number is complete, the field goes on to the next one by itself: the separator that is typed then would
    // pass over that. And it takes nothing in the place of a selection of several numbers, nor into a complete one.
    bool IsPassedOver(QDateTimeEdit& field, const QString& typed) {
        if (typed.isEmpty()) return false;
        const bool hasGoneOn = &field == m_field && field.currentSectionIndex() != m_section;
        const bool isSeparator = typed[0].isPrint() && !typed[0].isLetterOrNumber();
        const bool isNumber = typed[0].isDigit();
        if (isNumber && field.findChild<QLineEdit*>()->selectedText() == field.text())
            field.setSelectedSection(field.sectionAt(0));
        m_field = isNumber ? &field : nullptr;
        m_section = field.currentSectionIndex();
        return isSeparator && hasGoneOn;
    }

    // So that what is typed next takes its place; beside the text the first number.
    void SelectClicked(QObject* parent, const QMouseEvent& click) {
        auto* field = qobject_cast<QDateTimeEdit*>(parent);
        auto* edit = field ? field->findChild<QLineEdit*>() : nullptr;
        if (!edit || click.button() != Qt::LeftButton || edit->hasSelectedText()) return;
        const QPoint before = click.position().toPoint() - QPoint(edit->fontMetrics().averageCharWidth(), 0);
        const bool isBeside = edit->cursorPositionAt(before) == edit->text().size();
        field->setSelectedSection(isBeside ? field->sectionAt(0) : field->currentSection());
        m_field = nullptr;
    }

    const QObject* m_field = nullptr;  // in which a digit was typed last
    int m_section = 0;                 // there
};

}  // namespace

void TakeInputRules() {
    qApp->installEventFilter(new InputRules(qApp));
}

}  // namespace platform
