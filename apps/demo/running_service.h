// A service that runs as long as this object lives.
#pragma once

#include <string>

#include "platform/service/service_manager.h"

namespace demo {

class RunningService {
public:
    // Installs it, with its program as it lies now, and starts it. One that was left behind has to end first.
    explicit RunningService(const platform::ServiceEntry& entry);
    ~RunningService();
    RunningService(const RunningService&) = delete;
    RunningService& operator=(const RunningService&) = delete;

    bool Runs() const;

private:
    void Stop() const;

    const std::string m_name;
};

}  // namespace demo
