// What a person has chosen for live pictures of a camera.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "common/bulb_layout.h"
#include "libs/import/frame_maker.h"
#include "libs/video/video_capture.h"

namespace designer {

struct VideoChoice {
    // For this sign, with all levels in the middle.
    explicit VideoChoice(const SignSize& sign);

    PictureLevels levels;  // from 0 to 63
    int x = 0;             // of the part that the sign shows
    int y = 0;
    int width;  // of the whole picture
    int height;
    bool keepsAspect = true;
    bool isScaled = true;
    bool showsVideo = false;  // as it comes, and not as the sign will show it
    int rate = 0;             // a row of the list
    int signal = kComposite;
    int standard = kNtsc;
};

// Pictures in a second, to choose from.
const std::array<int, 6>& RatesOf(int standard);
uint32_t RateOf(const VideoChoice& choice);
int IntervalOf(const VideoChoice& choice);       // milliseconds between two pictures
uint32_t HoldTimeOf(const VideoChoice& choice);  // of the frame of a single one, in ticks

struct VideoBounds {
    SignSize sign;
    std::array<VideoLimits, 2> most;  // by standard
};

// What the fields for the position accept.
struct VideoPlaces {
    int mostX = 0;
    int mostY = 0;
};
VideoPlaces PlacesOf(const VideoChoice& choice, const VideoBounds& bounds);

// The nearest choice that is possible: the picture fills the sign, and keeps the shape of the standard if it is to. The
// side that the person has changed last counts.
enum class VideoSide { None, Width, Height };
VideoChoice Fitted(VideoChoice choice, const VideoBounds& bounds, VideoSide changed = VideoSide::None);

// Choices under names.
std::string VideoSetsKey();
bool SaveVideoSet(std::string_view name, const VideoChoice& choice);
VideoChoice LoadVideoSet(std::string_view name, const SignSize& sign);

}  // namespace designer
