// The next content of a file, written beside it under a name that no stored path can reach, and put in its place in one
// step. Nobody waits for others who write the same file: a copy over a slow line may take hours. What a crash leaves
// behind is taken over by the next one.
#pragma once

#include <optional>
#include <utility>

#include <sys/stat.h>

#include "platform/files/file.h"
#include "platform/files/native.h"
#include "platform/files/place.h"

namespace platform {

// The size and time of a file, in seconds, since shares may round it later. Both are 0 where there is none.
using Version = std::pair<uint64_t, int64_t>;
Version VersionOf(const FileInfo& file);

// On which terms a file takes the place of another.
struct Terms {
    int descriptor = -1;  // the caller's own open file at the target, if there is one
    uint32_t marks = 0;
    std::optional<Version> version = {};   // what he has seen there: 996 when somebody has written another one since
    const timespec (*times)[2] = nullptr;  // that the new file keeps
};

// Puts the file at `from`, open as `next`, in the place of `target`, with the disk flushed before and after.
Error PutInPlace(NativeFile& next, const Place& from, const Place& target, const Terms& terms,
                 const ChooseMoment& moment = {});

class NextContent {
public:
    // What is written whole takes the place of a link, not that of its target.
    static constexpr auto kLink = Place::LastLink::Kept;

    NextContent() = default;
    NextContent(const NextContent&) = delete;
    NextContent& operator=(const NextContent&) = delete;
    ~NextContent();

    // Changes of what is there, which would undo each other, wait for each other alone.
    enum class Kind { New, Change };
    Error Begin(const Place& target, Kind kind = Kind::New);
    int Number() const { return m_file.Number(); }
    void TakeTimes(const struct stat& source);  // where it may: on some shares all files belong to one account

    Error PutInPlace(Terms terms = {}, const ChooseMoment& moment = {});
    Error PutFlushedInPlace(const ChooseMoment& moment);  // by the caller
    Error ReplaceClaimed(mode_t rights);                  // a file that the caller keeps from all others

    NativeFile Take();  // once it is in its place, open for reading and writing

private:
    Error Placed(Error error);

    NativeFile m_file;
    std::optional<Place> m_place;  // until it is in that of its target
    Place m_target;
    timespec m_times[2] = {{0, UTIME_OMIT}, {0, UTIME_OMIT}};
};

}  // namespace platform
