/*
 * Supplies the rows of a tree that leads from services over signs and file servers to libraries.
 * SignLevels puts it together: each level below the services has a reader that gets the names
 * above it, so above[0] is the service's key, above[1] the sign and above[2] the server. Readers
 * hand their rows to a callback, by way of Aside or AskService, and a failure goes the same way as
 * a sentence instead of rows. SignSource decides whether signs and their types come from the
 * settings or from the services.
 */
#include "libs/commondlg/signs/sign_branches.h"

#include <algorithm>
#include <atomic>
#include <iterator>
#include <tuple>

#include "libs/asking/ask_service.h"
#include "libs/commondlg/files/file_branches.h"
#include "libs/commondlg/icons.h"
#include "libs/commondlg/signs/known_services.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/time/thread.h"
#include "platform/window/icons.h"

namespace {

constexpr int kPatience = 6000;  // milliseconds until people read that a service is silent; slow lines take some
constexpr size_t kAtOnce = 8;    // questions to a service

// With its type in parentheses where that is known, "16x80.Mono1.L".
Branch SignBranch(const std::string& name, const std::string& type) {
    return {name, type.empty() ? name : name + "   (" + type + ")"};
}

std::vector<Branch> LocalSigns() {
    std::vector<std::string> names;
    CLxRegistry::GetLocalSignList(names);
    std::vector<Branch> signs;
    for (const std::string& name : names) signs.push_back(SignBranch(name, TypeOfLocalSign(name)));
    return signs;
}

std::string TypeOf(const SignSetup& setup) {
    return CLxFiles().BuildSign(setup.rows, setup.columns, setup.color, setup.pixelTech);
}

// On failure the type stays as it was and the caller gets false.
bool GetSignType(CLxCmnSS& service, const std::string& sign, std::string& type) {
    SignSetup setup;
    if (!service.GetSignConfig(sign, setup)) return false;
    type = TypeOf(setup);
    return true;
}

// A sign whose configuration can't be had is still listed, by its bare name. The result of the
// question for faults is ignored, because only the text in the tip counts: it marks the title too,
// as in "Main   (16x80.Mono1.I)   has a fault".
Branch DescribeSign(signclient::Service& service, const std::string& name) {
    SignSetup setup;
    Branch sign = SignBranch(name, signclient::GetConfig(service, name, setup) ? "" : TypeOf(setup));
    std::ignore = signclient::GetSignFaults(service, name, sign.tip);
    if (!sign.tip.empty()) sign.title += "   has a fault";
    return sign;
}

// Several are asked about at once: over a slow line each answer takes its time.
bool GetSigns(CLxCmnSS& service, std::vector<Branch>& signs) {
    std::vector<std::string> names;
    if (!service.FindSigns(names)) return false;
    // Takes its full size before any thread starts. Each thread then writes only to elements of
    // its own, and the vector never moves under them.
    signs.resize(names.size());
    std::atomic<size_t> next = 0;
    const auto describe = [&] {
        // The shared counter hands out each index once, so a slow sign holds up one thread while
        // the others go on. With three names, whoever draws 3 or more stops.
        for (size_t i = next++; i < names.size(); i = next++) signs[i] = DescribeSign(service.Service(), names[i]);
    };
    // Declared after all that the threads refer to, so it is destroyed, and they are joined,
    // before any of that goes.
    std::vector<platform::Thread> others;  // joined when it goes
    // Counts from 1 because this thread describes signs too: three names start two others, twenty
    // start seven, and a single name none.
    for (size_t i = 1; i < std::min(names.size(), kAtOnce); ++i) others.emplace_back("signs of a service", describe);
    describe();
    return true;
}

ReadBranches SignsOfService(SignSource source) {
    if (source == SignSource::Settings) return Aside([](const TreeWay&) { return LocalSigns(); });
    return [](const platform::Listener& tree, const TreeWay& above, ShowBranches show) {
        // Both outcomes end in show, so the tree gets either the signs or the reason why there are
        // none.
        AskService(
            tree, above[0], GetSigns, show, [show](const std::string& failure) { show(FoundBranches(failure)); },
            kPatience);
    };
}

ReadBranches ServersOfSign() {
    return Aside([](const TreeWay& above) {
        std::vector<std::string> names;
        // The key is taken apart here, as the registry wants the service and its phone-book entry
        // separately.
        CLxRegistry::GetRegistryServers(names, GetService(above[0]), GetPhoneEntry(above[0]));
        std::vector<Branch> servers;
        for (const std::string& name : names) servers.push_back({name, name});
        return servers;
    });
}

// Those of a server that is away aren't gone.
FoundBranches FindLibraries(const std::string& server, const std::string& signType) {
    // Looks at the server's folder first: its error becomes the sentence to show, where an empty
    // list would read as if there were no libraries.
    platform::FileInfo info;
    const platform::Error error = platform::GetInfo(server, info);
    return error ? FoundBranches(platform::ErrorSentence(error)) : Libraries(server, signType);
}

ReadBranches LibrariesOfSign(SignSource source) {
    if (source == SignSource::Settings)
        return Aside([](const TreeWay& above) { return FindLibraries(above[2], TypeOfLocalSign(above[1])); });
    // Takes two steps, since the libraries depend on the sign's type: the service is asked for the
    // type, and its answer starts the search on the server. The lambdas hold copies, because the
    // answer may come after this call has returned.
    return [](const platform::Listener& tree, const TreeWay& above, ShowBranches show) {
        AskService(
            tree, above[0],
            [sign = above[1]](CLxCmnSS& service, std::string& type) { return GetSignType(service, sign, type); },
            [=](const std::string& type) {
                Aside([type](const TreeWay& way) { return FindLibraries(way[2], type); })(tree, above, show);
            },
            [show](const std::string& failure) { show(FoundBranches(failure)); });
    };
}

QIcon ServiceIcon(const Branch& service) {
    // The key decides, not the title: only a dialled service has a phone-book entry in it.
    const bool isDialled = !GetPhoneEntry(service.name).empty();
    return platform::LineIcon(
        isDialled
            ? "<path d='M5 2.5L3 3c-1 5 4.5 11 10 10l.5-2-3-2-1.5 1.5C7 9.5 6 8 5.5 7L7 5.5zM9.5 2.5a4 4 0 0 1 4 4'/>"
            : "<rect x='1.5' y='2.5' width='13' height='8.5' rx='1'/><path d='M8 11v2.5M5 13.5h6'/>");
}

}  // namespace

std::string GetService(std::string_view key) {
    // Without a line feed, find gives npos and substr takes the whole key: "North" stays "North".
    return std::string(key.substr(0, key.find('\n')));
}

std::string GetPhoneEntry(std::string_view key) {
    const size_t end = key.find('\n');
    // npos needs its own case: npos + 1 wraps to 0, and the whole key would pass for a phone-book
    // entry.
    return end == key.npos ? "" : std::string(key.substr(end + 1));
}

std::vector<Branch> SignServices(SignSource source, const std::string& phoneEntry) {
    // Needs no registry: this computer is offered even when no service is registered.
    if (source == SignSource::Settings && phoneEntry.empty()) return {{"Local", "Local"}};
    std::vector<Branch> services;
    for (const std::string& name : ConfiguredServices(phoneEntry)) {
        // The settings know the signs of this computer only, so other computers are left out, also
        // among the dialled ones.
        if (source == SignSource::Settings && name != "Local") continue;
        // The line feed goes into the name, by which the row is found again, and the title is for
        // people: "North\nStadium" reads "(Stadium)   North".
        services.push_back(phoneEntry.empty() ? Branch{name, name}
                                              : Branch{name + '\n' + phoneEntry, "(" + phoneEntry + ")   " + name});
    }
    return services;
}

void FindSignServices(QObject* window, SignSource source, std::function<void(const std::vector<Branch>&)> show) {
    // Read before the question is put, so that these can be shown even if it fails. The callback
    // gets the whole list each time, not just what is new.
    const std::vector<Branch> services = SignServices(source);
    AskService(
        window,
        [](CLxCmnRS& remote, std::vector<std::string>& entries) { return remote.GetConnectedPhoneEntries(entries); },
        [=](const std::vector<std::string>& entries) {
            std::vector<Branch> all = services;
            for (const std::string& entry : entries)
                std::ranges::copy(SignServices(source, entry), std::back_inserter(all));
            show(all);
        },
        [=](const std::string&) { show(services); });
}

std::vector<TreeLevel> SignLevels(SignSource source) {
    // The order is fixed: readers pick names by their depth, and the dialog for signs keeps just
    // the first two levels.
    return {{"No Services", ServiceIcon},
            {.none = "No Signs",
             .icon = Always(FileIcon::SignFolder),
             .read = SignsOfService(source),
             .missing = "That computer has no sign yet.\nIts shell adds one: \"Configure\", \"Signs\"."},
            {.none = "No Servers",
             .icon = Always(FileIcon::Server),
             .read = ServersOfSign(),
             .missing = "This computer sees no folder of that sign.\nSequences can be sent there: see \"Signs of other "
                        "computers\"\nin the help of the display program."},
            {.none = "No Libraries",
             .icon = Always(FileIcon::Library),
             .read = LibrariesOfSign(source),
             .missing = "There is no folder for such signs yet.\n\"Create Sign Folder\" in the sign's configuration "
                        "makes it."}};
}
