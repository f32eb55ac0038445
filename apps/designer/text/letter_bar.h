// The bar of a dialog with which letters get their face, size and style, and lines their place.
#pragma once

#include <QHBoxLayout>
#include <functional>

#include "platform/picture/font_record.h"

class QComboBox;
class QToolButton;

namespace designer {

class LetterBar : public QHBoxLayout {
public:
    struct Numbers {  // of its controls
        int face, size, bold, italic, underline, strikeOut, left, center, right;
    };
    using Change = std::function<void(platform::FontRecord& font)>;

    // Who hears of a change carries it out, and shows then what there is.
    LetterBar(const Numbers& numbers, std::function<void(const Change&)> changeFont,
              std::function<void(int justification)> justify);

    void Show(const platform::FontRecord& font, int justification);  // 1 left, 2 in the middle, 3 right

    // Another button, with an icon and a tip.
    QToolButton* AddButton(int number, const char* tip, const QIcon& icon);

private:
    void ChangeFace();

    const std::function<void(const Change&)> m_change;
    QComboBox *m_faces, *m_sizes;
    QToolButton *m_bold, *m_italic, *m_underline, *m_strikeOut;
    QToolButton* m_sides[3];
};

}  // namespace designer
