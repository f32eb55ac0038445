// Files in the folders of other computers, which may not answer for minutes. Whoever has to go on reads them here.
//
// Work that is left behind ends by itself some day, or with the process, and so it owns all that it touches.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

namespace platform {

inline constexpr int kFolderMoment = 100;     // milliseconds in which a folder answers that is there
inline constexpr int kFolderPatience = 3000;  // for any other; a database that others hold is given up earlier

// Does work on a file and gives true, or leaves it behind after the time, or when it `isWanted` no longer, and gives
// false. The folder then refuses other work at once, as long as it has not answered for three seconds.
bool DoInFolder(std::string_view path, std::function<void()> work, int patience = kFolderPatience,
                const std::function<bool()>& isWanted = {});

// Whether its folder refuses work at once. Who goes there all the same waits as well: not again and again, or the
// process runs out of threads one day.
bool IsHeldUp(std::string_view path);

// Whether it lies on the disk of the suite's own files, which no other computer can hold up.
bool IsOnDiskOfRoot(std::string_view path);

void LeaveBehind(Thread work);  // that may wait for another computer for ever

// What `read` gives, and an empty result where that takes too long.
template <class Read>
auto ReadInTime(std::string_view path, Read read, int patience = kFolderPatience,
                const std::function<bool()>& isWanted = {}) {
    const auto result = std::make_shared<decltype(read())>();
    const auto work = [result, read = std::move(read)] { *result = read(); };
    return DoInFolder(path, work, patience, isWanted) ? std::move(*result) : decltype(read())();
}

// For the thread of windows, which may never wait for long: from now on no path is found there whose folder doesn't
// answer in time. Whatever it does with such files fails with 51.
void WaitForNoFolder();
bool MayWaitFor(std::string_view path);          // whether this thread may go there now
bool MayWaitForNative(std::string_view native);  // the same for what others than the suite open

// For what has to be done with an open file all the same: such a thread leaves it behind when it takes too long.
void DoOrLeaveBehind(std::function<void()> work);

// Whether there is such a file, also where nobody can tell: for whoever would replace it.
bool MayExist(std::string_view path);

// Whether two paths lead to one file, also where its folder is reached in two ways. One that doesn't answer counts as
// another file.
bool IsSameInTime(std::string_view path, std::string_view other);

// Why the file can't be opened, as the end of a text for people: " Access is denied." Empty where it can be, and where
// its folder doesn't answer at once.
std::string WhyClosed(std::string_view path);

// Does one piece of work on files after another, however long each takes, in a thread beside.
class FileWorker {
public:
    FileWorker();
    ~FileWorker() { LetGo(); }
    FileWorker(const FileWorker&) = delete;
    FileWorker& operator=(const FileWorker&) = delete;

    void Do(std::string_view path, std::function<void()> work);
    size_t Left() const;  // pieces of work, with the one that is under way
    bool IsBusy() const { return Left() > 0; }
    Event& Done();                 // set each time when nothing is left to do; reset by the wait that it ends
    bool Await(int milliseconds);  // false when it is still busy

    // All that is left to do is done or left behind, and whatever comes next begins at once.
    void LetGo();

private:
    struct State;
    std::shared_ptr<State> m_state;
    Thread m_thread;
};

}  // namespace platform
