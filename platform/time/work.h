// Work aside that outlasts whoever began it. A program that ends waits for it with JoinWork.
#pragma once

#include <functional>

#include "platform/time/blocking.h"

namespace platform {

// Runs in a thread of its own. The work must hold all that it needs. What goes on until its owner goes has an `end`, by
// which EndWork tells it that there will be none.
void StartWork(std::function<void()> work, std::function<void()> end = {});
void EndWork();

// Waits for all that was begun, up to a moment of the clock's counter; false when some of it goes on. `meanwhile` is
// called again and again for what the work may wait for itself.
bool JoinWork(int64_t until = kNever, const std::function<void()>& meanwhile = {});

}  // namespace platform
