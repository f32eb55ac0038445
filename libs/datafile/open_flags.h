// How data files are opened.
#pragma once

#include <cstdint>

enum LxOpenFlags : int32_t { LxOpenRead = 1, LxOpenEdit = 2, LxOpenCreate = 3 };
