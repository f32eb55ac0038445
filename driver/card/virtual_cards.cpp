#include "driver/card/virtual_cards.h"

#include "platform/base/text.h"

namespace {

std::vector<std::unique_ptr<VirtualCard>> MakeCards() {
    std::vector<std::unique_ptr<VirtualCard>> cards;
    while (const auto settings = OrvidGetRegistry(static_cast<int>(cards.size())))
        cards.push_back(std::make_unique<VirtualCard>(static_cast<uint8_t>(settings->slotNumber)));
    return cards;
}

std::vector<RegisterWindow*> Windows(const std::vector<std::unique_ptr<VirtualCard>>& cards) {
    std::vector<RegisterWindow*> windows;
    for (auto& card : cards) windows.push_back(card.get());
    return windows;
}

}  // namespace

VirtualCards::VirtualCards() : m_cards(MakeCards()), m_driver(Windows(m_cards)) {
    for (size_t i = 0; i < m_cards.size(); ++i) {
        SignView* view = m_views.emplace_back(std::make_unique<SignView>(CardDeviceName(static_cast<int>(i)))).get();
        m_cards[i]->Watch([view](const SignPicture& picture) { view->Show(picture); });
    }
}

VirtualCard* VirtualCards::Find(std::string_view device) const {
    for (size_t i = 0; i < m_cards.size(); ++i)
        if (platform::EqualNoCase(device, CardDeviceName(static_cast<int>(i)))) return m_cards[i].get();
    return nullptr;
}
