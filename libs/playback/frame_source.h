// A sequence or a video to play: its frames as chunks of a sequence file, one by one, pictures unpacked.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "libs/playback/frame_chunks.h"

class CLxSequenceFile;

// The longest frame that a sign plays, unpacked: one of data with all its fields, or of text with all its colours.
constexpr size_t MaxChunkBytes(const SignSize& sign) {
    return std::max(sign.FrameBytes() + 123'120, 2 * sign.FrameBytes() + 88'006);
}

bool IsVideo(std::string_view path);  // else a sequence

// A frame that was asked for and is left out because the file is damaged there.
struct FrameDamage {
    uint32_t frame;
    bool isRestGone;  // what follows it is left out, too

    bool operator==(const FrameDamage&) const = default;
};

class FrameSource {
public:
    // Null when there is no such file, or this sign cannot play it. `memory` is for chunks that do not lie in the file;
    // it has room for the sign's longest, and sources that do not give chunks at the same time may share it. A video
    // has as many frames as the sign can show.
    static std::unique_ptr<FrameSource> Open(std::string_view path, const SignSize& sign, std::span<std::byte> memory,
                                             uint32_t maxFrameRate = 0);
    // The same for a screen: others can save the file meanwhile, and it plays on as it was.
    static std::unique_ptr<FrameSource> OpenForPreview(std::string_view path, const SignSize& sign,
                                                       std::span<std::byte> memory, uint32_t maxFrameRate = 0);

    // A sequence that could be read, but has another size or other colours.
    static bool IsForOtherSign(std::string_view path, const SignSize& sign);

    // A file that the caller has open, whatever sign it is for.
    static std::unique_ptr<FrameSource> Of(CLxSequenceFile& file, std::span<std::byte> memory);
    virtual ~FrameSource() = default;

    virtual uint32_t LastFrame() const = 0;

    // The start record with 0, a frame from 1 on, the end record beyond the last. Good until the next call. Empty when
    // there is nothing that can be shown.
    virtual FrameChunk Frame(uint32_t number) = 0;

    virtual std::optional<FrameDamage> Damage() const { return {}; }  // that was found last

    // Whether it takes long to go on from the same place after it was closed. Nobody can save a sequence that is open.
    virtual bool StaysOpen() const = 0;
};
