// A message about what is wrong or can't be done.
#pragma once

#include <string>
#include <utility>

#include "platform/base/prompt.h"

inline void Warn(std::string text, std::string caption = {}) {
    platform::Ask({std::move(text), std::move(caption), platform::PromptIcon::Warning});
}
