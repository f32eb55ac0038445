// A file that outlasts the service and the computer's power.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <utility>

#include "platform/base/bytes.h"
#include "platform/base/error.h"

namespace groupservice {

class KeptFile {
public:
    // Tells what happens if it can't be read or written, and why.
    using Tell = std::function<void(const std::string& text)>;

    KeptFile() = default;  // keeps nothing
    KeptFile(std::string path, std::string whatMayHappen, Tell tell)
        : m_path(std::move(path)), m_whatMayHappen(std::move(whatMayHappen)), m_tell(std::move(tell)) {}

    std::string Read() const;                          // nothing when it is missing
    [[nodiscard]] bool Write(std::string_view bytes);  // false when there is no room, say: then try again later

private:
    void TellOf(platform::Error error) const;

    std::string m_path;
    std::string m_whatMayHappen;
    Tell m_tell;
    platform::Error m_failure;  // of the last attempt to write; the same one is told once
};

// Moments of the counter as times, since it begins anew with the computer, and texts behind their lengths
void WriteMoment(platform::ByteWriter& to, int64_t moment);
int64_t ReadMoment(platform::ByteReader& from);
void WriteText(platform::ByteWriter& to, std::string_view text);
std::string ReadText(platform::ByteReader& from);

}  // namespace groupservice
