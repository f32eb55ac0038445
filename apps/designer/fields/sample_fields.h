// The fields of a data frame while they are laid out: sample texts and pictures, where and as the sign will show the
// live ones.
#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <vector>

#include "libs/datafile/data_frame.h"
#include "libs/playback/field_canvas.h"

namespace designer {

// Fields count from 0. Texts of inputs are as long as the field.
std::string GetFieldSampleText(const CLxDataFrame& frame, int field);

class SampleFields {
public:
    SampleFields(const SignSize& sign, std::string dataPath);

    // Onto the frame's bulbs, which differ only in `changed` from those of the call before. Gives where the result
    // does. It costs what has changed.
    platform::Rect Draw(const CLxDataFrame& frame, std::span<const std::byte> bulbs, const platform::Rect& changed);
    std::span<const std::byte> Picture() const { return m_picture; }

    // Of each field, by its number; empty for one that is not in use. With an outline it takes one bulb more on each
    // side.
    const std::vector<platform::Rect>& Areas() const { return m_areas; }

private:
    struct Field {
        tag_LX_DATA_FLD record{};
        platform::FontRecord font;
        std::string text;
        int64_t fileTime = 0;  // of a picture

        bool isDue = false;
        FieldPlace place;
        FieldPicture picture;
    };

    bool Update(Field& field, const CLxDataFrame& frame, int number);
    void Measure(Field& field);
    platform::Rect AreaOf(const Field& field) const;

    const SignSize m_sign;
    const std::string m_dataPath;
    std::vector<std::byte> m_picture;
    FieldCanvas m_canvas;
    std::vector<Field> m_fields;
    std::vector<platform::Rect> m_areas;
};

}  // namespace designer
