// The frames of a range of pictures, as many as the sign can show in its time. Each can be made on any thread, several
// at once, and only those that are being made are in memory:
//
//     ImportRun run(source, source->First(), source->Last(), sign, settings);
//     for (uint32_t i = 0; i < run.Count(); ++i) Add(run.Make(i));
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "libs/import/frame_maker.h"
#include "libs/import/import_source.h"
#include "platform/time/lock.h"

class ImportRun {
public:
    // Backwards when `first` is behind `last`. When it `isWanted` no longer, nobody waits for a film's disk.
    ImportRun(std::shared_ptr<ImportSource> source, uint32_t first, uint32_t last, const SignSize& sign,
              const CaptureSettings& settings, std::function<bool()> isWanted = {});

    uint32_t Count() const { return m_frames.Count(); }

    struct Frame {
        std::vector<std::byte> bulbs;  // one raw picture, dark where the film has none
        uint32_t holdTime = 0;         // in ticks; 0 for a single picture, which has none of its own
        bool isLost = false;           // the film could not be read so far, though it was whole at first
    };
    // Counted from 0. Threads that take the next number in turn get the most out of a film.
    Frame Make(uint32_t index);

private:
    using Decoded = std::shared_ptr<const platform::VideoPicture>;

    Decoded DecodedAt(uint32_t index);
    uint32_t NumberOf(uint32_t index) const {
        const uint32_t picture = m_frames.PictureOf(index);
        return m_isBackwards ? m_first - picture : m_first + picture;
    }

    const std::shared_ptr<ImportSource> m_source;
    const uint32_t m_first;
    const bool m_isBackwards;
    const FilmFrames m_frames;
    const uint32_t m_mostWaiting;
    const SignSize m_sign;
    const CaptureSettings m_settings;
    const std::function<bool()> m_isWanted;

    platform::Lock m_lock;
    std::map<uint32_t, Decoded> m_decoded;  // that nobody asked for yet
    uint32_t m_next = 0;
};
