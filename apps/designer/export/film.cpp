/*
 * Plays a sequence once in the preview engine and writes what the sign shows as a video. WriteFilm
 * drives a clock of its own, live.now, by the time of each step, and turns it into picture
 * numbers. Film holds the newest picture back until a later number comes, then packs it, if need
 * be on another thread, and writes the packed ones in their order.
 */
#include "apps/designer/export/film.h"

#include <algorithm>
#include <deque>
#include <future>
#include <thread>
#include <utility>
#include <vector>

#include "libs/bulbdraw/bulb_picture.h"
#include "libs/datafile/registry.h"
#include "libs/playback/preview_engine.h"
#include "platform/picture/raster.h"
#include "platform/picture/transform.h"
#include "platform/time/clock.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kTelevisionRows = 486;
constexpr int64_t kLongestGap = 30'000;  // a picture that stands for longer is written anew

// Undistorted, in the middle of a film that may have more rows or fewer.
Bitmap Fitted(Bitmap picture, int rows) {
    // Pictures are made smaller but never larger: 1600 x 972 becomes 800 x 486, while one of 32
    // rows keeps its size and InFilm puts it 227 rows down in a film of 486.
    if (picture.Height() > rows)
        picture = Resize(picture, std::max(1, picture.Width() * rows / picture.Height()), rows, Scaling::Smooth);
    return picture;
}
Bitmap InFilm(Bitmap picture, int columns, int rows) {
    if (picture.Bits() != 24) picture = ToDepth(picture, 24);
    if (picture.Width() == columns && picture.Height() == rows) return picture;
    const Bitmap fitted = Fitted(std::move(picture), rows);
    Bitmap film(columns, rows, 24);
    Blit(film, {(columns - fitted.Width()) / 2, (rows - fitted.Height()) / 2, fitted.Width(), fitted.Height()}, fitted,
         {0, 0}, rop::S);
    return film;
}

// Takes what is seen from each moment on. Of pictures that come in the time of one, the last is written. They are
// packed side by side, while the next ones are made.
class Film {
public:
    // The rows are needed to begin the video, so m_rows must stay declared before m_video. If the
    // writer cannot begin, HasBegun is false and nothing else may be called.
    Film(const SLxBulbLayout& sign, const FilmKind& kind, int descriptor)
        : m_sign(sign),
          m_rows(kind.rate == FilmKind::kTelevision ? kTelevisionRows : static_cast<int>(sign.rows)),
          m_video(VideoWriter::Begin(descriptor, {.width = static_cast<int>(sign.columns),
                                                  .height = m_rows,
                                                  .rate = RateOf(kind).first,
                                                  .scale = RateOf(kind).second,
                                                  .packing = kind.packing})),
          m_how(kind.packing == VideoPacking::None ? std::launch::deferred : std::launch::async) {}

    static std::pair<uint32_t, uint32_t> RateOf(const FilmKind& kind) {
        if (kind.rate == FilmKind::kTelevision) return {2997, 100};
        return {kind.rate == FilmKind::kEachPicture ? 30 : static_cast<uint32_t>(kind.rate), 1};
    }

    bool HasBegun() const { return m_video != nullptr; }

    // With the numbers 4, 4 and 7, the second picture replaces the first, and the third causes the
    // second to be written at 4.
    Error Show(std::span<const std::byte> bulbs, int64_t number) {
        if (const Error error = number > m_number ? Write() : 0) return error;
        m_bulbs.assign(bulbs.begin(), bulbs.end());
        m_number = number;
        m_isWritten = false;
        return 0;
    }

    // For a picture that stands longer than a gap may be.
    bool IsBehind(int64_t number) const { return number - m_number > kLongestGap; }
    // Writes the picture and marks it as unwritten again, further on. One that stands from 0 to
    // 70,000 is written at 0, 30,000 and 60,000.
    Error Repeat() {
        const Error error = Write();
        m_number += kLongestGap;
        m_isWritten = false;
        return error;
    }

    // A picture that would begin at the end or later is left out. The queue must be empty before
    // the video is closed.
    Error End(int64_t length) {
        if (const Error error = m_number < length ? Write() : 0) return error;
        while (!m_packing.empty())
            if (const Error error = WriteFirst()) return error;
        return m_video->End(std::min(length, m_number + kLongestGap));
    }

private:
    Error Write() {
        if (std::exchange(m_isWritten, true)) return 0;
        // The bulbs are copied because Show overwrites m_bulbs while a thread may still be
        // packing.
        const auto pack = [this, bulbs = m_bulbs] {
            return m_video->Pack(InFilm(ShownBulbs({m_sign, bulbs.data()}), static_cast<int>(m_sign.columns), m_rows));
        };
        m_packing.push_back({m_number, std::async(m_how, pack)});
        // Limits how many pictures wait in memory. If the number of processors is unknown, it is 0
        // and each picture is written at once.
        return m_packing.size() > std::thread::hardware_concurrency() ? WriteFirst() : 0;
    }

    Error WriteFirst() {
        Packing first = std::move(m_packing.front());
        m_packing.pop_front();
        // Waits for the oldest picture, or packs it now if it was deferred. Taking them from the
        // front keeps the numbers rising, whichever thread is done first.
        return m_video->Write(first.bytes.get(), first.number);
    }

    struct Packing {
        int64_t number;
        std::future<std::string> bytes;
    };

    const SLxBulbLayout m_sign;
    const int m_rows;
    const std::unique_ptr<VideoWriter> m_video;
    const std::launch m_how;  // a mere copy takes less time than a thread
    std::vector<std::byte> m_bulbs;
    int64_t m_number = 0;
    bool m_isWritten = true;
    // Futures of std::async wait for their threads when destroyed, so an early return cannot leave
    // one using the writer.
    std::deque<Packing> m_packing;  // gone before all that it uses
};

}  // namespace

Error WriteFilm(CLxSequenceFile& sequence, std::string_view path, StillServiceData& live, const FilmKind& kind,
                int descriptor, const std::function<bool(int frame)>& goesOn) {
    const SLxBulbLayout sign(sequence.Sign());
    Film film(sign, kind, descriptor);
    if (!film.HasBegun()) return kErrorInvalidParameter;

    std::string dataPath;
    CLxRegistry::GetDataPath(dataPath);
    const int64_t begin = live.now;
    CLxPreviewEngine preview(sign, dataPath, live);
    preview.Begin(sequence, path, CLxPreviewEngine::Passes::One);

    // The picture that is seen at a moment is that whose middle is nearest: times of frames and of films rarely fit.
    const bool hasTimes = kind.rate != FilmKind::kEachPicture;
    const auto [rate, scale] = Film::RateOf(kind);
    int64_t pictures = 0;
    // Rounds to the nearest picture, with whole seconds apart to keep the products small. If a
    // second had 120 ticks, 130 ticks at 30 pictures would give 30 + (10 * 30 + 60) / 120 = 33.
    // Without times, it is the count of changes so far.
    const auto reached = [&, rate = rate, scale = scale] {
        if (!hasTimes) return pictures;
        const int64_t second = int64_t{scale} * kTicksPerSecond;
        const int64_t time = live.now - begin;
        return time / second * rate + (time % second * rate + second / 2) / second;
    };
    Error error = film.Show(preview.Picture(), 0);
    while (!error && goesOn(static_cast<int>(preview.Shown().ownFrame))) {
        // Long gaps are filled before the next step is played; going round the loop lets the
        // person stop in between.
        if (film.IsBehind(reached())) {
            error = film.Repeat();
            continue;
        }
        const std::optional<PictureStep> step = preview.PlayStep();
        if (!step) break;
        if (step->isChanged) {
            // The picture is shown at the moment before its step's time is added, as that is how
            // long it stands. Steps that change nothing add time alone.
            error = film.Show(preview.Picture(), reached());
            ++pictures;
        }
        live.now += step->time;
    }
    // A stop by the person is no error and ends the film properly. The length is at least 1, so
    // that the first picture is written.
    return error ? error : film.End(std::max<int64_t>(reached(), 1));
}

}  // namespace designer
