/*
 * Adds up how long a sequence plays with everything it includes. TimeOf takes from an open file
 * its own time and the paths it includes; PlayTime starts PlayTimes with such a result and follows
 * the paths down, opening each further file once.
 */
#include "libs/commondlg/play_time.h"

#include <map>
#include <utility>

#include "libs/datafile/file_names.h"
#include "libs/datafile/include_frame.h"
#include "platform/base/text.h"

namespace {

constexpr int kDeepest = 8;

// Files may include each other many times over, so each is read once, and added up once for each depth.
class PlayTimes {
public:
    // The first file is known from the caller and is not opened again, even when another file
    // includes it.
    explicit PlayTimes(const SequenceTime& first) { m_files[platform::Lower(first.path)] = first; }

    uint64_t Of(const std::string& path, int depth) {
        const std::string key = platform::Lower(path);
        // Calls made from here ask only for greater depths, so the 0 put in now is not read before
        // the sum replaces it.
        const auto [known, isNew] = m_times.try_emplace({key, depth});
        if (!isNew) return known->second;
        // Stays valid while the calls below add files, since a std::map does not move its entries.
        const SequenceTime& file = Read(key, path);
        uint64_t time = file.ownTime;
        // Also ends circles: a file of 1000 ms that includes itself is counted at depths 0 to 8,
        // which makes 9000 ms.
        if (depth < kDeepest) {
            for (const std::string& included : file.includes) time += Of(included, depth + 1);
        }
        return m_times[{key, depth}] = time;
    }

private:
    const SequenceTime& Read(const std::string& key, const std::string& path) {
        const auto [known, isNew] = m_files.try_emplace(key);
        CLxSequenceFile file;
        // A file that does not open keeps its empty entry, with no time and no includes, and is
        // not tried again.
        if (isNew && file.Open(path, LxOpenRead)) known->second = TimeOf(file, path);
        return known->second;
    }

    std::map<std::string, SequenceTime> m_files;
    std::map<std::pair<std::string, int>, uint64_t> m_times;
};

}  // namespace

SequenceTime TimeOf(CLxSequenceFile& file, std::string_view path) {
    SequenceTime time{.path = std::string(path)};
    if (!file.SosData()) return time;
    if (file.IsWriteable()) file.CalcRunTime();  // what is stored may be older than the frames
    time.ownTime = file.SosData()->runTime;
    // Saves going through all frames of a file that includes nothing.
    if (file.SosData()->includeCount == 0) return time;
    for (int number = 1; number <= file.FrameCount(); ++number) {
        const auto* frame = dynamic_cast<CLxIncFrame*>(file.Frame(number));
        for (int field = 0; frame && field < frame->GetFieldCount(); ++field) {
            if (frame->GetFieldStatus(field) == 1)
                time.includes.push_back(CLxFiles::GetFullPath(frame->GetPtrToFieldPath(field), path));
        }
    }
    return time;
}

uint64_t PlayTime(const SequenceTime& first) {
    return PlayTimes(first).Of(first.path, 0);
}
