/*
 * Keeps the addresses of other machines and reads the key for calls between them. Addresses live
 * under two settings keys, one written by SetAddressOfMachine and one by SetDialledAddress; a
 * lookup takes the dialled one first and adds a port worked out from the interface number.
 * ReadCallKey opens the key file and accepts it after its kind, its rights, its owner and its
 * digits pass in turn.
 */
#include "platform/link/machines.h"

#include <cerrno>
#include <charconv>
#include <set>

#include <arpa/inet.h>
#include <fcntl.h>
#include <sys/stat.h>

#include "platform/base/descriptor.h"
#include "platform/base/error.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/store/settings.h"

namespace platform {
namespace {

constexpr char kNetwork[] = "Software\\Tavrion\\Orvid\\V5.0\\Network";
constexpr char kMachines[] = "Software\\Tavrion\\Orvid\\V5.0\\Network\\Machines";
constexpr char kDialled[] = "Software\\Tavrion\\Orvid\\V5.0\\Network\\Dialled";
constexpr uint32_t kFirstPort = 47000;

uint16_t PortOf(uint16_t interfaceNumber) {
    // Without a Port setting, interface 3 has 47000 + 3 = 47003.
    return static_cast<uint16_t>(ReadNumber(Hive::Machine, kNetwork, "Port").value_or(kFirstPort) + interfaceNumber);
}

// Whoever may work with a shared root may bring and read its key; one's own root is for nobody else. Strangers are kept
// out by the folder or by the file.
std::string FaultOfRights(const struct stat& file) {
    struct stat root = {};
    stat(RootFolder().c_str(), &root);
    const bool isShared = root.st_mode & S_ISGID;
    const mode_t strangers = isShared ? 0007 : 0077;
    // Both masks must let strangers in: a key of mode 0644 passes under a private root of 0700,
    // but under 0755 it is refused. The set-group-ID bit marks a shared root, where the group is
    // no stranger and the owner is not asked.
    if ((file.st_mode & strangers) && (root.st_mode & strangers)) return "Strangers have rights to it.";
    return isShared || file.st_uid == geteuid() || file.st_uid == 0 ? "" : "It belongs to somebody else.";
}

// What is wrong with the file, or nothing.
std::string ReadKey(int file, CallKey& key) {
    struct stat about;
    // Asked of the open descriptor, so it is the file read below that is judged.
    if (fstat(file, &about) || !S_ISREG(about.st_mode)) return "It is no file.";
    if (std::string fault = FaultOfRights(about); !fault.empty()) return fault;

    char text[128];
    const ssize_t size = read(file, text, sizeof text);
    const std::string_view digits = size > 0 ? Trim({text, static_cast<size_t>(size)}) : std::string_view();
    bool isKey = digits.size() == key.size() * 2;
    for (size_t i = 0; isKey && i < key.size(); ++i) {
        const char* pair = digits.data() + 2 * i;
        // from_chars has to use up both characters: "0a" gives 10, while "4g" stops after the 4
        // and fails.
        isKey = std::from_chars(pair, pair + 2, key[i], 16).ptr == pair + 2;
    }
    return isKey ? "" : "It has to hold 64 hexadecimal digits.";
}

void SetAddress(const char* key, std::string_view name, std::string_view host) {
    auto machines = SettingsKey::Create(Hive::Machine, key);
    // An empty host removes the entry.
    if (machines) host.empty() ? machines->DeleteValue(name) : machines->SetText(name, host);
}

}  // namespace

bool IsHost(const std::string& text) {
    in_addr address;
    return inet_pton(AF_INET, text.c_str(), &address) == 1;
}

std::optional<MachineAddress> AddressOfMachine(std::string_view name, uint16_t interfaceNumber) {
    auto host = ReadText(Hive::Machine, kDialled, name);
    if (!host) host = ReadText(Hive::Machine, kMachines, name);
    if (!host) return {};
    return MachineAddress{*host, PortOf(interfaceNumber)};
}

std::vector<std::string> KnownMachines() {
    // A name in both keys appears once even if its case differs, in the spelling of kMachines.
    std::set<std::string, LessNoCase> names;
    for (const char* key : {kMachines, kDialled})
        if (const auto machines = SettingsKey::Open(Hive::Machine, key))
            for (const Setting& machine : machines->Values()) names.insert(machine.name);
    return {names.begin(), names.end()};
}

std::string LocalAddress(std::string_view name) {
    return ReadText(Hive::Machine, kMachines, name).value_or("");
}

void SetAddressOfMachine(std::string_view name, std::string_view host) {
    SetAddress(kMachines, name, host);
}

void SetDialledAddress(std::string_view name, std::string_view host) {
    SetAddress(kDialled, name, host);
}

MachineAddress OwnAddress(uint16_t interfaceNumber) {
    return {ReadText(Hive::Machine, kNetwork, "Address").value_or("0.0.0.0"), PortOf(interfaceNumber)};
}

std::optional<CallKey> ReadCallKey(std::string* refusal) {
    const std::filesystem::path path = RootFolder() / kCallKeyFile;
    const OwnedFd file = OpenRootFile(path, O_RDONLY);
    // No file is no fault: refusal stays untouched, unlike for a file that cannot be opened or
    // read.
    if (!file && errno == ENOENT) return {};
    CallKey key;
    const std::string fault = file ? ReadKey(*file, key) : ErrorSentence(ErrorFromErrno(errno));
    if (fault.empty()) return key;
    if (refusal)
        *refusal = Format("The key for calls between computers, \"%s\", cannot be used. %s",
                          FromUtf8(path.string()).c_str(), fault.c_str());
    return {};
}

}  // namespace platform
