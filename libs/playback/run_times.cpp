#include "libs/playback/run_times.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "libs/datafile/file_names.h"
#include "libs/datafile/include_frame.h"
#include "libs/datafile/sequence_file.h"
#include "libs/playback/frame_order.h"
#include "platform/base/text.h"

namespace {

// Sequences may include each other many times over, so each is read once for a level.
class RunTimes {
public:
    explicit RunTimes(FrameOrder::Opener open) : m_open(std::move(open)) {}

    uint64_t Of(const std::string& path, size_t level);

private:
    FrameOrder::Opener m_open;
    std::map<std::pair<std::string, size_t>, uint64_t> m_known;
};

uint64_t RunTimes::Of(const std::string& path, size_t level) {
    const auto [known, isNew] = m_known.try_emplace({platform::Lower(path), level});
    if (!isNew) return known->second;
    const std::unique_ptr<FrameSource> source = m_open(path);
    CLxSosFrame start;
    if (!source || !start.AttachToFile(source->Frame(0), false)) return 0;
    uint64_t time = start.SosFrame()->runTime;
    const bool goesOn = level + 1 < FrameOrder::kMostLevels && start.SosFrame()->includeCount > 0;
    for (uint32_t number = 1; goesOn && number <= source->LastFrame(); ++number) {
        CLxIncFrame frame;
        if (!frame.AttachToFile(source->Frame(number), false)) continue;
        for (int field = 0; field < frame.GetFieldCount(); ++field)
            if (frame.GetFieldStatus(field) == 1)
                time += Of(CLxFiles::GetFullPath(frame.GetPtrToFieldPath(field), path), level + 1);
    }
    return known->second = std::min<uint64_t>(time, UINT32_MAX);
}

}  // namespace

uint32_t RunTimeOf(CLxSequenceFile& file, const std::string& path) {
    if (file.IsWriteable()) file.CalcRunTime();  // into its start record, which has it else since the last save
    const SignSize sign = file.Sign();
    std::vector<std::byte> memory(MaxChunkBytes(sign));
    const auto open = [&](std::string_view each) {
        return platform::EqualNoCase(each, path) ? FrameSource::Of(file, memory)
                                                 : FrameSource::OpenForPreview(each, sign, memory);
    };
    return static_cast<uint32_t>(RunTimes(open).Of(path, 0));
}

uint32_t RunTimeOf(const std::string& path) {
    CLxSequenceFile file;
    if (!file.Open(path, LxOpenRead)) return 0;
    file.LetOthersSave();
    return RunTimeOf(file, path);
}
