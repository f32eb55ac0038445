// The camera behind live pictures: opened for a sign, and told what a person has chosen.
#pragma once

#include <QWidget>
#include <atomic>
#include <mutex>
#include <optional>

#include "apps/designer/import/video_choice.h"

namespace designer {

struct OpenedVideo {
    VideoBounds bounds;
    VideoChoice choice;  // with the levels that the camera has
};

// Nothing when there is no camera to be had; the person has been told why. No window waits for it without Cancel.
std::optional<OpenedVideo> OpenVideo(const SignSize& sign, QWidget* parent);
void CloseVideo(QWidget* parent);

const char* TextOf(VideoResult result);  // of a failure

// While it is open.
class VideoDevice {
public:
    void Tell(const VideoChoice& choice);       // from any thread; costs what is new in it
    void ResetNext() { m_isToBeReset = true; }  // before it is told the next choice

private:
    std::mutex m_lock;
    std::optional<VideoChoice> m_told;
    std::atomic<bool> m_isToBeReset = false;
};

}  // namespace designer
