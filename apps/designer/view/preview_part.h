// Plays the sequence in its own window as a sign would show it. Until that is over nobody can change the sequence.
#pragma once

#include <QObject>
#include <span>

#include "apps/designer/command_rows.h"
#include "apps/designer/view/view_part.h"
#include "libs/preview/sequence_preview.h"
#include "libs/servicedata/service_data.h"

namespace designer {

enum PreviewCommand {
    kPreview = 6106,
    kPreviewRange = 33032,
    kStopPreview = 32807,
    kPausePreview = 32809,
};

class PreviewPart : public ViewPart {
public:
    explicit PreviewPart(CLxeditView& view);
    ~PreviewPart() override;

    static std::span<const CommandRow> Rows();

    ServiceData& LiveData() { return m_liveData; }

    bool MayLeave() override { return !m_isShown; }
    bool Press(const PointerPlace&) override { return IsOn(); }
    bool Key(const QKeyEvent&) override { return IsOn(); }
    std::optional<QCursor> Cursor(const PointerPlace&) const override {
        return IsOn() ? std::optional<QCursor>(Qt::ArrowCursor) : std::nullopt;
    }

private:
    bool IsOn() const { return m_preview.HasBegun(); }

    void Start(const std::optional<FrameRange>& part = {});
    void WatchWindows();
    void AskForRange();
    void Pause();
    void Stop();

    ServiceData m_liveData;
    SequencePreview m_preview;
    bool m_isShown = false;              // else the frame is, also while the preview is paused
    int m_frame = 1;                     // on show before the preview, and after it
    std::unique_ptr<QObject> m_watcher;  // of the windows beside this one
};

}  // namespace designer
