// How long sequences play, with those that they include.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>

#include "libs/playback/frame_order.h"

// Sequences may include each other many times over, so each is read once for a level.
class RunTimes {
public:
    explicit RunTimes(FrameOrder::Opener open) : m_open(std::move(open)) {}

    // Milliseconds of one pass. What cannot be opened takes no time.
    uint32_t Of(const std::string& path) { return static_cast<uint32_t>(Of(path, 0)); }

private:
    uint64_t Of(const std::string& path, size_t level);

    FrameOrder::Opener m_open;
    std::map<std::pair<std::string, size_t>, uint64_t> m_known;
};

uint32_t RunTimeOf(const std::string& path);  // of a saved sequence, whatever sign it is for
