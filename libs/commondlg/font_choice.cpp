/*
 * Converts between font record heights and points, and fills lists with the faces and sizes to
 * choose from. FixedHeights decides between two kinds of face: one with heights of its own offers
 * just those sizes and no styles, any other gets the common sizes and styles.
 */
#include "libs/commondlg/font_choice.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QScrollBar>
#include <algorithm>
#include <cstdlib>

#include "platform/base/text.h"
#include "platform/window/qt_text.h"

// A pixel is 15 twentieths of a point.
int PointsOf(int32_t height) {
    // Rounds to the nearest point, in 64 bits so that even the lowest int32_t has a magnitude: -13
    // gives 205 / 20 = 10.
    return static_cast<int>((std::llabs(height) * 15 + 10) / 20);
}

int32_t HeightOf(int points) {
    // Adding 7 before dividing by 15 rounds to the nearest pixel: 10 points give -207 / 15 = -13.
    return -(points * 20 + 7) / 15;
}

namespace {

// Empty for faces of any size.
std::span<const int> FixedHeights(std::string_view face) {
    const auto faces = platform::FontFaces();
    auto found = std::ranges::find_if(faces, [=](auto& known) { return platform::EqualNoCase(known.name, face); });
    return found == faces.end() ? std::span<const int>() : found->heights;
}

}  // namespace

std::vector<int> SizesOf(std::string_view face) {
    std::vector<int> sizes;
    for (int height : FixedHeights(face)) sizes.push_back(PointsOf(height));
    // A face that FixedHeights doesn't know gets these as well.
    if (sizes.empty()) sizes = {8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72};
    return sizes;
}

bool HasStyles(std::string_view face) {
    return FixedHeights(face).empty();
}

void AddFaces(QComboBox& list, platform::Faces faces) {
    constexpr int kUsualLength = 12;  // some installed ones have names thrice as long
    for (const std::string& face : platform::FaceNames(faces)) list.addItem(platform::ToQt(face));
    list.setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    list.setMinimumContentsLength(kUsualLength);
    // The closed box is kept narrow, so the open list is widened to its longest name. This has to
    // follow the adding of the names.
    list.view()->setMinimumWidth(list.view()->sizeHintForColumn(0) +
                                 list.view()->verticalScrollBar()->sizeHint().width());
}

void ShowFace(QComboBox& list, std::string_view face) {
    const QString name = platform::ToQt(face);
    list.setPlaceholderText(name);
    // Without a match the index becomes -1, and the placeholder set above shows the name instead.
    list.setCurrentIndex(list.findText(name, Qt::MatchFixedString));
}
