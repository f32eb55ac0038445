// The fields for what is chosen about live pictures.
#pragma once

#include <QWidget>
#include <functional>

#include "apps/designer/import/video_choice.h"

class LevelSliders;

namespace designer {

class VideoPanel : public QWidget {
public:
    enum Number {
        kKeepAspect = 1009,
        kHeight = 1053,
        kWidth = 1054,
        kLeft = 1055,
        kTop = 1056,
        kComposite = 2614,
        kShowVideo = 2616,
        kSVideo = 2621,
        kNtsc = 2622,
        kPal = 2623,
        kScaleVideo = 2635,
        kRate = 2641,
    };

    // `changed` hears of what the person changes, which is possible then.
    VideoPanel(const VideoBounds& bounds, std::function<void(const VideoChoice&)> changed);

    void Set(const VideoChoice& choice);
    void SetRecording(bool isRecording);  // then only the levels can be changed

private:
    void AddHandlers();
    void Change(const VideoChoice& choice, VideoSide side = VideoSide::None);

    const VideoBounds m_bounds;
    const std::function<void(const VideoChoice&)> m_changed;
    VideoChoice m_choice;
    QWidget* m_fields;
    LevelSliders* m_levels;
};

}  // namespace designer
