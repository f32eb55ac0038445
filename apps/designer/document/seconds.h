// Times as people type them in seconds, and as frames store them in ticks.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace designer {

// "1.50", or "1/30" for a part of one. What is no time counts as none. `rounding` is added first, in seconds.
uint32_t TicksOf(std::string_view text, double rounding = 0.004);

double SecondsOf(uint32_t ticks);

std::string HoldText(uint32_t ticks);  // "1.50"; below a tenth "1/30"

}  // namespace designer
