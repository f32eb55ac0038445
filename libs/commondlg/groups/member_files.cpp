/*
 * Asks the group service how files stand on the computers of a group and makes an entry of each
 * answer. For a computer and file without an answer it adds an entry without a state, so that
 * silence shows as well.
 */
#include "libs/commondlg/groups/member_files.h"

#include <algorithm>
#include <set>
#include <utility>

#include "platform/base/text.h"
#include "platform/files/path.h"

namespace {

struct Computer {
    std::string machine;
    std::string address;
};

// Each once, however many signs of the group it has.
std::vector<Computer> ComputersOf(CLxCmnGS& groups, int32_t group) {
    std::vector<Computer> computers;
    const int32_t search = groups.FindMemberOpen(group);
    // A search of 0 was never opened, so there is nothing to read and nothing to close.
    for (tag_LX_GRP_MEMBER_DATA sign; search && groups.FindNextSignMember(search, sign);) {
        const std::string address(FieldText(sign.address));
        // Only the address decides. Of several signs at one address the first gives the machine
        // name.
        if (std::ranges::find(computers, address, &Computer::address) == computers.end())
            computers.push_back({std::string(FieldText(sign.machine)), address});
    }
    if (search) groups.FindMemberClose(search);
    return computers;
}

}  // namespace

std::string MemberFile::StateText() const {
    if (!state) return "NO ANSWER";
    if (!(*state & LX_GROUP_FILE_EXISTS)) return "DOES NOT EXIST";
    if (*state & LX_GROUP_FILE_OLDER) return "EXISTS \\ OLDER";
    return *state & LX_GROUP_FILE_NEWER ? "EXISTS \\ NEWER" : "EXISTS";
}

// A newer copy may be another file, which the computer could not replace.
bool MemberFile::IsUpToDate() const {
    constexpr uint32_t kSame = LX_GROUP_FILE_EXISTS | LX_GROUP_FILE_SAME_SIZE;
    // The whole state is compared, so one more bit, such as LX_GROUP_FILE_OLDER, makes the file
    // out of date. A missing state equals neither value.
    return state == kSame || (state == (kSame | LX_GROUP_FILE_NEWER) && refusal.empty());
}

bool GetMemberFiles(CLxCmnGS& groups, int32_t group, const std::vector<std::string>& paths,
                    std::vector<MemberFile>& files) {
    std::vector<tag_LX_GRP_FILE_STATUS> answers;
    if (!groups.GetFileStatus(group, paths, 0, answers)) return false;
    std::set<std::pair<std::string, std::string>> answered;  // address and file
    for (const tag_LX_GRP_FILE_STATUS& answer : answers) {
        if (answer.file.empty()) continue;
        files.push_back({answer.file, answer.machine, answer.address, answer.state, answer.refusal});
        // Capitals on both sides make a.txt and A.TXT the same file. The folder plays no part.
        answered.emplace(answer.address, platform::Upper(answer.file));
    }
    for (const Computer& computer : ComputersOf(groups, group)) {
        for (const std::string& path : paths) {
            const std::string file(platform::FileName(path));
            // Two computers and three files with four answers get two more entries here, which
            // StateText calls NO ANSWER.
            if (!answered.contains({computer.address, platform::Upper(file)}))
                files.push_back({file, computer.machine, computer.address, {}});
        }
    }
    return true;
}
