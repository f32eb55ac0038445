// Shows the frames of a sequence one after another, each given as the chunk that it is in its file: reads how they come
// and go, what live contents they have and which pictures their effects follow, and makes the picture of each step.
//
//     FrameShow show(sign, maxFrameRate, dataPath, live);
//     if (show.Attach(chunk)) show.Begin();
//     while (auto step = show.Next(shown, out)) …
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "common/frame_records.h"
#include "libs/playback/data_fields.h"
#include "libs/playback/frame_plan.h"
#include "libs/playback/frame_player.h"

class FrameShow {
public:
    FrameShow(const SignSize& sign, uint32_t maxFrameRate, std::string_view dataPath, LiveData& live);

    // Looks at a raw frame; false when it has no picture. The chunk has to stay where it is until Begin.
    bool Attach(std::span<std::byte> chunk);
    const tag_LX_GRP_HDR& Header() const { return m_header; }

    void Begin(bool isSingleStep = false);  // the frame that was attached comes on, unless it is damaged
    bool EndHold(FramePlayer::Exit exit) { return m_player.EndHold(exit); }
    void End();  // nothing is on, and files may have changed

    std::optional<PictureStep> Next(std::span<const std::byte> shown, std::span<std::byte> out) {
        return m_player.Next(shown, out);
    }
    std::optional<PictureStep::State> State() const { return m_player.State(); }

    // Of the frame that is on.
    bool HasEffects() const { return m_hasEffects; }
    bool HasFields() const { return m_player.HasFields(); }
    std::string MissingGradient() const;  // the path of the picture that its effect should follow, but cannot be read
    uint32_t FieldsDrawn() const { return m_fields.FieldsDrawn(); }  // by all frames so far

private:
    const uint8_t* Gradient();

    const std::string m_dataPath;
    PlanSettings m_settings;
    FramePlayer m_player;
    DataFields m_fields;

    std::span<std::byte> m_chunk;
    tag_LX_GRP_HDR m_header{};
    std::span<const std::byte> m_bulbs;
    bool m_hasEffects = false;
    std::optional<std::string> m_gradientName;  // of the picture that was read last
    std::vector<uint8_t> m_gradient;
};
