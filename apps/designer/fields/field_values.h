// What a data field shows and how, value by value, so that several fields can take on one value and keep all others.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "libs/datafile/data_frame.h"
#include "libs/datafile/input_template.h"

namespace designer {

enum class FieldValue {
    Font,       // from 0
    Overlay,    // from 0: on black, then with an outline that wide
    AntiAlias,  // 0 or 1, like all that can be checked
    Input,      // from 0
    Item,
    Length,
    Justification,
    Format,
    TimeZone,  // minutes
    Language,
    Sensor,  // from 0
    ColorFromData,
    FontFromData,
    EffectFromData,
    IsFixedSize,
    IsStretched,
    Height,
    Width,
};

bool HasValue(uint32_t kind, FieldValue value);
int GetValue(const tag_LX_DATA_FLD& field, FieldValue value);

// Fields of kinds without such a value stay as they are. What a field cannot have becomes its usual value.
void SetValue(tag_LX_DATA_FLD& field, FieldValue value, int to);

// Keeps what both kinds have. A field that was not in use, and has no colour that can be seen, becomes white.
void SetKind(tag_LX_DATA_FLD& field, uint32_t kind);

// Another kind and what goes with it, out of a field that had it. Place and looks stay.
void TakeKind(tag_LX_DATA_FLD& field, const tag_LX_DATA_FLD& from);

// As lists show them, by their values.
std::span<const char* const> FormatsOf(uint32_t kind);
inline constexpr const char* kOverlayModes[] = {"Block", "Outline 1", "Outline 2", "Outline 3", "Outline 4"};
inline constexpr const char* kJustifications[] = {"None", "Left", "Center", "Right"};
inline constexpr const char* kSensors[] = {"Sensor 1", "Sensor 2", "Sensor 3", "Sensor 4"};
inline constexpr int kSystemLanguage = 2048;

// --- Fields whose names stand in the template of their input

// Where its data begins in the input's line, for the length that it has. False when the template does not know it.
bool TakeItemNumber(CLxDataFrame& frame, int field, const CLxFileInputTemplate& layout);
// All that the template says of it.
bool TakeTemplateField(CLxDataFrame& frame, int field, const CLxFileInputTemplate& layout);

// Of all fields of an input. Gives a report on those that are longer than in the template, empty when there are none.
std::string UpdateItemNumbers(CLxDataFrame& frame, int input);

}  // namespace designer
