// Plays a sequence for somebody who watches a screen, picture by picture as a sign would show it, and the sequences and
// videos that it includes. Windows and time are the caller's business; preview_pace.h tells when a picture is due.
//
//     CLxPreviewEngine preview({rows, columns, color}, dataPath, live);
//     preview.Begin(file, path);
//     while (auto step = preview.PlayStep()) … show preview.Picture() for step->time …
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/sequence_file.h"
#include "libs/playback/frame_order.h"
#include "libs/playback/frame_show.h"

class CLxPreviewEngine {
public:
    enum class Passes { One, Endless };

    // `open` gives the frames of what the sequence includes, as FrameSource::OpenForPreview does.
    CLxPreviewEngine(const SignSize& sign, std::string_view dataPath, LiveData& live,
                     decltype(&FrameSource::OpenForPreview) open = FrameSource::OpenForPreview);

    // Begins in the dark with the file as it is, which may be one that is being edited; it stays the caller's. Of a
    // part every pass begins in the dark.
    void Begin(CLxSequenceFile& file, std::string_view path, Passes passes = Passes::Endless,
               const std::optional<FrameRange>& part = {});
    void End();

    // Makes the next picture. A step that changes nothing and takes no time passed over many frames without a picture:
    // there may be more. Nothing when it is over, as it is after a pass without any picture.
    std::optional<PictureStep> PlayStep();
    std::span<const std::byte> Picture() const { return m_pictures[m_shown]; }

    // Whose picture it is.
    struct Place {
        std::string included;  // the path of the innermost sequence; empty for a frame of the file itself
        uint32_t frame = 0;    // of that, from 1
        uint32_t frameCount = 0;
        uint32_t ownFrame = 0;  // of the file itself: the same one, or the one that includes the others
        uint32_t kind = 0;      // FourCC("grp ")
        tag_LX_GRP_HDR header{};
        std::string missingGradient;  // see FrameShow
    };
    const Place& Shown() const { return m_place; }

private:
    std::unique_ptr<FrameSource> Open(std::string_view path);
    void TakeFrame();

    const SignSize m_sign;
    const uint32_t m_maxFrameRate;
    const decltype(&FrameSource::OpenForPreview) m_open;
    std::vector<std::byte> m_memory;
    FrameOrder m_order;
    FrameShow m_show;
    std::array<std::vector<std::byte>, 2> m_pictures;
    size_t m_shown = 0;
    Place m_place;

    CLxSequenceFile* m_file = nullptr;
    std::string m_path;
    Passes m_passes = Passes::Endless;
    bool m_isPart = false;
    bool m_hasPictures = false;  // in this pass
};
