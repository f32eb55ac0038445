/*
 * Builds the pages for the video link and the windows of a sign. Places count from 1, so stepping
 * by 8 stops at 1, 9 and 17 rather than at multiples of 8. The key level page fits its fields to
 * the sign's colours in Enter and fills its texts up to four. The window page ties row and column
 * to a check box: they are written, enabled and checked only while it is on.
 */
#include "libs/cmdpages/video_pages.h"

#include "libs/cmdpages/command_draft.h"
#include "libs/commondlg/signs/window_places.h"
#include "platform/base/text.h"

namespace {

const std::vector<Field::Acceleration> kByEight = {{0, 1}, {2, 8}, {4, 16}};

// From 1 on in whole steps.
int64_t StepPlace(int64_t value, int64_t change) {
    // Up by 8, 5 gives (5 + 7) / 8 * 8 + 1 = 9. Down by 8, 17 gives 15 / -8 = -1, and -1 * -8 + 1
    // = 9. Taking off 2 rather than 1 makes a value that is already on a stop move on to the next
    // one.
    return (change > 0 ? value + change - 1 : value - 2) / change * change + 1;
}

Field PlaceField(const char* label, int highest, int value) {
    return {
        .kind = Field::Number,
        .label = label,
        .number = value,
        .typed = {0, INT_MAX},
        .steps = {0, highest},
        .acceleration = kByEight,
        .step = StepPlace,
    };
}

bool HasThreeColors(tag_LX_SIGN_COLOR color) {
    return color == LX_RGB64 || color == LX_RGB4K || color == LX_RGB16M || color == LX_RGB32KB || color == LX_RGB16MB;
}

}  // namespace

CLxCmnPPCmdRxColor::CLxCmnPPCmdRxColor(const std::string& option, int highest) : CLxCmnPPCmdWizard("Set Color Option") {
    Add({.kind = Field::Level, .label = "Select " + option + " Level:", .steps = {0, highest}});
}

CLxCmnPPCmdKeyLevels::CLxCmnPPCmdKeyLevels()
    : CLxCmnPPCmdWizard("Select Ravex Key Levels", "Select Ravex Key Levels:") {
    for (const char* color : {"&Red", "&Green", "&Blue"}) {
        Add({
            .kind = Field::Number,
            .label = color,
            .typed = {0, 255},
            .steps = {0, 255},
            .acceleration = kByEight,
            .mayMiss = true,
        });
    }
}

CLxCmnPPCmdWizard::Texts CLxCmnPPCmdKeyLevels::GetTokens() const {
    Texts levels = CLxCmnPPCmdWizard::GetTokens();
    // Hidden fields give no text, so a page with one value of 10 says "10", "0", "0", "0".
    levels.resize(4, "0");
    return levels;
}

size_t CLxCmnPPCmdKeyLevels::SetTokens(std::span<const std::string> texts) {
    CLxCmnPPCmdWizard::SetTokens(texts);
    // Claims all texts, because the fourth belongs to no field and would otherwise be left over
    // for a later page.
    return texts.size();
}

void CLxCmnPPCmdKeyLevels::Enter(const CommandDraft& draft) {
    // A sign whose setup is not known is treated as one with three colours. The test for a setup
    // has to come first, since the other side dereferences it.
    const bool hasThree = !draft.Setup() || HasThreeColors(draft.Setup()->color);
    Fields()[0].label = hasThree ? "&Red" : "&Value";
    // Hidden fields keep their numbers, but the base class neither writes nor checks them.
    Fields()[1].isShown = Fields()[2].isShown = hasThree;
}

CLxCmnPPCmdVArea::CLxCmnPPCmdVArea(std::string caption)
    : CLxCmnPPCmdWizard("Select Ravex Viewable Area", std::move(caption)) {
    // The order of these calls is the order of the texts in the command.
    Add(PlaceField("&Top", 576, 1));
    Add(PlaceField("&Left", 768, 1));
    Add(PlaceField("&Height", 576, 576));
    Add(PlaceField("&Width", 768, 768));
}

CLxCmnPPCmdWindow::CLxCmnPPCmdWindow()
    : CLxCmnPPCmdWizard("Select Ravex Orvid Window Location", "Ravex Orvid Window Settings:") {
    Add(PlaceField("&Top", 2048, 1));
    Add(PlaceField("&Left", 16384, 1));
    Add(PlaceField("&Bottom", 2048, 2048));
    Add(PlaceField("&Right", 16384, 16384));
}

CLxCmnPPCmdWizard::Texts CLxCmnPPCmdWinCtrl::GetTokens() const {
    Texts texts = {m_window.Said(), m_state.Said()};
    if (m_isPlaced.isOn) texts.insert(texts.end(), {m_row.Said(), m_column.Said()});
    return texts;
}

size_t CLxCmnPPCmdWinCtrl::SetTokens(std::span<const std::string> texts) {
    if (texts.size() >= 2) {
        m_window.Hear(texts[0]);
        // A text other than "TRUE", in whatever case, counts as Close.
        m_state.number = platform::EqualNoCase(texts[1], m_state.options[0].said) ? 0 : 1;
    }
    if (texts.size() >= 4) {
        m_row.Hear(texts[2]);
        m_column.Hear(texts[3]);
        // A 0 for either one means no move: row 0 with column 9 leaves the box off.
        m_isPlaced.isOn = m_row.number && m_column.number;
    }
    return texts.size();
}

bool CLxCmnPPCmdWinCtrl::Changed() {
    m_row.isEnabled = m_column.isEnabled = m_isPlaced.isOn;
    return false;
}

CLxCmnPPCmdWizard::Fault CLxCmnPPCmdWinCtrl::Check() const {
    if (m_isPlaced.isOn && m_row.number == 0) return {kRowWithoutMove, &m_row};
    // ToBoundary leaves 1, 9 and 17 alone and moves others to the nearest stop: 5 becomes ((5 + 3)
    // & ~7) + 1 = 9, which differs, so 5 is refused.
    if (m_isPlaced.isOn && ToBoundary(m_column.number) != m_column.number)
        return {"Window column must be on boundary of 8. (1 based)", &m_column};
    return {};
}
