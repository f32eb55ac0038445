// Where a file or folder lies: the folder that holds it, kept open, and its name there. On an installed computer all
// operators write the data folders, and may put a link or another folder on the way at any moment. What is done at a
// place is done in the folder that was found, whatever its path leads to since.
//
// Through a link that somebody else has made, the administrator apart, nobody reads, makes or changes more than every
// operator could. Services follow all links, and never do for operators what only their own account may, see readers.h.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include <sys/stat.h>

#include "platform/base/descriptor.h"
#include "platform/base/error.h"
#include "platform/files/native.h"

namespace platform {

class Place {
public:
    enum class LastLink { Followed, Kept };  // a link at the end: its target's place, or its own

    // The name need not exist. 3 when a folder on the way is missing, 5 at a device.
    Error Find(std::string_view path, LastLink last = LastLink::Followed);
    Error FindNative(const std::filesystem::path& native, LastLink last = LastLink::Followed);

    int Folder() const { return **m_folder; }
    const std::string& Name() const { return m_name; }
    std::filesystem::path Path() const;    // that leads to the name in this folder as long as the place lives
    Place Beside(std::string name) const;  // in the same folder
    bool operator==(const Place& other) const;

    bool Look(struct stat& there, LastLink link = LastLink::Followed) const;  // false with an errno
    bool LookAnew(struct stat& there) const;      // also where a share goes by what it has heard seconds ago
    bool Holds(const struct stat& opened) const;  // a file that was opened here may have been replaced or deleted since
    NativeFile Open(int flags, mode_t rights = 0) const;  // never through a link
    NativeFile OpenToClaim() const;  // also through a link, to see by the marks who holds the file, see share_marks.h
    bool MoveTo(const Place& target) const;           // replaces what is there; false with an errno
    bool MoveToNew(const Place& target) const;        // never replaces anything: EEXIST then
    bool Remove() const;                              // a file or link
    bool SetTimes(const timespec (&times)[2]) const;  // of the last use and the last write
    bool SetRights(mode_t rights) const;
    void Flush() const;  // which files the folder holds

    bool IsLed() const { return m_isLed; }  // somebody else's link was on the way
    bool MayRead(int opened) const;         // a file or folder that was opened here
    bool MayChange() const;                 // make, write, replace, move or delete what has the name

private:
    Error Walk(const std::filesystem::path& native, LastLink last);
    bool Counts(const struct stat& about, mode_t right) const;
    bool IsWayOpen() const;

    std::shared_ptr<const OwnedFd> m_folder;
    std::string m_name;
    bool m_isLed = false;
};

}  // namespace platform
