// Lines to other sites, which are opened by dialling. The phone book tells where they lead, see phone_book.h.
//
// Machines and folders of another site are known to the suite only while its line is open. Passwords go from their file
// to NetworkManager, past everybody else; the file must be readable by the services' account alone.
#pragma once

#include <atomic>
#include <cstddef>
#include <filesystem>
#include <string>
#include <vector>

#include "platform/time/event.h"
#include "platform/time/lock.h"

namespace platform {

// Both wait until the line is open or closed, and give the reason when that fails, for people to read; else an empty
// text. A line stays open until somebody closes it, whichever process that is, or it drops, or the computer goes down.
std::string Dial(const std::string& phoneEntry);
std::string HangUp(const std::string& phoneEntry);

// A modem tells nobody that its line has dropped: until this is called, or the line is dialled again, it counts as
// open.
void ForgetDroppedLines();

// Those with an open line, sorted, in the spelling of the phone book.
std::vector<std::string> ConnectedPhoneEntries();

std::filesystem::path OpenLinesFolder();  // changes whenever a line is opened or closed

// A line for one task. It is closed with the task, unless it was open before.
class PhoneLine {
public:
    explicit PhoneLine(Event& stop) : m_stop(stop) {}  // ends every wait
    ~PhoneLine() { Close(); }
    PhoneLine(const PhoneLine&) = delete;
    PhoneLine& operator=(const PhoneLine&) = delete;

    std::string Open(const std::string& phoneEntry);  // as Dial does
    std::string Close();                              // as HangUp does; any thread may, while the task hangs

    // To be called for what went over the line; takes the time that a slow one needs. False when the task is to stop.
    bool Carry(size_t bytes);

    // Closes the lines of tasks that were killed, and what a computer that went down left of its lines. For the start
    // of the one program that has such tasks.
    static void CloseLeft();

private:
    Event& m_stop;
    Lock m_lock;
    std::string m_phoneEntry;  // of a line that is to be closed; under the lock
    std::atomic<size_t> m_speed = 0;
};

}  // namespace platform
