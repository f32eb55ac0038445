// What a service does with "-install" and "-remove" on its command line.
#pragma once

#include <functional>
#include <string>

namespace platform {

struct ServiceDescription;

// They print what they do, and give why it can't be done, for people to read; empty when it is done. `installed` makes
// what the service needs beside its program.
std::string InstallService(const ServiceDescription& service, const std::function<void()>& installed);
std::string RemoveService(const ServiceDescription& service);

}  // namespace platform
