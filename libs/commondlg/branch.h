// A folder, a service, a sign or a group of them as it stands in a tree.
#pragma once

#include <string>

struct Branch {
    std::string name;          // "16x80.Mono1.I"; empty for a row that only says something
    std::string title;         // as people see it: "16x80.Mono1.I , (North)"
    bool isConnected = false;  // of groups
    std::string tip = {};

    friend bool operator==(const Branch&, const Branch&) = default;
};
