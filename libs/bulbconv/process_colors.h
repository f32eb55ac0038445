// The master colours of this process, which any thread may change or copy.
#pragma once

#include "libs/bulbconv/master_colors.h"

MasterColors CurrentColors();
