// The capture service: makes live data, commands and records of what equipment outside says, by the active capture
// files.
#pragma once

#include "platform/service/service_host.h"

namespace captureservice {

class CaptureService : public platform::ServiceHost {
public:
    CaptureService();

protected:
    void ServiceStart(const std::vector<std::string>& arguments) override;
};

}  // namespace captureservice
