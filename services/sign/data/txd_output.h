// Sends the data that sequences carry for other equipment, each at the moment at which its frame is shown.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

namespace signservice {

struct ServiceContext;

class CTxdOutput {
public:
    CTxdOutput();
    ~CTxdOutput();

    bool Start(ServiceContext& service, int index);  // 1 to 8
    void Stop();

    // Any thread; quick. `due` is a moment of the clock's counter, 0 is at once.
    void Enqueue(std::string_view data, int64_t due);

private:
    struct State;
    std::unique_ptr<State> m_state;
};

}  // namespace signservice
