// Plays a sequence in a window as a sign would show it: makes each picture when it is due, and has the window show it.
//
//     SequencePreview preview(live, [&] { view.Show(preview.Picture()); }, [&] { … it is over … });
//     preview.Begin(file, path);
//     preview.Go();
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>

#include "libs/playback/preview_engine.h"
#include "libs/playback/preview_pace.h"
#include "platform/window/window_timer.h"

class SequencePreview {
public:
    // `shown` is called for each picture that is to be seen, `ended` when none is left. Both may call End.
    SequencePreview(LiveData& live, std::function<void()> shown, std::function<void()> ended);

    // See CLxPreviewEngine::Begin. The first picture comes with Go.
    void Begin(CLxSequenceFile& file, std::string_view path,
               CLxPreviewEngine::Passes passes = CLxPreviewEngine::Passes::Endless,
               const std::optional<FrameRange>& part = {});
    void End();
    bool HasBegun() const { return m_engine.has_value(); }

    // From where it is, the next picture as soon as its live data are there; when late it may skip some.
    void Go(bool skipsPictures);
    void Pause();

    // While somebody else uses the file, the picture on show stays.
    void SetFileInUse(bool isInUse) { m_isFileInUse = isInUse; }

    // While it has begun.
    std::span<const std::byte> Picture() const { return m_engine->Picture(); }
    const CLxPreviewEngine::Place& Shown() const { return m_engine->Shown(); }
    std::string Title() const;  // for a window, behind the file's name: " <Part.SQX> : 3.00 sec"

private:
    void Step();

    LiveData& m_live;
    const std::function<void()> m_shown, m_ended;
    std::optional<CLxPreviewEngine> m_engine;
    PreviewPace m_pace;
    bool m_skipsPictures = false;
    std::optional<int64_t> m_patience;  // with the data for the first picture: a moment of the clock's counter
    bool m_isFileInUse = false;
    std::shared_ptr<std::atomic<int64_t>> m_runTime;  // milliseconds; below 0 until it is known
    std::set<std::string> m_missingGradients;
    platform::WindowTimer m_step;
    platform::WindowTimer m_refresh;
};
