/*
 * Translates between cards as settings list them and the device names that signs use, and finds
 * out which devices are free. Nothing is cached: the lists come from the registry at each call.
 * FreeDevices starts from AllDevices and takes away what DevicesOf tells for each other sign.
 */
#include "apps/shell/config/cards.h"

#include <algorithm>

#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace shell {

namespace {

constexpr int kChannels = 4;
constexpr std::string_view kDevicePrefix = "\\\\.\\";

// Replaces the last character, so the name must not be empty and must end with the channel:
// "Tolan0_0" and 2 give "Tolan0_2".
std::string ChannelOfCard(std::string card, int channel) {
    card.back() = static_cast<char>('0' + channel);
    return card;
}

}  // namespace

std::string_view NameOf(CardMake make) {
    // In the order of CardMake, whose value is the index.
    constexpr std::string_view kNames[] = {"", "Tolan", "Mavec", "Sepra"};
    return kNames[static_cast<size_t>(make)];
}

CardMake MakeOf(std::string_view device) {
    // None is not among these makes; its empty name would be found in any device.
    for (CardMake make : kCardMakes)
        if (device.find(NameOf(make)) != device.npos) return make;
    return CardMake::None;
}

int ChannelOf(std::string_view device) {
    // Keeps to the four channels: "Tolan0_2" gives 2, and an ending of 7 gives 3.
    return device.empty() ? 0 : std::clamp(device.back() - '0', 0, kChannels - 1);
}

std::string DeviceName(std::string_view card) {
    return std::string(kDevicePrefix).append(card);
}

std::string WithoutDevicePrefix(std::string_view device) {
    // Cuts four characters without looking at them, so the name must have the prefix. A shorter
    // one becomes empty.
    return std::string(device.substr(std::min(device.size(), kDevicePrefix.size())));
}

std::vector<std::string> CardsOf(CardMake make) {
    std::vector<std::string> cards;
    CLxRegistry::GetDriverList(NameOf(make), cards);
    if (make == CardMake::Tolan) {  // the driver has keys of its own, too
        // Keeps names built like "Tolan0_0", with at least 8 characters and a digit right after
        // the make.
        std::erase_if(cards, [](const std::string& card) { return card.size() < 8 || card[5] < '0' || card[5] > '9'; });
    }
    return cards;
}

std::vector<std::string> AllDevices() {
    std::vector<std::string> devices;
    for (CardMake make : kCardMakes) {
        for (const std::string& card : CardsOf(make)) {
            const std::string device = DeviceName(card);
            if (make != CardMake::Tolan) devices.push_back(device);
            for (int channel = 0; make == CardMake::Tolan && channel < kChannels; ++channel)
                devices.push_back(ChannelOfCard(device, channel));
        }
    }
    return devices;
}

std::vector<LocalSign> LocalSigns() {
    std::vector<std::string> names;
    CLxRegistry::GetLocalSignList(names);
    std::vector<LocalSign> signs;
    for (std::string& name : names) {
        // The reference is used up before the next round, when the vector may move its elements.
        LocalSign& sign = signs.emplace_back(LocalSign{std::move(name), {}});
        CLxRegistry::GetSignConfig(sign.name, sign.settings);
    }
    return signs;
}

std::vector<std::string> DevicesOf(const SignSettings& sign) {
    if (sign.device.empty()) return {};
    std::vector<std::string> devices = {sign.device};
    if (MakeOf(sign.device) != CardMake::Tolan) return devices;
    // "Tolan0_1" with 2 outputs takes the channels 1 and 2. "Tolan0_2" with 4 outputs ends at
    // channel 3, as the card has no more.
    const int first = ChannelOf(sign.device);
    for (int channel = first + 1; channel < kChannels && channel - first < static_cast<int>(sign.outputCount);
         ++channel)
        devices.push_back(ChannelOfCard(sign.device, channel));
    return devices;
}

std::vector<std::string> FreeDevices(std::string_view sign) {
    std::vector<std::string> free = AllDevices();
    for (const LocalSign& other : LocalSigns()) {
        // The sign's own devices stay in the list, so that it can keep them.
        if (platform::EqualNoCase(other.name, sign)) continue;
        for (const std::string& used : DevicesOf(other.settings))
            std::erase_if(free, [&](const std::string& device) { return platform::EqualNoCase(device, used); });
    }
    return free;
}

}  // namespace shell
