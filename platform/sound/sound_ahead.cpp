/*
 * Opens and decodes a sound file on a worker thread, while the thread that plays takes samples
 * that are already in memory. Both sides share one block of state under its lock. The first job
 * opens the file and fills the store, and a Read that leaves half of it or less orders the next
 * job. Format is valid once Opened gives Ready.
 */
#include "platform/sound/sound_ahead.h"

#include <algorithm>
#include <deque>
#include <vector>

#include "platform/time/clock.h"
#include "platform/time/lock.h"

namespace platform {
namespace {

constexpr size_t kSecondsAhead = 3;
constexpr int64_t kPatience = 5 * kTicksPerSecond;  // in silence, until the file counts as over

}  // namespace

struct SoundAhead::Ahead {
    void Open(const std::string& path);
    void ReadOn();
    size_t Most() const { return size_t{format.rate} * format.channels * kSecondsAhead; }

    std::unique_ptr<SoundSource> file;  // the worker's own

    Lock lock;  // for what follows
    State state = State::Opening;
    SoundFormat format;
    std::deque<float> samples;
    bool isAtEnd = false;
};

void SoundAhead::Ahead::Open(const std::string& path) {
    file = ReadInTime(path, [path] { return OpenSoundFile(path); });
    {
        Guard guard(lock);
        if (file) format = file->Format();
    }
    if (file) ReadOn();
    Guard guard(lock);
    // Set last, after the first samples are stored, so whoever starts at Ready does not begin with
    // an empty store.
    state = file ? State::Ready : State::Failed;
}

void SoundAhead::Ahead::ReadOn() {
    std::vector<float> next(size_t{format.rate} * format.channels);  // a second
    // Starts from 0 whatever is stored, so a job reads at least one second. Ordered with 1.5
    // seconds left, it reads one, has 2.5 and stops, as another would pass 3.
    for (size_t ahead = 0; ahead + next.size() <= Most();) {
        const size_t count = file->Read(next);
        Guard guard(lock);
        samples.insert(samples.end(), next.begin(), next.begin() + static_cast<ptrdiff_t>(count));
        ahead = samples.size();
        isAtEnd = count == 0;
        if (isAtEnd) return;
    }
}

SoundAhead::SoundAhead(const std::string& path) : m_path(path), m_ahead(std::make_shared<Ahead>()) {
    m_worker.Do(m_path, [ahead = m_ahead, path] { ahead->Open(path); });
}

SoundAhead::~SoundAhead() {
    // Closing may take as long as opening, so the worker does it. The job's own pointer keeps the
    // block alive after this object is gone.
    m_worker.Do(m_path, [ahead = m_ahead] { ahead->file.reset(); });
}

SoundAhead::State SoundAhead::Opened() const {
    Guard guard(m_ahead->lock);
    return m_ahead->state;
}

const SoundFormat& SoundAhead::Format() const {
    return m_ahead->format;
}

size_t SoundAhead::Read(std::span<float> samples) {
    size_t count;
    bool isShort;
    {
        Guard guard(m_ahead->lock);
        std::deque<float>& read = m_ahead->samples;
        const size_t channels = m_ahead->format.channels;
        count = std::min(samples.size(), read.size()) / channels * channels;
        std::copy_n(read.begin(), count, samples.begin());
        read.erase(read.begin(), read.begin() + static_cast<ptrdiff_t>(count));
        if (count) m_lastRead = Ticks();
        isShort = !m_ahead->isAtEnd && read.size() <= m_ahead->Most() / 2;
    }
    if (isShort && !m_worker.IsBusy()) m_worker.Do(m_path, [ahead = m_ahead] { ahead->ReadOn(); });
    return count;
}

bool SoundAhead::IsLate() const {
    Guard guard(m_ahead->lock);
    // An empty Read does not tell a slow folder from the end of the file. Only samples that were
    // given move m_lastRead, so asking again does not stretch the wait.
    return !m_ahead->samples.empty() || (!m_ahead->isAtEnd && Ticks() < m_lastRead + kPatience);
}

}  // namespace platform
