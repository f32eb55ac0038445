/*
 * Carries texts between a command and the fields of a page. Reading and writing walk the fields in
 * the same order and skip the same ones, so a field hidden in between shifts the texts of those
 * after it. KeepWords and Words preserve the command's own wording until the page says something
 * else.
 */
#include "libs/cmdpages/wizard_page.h"

#include <algorithm>

namespace {

bool IsSaid(const Field& field) {
    return field.isShown && field.kind != Field::Opener;
}

}  // namespace

CLxCmnPPCmdWizard::Texts CLxCmnPPCmdWizard::GetTokens() const {
    Texts texts;
    for (const Field& field : m_fields) {
        if (IsSaid(field)) texts.push_back(field.Said());
    }
    return texts;
}

size_t CLxCmnPPCmdWizard::SetTokens(std::span<const std::string> texts) {
    size_t needed = 0, taken = 0;
    for (const Field& field : m_fields) needed += IsSaid(field) && !field.mayMiss;
    // With too few texts no field is touched, yet all of them count as taken.
    if (texts.size() < needed) return texts.size();
    for (Field& field : m_fields) {
        if (IsSaid(field) && taken < texts.size()) field.Hear(texts[taken++]);
    }
    return taken;
}

void CLxCmnPPCmdWizard::KeepWords(std::span<const std::string> texts) {
    if (std::ranges::any_of(m_fields, &Field::takesBeginnings)) return;  // which stand for the whole
    m_words.assign(texts.begin(), texts.end());
    m_shown = GetTokens();
}

CLxCmnPPCmdWizard::Texts CLxCmnPPCmdWizard::Words() const {
    Texts texts = GetTokens();
    // Without kept words m_shown is empty, and the fields' own texts are used.
    return !texts.empty() && texts == m_shown ? m_words : texts;
}

CLxCmnPPCmdWizard::Fault CLxCmnPPCmdWizard::Check() const {
    for (const Field& field : m_fields) {
        if (!field.isShown || !field.isEnabled) continue;
        if (std::string text = field.Fault(); !text.empty()) return {std::move(text), &field};
    }
    return {};
}
