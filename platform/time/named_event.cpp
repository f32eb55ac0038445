/*
 * Joins an event of this process to its namesakes in others through two words in shared memory.
 * Objects of one name share a State, whose helper thread sleeps on the bell and, at each ring,
 * releases those who wait here.
 */
#include <atomic>
#include <thread>

#include "platform/time/helper_thread.h"
#include "platform/time/named.h"
#include "platform/time/same_name.h"
#include "platform/time/waits.h"

namespace platform {

// The event proper, which all objects of the name in this process stand for, and a thread that hears the signals of
// other processes.
struct NamedEvent::State {
    struct Shared {
        Word word;
        Word bell;
    };

    State(std::string_view name, Kind kind) : event(kind) {
        if (block.Open("event " + std::string(name), sizeof(Shared))) return;
        auto* shared = reinterpret_cast<Shared*>(block.Data());
        auto& state = *Waits::Of(event);
        state.word = &shared->word;
        state.bell = &shared->bell;
        state.outside = true;
        listener = StartHelper("named event", [this, &state, shared] {
            for (;;) {
                // Read before the release, so that a ring during it leaves the bell different from
                // `heard` and is not slept through.
                uint32_t heard = shared->bell;
                if (ends) return;
                Waits().Release(state);
                Listen(shared->bell, heard);
            }
        });
    }
    ~State() {
        if (!listener.joinable()) return;
        // Set before the ring, so that the listener sees it on waking. The join must come before
        // the block goes, since the listener reads it.
        ends = true;
        Ring(reinterpret_cast<Shared*>(block.Data())->bell);
        listener.join();
    }

    Event event;
    SharedBlock block;
    std::atomic<bool> ends = false;
    std::thread listener;
};

NamedEvent::NamedEvent(std::string_view name, Kind kind) : m_state(OfSameName<State>(name, kind)) {
    Waits::Of(*this) = Waits::Of(m_state->event);
}

NamedEvent::~NamedEvent() = default;

bool NamedEvent::IsShared() const {
    return m_state->block.Data() != nullptr;
}

}  // namespace platform
