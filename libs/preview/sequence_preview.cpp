/*
 * Plays a sequence by two timers that fire once: m_step makes the picture that is due and sets
 * itself for the next one, m_refresh has live data asked for ahead of it. Begin must come before
 * Go and Title, as it makes the engine and the run time they use. Pause keeps the engine where it
 * is; End drops it.
 */
#include "libs/preview/sequence_preview.h"

#include <algorithm>
#include <utility>

#include "libs/datafile/registry.h"
#include "libs/playback/run_times.h"
#include "libs/preview/included_file.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"

// Milliseconds
static constexpr int kPatience = 10;
static constexpr int kLongestWait = 300;  // for live data, which a service may never send
static constexpr int kAhead = 100;        // of a picture its data are asked for

SequencePreview::SequencePreview(LiveData& live, std::function<void()> shown, std::function<void()> ended)
    : m_live(live), m_shown(std::move(shown)), m_ended(std::move(ended)), m_step([this] { Step(); }), m_refresh([this] {
          m_live.Refresh();
      }) {}

void SequencePreview::Begin(CLxSequenceFile& file, std::string_view path, CLxPreviewEngine::Passes passes,
                            const std::optional<FrameRange>& part) {
    End();
    const tag_LX_SOS_FRM& start = *file.SosData();
    std::string dataPath;
    CLxRegistry::GetDataPath(dataPath);
    m_engine.emplace(SignSize{start.rows, start.columns, ToSignColor(start.color)}, dataPath, m_live, OpenInTime);
    m_engine->Begin(file, path, passes, part);
    m_missingGradients.clear();

    // New for each Begin and shared with the thread: one left behind by an earlier Begin still has
    // somewhere to write, and its late result never reaches the Title of this file.
    m_runTime = std::make_shared<std::atomic<int64_t>>(-1);
    platform::Thread adding("run time",
                            [time = m_runTime, later = RunTimeLater(file, std::string(path))] { *time = later(); });
    if (!adding.Join(platform::kFolderMoment)) platform::LeaveBehind(std::move(adding));
}

void SequencePreview::End() {
    Pause();
    m_engine.reset();
}

void SequencePreview::Go(bool skipsPictures) {
    m_skipsPictures = skipsPictures;
    m_patience = platform::Ticks() + kLongestWait * platform::kTicksPerMillisecond;
    m_live.Refresh();
    Step();
}

void SequencePreview::Pause() {
    m_step.Stop();
    m_refresh.Stop();
}

void SequencePreview::Step() {
    if (m_isFileInUse) return m_step.StartOnce(kPatience);
    if (m_patience) {
        if (m_live.IsRefreshing() && platform::Ticks() < *m_patience) return m_step.StartOnce(1);
        m_patience.reset();
        m_pace = PreviewPace(m_skipsPictures);
    }
    bool isChanged = false;
    std::optional<int> wait;
    // Without a wait from Next the following picture is made at once. What changed on the way is
    // kept in isChanged, or the picture that is shown in the end might pass for the old one.
    while (!wait) {
        const std::optional<PictureStep> step = m_engine->PlayStep();
        if (!step) return m_ended();
        isChanged |= step->isChanged;
        wait = m_pace.Next(step->time);
    }
    // Set before m_shown, so that an End called there stops this timer as well.
    m_step.StartOnce(*wait);
    // With 250 ms to wait, data are asked for in 150; with 150 to wait, in 100, the least. While
    // pictures follow quickly, a running timer is left alone, or each step would put it off again.
    if (*wait > kAhead || !m_refresh.Runs()) m_refresh.StartOnce(std::max(*wait - kAhead, kAhead));
    if (!isChanged) return;

    // The preview goes on while the message is read, and tells of each picture once.
    const std::string missing = Shown().missingGradient;
    const bool isNews = !missing.empty() && m_missingGradients.insert(missing).second;
    m_shown();
    if (isNews) platform::Ask({"Error loading bitmap " + missing});
}

std::string SequencePreview::Title() const {
    const std::string& included = Shown().included;
    const std::string name = included.empty() ? "" : " <" + std::string(platform::FileName(included)) + ">";
    const int64_t time = *m_runTime;
    return time < 0 ? name : name + platform::Format(" : %4.2f sec", static_cast<double>(time) / 1000);
}
