// Keeps other sites up to date. A thread has download lists carried out at their times, one after another: that is to
// dial, copy what the other site lacks, start schedules there and hang up. A site that hangs is given up for a while,
// and the others get their turn.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "libs/datafile/download_list.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"
#include "services/remote/open_lines.h"
#include "services/remote/site_files.h"

namespace remoteservice {

class CLxRsUpdater {
public:
    // Gets a list that was not carried out in full, and why.
    using Report = std::function<void(const std::string& list, const std::string& why)>;

    explicit CLxRsUpdater(Report report);
    ~CLxRsUpdater() { Stop(); }
    CLxRsUpdater(const CLxRsUpdater&) = delete;
    CLxRsUpdater& operator=(const CLxRsUpdater&) = delete;

    void StartUpdater(platform::Priority priority = platform::Priority::Normal);

    // Copies end where they are, and their line is closed. False when that takes longer.
    bool Stop(int milliseconds = platform::kForever);

    // The keys are hour * 64 + minute and (year * 16 + month) * 32 + day. A list is due when the time and the date,
    // each for itself, have come: one for 23:30 of a day that is over waits for the next 23:30. Once it is due it stays
    // so, however long others take before it. It waits over a restart, too, if its file is still there then. False when
    // too many wait, or it can't be remembered.
    bool AddDownLoadEvent(std::string_view path, uint32_t timeKey, uint32_t dateKey);

    OpenLines::Reached Reached() const { return m_lines.Now(); }

private:
    struct Attempt;
    struct RsDownLoadEvent {
        std::string path;      // empty in a free slot
        uint32_t timeKey = 0;  // both are 0 once it is due
        uint32_t dateKey = 0;
        std::shared_ptr<Attempt> givenUp = {};  // the last one, which may still hang
        int64_t nextAttempt = 0;                // a moment of the clock's counter
        platform::Error whyClosed = 0;          // why its file was not opened last time
    };
    void LoadEvents();
    bool KeepEvents();  // under the lock
    void DownLoadThread();
    void FindDueEvents();
    std::string DueList(const RsDownLoadEvent& slot) const;
    void RunDueEvents();
    void Forget(RsDownLoadEvent& slot);
    std::optional<Failures> CarryOut(RsDownLoadEvent& slot, DownloadList list);
    bool AwaitEnd(Attempt& attempt, platform::Thread& thread);

    const Report m_report;

    mutable platform::Lock m_lock;  // guards what follows
    std::array<RsDownLoadEvent, 100> m_events;
    bool m_areEventsKept = true;  // else it is tried again

    platform::Event m_exit;
    platform::Thread m_downLoadThread;
    OpenLines m_lines;
};

}  // namespace remoteservice
