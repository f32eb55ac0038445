// The controller cards of this computer, and which of them signs use.
//
// A card of the make "Tolan" has four channels. Settings know it by the first, "Tolan0_0"; signs name the channel that
// drives them, "\\.\Tolan0_2". A sign with several outputs takes the channels after it, too.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/configuration.h"

namespace shell {

enum class CardMake { None, Tolan, Mavec, Sepra };

inline constexpr CardMake kCardMakes[] = {CardMake::Tolan, CardMake::Mavec, CardMake::Sepra};

std::string_view NameOf(CardMake make);
CardMake MakeOf(std::string_view device);

// Of the channel that a device name ends with, from 0 on.
int ChannelOf(std::string_view device);

// "\\.\Mavec_0" for the card "Mavec_0", and back.
std::string DeviceName(std::string_view card);
std::string WithoutDevicePrefix(std::string_view device);

// The cards of a make, as settings know them, and all that signs can name: "\\.\Mavec_0".
std::vector<std::string> CardsOf(CardMake make);
std::vector<std::string> AllDevices();

struct LocalSign {
    std::string name;
    SignSettings settings;
};
std::vector<LocalSign> LocalSigns();  // all signs of this computer

// Those that drive the sign.
std::vector<std::string> DevicesOf(const SignSettings& sign);

// All but those that drive other signs.
std::vector<std::string> FreeDevices(std::string_view sign);

}  // namespace shell
