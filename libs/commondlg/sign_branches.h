// The sign services and their signs, among which a person looks for one. A service may be on another computer: except
// for those that are configured here, reading may take long.
//
// A service is known by its name or, when it is reached by dialling, by its name and the phone-book entry with a line
// feed between: "North\nStadium".
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "libs/commondlg/branch.h"

std::string GetService(std::string_view key);     // "North"
std::string GetPhoneEntry(std::string_view key);  // "Stadium", or empty

enum class SignSource {
    Settings,  // this computer alone, as it is configured
    Services,  // whatever the services say
};

// "Local" is that of this computer.
std::vector<Branch> SignServices(SignSource source);
std::vector<Branch> DialledSignServices(SignSource source);  // those of the phone-book entries that are connected

std::vector<Branch> SignsOf(SignSource source, const std::string& service);

std::vector<Branch> FileServersOf(const std::string& service);
std::vector<Branch> LibrariesOf(SignSource source, const std::string& service, const std::string& sign,
                                std::string_view server);
