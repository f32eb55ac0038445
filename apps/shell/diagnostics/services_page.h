// Shows the services of the suite on this computer, and switches them.
#pragma once

#include "apps/shell/service_control.h"
#include "platform/window/lists.h"
#include "platform/window/pages.h"
#include "platform/window/window_timer.h"

namespace shell {

// What the list shows of one service. The row borrows the service by pointer, so that object must
// outlive the list.
struct ServiceRow {
    const SuiteService* service;
    std::string displayName;
    platform::ServiceState state;

    // Rows with another state differ, even for the same service.
    bool operator==(const ServiceRow&) const = default;
};

class ServicesPage : public platform::Page {
public:
    enum { kServiceList = 1001, kStart, kStop, kRestart };

    ServicesPage();

    void Enter() override;

private:
    void ShowServices();
    void EnableButtons();
    // `change` is a plain function pointer, so a lambda that captures cannot be passed.
    void Switch(bool (*change)(std::string_view name), bool stops);

    platform::List<ServiceRow>* m_list;
    platform::WindowTimer m_timer;
};

}  // namespace shell
