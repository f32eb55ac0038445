#include "libs/playback/run_times.h"

#include <algorithm>
#include <vector>

#include "libs/datafile/file_names.h"
#include "libs/datafile/include_frame.h"
#include "libs/datafile/sequence_file.h"
#include "platform/base/text.h"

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

uint32_t RunTimeOf(const std::string& path) {
    SignSize sign;
    {
        CLxSequenceFile file;
        if (!file.Open(path, LxOpenRead)) return 0;
        const tag_LX_SOS_FRM& start = *file.SosData();
        sign = {start.rows, start.columns, static_cast<tag_LX_SIGN_COLOR>(start.color)};
    }
    std::vector<std::byte> memory(MaxChunkBytes(sign));
    return RunTimes([&](std::string_view each) { return FrameSource::Open(each, sign, memory); }).Of(path);
}
