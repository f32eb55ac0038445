/*
 * Turns a frame's chunk into a running player. Attach checks the chunk and keeps its header and
 * picture; Begin, which needs them, plans the frame for the sign and starts the player, with live
 * fields for a data frame and levels for a gradient entry. End stops the player and makes the next
 * gradient be read afresh.
 */
#include "libs/playback/frame_show.h"

#include "common/four_cc.h"
#include "libs/datafile/data_frame.h"
#include "libs/playback/gradient.h"
#include "libs/transitions/effects.h"
#include "platform/files/slow_folders.h"

namespace {

constexpr int kGradientPatience = 1000;  // milliseconds

}  // namespace

FrameShow::FrameShow(const SignSize& sign, uint32_t maxFrameRate, std::string_view dataPath, LiveData& live)
    : m_dataPath(dataPath),
      m_settings{.sign = sign, .maxFrameRate = maxFrameRate, .minimumFadeStep = MinimumFadeStep(sign)},
      m_player(sign),
      m_fields(live, dataPath, sign) {}

bool FrameShow::Attach(std::span<std::byte> chunk) {
    const uint32_t kind = ChunkWalk(chunk).Kind();
    if (kind != FourCC("grp ") && kind != FourCC("txt ") && kind != FourCC("dat ")) return false;
    CLxRiffChunk frame, picture;
    CLxGraphicHdr header;
    if (!frame.AttachToFile(chunk) || !header.AttachToFile(frame.FindSubChunk(FourCC("grph"))) ||
        !picture.AttachToFile(frame.FindSubChunk(FourCC("bulb"))))
        return false;
    // Reached only when every part was found, so a refused chunk leaves the earlier frame in
    // place.
    m_chunk = chunk;
    m_header = *header.Get();
    m_bulbs = picture.Content();
    return true;
}

void FrameShow::Begin(bool isSingleStep) {
    FieldPainter* fields = nullptr;
    if (ChunkWalk(m_chunk).Kind() == FourCC("dat ")) {
        CLxDataFrame frame;
        if (!frame.AttachToFile(m_chunk)) return;
        m_fields.Begin(frame);
        fields = &m_fields;
    }
    m_settings.isSingleStep = isSingleStep;
    const FramePlan plan = PlanFrame(m_header, fields != nullptr, m_settings);
    // A data frame counts even with a plain plan, since its fields can change during the hold.
    m_hasEffects = fields || !plan.IsPlain();
    m_player.Begin(plan, m_bulbs, fields, m_header.entryEffect == kTransGradient ? Gradient() : nullptr);
}

std::string FrameShow::MissingGradient() const {
    const bool isMissing = m_header.entryEffect == kTransGradient && m_gradient.empty();
    return isMissing ? GradientPath(m_dataPath, FieldText(m_header.gradientMap)) : std::string();
}

void FrameShow::End() {
    m_player.Begin({}, {}, nullptr);
    m_gradientName.reset();  // its picture may have changed
}

const uint8_t* FrameShow::Gradient() {
    const std::string_view name = FieldText(m_header.gradientMap);
    // An unset name differs from any name. The name is noted before the read, so a failed read is
    // not repeated until the name changes or End resets it.
    if (name != m_gradientName) {
        m_gradientName = name;
        const auto read = [folder = m_dataPath, name = *m_gradientName, sign = m_settings.sign] {
            return LoadGradient(folder, name, sign.rows, sign.columns);
        };
        m_gradient = platform::ReadInTime(GradientPath(m_dataPath, name), read, kGradientPatience);
    }
    // The player keeps this pointer, so m_gradient may only be replaced on the way into a new
    // Begin.
    return m_gradient.empty() ? nullptr : m_gradient.data();
}
