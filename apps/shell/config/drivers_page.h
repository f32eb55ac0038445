// The controller cards of this computer, and the signs that they drive.
#pragma once

#include "apps/shell/config/cards.h"
#include "apps/shell/config/config_page.h"

namespace shell {

// A card, or a channel of one that has several.
struct CardRow {
    std::string name;  // "Mavec_0"
    std::string sign = {};
    uint32_t outputs = 0;  // of the sign, where it may have several
};

// All but the channels that a sign uses beside its first one.
std::vector<CardRow> ReadCards();

// The name for another card: the lowest number that is free.
std::string NameOfNewCard(CardMake make);

// How the switches of a card stand that is to be that board, from 1 on; empty for one that there isn't.
std::string_view SwitchesOf(CardMake make, int board);

class DriversPage : public ConfigListPage {
public:
    enum { kCards = 1001, kAddTolan, kAddMavec, kAddSepra, kEdit, kDelete };
    enum { kBoard = 1001, kSwitches };  // of the dialog for a card

    DriversPage();

private:
    void EditCard(const std::string& card);
    void DeleteCard();

    platform::List<CardRow>* m_list;
};

}  // namespace shell
