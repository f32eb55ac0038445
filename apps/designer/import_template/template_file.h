// Templates, by which several pictures become one frame. They lie in the data folder.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace designer {

// Where a picture lies on the frame, in bulbs, and what is taken of it, in pixels.
struct CLxTemplateEntry {
    std::string path = {};
    int32_t row = 0;
    int32_t column = 0;
    int32_t height = 0;
    int32_t width = 0;
    int32_t rowOffset = 0;     // left out at the top and at the bottom
    int32_t columnOffset = 0;  // left out on both sides
    int32_t sourceHeight = 0;  // of the picture; 0 until somebody has looked at it
    int32_t sourceWidth = 0;
    bool isEnabled = true;    // kept for the person; the picture is shown in any case
    bool isUnscaled = false;  // taken as it is, from the offsets on

    bool operator==(const CLxTemplateEntry&) const = default;
};

std::string WriteTemplate(const std::vector<CLxTemplateEntry>& entries);
// As far as it makes sense; `isWhole` tells whether that is all.
std::vector<CLxTemplateEntry> ReadTemplate(std::string_view file, bool* isWhole = nullptr);

std::string TemplatePath(std::string_view name);  // "Template1.TIX"
std::vector<std::string> TemplateNames();         // sorted

// "Template1.TIX", or with the first number that is free. Empty when there is none below 1000.
std::string NewTemplateName(const std::vector<std::string>& taken);

}  // namespace designer
