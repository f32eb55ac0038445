// The groups of signs, as trees show them in which a person looks for one: below a group the signs of this computer
// that fit it, with the files that can be played on all of the group.
//
// A group is known by its name and its number in the grouping database with a line feed between: "Lobby\n7".
#pragma once

#include <QObject>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "common/sign_types.h"
#include "libs/commondlg/branch_tree.h"

inline constexpr int32_t kNoGroup = -1;

std::string GroupKey(int32_t group);  // empty when the database has no such group
int32_t GetGroup(std::string_view key);
std::string GetGroupName(std::string_view key);

std::string SignTypeText(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color);  // "16x80  Mono1"

// What the group service knows, and which of them are connected.
ReadBranches KnownGroups();
QIcon GroupIcon(bool isConnected = false);

// Rows of signs, of their file servers and of the libraries there. Their group lies at that depth of the tree, and its
// signs at 2.
std::vector<TreeLevel> LevelsOfGroupSigns(size_t groupDepth);

// Connecting takes seconds. A person reads when it fails, and which signs are missing.
void ConnectGroup(QObject* window, int32_t group, std::function<void(bool isConnected)> done);
void DisconnectGroup(QObject* window, int32_t group, std::function<void()> done);
