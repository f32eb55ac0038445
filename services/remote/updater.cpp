#include "services/remote/updater.h"

#include <algorithm>
#include <atomic>
#include <ctime>
#include <utility>

#include "libs/datafile/registry.h"
#include "libs/facades/sign_service.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/service/console.h"
#include "platform/service/dial_up.h"

namespace remoteservice {

namespace {

using platform::ConsoleStatus;
using platform::Guard;

constexpr char kTrialList[] = "c:\\orvid\\Test.DLX";  // carried out as soon as there is such a file
constexpr int kTrialSlot = 3;
constexpr uint64_t kLongestList = 4 << 20;  // takes up to forty times as much memory
constexpr int kRow = 1;                     // of the console

// For a site that gives no sign, in seconds; a large file may take a while to reach its disk.
constexpr int kPatience = 180;
constexpr int kPatienceAtEnd = 10;
constexpr int kPauseAfterGivingUp = 600;
constexpr int kPatienceWithSigns = 60;   // a line may lose the first words to their service, or that starts anew
constexpr int kLookAfterAttempt = 1000;  // milliseconds

// Other services are reached without dialling. Gives the reason of a failure.
std::string DialServiceConnection(const DownloadList& list, platform::PhoneLine& line) {
    const auto holds = [](const std::vector<std::string>& names, const std::string& name) {
        return std::ranges::any_of(names, [&](const auto& one) { return platform::EqualNoCase(one, name); });
    };
    std::vector<std::string> services;
    CLxRegistry::GetRegistryServices(services, list.phoneEntry);
    const bool isDialled = holds(ConfiguredPhoneEntries(), list.phoneEntry) && holds(services, list.service);
    return isDialled ? line.Open(list.phoneEntry) : std::string();
}

std::string FileOfEvents() {
    return platform::StoredPath(platform::RootFolder() / "waiting.lists").value_or("");
}

// A folder that does not answer may still have it, and so may one whose disk comes late: it is empty until then.
bool IsDeleted(std::string_view list) {
    return platform::ReadInTime(list, [path = std::string(list)] {
        platform::FileInfo info;
        return platform::GetInfo(path, info) == platform::kErrorFileNotFound &&
               !platform::Find(platform::Join(platform::FolderOf(path), "*.*")).empty();
    });
}

struct ListFile {
    platform::Error whyClosed = platform::kErrorNoAnswer;  // 0 once it was opened
    platform::Error error = 0;
    std::string text = {};
};

ListFile ReadListFile(const std::string& path) {
    platform::File file;
    ListFile list;
    list.whyClosed = file.Open(path, platform::Access::Read, platform::Share::Read);
    if (list.whyClosed == 0) list.error = platform::ReadWhole(file, list.text, kLongestList);
    return list;
}

// Somebody edits the list, has taken it back, or not put it there yet.
bool IsExpected(platform::Error error) {
    return error == platform::kErrorSharingViolation || platform::IsMissing(error);
}

void StartSchedule(const DownloadList& list, const DownloadCommand& command, const std::function<bool()>& goesOn,
                   Failures& failures) {
    const bool isHere = CLxCmnSS::MachineOf(list.service) == ".";  // as "Local" is
    if (isHere && !platform::EqualNoCase(list.phoneEntry, kLocalNetwork))
        return failures.Add("\"" + list.service + "\" names no computer of \"" + list.phoneEntry + "\".");
    const std::string schedule = SitePath(command.server, ParseUpdatePath(command.path));
    CLxCmnSS signs;
    std::string fault;
    const auto isSound = [&] {
        int32_t faults = 0, needed = 0;
        platform::OutBytes texts(0);
        if (signclient::lxssVerifySchedule(signs.Service(), command.sign, schedule, faults, texts, needed))
            fault = "It could not be checked.";
        else if (faults)
            fault = platform::Format("It has %d faults.", faults);
        return fault.empty();
    };
    for (int left = kPatienceWithSigns; left > 0 && !signs.ConnectService(list.service) && goesOn(); --left)
        platform::Sleep(1000);
    const bool isStarted = signs.On(list.service, [&] {
        return ((command.option != "CHECK" || isSound()) && signs.PlaySchedule(command.sign, schedule)) ||
               signs.FailForSign(command.sign);
    });
    if (!isStarted) failures.Add(schedule + ": " + (signs.GetLastError().empty() ? fault : signs.GetLastError()));
}

}  // namespace

CLxRsUpdater::CLxRsUpdater(Report report) : m_report(std::move(report)) {
    m_events[kTrialSlot].path = kTrialList;
    LoadEvents();
}

void CLxRsUpdater::StartUpdater(platform::Priority priority) {
    ConsoleStatus(0, kRow, "debug");
    m_downLoadThread = {"downloads", [this] { DownLoadThread(); }, platform::Thread::Running, platform::Priority::Low};
    m_lines.Start(priority);
}

bool CLxRsUpdater::Stop(int milliseconds) {
    m_exit.Set();
    return m_lines.Stop(milliseconds) && m_downLoadThread.Join(milliseconds);
}

// --- Download lists

bool CLxRsUpdater::AddDownLoadEvent(std::string_view path, uint32_t timeKey, uint32_t dateKey) {
    Guard guard(m_lock);
    const auto free = std::ranges::find_if(m_events, [](const auto& event) { return event.path.empty(); });
    if (free == m_events.end()) return false;
    *free = {std::string(path), timeKey, dateKey};
    if (KeepEvents()) return true;
    *free = {};
    return false;
}

// Those that wait are kept in a file, a line for each: both keys and the path.
void CLxRsUpdater::LoadEvents() {
    std::string text;
    std::ignore = platform::ReadWhole(FileOfEvents(), text);
    auto slot = m_events.begin();
    for (std::string_view line : platform::Split(text, "\n")) {
        const size_t date = line.find(' ') + 1, path = line.find(' ', date) + 1;
        if (!date || !path || IsDeleted(line.substr(path))) continue;
        slot = std::find_if(slot, m_events.end(), [](const auto& event) { return event.path.empty(); });
        if (slot == m_events.end()) return;
        *slot = {std::string(line.substr(path)), static_cast<uint32_t>(platform::LeadingInt(line)),
                 static_cast<uint32_t>(platform::LeadingInt(line.substr(date)))};
    }
}

bool CLxRsUpdater::KeepEvents() {
    std::string text;
    for (const RsDownLoadEvent& event : m_events)
        if (!event.path.empty() && event.path != kTrialList)
            text += platform::Format("%u %u %s\n", event.timeKey, event.dateKey, event.path.c_str());
    m_areEventsKept = platform::WriteWhole(FileOfEvents(), text) == 0;
    return m_areEventsKept;
}

void CLxRsUpdater::DownLoadThread() {
    while (!m_exit.Wait(1000)) RunDueEvents();
    ConsoleStatus(15, kRow, "Done    ");
}

// Carries out one list, on a thread that may hang for ever in a folder of another computer. So it owns all that it
// touches, and tells that it goes on.
struct CLxRsUpdater::Attempt {
    explicit Attempt(DownloadList what) : list(std::move(what)) {}

    const DownloadList list;
    platform::Event stop;
    std::atomic<int64_t> lastSign = platform::Ticks();
    std::atomic<bool> hasEnded = false;
    platform::PhoneLine line{stop};
    Failures failures;  // the thread's until it has ended

    void Run() {
        CarryOut();
        hasEnded = true;
    }
    void CarryOut();
    bool GoesOn(size_t bytes = 0) {
        lastSign = platform::Ticks();
        return line.Carry(bytes);
    }
};

void CLxRsUpdater::Attempt::CarryOut() {
    if (std::string failure = DialServiceConnection(list, line); !failure.empty()) return failures.Add(failure);
    SiteFiles files([this](size_t bytes) { return GoesOn(bytes); }, failures);
    for (const DownloadCommand& command : list.commands) {
        if (!GoesOn()) {
            failures.Add("The service was stopped.");
            break;
        }
        if (command.startsSchedule)
            StartSchedule(
                list, command, [this] { return GoesOn(); }, failures);
        else
            files.SendItem(command.path, command.server, command.option);
    }
    files.LookAgainAtSent();
    if (std::string failure = line.Close(); !failure.empty()) failures.Add(failure);
}

// False when it gives no sign any more.
bool CLxRsUpdater::AwaitEnd(Attempt& attempt, platform::Thread& thread) {
    for (int64_t stopped = 0; !thread.Join(kLookAfterAttempt);) {
        FindDueEvents();
        const int64_t now = platform::Ticks();
        if (m_exit.IsSet() && !stopped) {
            attempt.stop.Set();
            stopped = now;
        }
        const int64_t silence = now - std::max(attempt.lastSign.load(), stopped);
        if (silence > (stopped ? kPatienceAtEnd : kPatience) * platform::kTicksPerSecond) return false;
    }
    return true;
}

// Nothing when the other site is given up for a while.
std::optional<Failures> CLxRsUpdater::CarryOut(RsDownLoadEvent& slot, DownloadList list) {
    const auto attempt = std::make_shared<Attempt>(std::move(list));
    platform::Thread thread(
        "download", [attempt] { attempt->Run(); }, platform::Thread::Running, platform::Priority::Low);
    if (AwaitEnd(*attempt, thread)) return attempt->failures;
    attempt->stop.Set();
    attempt->line.Close();
    platform::LeaveBehind(std::move(thread));
    slot.givenUp = attempt;
    slot.nextAttempt = platform::Ticks() + kPauseAfterGivingUp * platform::kTicksPerSecond;
    return {};
}

void CLxRsUpdater::FindDueEvents() {
    const std::tm now = platform::LocalTimeNow();
    const auto timeKey = static_cast<uint32_t>(now.tm_hour * 64 + now.tm_min);
    const auto dateKey = static_cast<uint32_t>(((now.tm_year + 1900) * 16 + now.tm_mon + 1) * 32 + now.tm_mday);
    Guard guard(m_lock);
    for (RsDownLoadEvent& slot : m_events) {
        if (slot.path.empty() || timeKey < slot.timeKey || dateKey < slot.dateKey) continue;
        if (slot.timeKey || slot.dateKey) m_areEventsKept = false;
        slot.timeKey = slot.dateKey = 0;
    }
    if (!m_areEventsKept) KeepEvents();
}

// Empty when the slot has none that is to be carried out now.
std::string CLxRsUpdater::DueList(const RsDownLoadEvent& slot) const {
    Guard guard(m_lock);
    const bool isDue = !slot.timeKey && !slot.dateKey;
    const bool isGivenUp = slot.givenUp && (!slot.givenUp->hasEnded || platform::Ticks() < slot.nextAttempt);
    return isDue && !isGivenUp && !m_exit.IsSet() ? slot.path : std::string();
}

// A list that cannot be opened is tried again.
void CLxRsUpdater::RunDueEvents() {
    FindDueEvents();
    for (RsDownLoadEvent& slot : m_events) {
        const std::string path = DueList(slot);
        if (path.empty()) continue;
        if (slot.givenUp && slot.givenUp->failures.count == 0) {
            Forget(slot);  // it has come to its end after all
            continue;
        }
        const ListFile file = platform::ReadInTime(path, [path] { return ReadListFile(path); });
        if (file.whyClosed) {
            if (file.whyClosed != std::exchange(slot.whyClosed, file.whyClosed) && !IsExpected(file.whyClosed))
                m_report(path, platform::ErrorSentence(file.whyClosed) + " It is tried again until it can be opened.");
            continue;
        }

        std::optional<Failures> failures(std::in_place);
        if (file.error)
            failures->Add(path, file.error);
        else if (auto list = ReadDownloadList(file.text))
            failures = CarryOut(slot, std::move(*list));
        else
            failures->Add("It is no download list.");
        if (!failures) {
            m_report(path, "The other site does not answer. It is tried again later.");
            continue;
        }
        if (failures->count && m_exit.IsSet()) {
            m_report(path, "The service was stopped. It carries the list out once more when it starts.");
            return;
        }
        if (failures->count == 1) m_report(path, failures->first);
        if (failures->count > 1)
            m_report(path, platform::Format("%d failures, the first: %s", failures->count, failures->first.c_str()));
        Forget(slot);
    }
}

void CLxRsUpdater::Forget(RsDownLoadEvent& slot) {
    Guard guard(m_lock);
    slot = {};
    KeepEvents();
}

}  // namespace remoteservice
