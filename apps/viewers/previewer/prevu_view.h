// The previewer's view: shows a sequence, plays it, and follows what other programs ask for.
#pragma once

#include <array>
#include <string>

#include "apps/viewers/previewer/preview_requests.h"
#include "apps/viewers/previewer/prevu_doc.h"
#include "libs/bulbview/bulb_view.h"
#include "libs/preview/sequence_preview.h"
#include "libs/servicedata/service_data.h"
#include "platform/window/window_timer.h"

namespace previewer {

class CLxPrevuView : public BulbView {
    Q_OBJECT

public:
    explicit CLxPrevuView(QWidget* parent = nullptr);
    ~CLxPrevuView() override;

    void OpenFile(const std::string& path);  // that the person chose; it begins to play by itself
    const std::string& Path() const { return m_document.Path(); }

    void StartPreview();  // from the first frame on
    void StopPreview();   // and shows the frame that stands for the sequence
    bool IsPlaying() const { return m_preview.HasBegun(); }

    bool GetSkipFrames() const { return m_skipsFrames; }  // when the preview is late; holds from the next start on
    void SetSkipFrames(bool skips);

    int32_t MonoColor() const { return m_monoColor; }
    void ChooseMonoColor(int32_t color);
    void ZoomBy(int step);
    void SetScrollToImage();  // the window gets the size of the picture

    std::string Title() const;
    std::array<std::string, 4> Status();  // the frame; how it comes, stays and goes

Q_SIGNALS:
    void Changed();  // title, status or what can be done

private:
    void CheckPreviewRequest();
    void OpenDocument(const std::string& path);
    void InitialUpdate();
    void ShowFrame(int number);
    void ShowPlayed();
    std::string SignType();

    CLxPrevuDoc m_document;
    ServiceData m_liveData;
    PreviewRequests m_requests;
    SequencePreview m_preview;
    PreviewChoice m_choice;

    bool m_skipsFrames;
    int32_t m_monoColor;
    int m_stillFrame = 0;  // what is shown while nothing plays

    platform::WindowTimer m_start;
    platform::WindowTimer m_requestTimer;
};

}  // namespace previewer
