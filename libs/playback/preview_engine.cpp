/*
 * Plays a sequence for the screen step by step, with the sequences it includes. PlayStep takes
 * frames from m_order until m_show has one on, then lets it draw the next step from the shown
 * picture into the other buffer. Begin has to come first, and its file has to stay open while
 * playing, since sources refer to it.
 */
#include "libs/playback/preview_engine.h"

#include <algorithm>
#include <utility>

#include "common/four_cc.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace {

constexpr int kMostFrames = 100;  // at once, without a picture among them

}  // namespace

CLxPreviewEngine::CLxPreviewEngine(const SignSize& sign, std::string_view dataPath, LiveData& live,
                                   decltype(&FrameSource::OpenForPreview) open)
    : m_sign(sign),
      m_maxFrameRate(MaxFrameRateOf(sign)),
      m_open(open),
      m_memory(MaxChunkBytes(sign)),
      m_order([this](std::string_view path) { return Open(path); }, m_memory),
      m_show(sign, m_maxFrameRate, dataPath, live) {
    for (auto& picture : m_pictures) picture.resize(sign.FrameBytes());
}

void CLxPreviewEngine::Begin(CLxSequenceFile& file, std::string_view path, Passes passes,
                             const std::optional<FrameRange>& part) {
    End();
    // File and path are set before the order begins, since Open compares included paths with them.
    m_file = &file;
    m_path = path;
    m_passes = passes;
    m_isPart = part.has_value();
    m_order.Begin(path, FrameSource::Of(file, m_memory), part.value_or(FrameRange()));
    std::ranges::fill(m_pictures[m_shown], std::byte{0});
}

void CLxPreviewEngine::End() {
    m_order.End();
    m_show.End();
    m_hasPictures = false;
    m_place = {};
}

// A sequence that includes itself plays as it is, saved or not.
std::unique_ptr<FrameSource> CLxPreviewEngine::Open(std::string_view path) {
    return platform::EqualNoCase(path, m_path) ? FrameSource::Of(*m_file, m_memory)
                                               : m_open(path, m_sign, m_memory, m_maxFrameRate);
}

std::optional<PictureStep> CLxPreviewEngine::PlayStep() {
    for (int frames = 0; !m_show.State(); ++frames) {
        if (!m_order.IsPlaying()) return std::nullopt;
        // Gives control back with an empty step after 100 frames without a picture, so that a long
        // run of them cannot block the caller.
        if (frames == kMostFrames) return PictureStep{.time = 0, .isChanged = false};
        TakeFrame();
    }
    const std::optional<PictureStep> step = m_show.Next(m_pictures[m_shown], m_pictures[1 - m_shown]);
    // The buffers change places just when something was drawn; otherwise the shown picture stays
    // the base of the next step.
    if (step->isChanged) m_shown = 1 - m_shown;
    return step;
}

void CLxPreviewEngine::TakeFrame() {
    m_order.Open();
    const FrameChunk chunk = m_order.Next();
    if (chunk.empty()) return;
    const uint32_t kind = ChunkWalk(chunk).Kind();
    const bool isItself = m_order.Depth() == 0;
    if (kind == FourCC("end ") && m_order.IsAtStart()) {
        // A round without any picture ends playing even when it should repeat, or it would go
        // round forever.
        if (!std::exchange(m_hasPictures, false) || m_passes == Passes::One) m_order.End();
    } else if (kind == FourCC("sos ") && isItself && m_isPart) {
        // A part starts from a dark sign in each round, in place of what the start record would
        // show.
        std::ranges::fill(m_pictures[m_shown], std::byte{0});
    } else if (m_show.Attach(chunk)) {
        m_show.Begin();
        m_hasPictures = true;
        // Next has already moved on, so the frame just taken is one before.
        const uint32_t frame = m_order.NextFrame() - 1;
        m_place = {.included = isItself ? std::string() : m_order.Path(),
                   .frame = frame,
                   .frameCount = m_order.Source()->LastFrame(),
                   .ownFrame = isItself ? frame : m_order.OwnFrame(),
                   .kind = kind,
                   .header = m_show.Header(),
                   .missingGradient = m_show.MissingGradient()};
    }
}
