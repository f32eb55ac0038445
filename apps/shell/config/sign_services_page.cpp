#include "apps/shell/config/sign_services_page.h"

#include <QComboBox>
#include <QLineEdit>
#include <algorithm>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace shell {

using namespace platform;

namespace {

constexpr char kLocal[] = "Local", kNetwork[] = "Network", kDialUp[] = "Dial-up", kLocalNetwork[] = "Local Network";
constexpr const char* kTypes[] = {kLocal, kNetwork, kDialUp};
constexpr size_t kLongestName = 255;

std::string GroupOf(const KnownService& service) {
    return service.type == kDialUp ? service.phoneEntry : kLocalNetwork;
}

// Those of the local network first.
std::vector<std::string> Groups() {
    std::vector<std::string> groups;
    CLxRegistry::EnumerateKeys(CLxRegistry::BuildRegistryKey("Sign Control", "Services"), groups);
    std::ranges::stable_partition(groups, [](const std::string& group) { return EqualNoCase(group, kLocalNetwork); });
    return groups;
}

std::vector<KnownService> ReadServices() {
    std::vector<KnownService> services;
    for (const std::string& group : Groups()) {
        std::vector<std::string> names;
        CLxRegistry::GetRegistryServices(names, group);
        for (const std::string& name : names) {
            KnownService service{name, "", EqualNoCase(group, kLocalNetwork) ? "" : group};
            CLxRegistry::GetRegistryServiceType(service.type, name, group);
            services.push_back(std::move(service));
        }
    }
    return services;
}

std::string ShownName(const KnownService& service) {
    return service.name == "." ? kLocal : service.name;
}

// A service and how it is reached go by each other: "Local" is this computer.
void FitType(QLineEdit& name, QComboBox& type) {
    std::string text(Trim(FromQt(name.text())));
    if (text == "." || EqualNoCase(text, kLocal)) text = kLocal;
    name.setText(ToQt(text));
    if (text.empty()) return;
    const bool isLocal = text == kLocal, isLocalType = type.currentIndex() == 0;
    if (isLocal != isLocalType) type.setCurrentIndex(isLocal ? 0 : 1);
}

bool EditService(KnownService& service, std::string_view caption, QWidget* parent) {
    CLxCmnDialog dialog(130, caption, parent);
    auto* name = Make<QLineEdit>(SignServicesPage::kServiceName);
    name->setMinimumWidth(name->fontMetrics().averageCharWidth() * 40);
    auto* type = Make<QComboBox>(SignServicesPage::kType);
    for (const char* text : kTypes) type->addItem(ToQt(text));
    auto* phoneEntry = Make<QComboBox>(SignServicesPage::kPhoneEntry);
    phoneEntry->setEditable(true);
    for (const std::string& group : Groups())
        if (!EqualNoCase(group, kLocalNetwork)) phoneEntry->addItem(ToQt(group));
    dialog.SetContents(Column(
        {Form({{"Enter new &service name:", name}, {"Connection &Type:", type}, {"&Phone Book Entry:", phoneEntry}}),
         Stretch()}));
    KnownService edited = service;
    dialog.Bind(SignServicesPage::kServiceName, edited.name, kLongestName);
    dialog.Bind(SignServicesPage::kType, edited.type);
    dialog.Bind(SignServicesPage::kPhoneEntry, edited.phoneEntry, kLongestName);
    dialog.Check([&] {
        FitType(*name, *type);
        const KnownService shown{FromQt(name->text()), FromQt(type->currentText()), FromQt(phoneEntry->currentText())};
        const std::string fault = ServiceFault(shown);
        return fault.empty() || dialog.Refuse(SignServicesPage::kServiceName, fault);
    });
    dialog.OnLeft(SignServicesPage::kServiceName, [&] { FitType(*name, *type); });
    const auto enable = [&] { phoneEntry->setEnabled(type->currentIndex() == 2); };
    QObject::connect(type, &QComboBox::currentIndexChanged, &dialog, enable);
    enable();
    if (dialog.exec() != QDialog::Accepted) return false;
    if (edited.type != kDialUp) edited.phoneEntry.clear();
    service = edited;
    return true;
}

void Store(const KnownService& service) {
    ReportWriting(CLxRegistry::SetRegistryServiceType(service.type, service.name, GroupOf(service)), "Sign Control");
}

}  // namespace

std::string ServiceFault(const KnownService& service) {
    if (service.name.empty()) return "The service name cannot be blank.";
    if (service.name.find('\\') != service.name.npos || (service.name == kLocal) != (service.type == kLocal))
        return "The connection type is not valid for the specified service name.";
    const bool isEntry = !service.phoneEntry.empty() && !EqualNoCase(service.phoneEntry, kLocalNetwork) &&
                         service.phoneEntry.find('\\') == service.phoneEntry.npos;
    return service.type == kDialUp && !isEntry ? "Invalid Phone book name" : "";
}

SignServicesPage::SignServicesPage()
    : ConfigListPage(117),
      m_list(new List<KnownService>(
          kServices,
          {{"Service", ShownName}, {"Type", &KnownService::type}, {"Phone Book", &KnownService::phoneEntry}})) {
    SetList(*m_list, {{kAdd, "&Add Service", [this] { AddService(); }, Qt::Key_Insert},
                      {kEdit, "&Edit Service", [this] { EditService(); }, Qt::Key_Return, HasRow()},
                      {kDelete, "&Delete Service", [this] { DeleteService(); }, Qt::Key_Delete, HasRow()}});
    ShowServices();
}

void SignServicesPage::ShowServices() {
    ShowRows(*m_list, ReadServices());
}

void SignServicesPage::AddService() {
    KnownService service;
    if (!shell::EditService(service, "Add Service", this)) return;
    Store(service);
    ShowServices();
}

// The file servers that are known of a service move with it.
void SignServicesPage::EditService() {
    const KnownService former = *m_list->Selected();
    KnownService service = former;
    service.name = ShownName(former);
    if (!shell::EditService(service, "Edit Service", this)) return;
    const std::string group = GroupOf(service), formerGroup = GroupOf(former);
    const bool moves = !EqualNoCase(service.name, former.name) || !EqualNoCase(group, formerGroup);
    if (moves && !SaysYes("The previous service will be deleted", "Delete Service")) return;
    Store(service);
    if (moves) {
        std::vector<std::string> servers;
        const bool hasServers = CLxRegistry::GetRegistryServers(servers, former.name, formerGroup);
        if (!hasServers || CLxRegistry::SetRegistryServers(std::span<const std::string>(servers), service.name, group))
            CLxRegistry::DeleteRegistryService(former.name, formerGroup);
    }
    ShowServices();
}

void SignServicesPage::DeleteService() {
    if (!SaysYes("Are you sure you want to delete this service?", "Delete Service")) return;
    const KnownService service = *m_list->Selected();
    ReportWriting(CLxRegistry::DeleteRegistryService(service.name, GroupOf(service)), "Sign Control");
    ShowServices();
}

}  // namespace shell
