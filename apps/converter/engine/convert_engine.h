// Files become sequences of a sign, many side by side on all processors. What a person is asked or told, and what a
// "No" ends, comes in the order of the files, as if each was begun when the one before it was done: after a "No" to the
// tenth there is no sequence of the eleventh. A sequence appears, or replaces an older one, when it is whole.
//
//     CConvertEngine engine(order, askOverwrite);
//     engine.Convert();  // takes its time; other threads look at GetProgress, and may Cancel
//     if (engine.IsComplete()) Tell("Conversion Complete!");
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "apps/converter/engine/convert_order.h"
#include "libs/datafile/frame_batch.h"
#include "libs/import/import_source.h"
#include "libs/olderfile/lw_sequence.h"
#include "platform/files/slow_folders.h"

namespace converter {

class CConvertEngine {
public:
    struct OverwriteAnswer {
        bool isYes = false;
        bool forAll = false;
    };
    using AskOverwrite = std::function<OverwriteAnswer(const std::string& question)>;

    CConvertEngine(ConvertOrder order, AskOverwrite askOverwrite);
    ~CConvertEngine();

    // Questions and messages come from threads of its own, one at a time.
    void Convert();
    void Cancel() { m_isCancelled = true; }
    const SignSize& Sign() const { return m_order.sign; }

    // After that: something was converted, nothing went wrong, and nobody has ended it.
    bool IsComplete() const { return m_converted > 0 && !m_hasFailed && !HasEnded(); }

    // Then, too: the files that no sequence can be made of. Nothing when somebody has ended it before.
    std::vector<std::string> PassedOver() const;

    struct Progress {
        std::string file;  // the first that isn't done
        std::string status;
        int done = 0;  // frames of that file
        int total = 0;
        int64_t allDone = 0;  // of all files
        int64_t allTotal = 0;
        std::shared_ptr<const std::vector<std::byte>> bulbs;  // the last frame; null when none was made since
    };
    Progress GetProgress();

private:
    struct File;

    void NameSequences();
    void CountSteps();
    bool HasEnded() const { return m_isCancelled || m_isStopped; }

    // Each file goes through both, in its order: as many threads as there are processors make frames, others write
    // them.
    void MakeFiles();
    void FinishFiles();

    // A file has the turn when all before it are done. It needs it for everything that a person notices. False when
    // all has ended by then.
    bool TakeTurn(File& file);
    void PassTurn(File& file);
    bool MayReplace(File& file);
    bool MayReplace(const std::string& path, bool& isAllowed);
    bool AskContinue(const File& file);

    struct Opened {
        std::shared_ptr<ImportSource> source;  // one of them; both are null when it can't be read, and when all has
        std::shared_ptr<CLwSeq> older;         // ended
        std::string problem;
    };
    Opened OpenSource(const File& file, platform::FileWorker& reader) const;

    // What goes wrong becomes the problem of the file.
    void Make(File& file, platform::FileWorker& reader);
    void MakeOfPictures(File& file, platform::FileWorker& reader);
    void MakeOfLwSequence(File& file, platform::FileWorker& reader);
    CaptureSettings SettingsFor(const ImportSource& source) const;
    bool CreateDestination(File& file, CLxSequenceFile& sequence) const;
    bool AddFrames(File& file, CLxSequenceFile& sequence, const FrameBatch::Source& frames);

    void Finish(File& file);
    void SaveAudio(File& file);
    void Save(File& file);

    void AddStill(File& file);
    bool OpenStillSequence();
    void CloseStillSequence();

    void ShowFrame(const std::vector<std::byte>& bulbs);
    void SetStatus(File& file, std::string status);

    const ConvertOrder m_order;
    const AskOverwrite m_askOverwrite;

    size_t m_mostBegun;  // files that are not done yet; those behind a long film are made meanwhile
    std::deque<File> m_files;
    std::atomic<size_t> m_nextToMake = 0;
    std::atomic<size_t> m_nextToFinish = 0;
    std::atomic<size_t> m_turn = 0;  // of the file that has it
    std::atomic<int64_t> m_done = 0;
    std::atomic<int64_t> m_total = 0;
    std::atomic<int> m_converted = 0;
    std::atomic<bool> m_overwritesAll = false;
    std::atomic<bool> m_hasFailed = false;
    std::atomic<bool> m_isStopped = false;
    std::atomic<bool> m_isCancelled = false;

    std::unique_ptr<File> m_stills;  // from the first picture on, where all become one sequence
    CLxSequenceFile m_stillSequence;

    std::mutex m_lock;  // for what is shown
    std::shared_ptr<const std::vector<std::byte>> m_bulbs;
    std::atomic<bool> m_isWatched = false;
};

// All files of a folder, as far as they have no sequence yet, with nobody to ask. Those that are still being written
// are left for the next time. False when something went wrong, which is told.
bool ConvertFolder(const std::string& folder, const std::string& destination);

}  // namespace converter
