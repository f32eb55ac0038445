#include "apps/video/serial_unit.h"

namespace video {

using platform::Error;

namespace {

constexpr size_t kRoom = 1200;

// Some commands are thought about for long, and others obeyed without a word.
constexpr int kUntilAnswer = 10'000;
constexpr int kBetweenBytes = 50;

}  // namespace

std::string SerialUnit::Open(const std::string& port, int baudRate, int patience) {
    const Error error = m_port.Open(
        port, baudRate,
        {.patience = patience, .untilAnswer = kUntilAnswer, .betweenBytes = kBetweenBytes, .givesTimeFirst = false});
    return error ? SerialFailure(port, error) : std::string();
}

// An exchange that begins while Interrupt looks for one finds the work cancelled.
Error SerialUnit::Exchange(std::string_view command, std::string& answer, const platform::Progress* of) {
    platform::Guard alone(m_port.Lock());
    answer.clear();
    if (of && of->IsCancelled()) return kUnitNotWritten;
    const Error error = m_port.Transact(command, kRoom, "OK", answer);
    if (const size_t echo = answer.find(command); echo != answer.npos) answer.erase(0, echo + command.size());
    return error;
}

void SerialUnit::Interrupt() {
    m_stop.Set();
    platform::Guard untilItEnded(m_port.Lock());
    m_stop.Reset();
}

void SerialUnit::Close() {
    m_stop.Set();
    m_port.Close();
}

}  // namespace video
