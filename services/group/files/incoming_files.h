// Files that other computers send to this one, in any of its groups. Each is collected apart and takes the place of the
// old one when it is whole; until then, and if its sender goes away, the old one stays as it is. Of several versions
// the one that was announced last arrives.
#pragma once

#include <cstdint>
#include <deque>
#include <list>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/files/file.h"
#include "platform/time/lock.h"
#include "services/group/files/file_state.h"
#include "services/group/kept_file.h"

namespace groupservice {

inline constexpr size_t kPieceSize = 0x10000;  // of a file, in one message

class IncomingFiles {
public:
    using Transfer = std::pair<uint32_t, uint16_t>;  // the sender and its number for it

    IncomingFiles() = default;
    ~IncomingFiles();
    IncomingFiles(const IncomingFiles&) = delete;
    IncomingFiles& operator=(const IncomingFiles&) = delete;

    // What was announced stands in the file from now on, whenever it is saved. What the file has already counts.
    void KeepIn(const std::string& path, const KeptFile::Tell& tell = {});
    void Save();

    // Whether or not the file is needed. Transfers of other versions of it end. False when another version was sent
    // since: senders announce a file again to those who may have missed something. `asked` is the moment of the counter
    // when somebody asked for it.
    bool Announce(Transfer transfer, std::string_view path, const FileVersion& version, int64_t asked);

    // Several may send the same version. An empty file is there at once. `group` is the port where it came.
    platform::Error Begin(Transfer transfer, std::string_view path, const FileVersion& version, uint16_t group = 0);

    // Pieces may come in any order, and again. Unknown transfers are ignored.
    struct Result {
        enum { GoesOn, Done, Failed } state = GoesOn;
        std::string path = {};
        platform::Error error = {};
        int64_t asked = 0;  // the moment when somebody asked for the file
    };
    Result Write(Transfer transfer, uint32_t piece, std::string_view data);

    bool IsComing(std::string_view path);

    // The file still comes if somebody else sends it, too. False for an unknown transfer.
    bool Cancel(Transfer transfer);

    // Transfers of the group that have ended without the file: since nothing came for minutes, or another version was
    // announced.
    struct Lost {
        Transfer transfer;
        std::string path;
        bool isReplaced = false;
    };
    std::vector<Lost> TakeLost(uint16_t group);
    bool HasAny(uint16_t group);  // to come, or lost
    void EndGroup(uint16_t group);

    // What a service left behind that ended in the middle of a file.
    static void DeleteLeftFiles();

private:
    struct Incoming {
        std::string path;
        FileVersion version;
        std::map<Transfer, uint16_t> transfers;  // with their groups
        std::string collected;                   // path of what came so far
        platform::File file;
        std::vector<bool> pieces;
        size_t missing = 0;
        int64_t last = 0;  // when something came
    };
    struct Announcement {
        Transfer transfer;
        std::string path;
        FileVersion version;
        Moment asked = {};
    };
    using Files = std::list<Incoming>;

    Files::iterator Find(Transfer transfer);
    Files::iterator Find(std::string_view path);
    bool HasSpaceFor(uint64_t size) const;
    void Drop(Files::iterator at);
    void Lose(Files::iterator at, bool isReplaced);
    static platform::Error PutInPlace(Incoming& incoming);

    platform::Lock m_lock;
    Files m_files;                         // one for each path
    std::deque<Announcement> m_announced;  // lately
    KeptFile m_file;
    std::vector<std::pair<uint16_t, Lost>> m_lost;  // by group
};

}  // namespace groupservice
