// Plays the demonstration on a sign without hardware, from the settings to the lamps.
#pragma once

#include <filesystem>
#include <vector>

#include "platform/picture/bitmap.h"

namespace demo {

// Both make the sign, start the sign service, have it play the sequence, and end it again. When they give false, the
// user was told why.

// The file gets a picture of the sign while it shows the first frame. True when the lamps showed what was drawn for it.
bool PictureDemonstration(const std::filesystem::path& pictureFile);

// Starts the programs, and goes on until the user has closed their windows, or asks this process to end. On a worn sign
// some modules have aged and single lamps are dead, for those who try calibration and diagnostics.
enum class Lamps { New, Worn };
bool WatchDemonstration(const std::vector<std::filesystem::path>& programs, Lamps lamps = Lamps::New);

// How many lamps show something else than the picture has at their place; all when the sizes differ.
int WrongLamps(const platform::Bitmap& shown, const platform::Bitmap& drawn);

}  // namespace demo
