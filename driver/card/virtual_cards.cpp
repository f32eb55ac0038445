#include "driver/card/virtual_cards.h"

#include "platform/base/text.h"

namespace {

using Cards = std::map<int, std::unique_ptr<VirtualCard>>;

Cards MakeCards() {
    Cards cards;
    for (const auto& [number, settings] : ConfiguredCards())
        cards.emplace(number, std::make_unique<VirtualCard>(static_cast<uint8_t>(settings.slotNumber)));
    return cards;
}

std::vector<RegisterWindow*> Windows(const Cards& cards) {
    std::vector<RegisterWindow*> windows;
    for (const auto& [number, card] : cards) windows.push_back(card.get());
    return windows;
}

}  // namespace

VirtualCards::VirtualCards() : m_cards(MakeCards()), m_driver(Windows(m_cards)) {
    for (const auto& [number, card] : m_cards) {
        SignView* view = m_views.emplace_back(std::make_unique<SignView>(CardDeviceName(number))).get();
        card->Watch([view](const SignPicture& picture) { view->Show(picture); });
    }
}

VirtualCard* VirtualCards::Find(std::string_view device) const {
    for (const auto& [number, card] : m_cards)
        if (platform::EqualNoCase(device, CardDeviceName(number))) return card.get();
    return nullptr;
}
