// How other threads and slow work reach the windows. Windows live in one thread, which must never wait for a machine
// that may not answer.
#pragma once

#include <QObject>
#include <QPointer>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

#include "platform/time/work.h"

namespace platform {

// Made in the thread of the windows and copied to other threads. What is posted runs among the events of the windows,
// in the order of the posts, and not at all once the owner is gone.
class Post {
public:
    explicit Post(QObject* owner) : m_owner(owner) {}

    void operator()(std::function<void()> call) const;

    // Waits until the call has run; false when the owner was gone. Whoever joins a thread that may be doing this must
    // not do it in the thread of the windows.
    bool AndWait(std::function<void()> call) const;

private:
    QPointer<QObject> m_owner;
};

// Runs `work` aside, then `done` with its result among the events of the windows, unless the owner is gone by then.
// `work` must hold all that it needs: nothing of the window. A window that closes does not wait for it; the end of the
// program does, for some seconds, but not for services. Those are asked through libs/asking/ask_service.h.
template <class Work, class Done>
void InBackground(QObject* owner, Work work, Done done) {
    StartWork([post = Post(owner), work = std::move(work), done = std::move(done)]() mutable {
        if constexpr (std::is_void_v<decltype(work())>) {
            work();
            post(std::move(done));
        } else {
            auto result = std::make_shared<decltype(work())>(work());
            post([result, done = std::move(done)]() mutable { done(std::move(*result)); });
        }
    });
}

}  // namespace platform
