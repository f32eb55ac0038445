// A folder, a service or a sign as it stands in a tree.
#pragma once

#include <string>

struct Branch {
    std::string name;   // "16x80.Mono1.I"
    std::string title;  // as people see it: "16x80.Mono1.I , (North)"

    friend bool operator==(const Branch&, const Branch&) = default;
};
