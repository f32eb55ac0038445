/*
 * Makes a VirtualCard for each card that the settings name, gives the driver a window to each, and
 * joins each to a SignView, which gets every picture that the card shows. Weak lamps take a way of
 * their own: SetWeakLamps only stores them in the settings, as raw records, and the constructor of
 * VirtualCards reads them while it makes the cards. A card that is already running therefore
 * doesn't notice what is stored.
 */
#include "driver/card/virtual_cards.h"

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/store/settings.h"

namespace {

using platform::Hive;

constexpr char kWeakLamps[] = "WeakLamps";  // one record after another

using Cards = std::map<int, std::unique_ptr<VirtualCard>>;

// No key or no value gives an empty list. The division drops an incomplete record at the end: if a
// record took 8 bytes, 20 stored bytes would give two records.
std::vector<WeakLamps> ReadWeakLamps(int card) {
    const auto key = platform::SettingsKey::Open(Hive::Machine, CardSettingsPath(card));
    const auto stored = key ? key->Get(kWeakLamps) : std::nullopt;
    std::vector<WeakLamps> weak(stored ? stored->data.size() / sizeof(WeakLamps) : 0);
    for (size_t i = 0; i < weak.size(); ++i) weak[i] = platform::Load<WeakLamps>(&stored->data[i * sizeof(WeakLamps)]);
    return weak;
}

Cards MakeCards() {
    Cards cards;
    for (const auto& [number, settings] : ConfiguredCards()) {
        auto card = std::make_unique<VirtualCard>(static_cast<uint8_t>(settings.slotNumber));
        card->SetWeakLamps(ReadWeakLamps(number));
        cards.emplace(number, std::move(card));
    }
    return cards;
}

// These pointers own nothing. The cards lie on the heap, so moving the map leaves them valid.
std::vector<RegisterWindow*> Windows(const Cards& cards) {
    std::vector<RegisterWindow*> windows;
    for (const auto& [number, card] : cards) windows.push_back(card.get());
    return windows;
}

}  // namespace

void SetWeakLamps(int card, std::span<const WeakLamps> weak) {
    if (auto key = platform::SettingsKey::Create(Hive::Machine, CardSettingsPath(card)))
        std::ignore = key->Set(kWeakLamps, platform::SettingType::Binary,
                               {reinterpret_cast<const char*>(weak.data()), weak.size_bytes()});
}

// The order of the members matters: m_cards is made before m_driver, which needs its windows, and
// is destroyed after it.
VirtualCards::VirtualCards() : m_cards(MakeCards()), m_driver(Windows(m_cards)) {
    for (const auto& [number, card] : m_cards) {
        // The card keeps a bare pointer to the view. Growing m_views moves only the unique_ptr,
        // not the view, and m_views, declared before m_cards, outlives the cards that call it.
        SignView* view = m_views.emplace_back(std::make_unique<SignView>(CardDeviceName(number))).get();
        card->Watch([view](const SignPicture& picture) { view->Show(picture); });
    }
}

VirtualCard* VirtualCards::Find(std::string_view device) const {
    for (const auto& [number, card] : m_cards)
        if (platform::EqualNoCase(device, CardDeviceName(number))) return card.get();
    return nullptr;
}
