#include "platform/window/spin_box.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QStyleOptionSpinBox>
#include <algorithm>
#include <climits>

#include "platform/time/clock.h"

namespace platform {

SpinBox::SpinBox(QWidget* parent) : QSpinBox(parent) {
    setRange(INT_MIN, INT_MAX);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void SpinBox::SetStepRange(int low, int high) {
    m_low = low;
    m_high = high;
    updateGeometry();
    update();
}

void SpinBox::SetAcceleration(std::vector<Acceleration> table) {
    m_acceleration = std::move(table);
}

QSize SpinBox::sizeHint() const {
    const int digits = static_cast<int>(std::max(QString::number(m_low).size(), QString::number(m_high).size()));
    const int width = fontMetrics().horizontalAdvance(QString(std::max(digits, 3) + 1, u'0'));
    QStyleOptionSpinBox option;
    initStyleOption(&option);
    const QSize text(width, QSpinBox::sizeHint().height());
    return {style()->sizeFromContents(QStyle::CT_SpinBox, &option, text, this).width(), text.height()};
}

int SpinBox::StepNow() const {
    int step = singleStep();
    const int64_t held = m_heldSince ? (Ticks() - *m_heldSince) / kTicksPerSecond : 0;
    for (const Acceleration& entry : m_acceleration) {
        if (entry.seconds <= held) step = entry.step;
    }
    return step;
}

QValidator::State SpinBox::validate(QString& text, int& cursor) const {
    if (text.contains(u',') || text.contains(u'.')) return QValidator::Intermediate;
    return QSpinBox::validate(text, cursor);
}

void SpinBox::focusOutEvent(QFocusEvent* event) {
    if (!m_keepsTyped || hasAcceptableInput()) return QSpinBox::focusOutEvent(event);
    lineEdit()->event(event);
    QWidget::focusOutEvent(event);
}

void SpinBox::stepBy(int steps) {
    interpretText();
    const int step = steps * StepNow();
    const int64_t next = static_cast<int64_t>(value()) + step;
    setValue(m_hook ? m_hook(value(), step) : static_cast<int>(std::clamp<int64_t>(next, m_low, m_high)));
    selectAll();
}

QAbstractSpinBox::StepEnabled SpinBox::stepEnabled() const {
    if (isReadOnly()) return StepNone;
    if (m_hook || wrapping()) return StepUpEnabled | StepDownEnabled;
    StepEnabled enabled = StepNone;
    if (value() < m_high) enabled |= StepUpEnabled;
    if (value() > m_low) enabled |= StepDownEnabled;
    return enabled;
}

void SpinBox::keyPressEvent(QKeyEvent* event) {
    if (!event->isAutoRepeat()) m_heldSince = Ticks();
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (isEnter && m_keepsTyped && !hasAcceptableInput()) return event->ignore();  // the dialog's button reads it
    QSpinBox::keyPressEvent(event);
}

void SpinBox::keyReleaseEvent(QKeyEvent* event) {
    if (!event->isAutoRepeat()) m_heldSince.reset();
    QSpinBox::keyReleaseEvent(event);
}

void SpinBox::mousePressEvent(QMouseEvent* event) {
    m_heldSince = Ticks();
    QSpinBox::mousePressEvent(event);
}

void SpinBox::mouseReleaseEvent(QMouseEvent* event) {
    m_heldSince.reset();
    QSpinBox::mouseReleaseEvent(event);
}

}  // namespace platform
