// Texts that an operator reads from across the room.
#pragma once

#include <QLabel>
#include <string_view>

namespace display {

void Enlarge(QWidget& widget, double times);  // its font, and that of what it holds

// The font, or a smaller one in which the text has room. It stays large enough to be read.
QFont FittingFont(QFont font, const QString& text, QSize room);

// Takes the same room whatever its text: long ones are smaller, or shortened in the middle, and nothing beside it
// moves.
class FittingLabel : public QLabel {
public:
    // As high as so many lines of what it lies in, where its text is so many times as large.
    FittingLabel(int number, double lines, double times = 1);

    void Show(std::string_view text);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void Fit();

    const double m_lines;
    const double m_times;
    QString m_whole;
};

}  // namespace display
