// The sound of a video file.
#pragma once

#include <functional>

namespace platform {

enum class SoundResult { Saved, Cancelled, NoSound, FormatUnknown, CannotRead, CannotWrite };

// Copies the first sound stream of an AVI file into a WAV file; both are open files. What signs would not play becomes
// plain samples. `goOn` hears how much is done, 0 to 100, and ends the work by false.
SoundResult SaveVideoSound(int video, int wave, const std::function<bool(int percent)>& goOn);

}  // namespace platform
