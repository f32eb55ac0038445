// What there is to choose for a sign font. People read its size in points, at 96 pixels to the inch.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "platform/picture/font.h"

class QComboBox;

inline constexpr int kNormalWeight = 400, kBoldWeight = 700;

int PointsOf(int32_t height);  // of a FontRecord, whose sign doesn't matter
int32_t HeightOf(int points);  // for a FontRecord: of the characters, so below 0

std::vector<int> SizesOf(std::string_view face);  // to offer, in points
bool HasStyles(std::string_view face);            // can be bold or italic

// Lists to choose a face from. One that is not there is shown all the same.
void AddFaces(QComboBox& list, platform::Faces faces);
void ShowFace(QComboBox& list, std::string_view face);
