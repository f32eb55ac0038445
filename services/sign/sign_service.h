// The sign service: owns the signs of this computer from its start to its end.
#pragma once

#include "platform/service/service_host.h"

namespace signservice {

class SignService : public platform::ServiceHost {
public:
    SignService();

protected:
    void ServiceStart(const std::vector<std::string>& arguments) override;
    void Installed() override;
};

}  // namespace signservice
