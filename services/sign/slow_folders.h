// Files in the folders of other computers, which may not answer for minutes. Whoever has to go on reads them here.
#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <utility>

#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

namespace signservice {

// Does work on a file and gives true, or gives false after three seconds, and at once while other work is held up in
// the same folder. Then the work ends by itself some day, or with the process, and so it owns all that it touches.
bool DoInFolder(std::string_view path, std::function<void()> work);

// What `read` gives, and an empty result where that takes too long.
template <class Read>
auto ReadInTime(std::string_view path, Read read) {
    const auto result = std::make_shared<decltype(read())>();
    const bool isRead = DoInFolder(path, [result, read = std::move(read)] { *result = read(); });
    return isRead ? std::move(*result) : decltype(read())();
}

// A question about files, which a thread beside asks until the answer is yes, however long a folder takes, for whoever
// has to go on meanwhile. It may be answered after the inquiry is gone, so it owns all that it uses.
class FileInquiry {
public:
    ~FileInquiry() { End(); }
    void End();

    // From now on this one instead of any other, first after `pause` milliseconds, and so long after each no.
    void Ask(std::function<bool()> question, int pause);
    bool IsOpen() const { return m_isOpen; }
    void Drop();

    bool TakeYes();  // true once, and then no question is open
    platform::Event& Yes() { return m_work->yes; }

private:
    struct Question {
        std::function<bool()> answer;
        int pause;
    };
    struct Work {
        platform::Event stop;
        platform::Event asked{platform::Event::Auto};
        platform::Event yes;  // to the open question
        platform::Lock lock;
        std::shared_ptr<const Question> open;
    };
    static void AnswerAll(Work& work);
    void Open(std::shared_ptr<const Question> question);

    const std::shared_ptr<Work> m_work = std::make_shared<Work>();
    bool m_isOpen = false;
    platform::Thread m_thread;
};

}  // namespace signservice
