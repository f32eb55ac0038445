// What other programs ask the previewer to show, as they write it into the user's settings.
#pragma once

#include <QObject>
#include <cstdint>
#include <optional>
#include <string>

namespace previewer {

// The whole sequence, or the frame that was selected last by the real-time data of a sign.
struct PreviewChoice {
    bool isSelected = false;
    uint32_t frame = 0;  // 0 when none was selected

    bool operator==(const PreviewChoice&) const = default;
};

class PreviewRequests {
public:
    // The file that was asked for since the last call. The one that is open counts only when it is to be played: the
    // frame that data select is followed anyway.
    std::optional<std::string> NewFile();

    // The person opened this one: whatever was asked for is over.
    void SetFile(const std::string& path);

    // Of a sequence with so many frames, as far as the sign service has told. Without one the whole sequence plays.
    PreviewChoice Choice(uint32_t frameCount);

private:
    std::string m_file;
    std::optional<int32_t> m_selected;  // 0 when the sign selected none
    QObject m_asker;
};

}  // namespace previewer
