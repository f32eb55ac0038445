/*
 * Builds the pages that offer a choice and turns what is chosen into the words of a command and
 * back. The constructors only add fields; reading and writing them is left to the base class
 * unless two fields depend on each other. There GetTokens picks the field that counts, SetTokens
 * sets the choice before the field that goes with it, and Changed enables that field.
 */
#include "libs/cmdpages/choice_pages.h"

// The number -1 leaves the choice open at first, so that the person has to make one.
CLxCmnPPCmdCombo::CLxCmnPPCmdCombo(std::string caption, std::vector<Field::Option> options, bool takesBeginnings)
    : CLxCmnPPCmdWizard("Select Option", std::move(caption)) {
    Add({
        .kind = Field::Choice,
        .number = -1,
        .options = std::move(options),
        .takesBeginnings = takesBeginnings,
        .missing = "Must select an option.",
    });
}

CLxCmnPPCmdSelList::CLxCmnPPCmdSelList(std::string caption, std::vector<std::string> texts)
    : CLxCmnPPCmdWizard("Select Option", std::move(caption)) {
    Add({
        .kind = Field::List,
        .number = -1,
        .options = OptionsOf(std::move(texts)),
        .missing = "Must select an option.",
    });
}

CLxCmnPPCmdSStep::CLxCmnPPCmdSStep() : CLxCmnPPCmdWizard("Select Single Step Option") {
    Add({
        .kind = Field::Buttons,
        .options = {{"Next Frame", "N"}, {"Previous Frame", "P"}},
        .missing = "Must select a single step option.",
    });
}

CLxCmnPPCmdWizard::Texts CLxCmnPPCmdSelFrame::GetTokens() const {
    // One word in either case: "12" from the number field, or "N" or "P" from the buttons.
    return {m_which.number == 0 ? m_frame.Said() : m_which.Said()};
}

size_t CLxCmnPPCmdSelFrame::SetTokens(std::span<const std::string> texts) {
    if (texts.empty()) return 0;
    m_which.Hear(texts[0]);
    if (m_which.number == 0) m_frame.Hear(texts[0]);
    // Tells the draft how many words were taken; the next page starts after them.
    return 1;
}

bool CLxCmnPPCmdSelFrame::Changed() {
    m_frame.isEnabled = m_which.number == 0;
    return false;
}

bool CLxCmnPPCmdMode::Changed() {
    m_count.isEnabled = m_mode.Said() == "F" || m_mode.Said() == "N";
    return false;
}

CLxCmnPPCmdWizard::Texts CLxCmnPPCmdDimCtrl::GetTokens() const {
    // The command has two words in every mode, such as "M 50", "P -20" or "R 0"; the 0 fills the
    // place where there is nothing to set.
    const std::string value = m_mode.number == Manual      ? m_level.Said()
                              : m_mode.number == Photocell ? m_offset.Said()
                                                           : "0";
    return {m_mode.Said(), value};
}

size_t CLxCmnPPCmdDimCtrl::SetTokens(std::span<const std::string> texts) {
    if (texts.empty()) return 0;
    m_mode.number = m_mode.Find(texts[0]);  // none for modes that only signs have
    if (texts.size() > 1 && m_mode.number == Manual) m_level.Hear(texts[1]);
    if (texts.size() > 1 && m_mode.number == Photocell) m_offset.Hear(texts[1]);
    // Takes all that is left, also words that no field here shows.
    return texts.size();
}

bool CLxCmnPPCmdDimCtrl::Changed() {
    m_level.isEnabled = m_mode.number == Manual;
    m_offset.isEnabled = m_mode.number == Photocell;
    return false;
}
