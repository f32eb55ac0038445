// What the signs, inputs, outputs and sensors of the service share.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "services/sign/data/rtd_input.h"
#include "services/sign/data/txd_output.h"
#include "services/sign/devices/sound_player.h"
#include "services/sign/devices/temp_sensor.h"
#include "services/sign/events.h"
#include "services/sign/schedule/play_log.h"

namespace signservice {

class CSign;

inline constexpr size_t kMaxSigns = 24;  // preview signs included

struct ServiceOptions {
    bool isRealTime = true;
    bool oneSign = false;
    bool withRtd = true;
    bool withDimming = true;
};

struct ServiceContext : SignEventLog {
    ServiceContext();
    ~ServiceContext();  // stops what runs

    void ReadServiceSettings();

    // Regardless of case; null when none has that name.
    CSign* FindSign(std::string_view name) const;

    // Tells every thread to end, and whoever waits for a device to give up.
    void SignalStop();

    // Ends every thread: those of the signs first, then what they use. `progress` is called again and again meanwhile.
    // Nobody else may call the signs any more, and they are there until the end.
    void Stop(const std::function<void()>& progress = [] {});

    ServiceOptions options;
    uint32_t purgeMonths = 0;  // for how long the log of plays goes back; 0 is for ever
    std::string exePath;
    std::string dataPath;

    // All made before the first thread runs, and none taken away while one does.
    std::vector<std::unique_ptr<CSign>> signs;
    std::array<CRtdInput, 16> inputs;
    std::array<CTxdOutput, 8> outputs;
    std::array<CTempSensor, 4> sensors;
    CSoundPlayer sound;
    PlayLog log{*this};
};

}  // namespace signservice
