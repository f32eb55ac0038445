// The controls of the page for data fields: their numbers, what they stand for, and how they lie.
#pragma once

#include <QFormLayout>
#include <utility>

#include "apps/designer/fields/field_values.h"
#include "libs/bulbdraw/bulb_pixel.h"
#include "libs/playback/field_place.h"

namespace designer::fieldpage {

enum : int {
    kField = 2477,
    kFieldCount = 2476,
    kRow = 2471,
    kColumn = 2472,
    kTextColor = 2480,
    kFont = 2473,
    kInput = 2528,
    kName = 2641,
    kSample = 2640,
    kSortByName = 2854,
    kSortByItem = 2855,
    kFormat = 2494,
    kLanguage = 2491,  // or the sensor, see LanguageOrSensor
    kInsert = 2820,
    kDelete = 2819,
    kDuplicate = 2487,
    kAntiAlias = 2981,
    kAlignTop = 2800,
    kAlignBottom,
    kAlignLeft,
    kAlignRight,
    kSameLength,
    kCenterHorizontally,
    kCenterVertically,
    kSpaceHorizontally,
    kSpaceVertically,
};

// By the numbers of the kinds.
inline constexpr int kKindButtons[] = {2530, 2531, 2532, 2533, 2534, 2536};

// Spin boxes, lists and check boxes. The rows of lists keep the values that they stand for.
using ControlOfValue = std::pair<int, FieldValue>;
inline constexpr ControlOfValue kNumbers[] = {
    {2505, FieldValue::Item}, {2519, FieldValue::Length}, {2911, FieldValue::Height}, {2913, FieldValue::Width}};
inline constexpr ControlOfValue kLists[] = {{kFont, FieldValue::Font},     {2637, FieldValue::Overlay},
                                            {kInput, FieldValue::Input},   {2524, FieldValue::Justification},
                                            {kFormat, FieldValue::Format}, {kLanguage, FieldValue::Language},
                                            {2513, FieldValue::TimeZone}};
inline constexpr ControlOfValue kChecks[] = {{kAntiAlias, FieldValue::AntiAlias}, {2916, FieldValue::IsFixedSize},
                                             {2917, FieldValue::IsStretched},     {2616, FieldValue::ColorFromData},
                                             {2617, FieldValue::FontFromData},    {2618, FieldValue::EffectFromData}};

constexpr FieldValue LanguageOrSensor(uint32_t kind) {
    return kind == kTemperature ? FieldValue::Sensor : FieldValue::Language;
}

QLayout* MakeFieldPlace(const SLxBulbLayout& sign);
QLayout* MakeKindButtons();
QFormLayout* MakeFieldContents();
QLayout* MakeFieldTools();

// Leaves what fields of that kind have, with all that there is to choose for them.
void ShowContentsOf(uint32_t kind, QFormLayout& contents);

}  // namespace designer::fieldpage
