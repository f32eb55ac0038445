// Which other sites have sign services that are known here.
#pragma once

#include <string>
#include <vector>

// The entries of the phone book over which they are reached, by name.
std::vector<std::string> ConfiguredPhoneEntries();
