// Writes the log that common/group_log.h describes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/time/lock.h"
#include "platform/time/named.h"

namespace groupservice {

class GroupLog {
public:
    enum Type { Control, Group, ControlAnswer, GroupAnswer };

    // Without it nothing is logged. A monitor may still hold the log of an earlier service.
    void Open();
    void Close();

    // A line of its type and fields, of which an empty one becomes a blank. Starts anew when the memory is full.
    void AppendGroupLog(Type type, const std::vector<std::string>& fields);
    void ClearGroupLog();

private:
    platform::Lock m_lock;
    platform::SharedBlock m_block;
    size_t m_offset = 0;
};

const char* StatusText(uint32_t status);  // of kGroupStatusTexts; a blank for a number without a text

}  // namespace groupservice
