#include "platform/service/dial_up.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <mutex>
#include <optional>
#include <utility>

#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/native.h"
#include "platform/files/path.h"
#include "platform/link/machines.h"
#include "platform/service/other_program.h"
#include "platform/service/phone_book.h"
#include "platform/store/profile_file.h"
#include "platform/time/named.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr char kNowhere[] = "/nonexistent";  // a share that leads there is missing

// The entry of an open line is kept in a file of its own, so that the line is closed as it was opened, with two more
// values: "Boot", the run of the computer in which it was opened, and "Task" for a PhoneLine. One that is still being
// dialled for a task has no "Boot".
fs::path FileOfLine(std::string_view phoneEntry) {
    return OpenLinesFolder() / FileNameFor(Lower(phoneEntry));
}

std::string ThisBoot() {
    std::string boot;
    std::ifstream("/proc/sys/kernel/random/boot_id") >> boot;
    return boot;
}

std::vector<PhoneEntry> ReadOpenLines() {
    std::vector<PhoneEntry> lines;
    std::error_code error;
    for (const fs::directory_entry& file : fs::directory_iterator(OpenLinesFolder(), error))
        std::ranges::move(ReadPhoneEntries(file.path()), std::back_inserter(lines));
    return lines;
}

void KeepLine(const PhoneEntry& entry, bool isOpen, bool isForTask) {
    ProfileText text;
    std::vector<std::string> lines = entry.lines;
    if (isOpen) lines.push_back("Boot=" + ThisBoot());
    if (isForTask) lines.push_back("Task=1");
    text.SetSection(entry.name, lines);
    // Whoever watches the folder finds it whole.
    const fs::path file = FileOfLine(entry.name), next = RootFolder("lines.next") / file.filename();
    const std::string bytes = ToUtf8(text.Text());
    std::error_code error;
    const OwnedFd opened = OpenRootFile(next, O_WRONLY | O_CREAT | O_TRUNC);
    if (opened && WriteAll(*opened, bytes.data(), bytes.size()) == 0) fs::rename(next, file, error);
}

void Connect(const PhoneEntry& entry, bool isOpen) {
    for (const std::string& machine : entry.All("Machine")) {
        const size_t blank = machine.rfind(' ');
        if (blank == machine.npos) continue;
        SetAddressOfMachine(Trim(machine.substr(0, blank)), isOpen ? machine.substr(blank + 1) : "");
    }
    for (const std::string& folder : entry.All("Folder")) {
        const size_t blank = folder.find(" /");
        if (blank == folder.npos) continue;
        MapDrive(Trim(folder.substr(0, blank)), isOpen ? ToUtf8(folder.substr(blank + 1)) : kNowhere);
    }
}

void Forget(const PhoneEntry& line) {
    Connect(line, false);
    std::error_code error;
    fs::remove(FileOfLine(line.name), error);
}

// What NetworkManager's program ends with.
enum : int { kDone = 0, kNotRunning = 8, kUnknown = 10, kNotInstalled = 127 };

int TellModem(const char* what, const PhoneEntry& entry, Event* stop = nullptr, const std::string& passwords = {}) {
    // "id" keeps a name from being taken for an option.
    std::vector<std::string> arguments = {"nmcli", "connection", what, "id", ToUtf8(entry.Get("Modem"))};
    if (!passwords.empty()) arguments.insert(arguments.end(), {"passwd-file", passwords});
    OtherProgram program;
    if (program.StartNative("/usr/bin/env", arguments)) return kNotInstalled;
    if (WaitAny({stop, &program.Ended()}) == 0) program.AskToEnd();
    return program.Result();
}

// What NetworkManager calls it: "activated", or something else on the way there and back, or "unknown". Empty when the
// line is down.
std::string StateOfModem(const PhoneEntry& entry) {
    const OwnedFd answer(memfd_create("state", MFD_CLOEXEC));
    const std::vector<std::string> question = {"nmcli", "--get-values", "GENERAL.STATE",           "connection",
                                               "show",  "id",           ToUtf8(entry.Get("Modem"))};
    OtherProgram program;
    if (!answer || program.StartNative("/usr/bin/env", question, -1, *answer) || program.Result()) return "unknown";
    char text[40];
    const ssize_t size = pread(*answer, text, sizeof text, 0);
    return std::string(Trim({text, static_cast<size_t>(std::max<ssize_t>(size, 0))}));
}

// Operators cannot read the services' passwords: their desktop asks them.
std::string DialModem(const PhoneEntry& entry, Event* stop) {
    std::string passwords = ToUtf8(entry.Get("Passwords"));
    struct stat status;
    if (stat(passwords.c_str(), &status) || access(passwords.c_str(), R_OK))
        passwords.clear();
    else if (status.st_mode & 077)
        return "Others may read the passwords of \"" + entry.name + "\".";
    switch (TellModem("up", entry, stop, passwords)) {
        case kDone:
            return {};
        case kNotRunning:
        case kNotInstalled:
            return "This computer cannot dial: NetworkManager does not run.";
        case kUnknown:
            return "NetworkManager does not know the modem of \"" + entry.name + "\".";
        default:
            return "\"" + entry.name + "\" does not answer.";
    }
}

// Who opens or closes the same line takes turns.
std::string LockOf(std::string_view phoneEntry) {
    return "LxPhoneLine " + Lower(phoneEntry);
}

// `entry` has the name that is wanted, and then what the phone book or the open line tells of it.
std::string Open(PhoneEntry& entry, bool isForTask, Event* stop, bool& wasOpen) {
    NamedLock lock(LockOf(entry.name));
    std::lock_guard guard(lock);
    const auto open = FindPhoneEntry(entry.name, FileOfLine(entry.name));
    wasOpen =
        open && open->Get("Boot") == ThisBoot() && (open->Get("Modem").empty() || StateOfModem(*open) == "activated");
    if (open && !wasOpen) Forget(*open);
    const auto found = wasOpen ? open : FindPhoneEntry(entry.name);
    if (!found) return "The phone book has no entry \"" + entry.name + "\".";
    entry = *found;
    if (wasOpen) return {};
    if (!entry.Get("Modem").empty()) {
        if (isForTask) KeepLine(entry, false, true);  // it may be killed while the modem dials
        if (std::string failure = DialModem(entry, stop); !failure.empty()) {
            Forget(entry);
            return failure;
        }
    }
    Connect(entry, true);
    KeepLine(entry, true, isForTask);
    return {};
}

}  // namespace

std::string Dial(const std::string& phoneEntry) {
    PhoneEntry entry{phoneEntry, {}};
    bool wasOpen;
    return Open(entry, false, nullptr, wasOpen);
}

std::string HangUp(const std::string& phoneEntry) {
    NamedLock lock(LockOf(phoneEntry));
    std::lock_guard guard(lock);
    const auto entry = FindPhoneEntry(phoneEntry, FileOfLine(phoneEntry));
    if (!entry) return {};
    if (!entry->Get("Modem").empty()) {
        // One that it does not know has been closed by somebody else, or with the computer.
        const int result = TellModem("down", *entry);
        if (result != kDone && result != kUnknown && result != kNotRunning && result != kNotInstalled)
            return "The line to \"" + phoneEntry + "\" could not be closed.";
    }
    Forget(*entry);
    return {};
}

void ForgetDroppedLines() {
    const std::string boot = ThisBoot();
    for (const PhoneEntry& line : ReadOpenLines()) {
        if (line.Get("Modem").empty() || line.Get("Boot") != boot) continue;
        NamedLock lock(LockOf(line.name));
        const std::unique_lock guard(lock, std::try_to_lock);
        if (guard && StateOfModem(line).empty()) Forget(line);
    }
}

std::vector<std::string> ConnectedPhoneEntries() {
    std::vector<std::string> names;
    const std::string boot = ThisBoot();
    for (const PhoneEntry& line : ReadOpenLines())
        if (line.Get("Boot") == boot) names.push_back(line.name);
    std::ranges::sort(names);
    return names;
}

fs::path OpenLinesFolder() {
    return RootFolder("lines");
}

std::string PhoneLine::Open(const std::string& phoneEntry) {
    Close();
    PhoneEntry entry{phoneEntry, {}};
    bool wasOpen;
    std::string failure = platform::Open(entry, true, &m_stop, wasOpen);
    if (!failure.empty()) return failure;
    if (!wasOpen) {
        Guard guard(m_lock);
        m_phoneEntry = entry.name;
    }
    m_speed = static_cast<size_t>(std::max(0, LeadingInt(entry.Get("Speed"))));
    return {};
}

std::string PhoneLine::Close() {
    m_speed = 0;
    std::string phoneEntry;
    {
        Guard guard(m_lock);
        phoneEntry.swap(m_phoneEntry);
    }
    return phoneEntry.empty() ? std::string() : HangUp(phoneEntry);
}

bool PhoneLine::Carry(size_t bytes) {
    const size_t speed = m_speed;
    return !m_stop.Wait(speed ? static_cast<int>(bytes * 1000 / speed) : 0);
}

void PhoneLine::CloseLeft() {
    const std::string boot = ThisBoot();
    for (const PhoneEntry& line : ReadOpenLines())
        if (line.Get("Boot") != boot || !line.Get("Task").empty()) HangUp(line.name);
}

}  // namespace platform
