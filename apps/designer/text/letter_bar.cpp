/*
 * A row of controls that changes fonts without holding one. A choice of face, size or style goes
 * to the owner as a function that alters a FontRecord, and the owner decides which fonts it is run
 * on; a choice of side goes out as a number. Show is the way back and sets the controls from a
 * font and a justification. It starts no new change, because activated and clicked are signals
 * that Qt sends for what the person does, not for values set by code.
 */
#include "apps/designer/text/letter_bar.h"

#include <QComboBox>
#include <QToolButton>
#include <algorithm>

#include "apps/designer/tools/text_icons.h"
#include "common/record_text.h"
#include "libs/commondlg/font_choice.h"
#include "platform/window/controls.h"
#include "platform/window/icons.h"

namespace designer {

using namespace platform;

LetterBar::LetterBar(const Numbers& numbers, std::function<void(const Change&)> changeFont,
                     std::function<void(int)> justify)
    : m_change(std::move(changeFont)), m_faces(Make<QComboBox>(numbers.face)), m_sizes(Make<QComboBox>(numbers.size)) {
    AddFaces(*m_faces, Faces::Installed);
    m_faces->setToolTip(ToQt("Select Font"));
    m_sizes->setToolTip(ToQt("Font Size"));
    m_sizes->setMinimumContentsLength(4);
    connect(m_faces, &QComboBox::activated, this, [this] { ChangeFace(); });
    connect(m_sizes, &QComboBox::activated, this, [this] {
        m_change([points = m_sizes->currentData().toInt()](FontRecord& font) {
            // A font that has these points already keeps its exact height, in case HeightOf gives
            // another one for the same points.
            if (PointsOf(font.height) != points) font.height = HeightOf(points);
        });
    });
    addWidget(m_faces);
    addWidget(m_sizes);

    const auto add = [this](int number, const char* tip, const char* icon, auto clicked) {
        QToolButton* button = AddButton(number, tip, LineIcon(icon));
        // Qt flips such a button at the click, before the owner hears of it. The three sides do
        // not release each other, so it takes the next Show to raise the former one.
        button->setCheckable(true);
        connect(button, &QToolButton::clicked, this, clicked);
        return button;
    };
    const auto style = [&](int number, const char* tip, const char* icon, uint8_t FontRecord::*effect) {
        // Copies, since the parameters of style are gone when somebody clicks.
        return add(number, tip, icon,
                   [=, this](bool isDown) { m_change([=](FontRecord& font) { font.*effect = isDown; }); });
    };
    m_bold = add(numbers.bold, "Bold", kBoldIcon, [this](bool isDown) {
        m_change([=](FontRecord& font) { font.weight = isDown ? kBoldWeight : kNormalWeight; });
    });
    m_italic = style(numbers.italic, "Italic", kItalicIcon, &FontRecord::italic);
    m_underline = style(numbers.underline, "Underline", kUnderlineIcon, &FontRecord::underline);
    m_strikeOut = style(numbers.strikeOut, "Strikeout", kStrikeOutIcon, &FontRecord::strikeOut);
    addSpacing(8);
    const auto side = [&](int number, const char* tip, const char* icon, int justification) {
        // Each button keeps its own copy of justify, which no member holds and which ends with the
        // constructor.
        return add(number, tip, icon, [=] { justify(justification); });
    };
    m_sides[0] = side(numbers.left, "Left", kLeftIcon, 1);
    m_sides[1] = side(numbers.center, "Center", kCenterIcon, 2);
    m_sides[2] = side(numbers.right, "Right", kRightIcon, 3);
}

QToolButton* LetterBar::AddButton(int number, const char* tip, const QIcon& icon) {
    auto* button = Make<QToolButton>(number);
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::NoFocus);
    button->setToolTip(ToQt(tip));
    button->setIcon(icon);
    addWidget(button);
    return button;
}

void LetterBar::Show(const FontRecord& font, int justification) {
    ShowFace(*m_faces, FieldText(font.face));
    m_sizes->clear();
    for (const int points : SizesOf(FieldText(font.face))) m_sizes->addItem(QString::number(points), points);
    const int points = PointsOf(font.height);
    // A size that the face does not list goes to the end of the list, so that it can be shown.
    // Zero points are not added: findData then gives -1, and the box stays without a choice.
    if (m_sizes->findData(points) < 0 && points > 0) m_sizes->addItem(QString::number(points), points);
    m_sizes->setCurrentIndex(m_sizes->findData(points));
    m_bold->setChecked(font.weight >= kBoldWeight);
    m_italic->setChecked(font.italic);
    m_underline->setChecked(font.underline);
    m_strikeOut->setChecked(font.strikeOut);
    for (int i = 0; i < 3; ++i) m_sides[i]->setChecked(i + 1 == justification);
}

void LetterBar::ChangeFace() {
    const std::string face = FromQt(m_faces->currentText());
    const std::vector<int> sizes = SizesOf(face);
    // The captures are references to locals, so m_change has to run this function before it
    // returns.
    m_change([&](FontRecord& font) {
        SetFieldText(font.face, face);
        font.width = 0;
        // Only a face without styles is held to its list. If that has 5 and 7, a font of 11 points
        // gets 5, and one of 7 keeps its height.
        if (!HasStyles(face) && std::ranges::find(sizes, PointsOf(font.height)) == sizes.end())
            font.height = HeightOf(sizes.front());
    });
}

}  // namespace designer
