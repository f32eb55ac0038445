// The sign services that programs offer to the person: that of this computer, others in the network, and those that are
// reached by dialling.
#pragma once

#include "apps/shell/config/config_page.h"

namespace shell {

struct KnownService {
    std::string name = {};        // "Local", in older settings also ".", or a computer
    std::string type = "Local";   // "Network", "Dial-up"
    std::string phoneEntry = {};  // of the phone book, for "Dial-up"

    bool operator==(const KnownService&) const = default;
};

// What is wrong with a service, for the person to read; empty when nothing is.
std::string ServiceFault(const KnownService& service);

class SignServicesPage : public ConfigListPage {
public:
    enum { kServices = 1001, kAdd, kEdit, kDelete };
    enum { kServiceName = 1001, kType, kAddress, kPhoneEntry, kConfigureEntry };  // of the dialog for one

    SignServicesPage();

private:
    void AddService();
    void EditService();
    void DeleteService();
    void ShowServices();

    platform::List<KnownService>* m_list;
};

}  // namespace shell
