// What the groups of this computer do, for the group monitor: lines of text in memory that both share, as
//
//     0 <tab> text                                       the control channel
//     1 <tab> group <tab> text                           a group
//     2 <tab> command <tab> number <tab> status <tab> status text <tab> computer <tab> address
//                                                        an answer to a command of the control channel
//     3 <tab> group <tab> command <tab> transfer <tab> status <tab> status text <tab> computer <tab> sign <tab> address
//                                                        an answer to a command of a group
//
// A reader takes no lock. Behind the last line there are zeros; a cleared log reads as an empty text.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/time/lock.h"
#include "platform/time/named.h"

namespace groupservice {

class GroupLog {
public:
    static constexpr std::string_view kName = "LxGrpMMF";
    static constexpr size_t kSize = 0x100000;

    // Without it nothing is logged. A monitor may still hold the log of an earlier service.
    void Open();
    void Close();

    // A line of its type and fields, of which an empty one becomes a blank. Starts anew when the memory is full.
    void AppendGroupLog(int type, const std::vector<std::string>& fields);
    void ClearGroupLog();

private:
    platform::Lock m_lock;
    platform::SharedBlock m_block;
    size_t m_offset = 0;
};

const char* StatusText(uint32_t status);  // of kGroupStatusTexts; a blank for a number without a text

}  // namespace groupservice
