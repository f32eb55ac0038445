// Other sites that are reached by dialling. The phone book is the desktop's list of connections, which NetworkManager
// keeps. Both wait until the connection stands or is gone, and give the reason when that fails, for people to read;
// else an empty text.
#pragma once

#include <string>

namespace platform {

std::string Dial(const std::string& phoneEntry);
std::string HangUp(const std::string& phoneEntry);

}  // namespace platform
