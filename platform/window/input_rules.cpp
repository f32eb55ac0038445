#include "platform/window/input_rules.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QContextMenuEvent>
#include <QDateTimeEdit>
#include <QDoubleSpinBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMessageBox>
#include <QMouseEvent>
#include <QPointer>
#include <QRegularExpression>
#include <QScrollBar>
#include <QStyleHints>
#include <QTabBar>
#include <QWindow>
#include <algorithm>
#include <utility>

#include "platform/window/focus_below.h"
#include "platform/window/key_box.h"
#include "platform/window/program.h"

namespace platform {
namespace {

// X repeats a key that is held by a release and a press of the same moment. While Qt is busy, it takes that for another
// press.
class HeldKeys {
public:
    // Whether a key was sent again to the window, as the repeat that it is.
    bool SendAsRepeat(QObject& window, QEvent& event) {
        const QEvent::Type type = event.type();
        if (type != QEvent::KeyRelease && type != QEvent::ShortcutOverride && type != QEvent::KeyPress) return false;
        const auto& key = static_cast<const QKeyEvent&>(event);
        const std::pair now(key.nativeScanCode(), key.timestamp());
        if (type == QEvent::KeyRelease) m_released = now;
        if (type == QEvent::KeyRelease || key.isAutoRepeat() || !key.timestamp() || now != m_released) return false;
        QKeyEvent repeat(type, key.key(), key.modifiers(), key.nativeScanCode(), key.nativeVirtualKey(),
                         key.nativeModifiers(), key.text(), true, static_cast<quint16>(key.count()));
        repeat.setTimestamp(key.timestamp());
        QCoreApplication::sendEvent(&window, &repeat);
        event.setAccepted(repeat.isAccepted());
        return true;
    }

private:
    std::pair<quint32, quint64> m_released;  // a key, and when that was, in milliseconds
};

// Typing into fields for dates and times.
class DateTyping {
public:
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

private:
    const QObject* m_field = nullptr;  // in which a digit was typed last
    int m_section = 0;                 // there
};

class DoubleClicks {
public:
    // The second half of a double click whose first half has opened or closed a window, or put another control there.
    bool IsForControlBefore(QWidget& control, const QMouseEvent& click) {
        if (click.button() != Qt::LeftButton || click.timestamp() == m_clickTime) return false;  // or for one around it
        const QStyleHints& hints = *QGuiApplication::styleHints();
        const QPoint place = click.globalPosition().toPoint();
        const bool isSecond =
            click.timestamp() - m_clickTime < static_cast<quint64>(hints.mouseDoubleClickInterval()) &&
            (place - m_clickPlace).manhattanLength() <= hints.mouseDoubleClickDistance();
        if (isSecond && &control != m_clicked) return true;
        m_clicked = &control;
        m_clickTime = click.timestamp();
        m_clickPlace = place;
        return false;
    }

private:
    QPointer<const QWidget> m_clicked;  // where a button was pressed last
    quint64 m_clickTime = 0;            // in milliseconds
    QPoint m_clickPlace;                // on the screen
};

// Decimals have a point, and the suite's texts no other digits than these.
static bool HasPlainNumbers(const QWidget& widget) {
    return qobject_cast<const QDoubleSpinBox*>(&widget) ||
           (qobject_cast<const QAbstractSpinBox*>(&widget) && widget.locale().zeroDigit() != QLatin1String("0"));
}

static bool IsTyped(const QWidget& widget, const QKeyEvent& key) {
    return !key.text().isEmpty() && key.text()[0].isPrint() && widget.testAttribute(Qt::WA_InputMethodEnabled);
}

class TextTyping {
public:
    // Whoever is typing has not read the message that comes up meanwhile, and answers it only after a pause.
    bool IsForTextBefore(const QWidget& widget, const QKeyEvent& key) {
        constexpr quint64 kPause = 1000;  // milliseconds
        const bool isMessage = qobject_cast<const QMessageBox*>(widget.window());
        const bool isLate = isMessage && m_time && key.timestamp() - m_time < kPause;
        m_time = isLate || (!isMessage && IsTyped(widget, key)) ? key.timestamp() : 0;
        return isLate;
    }

    void EndWithClick() { m_time = 0; }

private:
    quint64 m_time = 0;  // of a key in a text, if nothing was pressed since; in milliseconds
};

// What comes while the program is busy is carried out together. When a click has chosen from a menu or closed a dialog,
// the next one may be for what is no longer there, or close the document that the dialog was about.
static bool IsTooLate(const QWindow& window, QEvent& event) {
    switch (event.type()) {
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
        case QEvent::ShortcutOverride:
        case QEvent::KeyPress:
            if (window.isVisible() && !IsDialogEnding()) return false;
            event.accept();
            return true;
        case QEvent::Close:
            if (!IsDialogEnding() || Program::IsSessionOver()) return false;
            event.ignore();
            return true;
        default:
            return false;
    }
}

class InputRules : public QObject {
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject* object, QEvent* event) override {
        if (object->isWindowType())
            return IsTooLate(static_cast<QWindow&>(*object), *event) || m_heldKeys.SendAsRepeat(*object, *event);
        if (!object->isWidgetType()) return false;
        auto& widget = static_cast<QWidget&>(*object);
        switch (event->type()) {
            case QEvent::Polish:
                if (widget.focusPolicy() == Qt::WheelFocus) widget.setFocusPolicy(Qt::StrongFocus);
                if (HasPlainNumbers(widget)) widget.setLocale(QLocale::c());
                if (auto* line = qobject_cast<QLineEdit*>(object))
                    connect(line, &QLineEdit::textEdited, this, [line](const QString& text) { Tidy(*line, text); });
                return false;
            case QEvent::Wheel:
                if (!IsValue(widget) || widget.hasFocus()) return false;
                event->ignore();  // the page around it scrolls
                return true;
            case QEvent::ShortcutOverride:
                if (!IsHeldTooLong(widget, static_cast<QKeyEvent&>(*event))) return false;
                event->accept();  // or a command would have it
                return true;
            case QEvent::KeyPress:
                return Takes(widget, static_cast<QKeyEvent&>(*event));
            case QEvent::MouseButtonPress:
            case QEvent::MouseButtonDblClick:
                m_typing.EndWithClick();
                return m_doubleClicks.IsForControlBefore(widget, static_cast<const QMouseEvent&>(*event));
            case QEvent::MouseButtonRelease:
                m_dates.SelectClicked(widget.parent(), static_cast<const QMouseEvent&>(*event));
                return false;
            case QEvent::WindowBlocked:  // by a dialog: nobody tells a button any more that the mouse has let go of it
                if (auto* button = qobject_cast<QAbstractButton*>(object)) button->setDown(false);
                return false;
            case QEvent::Timer:  // of a slider that steps while it is held: it may have been let go of in a dialog
                if (qobject_cast<QAbstractSlider*>(object) && !QGuiApplication::mouseButtons()) LetGo(*object);
                return false;
            default:
                return false;
        }
    }

    static void LetGo(QObject& slider) {
        QMouseEvent release(QEvent::MouseButtonRelease, {}, {}, Qt::LeftButton, Qt::NoButton, Qt::NoModifier);
        QCoreApplication::sendEvent(&slider, &release);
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
        return qobject_cast<const QComboBox*>(&widget) || qobject_cast<const QAbstractSpinBox*>(&widget) ||
               qobject_cast<const QTabBar*>(&widget);
    }

    bool Takes(QWidget& widget, QKeyEvent& key) {
        if (IsHeldTooLong(widget, key) || m_typing.IsForTextBefore(widget, key)) return true;
        if (IsUnknownCommand(widget, key)) return key.ignore(), true;
        if (qobject_cast<QDoubleSpinBox*>(&widget) && key.text() == u',') return TypePoint(widget);
        if (auto* time = qobject_cast<QDateTimeEdit*>(&widget)) return m_dates.IsPassedOver(*time, key.text());
        if (auto* list = qobject_cast<QAbstractItemView*>(&widget)) return SelectsFirstRow(*list, key);
        return widget.isWindow() && OpenMenu(widget, key);
    }

    // Or whoever opens a dialog would confirm it, too, and whoever closes it that behind it. A second cut would take
    // the place of the first one on the clipboard.
    static bool IsHeldTooLong(const QWidget& widget, const QKeyEvent& key) {
        const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
        const bool hasLines = widget.inputMethodHints() & Qt::ImhMultiLine;
        const bool moves = key.matches(QKeySequence::Cut) || key.matches(QKeySequence::Paste);
        return key.isAutoRepeat() && ((isEnter && !hasLines) || key.key() == Qt::Key_Escape || moves);
    }

    // Alt with a letter that nothing in the window has. Qt types the letter, in place of what is selected.
    static bool IsUnknownCommand(const QWidget& widget, const QKeyEvent& key) {
        return IsTyped(widget, key) && key.modifiers() & Qt::AltModifier && !qobject_cast<const KeyBox*>(&widget);
    }

    // Numbers have a point everywhere, whatever the desktop's language; there it would only part the thousands.
    static bool TypePoint(QWidget& field) {
        QKeyEvent point(QEvent::KeyPress, Qt::Key_Period, Qt::NoModifier, QStringLiteral("."));
        return QCoreApplication::sendEvent(&field, &point);
    }

    // A list that nobody has used yet has the focus on its first row and nothing selected: Down would lead past that
    // row, and Home nowhere. Grids have their own keys.
    static bool SelectsFirstRow(QAbstractItemView& list, const QKeyEvent& key) {
        const bool goesOn = key.key() == Qt::Key_Down || key.key() == Qt::Key_Up || key.key() == Qt::Key_Home;
        const QModelIndex current = list.currentIndex();
        if (!goesOn || key.modifiers() || list.tabKeyNavigation() || !current.isValid() ||
            list.selectionModel()->hasSelection())
            return false;
        list.setCurrentIndex(current);
        return list.selectionModel()->hasSelection();
    }

    // A key comes to the window once no control has taken it.
    static bool OpenMenu(const QWidget& window, const QKeyEvent& key) {
        if (key.key() != Qt::Key_F10 || key.modifiers() != Qt::ShiftModifier) return false;
        QContextMenuEvent menu(QContextMenuEvent::Keyboard, {}, {});
        return QCoreApplication::sendEvent(window.windowHandle(), &menu);
    }

    HeldKeys m_heldKeys;
    DateTyping m_dates;
    DoubleClicks m_doubleClicks;
    TextTyping m_typing;
};

}  // namespace

void TakeInputRules() {
    qApp->installEventFilter(new InputRules(qApp));
}

}  // namespace platform
