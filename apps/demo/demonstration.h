// Plays the demonstration on a sign without hardware, from the settings to the lamps.
#pragma once

#include <filesystem>

#include "platform/picture/bitmap.h"

// Makes the sign, starts the sign service, has it play the sequence, and ends it again. The file gets a picture of the
// sign while it shows the first frame. True when the lamps showed what was drawn for it; else the user was told.
bool RunDemonstration(const std::filesystem::path& pictureFile);

// How many lamps show something else than the picture has at their place; all when the sizes differ.
int WrongLamps(const platform::Bitmap& shown, const platform::Bitmap& drawn);
