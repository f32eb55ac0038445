/*
 * The caller and one thread share a Work: the caller swaps `open` under its lock and sets `asked`,
 * and the thread picks the question up, waits its pause and answers outside the lock. A question
 * can therefore be replaced or dropped while a folder is slow to answer. Yes counts only for the
 * question that is still open.
 */
#include "platform/files/file_inquiry.h"

#include <utility>

#include "platform/files/slow_folders.h"

namespace platform {

void FileInquiry::End() {
    m_work->stop.Set();
    if (!m_thread.Join(kFolderMoment)) LeaveBehind(std::move(m_thread));
    m_thread = {};
}

void FileInquiry::Ask(std::function<bool()> question, int pause) {
    const auto next = std::make_shared<const Question>(std::move(question), pause);
    if (!Open(next)) {  // the thread asks about another folder, which may never tell
        End();
        // The thread left behind keeps the former Work alive and may still write to it, so the new
        // one gets its own.
        m_work = std::make_shared<Work>();
        Open(next);
    }
    m_work->asked.Set();
    if (!m_thread.Exists()) m_thread = Thread("look at files", [work = m_work] { AnswerAll(*work); });
    m_isOpen = m_thread.Exists();
}

void FileInquiry::Drop() {
    if (m_isOpen) Open(nullptr);
}

// False while the thread is busy with an earlier one.
bool FileInquiry::Open(std::shared_ptr<const Question> question) {
    Guard guard(m_work->lock);
    m_work->open = std::move(question);
    m_work->yes.Reset();
    m_isOpen = false;
    return !m_work->isAnswering;
}

bool FileInquiry::TakeYes() {
    if (!m_isOpen || !m_work->yes.IsSet()) return false;
    Drop();
    return true;
}

void FileInquiry::AnswerAll(Work& work) {
    std::shared_ptr<const Question> question;
    for (;;) {
        const int event = WaitAny({&work.stop, &work.asked}, question ? question->pause : kForever);
        if (event == 0) return;
        if (event == kTimeout) {
            {
                Guard guard(work.lock);
                // Set before the slow call, so that Open can tell Ask that this thread is busy.
                work.isAnswering = question == work.open;
            }
            const bool isYes = work.isAnswering && question->answer();
            Guard guard(work.lock);
            work.isAnswering = false;
            // A yes to a question dropped or replaced meanwhile is thrown away.
            if (isYes && work.open == question) {
                work.open.reset();
                work.yes.Set();
            }
        }
        Guard guard(work.lock);
        question = work.open;
    }
}

}  // namespace platform
