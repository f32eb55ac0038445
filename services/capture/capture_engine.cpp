/*
 * Carries out one capture file: it watches an input port for the file's transmissions and runs the
 * commands that belong to them. Received(), LinesChanged() and Interrupted() only queue what
 * arrives and wake Run(), which feeds the bytes to the finder and executes commands on the
 * capture's own thread. Captured data goes to output ports or, as orders, to sign servers, either
 * at once or through counters that run a number up to its value. m_lock guards the queue and the
 * texts of faults and failures.
 */
#include "services/capture/capture_engine.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/slow_folders.h"
#include "services/capture/events.h"
#include "services/capture/output_record.h"

namespace captureservice {

using commands::Command;
using commands::Id;
using platform::Guard;

namespace {

// Bytes that wait while the service is busy: more than a minute of the fastest line.
constexpr size_t kMostWaiting = 1 << 20;
// Line changes and interruptions count no bytes, so the number of arrivals has a limit of its own.
constexpr size_t kMostArrivals = 10'000;

constexpr int kPauseForFile = 10'000;  // milliseconds until one that can't be read is tried again

// How a number runs stands behind the other parameters of its command, after a 1 that says so.
std::optional<Odometer::Settings> OdometerOf(const Command& command, size_t at) {
    // With at = 5, parameter 5 is the switch, 6 to 9 are step, mode, interval and updates, and 10
    // is the margin, read only in automatic mode.
    if (command.Number(at) == 0) return {};
    Odometer::Settings settings;
    settings.longestStep = command.Number(at + 1);
    settings.isAutomatic = command.Number(at + 2) == 0;
    settings.interval = command.Number(at + 3);
    settings.updates = command.Number(at + 4);
    if (settings.isAutomatic) settings.margin = command.Number(at + 5);
    return settings;
}

// The input counts from 0 here; both callers have taken 1 off already. They must name a stretch of
// text alike, or a new text wouldn't end the counter that runs there.
Place PlaceIn(const std::string& server, int32_t input, int32_t offset, size_t length) {
    return {platform::Format("%d ", input) + server, 1, offset, static_cast<int64_t>(length)};
}

// Standard records have a text for each frame.
Place PlaceIn(int32_t output, int32_t frame) {
    return {platform::Format("output %d, frame %d", output, frame)};
}

Place PlaceIn(int32_t output, uint32_t target, uint32_t offset, size_t length) {
    constexpr uint32_t kBoth = 2;
    // One bit for each version: target 0 gives 1, target 1 gives 2, and both give 3, which shares
    // a bit with either.
    const uint32_t versions = target == kBoth ? 3 : 1u << target;
    return {platform::Format("output %d", output), versions, offset, static_cast<int64_t>(length)};
}

}  // namespace

CLxCRtdCommThread::CLxCRtdCommThread(std::string path, platform::Priority priority)
    : m_path(std::move(path)), m_priority(priority), m_counters(priority) {
    if (ReadFile()) Open();
    // Started last, when the members it uses exist. If the file couldn't be read above, Run() goes
    // on trying.
    m_thread = platform::Thread(
        "capture", [this] { Run(); }, platform::Thread::Running, priority);
}

CLxCRtdCommThread::~CLxCRtdCommThread() {
    // The waits in Run() and between commands listen to this event, so the thread ends soon; it
    // must have ended before the members go.
    m_exit.Set();
    m_thread.Join();
}

bool CLxCRtdCommThread::ReadFile() {
    struct Result {
        CLxFileCRtd file = {};
        std::string fault = "The folder of the file does not answer.";
    };
    // Works on a copy of the path and a Result of its own, not on members. The fault that a Result
    // starts with stands for a reading that didn't come to an end.
    const auto read = [path = m_path] {
        Result result;
        std::string bytes;
        // The file's own reader doesn't tell why it failed, so the bytes are read once more: an
        // error then lies with the file system, otherwise with the content.
        if (result.file.ReadFile(path))
            result.fault.clear();
        else if (const platform::Error error = platform::ReadWhole(path, bytes))
            result.fault = platform::ErrorSentence(error);
        else
            result.fault = "The file is damaged, or no capture file of this version.";
        return result;
    };
    Result result = platform::ReadInTime(m_path, read, platform::kFolderPatience, [this] { return !m_exit.IsSet(); });
    m_file = std::move(result.file);

    Guard guard(m_lock);
    // Run() tries again and again, so a fault is reported only when it differs from the one
    // before.
    const bool isNews = std::exchange(m_fault, result.fault) != result.fault;
    if (isNews && !m_fault.empty())
        ReportCapture(platform::EventType::Error, "\"" + m_path + "\" is not carried out. " + m_fault);
    return m_fault.empty();
}

// Runs once, after a successful ReadFile(). The parsed commands must stay where they are from then
// on: queued orders refer to them, and m_failures uses their addresses as keys.
void CLxCRtdCommThread::Open() {
    for (int i = 0; i < m_file.GetTransCount(); ++i) {
        const CLxFileCRtdTrans& transmission = *m_file.GetTransPtr(i);
        std::vector<Command>& commands = m_commands.emplace_back();
        for (int j = 0; j < transmission.GetCmdCount(); ++j)
            commands.push_back(commands::Parse(*transmission.GetCmdPtr(j)));
    }

    const CLxFileCRtdPort& input = *m_file.GetInputPtr();
    m_input.reset(new CLxCRtdPort(input, m_priority, this));
    for (int i = 0; i < m_file.GetOutputCount(); ++i) {
        const CLxFileCRtdPort& output = *m_file.GetOutputPtr(i);
        // Ports of other types are left out, and the output numbers in commands count only those
        // that are kept.
        if (output.GetType() != CLxFileCRtdPort::kSerial && output.GetType() != CLxFileCRtdPort::kIpxSocket) continue;
        // An output on the same port as the input shares its object instead of opening the port a
        // second time.
        m_outputs.push_back(output == input ? m_input : std::make_shared<CLxCRtdPort>(output, m_priority));
    }
    // Set last, because the status methods touch the ports as soon as this is true.
    m_isOpen = true;
}

std::string CLxCRtdCommThread::InputStatus() const {
    if (m_isOpen) return m_input->GetStatus();
    Guard guard(m_lock);
    return "Error: " + m_fault;
}

std::vector<std::string> CLxCRtdCommThread::OutputStatuses() const {
    std::vector<std::string> statuses;
    if (!m_isOpen) return statuses;
    for (const auto& output : m_outputs) statuses.push_back(output->GetStatus());
    for (const std::string& trouble : m_inputs.Troubles()) statuses.push_back("Error: " + trouble);
    Guard guard(m_lock);
    for (const auto& [command, failure] : m_failures) statuses.push_back("Error: " + failure);
    return statuses;
}

// --- What arrives

template <class Change>
void CLxCRtdCommThread::Arrived(size_t bytes, Change change) {
    {
        Guard guard(m_lock);
        // What doesn't fit is dropped, and the mark makes the finder forget what it had begun, so
        // that bytes from both sides of the gap aren't joined into a false transmission.
        if (m_waiting + bytes > kMostWaiting || m_arrivals.size() > kMostArrivals) {
            m_arrivals.back().isInterrupted = true;
            return;
        }
        m_waiting += bytes;
        // Run() handles the bytes of an arrival first, then its lines, then the interruption.
        // Bytes that follow a line change therefore need a new arrival: "AB", a change and "C"
        // make two, the first with "AB" and the change.
        const bool isNext = m_arrivals.empty() || m_arrivals.back().lines || m_arrivals.back().isInterrupted;
        change(isNext ? m_arrivals.emplace_back() : m_arrivals.back());
    }
    m_hasArrived.Set();
}

void CLxCRtdCommThread::Received(std::string_view bytes) {
    Arrived(bytes.size(), [=](Arrival& arrival) { arrival.bytes += bytes; });
}
void CLxCRtdCommThread::LinesChanged(uint32_t lines) {
    Arrived(0, [=](Arrival& arrival) { arrival.lines = lines; });
}
void CLxCRtdCommThread::Interrupted() {
    Arrived(0, [](Arrival& arrival) { arrival.isInterrupted = true; });
}

void CLxCRtdCommThread::Run() {
    while (!m_isOpen) {
        if (m_exit.Wait(kPauseForFile)) return;
        if (ReadFile()) Open();
    }
    // Index 0 is the exit event.
    while (platform::WaitAny({&m_exit, &m_hasArrived}) != 0) {
        std::vector<Arrival> arrivals;
        {
            Guard guard(m_lock);
            // Swapped out, so that the lock is free while commands run, which may take long.
            std::swap(arrivals, m_arrivals);
            m_waiting = 0;
        }
        for (const auto& [bytes, lines, isInterrupted] : arrivals) {
            // A transmission is carried out before the next byte goes in, because its commands
            // read their data out of the finder.
            for (char byte : bytes) m_finder.ProcessByte(byte, [this](int found) { ExecuteTransmission(found); });
            ProcessCommEvent(lines);
            if (isInterrupted) m_finder.Forget();
        }
    }
}

void CLxCRtdCommThread::ProcessCommEvent(uint32_t lines) {
    const CLxFileCRtdPort& input = *m_file.GetInputPtr();
    if (lines & platform::kLineCts) ExecuteTransmission(input.GetCTSTrans());
    if (lines & platform::kLineDsr) ExecuteTransmission(input.GetDSRTrans());
    if (lines & platform::kLineRing) ExecuteTransmission(input.GetRINGTrans());
    if (lines & platform::kLineRlsd) ExecuteTransmission(input.GetRLSDTrans());
}

// --- What is done about it

void CLxCRtdCommThread::ExecuteTransmission(int transmission) {
    // Numbers outside the list do nothing, so ProcessCommEvent() can pass on those of the port
    // unchecked.
    if (transmission < 0 || transmission >= static_cast<int>(m_commands.size())) return;
    for (const Command& command : m_commands[static_cast<size_t>(transmission)]) {
        if (m_exit.IsSet()) return;
        if (command.IsValid()) ExecuteCommand(command);
    }
}

void CLxCRtdCommThread::ExecuteCommand(const Command& command) {
    switch (command.id) {
        case Id::SendRealTimeData:
            return SendRealTimeData(command);
        case Id::OutputStandardRtd:
            return OutputStandardRtd(command);
        case Id::OutputEnhancedRtd:
            return OutputEnhancedRtd(command);
        case Id::Wait:
            // Waits on the exit event, so that the end of the capture cuts the pause short. Later
            // commands are held up meanwhile, while arrivals go on queueing.
            m_exit.Wait(std::max(0, command.Number(0)));
            return;
        default:
            Operate(command);
    }
}

void CLxCRtdCommThread::Operate(const Command& command) {
    Signs& signs = SignsOf(command.server);
    const auto run = [this, &command, &signs] {
        // Run before the lock is taken, so that a slow server doesn't hold up arrivals or status
        // calls.
        const bool isDone = signs.commands.Run(command);
        Guard guard(m_lock);
        if (isDone) {
            m_failures.erase(&command);
            return true;
        }
        const std::string failure =
            "Not done: " + commands::Line(command).value_or("") + ". " + signs.service.GetLastError();
        // An order that fails again for the same reason is reported once; success erases the
        // entry, and a later failure is news again.
        if (std::exchange(m_failures[&command], failure) != failure)
            ReportCapture(platform::EventType::Warning, failure);
        return false;
    };
    if (command.id != Id::SetRealTimeData) return signs.orders.Add(run);
    const Place place = PlaceIn(command.server, command.Number(0) - 1, command.Number(2), command.Text(1).size());
    // Ends a counter that runs at this place, which would otherwise write over the new text.
    m_counters.End(place);
    signs.orders.AddText(place, run);
}

CLxCRtdCommThread::Signs& CLxCRtdCommThread::SignsOf(const std::string& server) {
    // One entry for each machine, made at first use, so commands for the same machine share one
    // queue. Orders keep references to the entry, so it must not move or go while they wait.
    return m_signs.try_emplace(CLxCmnSS::MachineOf(server), server, m_priority).first->second;
}

// The function copies the server's name, since the reference may end with the constructor's call.
// When the run time can't be had, it returns no value.
CLxCRtdCommThread::Signs::Signs(const std::string& server, platform::Priority priority)
    : orders("sign orders", priority, 10'000, [=, this] {
          int32_t milliseconds = 0;
          return service.GetRunTime(server, milliseconds) ? std::optional(milliseconds) : std::nullopt;
      }) {}

std::optional<std::string_view> CLxCRtdCommThread::Captured(int32_t offset, int32_t length) const {
    const std::string_view captured = m_finder.Captured();
    const int64_t size = std::ssize(captured);
    // Added in 64 bits: offset 2147483647 and length 1 would overflow 32 bits and pass for a small
    // sum. The view returned points into the finder, so whoever keeps the text longer must copy
    // it.
    if (offset < 0 || length < 1 || int64_t{offset} + length > size) return {};
    return captured.substr(static_cast<size_t>(offset), static_cast<size_t>(length));
}

CLxCRtdPort* CLxCRtdCommThread::Output(int32_t number) const {
    // Outputs count from 1, so number 1 is the first in the list; for others the result is null,
    // and the command does nothing.
    return number >= 1 && number <= std::ssize(m_outputs) ? m_outputs[static_cast<size_t>(number) - 1].get() : nullptr;
}

void CLxCRtdCommThread::Show(std::string_view text, const std::optional<Odometer::Settings>& settings,
                             const Place& place, const CLxCRtdTimedCounter::Write& write) {
    if (settings) return m_counters.CountTo(place, text, *settings, write);
    // First the old counter, then the new text; the other way round, a late step could replace it.
    m_counters.End(place);
    write(text);
}

// Offset and length of the data, server, input, offset there, and how a number runs.
void CLxCRtdCommThread::SendRealTimeData(const Command& command) {
    const auto data = Captured(command.Number(0), command.Number(1));
    if (!data) return;
    const std::string server = command.Text(2);
    const int32_t input = command.Number(3) - 1, offset = command.Number(4);
    const Place place = PlaceIn(server, input, offset, data->size());
    // A counter may call this after the command has returned, so it holds values, except for the
    // lasting Signs. The text is copied once more for the order, which runs later still.
    const auto write = [=, this, &signs = SignsOf(server)](std::string_view text) {
        signs.orders.AddText(place, [=, this, &signs, text = std::string(text)] {
            return m_inputs.Set(signs.service, server, input, text, offset);
        });
    };
    Show(*data, OdometerOf(command, 5), place, write);
}

// Offset and length of the data, output, frame, and how a number runs.
void CLxCRtdCommThread::OutputStandardRtd(const Command& command) {
    const auto data = Captured(command.Number(0), command.Number(1));
    CLxCRtdPort* output = Output(command.Number(2));
    if (!data || !output) return;
    const int32_t frame = command.Number(3);
    const auto settings = OdometerOf(command, 4);
    // The switch and its four numbers are parameters 4 to 8, so a command with an odometer has at
    // least 9.
    constexpr size_t kLeastWithOdometer = 9;
    if (settings && command.arguments.size() < kLeastWithOdometer) return;
    Show(*data, settings, PlaceIn(command.Number(2), frame),
         [=](std::string_view text) { output->WriteStandardRecord(frame, text); });
}

void CLxCRtdCommThread::OutputEnhancedRtd(const Command& command) {
    std::optional<RtdRequest> request = RequestOf(command);
    CLxCRtdPort* output = Output(command.Number(1));
    if (!request || !output) return;
    const auto write = [=](std::string_view text) {
        RtdRequest filled = *request;
        filled.data = text;
        output->Write(BuildRtdRequest(filled, 0));
    };
    // Blanked ranges must stay blank, so counters that run in them end first.
    if (request->type == kRtdBlankRanges)
        for (const RtdRange& range : request->ranges)
            m_counters.End(PlaceIn(command.Number(1), request->target, range.offset, range.length));
    // Requests of other types need no captured data and go out at once.
    if (request->type != kRtdWriteData) return write({});
    const auto data = Captured(command.Number(2), command.Number(3));
    if (!data) return;
    const auto settings = OdometerOf(command, 7);
    // Here the odometer's parameters are 7 to 11, which makes 12.
    constexpr size_t kLeastWithOdometer = 12;
    if (settings && command.arguments.size() < kLeastWithOdometer) return;
    Show(*data, settings, PlaceIn(command.Number(1), request->target, request->offset, data->size()), write);
}

}  // namespace captureservice
