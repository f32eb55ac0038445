// What other programs ask the previewer to show, as they write it into the user's settings.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "libs/facades/sign_service.h"

namespace previewer {

// The whole sequence, or the frame that was selected last by the real-time data of a sign.
struct PreviewChoice {
    bool isSelected = false;
    uint32_t frame = 0;  // 0 when none was selected

    bool operator==(const PreviewChoice&) const = default;
};

class PreviewRequests {
public:
    explicit PreviewRequests(CLxCmnSS& service) : m_service(service) {}

    // Another file than the one that is open, asked for since the last call.
    std::optional<std::string> NewFile();

    // The person opened this one: whatever was asked for is over.
    void SetFile(const std::string& path);

    // Of a sequence with so many frames. Without a sign service the whole sequence plays.
    PreviewChoice Choice(uint32_t frameCount);

private:
    CLxCmnSS& m_service;
    std::string m_file;
};

}  // namespace previewer
