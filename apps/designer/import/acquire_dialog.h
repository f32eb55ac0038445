// Frames out of live pictures: one at a time, or a stretch that is recorded.
#pragma once

#include <QImage>
#include <QStackedWidget>
#include <memory>
#include <vector>

#include "apps/designer/import/made_frames.h"
#include "apps/designer/import/video_device.h"
#include "apps/designer/import/video_panel.h"
#include "apps/designer/import/video_recording.h"
#include "libs/bulbview/bulb_view.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/pictures/pictures.h"
#include "platform/window/window_timer.h"

namespace designer {

class VideoView;

class CDlgAcquireVideo : public CLxCmnDialog {
public:
    enum Number {
        kRecord = 1017,
        kStop = 1020,
        kCountLabel = 1057,
        kZoomIn = 1058,
        kZoomOut = 1059,
        kAccept = 2528,
        kCapture = 2530,
        kCount = 2669,
    };

    // The frames go into `made`, at most so many.
    CDlgAcquireVideo(QWidget* parent, CLxTempSequence& made, int most, const OpenedVideo& video, int32_t monoColor);

    void accept() override {}  // what Enter asks for
    void reject() override;

private:
    // What comes of one look at the camera.
    struct Live {
        VideoResult result = kVideoDone;
        std::vector<std::byte> bulbs;
        platform::Bitmap picture;  // as it came, when that is to be shown
    };

    QLayout* MakeContents();
    void AddCommands();
    void ShowCount();
    void Take(const VideoChoice& choice);
    void Tick();
    void Show(const Live& live);
    void Capture();
    void Record();
    void Stop();
    void Accept();
    void End();

    CaptureChoice m_effects;  // of which only they count
    platform::Commands m_commands{*this};
    MadeFrames m_made;
    const OpenedVideo m_video;
    VideoChoice m_choice;
    bool m_savesSettings = false;
    std::shared_ptr<VideoDevice> m_device;
    std::shared_ptr<VideoRecording> m_recording;
    std::vector<std::byte> m_bulbs;  // on show
    BulbView* m_frame;
    VideoView* m_picture;
    QStackedWidget* m_views;
    VideoPanel* m_panel;
    NewestWork m_work{this};
    platform::WindowTimer m_timer{[this] { Tick(); }};
};

}  // namespace designer
