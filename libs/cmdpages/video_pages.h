// Pages for the video link of a sign and for its windows.
#pragma once

#include "libs/cmdpages/wizard_page.h"

class CLxCmnPPCmdRxColor : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdRxColor(const std::string& option, int highest);  // "Contrast", 127
};

// Red, green and blue, or one value for signs of fewer colours. A command has a fourth one, which is always 0.
class CLxCmnPPCmdKeyLevels : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdKeyLevels();

    Texts GetTokens() const override;
    size_t SetTokens(std::span<const std::string> texts) override;
    void Enter(const CommandDraft& draft) override;
    bool AsksForSetup() const override { return true; }
};

class CLxCmnPPCmdVArea : public CLxCmnPPCmdWizard {
public:
    explicit CLxCmnPPCmdVArea(std::string caption = {});
};

class CLxCmnPPCmdWindow : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdWindow();
};

// Opens or closes a window of the sign, and moves it if asked to.
class CLxCmnPPCmdWinCtrl : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdWinCtrl() : CLxCmnPPCmdWizard("Window Control Parameters") {}

    Texts GetTokens() const override;
    size_t SetTokens(std::span<const std::string> texts) override;
    bool Changed() override;
    Fault Check() const override;

private:
    static int64_t Step(int64_t value, int64_t change) { return (value + change - 1) / change * change + 1; }
    static int64_t ToBoundary(int64_t column) { return (column - 1) % 8 ? ((column + 3) & ~7) + 1 : column; }

    Field& m_window = Add({.kind = Field::Choice, .label = "Window#", .options = CountedOptions("Window %d", 1, 16)});
    Field& m_state = Add({.kind = Field::Buttons, .options = {{"Open", "TRUE"}, {"Close", "FALSE"}}});
    Field& m_isPlaced = Add({.kind = Field::Check, .label = "Set Window Location", .group = "Window Location"});
    Field& m_row = Add({
        .kind = Field::Number,
        .label = "Row",
        .number = 1,
        .steps = {-2047, 2048},
        .acceleration = {{0, 1}, {2, 8}, {4, 16}},
        .step = Step,
        .group = "Window Location",
    });
    Field& m_column = Add({
        .kind = Field::Number,
        .label = "Col",
        .number = 1,
        .steps = {-16376, 16384},
        .acceleration = {{0, 8}, {2, 16}, {4, 32}},
        .step = Step,
        .tidy = ToBoundary,
        .group = "Window Location",
    });
};
