/*
 * Keeps one entry per program in a plain list and looks programs up by name. Callers add and
 * remove holders, note what any program does, and ask for those that have ended, one at a time.
 */
#include "services/sign/sign_holders.h"

#include <algorithm>
#include <utility>

namespace signservice {

bool SignHolders::Add(std::string_view program, std::function<bool()> hasEnded) {
    const auto known = std::ranges::find(m_holders, program, &SignHolder::program);
    if (known == m_holders.end()) {
        m_holders.push_back({std::string(program), std::move(hasEnded)});
        return true;
    }
    // Another computer may have been away for a moment.
    known->hasEnded = std::move(hasEnded);
    return false;
}

std::optional<SignHolder> SignHolders::Remove(std::string_view program) {
    const auto known = std::ranges::find(m_holders, program, &SignHolder::program);
    if (known == m_holders.end()) return std::nullopt;
    // Moved out before the erase, which makes the iterator invalid.
    SignHolder removed = std::move(*known);
    m_holders.erase(known);
    return removed;
}

bool SignHolders::Has(std::string_view program) const {
    return std::ranges::find(m_holders, program, &SignHolder::program) != m_holders.end();
}

std::optional<SignHolder> SignHolders::TakeEnded() {
    const auto ended = std::ranges::find_if(m_holders, [](const SignHolder& holder) { return holder.hasEnded(); });
    // The name passed on lies in the entry itself, so Remove must be done searching before it
    // moves that entry.
    return ended == m_holders.end() ? std::nullopt : Remove(ended->program);
}

void SignHolders::NoteFaces(std::string_view program) {
    // A program that isn't a holder clears the mark of all.
    for (SignHolder& holder : m_holders) holder.hasSwitchedFaces = holder.program == program;
}

void SignHolders::NoteCorrections(std::string_view program, uint8_t faces) {
    // If a holder has faces 0b0011 and another program corrects 0b0010, 0b0001 is left to the
    // first.
    for (SignHolder& holder : m_holders)
        holder.corrected = holder.program == program ? holder.corrected | faces : holder.corrected & ~faces;
}

}  // namespace signservice
