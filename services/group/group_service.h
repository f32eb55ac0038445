// The group service: through it, signs of many computers act as one.
#pragma once

#include "platform/service/service_host.h"

namespace groupservice {

class GroupService : public platform::ServiceHost {
public:
    GroupService();

protected:
    void ServiceStart(const std::vector<std::string>& arguments) override;
};

}  // namespace groupservice
