#include "services/sign/data/txd_output.h"

#include <algorithm>
#include <deque>
#include <optional>
#include <string>

#include "libs/datafile/registry.h"
#include "libs/equipment/serial_line.h"
#include "platform/base/text.h"
#include "platform/link/datagram.h"
#include "platform/link/device_keeper.h"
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
    bool FindInput();
    bool IsDevice() const;
    platform::Error Open();
    bool IsThere() const;
    void Close();
    void Tell(platform::Error error) const;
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
    platform::DeviceKeeper device{{.open = [this] { return Open(); },
                                   .isThere = [this] { return IsThere(); },
                                   .close = [this] { Close(); },
                                   .tell = [this](platform::Error error) { Tell(error); }}};
    CRtdInput* input = nullptr;
    int sent = 0;
};

// --- Where it goes

bool CTxdOutput::State::FindInput() {
    const std::string_view name = settings.source;
    const int number = name.size() > 3 ? platform::LeadingInt(name.substr(3)) : 0;
    const bool isInput = number >= 1 && number <= static_cast<int>(inputs.size());
    if (isInput)
        input = &inputs[number - 1];
    else
        log->ReportStartError(kOutputInputInvalid, {settings.source, std::to_string(index)});
    return isInput;
}

bool CTxdOutput::State::IsDevice() const {
    return settings.sourceType == OutputSettings::Serial || settings.sourceType == OutputSettings::Ipx ||
           settings.sourceType == OutputSettings::Udp;
}

platform::Error CTxdOutput::State::Open() {
    if (settings.sourceType != OutputSettings::Serial)
        return socket.Open(static_cast<uint16_t>(platform::LeadingInt(settings.source)));
    const LineSettings line{settings.baudRate, settings.parity, settings.dataBits};
    return port.Open(settings.source, line.Text());
}

bool CTxdOutput::State::IsThere() const {
    return settings.sourceType != OutputSettings::Serial || port.IsThere();
}

void CTxdOutput::State::Close() {
    port.Close();
    socket.Close();
}

void CTxdOutput::State::Tell(platform::Error error) const {
    const uint32_t event =
        settings.sourceType == OutputSettings::Serial ? kOutputPortNotOpened : kOutputSocketNotOpened;
    log->ReportDevice(event, {settings.source, std::to_string(index)}, error);
}

// --- Sending

void CTxdOutput::State::Run() {
    if (IsDevice() || (settings.sourceType == OutputSettings::Input && FindInput())) {
        platform::Event* const events[] = {&stop, &queued};
        for (;;) {
            Show(19, "W");
            const int64_t look = IsDevice() ? device.Look() : platform::kNever;
            const int event = platform::WaitAnyUntil(events, std::min(look, NextDue()));
            if (event == 0) break;
            Show(19, event == platform::kTimeout ? "T" : "S");
            while (std::optional<Item> item = TakeDue()) Send(item->data);
        }
    }
    device.Close();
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
            if (!isGone) break;
            device.Close();
            if (device.LookNow()) std::ignore = write();  // it may be plugged in again
            break;
        }
        case OutputSettings::Input:
            std::ignore = input->SendToPort(data);
            break;
        default:
            std::ignore = socket.Send(data.data(), data.size(), {platform::kBroadcast, socket.Port()});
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
