#include "libs/import/import_run.h"

#include <algorithm>

#include "libs/datafile/registry.h"

namespace {

// A film is decoded in its own order. What was passed on the way to a picture waits for whoever asks for it: as many as
// threads may be ahead of each other, and as a film that runs backwards takes at a time.
uint32_t MostWaiting(const platform::PictureSize& size) {
    constexpr int64_t kPixels = 1 << 25;
    return static_cast<uint32_t>(
        std::clamp<int64_t>(kPixels / std::max(int64_t{size.width} * size.height, int64_t{1}), 1, 32));
}

}  // namespace

ImportRun::ImportRun(std::shared_ptr<ImportSource> source, uint32_t first, uint32_t last, const SignSize& sign,
                     const CaptureSettings& settings, std::function<bool()> isWanted)
    : m_source(std::move(source)),
      m_first(first),
      m_isBackwards(first > last),
      m_frames(m_source->Frames((first > last ? first - last : last - first) + 1,
                                m_source->IsFilm() ? MaxFrameRateOf(sign) : 0)),
      m_mostWaiting(MostWaiting(m_source->Size())),
      m_sign(sign),
      m_settings(settings),
      m_isWanted(std::move(isWanted)) {}

ImportRun::Decoded ImportRun::DecodedAt(uint32_t index) {
    platform::Guard guard(m_lock);
    if (const auto waiting = m_decoded.extract(index)) return waiting.mapped();

    uint32_t begin = index, end = index + 1;  // what is decoded now
    if (m_isBackwards)
        end = std::min(index + m_mostWaiting, Count());
    else if (m_next <= index && index - m_next < m_mostWaiting)
        begin = m_next;
    m_next = end;
    for (uint32_t i = begin; i < end; ++i) {
        const uint32_t at = m_isBackwards ? begin + end - 1 - i : i;
        m_decoded[at] = m_source->Decode(NumberOf(at), m_isWanted);
    }
    Decoded asked = m_decoded.extract(index).mapped();
    while (m_decoded.size() > m_mostWaiting) m_decoded.erase(m_decoded.begin());
    return asked;
}

ImportRun::Frame ImportRun::Make(uint32_t index) {
    FrameMaker maker(m_sign);
    if (!m_source->IsFilm()) {
        maker.SetPicture(m_source->Picture(m_first));
        return {maker.Make(m_settings)};
    }
    const Decoded decoded = DecodedAt(index);
    if (decoded) maker.SetPicture(std::make_shared<const platform::Bitmap>(decoded->ToBitmap()));
    return {maker.Make(m_settings), m_frames.HoldTime(index), !decoded && m_source->HasVanished()};
}
