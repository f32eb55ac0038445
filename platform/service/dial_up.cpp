#include "platform/service/dial_up.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <map>
#include <mutex>

#include <fcntl.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/native.h"
#include "platform/files/path.h"
#include "platform/link/machines.h"
#include "platform/service/modem.h"
#include "platform/service/phone_book.h"
#include "platform/store/profile_file.h"
#include "platform/time/named.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr char kNowhere[] = "/nonexistent";  // a share that leads there is missing

// The entry of an open line is kept in a file of its own, so that the line is closed as it was opened, with two more
// values: "Boot", the run of the computer in which it was opened, and "Task" for a PhoneLine. One that is still being
// dialled has no "Boot".
fs::path FileOfLine(std::string_view phoneEntry) {
    return OpenLinesFolder() / FileNameFor(Lower(phoneEntry));
}

std::string ThisBoot() {
    std::string boot;
    std::ifstream("/proc/sys/kernel/random/boot_id") >> boot;
    return boot;
}

// Also one that has dropped, until that is noticed.
bool IsOpen(const PhoneEntry& line) {
    return line.Get("Boot") == ThisBoot();
}

std::vector<PhoneEntry> ReadOpenLines() {
    std::vector<PhoneEntry> lines;
    std::error_code error;
    for (const fs::directory_entry& file : fs::directory_iterator(OpenLinesFolder(), error))
        std::ranges::move(ReadPhoneEntries(file.path()), std::back_inserter(lines));
    return lines;
}

bool IsForTask(const PhoneEntry& line) {
    return !line.Get("Task").empty();
}

// A line that is not kept would never be closed.
bool KeepLine(const PhoneEntry& line) {
    ProfileText text;
    text.SetSection(line.name, line.lines);
    // Whoever watches the folder finds it whole.
    const fs::path file = FileOfLine(line.name), next = RootFolder("lines.next") / file.filename();
    const std::string bytes = ToUtf8(text.Text());
    const OwnedFd opened = OpenRootFile(next, O_WRONLY | O_CREAT | O_TRUNC);
    if (!opened || WriteAll(*opened, bytes.data(), bytes.size())) return false;
    std::error_code error;
    fs::rename(next, file, error);
    return !error;
}

// Where lines lead: machines with their addresses, shares with their folders.
struct Ways {
    std::map<std::string, std::string, LessNoCase> machines = {}, folders = {};

    void Add(const PhoneEntry& line) {
        for (const std::string& machine : line.All("Machine")) {
            const size_t blank = machine.rfind(' ');
            if (blank != machine.npos) machines.emplace(Trim(machine.substr(0, blank)), machine.substr(blank + 1));
        }
        for (const std::string& folder : line.All("Folder")) {
            const size_t blank = folder.find(" /");
            if (blank != folder.npos) folders.emplace(Trim(folder.substr(0, blank)), folder.substr(blank + 1));
        }
    }
};

// Several lines may lead to the same place, and whoever opens or closes one takes turns with the others.
constexpr char kAllLines[] = "LxPhoneLines";

// Whoever sees an open line finds the ways over it.
bool Connect(const PhoneEntry& line) {
    NamedLock lock(kAllLines);
    std::lock_guard guard(lock);
    Ways ways;
    ways.Add(line);
    for (const auto& [name, address] : ways.machines) SetDialledAddress(name, address);
    for (const auto& [name, folder] : ways.folders) MapDrive(name, ToUtf8(folder));
    return KeepLine(line);
}

void Forget(const PhoneEntry& line) {
    NamedLock lock(kAllLines);
    std::lock_guard guard(lock);
    Ways ways, others;
    ways.Add(line);
    for (const PhoneEntry& other : ReadOpenLines())
        if (IsOpen(other) && !EqualNoCase(other.name, line.name)) others.Add(other);
    for (const auto& [name, unused] : ways.machines) {
        const auto other = others.machines.find(name);
        SetDialledAddress(name, other == others.machines.end() ? "" : other->second);
    }
    for (const auto& [name, unused] : ways.folders) {
        const auto other = others.folders.find(name);
        MapDrive(name, other == others.folders.end() ? kNowhere : ToUtf8(other->second));
    }
    std::error_code error;
    fs::remove(FileOfLine(line.name), error);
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
    wasOpen = open && IsOpen(*open) && (open->Get("Modem").empty() || StateOfModem(*open) == ModemState::Open);
    if (open && !wasOpen) Forget(*open);
    const auto found = wasOpen ? open : FindPhoneEntry(entry.name);
    if (!found) return "The phone book has no entry \"" + entry.name + "\".";
    entry = *found;
    const std::string notKept = "The line to \"" + entry.name + "\" could not be noted. Is the disk full?";
    if (wasOpen) {
        if (isForTask) return {};
        entry.Set("Task", {});  // it stays open for the operator, and whoever watches looks again
        return KeepLine(entry) ? std::string() : notKept;
    }
    if (isForTask) entry.Set("Task", {"1"});
    const bool isDialled = !entry.Get("Modem").empty();
    if (isDialled) {
        if (!KeepLine(entry)) return notKept;  // whoever dials may be killed meanwhile
        if (std::string failure = DialModem(entry, stop); !failure.empty()) {
            Forget(entry);
            return failure;
        }
    }
    entry.Set("Boot", {ThisBoot()});
    if (Connect(entry)) return {};
    if (isDialled) HangUpModem(entry);
    Forget(entry);
    return notKept;
}

// Closes the line if it still is one that is meant.
std::string Close(const std::string& phoneEntry, bool (*isMeant)(const PhoneEntry& line)) {
    NamedLock lock(LockOf(phoneEntry));
    std::lock_guard guard(lock);
    const auto line = FindPhoneEntry(phoneEntry, FileOfLine(phoneEntry));
    if (!line || !isMeant(*line)) return {};
    if (!line->Get("Modem").empty() && !HangUpModem(*line))
        return "The line to \"" + phoneEntry + "\" could not be closed.";
    Forget(*line);
    return {};
}

}  // namespace

std::string Dial(const std::string& phoneEntry) {
    PhoneEntry entry{phoneEntry, {}};
    bool wasOpen;
    return Open(entry, false, nullptr, wasOpen);
}

std::string HangUp(const std::string& phoneEntry) {
    return Close(phoneEntry, [](const PhoneEntry&) { return true; });
}

void ForgetDroppedLines() {
    for (const PhoneEntry& line : ReadOpenLines()) {
        if (line.Get("Modem").empty() || !IsOpen(line)) continue;
        NamedLock lock(LockOf(line.name));
        const std::unique_lock guard(lock, std::try_to_lock);
        if (guard && StateOfModem(line) == ModemState::Down) Forget(line);
    }
}

std::vector<std::string> ConnectedPhoneEntries() {
    std::vector<std::string> names;
    for (const PhoneEntry& line : ReadOpenLines())
        if (IsOpen(line)) names.push_back(line.name);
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
    return phoneEntry.empty() ? std::string() : platform::Close(phoneEntry, IsForTask);
}

bool PhoneLine::Carry(size_t bytes) {
    const size_t speed = m_speed;
    return !m_stop.Wait(speed ? static_cast<int>(bytes * 1000 / speed) : 0);
}

void PhoneLine::CloseLeft() {
    for (const PhoneEntry& line : ReadOpenLines())
        platform::Close(line.name, [](const PhoneEntry& left) { return IsForTask(left) || !IsOpen(left); });
}

}  // namespace platform
