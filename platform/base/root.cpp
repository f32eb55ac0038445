#include "platform/base/root.h"

#include <atomic>
#include <cstdlib>
#include <mutex>
#include <optional>

#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/text.h"

namespace platform {
namespace {

std::mutex g_lock;
std::optional<std::filesystem::path> g_root;
std::atomic<uint32_t> g_number = 0;

std::filesystem::path ChooseRoot() {
    if (const char* root = std::getenv("ORVID_ROOT"); root && *root) return std::filesystem::absolute(root);
    if (geteuid() == 0) return "/var/lib/orvid";
    const char* home = std::getenv("HOME");
    return std::filesystem::path(home && *home ? home : "/tmp") / ".local/share/orvid";
}

}  // namespace

std::filesystem::path RootFolder() {
    std::lock_guard guard(g_lock);
    if (!g_root) {
        g_root = ChooseRoot();
        std::error_code ignored;  // whoever opens something there is told
        std::filesystem::create_directories(*g_root, ignored);
    }
    return *g_root;
}

std::filesystem::path RootFolder(const char* kind) {
    std::filesystem::path folder = RootFolder() / kind;
    mkdir(folder.c_str(), 0700);
    return folder;
}

std::string FileNameFor(std::string_view objectName, size_t longest) {
    std::string name;
    uint64_t hash = 0xCBF29CE484222325;
    for (char c : objectName) {
        bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
        name += plain ? std::string(1, c) : Format("%%%02X", static_cast<uint8_t>(c));
        hash = (hash ^ static_cast<uint8_t>(c)) * 0x100000001B3;
    }
    if (name.size() <= longest) return name;
    return name.substr(0, longest) + Format("%%%016llX", static_cast<unsigned long long>(hash));
}

void ForgetRootFolder() {
    std::lock_guard guard(g_lock);
    g_root.reset();
    ++g_number;
}

uint32_t RootNumber() {
    return g_number;
}

}  // namespace platform
