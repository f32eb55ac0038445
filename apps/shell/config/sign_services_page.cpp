/*
 * Lists the sign services kept in the registry and lets the person add, edit and delete them. A
 * service is stored under a group, which is either "Local Network" or the name of the phone book
 * entry that dials it, so writing derives the group from the service and reading turns it back
 * into a phone entry. The page's methods run a dialog that checks and fills a KnownService, write
 * the result, and then read the list anew, so that the rows follow what is stored.
 */
#include "apps/shell/config/sign_services_page.h"

#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <algorithm>

#include "apps/shell/config/phone_entry_dialog.h"
#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/link/machines.h"
#include "platform/service/phone_book.h"

namespace shell {

using namespace platform;

namespace {

constexpr char kLocal[] = "Local", kNetwork[] = "Network", kDialUp[] = "Dial-up", kLocalNetwork[] = "Local Network";
// The order counts: FitType and the enabling of fields in EditService go by index, 0 for local, 1
// for network and 2 for dial-up.
constexpr const char* kTypes[] = {kLocal, kNetwork, kDialUp};
constexpr size_t kLongestName = 255;

// Whatever its type says: older settings lack some.
std::string GroupOf(const KnownService& service) {
    return service.phoneEntry.empty() ? kLocalNetwork : service.phoneEntry;
}

// Those of the local network first.
std::vector<std::string> Groups() {
    std::vector<std::string> groups = ConfiguredPhoneEntries();
    groups.insert(groups.begin(), kLocalNetwork);
    return groups;
}

std::vector<KnownService> ReadServices() {
    std::vector<KnownService> services;
    for (const std::string& group : Groups()) {
        std::vector<std::string> names;
        CLxRegistry::GetRegistryServices(names, group);
        for (const std::string& name : names) {
            // The reverse of GroupOf: the local group becomes an empty phone entry, and another
            // group is itself the phone entry. "Tower1" in the group "Office" is read with the
            // phoneEntry "Office".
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

// "Local" is this computer, however it is typed.
std::string NameIn(const QComboBox& box) {
    const std::string text(Trim(FromQt(box.currentText())));
    // Both "." and " local " come out as "Local", so that FitType and ServiceFault can compare the
    // exact spelling.
    return text == "." || EqualNoCase(text, kLocal) ? kLocal : text;
}

// How a service is reached goes by its name, as soon as that is typed.
void FitType(const QComboBox& name, QComboBox& type) {
    const std::string text = NameIn(name);
    const bool isLocal = text == kLocal, isLocalType = type.currentIndex() == 0;
    // The type changes only where it contradicts the name: "Tower1" turns Local into Network but
    // leaves Dial-up alone. An empty name changes nothing.
    if (!text.empty() && isLocal != isLocalType) type.setCurrentIndex(isLocal ? 0 : 1);
}

QComboBox* MakeOffer(int number, const std::vector<std::string>& texts) {
    auto* box = MakeChoice(number, texts);
    TakeTyped(*box);
    box->setMinimumContentsLength(30);
    return box;
}

std::vector<std::string> PhoneBookNames() {
    std::vector<std::string> names;
    for (const PhoneEntry& entry : ReadPhoneEntries()) names.push_back(entry.name);
    std::ranges::sort(names, LessNoCase());
    return names;
}

// Works on a copy and assigns it to the service once the person has agreed, so after a false
// return the caller's service is unchanged.
bool EditService(KnownService& service, std::string_view caption, QWidget* parent) {
    CLxCmnDialog dialog(130, caption, parent);
    std::vector<std::string> computers = KnownMachines();
    std::ranges::sort(computers, LessNoCase());
    computers.insert(computers.begin(), kLocal);
    auto* name = MakeOffer(SignServicesPage::kServiceName, computers);
    auto* type = MakeChoice(SignServicesPage::kType, kTypes);
    auto* address = Make<QLineEdit>(SignServicesPage::kAddress);
    auto* phoneEntry = MakeOffer(SignServicesPage::kPhoneEntry, PhoneBookNames());
    auto* configure = Make<QPushButton>(SignServicesPage::kConfigureEntry, "&Configure New Entry");
    dialog.SetContents(Column({Form({{"Enter new &service name:", name},
                                     {"Connection &Type:", type},
                                     {"&Address:", address},
                                     {"&Phone Book Entry:", Row({{phoneEntry, 1}, configure})}}),
                               Stretch()}));
    KnownService edited = service;
    // The address is no part of a KnownService. It is looked up by the machine's name, bound to a
    // variable of its own and stored separately at the end.
    std::string host = LocalAddress(edited.name);
    dialog.Bind(SignServicesPage::kServiceName, edited.name, kLongestName);
    dialog.Bind(SignServicesPage::kType, edited.type);
    dialog.Bind(SignServicesPage::kAddress, host);
    dialog.Bind(SignServicesPage::kPhoneEntry, edited.phoneEntry, kLongestName);
    const auto tidyName = [=] { name->setEditText(ToQt(NameIn(*name))); };
    dialog.Check([&] {
        // Must come before ServiceFault, which knows "Local" by its exact spelling: "local" with
        // the type Local would otherwise be refused.
        tidyName();
        const KnownService shown{FromQt(name->currentText()), FromQt(type->currentText()),
                                 FromQt(phoneEntry->currentText())};
        const std::string fault = ServiceFault(shown);
        return fault.empty() || dialog.Refuse(SignServicesPage::kServiceName, fault);
    });
    dialog.Check([=, &dialog] {
        const std::string typed(Trim(FromQt(address->text())));
        // A disabled address is not looked at, so text left in it cannot hold up a local or
        // dial-up service.
        return !address->isEnabled() || IsHost(typed) ||
               dialog.Refuse(SignServicesPage::kAddress, "Enter the address in numbers: 192.168.7.2");
    });
    dialog.OnLeft(SignServicesPage::kServiceName, tidyName);
    dialog.OnClick(SignServicesPage::kConfigureEntry, [&] {
        std::string entry(Trim(FromQt(phoneEntry->currentText())));
        if (!EditPhoneEntry(entry, &dialog)) return;
        // Qt::MatchFixedString disregards case, so "office" is not added to the list beside
        // "Office".
        if (phoneEntry->findText(ToQt(entry), Qt::MatchFixedString) < 0) phoneEntry->addItem(ToQt(entry));
        phoneEntry->setEditText(ToQt(entry));
    });
    // The address of "Tower1" is offered while "Tower10" is typed, and goes again.
    QObject::connect(name, &QComboBox::currentTextChanged, &dialog,
                     [=, offered = QString()](const QString& text) mutable {
                         const QString known = ToQt(LocalAddress(FromQt(text)));
                         // Suppose "Tower1" is known: its address is filled in and remembered in
                         // offered. At "Tower10", if unknown, the field still equals offered and
                         // is cleared. An address that the person typed differs from offered and
                         // stays, until a known name replaces it.
                         if (!known.isEmpty() || address->text() == offered) address->setText(known);
                         offered = known;
                         FitType(*name, *type);
                     });
    const auto enable = [&] {
        address->setEnabled(type->currentIndex() == 1);
        for (QWidget* dialUp : {static_cast<QWidget*>(phoneEntry), static_cast<QWidget*>(configure)})
            dialUp->setEnabled(type->currentIndex() == 2);
    };
    QObject::connect(type, &QComboBox::currentIndexChanged, &dialog, enable);
    // The signal comes only when the index changes, so the first state is set by hand.
    enable();
    if (dialog.exec() != QDialog::Accepted) return false;
    // GroupOf goes by the phone entry alone, so one left over from Dial-up would put a Network
    // service into the group of that entry.
    if (edited.type != kDialUp) edited.phoneEntry.clear();
    if (edited.type == kNetwork) SetAddressOfMachine(edited.name, Trim(host));
    service = edited;
    return true;
}

void Store(const KnownService& service) {
    ReportWriting(CLxRegistry::SetRegistryServiceType(service.type, service.name, GroupOf(service)), "Sign Control");
}

}  // namespace

std::string ServiceFault(const KnownService& service) {
    if (service.name.empty()) return "The service name cannot be blank.";
    // The name "Local" and the type "Local" go together or not at all: "Local" with "Network" is
    // refused, and so is "Tower1" with "Local".
    if (service.name.find('\\') != service.name.npos || (service.name == kLocal) != (service.type == kLocal))
        return "The connection type is not valid for the specified service name.";
    return service.type == kDialUp && !FindPhoneEntry(service.phoneEntry) ? "Invalid Phone book name" : "";
}

SignServicesPage::SignServicesPage()
    : ConfigListPage(117),
      m_list(new List<KnownService>(
          kServices,
          {{"Service", ShownName}, {"Type", &KnownService::type}, {"Phone Book", &KnownService::phoneEntry}})) {
    // Edit and Delete dereference the selected row, so they carry HasRow(); Add needs no row.
    SetList(*m_list,
            {{kAdd, "&Add Service", [this] { AddService(); }, Qt::Key_Insert},
             {kEdit, "&Edit Service", [this] { EditService(); }, Qt::Key_Return, HasRow()},
             {kDelete, "&Delete Service", [this] { DeleteService(); }, Qt::Key_Delete, HasRow()}},
            [this] { ShowServices(); });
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
    // An older "." is edited as "Local". Its name then differs from the former one, so agreeing to
    // the dialog counts as a move and replaces the old entry.
    service.name = ShownName(former);
    if (!shell::EditService(service, "Edit Service", this)) return;
    const std::string group = GroupOf(service), formerGroup = GroupOf(former);
    // A change of type alone, or of upper and lower case, is no move: the entry is written again
    // and nothing is deleted.
    const bool moves = !EqualNoCase(service.name, former.name) || !EqualNoCase(group, formerGroup);
    if (moves && !SaysYes("The previous service will be deleted", "Delete Service")) return;
    Store(service);
    if (moves) {
        std::vector<std::string> servers;
        const bool hasServers = CLxRegistry::GetRegistryServers(servers, former.name, formerGroup);
        // The former service goes last, and only if it had no servers or they have been written
        // under the new one. If that writing fails, it stays and keeps them.
        if (!hasServers || CLxRegistry::SetRegistryServers(std::span<const std::string>(servers), service.name, group))
            ReportWriting(CLxRegistry::DeleteRegistryService(former.name, formerGroup), "Sign Control");
    }
    ShowServices();
}

void SignServicesPage::DeleteService() {
    if (!SaysYes("Are you sure you want to delete this service?", "Delete Service")) return;
    const KnownService service = *m_list->Selected();
    // Takes the name as it was read, not as it is shown, so that an entry stored as "." is found.
    ReportWriting(CLxRegistry::DeleteRegistryService(service.name, GroupOf(service)), "Sign Control");
    ShowServices();
}

}  // namespace shell
