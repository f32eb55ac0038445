/*
 * Lets a person edit an entry of the phone book and writes it back. The entry's lists of computers
 * and shares become texts with one item in each line, are checked line by line, and are split into
 * lists again once the dialog is accepted. The caller's name changes only after the book has been
 * written.
 */
#include "apps/shell/config/phone_entry_dialog.h"

#include <QLineEdit>
#include <QPlainTextEdit>
#include <algorithm>

#include "libs/commondlg/cmn_dialog.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/link/machines.h"
#include "platform/service/phone_book.h"

namespace shell {

using namespace platform;

namespace {

constexpr size_t kLongestName = 64;
constexpr char kMachine[] = "Machine", kFolder[] = "Folder", kModem[] = "Modem";

// Blank lines are dropped and the others trimmed, so an empty field gives an empty list. The
// checks and the saving both use this, and thus see the same lines.
std::vector<std::string> LinesOf(std::string_view text) {
    std::vector<std::string> lines;
    for (const std::string_view line : SplitLines(text))
        if (!Trim(line).empty()) lines.emplace_back(Trim(line));
    return lines;
}

std::string Join(const std::vector<std::string>& lines) {
    std::string text;
    for (const std::string& line : lines) text += (text.empty() ? "" : "\n") + line;
    return text;
}

// "North 192.168.7.2"
bool IsComputer(const std::string& line) {
    const size_t blank = line.rfind(' ');
    return blank != line.npos && IsHost(line.substr(blank + 1));
}

// "\\North\Data /mnt/stadium"
bool IsShare(const std::string& line) {
    // The folder has to start with a slash after a blank; blanks within the share's own name do no
    // harm.
    return line.starts_with("\\\\") && line.find(" /") != line.npos;
}

QPlainTextEdit* MakeLines(int number, std::string_view example) {
    auto* lines = Make<QPlainTextEdit>(number);
    lines->setPlaceholderText(ToQt(example));
    // The Tab key moves on to the next control instead of entering a tab.
    lines->setTabChangesFocus(true);
    lines->setMinimumWidth(lines->fontMetrics().averageCharWidth() * 44);
    lines->setFixedHeight(lines->fontMetrics().height() * 5);
    return lines;
}

}  // namespace

bool EditPhoneEntry(std::string& name, QWidget* parent) {
    // A name that isn't in the book starts a new entry that has only this name.
    PhoneEntry entry = FindPhoneEntry(name).value_or(PhoneEntry{name});
    std::string modem = entry.Get(kModem), computers = Join(entry.All(kMachine)), shares = Join(entry.All(kFolder));
    CLxCmnDialog dialog(140, "Phone Book Entry", parent);
    auto* modemBox = Make<QLineEdit>(kEntryModem);
    modemBox->setToolTip(ToQt("The connection of this computer's network that dials; none for a line that stands"));
    dialog.SetContents(Column({Form({{"&Name:", Make<QLineEdit>(kEntryName)},
                                     {"&Modem Connection:", modemBox},
                                     {"&Computers:", MakeLines(kEntryComputers, "North 192.168.7.2")},
                                     {"&Shares:", MakeLines(kEntryShares, "\\\\North\\Data /mnt/stadium")}}),
                               Stretch()}));
    dialog.Bind(kEntryName, entry.name, kLongestName);
    dialog.Bind(kEntryModem, modem);
    dialog.Bind(kEntryComputers, computers);
    dialog.Bind(kEntryShares, shares);
    // The number, the test and the message are copied into the check, which runs after this helper
    // has returned. An empty field passes, because a test of no lines succeeds: computers and
    // shares are optional.
    const auto check = [&](int number, bool (*isRight)(const std::string&), std::string_view fault) {
        dialog.Check([=, &dialog] {
            const auto lines = LinesOf(FromQt(dialog.Control<QPlainTextEdit>(number)->toPlainText()));
            return std::ranges::all_of(lines, isRight) || dialog.Refuse(number, fault);
        });
    };
    dialog.Check([&] {
        // The name is trimmed here as it is when saved, so one of blanks alone counts as empty.
        // "Local Network" is refused in upper and lower case alike.
        const std::string typed(Trim(FromQt(dialog.Control<QLineEdit>(kEntryName)->text())));
        const bool isName = !typed.empty() && typed.find_first_of("\\[]") == typed.npos;
        return (isName && !EqualNoCase(typed, "Local Network")) || dialog.Refuse(kEntryName, "Invalid Phone book name");
    });
    check(kEntryComputers, IsComputer, "Enter the name of a computer and its address in each line.");
    check(kEntryShares, IsShare, "Enter a share and the folder in which it is found in each line.");
    if (dialog.exec() != QDialog::Accepted) return false;

    entry.name = Trim(entry.name);
    entry.Set(kMachine, LinesOf(computers));
    entry.Set(kFolder, LinesOf(shares));
    // The modem is a single line, but going through LinesOf makes an empty field an empty list and
    // not a list with an empty item.
    entry.Set(kModem, LinesOf(modem));
    // A failure is shown here and also returns false, so the caller can't tell it from cancelling;
    // `name` is unchanged in both cases.
    if (const Error error = KeepPhoneEntry(entry)) {
        Ask({"The phone book could not be written.\n" + ErrorText(error), "", PromptIcon::Error});
        return false;
    }
    name = entry.name;
    return true;
}

}  // namespace shell
