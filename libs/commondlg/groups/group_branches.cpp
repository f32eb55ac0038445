/*
 * Supplies the tree with groups, the signs that fit them and what lies below those signs, and
 * connects or disconnects groups. Branches for groups carry a key made by KeyOf, from which
 * GetGroup and GetGroupName recover the parts later. The readers ask the services in the
 * background and hand their result, or a failure, to the show function they were given.
 * LevelsOfGroupSigns reuses the levels of the ordinary sign tree, replacing the way signs are
 * found and translating the way to what is below them.
 */
#include "libs/commondlg/groups/group_branches.h"

#include <algorithm>

#include "libs/asking/ask_service.h"
#include "libs/commondlg/icons.h"
#include "libs/commondlg/signs/sign_branches.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/group_database.h"
#include "platform/base/text.h"
#include "platform/window/icons.h"

using platform::Format;

namespace {

constexpr size_t kSignDepth = 2;
constexpr size_t kMostNamed = 20;
constexpr int kPatience = 5000;  // milliseconds until people read that the service is silent

std::string KeyOf(int32_t group, const std::string& name) {
    // The number comes last, after a line break: group 12 named Lobby has the key "Lobby", a line
    // break and "12".
    return name + '\n' + std::to_string(group);
}

bool GetGroups(CLxCmnGS& service, std::vector<Branch>& groups) {
    if (!service.ConnectService()) return false;
    CLxFileGroup database;
    int32_t group = kNoGroup;
    // The service tells which groups exist and whether they are connected, the database their
    // names and kinds. A group the database can't describe is left out.
    for (bool isThere = service.GetFirstGroupID(group); isThere; isThere = service.GetNextGroupID(group)) {
        CLxFileGroup::GroupInfo info;
        if (!database.GetGroupInfo(group, info)) continue;
        const std::string title = info.name + "   (" + SignTypeText(info.rows, info.columns, info.color) + ")";
        groups.push_back({KeyOf(group, info.name), title, service.IsGroupConnected(group)});
    }
    return service.IsConnected();  // else it has not told of all
}

bool GetSignsOfGroup(CLxCmnSS& service, int32_t group, std::vector<Branch>& signs) {
    CLxFileGroup::GroupInfo info;
    std::vector<std::string> names;
    if (!CLxFileGroup().GetGroupInfo(group, info) || !service.GetSignList(names)) return false;
    for (const std::string& name : names) {
        SignSetup setup;
        // A sign whose setup can't be read is passed over, so that one bad sign doesn't hide the
        // others.
        if (!service.GetSignConfig(name, setup)) continue;
        const auto rows = static_cast<uint32_t>(setup.rows), columns = static_cast<uint32_t>(setup.columns);
        // A sign must match the group in rows, columns and color. The pixel technology is shown in
        // the title but not compared.
        if (rows != info.rows || columns != info.columns || setup.color != info.color) continue;
        signs.push_back(
            {name, name + "   (" + CLxFiles().BuildSign(rows, columns, setup.color, setup.pixelTech) + ")"});
    }
    return true;
}

ReadBranches SignsOfGroup(size_t groupDepth) {
    return [groupDepth](const platform::Listener& tree, const TreeWay& above, ShowBranches show) {
        // The group's number is taken from its key before the question is sent, so the question
        // doesn't depend on the tree. The way must reach at least to groupDepth.
        AskService(
            tree, "Local",
            [group = GetGroup(above[groupDepth])](CLxCmnSS& service, std::vector<Branch>& signs) {
                return GetSignsOfGroup(service, group, signs);
            },
            show, [show](const std::string& failure) { show(FoundBranches(failure)); });
    };
}

// What lies below a sign of this computer, wherever that stands in the tree.
ReadBranches BelowLocalSign(ReadBranches read) {
    return [read = std::move(read)](const platform::Listener& tree, const TreeWay& above, ShowBranches show) {
        TreeWay way = {"Local"};
        // The first two steps are replaced by "Local": a top branch, a group and the sign Lobby
        // become "Local" and Lobby, the form the ordinary readers expect. The way must hold at
        // least those two steps.
        way.insert(way.end(), above.begin() + kSignDepth, above.end());
        read(tree, way, std::move(show));
    };
}

}  // namespace

std::string GroupKey(int32_t group) {
    CLxFileGroup::GroupInfo info;
    // The order matters: the database is asked for the group only if the number isn't negative and
    // the database answers. Otherwise the key is empty.
    const bool isThere = group >= 0 && CLxFileGroup::Answers() && CLxFileGroup().GetGroupInfo(group, info);
    return isThere ? KeyOf(group, info.name) : "";
}

int32_t GetGroup(std::string_view key) {
    // Searching from the end finds the break before the number even if the name contains one
    // itself. A key without a break belongs to no group.
    const size_t end = key.rfind('\n');
    return end == key.npos ? kNoGroup : platform::LeadingInt(key.substr(end + 1));
}

std::string GetGroupName(std::string_view key) {
    // Without a break rfind gives npos, and the whole key is returned as the name.
    return std::string(key.substr(0, key.rfind('\n')));
}

std::string SignTypeText(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color) {
    return Format("%ux%u  ", rows, columns) + CLxFiles().ColorTechToString(color);
}

ReadBranches KnownGroups() {
    return [](const platform::Listener& tree, const TreeWay&, ShowBranches show) {
        // A failure appears in the tree as a branch of its own, in the place of the groups.
        AskService(
            tree, GetGroups, show, [show](const std::string& failure) { show(FoundBranches(failure)); }, kPatience);
    };
}

QIcon GroupIcon(bool isConnected) {
    // Signs that light up, with lines between them, once the group is connected.
    const std::string signs =
        "<rect x='1.5' y='1.5' width='5' height='3.5' rx='.5'/><rect x='9.5' y='1.5' width='5' height='3.5' rx='.5'/>"
        "<rect x='5.5' y='11' width='5' height='3.5' rx='.5'/>";
    const std::string lines = "<path d='M4 5v3h8V5M8 8v3'/>";
    return platform::LineIcon(isConnected ? "<g fill='currentColor'>" + signs + "</g>" + lines : signs);
}

std::vector<TreeLevel> LevelsOfGroupSigns(size_t groupDepth) {
    std::vector<TreeLevel> levels = SignLevels(SignSource::Services);
    // The level of computers goes, because these signs are all on this one. The level of signs
    // thereby becomes the first.
    levels.erase(levels.begin());
    levels[0].read = SignsOfGroup(groupDepth);
    levels[0].missing =
        "A group plays the files of a sign of this computer.\nAdd one with the rows, columns and colors of the group. "
        "It needs no card.";
    // Starts at 1, since the level of signs already has its own reader. The others keep theirs,
    // wrapped so that they receive the translated way.
    for (size_t i = 1; i < levels.size(); ++i) levels[i].read = BelowLocalSign(std::move(levels[i].read));
    return levels;
}

void ConnectGroup(QObject* window, int32_t group, std::function<void(bool)> done) {
    using Signs = std::vector<FailedGroupSign>;
    AskService(
        window,
        [group](CLxCmnGS& groups, Signs& missing) {
            // The comma drops the result of GetFailedSigns, so a group that connected counts as
            // connected even if the silent signs can't be listed.
            return groups.ConnectGroup(group) && (groups.GetFailedSigns(group, 0, missing), true);
        },
        [done](const Signs& missing) {
            done(true);
            std::string names;
            // With 23 silent signs, 20 are named and "..." follows. With exactly 20 there are no
            // dots.
            for (size_t i = 0; i < std::min(missing.size(), kMostNamed); ++i)
                names += "\n" + missing[i].name + " on " + missing[i].machine;
            if (missing.size() > kMostNamed) names += "\n...";
            if (!names.empty()) Warn("These signs of the group do not answer:" + names);
        },
        [=](const std::string&) {
            // Here the warning comes before done, while after a success done comes first and the
            // silent signs are reported afterwards.
            Warn(Format("Error connecting group %d!", group));
            done(false);
        });
}

void DisconnectGroup(QObject* window, int32_t group, std::function<void()> done) {
    // Whether disconnecting succeeds or fails, done is called without a warning, so the caller
    // can't tell the two apart.
    AskService(
        window, [group](CLxCmnGS& groups) { return groups.DisconnectGroup(group); }, done,
        [done](const std::string&) { done(); });
}
