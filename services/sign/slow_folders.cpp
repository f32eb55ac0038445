#include "services/sign/slow_folders.h"

#include <algorithm>
#include <string>
#include <vector>

#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/time/lock.h"

namespace signservice {

namespace {

constexpr int kPatience = 3000;  // milliseconds; a database that others hold is given up earlier

struct HeldUp {
    std::string folder;
    platform::Thread work;
};

// Never destroyed: nothing wakes a thread that waits for another computer, and the end of the process must not wait.
struct HeldUpWork {
    platform::Lock lock;
    std::vector<HeldUp> work;
};
HeldUpWork& AllHeldUp() {
    static HeldUpWork& all = *new HeldUpWork;
    return all;
}

void LeaveBehind(std::string folder, platform::Thread work) {
    HeldUpWork& heldUp = AllHeldUp();
    platform::Guard guard(heldUp.lock);
    heldUp.work.push_back({std::move(folder), std::move(work)});
}

}  // namespace

bool DoInFolder(std::string_view path, std::function<void()> work) {
    const std::string folder(path.substr(0, path.size() - platform::FileName(path).size()));
    HeldUpWork& heldUp = AllHeldUp();
    {
        platform::Guard guard(heldUp.lock);
        std::erase_if(heldUp.work, [](const HeldUp& one) { return one.work.HasEnded(); });
        if (std::ranges::any_of(heldUp.work,
                                [&](const HeldUp& one) { return platform::EqualNoCase(one.folder, folder); }))
            return false;
    }
    platform::Thread thread("files", std::move(work));
    if (!thread.Exists()) return false;
    if (thread.Join(kPatience)) return true;
    LeaveBehind(folder, std::move(thread));
    return false;
}

void FileInquiry::End() {
    m_work->stop.Set();
    if (!m_thread.Join(kPatience)) LeaveBehind({}, std::move(m_thread));
}

void FileInquiry::Begin(std::function<bool()> answer) {
    m_work->question = std::move(answer);
    m_isWanted = true;
    m_work->asked.Set();
    const auto answerAll = [work = m_work] {
        while (platform::WaitAny({&work->stop, &work->asked}) != 0) {
            work->answer = work->question();
            work->answered.Set();
        }
    };
    if (!m_thread.Exists()) m_thread = platform::Thread("look at files", answerAll);
    m_isOpen = m_thread.Exists();
}

std::optional<bool> FileInquiry::Take() {
    if (!m_work->answered.IsSet()) return std::nullopt;
    m_work->answered.Reset();
    m_isOpen = false;
    return m_isWanted ? std::optional(m_work->answer) : std::nullopt;
}

}  // namespace signservice
