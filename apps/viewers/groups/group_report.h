// The groups of signs that there are, and those that this computer takes part in just now.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "libs/facades/group_service.h"

namespace groupmonitor {

inline constexpr std::array kStatusTitles = {"GROUP", "ID", "TYPE", "PORT", "MODE", "SIGN(S)", "NOT OBEYING"};
using StatusRow = std::array<std::string, kStatusTitles.size()>;

struct GroupReport {
    struct Group {
        int32_t id = 0;
        std::string name;

        bool operator==(const Group&) const = default;
    };

    std::vector<Group> groups;
    std::vector<StatusRow> connected;

    std::string NameOf(int32_t group) const;  // empty when there is no such group
};

// Takes as long as the services and the grouping database do. False while the group service does not run.
bool ReadReport(CLxCmnGS& service, GroupReport& report);

}  // namespace groupmonitor
