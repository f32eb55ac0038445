// Pictures and films become frames of a sign: everything that a program needs for it. README.md tells where to start.
#pragma once

#include "libs/import/capture_area.h"
#include "libs/import/frame_maker.h"
#include "libs/import/import_run.h"
#include "libs/import/import_sets.h"
#include "libs/import/import_sound.h"
#include "libs/import/import_source.h"
#include "libs/import/picture_effects.h"
#include "libs/import/picture_kinds.h"
