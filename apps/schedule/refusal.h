// Why something that a person wants cannot be, for a message box.
#pragma once

#include <optional>
#include <string>

#include "platform/base/prompt.h"

namespace schedule {

enum class Field { None, Kind, File, Start, Stop, First, Last };

struct Refusal {
    std::string text;
    std::string caption;
    Field field = Field::None;  // of a dialog, that is wrong
};

// Nothing stands for what is all right: if (Refused(CheckTimes(start, stop))) return;
inline bool Refused(const std::optional<Refusal>& refusal) {
    if (refusal) platform::Ask({refusal->text, refusal->caption, platform::PromptIcon::Warning});
    return refusal.has_value();
}

}  // namespace schedule
