// A command while a wizard puts it together, page by page:
//
//     CommandDraft draft(commands::Dialect::Script, "Select Scripting Command", "Must select scripting command.");
//     draft.Edit(commands::Parse(commands::Dialect::Script, line));
//     draft.Enter(0) … the person fills in the fields of draft.PageAt(0) … draft.Check(0) … draft.Leave(0)
//     …
//     draft.Command()
//
// The first page chooses the command, which decides on all others. The last one shows the line.
#pragma once

#include <optional>
#include <string>

#include "libs/cmdpages/page_table.h"
#include "libs/commands/commands.h"
#include "libs/facades/sign_calls.h"

inline constexpr char kOwnSign[] = "THIS";  // in a command frame, the sign that plays it

class CommandDraft {
public:
    // The title of the first page, and what the person reads who has chosen nothing there.
    CommandDraft(commands::Dialect dialect, std::string title, std::string missing);

    // Before the first page is shown. Pages start from this command as long as the person doesn't choose another one.
    void Edit(const commands::Command& command);

    int PageCount() const { return static_cast<int>(m_pages.size()); }
    CLxCmnPPCmdWizard& PageAt(int page) const { return *m_pages[static_cast<size_t>(page)]; }

    void Enter(int page);  // before it is shown
    CLxCmnPPCmdWizard::Fault Check(int page) const;
    void Leave(int page);  // for the next one. Another command on the first page replaces all others

    commands::Command Command() const;

    // What pages tell those that follow.
    void SetSign(const std::string& service, const std::string& sign);
    std::string m_strService;
    std::string m_strSign;
    std::string m_strFormat;
    bool m_isAppended = false;

    // The size and colours of the sign, which somebody has to find out where a page asks for them.
    bool NeedsSetup(int page) const;
    void SetSetup(std::optional<SignSetup> setup);  // nothing when nobody knows
    const std::optional<SignSetup>& Setup() const { return m_setup; }

    std::string m_strInterface;  // the data interface that the operator works with; before the first page is left

private:
    void MakePages();

    const commands::Dialect m_dialect;
    commands::Command m_edited;
    commands::Id m_chosen = commands::Id::Unknown;  // for which there are pages
    CommandPages m_pages;
    std::optional<SignSetup> m_setup;
    bool m_isSetupKnown = false;
};
