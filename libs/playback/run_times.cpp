/*
 * Adds up how long a sequence plays with all that it includes. Read takes from one file its own
 * time and the paths it includes, and RunTimes follows those paths down, keeping each result by
 * path and level. RunTimeLater reads the open file at once and returns a function that does the
 * rest without it; RunTimeOf opens a file and calls that function right away.
 */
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

struct OwnTime {
    uint64_t time = 0;                       // without what it includes
    std::vector<std::string> included = {};  // paths, each as often as it plays
};

OwnTime Read(FrameSource& source, const std::string& path) {
    CLxSosFrame start;
    if (!start.AttachToFile(source.Frame(0), false)) return {};
    OwnTime own{.time = start.SosFrame()->runTime};
    const uint32_t last = start.SosFrame()->includeCount > 0 ? source.LastFrame() : 0;
    for (uint32_t number = 1; number <= last; ++number) {
        CLxIncFrame frame;
        if (!frame.AttachToFile(source.Frame(number), false)) continue;
        // Only fields with status 1 count. Their paths are resolved against the file that names
        // them.
        for (int field = 0; field < frame.GetFieldCount(); ++field)
            if (frame.GetFieldStatus(field) == 1)
                own.included.push_back(CLxFiles::GetFullPath(frame.GetPtrToFieldPath(field), path));
    }
    return own;
}

// Sequences may include each other many times over, so each is read once for a level.
class RunTimes {
public:
    explicit RunTimes(std::function<OwnTime(const std::string& path)> read) : m_read(std::move(read)) {}

    uint64_t Of(const std::string& path, size_t level = 0) {
        // The entry goes in before the recursion, and a map keeps it in place while others are
        // added. A sequence that includes itself is looked up one level deeper, so it never meets
        // its own unfinished entry.
        const auto [known, isNew] = m_known.try_emplace({platform::Lower(path), level});
        if (!isNew) return known->second;
        const OwnTime own = m_read(path);
        uint64_t time = own.time;
        if (level + 1 < FrameOrder::kMostLevels)
            for (const std::string& included : own.included) time += Of(included, level + 1);
        // Capping at each level keeps the sums of the level above from growing without bound.
        return known->second = std::min<uint64_t>(time, UINT32_MAX);
    }

private:
    const std::function<OwnTime(const std::string& path)> m_read;
    std::map<std::pair<std::string, size_t>, uint64_t> m_known;
};

}  // namespace

std::function<uint32_t()> RunTimeLater(CLxSequenceFile& file, const std::string& path) {
    if (file.IsWriteable()) file.CalcRunTime();  // into its start record, which has it else since the last save
    const SignSize sign = file.Sign();
    std::vector<std::byte> memory(MaxChunkBytes(sign));
    // Captures copies only, so the function needs neither the file nor this memory later.
    return [path, sign, own = Read(*FrameSource::Of(file, memory), path)] {
        std::vector<std::byte> room(MaxChunkBytes(sign));
        const auto read = [&](const std::string& each) {
            // The open file may differ from the saved one, so a sequence that includes itself gets
            // what was read above.
            if (platform::EqualNoCase(each, path)) return own;
            const auto source = FrameSource::OpenForPreview(each, sign, room);
            return source ? Read(*source, each) : OwnTime();
        };
        return static_cast<uint32_t>(RunTimes(read).Of(path));
    };
}

uint32_t RunTimeOf(const std::string& path) {
    CLxSequenceFile file;
    if (!file.Open(path, LxOpenRead)) return 0;
    file.LetOthersSave();
    return RunTimeLater(file, path)();
}
