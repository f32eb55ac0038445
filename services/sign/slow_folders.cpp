/*
 * Work on files gets a thread of its own, and the caller waits for it no longer than the patience
 * below. A thread that is late moves to a list that outlives everything else, and while it is
 * there DoInFolder refuses its folder. FileInquiry shares its state with its thread through a
 * shared pointer, so a late answer still finds valid memory.
 */
#include "services/sign/slow_folders.h"

#include <algorithm>
#include <string>
#include <vector>

#include "platform/base/text.h"
#include "platform/files/path.h"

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
    // All before the file name, so "\\NORTH\Data\A.SQX" gives "\\NORTH\Data\". A subfolder counts
    // as another folder.
    const std::string folder(path.substr(0, path.size() - platform::FileName(path).size()));
    HeldUpWork& heldUp = AllHeldUp();
    {
        platform::Guard guard(heldUp.lock);
        // Threads that have ended are cleared away here, which opens their folders again.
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

void FileInquiry::Ask(std::function<bool()> question, int pause) {
    Open(std::make_shared<Question>(std::move(question), pause));
    // Set after the question is in place, so that the thread finds the new one when it wakes. The
    // first Ask makes the thread, and later ones use it again.
    m_work->asked.Set();
    if (!m_thread.Exists()) m_thread = platform::Thread("look at files", [work = m_work] { AnswerAll(*work); });
    m_isOpen = m_thread.Exists();
}

// The thread is not woken. It may ask the old question once more, but that answer no longer
// counts.
void FileInquiry::Drop() {
    if (m_isOpen) Open(nullptr);
}

void FileInquiry::Open(std::shared_ptr<const Question> question) {
    platform::Guard guard(m_work->lock);
    m_work->open = std::move(question);
    m_work->yes.Reset();
    m_isOpen = false;
}

bool FileInquiry::TakeYes() {
    if (!m_isOpen || !m_work->yes.IsSet()) return false;
    Drop();
    return true;
}

void FileInquiry::AnswerAll(Work& work) {
    std::shared_ptr<const Question> question;
    for (;;) {
        const int event = platform::WaitAny({&work.stop, &work.asked}, question ? question->pause : platform::kForever);
        if (event == 0) return;
        // The question is answered without the lock, so Ask and Drop don't wait for a slow folder.
        // After `asked` it is not answered at all: the new question is fetched and its pause
        // begins.
        const bool isYes = event == platform::kTimeout && question->answer();
        platform::Guard guard(work.lock);
        // A yes counts only for the question that is still open, not for one replaced or dropped
        // meanwhile.
        if (isYes && work.open == question) {
            work.open.reset();
            work.yes.Set();
        }
        question = work.open;
    }
}

}  // namespace signservice
