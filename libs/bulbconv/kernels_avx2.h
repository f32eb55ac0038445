// Kernels that take 32 bulbs at a time.
#pragma once

#include "libs/bulbconv/kernels.h"

const Kernels* Avx2Kernels();  // none where the processor lacks the instructions
