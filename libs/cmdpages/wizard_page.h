// A page of the command wizard without its window: the fields that it asks for, and their texts in a command. A page
// mostly names its fields, and says what depends on what.
#pragma once

#include <deque>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "libs/cmdpages/field.h"

class CommandDraft;

class CLxCmnPPCmdWizard {
public:
    using Texts = std::vector<std::string>;

    struct Fault {
        std::string text;  // for the person to read; empty when there is none
        const Field* field = nullptr;
    };

    explicit CLxCmnPPCmdWizard(std::string title, std::string caption = {})
        : m_strTitle(std::move(title)), m_strCaption(std::move(caption)) {}
    virtual ~CLxCmnPPCmdWizard() = default;
    CLxCmnPPCmdWizard(const CLxCmnPPCmdWizard&) = delete;
    CLxCmnPPCmdWizard& operator=(const CLxCmnPPCmdWizard&) = delete;

    const std::string m_strTitle;
    const std::string m_strCaption;  // above the fields; may be empty

    std::deque<Field>& Fields() { return m_fields; }
    const std::deque<Field>& Fields() const { return m_fields; }

    // What the page says in a command: the texts of its fields.
    virtual Texts GetTokens() const;
    // Takes them from a command that is edited. Those of later pages may follow; gives the number of its own. A page
    // that misses some keeps what it has.
    virtual size_t SetTokens(std::span<const std::string> texts);

    // The same, word for word as the edited command has it while the page says what it said then: a page may show less
    // than a command can say.
    void KeepWords(std::span<const std::string> texts);  // after SetTokens
    Texts Words() const;

    // Each time before the page is shown, and when the person goes on from it.
    virtual void Enter(const CommandDraft&) {}
    virtual void Leave(CommandDraft&) {}

    // When the page is shown, and after the person has chosen something: for what depends on it. True when the page has
    // other fields now.
    virtual bool Changed() { return false; }

    virtual Fault Check() const;

    virtual bool AsksForSetup() const { return false; }  // whether Enter needs to know the size and colours of the sign

protected:
    Field& Add(Field field) { return m_fields.emplace_back(std::move(field)); }  // stays where it is

private:
    std::deque<Field> m_fields;
    Texts m_words, m_shown;  // of the edited command, and what the page made of them
};
