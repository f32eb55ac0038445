#include "services/sign/devices/sound_player.h"

#include <algorithm>
#include <deque>
#include <optional>
#include <string>

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/service/console.h"
#include "platform/sound/sound_output.h"
#include "platform/time/blocking.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

namespace signservice {

namespace {

constexpr size_t kMaxRequests = 2;       // the next one, and one that waits
constexpr size_t kMaxSamples = 0x40000;  // bytes; a record has fewer
constexpr size_t kMaxRecords = 4;        // that play or are about to

struct Request {
    enum Kind { Stop, File, Samples };

    Kind kind = Stop;
    int64_t time = 0;
    uint32_t tag = 0;
    std::string file{};
    bool interrupts = true;
    std::string format{};  // of the samples
    std::string samples{};
};

void Show(std::string_view text) {
    platform::ConsoleStatus(0, 54, platform::Format("Sound %-32.32s", std::string(text).c_str()));
}

// What the thread plays. A file and samples of a sequence do not play at the same time.
class Playing {
public:
    explicit Playing(platform::SoundDevice& device) : m_file(device), m_samples(device) {}

    bool HasRoom() const { return m_samples.SoundsLeft() < kMaxRecords; }
    int64_t Feed() { return std::min(m_file.Feed(), m_samples.Feed()); }

    void CarryOut(const Request& request) {
        switch (request.kind) {
            case Request::Stop:
                m_samples.Stop();
                if (request.tag == 0 || request.tag == m_fileTag) m_file.Stop();
                return Show("STOP");
            case Request::File:
                m_samples.Stop();
                return PlayFile(request);
            case Request::Samples:
                if (auto sound = platform::OpenSamples(request.format, request.samples))
                    m_samples.Play(std::move(sound));
                return Show("Data");
        }
    }

private:
    void PlayFile(const Request& request) {
        if (m_file.IsPlaying() && !request.interrupts) return;
        auto sound = platform::OpenSoundFile(request.file);
        if (sound) {
            m_file.Stop();
            if (m_file.Play(std::move(sound))) m_fileTag = request.tag;
        }
        Show(platform::FileName(request.file));
    }

    platform::SoundOutput m_file;
    uint32_t m_fileTag = 0;  // of the sign whose file plays, or played last
    platform::SoundOutput m_samples;
};

}  // namespace

struct CSoundPlayer::State {
    bool Add(Request request) {
        {
            const platform::Guard guard(lock);
            if (requests.size() >= kMaxRequests) return false;
            requests.push_back(std::move(request));
        }
        added.Set();
        return true;
    }

    // The next request, if its time has come. Otherwise `due` tells when that will be.
    std::optional<Request> TakeDue(bool hasRoom, int64_t& due) {
        const platform::Guard guard(lock);
        due = platform::kNever;
        if (requests.empty()) return {};
        if (requests.front().time > platform::Ticks()) {
            due = requests.front().time;
            return {};
        }
        if (requests.front().kind == Request::Samples && !hasRoom) return {};
        std::optional<Request> request = std::move(requests.front());
        requests.pop_front();
        return request;
    }

    void Run() {
        const auto device = platform::OpenSoundDevice();
        Playing playing(*device);
        platform::Event* const events[] = {&stop, &added};
        for (int woken = platform::kTimeout; woken != 0;) {
            int64_t due;
            while (const auto request = TakeDue(playing.HasRoom(), due)) playing.CarryOut(*request);
            woken = platform::WaitAnyUntil(events, std::min(due, playing.Feed()));
        }
    }

    platform::Lock lock;
    std::deque<Request> requests;
    platform::Event stop;
    platform::Event added{platform::Event::Auto};
    platform::Thread thread;
};

CSoundPlayer::CSoundPlayer() : m_state(std::make_unique<State>()) {}
CSoundPlayer::~CSoundPlayer() {
    StopThread();
}

void CSoundPlayer::Start() {
    StopThread();
    m_state->stop.Reset();
    m_state->thread = platform::Thread("Sound", [this] { m_state->Run(); });
}

void CSoundPlayer::StopThread() {
    m_state->stop.Set();
    m_state->thread = {};
}

bool CSoundPlayer::PlayFile(std::string_view file, int64_t time, uint16_t mode, uint32_t tag) {
    if (mode == 0) return Stop(time, tag);
    return m_state->Add(
        {.kind = Request::File, .time = time, .tag = tag, .file = std::string(file), .interrupts = mode != 2});
}

bool CSoundPlayer::Stop(int64_t time, uint32_t tag) {
    return m_state->Add({.kind = Request::Stop, .time = time, .tag = tag});
}

// Offset  Size
//      4    18  format, see OpenSamples
//     22    32  header of a wave buffer; its second number is the length of the samples
//     54        samples
bool CSoundPlayer::PlayData(std::string_view record, int64_t time, uint32_t tag) {
    platform::ByteReader reader(record);
    reader.Skip(4);
    const std::string_view format = reader.Bytes(18);
    reader.Skip(4);
    const uint32_t length = reader.Read<uint32_t>();
    reader.Skip(24);
    const std::string_view samples = reader.Bytes(std::min<size_t>(length, reader.Left()));
    if (!reader.Ok() || length >= kMaxSamples) return false;
    return m_state->Add({.kind = Request::Samples,
                         .time = time,
                         .tag = tag,
                         .format = std::string(format),
                         .samples = std::string(samples)});
}

}  // namespace signservice
