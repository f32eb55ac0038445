#include "services/sign/data/txd_output.h"

#include <deque>
#include <optional>
#include <string>

#include "libs/datafile/registry.h"
#include "libs/equipment/serial_line.h"
#include "platform/base/text.h"
#include "platform/link/datagram.h"
#include "platform/link/serial.h"
#include "platform/service/console.h"
#include "platform/time/blocking.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"
#include "services/sign/data/rtd_input.h"
#include "services/sign/events.h"

namespace signservice {

using platform::Guard;

namespace {

constexpr int kConsoleRow = 41;      // of the output before the first
constexpr size_t kMostItems = 1000;  // that wait; a line that is stuck gets no more

struct Item {
    std::string data;
    int64_t due = 0;
};

}  // namespace

struct CTxdOutput::State {
    bool Open();
    bool OpenPort();
    bool Fail(uint32_t event);  // gives false
    void Run();
    int64_t NextDue();
    std::optional<Item> TakeDue();
    void Send(const std::string& data);
    void Show(int column, std::string_view text) const;

    int index = 0;
    SignEventLog* log = nullptr;
    std::span<CRtdInput> inputs;
    platform::Thread thread;
    platform::Event stop;
    platform::Event queued{platform::Event::Auto};

    platform::Lock lock;  // for these two
    bool isOpen = false;  // what comes at any other time has nowhere to go
    std::deque<Item> queue;

    // Of the thread.
    OutputSettings settings;
    platform::SerialPort port;
    platform::DatagramSocket socket;
    CRtdInput* input = nullptr;
    int sent = 0;
};

bool CTxdOutput::State::Open() {
    switch (settings.sourceType) {
        case OutputSettings::Serial:
            return OpenPort() || Fail(kOutputPortNotOpened);
        case OutputSettings::Ipx:
        case OutputSettings::Udp:
            return socket.Open(static_cast<uint16_t>(platform::LeadingInt(settings.source))) == 0 ||
                   Fail(kOutputSocketNotOpened);
        case OutputSettings::Input: {
            const std::string_view name = settings.source;
            const int number = name.size() > 3 ? platform::LeadingInt(name.substr(3)) : 0;
            const bool isInput = number >= 1 && number <= static_cast<int>(inputs.size());
            if (isInput) input = &inputs[number - 1];
            return isInput || Fail(kOutputInputInvalid);
        }
        default:
            return false;
    }
}

bool CTxdOutput::State::OpenPort() {
    const LineSettings line{settings.baudRate, settings.parity, settings.dataBits};
    return port.Open(settings.source, line.Text()) == 0;
}

bool CTxdOutput::State::Fail(uint32_t event) {
    log->ReportStartError(event, {settings.source, std::to_string(index)});
    return false;
}

void CTxdOutput::State::Run() {
    if (Open()) {
        platform::Event* const events[] = {&stop, &queued};
        for (;;) {
            Show(19, "W");
            const int event = platform::WaitAnyUntil(events, NextDue());
            if (event == 0) break;
            Show(19, event == platform::kTimeout ? "T" : "S");
            while (std::optional<Item> item = TakeDue()) Send(item->data);
        }
    }
    port.Close();
    socket.Close();
    Show(20, "Done TXD ");
    Guard guard(lock);
    isOpen = false;
    queue.clear();
}

int64_t CTxdOutput::State::NextDue() {
    Guard guard(lock);
    return queue.empty() ? platform::kNever : queue.front().due;
}

std::optional<Item> CTxdOutput::State::TakeDue() {
    Guard guard(lock);
    if (queue.empty() || queue.front().due > platform::Ticks()) return {};
    Item item = std::move(queue.front());
    queue.pop_front();
    return item;
}

// What does not get out is lost: it would only come too late.
void CTxdOutput::State::Send(const std::string& data) {
    switch (settings.sourceType) {
        case OutputSettings::Serial: {
            const auto write = [&] { return port.Write(data.data(), data.size(), &stop, 1000); };
            const platform::Error error = write();
            const bool isGone = error && error != platform::kErrorTimeout && error != platform::kErrorOperationAborted;
            if (isGone && OpenPort()) write();  // the device may be plugged in again
            break;
        }
        case OutputSettings::Input:
            input->SendToPort(data);
            break;
        default:
            socket.Send(data.data(), data.size(), {platform::kBroadcast, socket.Port()});
    }
    Show(14, platform::Format("%-5d ", ++sent));
    Show(20, std::string_view(data).substr(0, 59));
}

void CTxdOutput::State::Show(int column, std::string_view text) const {
    platform::ConsoleStatus(column, kConsoleRow + index, text);
}

CTxdOutput::CTxdOutput() : m_state(std::make_unique<State>()) {}

CTxdOutput::~CTxdOutput() {
    Stop();
}

bool CTxdOutput::Start(int index, SignEventLog& log, std::span<CRtdInput> inputs) {
    Stop();
    m_state->index = index;
    m_state->log = &log;
    m_state->inputs = inputs;
    m_state->settings = {.parity = "EVEN"};
    CLxRegistry::GetOutputParams(index, m_state->settings);
    m_state->stop.Reset();
    constexpr const char* kLabels[] = {"None", "Com=", "IPX=", "RTD=", " IP="};
    m_state->Show(0, platform::Format("Output%d   %s", index, kLabels[m_state->settings.sourceType]));
    {
        Guard guard(m_state->lock);
        m_state->isOpen = true;
    }
    m_state->thread = platform::Thread("TxdThread", [state = m_state.get()] { state->Run(); });
    return true;
}

void CTxdOutput::Stop() {
    m_state->stop.Set();
    m_state->thread = {};
}

void CTxdOutput::Enqueue(std::string_view data, int64_t due) {
    {
        Guard guard(m_state->lock);
        if (!m_state->isOpen || m_state->queue.size() >= kMostItems) return;
        m_state->queue.push_back({std::string(data), due});
    }
    m_state->queued.Set();
}

}  // namespace signservice
