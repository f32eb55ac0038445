// The remote service: brings other sites up to date, and knows which are connected.
#pragma once

#include "platform/service/service_host.h"

namespace remoteservice {

class RemoteService : public platform::ServiceHost {
public:
    RemoteService();

protected:
    void ServiceStart(const std::vector<std::string>& arguments) override;
};

}  // namespace remoteservice
