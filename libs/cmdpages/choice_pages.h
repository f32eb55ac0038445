// Pages on which one of several things is chosen.
#pragma once

#include "libs/cmdpages/wizard_page.h"

// Declares pages on which a person picks one thing, in some cases with a number that goes with it.
// The simple ones are set up by their constructors and use the base class for the rest. The others
// keep references to the fields they add, so that GetTokens, SetTokens and Changed can work on
// them by name. Fields are added in the order of the member declarations, which is thus also their
// order on the page.
class CLxCmnPPCmdCombo : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdCombo(std::string caption, std::vector<Field::Option> options, bool takesBeginnings = false);
};

class CLxCmnPPCmdSelList : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdSelList(std::string caption, std::vector<std::string> texts);
};

class CLxCmnPPCmdSStep : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdSStep();
};

class CLxCmnPPCmdSelFrame : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdSelFrame() : CLxCmnPPCmdWizard("Select Frame") {}

    Texts GetTokens() const override;
    size_t SetTokens(std::span<const std::string> texts) override;
    bool Changed() override;

private:
    // The first option has no word of its own, since m_frame supplies the number in its place.
    Field& m_which = Add({
        .kind = Field::Buttons,
        .options = {{"Select Frame Number", ""}, {"Next Frame", "N"}, {"Previous Frame", "P"}},
        .missing = "Must select a select frame option.",
    });
    // The reference in m_which is still used after this second Add, so adding a field must not
    // move those before it.
    Field& m_frame = Add({.kind = Field::Number, .typed = {0, INT_MAX}, .steps = {0, INT_MAX}, .place = Field::Beside});
};

class CLxCmnPPCmdMode : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdMode() : CLxCmnPPCmdWizard("Select Display Mode") {}

    bool Changed() override;

private:
    Field& m_mode = Add({
        .kind = Field::Choice,
        .label = "Mode:",
        .options = {{"Continuous", "C"}, {"Single Step", "S"}, {"Selected Frame", "F"}, {"Number of Times", "N"}},
        .missing = "Must select display mode.",
    });
    // Enabled for "F" and "N" only. With "C" the command still gets a count, as in "C 0".
    Field& m_count =
        Add({.kind = Field::Number, .label = "Count:", .typed = {0, 100000}, .steps = {0, 100000}, .mayMiss = true});
};

class CLxCmnPPCmdDimCtrl : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdDimCtrl() : CLxCmnPPCmdWizard("Dimming Control") {}

    Texts GetTokens() const override;
    size_t SetTokens(std::span<const std::string> texts) override;
    bool Changed() override;

private:
    // Positions of the first two options of m_mode. They are compared with its number, so a change
    // in the order of the options must be made here too.
    enum { Manual, Photocell };

    Field& m_mode = Add({
        .kind = Field::Buttons,
        .options = {{"&Manual", "M"}, {"&Photocell", "P"}, {"&Remote Photocell", "R"}, {"&Scheduled", "S"}},
    });
    Field& m_level = Add({
        .kind = Field::Level,
        .label = "Manual Dimming &Level",
        .number = 191,
        .steps = {0, 255},
        .lowEnd = "Dimmer /\nLights On",
        .highEnd = "Brighter /\nLights Off",
    });
    // Counts from the middle, so it can be negative: -20 is written as "P -20".
    Field& m_offset = Add({
        .kind = Field::Level,
        .label = "Photocell &Offset",
        .steps = {-64, 64},
        .lowEnd = "Sign Dimmer",
        .highEnd = "Sign Brighter",
    });
};
