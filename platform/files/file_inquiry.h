// A question about files, which a thread beside asks until the answer is yes, however long a folder takes, for whoever
// has to go on meanwhile. It may be answered after the inquiry is gone.
#pragma once

#include <functional>
#include <memory>

#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

namespace platform {

class FileInquiry {
public:
    ~FileInquiry() { End(); }
    void End();

    // From now on this one instead of any other, first after `pause` milliseconds, and so long after each no.
    void Ask(std::function<bool()> question, int pause);
    bool IsOpen() const { return m_isOpen; }
    void Drop();

    bool TakeYes();                       // true once, and then no question is open
    Event& Yes() { return m_work->yes; }  // until the next question

private:
    struct Question {
        std::function<bool()> answer;
        int pause;
    };
    struct Work {
        Event stop;
        Event asked{Event::Auto};
        Event yes;  // to the open question
        Lock lock;
        std::shared_ptr<const Question> open;
        bool isAnswering = false;
    };
    static void AnswerAll(Work& work);
    bool Open(std::shared_ptr<const Question> question);

    std::shared_ptr<Work> m_work = std::make_shared<Work>();
    bool m_isOpen = false;
    Thread m_thread;
};

}  // namespace platform
