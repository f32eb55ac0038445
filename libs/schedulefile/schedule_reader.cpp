/*
 * Reads schedules with a limit on the wait, and remembers those that came too late for it.
 * ReadWithin hands ReadIfChanged to ReadInTime; a result that took too long goes into
 * SlowSchedules, where a later call finds it as long as the file is unchanged. The store is shared
 * by all callers and held only to look up or to add, never while a file is read.
 */
#include "libs/schedulefile/schedule_reader.h"

#include <map>
#include <string>

#include "platform/files/file.h"
#include "platform/files/slow_folders.h"
#include "platform/time/blocking.h"
#include "platform/time/guarded.h"

namespace {

struct SlowSchedule {
    platform::FileInfo file;
    Schedule schedule;
};

// Those that took longer than anybody waits, by their paths. Never destroyed: some may still be read at the end.
platform::Guarded<std::map<std::string, SlowSchedule>>& SlowSchedules() {
    static auto& all = *new platform::Guarded<std::map<std::string, SlowSchedule>>;
    return all;
}

bool IsUnchanged(const platform::FileInfo& file, const platform::FileInfo& since) {
    return file.size == since.size && file.writeTime == since.writeTime && file.changeTime == since.changeTime;
}

// The file's details are taken before its content. If it changes during the read, the stored
// details no longer match, and the next call reads it again.
std::optional<Schedule> ReadIfChanged(const std::string& path, int64_t asked) {
    platform::FileInfo file;
    if (platform::GetInfo(path, file)) return {};
    {
        const auto slow = SlowSchedules().Hold();
        const auto known = slow->find(path);
        if (known != slow->end() && IsUnchanged(file, known->second.file)) return known->second.schedule;
    }
    std::optional<Schedule> schedule = ReadSchedule(path);
    // Counted from the request, not from the start of the read, so time spent waiting for a turn
    // counts too.
    const bool isSlow = platform::Ticks() - asked >= platform::kFolderPatience * platform::kTicksPerMillisecond;
    if (schedule && isSlow) SlowSchedules()->insert_or_assign(path, SlowSchedule{file, *schedule});
    return schedule;
}

std::optional<Schedule> ReadWithin(int patience, std::string_view path) {
    // Owns its copy of the path, as the read may go on after the caller has given up.
    const auto read = [path = std::string(path), asked = platform::Ticks()] { return ReadIfChanged(path, asked); };
    return platform::ReadInTime(path, read, patience);
}

}  // namespace

std::optional<Schedule> ReadScheduleInTime(std::string_view path) {
    return ReadWithin(platform::kFolderPatience, path);
}

std::optional<Schedule> ReadOrderedSchedule(std::string_view path) {
    return ReadWithin(3 * platform::kFolderPatience, path);
}

// Each call starts a new count, so a reader is meant for one walk.
ScheduleReader ReadFurther() {
    constexpr size_t kMostEvents = 300'000;
    return ReadAtMost(kMostEvents, ReadScheduleInTime);
}
