// Tells of pictures that a card does not take: the sign has a fault until one is taken, and the event log a run of
// equal errors when it begins, and its length when it ends.
#pragma once

#include <cstdint>

#include "platform/link/device.h"

namespace signservice {

class SignBase;

class WriteErrors {
public:
    explicit WriteErrors(const SignBase& sign) : m_sign(sign) {}

    // How the next picture ended, 0 being well. Those that were taken back (995) do not count.
    void Add(platform::Error error, const platform::Device& card);

    // The card answers a picture when it gets the next one, so it takes two to know that it does again.
    bool IsInDoubt() const { return m_error != 0; }

private:
    void Report(const platform::Device& card) const;

    const SignBase& m_sign;
    platform::Error m_error = 0;  // of the run
    uint32_t m_count = 0;
    bool m_hasTakenOne = false;  // since
};

}  // namespace signservice
