#include "libs/playback/preview_engine.h"

#include <algorithm>
#include <map>
#include <utility>

#include "common/four_cc.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/include_frame.h"
#include "platform/base/text.h"

namespace {

constexpr int kMostFrames = 100;  // at once, without a picture among them

PlanSettings SettingsFor(const SignSize& sign) {
    return {.rows = sign.rows,
            .columns = sign.columns,
            .color = sign.color,
            .minimumFadeStep = MinimumFadeStep(sign.rows, sign.columns)};
}

}  // namespace

CLxPreviewEngine::CLxPreviewEngine(const SignSize& sign, std::string_view dataPath, LiveData& live)
    : m_sign(sign),
      m_memory(MaxChunkBytes(sign)),
      m_order([this](std::string_view path) { return Open(path); }, m_memory),
      m_show(SettingsFor(sign), dataPath, live) {
    for (auto& picture : m_pictures) picture.resize(sign.FrameBytes());
}

void CLxPreviewEngine::Begin(CLxSequenceFile& file, std::string_view path, Passes passes,
                             const std::optional<FrameRange>& part) {
    End();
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
                                               : FrameSource::Open(path, m_sign, m_memory);
}

std::optional<PictureStep> CLxPreviewEngine::PlayStep() {
    for (int frames = 0; !m_show.State(); ++frames) {
        if (!m_order.IsPlaying()) return std::nullopt;
        if (frames == kMostFrames) return PictureStep{.time = 0, .isChanged = false};
        TakeFrame();
    }
    const std::optional<PictureStep> step = m_show.Next(m_pictures[m_shown], m_pictures[1 - m_shown]);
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
        if (!std::exchange(m_hasPictures, false) || m_passes == Passes::One) m_order.End();
    } else if (kind == FourCC("sos ") && isItself && m_isPart) {
        std::ranges::fill(m_pictures[m_shown], std::byte{0});
    } else if (m_show.Attach(chunk)) {
        m_show.Begin();
        m_hasPictures = true;
        m_place = {.included = isItself ? std::string() : m_order.Path(),
                   .frame = m_order.NextFrame() - 1,
                   .frameCount = m_order.Source()->LastFrame(),
                   .header = m_show.Header(),
                   .missingGradient = m_show.MissingGradient()};
    }
}

// --- Run time

// Sequences may include each other many times over, so each is read once for a level.
class CLxPreviewEngine::RunTimes {
public:
    explicit RunTimes(CLxPreviewEngine& engine) : m_engine(engine) {}

    uint64_t Of(const std::string& path, size_t level) {
        const auto [known, isNew] = m_known.try_emplace({platform::Lower(path), level});
        if (!isNew) return known->second;
        const std::unique_ptr<FrameSource> source = m_engine.Open(path);
        CLxSosFrame start;
        if (!source || !start.AttachToFile(source->Frame(0), false)) return 0;
        uint64_t time = start.SosFrame()->runTime;
        if (level + 1 < FrameOrder::kMostLevels && start.SosFrame()->includeCount > 0) {
            for (uint32_t number = 1; number <= source->LastFrame(); ++number) {
                CLxIncFrame frame;
                if (frame.AttachToFile(source->Frame(number), false)) time += OfFields(frame, path, level + 1);
            }
        }
        return known->second = std::min<uint64_t>(time, UINT32_MAX);
    }

private:
    uint64_t OfFields(const CLxIncFrame& frame, const std::string& path, size_t level) {
        uint64_t time = 0;
        for (int field = 0; field < frame.GetFieldCount(); ++field) {
            if (frame.GetFieldStatus(field) == 1)
                time += Of(CLxFiles::GetFullPath(frame.GetPtrToFieldPath(field), path), level);
        }
        return time;
    }

    CLxPreviewEngine& m_engine;
    std::map<std::pair<std::string, size_t>, uint64_t> m_known;
};

uint32_t CLxPreviewEngine::CalcRunTime() {
    return static_cast<uint32_t>(RunTimes(*this).Of(m_path, 0));
}
