// Copies that may take long and can be ended: over slow lines, by services that have to stop; and copies of many files.
#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "platform/base/error.h"
#include "platform/files/file.h"

namespace platform {

// Is asked after each piece of a copy, with its size, whether that is still wanted.
using GoesOn = std::function<bool(size_t bytes)>;

// Overwrites, and keeps the time of the last write, as Copy does. Where `goesOn` refuses, or the process is killed, the
// target stays as it was: 995. So it does when somebody writes the source meanwhile, or has written the target since
// the caller saw `replaced` there, which is empty for no file: 996. Databases are copied between two transactions: 996
// when one takes longer than ten seconds.
Error CopyWhile(std::string_view from, std::string_view to, const FileInfo& replaced, const GoesOn& goesOn);

// The same for many files: the disk, which takes far longer than small files do, is flushed once for dozens of them.
// Targets are native paths, since it takes long to find out how thousands of new names are spelled.
class CopyBatch {
public:
    // Gets what became of one copy, in its turn or before, and the source as it was copied: what somebody has written
    // meanwhile is copied, too, unless he never rests (996).
    using Done = std::function<void(Error error, const FileInfo& source)>;

    CopyBatch();
    ~CopyBatch();  // forgets what is not finished
    CopyBatch(const CopyBatch&) = delete;
    CopyBatch& operator=(const CopyBatch&) = delete;

    void Add(std::string_view from, const std::filesystem::path& to, const GoesOn& goesOn, ChooseMoment moment,
             Done done);
    void Finish();  // all are in their places then

private:
    struct Copy;
    std::vector<std::unique_ptr<Copy>> m_copies;
};

}  // namespace platform
