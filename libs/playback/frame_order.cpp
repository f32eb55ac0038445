/*
 * Hands out the frames of a sequence one by one and goes into the sequences that its include
 * frames name. m_levels is the stack of sequences being played, and m_source belongs to the last
 * of them. Open has to come before Next, because the source is dropped whenever a level ends. An
 * empty chunk from Next means that there is nothing to show at this step, not that the sequence is
 * over.
 */
#include "libs/playback/frame_order.h"

#include <algorithm>
#include <utility>

#include "common/four_cc.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/include_frame.h"

void FrameOrder::Begin(std::string_view path, std::unique_ptr<FrameSource> source, FrameRange range) {
    m_levels.assign(1, {.path = std::string(path)});
    m_source = std::move(source);
    m_range = range;
    m_damaged.reset();
}

void FrameOrder::End() {
    m_levels.clear();
    m_source.reset();
}

bool FrameOrder::Open() {
    if (!m_source) m_source = m_open(Path());
    // A failure counts only for the outermost sequence. Further in, Next makes an end record
    // without a source and so leaves that level.
    return m_source || Depth() > 0;
}

FrameChunk FrameOrder::Next() {
    const uint32_t number = m_levels.back().nextFrame;
    // The range applies to the outermost sequence alone, and its frame 0 is given out whatever the
    // range.
    const bool isOver = Depth() == 0 && number > 0 && !m_range.Holds(number);
    const FrameChunk chunk = m_source && !isOver ? m_source->Frame(number) : MakeEnd(m_memory, number);
    // Only the first damage is kept, and it is taken before an include can replace the source and
    // the path.
    if (const auto damage = m_source && !m_damaged ? m_source->Damage() : std::nullopt) m_damaged = {*damage, Path()};
    const uint32_t kind = chunk.empty() ? 0 : ChunkWalk(chunk).Kind();
    if (kind == FourCC("inc ")) return EnterNextField(chunk);
    if (kind == FourCC("end ")) {
        EndLevel();
        return MakeEnd(m_memory, number);  // the source may have had the record in its own memory
    }
    GoOn();
    return chunk;
}

void FrameOrder::GoOn() {
    Level& level = m_levels.back();
    const bool goesToFirst = Depth() == 0 && level.nextFrame == 0;
    // With a range from 5 the frames run 0, 5, 6. The lower limit of 1 keeps frame 0 from coming
    // twice.
    level.nextFrame = goesToFirst ? std::max(m_range.first, 1u) : level.nextFrame + 1;
}

void FrameOrder::EndLevel() {
    m_source.reset();
    if (Depth() > 0)
        m_levels.pop_back();
    else
        m_levels.front() = {.path = std::move(m_levels.front().path)};
}

// Sequences that cannot be played are passed over, and so is everything beyond the last level.
FrameChunk FrameOrder::EnterNextField(FrameChunk includes) {
    Level& level = m_levels.back();
    CLxIncFrame frame;
    frame.AttachToFile(includes, false);
    // The frame number stays, so the same include frame is read again after the included sequence
    // and then yields its next field.
    const int index = level.nextField++;
    if (index >= frame.GetFieldCount() || m_levels.size() == kMostLevels) {
        level.nextField = 0;
        GoOn();
        return {};
    }
    const std::optional<CLxIncludeFld> field = frame.GetFieldPtr(index);
    if (!field || !field->IncFld()->isEnabled) return {};
    std::string path = CLxFiles::GetFullPath(field->GetPtrToString(), level.path);
    std::unique_ptr<FrameSource> source = m_open(path);
    if (!source) return {};

    // Its file closes with the source.
    const FrameChunk chunk(field->StartOfChunkPtr(), kChunkHeadSize + field->GetSize());
    // The chunk lies in memory of the old source, so it is copied before that is replaced. The
    // level reference must not be used after the push, which may move the levels.
    std::ranges::copy(chunk, m_memory.begin());
    m_levels.push_back({.path = std::move(path)});
    m_source = std::move(source);
    return m_memory.first(chunk.size());
}
