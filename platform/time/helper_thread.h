// Threads of this layer's own: they take no part in turns, and signals pass them by.
#pragma once

#include <functional>
#include <thread>

namespace platform {

std::thread StartHelper(const char* name, std::function<void()> body);

}  // namespace platform
