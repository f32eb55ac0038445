// The servers, sign folders and libraries among which a person looks for a file. A server is a folder, perhaps of
// another machine: reading may take long.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/commondlg/branch.h"

// Removable drives, then the file servers of the local network's sign services; each once.
std::vector<std::string> LocalServers();

// Those of the sign services that are reached by dialling these phone-book entries.
std::vector<std::string> DialledServers(const std::vector<std::string>& phoneEntries);

bool IsPaletteType(std::string_view signType);

struct SignFilter {
    bool palettes = false;  // folders of palettes, or all others
    std::optional<std::string> signType = {};

    friend bool operator==(const SignFilter&, const SignFilter&) = default;
};

std::string TypeOfLocalSign(std::string_view sign);  // "16x80.Mono1.I"; empty unless it is configured

std::vector<Branch> SignFolders(std::string_view server, const SignFilter& filter);
std::vector<Branch> AllSignFolders(std::string_view server);  // those for palettes, too
std::vector<Branch> Libraries(std::string_view server, std::string_view signType);
