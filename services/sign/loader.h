// Takes the requests of a sign, reads sequences, the sequences that they include, and videos, and keeps the ring filled
// with their frames, unpacked and in the order of play.
#pragma once

#include <memory>

#include "platform/time/thread.h"

class CSign;

class Loader {
public:
    explicit Loader(CSign& sign);
    ~Loader();  // the sign's stop event must be set

    bool Start();  // the thread waits for Resume; false when there can be none
    void Resume();
    bool Wait(int milliseconds);

private:
    class Reading;

    CSign& m_sign;
    std::unique_ptr<Reading> m_reading;
    platform::Thread m_thread;
};
