// Carries out one capture file: hears its input, finds transmissions there and does what the file says for each.
#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/commands/commands.h"
#include "libs/commands/run.h"
#include "libs/datafile/capture_file.h"
#include "libs/facades/sign_service.h"
#include "platform/base/text.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"
#include "services/capture/capture_port.h"
#include "services/capture/orders.h"
#include "services/capture/sign_inputs.h"
#include "services/capture/timed_counter.h"
#include "services/capture/transmission_finder.h"

namespace captureservice {

class CLxCRtdCommThread : private CLxCRtdPort::Consumer {
public:
    // Starts at once. A file that cannot be read, and a port that cannot be opened, show in the statuses. Both are
    // tried again: the share or the disk of a file may come later.
    CLxCRtdCommThread(std::string path, platform::Priority priority);
    ~CLxCRtdCommThread();

    void BeginStop() { m_exit.Set(); }  // so that several can stop at the same time

    const std::string& GetCapturePath() const { return m_path; }
    std::string InputStatus() const;
    std::vector<std::string> OutputStatuses() const;  // and what signs refused the last time

private:
    // What came, and what happened after it.
    struct Arrival {
        std::string bytes;
        uint32_t lines = 0;
        bool isInterrupted = false;
    };

    // Those of one computer, for its orders alone.
    struct Signs {
        Signs(const std::string& server, platform::Priority priority);

        CLxCmnSS service;
        commands::SignServices commands{service};
        Orders orders;
    };

    void Received(std::string_view bytes) override;
    void LinesChanged(uint32_t lines) override;
    void Interrupted() override;
    template <class Change>
    void Arrived(size_t bytes, Change change);

    bool ReadFile();
    void Open();
    void Run();
    void ProcessCommEvent(uint32_t lines);
    void ExecuteTransmission(int transmission);
    void ExecuteCommand(const commands::Command& command);
    void Operate(const commands::Command& command);

    // At once, or as a number that runs.
    void Show(std::string_view text, const std::optional<Odometer::Settings>& settings, const Place& place,
              const CLxCRtdTimedCounter::Write& write);
    void SendRealTimeData(const commands::Command& command);
    void OutputStandardRtd(const commands::Command& command);
    void OutputEnhancedRtd(const commands::Command& command);

    std::optional<std::string_view> Captured(int32_t offset, int32_t length) const;
    CLxCRtdPort* Output(int32_t number) const;  // from 1
    Signs& SignsOf(const std::string& server);

    const std::string m_path;
    const platform::Priority m_priority;
    CLxFileCRtd m_file;
    std::vector<std::vector<commands::Command>> m_commands;  // of each transmission
    std::atomic<bool> m_isOpen = false;  // the file was read. From then on it stays as it is, and so do the ports

    platform::Event m_exit;
    platform::Event m_hasArrived{platform::Event::Auto};
    mutable platform::Lock m_lock;  // for these four
    std::string m_fault;            // why the file could not be read
    std::vector<Arrival> m_arrivals;
    size_t m_waiting = 0;                                        // bytes
    std::map<const commands::Command*, std::string> m_failures;  // of those that failed the last time

    SignInputs m_inputs;

    // The capture thread's own.
    TransmissionFinder m_finder{m_file};
    std::map<std::string, Signs, platform::LessNoCase> m_signs;  // by computer

    std::shared_ptr<CLxCRtdPort> m_input;
    std::vector<std::shared_ptr<CLxCRtdPort>> m_outputs;  // in the order of the file; one may be the input, too

    Counters m_counters;  // write to the signs and the ports
    platform::Thread m_thread;
};

}  // namespace captureservice
