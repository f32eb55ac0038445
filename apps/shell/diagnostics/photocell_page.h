// The light that falls on each sign of this computer, as its photocell tells it.
#pragma once

#include <optional>
#include <string>

#include "platform/window/lists.h"
#include "platform/window/pages.h"
#include "platform/window/window_timer.h"

namespace shell {

struct PhotocellRow {
    std::string sign;
    std::optional<int> reading;

    bool operator==(const PhotocellRow&) const = default;
};

class PhotocellPage : public platform::Page {
public:
    enum { kSigns = 1001 };

    PhotocellPage();

private:
    void Refresh();
    void ShowReadings(const std::vector<PhotocellRow>& read);

    platform::List<PhotocellRow>* m_signs;
    platform::WindowTimer m_timer{[this] { Refresh(); }};
};

}  // namespace shell
