/*
 * Holds the pages of one command and carries words between them and the command line. Edit keeps
 * the command to start from; leaving the first page builds the others and hands them its words in
 * order. Command goes the other way: it collects the words of all pages between the first and the
 * last and parses them. Check and the last page both rely on that result. The draft also holds the
 * sign and its setup for pages that need them.
 */
#include "libs/cmdpages/command_draft.h"

#include <utility>

#include "libs/datafile/script_file.h"

using commands::Dialect;
using commands::Id;

namespace {

constexpr char kNotHeld[] = "A command cannot hold this text, because of the double quote in it.";

class CommandPage : public CLxCmnPPCmdWizard {
public:
    CommandPage(Dialect dialect, std::string title, std::string missing) : CLxCmnPPCmdWizard(std::move(title)) {
        std::vector<std::string> names;
        // In the order of Offered, because MakePages uses the number of the chosen option as an
        // index into the same list.
        for (Id id : commands::Offered(dialect)) names.push_back(commands::RowOf(id).name);
        Add({.kind = Field::List, .options = OptionsOf(names), .missing = std::move(missing)});
    }
};

// The last page, which shows the line.
class CLxCmnPPCmdVerify : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdVerify() : CLxCmnPPCmdWizard("Verify Scripting Command") { Add({.kind = Field::Line}); }

    void Enter(const CommandDraft& draft) override { Fields()[0].text = commands::Line(draft.Command()).value_or(""); }
};

// All that follows the name. Nothing is known of a line that ends before its sign.
std::vector<std::string> TextsOf(const commands::Command& command) {
    std::vector<std::string> texts;
    const commands::Address address = commands::RowOf(command.id).address;
    // Compares by the order of the enumerators: those after Server stand for commands that name a
    // sign as well as a server.
    if (address > commands::Address::Server && command.sign.empty()) return texts;
    if (address != commands::Address::None) texts.push_back(command.server);
    if (address > commands::Address::Server) texts.push_back(command.sign);
    for (const auto& argument : command.arguments) texts.push_back(argument.text);
    return texts;
}

// Whether a command frame says by itself that it means the sign that plays it.
bool MeansOwnSign(Dialect dialect, Id id) {
    return dialect == Dialect::Frame && !AsksForSign(dialect, id);
}

}  // namespace

CommandDraft::CommandDraft(Dialect dialect, std::string title, std::string missing) : m_dialect(dialect) {
    m_pages.push_back(std::make_unique<CommandPage>(dialect, std::move(title), std::move(missing)));
}

void CommandDraft::Edit(const commands::Command& command) {
    m_edited = command;
    Field& chosen = PageAt(0).Fields()[0];
    chosen.number = command.id == Id::Unknown ? -1 : chosen.Find(commands::RowOf(command.id).name);
    // A frame's draft starts with the first command on offer instead of with none.
    if (chosen.number < 0 && m_dialect == Dialect::Frame) chosen.number = 0;
}

void CommandDraft::Enter(int page) {
    PageAt(page).Enter(*this);
    // Brings the enabled fields in line with the values that Enter may have set.
    PageAt(page).Changed();
}

CLxCmnPPCmdWizard::Fault CommandDraft::Check(int page) const {
    if (auto fault = PageAt(page).Check(); !fault.text.empty()) return fault;
    // Until a command is chosen, page 0 is also the last page; it must not be taken for the one
    // that shows the line.
    if (page > 0 && page == PageCount() - 1) return {};  // which only shows the line
    for (const std::string& text : PageAt(page).Words()) {
        if (!QuoteToken(text)) return {kNotHeld};
    }
    // The command as a whole is checked on the last page with fields. Page 0 is left out because
    // the pages behind it may still belong to the choice before.
    if (page == 0 || page != PageCount() - 2) return {};
    const commands::Command command = Command();
    if (!command.IsValid()) return {command.fault + "."};
    return commands::Line(command) ? CLxCmnPPCmdWizard::Fault() : CLxCmnPPCmdWizard::Fault{kNotHeld};
}

void CommandDraft::Leave(int page) {
    PageAt(page).Leave(*this);
    if (page == 0) MakePages();
}

void CommandDraft::MakePages() {
    // Needs a chosen command: as an index, -1 would turn into a huge number. Check(0) comes first
    // for that reason.
    const Id id = commands::Offered(m_dialect)[static_cast<size_t>(PageAt(0).Fields()[0].number)];
    if (std::exchange(m_chosen, id) == id) return;  // the person has only looked at it again
    m_pages.resize(1);
    if (MeansOwnSign(m_dialect, id)) SetSign("Local", kOwnSign);
    for (auto& page : PagesOf(m_dialect, id, m_strInterface)) m_pages.push_back(std::move(page));

    if (m_edited.id == id) {
        const std::vector<std::string> texts = TextsOf(m_edited);
        std::span<const std::string> rest = texts;
        // Drops server and sign, for which such a command has no page. "RxSetBrightness Remote
        // SignB 100" leaves "100" and comes out with "Local THIS".
        if (MeansOwnSign(m_dialect, id)) rest = rest.subspan(std::min<size_t>(2, rest.size()));
        for (int page = 1; page < PageCount(); ++page) {
            const size_t own = PageAt(page).SetTokens(rest);
            const bool isLast = page == PageCount() - 1;
            // The last page also keeps words that it did not take itself. In "BlankSign Local Main
            // at night", "at night" would otherwise be lost.
            if (m_edited.IsValid()) PageAt(page).KeepWords(isLast ? rest : rest.first(own));
            rest = rest.subspan(own);
        }
    }
    // Added after the loop, so that it gets no words and does not count as the last page there.
    m_pages.push_back(std::make_unique<CLxCmnPPCmdVerify>());
}

commands::Command CommandDraft::Command() const {
    std::vector<std::string> tokens = PageAt(0).GetTokens();
    if (MeansOwnSign(m_dialect, commands::Find(m_dialect, tokens[0]))) tokens.insert(tokens.end(), {"Local", kOwnSign});
    // Stops before the last page, which only shows the result of this method.
    for (int page = 1; page < PageCount() - 1; ++page) {
        for (std::string& text : PageAt(page).Words()) tokens.push_back(std::move(text));
    }
    return commands::Parse(m_dialect, tokens);
}

void CommandDraft::SetSign(const std::string& service, const std::string& sign) {
    if (service == m_strService && sign == m_strSign) return;
    m_strService = service;
    m_strSign = sign;
    // What is known of the size and colours belongs to the old sign; NeedsSetup asks again for the
    // new one.
    m_setup.reset();
    m_isSetupKnown = false;
}

bool CommandDraft::NeedsSetup(int page) const {
    return !m_isSetupKnown && m_strSign != kOwnSign && PageAt(page).AsksForSetup();
}

void CommandDraft::SetSetup(std::optional<SignSetup> setup) {
    m_setup = std::move(setup);
    // Also set when there is no setup, or the same question would come up each time the page is
    // entered.
    m_isSetupKnown = true;
}
