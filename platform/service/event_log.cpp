#include "platform/service/event_log.h"

#include <cctype>
#include <cstdio>
#include <map>
#include <mutex>

#include <fcntl.h>

#include "platform/base/descriptor.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/native.h"
#include "platform/time/clock.h"
#include "platform/time/named.h"

namespace platform {
namespace {

constexpr off_t kLongestLog = 16 << 20;  // some days of a card that fails every few seconds

std::mutex g_lock;
std::map<std::string, std::span<const EventText>, LessNoCase> g_texts;

const char* TypeName(EventType type) {
    switch (type) {
        case EventType::Error:
            return "error";
        case EventType::Warning:
            return "warning";
        case EventType::Information:
            return "information";
        default:
            return "success";
    }
}

// Number 0 stands for success in tables of texts, but entries of that number tell of failures.
std::string_view TextOf(std::string_view source, uint32_t id) {
    if (id == 0) return {};
    std::lock_guard guard(g_lock);
    auto at = g_texts.find(source);
    if (at != g_texts.end())
        for (const EventText& text : at->second)
            if (text.id == id) return Trim(text.text);
    return {};
}

// Where the computer lost its power before the last lines reached the disk, there are zero bytes in their place. A full
// disk takes the beginning of a line, and the next one is not to follow in its midst.
void EndLastLine(int file) {
    off_t size = lseek(file, 0, SEEK_END);
    const off_t whole = size;
    char last = 0;
    while (size > 0 && pread(file, &last, 1, size - 1) == 1 && last == 0) --size;
    if (size != whole && ftruncate(file, size) != 0) return;
    if (size == 0 || last == '\n') return;
    [[maybe_unused]] const ssize_t written = write(file, "\n", 1);
}

OwnedFd OpenLog() {
    return OpenRootFile(EventLogFile(), O_RDWR | O_APPEND | O_CREAT);
}

// Operators cannot put another file in the place of one of a shared root, but they write all of them.
void BeginAnew(OwnedFd& log) {
    const std::filesystem::path old = RootFolder() / "events.old.log";
    if (rename(EventLogFile().c_str(), old.c_str()) == 0) {
        log = OpenLog();
        return;
    }
    const OwnedFd copy = OpenRootFile(old, O_WRONLY | O_CREAT | O_TRUNC);
    if (!copy || CopyAll(*log, *copy) || fsync(*copy)) return;
    [[maybe_unused]] const int result = ftruncate(*log, 0);
}

}  // namespace

std::string FillEventText(std::string_view text, const std::vector<std::string>& strings) {
    std::string filled;
    std::vector<bool> isTold(strings.size());
    for (size_t i = 0; i < text.size(); ++i) {
        size_t number = 0, end = i + 1;
        while (text[i] == '%' && end < text.size() && end < i + 3 && std::isdigit(static_cast<uint8_t>(text[end])))
            number = number * 10 + (text[end++] - '0');
        if (number == 0 || number > strings.size()) {
            filled += text[i];
            continue;
        }
        filled += strings[number - 1];
        isTold[number - 1] = true;
        i = end - 1;
    }
    for (size_t i = 0; i < strings.size(); ++i)
        if (!isTold[i]) filled += (filled.empty() ? "" : " ") + strings[i];
    return filled;
}

void SetEventTexts(std::string_view source, std::span<const EventText> texts) {
    std::lock_guard guard(g_lock);
    g_texts.insert_or_assign(std::string(source), texts);
}

std::filesystem::path EventLogFile() {
    return RootFolder() / "events.log";
}

void ReportEvent(std::string_view source, EventType type, uint32_t id, const std::vector<std::string>& strings) {
    std::string text = FillEventText(TextOf(source, id), strings);
    for (char& c : text)
        if (static_cast<uint8_t>(c) < ' ') c = ' ';
    const std::tm now = LocalTimeNow();
    std::string line =
        Format("%04d-%02d-%02d %02d:%02d:%02d\t%s\t%s\t%08X\t", now.tm_year + 1900, now.tm_mon + 1, now.tm_mday,
               now.tm_hour, now.tm_min, now.tm_sec, TypeName(type), std::string(source).c_str(), id);
    line += ToUtf8(Trim(text)) + '\n';

    // Whoever does not get the lock in time writes all the same: lines stay whole, the file is just not cut.
    NamedLock lock("events");
    const bool isLocked = lock.LockFor(1000);
    OwnedFd file = OpenLog();
    if (isLocked && lseek(*file, 0, SEEK_END) + static_cast<off_t>(line.size()) > kLongestLog) BeginAnew(file);
    if (isLocked && file) EndLastLine(*file);
    // The system keeps what services print.
    if (write(*file, line.data(), line.size()) != std::ssize(line)) std::fputs(line.c_str(), stderr);
    if (isLocked) lock.unlock();
}

}  // namespace platform
