/*
 * Turns one tab-separated line of the log into a block of text with a ruled line below it. The
 * first field gives the kind, which decides what the other fields mean and whether the block
 * belongs to a group. GroupOf tells the group alone, so that a caller can see to its name before
 * ReadLine asks for it through nameOf.
 */
#include "apps/viewers/groups/log_blocks.h"

#include <vector>

#include "platform/base/text.h"

namespace groupmonitor {

using platform::Format;
using platform::LeadingInt;

namespace {

constexpr int32_t kServedElsewhere = -1;

// These are the numbers in the first field of a line, 0 to 3, so their order is part of the log's
// format.
enum Kind { kControlText, kGroupText, kControlAnswer, kGroupAnswer };

// Missing fields are empty.
class Fields {
public:
    // The fields are views into the line, which must outlive this object.
    explicit Fields(std::string_view line) : m_fields(platform::SplitFields(line, '\t')) {}

    std::string Text(size_t index) const {
        return index < m_fields.size() ? std::string(platform::Trim(m_fields[index])) : std::string();
    }
    int32_t Number(size_t index) const { return LeadingInt(Text(index)); }

private:
    std::vector<std::string_view> m_fields;
};

std::string Rule(size_t length) {
    return "\n" + std::string(length, '-');
}

std::string Message(int width, const std::string& from, const std::string& text) {
    return Format("%-*sMessage : %s", width, from.c_str(), text.c_str());
}

std::string ControlAnswer(const Fields& fields) {
    return Format("%-17sCommand : %s  Param : %d\n%-17sMachine : %s, %-16s\n%-17sResult  : %s", "CONTROL",
                  fields.Text(1).c_str(), fields.Number(2), "", fields.Text(5).c_str(), fields.Text(6).c_str(), "",
                  fields.Text(4).c_str());
}

std::string GroupAnswer(const Fields& fields, const std::string& group) {
    // Field 4 is not shown. In "3, -1, PLAY SEQ, 8, 4, GROUP NOT CURRENTLY CONNECTED, West, Gate",
    // 8 is the parameter, West the machine and Gate the sign. The widths pad short texts but don't
    // cut long ones.
    return Format("%-21sCommand : %-17sParam   : %d\n%-21sSign    : %-17sMachine : %s, %-16s\n%-21sResult  : %s",
                  group.c_str(), fields.Text(2).c_str(), fields.Number(3), "", fields.Text(7).c_str(),
                  fields.Text(6).c_str(), fields.Text(8).c_str(), "", fields.Text(5).c_str());
}

}  // namespace

std::optional<int32_t> GroupOf(std::string_view line) {
    const Fields fields(line);
    const int32_t kind = fields.Number(0);
    return kind == kGroupText || kind == kGroupAnswer ? std::optional(fields.Number(1)) : std::nullopt;
}

std::optional<LogBlock> ReadLine(std::string_view line, const std::function<std::string(int32_t group)>& nameOf) {
    constexpr size_t kControlWidth = 100, kGroupWidth = 110;
    const Fields fields(line);
    const std::optional<int32_t> group = GroupOf(line);
    // Nobody is asked for the name of group -1: an answer gets "Client Group" in its place, a
    // message stays without a name.
    const bool isElsewhere = group == kServedElsewhere;
    const std::string name = group && !isElsewhere ? nameOf(*group) : "";
    switch (fields.Number(0)) {
        case kControlText:
            return LogBlock{group, Message(17, "CONTROL", fields.Text(1)) + Rule(kControlWidth)};
        case kGroupText:
            return LogBlock{group, Message(21, name, fields.Text(2)) + Rule(kGroupWidth)};
        case kControlAnswer:
            return LogBlock{group, ControlAnswer(fields) + Rule(kControlWidth)};
        case kGroupAnswer:
            return LogBlock{group, GroupAnswer(fields, isElsewhere ? "Client Group" : name) + Rule(kGroupWidth)};
        default:
            return std::nullopt;
    }
}

}  // namespace groupmonitor
