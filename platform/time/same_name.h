// Objects of one name that this process opens several times are one object.
#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

#include <unistd.h>

#include "platform/base/root.h"

namespace platform {

template <class State, class... Arguments>
std::shared_ptr<State> OfSameName(std::string_view name, Arguments... arguments) {
    static std::mutex lock;
    static auto& states = *new std::map<std::string, std::weak_ptr<State>>;
    std::lock_guard guard(lock);
    std::erase_if(states, [](const auto& entry) { return entry.second.expired(); });
    // A process that was forked has the map of its parent, but not its objects.
    auto& known = states[std::to_string(getpid()) + RootFolder().string() + '/' + std::string(name)];
    std::shared_ptr<State> state = known.lock();
    if (!state) known = state = std::make_shared<State>(name, arguments...);
    return state;
}

}  // namespace platform
