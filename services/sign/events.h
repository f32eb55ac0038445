// What the sign service tells the event log, and the texts of it.
#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"
#include "platform/base/text.h"
#include "platform/service/event_log.h"
#include "platform/time/guarded.h"

namespace signservice {

enum SignEvent : uint32_t {
    kDownloadSucceeded = 0x00001013,  // file, sign, error, device
    kInformation = 0x40000100,        // any text
    kServiceStarting = 0x40000101,
    kServiceStarted = 0x40000102,
    kServiceStopping = 0x40000103,
    kServiceStopped = 0x40000104,
    kCallsStarting = 0x40000105,
    kCallsStopping = 0x40000106,
    kDriverNotOpened = 0xC0001001,        // device, sign
    kInputPortNotOpened = 0xC0001002,     // port, input
    kInputSocketNotOpened = 0xC0001003,   // socket, input
    kInputFileNotWatched = 0xC0001004,    // file, input
    kInputPipeNotOpened = 0xC0001005,     // pipe, input
    kOutputPortNotOpened = 0xC0001006,    // port, output
    kOutputSocketNotOpened = 0xC0001007,  // socket, output
    kOutputInputInvalid = 0xC0001008,     // input, output
    kOutputTypeInvalid = 0xC0001009,      // type, output
    kVideoLinkNotOpened = 0xC000100A,     // port, sign
    kSensorNotOpened = 0xC000100B,        // device, sensor
    kProgramNotRead = 0xC000100C,         // file, sign
    kDownloadFailed = 0xC000100D,         // file, sign, error, device
    kThreadNotStarted = 0xC000100E,       // thread, sign
    kNoMemory = 0xC000100F,               // buffer, sign
    kStartHadErrors = 0xC0001010,
    kFrameNotWritten = 0xC0001011,    // device, sign, error, count, driver's error
    kDimmingNotWritten = 0xC0001012,  // device, sign, error, last reply
    kInputSocketFailed = 0xC0001014,  // socket, input, error
};

std::span<const platform::EventText> SignEventTexts();

// What can be wrong with a sign. Each of these is one line for people to read, in this order.
enum class SignFault {
    Start,  // it lacks what it needs to run at all
    Card,
    Program,        // of the card
    Size,           // of the sign, which the card has to know
    LargePictures,  // for the card
    Pictures,       // which the card does not take, as it may do with the dimming
    Dimming,
    Calibration,
    VideoUnit,
    UnreadSequence,
    LeftOut,  // a sequence, from what it was to show
    Sound,
    DamagedPicture,
    UnreadSchedule,
    EndedSchedule,
    Orders,        // that cannot be stored
    WaitingPlays,  // for the run-time log
    LostPlays,
};

// Where threads and devices tell of what happens. Failures during the start are counted, to be summed up.
class SignEventLog {
public:
    // Some events are faults of a sign as well. Errors of a start that is tried again are logged once.
    void Report(platform::EventType type, uint32_t id, const std::vector<std::string>& strings = {});
    void ReportStartError(uint32_t id, const std::vector<std::string>& strings);
    // Of a device that did not open, by the event that says so, or, without an error, that is open at last.
    void ReportDevice(uint32_t notOpened, const std::vector<std::string>& strings, platform::Error error);
    void Warn(const std::string& sign, const std::string& text);

    // What people read who wonder what a sign shows. A fault stands until it is mended, however often it is found; the
    // log has its begin and its end. Another text takes the place of the former one.
    void SetFault(const std::string& sign, SignFault fault, const std::string& text);
    void EndFault(const std::string& sign, SignFault fault);
    void DropFault(const std::string& sign, SignFault fault);  // it is not mended, but it does not matter any more
    bool HasFault(const std::string& sign, SignFault fault) const;
    std::string FaultsOf(std::string_view sign) const;

    // Starts and stops, which are logged at debug levels above 5 only.
    void ReportStep(uint32_t id, const std::vector<std::string>& strings = {});
    void ReportThread(const char* step, const char* thread, const std::string& sign);  // "Starting" or "Ending"

    std::atomic<uint32_t> startErrors = 0;
    uint32_t debugLevel = 0;

private:
    using Faults = std::map<SignFault, std::string>;

    std::string Exchange(const std::string& sign, SignFault fault, const std::string& text);  // gives the former one
    bool NoteFault(uint32_t id, const std::vector<std::string>& strings);  // false when it stood already

    platform::Guarded<std::map<std::string, Faults, platform::LessNoCase>> m_faults;  // by sign
};

}  // namespace signservice
