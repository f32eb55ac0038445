/*
 * Opens a file for viewing and hands out its frames by number, whichever of two readers stands
 * behind it. Open picks the reader by the kind of the file and leaves m_source null for older
 * sequences; counting and loading branch on that pointer. Pictures and films come back as bitmaps,
 * graphical frames of older sequences as bulbs stretched to the sign, and their other frames as a
 * text.
 */
#include "apps/converter/engine/shown_source.h"

#include <algorithm>

#include "apps/converter/engine/source_files.h"

namespace converter {
namespace {

std::string NameOf(int frameType) {
    switch (frameType) {
        case kLwTransmit:
            return "Transmit Data Frame";
        case kLwInclude:
            return "Include Frame";
        default:
            return "NonGraphical Frame Type";
    }
}

std::vector<std::byte> Scaled(const CLwFrame& frame, const SignSize& from, const SignSize& to) {
    const LwPlacement where = PlacementFor(from, to);
    // PlacementFor leaves this empty when both signs are alike; the bulbs are then copied as they
    // are.
    if (where.from.IsEmpty()) return {frame.GetBulbPtr(), frame.GetBulbPtr() + frame.GetBulbSize()};
    std::vector<std::byte> bulbs(to.FrameBytes());
    StretchBulbRect({SLxBulbLayout(from), frame.GetBulbPtr()}, where.from, {SLxBulbLayout(to), bulbs.data()}, where.to,
                    where.how);
    return bulbs;
}

}  // namespace

uint32_t FirstOf(const ImportSource& source) {
    // With pictures 0 to 9 this is 1; with 0 alone it stays 0, since the inner minimum never goes
    // past the last.
    return std::max(source.First(), std::min(source.Last(), 1u));
}

LwPlacement PlacementFor(const SignSize& from, const SignSize& to) {
    if (from.rows == to.rows && from.columns == to.columns && from.color == to.color) return {};
    return {
        WholeOf(SLxBulbLayout(from)), WholeOf(SLxBulbLayout(to)), {.pairMode = CopiesSquares(from.color, to.color)}};
}

std::shared_ptr<ShownSource> ShownSource::Open(std::string_view path, std::string& problem) {
    auto shown = std::make_shared<ShownSource>();
    if (GetFileKind(path) != FileKind::OlderSequence) {
        shown->m_source = ImportSource::Open(path, problem);
        return shown->m_source ? shown : nullptr;
    }
    const platform::Error error = shown->m_older.Open(path);
    if (error) problem = std::string(path) + "\n" + platform::ErrorText(error);
    return error ? nullptr : shown;
}

int ShownSource::GetFrameCount() const {
    // A film with pictures 0 to 9 begins at 1, so it counts 9 - 1 + 1 = 9 frames.
    return m_source ? static_cast<int>(m_source->Last() - FirstOf(*m_source) + 1) : m_older.GetNFrames();
}

ShownSource::Frame ShownSource::LoadFrame(int number, const SignSize& sign) {
    if (m_source) return {m_source->Picture(FirstOf(*m_source) + static_cast<uint32_t>(number) - 1), {}, {}};
    CLwFrame frame;
    // A failure travels as the text of the frame, so the caller shows it like any other text.
    if (const platform::Error error = m_older.LoadFrame(number, frame)) return {{}, {}, platform::ErrorText(error)};
    if (!frame.IsGraphical()) return {{}, {}, NameOf(frame.GetFrameType())};
    return {{}, Scaled(frame, m_older.GetSeqStats(), sign), {}};
}

}  // namespace converter
