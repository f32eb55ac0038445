// Carries out one capture file: hears its input, finds transmissions there and does what the file says for each.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/commands/run.h"
#include "libs/datafile/capture_file.h"
#include "libs/facades/sign_service.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"
#include "services/capture/capture_port.h"
#include "services/capture/sign_inputs.h"
#include "services/capture/timed_counter.h"
#include "services/capture/transmission_finder.h"

namespace captureservice {

class CLxCRtdCommThread : private CLxCRtdPort::Consumer {
public:
    // Starts at once. A file that cannot be read, and a port that cannot be opened, show in the statuses.
    CLxCRtdCommThread(std::string path, platform::Priority priority);
    ~CLxCRtdCommThread();

    void BeginStop() { m_exit.Set(); }  // so that several can stop at the same time

    const std::string& GetCapturePath() const { return m_path; }
    std::string InputStatus() const { return m_fault.empty() ? m_input->GetStatus() : "Error: " + m_fault; }
    std::vector<std::string> OutputStatuses() const;  // and of the inputs of signs that refuse what is captured

private:
    // What came, and what happened after it.
    struct Arrival {
        std::string bytes;
        uint32_t lines = 0;
        bool isInterrupted = false;
    };

    void Received(std::string_view bytes) override;
    void LinesChanged(uint32_t lines) override;
    void Interrupted() override;
    template <class Change>
    void Arrived(size_t bytes, Change change);

    void ReadFile();
    void Run();
    void ProcessCommEvent(uint32_t lines);
    void ExecuteTransmission(int transmission);
    void ExecuteCommand(const commands::Command& command);

    // At once, or as a number that runs.
    void Show(std::string_view text, const std::optional<Odometer::Settings>& settings, const Place& place,
              const CLxCRtdTimedCounter::Write& write);
    void SendRealTimeData(const commands::Command& command);
    void OutputStandardRtd(const commands::Command& command);
    void OutputEnhancedRtd(const commands::Command& command);

    std::optional<std::string_view> Captured(int32_t offset, int32_t length) const;
    CLxCRtdPort* Output(int32_t number) const;  // from 1

    const std::string m_path;
    CLxFileCRtd m_file;
    std::string m_fault;                                     // why it could not be read; empty when it was
    std::vector<std::vector<commands::Command>> m_commands;  // of each transmission

    platform::Event m_exit;
    platform::Event m_hasArrived{platform::Event::Auto};
    platform::Lock m_lock;  // for these two
    std::vector<Arrival> m_arrivals;
    size_t m_waiting = 0;  // bytes

    // The capture thread's own.
    TransmissionFinder m_finder{m_file};
    CLxCmnSS m_signs;
    SignInputs m_inputs;
    commands::SignServices m_executor{m_signs};

    // In the order of the file, without those that have no type. One that is the input, too, is the same port.
    std::unique_ptr<CLxCRtdPort> m_input;
    std::vector<std::unique_ptr<CLxCRtdPort>> m_ownOutputs;
    std::vector<CLxCRtdPort*> m_outputs;

    std::optional<Counters> m_counters;  // write to the ports
    platform::Thread m_thread;
};

}  // namespace captureservice
