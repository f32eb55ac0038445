#include "apps/shell/config/drivers_page.h"

#include <QComboBox>
#include <QLabel>
#include <algorithm>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace shell {

using namespace platform;

namespace {

// The card that a channel belongs to, as settings know it.
std::string CardOf(std::string name) {
    if (MakeOf(name) == CardMake::Tolan) name.back() = '0';
    return name;
}

std::string SignText(const CardRow& row) {
    return row.outputs ? row.sign + Format(" (%u)", row.outputs) : row.sign;
}

bool AskForBoard(const std::string& card, int& board, QWidget* parent) {
    const CardMake make = MakeOf(card);
    CLxCmnDialog dialog(131, "Driver", parent);
    auto* boards = Make<QComboBox>(DriversPage::kBoard);
    const int count = make == CardMake::Sepra || board > 4 ? 8 : 4;  // a stored one stays on offer
    for (int number = 1; number <= count; ++number) boards->addItem(ToQt(std::to_string(number)));
    auto* switches = Make<QLabel>(DriversPage::kSwitches);
    switches->setMinimumWidth(switches->fontMetrics().horizontalAdvance(ToQt(SwitchesOf(CardMake::Sepra, 2))));
    dialog.SetContents(
        Column({new QLabel(ToQt(card)), Form({{"&Select Board Number:", boards}, {" ", switches}}), Stretch()}));
    int row = std::clamp(board, 1, count) - 1;
    QObject::connect(boards, &QComboBox::currentIndexChanged, &dialog,
                     [=](int index) { switches->setText(ToQt(SwitchesOf(make, index + 1))); });
    switches->setText(ToQt(SwitchesOf(make, 1)));
    dialog.Bind(DriversPage::kBoard, row);
    if (dialog.exec() != QDialog::Accepted) return false;
    board = row + 1;
    return true;
}

}  // namespace

std::vector<CardRow> ReadCards() {
    std::vector<CardRow> cards;
    for (const std::string& device : AllDevices()) cards.push_back({WithoutDevicePrefix(device)});
    for (const auto& [sign, settings] : LocalSigns()) {
        for (bool isFirst = true; const std::string& device : DevicesOf(settings)) {
            const std::string name = WithoutDevicePrefix(device);
            const auto card =
                std::ranges::find_if(cards, [&](const CardRow& row) { return EqualNoCase(row.name, name); });
            if (card != cards.end() && isFirst) {
                card->sign = sign;
                card->outputs = MakeOf(device) == CardMake::Tolan ? settings.outputCount : 0;
            } else if (card != cards.end()) {
                cards.erase(card);
            }
            isFirst = false;
        }
    }
    return cards;
}

std::string NameOfNewCard(CardMake make) {
    const std::vector<std::string> cards = CardsOf(make);
    const std::string name(NameOf(make));
    for (int number = 0;; ++number) {
        const std::string card = make == CardMake::Tolan ? name + Format("%d_0", number) : name + Format("_%d", number);
        if (std::ranges::none_of(cards, [&](const std::string& other) { return EqualNoCase(other, card); }))
            return card;
    }
}

std::string_view SwitchesOf(CardMake make, int board) {
    static constexpr std::string_view kTolan[] = {"S1=OFF S2=OFF S3=OFF S4=OFF", "S1=ON S2=OFF S3=OFF S4=OFF",
                                                  "S1=OFF S2=ON S3=OFF S4=OFF",  "S1=ON S2=ON S3=OFF S4=OFF",
                                                  "S1=OFF S2=OFF S3=ON S4=OFF",  "S1=ON S2=OFF S3=ON S4=OFF",
                                                  "S1=OFF S2=ON S3=ON S4=OFF",   "S1=ON S2=ON S3=ON S4=OFF"};
    static constexpr std::string_view kMavec[] = {"Jumpers: W1=OFF, W2=OFF", "Jumpers: W1=OFF, W2=ON",
                                                  "Jumpers: W1=0N, W2=OFF", "Jumpers: W1=ON, W2=ON"};
    static constexpr std::string_view kSepra[] = {
        "S1=ON, S2=0N, S3=ON M=0xd0000, P=0x1300",   "S1=OFF, S2=0N, S3=ON M=0xc9000, P=0x1400",
        "S1=ON, S2=0FF, S3=ON M=0xcd000, P=0x1500",  "S1=OFF, S2=0FF, S3=ON M=0xc4000, P=0x1600",
        "S1=ON, S2=0N, S3=OFF M=0xcf000, P=0x2300",  "S1=OFF, S2=0N, S3=OFF M=0xc8000, P=0x2400",
        "S1=ON, S2=0FF, S3=OFF M=0xcc000, P=0x2500", "S1=OFF, S2=0FF, S3=OFF M=0xce000, P=0x2600"};
    const auto pick = [board](std::span<const std::string_view> texts) {
        return board >= 1 && board <= std::ssize(texts) ? texts[static_cast<size_t>(board) - 1] : std::string_view();
    };
    switch (make) {
        case CardMake::Tolan:
            return pick(kTolan);
        case CardMake::Mavec:
            return pick(kMavec);
        case CardMake::Sepra:
            return pick(kSepra);
        case CardMake::None:
            break;
    }
    return {};
}

DriversPage::DriversPage()
    : ConfigListPage(118), m_list(new List<CardRow>(kCards, {{"Driver", &CardRow::name}, {"Sign", SignText}})) {
    const auto add = [this](CardMake make) { return [=, this] { EditCard(NameOfNewCard(make)); }; };
    SetList(*m_list,
            {{kAddTolan, "&Add Orvid", add(CardMake::Tolan)},
             {kAddMavec, "Add &Mavec", add(CardMake::Mavec)},
             {kAddSepra, "Add &Sepra", add(CardMake::Sepra)},
             {kEdit, "&Edit Driver", [this] { EditCard(CardOf(m_list->Selected()->name)); }, Qt::Key_Return, HasRow()},
             {kDelete, "&Delete Driver", [this] { DeleteCard(); }, Qt::Key_Delete, HasRow()}},
            [this] { ShowRows(*m_list, ReadCards()); });
}

void DriversPage::EditCard(const std::string& card) {
    DriverSettings shown, now;
    CLxRegistry::GetDriverConfig(card, shown);
    DriverSettings settings = shown;
    if (!AskForBoard(card, settings.board, this)) return;
    CLxRegistry::GetDriverConfig(card, now);
    KeepOthersOrAsk(settings, shown, now, &DriverSettings::board);
    KeepOthers(settings, shown, now, &DriverSettings::dmaBufferSize);
    ReportWriting(CLxRegistry::SetDriverConfig(card, settings));
    OutdateSignService();
    ShowRows(*m_list, ReadCards());
    for (int row = 0; row < m_list->RowCount(); ++row)
        if (m_list->Rows()[row].name == card) m_list->SelectRow(row);
}

void DriversPage::DeleteCard() {
    const std::string card = CardOf(m_list->Selected()->name);
    const auto isInUse = [&](const CardRow& row) { return CardOf(row.name) == card && !row.sign.empty(); };
    if (std::ranges::any_of(m_list->Rows(), isInUse)) {
        Ask(
            {"This driver is in use! \nYou must remove the driver from the sign's \nconfiguration before deleting the "
             "driver.",
             "Delete Driver", PromptIcon::Warning});
        return;
    }
    if (!SaysYes("Are you sure you want to delete this driver?", "Delete Driver")) return;
    ReportWriting(CLxRegistry::DeleteDriver(card));
    OutdateSignService();
    ShowRows(*m_list, ReadCards());
}

}  // namespace shell
