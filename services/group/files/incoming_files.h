// Files that other computers send to this one. Each is collected apart and takes the place of the old one when it is
// whole; until then, and if its sender goes away, the old one stays as it is.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/files/file.h"
#include "services/group/files/file_state.h"

namespace groupservice {

inline constexpr size_t kPieceSize = 0x10000;  // of a file, in one message

class IncomingFiles {
public:
    using Transfer = std::pair<uint32_t, uint16_t>;  // the sender and its number for it

    IncomingFiles() = default;
    ~IncomingFiles();
    IncomingFiles(const IncomingFiles&) = delete;
    IncomingFiles& operator=(const IncomingFiles&) = delete;

    // An empty file is there at once.
    platform::Error Begin(Transfer transfer, std::string_view path, const FileVersion& version);

    // Pieces may come in any order, and again. Unknown transfers are ignored.
    struct Result {
        enum { GoesOn, Done, Failed } state = GoesOn;
        std::string path = {};
        platform::Error error = {};
    };
    Result Write(Transfer transfer, uint32_t piece, std::string_view data);

    bool Cancel(Transfer transfer);  // false for an unknown one

    // Ends those of which nothing came for a minute.
    struct Lost {
        Transfer transfer;
        std::string path;
    };
    std::vector<Lost> DropSilent();
    bool IsEmpty() const { return m_files.empty(); }

    // What a service left behind that ended in the middle of a file.
    static void DeleteLeftFiles();

private:
    struct Incoming {
        std::string path;
        FileVersion version;
        std::string collected;  // path of what came so far
        platform::File file;
        std::vector<bool> pieces;
        size_t missing = 0;
        int64_t last = 0;  // when something came
    };
    using Files = std::map<Transfer, Incoming>;

    bool HasSpaceFor(uint64_t size) const;
    void Drop(Files::iterator at);
    static platform::Error PutInPlace(Incoming& incoming);

    Files m_files;
};

}  // namespace groupservice
