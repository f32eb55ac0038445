// The sound of a film as a WAV file, and what to tell when there is none.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/picture/video_sound.h"

// `goOn` hears how much is done, 0 to 100, and ends the work by false. The WAV file is there when it is whole; until
// then an earlier one of that name stays.
platform::SoundResult SaveFilmSound(std::string_view film, std::string_view wave,
                                    const std::function<bool(int percent)>& goOn);

// Of a result other than Saved; for a person who also wanted a frame that names the file.
std::string SoundProblem(platform::SoundResult result, bool wantsTransmitFrame);
