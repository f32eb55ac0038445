// A whole number with arrows. The arrows keep to a range, grow quicker the longer they are held, and may step in ways
// of their own; what is typed may be any number, and whoever reads it judges it. Nobody parts thousands here: "1,5" and
// "1.5" can be typed, but are no whole numbers.
#pragma once

#include <QSpinBox>
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

namespace platform {

class SpinBox : public QSpinBox {
    Q_OBJECT

public:
    explicit SpinBox(QWidget* parent = nullptr);

    void SetStepRange(int low, int high);

    struct Acceleration {
        int seconds;  // that an arrow has been held
        int step;
    };
    void SetAcceleration(std::vector<Acceleration> table);  // by rising seconds

    // The next value from the present one and the step, which is negative downwards. Its result is final.
    using StepHook = std::function<int(int value, int step)>;
    void SetStepHook(StepHook hook) { m_hook = std::move(hook); }

    // For readers that refuse what is no number: it stays when the focus leaves, else the former number comes back.
    void KeepWhatIsTyped() { m_keepsTyped = true; }

    QSize sizeHint() const override;  // has room for the range
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    QValidator::State validate(QString& text, int& cursor) const override;
    void fixup(QString&) const override {}  // Qt would take the signs out
    void focusOutEvent(QFocusEvent* event) override;
    void stepBy(int steps) override;
    StepEnabled stepEnabled() const override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    int StepNow() const;

    int m_low = 0;
    int m_high = 100;
    std::vector<Acceleration> m_acceleration;
    StepHook m_hook;
    bool m_keepsTyped = false;
    std::optional<int64_t> m_heldSince;  // ticks
};

}  // namespace platform
