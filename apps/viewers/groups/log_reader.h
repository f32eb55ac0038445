// Follows the log of the group service, which it writes as common/group_log.h tells.
#pragma once

#include <optional>
#include <string>

#include "platform/time/named.h"

namespace groupmonitor {

class LogReader {
public:
    // The next line that is complete; none while there is nothing new, or no service.
    std::optional<std::string> Next();

private:
    platform::SharedBlock m_log;
    size_t m_offset = 0;
    std::string m_last;  // the line that ends there: where it stands no more, the service has begun anew
};

}  // namespace groupmonitor
