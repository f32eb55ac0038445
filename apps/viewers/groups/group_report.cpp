/*
 * Gathers what the group monitor shows: the groups in the database, and one row of text for each
 * group that this computer is connected to. ReadReport walks through the database first and then
 * through the connections of the service, adding the signs that failed; RowOf turns each
 * connection into a row or leaves it out when its type can't be found.
 */
#include "apps/viewers/groups/group_report.h"

#include <algorithm>
#include <optional>

#include "libs/commondlg/groups/group_branches.h"
#include "libs/datafile/group_database.h"
#include "libs/facades/sign_service.h"

namespace groupmonitor {

namespace {

constexpr int kTimeForAnswers = 500;  // milliseconds

struct ConnectedGroup {
    int32_t port = 0;
    int32_t group = 0;
    LX_GROUP_MODE mode = LX_GROUP_SERVER;
    CLxCmnGS::Texts signs;  // of this computer
    std::string failed;     // of all computers, where this one serves the group
};

const char* ModeText(LX_GROUP_MODE mode) {
    switch (mode) {
        case LX_GROUP_SERVER:
            return "SERVER";
        case LX_GROUP_CLIENT:
            return "CLIENT";
        case LX_GROUP_SERVER_AND_CLIENT:
            return "SERVER\\CLIENT";
    }
    return "UNKNOWN";
}

// A computer that only has signs of a group does not know it: all that tells what the group is are these signs.
std::optional<StatusRow> RowOf(const ConnectedGroup& connected, CLxFileGroup& database) {
    std::string name, type;
    int32_t id = 0;
    if (connected.mode == LX_GROUP_SERVER || connected.mode == LX_GROUP_SERVER_AND_CLIENT) {
        CLxFileGroup::GroupInfo group;
        // A served group that the database does not have gets no row, and neither does a client
        // group without signs or without a readable configuration of its first sign.
        if (!database.GetGroupInfo(connected.group, group)) return std::nullopt;
        name = group.name;
        id = connected.group;
        type = SignTypeText(group.rows, group.columns, group.color);
    } else {
        SignSetup sign;
        if (connected.signs.empty() || !CLxCmnSS().GetSignConfig(".", connected.signs[0], sign)) return std::nullopt;
        type = SignTypeText(static_cast<uint32_t>(sign.rows), static_cast<uint32_t>(sign.columns), sign.color);
    }
    std::string signs;
    for (const std::string& sign : connected.signs) signs += (signs.empty() ? "" : ",") + sign;
    // The order is that of kStatusTitles. For a group known just by its signs the name is empty
    // and the ID is 0.
    return StatusRow{name,  std::to_string(id), type, std::to_string(connected.port), ModeText(connected.mode),
                     signs, connected.failed};
}

}  // namespace

std::string GroupReport::NameOf(int32_t group) const {
    const auto found = std::ranges::find(groups, group, &Group::id);
    return found == groups.end() ? std::string() : found->name;
}

// Appends to the report, so callers pass an empty one. True also when no group is connected.
bool ReadReport(CLxCmnGS& service, GroupReport& report) {
    if (!service.ConnectService()) return false;
    CLxFileGroup database;
    // A negative ID ends the walk; a group whose record can't be read is skipped without ending
    // it.
    for (int32_t id = database.GetFirstGroupID(); id >= 0; id = database.GetNextGroupID()) {
        CLxFileGroup::GroupInfo group;
        if (database.GetGroupInfo(id, group)) report.groups.push_back({id, group.name});
    }
    ConnectedGroup connected;
    const auto next = [&](auto read) {
        if (!(service.*read)(connected.port, connected.group, connected.mode, connected.signs)) return false;
        std::vector<FailedGroupSign> failed;
        if (connected.mode != LX_GROUP_CLIENT) service.GetFailedSigns(connected.group, kTimeForAnswers, failed);
        // The same ConnectedGroup serves for the whole walk, so the failures of the group before
        // must go. Two signs read like "Gate on West: did not answer, Main on North: ...".
        connected.failed.clear();
        for (const FailedGroupSign& sign : failed)
            connected.failed +=
                (connected.failed.empty() ? "" : ", ") + sign.name + " on " + sign.machine + ": " + sign.reason;
        return true;
    };
    for (bool isThere = next(&CLxCmnGS::GetFirstConnectedGroupStatus); isThere;
         isThere = next(&CLxCmnGS::GetNextConnectedGroupStatus))
        if (auto row = RowOf(connected, database)) report.connected.push_back(std::move(*row));
    return true;
}

}  // namespace groupmonitor
