// Files in the folders of other computers, which may not answer for minutes. Whoever has to go on reads them here.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <utility>

#include "platform/time/event.h"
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

// Questions about files that a thread beside answers, however long a folder takes, for whoever has to go on meanwhile.
// An answer may come after the inquiry is gone: a question owns all that it uses.
class FileInquiry {
public:
    ~FileInquiry() { End(); }
    void End();

    void Begin(std::function<bool()> answer);  // while none is open
    bool IsOpen() const { return m_isOpen; }
    void Drop() { m_isWanted = false; }  // nobody wants the answer any more; the question stays open until it is there

    std::optional<bool> Take();  // the answer, once it is there
    platform::Event& Answered() { return m_work->answered; }

private:
    struct Work {
        platform::Event stop;
        platform::Event asked{platform::Event::Auto};
        platform::Event answered;
        std::function<bool()> question;
        bool answer = false;
    };
    const std::shared_ptr<Work> m_work = std::make_shared<Work>();
    bool m_isOpen = false;
    bool m_isWanted = false;
    platform::Thread m_thread;
};

}  // namespace signservice
