#include "driver/card/virtual_cards.h"

#include "platform/base/text.h"

namespace {

std::vector<std::unique_ptr<VirtualCard>> MakeCards(const std::vector<int>& numbers) {
    std::vector<std::unique_ptr<VirtualCard>> cards;
    for (int number : numbers)
        cards.push_back(std::make_unique<VirtualCard>(static_cast<uint8_t>(OrvidGetRegistry(number)->slotNumber)));
    return cards;
}

std::vector<RegisterWindow*> Windows(const std::vector<std::unique_ptr<VirtualCard>>& cards) {
    std::vector<RegisterWindow*> windows;
    for (auto& card : cards) windows.push_back(card.get());
    return windows;
}

}  // namespace

VirtualCards::VirtualCards() : m_numbers(CardNumbers()), m_cards(MakeCards(m_numbers)), m_driver(Windows(m_cards)) {
    for (size_t i = 0; i < m_cards.size(); ++i) {
        SignView* view = m_views.emplace_back(std::make_unique<SignView>(CardDeviceName(m_numbers[i]))).get();
        m_cards[i]->Watch([view](const SignPicture& picture) { view->Show(picture); });
    }
}

VirtualCard* VirtualCards::Find(std::string_view device) const {
    for (size_t i = 0; i < m_cards.size(); ++i)
        if (platform::EqualNoCase(device, CardDeviceName(m_numbers[i]))) return m_cards[i].get();
    return nullptr;
}
