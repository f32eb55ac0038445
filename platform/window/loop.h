// Joins Qt's loop to the clock of the suite. In real time Qt waits by itself; a driven clock must know that the thread
// of the windows waits, and until when.
#pragma once

#include <cstdint>
#include <functional>

#include "platform/time/blocking.h"

class QObject;

namespace platform {

void JoinLoopToClock();  // once there is an application

void CallInWindows(std::function<void()> call);  // from any thread
void RunNextCall();                              // if there is one; the loop does it by itself

// With a driven clock, calls `ring` for the timer at that moment. A timer has one moment at most.
void SetDrivenTimer(QObject* timer, int64_t due, std::function<void()> ring);
void StopDrivenTimer(QObject* timer);

// Waits for what StartWork began, up to a moment of the clock's counter; false when some of it goes on.
bool FinishWork(int64_t until = kNever);

}  // namespace platform
