// The frames of a sequence in the order in which they play, with those of the sequences that it includes in their
// place:
//
//     start of A, frames …, "incf" naming B, start of B, frames …, end of B, frames …, end of A, start of A …
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "libs/playback/frame_source.h"

struct FrameRange {
    uint32_t first = 1;
    uint32_t last = UINT32_MAX;

    bool Holds(uint32_t frame) const { return frame >= first && frame <= last; }
};

class FrameOrder {
public:
    static constexpr size_t kMostLevels = 8;

    // Gives the frames of a file; null when they cannot be played.
    using Opener = std::function<std::unique_ptr<FrameSource>(std::string_view path)>;

    // `memory` is for chunks that lie in no file; sources may share it.
    FrameOrder(Opener open, std::span<std::byte> memory) : m_open(std::move(open)), m_memory(memory) {}

    // Of the sequence itself only the range plays, the sequences that it includes play as a whole.
    void Begin(std::string_view path, std::unique_ptr<FrameSource> source, FrameRange range = {});
    void End();
    bool IsPlaying() const { return !m_levels.empty(); }

    // To call before each Next. False when the file of the sequence itself cannot be opened; included ones just end.
    bool Open();
    void Close() { m_source.reset(); }  // between two frames, so that the file can be saved
    const FrameSource* Source() const { return m_source.get(); }

    // Good until the next call. Empty where there is nothing that can be shown.
    FrameChunk Next();

    struct DamagedFile : FrameDamage {
        std::string path;

        bool operator==(const DamagedFile&) const = default;
    };
    const std::optional<DamagedFile>& Damaged() const { return m_damaged; }  // the first that was found

    // Where the next chunk comes from.
    const std::string& Path() const { return m_levels.back().path; }
    size_t Depth() const { return m_levels.size() - 1; }  // 0 for the sequence itself
    uint32_t NextFrame() const { return m_levels.back().nextFrame; }
    uint32_t OwnFrame() const { return m_levels.front().nextFrame; }  // of the sequence itself; it includes the others
    bool IsAtStart() const { return Depth() == 0 && m_levels.front().nextFrame == 0; }

private:
    struct Level {
        std::string path;
        uint32_t nextFrame = 0;
        int nextField = 0;  // of that frame, if it includes others
    };

    void GoOn();
    void EndLevel();
    FrameChunk EnterNextField(FrameChunk includes);

    Opener m_open;
    std::span<std::byte> m_memory;
    FrameRange m_range;
    std::vector<Level> m_levels;            // each is included by the one before
    std::unique_ptr<FrameSource> m_source;  // of the last one
    std::optional<DamagedFile> m_damaged;
};
