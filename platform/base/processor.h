// What the machine can do, for those who fit their work to it.
#pragma once

#include <cstdint>

namespace platform {

uint32_t ProcessorMegahertz();  // 0 when it is not known

}  // namespace platform
