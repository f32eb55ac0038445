// The sign services and their signs, as trees show them in which a person looks for one.
//
// A service is known by its name or, when it is reached by dialling, by its name and the phone-book entry with a line
// feed between: "North\nStadium".
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/commondlg/branch_tree.h"

std::string GetService(std::string_view key);     // "North"
std::string GetPhoneEntry(std::string_view key);  // "Stadium", or empty

enum class SignSource {
    Settings,  // this computer alone, as it is configured
    Services,  // whatever the services say
};

// "Local" is that of this computer. With a phone-book entry those that are reached by dialling it.
std::vector<Branch> SignServices(SignSource source, const std::string& phoneEntry = {});

// With those that are reached by dialling just now, once they are known.
void FindSignServices(QObject* window, SignSource source, std::function<void(const std::vector<Branch>&)> show);

// Services, below a service its signs, below a sign its file servers, below a server the sign's libraries.
std::vector<TreeLevel> SignLevels(SignSource source);
