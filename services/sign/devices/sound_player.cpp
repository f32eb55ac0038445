#include "services/sign/devices/sound_player.h"

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/link/device_keeper.h"
#include "platform/service/console.h"
#include "platform/sound/silent_device.h"
#include "platform/sound/sound_ahead.h"
#include "platform/sound/sound_output.h"
#include "platform/time/blocking.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"
#include "services/sign/events.h"

namespace signservice {

namespace {

using platform::Ticks;

constexpr size_t kMaxRequests = 1000;  // that wait
constexpr size_t kMaxSampleRequests = 2;
constexpr size_t kMaxSamples = 0x40000;  // bytes; a record has fewer
constexpr size_t kMaxRecords = 4;        // that play or are about to

constexpr int64_t kOpenAhead = 2 * platform::kTicksPerSecond;  // before it is due, a file is opened
constexpr int64_t kTooLate = 3 * platform::kTicksPerSecond;    // for the picture that a sound belongs to
constexpr int kLookForCard = 5000;                             // milliseconds; that takes a while
constexpr int64_t kSoon = 5 * platform::kTicksPerMillisecond;  // it may have been opened then

struct Request {
    enum Kind { Stop, File, Samples };

    bool IsOpening() const { return sound && sound->Opened() == platform::SoundAhead::State::Opening; }

    Kind kind = Stop;
    int64_t time = 0;
    uint32_t tag = 0;
    std::string file{};
    std::string sign{};  // that is told when the file cannot be played
    bool interrupts = true;
    std::string format{};  // of the samples
    std::string samples{};
    std::unique_ptr<platform::SoundAhead> sound{};  // that is in the file
};

void Show(std::string_view text) {
    platform::ConsoleStatus(0, 54, platform::Format("Sound %-32.32s", std::string(text).c_str()));
}

// The sound card, and silence as long as there is none.
class Loudspeaker : public platform::SoundDevice {
public:
    // `stop` ends all sounds, before a card that has gone is closed.
    Loudspeaker(SignEventLog& log, std::function<void()> stop) : m_log(log), m_stop(std::move(stop)) {}

    int64_t Look() { return m_keeper.Look(); }

    std::unique_ptr<platform::SoundStream> Open(const platform::SoundFormat& format) override {
        auto stream = m_device->Open(format);
        if (stream || m_device->IsThere()) return stream;
        m_keeper.LookNow();
        return m_device->Open(format);
    }

private:
    platform::Error OpenCard() {
        m_device = platform::OpenSoundDevice();
        const bool isThere = m_device->IsThere();
        if (!isThere) Silence();
        return isThere ? 0 : platform::kErrorFileNotFound;
    }
    void Silence() { m_device = std::make_shared<platform::SilentDevice>(); }

    void Tell(platform::Error error) {
        m_log.Report(platform::EventType::Information, kInformation,
                     {error ? "There is no sound card." : "There is a sound card now."});
    }

    SignEventLog& m_log;
    const std::function<void()> m_stop;
    std::shared_ptr<platform::SoundDevice> m_device = std::make_shared<platform::SilentDevice>();
    platform::DeviceKeeper m_keeper{{.open = [this] { return OpenCard(); },
                                     .isThere = [this] { return m_device->IsThere(); },
                                     .close =
                                         [this] {
                                             m_stop();
                                             Silence();
                                         },
                                     .tell = [this](platform::Error error) { Tell(error); },
                                     .pause = kLookForCard}};
};

// What the thread plays. A file and samples of a sequence do not play at the same time.
class Playing {
public:
    explicit Playing(SignEventLog& log)
        : m_log(log), m_device(log, [this] { StopAll(); }), m_file(m_device), m_samples(m_device) {
        m_device.Look();
    }

    bool HasRoom() const { return m_samples.SoundsLeft() < kMaxRecords; }
    int64_t Feed() { return std::min({m_file.Feed(), m_samples.Feed(), m_device.Look()}); }

    void CarryOut(Request request) {
        switch (request.kind) {
            case Request::Stop:
                m_samples.Stop();
                if (request.tag == 0 || request.tag == m_fileTag) m_file.Stop();
                return Show("STOP");
            case Request::File:
                m_samples.Stop();
                return PlayFile(std::move(request));
            case Request::Samples:
                if (auto sound = platform::OpenSamples(request.format, request.samples))
                    m_samples.Play(std::move(sound));
                return Show("Data");
        }
    }

private:
    void PlayFile(Request request) {
        const bool isRead = request.sound->Opened() == platform::SoundAhead::State::Ready;
        bool canBePlayed = isRead;
        if (isRead && (request.interrupts || !m_file.IsPlaying())) {
            m_file.Stop();
            canBePlayed = m_file.Play(std::move(request.sound));
            if (canBePlayed) m_fileTag = request.tag;
        }
        if (!request.sign.empty())
            Tell(request, canBePlayed,
                 isRead ? " Another program has the sound card." : platform::WhyClosed(request.file));
        Show(platform::FileName(request.file));
    }
    void Tell(const Request& request, bool canBePlayed, const std::string& why) {
        std::string& silent = m_silent[request.sign];
        if (!canBePlayed) {
            silent = request.file;
            m_log.SetFault(request.sign, SignFault::Sound,
                           platform::Format("The sound \"%s\" cannot be played.", silent.c_str()) + why);
        } else if (silent == request.file) {
            silent.clear();
            m_log.EndFault(request.sign, SignFault::Sound);
        }
    }
    void StopAll() {
        m_file.Stop();
        m_samples.Stop();
    }

    SignEventLog& m_log;
    std::map<std::string, std::string> m_silent;  // the last such file of each sign
    Loudspeaker m_device;
    platform::SoundOutput m_file;
    uint32_t m_fileTag = 0;  // of the sign whose file plays, or played last
    platform::SoundOutput m_samples;
};

}  // namespace

struct CSoundPlayer::State {
    bool Add(Request request) {
        {
            const platform::Guard guard(lock);
            const bool isSamples = request.kind == Request::Samples;
            const auto waiting = std::ranges::count(requests, Request::Samples, &Request::kind);
            if (requests.size() >= kMaxRequests || (isSamples && std::cmp_greater_equal(waiting, kMaxSampleRequests)))
                return false;
            request.time = std::max(request.time, Ticks());
            requests.push_back(std::move(request));
        }
        added.Set();
        return true;
    }

    // The first of those that are due. Otherwise `lookAgain` tells when one may be.
    std::optional<Request> TakeDue(bool hasRoom, int64_t& lookAgain) {
        std::vector<Request> dropped;  // closing their files takes a moment
        const platform::Guard guard(lock);
        lookAgain = platform::kNever;
        const int64_t now = Ticks();
        auto next = requests.end();
        for (auto request = requests.begin(); request != requests.end(); ++request) {
            const bool isFile = request->kind == Request::File;
            if (isFile && !request->sound && request->time - kOpenAhead <= now)
                request->sound = std::make_unique<platform::SoundAhead>(request->file);
            if (request->time > now)
                lookAgain = std::min(lookAgain, isFile && !request->sound ? request->time - kOpenAhead : request->time);
            else if (request->IsOpening() && now < request->time + kTooLate)
                lookAgain = std::min(lookAgain, now + kSoon);
            else if ((hasRoom || request->kind != Request::Samples) &&
                     (next == requests.end() || request->time < next->time))
                next = request;
        }
        if (next == requests.end()) return {};
        std::optional<Request> due = std::move(*next);
        next = requests.erase(next);
        if (due->kind == Request::Stop) {
            // What its sign asked for before does not begin any more.
            const auto stays = [&](const Request& one) { return due->tag != 0 && one.tag != due->tag; };
            const auto gone = std::stable_partition(requests.begin(), next, stays);
            std::move(gone, next, std::back_inserter(dropped));
            requests.erase(gone, next);
        }
        return due;
    }

    void Run(SignEventLog& log) {
        Playing playing(log);
        platform::Event* const events[] = {&stop, &added};
        for (int woken = platform::kTimeout; woken != 0;) {
            int64_t lookAgain;
            while (auto request = TakeDue(playing.HasRoom(), lookAgain)) playing.CarryOut(std::move(*request));
            woken = platform::WaitAnyUntil(events, std::min(lookAgain, playing.Feed()));
        }
    }

    platform::Lock lock;
    std::vector<Request> requests;  // in the order in which they came
    platform::Event stop;
    platform::Event added{platform::Event::Auto};
    platform::Thread thread;
};

CSoundPlayer::CSoundPlayer() : m_state(std::make_unique<State>()) {}
CSoundPlayer::~CSoundPlayer() {
    StopThread();
}

void CSoundPlayer::Start(SignEventLog& log) {
    StopThread();
    m_state->stop.Reset();
    m_state->thread = platform::Thread("Sound", [this, &log] { m_state->Run(log); });
}

void CSoundPlayer::StopThread() {
    m_state->stop.Set();
    m_state->thread = {};
    const platform::Guard guard(m_state->lock);
    m_state->requests.clear();
}

bool CSoundPlayer::PlayFile(std::string_view file, int64_t time, uint16_t mode, uint32_t tag, std::string_view sign) {
    if (mode == 0) return Stop(time, tag);
    return m_state->Add({.kind = Request::File,
                         .time = time,
                         .tag = tag,
                         .file = std::string(file),
                         .sign = std::string(sign),
                         .interrupts = mode != 2});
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
