// A serial line without hardware: programs open it by its stored name, the test has the other end.
#pragma once

#include <string>
#include <string_view>

#include "platform/time/event.h"

namespace platform {

class VirtualLine {
public:
    explicit VirtualLine(std::string_view name);  // "COM2"
    ~VirtualLine();                               // as if it were unplugged
    VirtualLine(const VirtualLine&) = delete;
    VirtualLine& operator=(const VirtualLine&) = delete;

    void Send(std::string_view bytes);

    // Waits for that many bytes; gives fewer when nothing came for ten seconds.
    std::string Receive(size_t size);

    // Waits for something to come and gives what there is; nothing when `stop` is set.
    std::string ReceiveSome(Event& stop);

private:
    std::string m_device;
    int m_end;
    int m_keptOpen;  // without a program at it, the line would count as broken
};

}  // namespace platform
