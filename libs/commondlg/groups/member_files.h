// How files stand on the computers of a group.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "libs/facades/group_service.h"

struct MemberFile {
    std::string file;
    std::string machine;
    std::string address;
    std::optional<uint32_t> state;  // as LxGroupFileState; none when that computer does not answer
    std::string refusal = {};       // why it did not take the file

    std::string StateText() const;  // "EXISTS \ OLDER"
    bool IsUpToDate() const;
};

// Those who say nothing are in the list, too. Takes seconds.
bool GetMemberFiles(CLxCmnGS& groups, int32_t group, const std::vector<std::string>& paths,
                    std::vector<MemberFile>& files);
