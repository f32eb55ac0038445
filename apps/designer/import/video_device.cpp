/*
 * Opens the frame grabber for a sign, passes it the choices and closes it again. OpenVideo reads
 * the size limits and the present levels from the driver and returns them as a first, fitted
 * choice. From then until CloseVideo, VideoDevice::Tell sends choices and remembers the last one,
 * so that unchanged signal settings and levels are not sent again.
 */
#include "apps/designer/import/video_device.h"

#include <utility>

#include "platform/base/prompt.h"
#include "platform/window/progress.h"

namespace designer {

using namespace platform;

// Used for reading in OpenVideo and for sending in Tell, so a level added here takes part in both.
static constexpr std::pair<VideoAdjustment, int PictureLevels::*> kLevels[] = {
    {kVideoRed, &PictureLevels::red},
    {kVideoGreen, &PictureLevels::green},
    {kVideoBlue, &PictureLevels::blue},
    {kVideoWhite, &PictureLevels::white},
    {kVideoHue, &PictureLevels::hue},
    {kVideoSaturation, &PictureLevels::saturation},
    {kVideoBrightness, &PictureLevels::brightness},
    {kVideoContrast, &PictureLevels::contrast},
};

const char* TextOf(VideoResult result) {
    switch (result) {
        case kNoVideoHardware:
            return "No video frame grabber hardware detected.";
        case kVideoIsOpen:
            return "Video frame grabber already in use by another program.";
        case kVideoBroken:
            return "Video frame grabber hardware error.";
        default:
            return "Can not open video frame grabber driver.";
    }
}

std::optional<OpenedVideo> OpenVideo(const SignSize& sign, QWidget* parent) {
    struct Opened {
        VideoResult result;
        OpenedVideo video;
        bool isCancelled = false;
    };
    const auto open = [sign](Progress& progress) {
        Opened opened{LxvidOpen(), {{sign, {}}, VideoChoice(sign)}};
        // Any result but zero is a failure, and there is nothing to close then.
        if (opened.result) return opened;
        LxvidSetSignSize(sign);
        LxvidGetMaxVidSize(opened.video.bounds.most[kNtsc], opened.video.bounds.most[kPal]);
        for (const auto& [adjustment, level] : kLevels) {
            // Starts in the middle, which remains if the driver leaves the value alone.
            uint32_t value = kNeutralVideoLevel;
            LxvidGetAdjust(adjustment, value);
            opened.video.choice.levels.*level = static_cast<int>(value);
        }
        opened.video.choice = Fitted(opened.video.choice, opened.video.bounds);
        opened.isCancelled = progress.IsCancelled();
        // After Cancel the caller gets nothing and so has no reason to call CloseVideo; the driver
        // has to be closed here.
        if (opened.isCancelled) LxvidClose();
        return opened;
    };
    const auto opened = RunWithProgress(parent, "Acquire Video", open);
    if (!opened || opened->isCancelled) return {};
    if (opened->result) return Ask({TextOf(opened->result), "", PromptIcon::Error}), std::nullopt;
    return opened->video;
}

void CloseVideo(QWidget* parent) {
    RunWithProgress(parent, "Acquire Video", [](Progress&) { return LxvidClose(); });
}

void VideoDevice::Tell(const VideoChoice& choice) {
    // Held over all the driver calls, so choices from two threads do not mix and m_told matches
    // what was sent last.
    const std::lock_guard guard(m_lock);
    // Reads and clears the request in one step: a ResetNext that comes during the reset counts for
    // the next choice.
    if (m_isToBeReset.exchange(false)) LxvidResetHW();
    // Before the first choice everything counts as new.
    const auto isNew = [&](auto VideoChoice::*value) { return !m_told || (*m_told).*value != choice.*value; };
    if (isNew(&VideoChoice::standard) || isNew(&VideoChoice::signal))
        LxvidSetSignalType(static_cast<uint32_t>(choice.standard), static_cast<uint32_t>(choice.signal));
    LxvidSetVidSize(static_cast<uint32_t>(choice.width), static_cast<uint32_t>(choice.height), choice.isScaled);
    // Size and position are sent each time, without a comparison. The driver takes y before x.
    LxvidSetVidPos(static_cast<uint32_t>(choice.y), static_cast<uint32_t>(choice.x));
    for (const auto& [adjustment, level] : kLevels)
        if (!m_told || m_told->levels.*level != choice.levels.*level)
            LxvidSetAdjust(adjustment, static_cast<uint32_t>(choice.levels.*level));
    m_told = choice;
}

}  // namespace designer
