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

// What a window is after at the moment. Once it has changed, nobody hears any more what was asked before:
//
//     Topic m_folder{this};
//     …
//     m_folder.Change();
//     InBackground(m_folder, [folder] { return ReadFiles(folder); }, [this](auto files) { ShowFiles(files); });
class Topic {
public:
    explicit Topic(QObject* window) : m_window(window) {}
    Topic(const Topic&) = delete;
    Topic& operator=(const Topic&) = delete;

    void Change() { m_now = std::make_shared<char>(); }

private:
    friend class Listener;

    QObject* const m_window;
    std::shared_ptr<const char> m_now = std::make_shared<char>();
};

// Who hears an answer: a window until it is gone, or until its topic has changed. Made and asked in the thread of the
// windows, and copied to others.
class Listener {
public:
    Listener(QObject* window) : m_window(window) {}
    Listener(const Topic& topic) : m_window(topic.m_window), m_topic(topic.m_now), m_hasTopic(true) {}

    QObject* Window() const { return m_window; }
    bool Listens() const { return m_window && !(m_hasTopic && m_topic.expired()); }

private:
    QPointer<QObject> m_window;
    std::weak_ptr<const char> m_topic;
    bool m_hasTopic = false;
};

// Made in the thread of the windows and copied to other threads. What is posted runs among the events of the windows,
// in the order of the posts, and not at all once nobody listens.
class Post {
public:
    explicit Post(Listener listener) : m_listener(std::move(listener)) {}

    void operator()(std::function<void()> call) const;

    // Waits until the call has run; false when nobody listened. Whoever joins a thread that may be doing this must
    // not do it in the thread of the windows.
    bool AndWait(std::function<void()> call) const;

private:
    Listener m_listener;
};

// Runs `work` aside, then `done` with its result among the events of the windows, if the listener still listens.
// `work` must hold all that it needs: nothing of the window. A window that closes does not wait for it; the end of the
// program does, for some seconds, but not for services. Those are asked through libs/asking/ask_service.h.
template <class Work, class Done>
void InBackground(const Listener& listener, Work work, Done done) {
    StartWork([post = Post(listener), work = std::move(work), done = std::move(done)]() mutable {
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
