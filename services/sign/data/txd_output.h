// Sends the data that sequences carry for other equipment, each at the moment at which its frame is shown.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

namespace signservice {

class CRtdInput;
class SignEventLog;

class CTxdOutput {
public:
    CTxdOutput();
    ~CTxdOutput();

    // 1 to 8. Some outputs send through an input's line.
    bool Start(int index, SignEventLog& log, std::span<CRtdInput> inputs);
    void Stop();

    // Any thread; quick. `due` is a moment of the clock's counter, 0 is at once.
    void Enqueue(std::string_view data, int64_t due);

private:
    struct State;
    std::unique_ptr<State> m_state;
};

}  // namespace signservice
