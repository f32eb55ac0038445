// Pages that ask for one value, or for two of a kind.
#pragma once

#include "libs/cmdpages/wizard_page.h"

// Says 1 or 0, or else TRUE or FALSE.
class CLxCmnPPCmdBool : public CLxCmnPPCmdWizard {
public:
    explicit CLxCmnPPCmdBool(std::string caption, bool numeric = false);

    Texts GetTokens() const override;
    size_t SetTokens(std::span<const std::string> texts) override;

private:
    const bool m_bNumeric;
    Field& m_value = Add({.kind = Field::Check, .label = "Enable/Disable"});
};

// The range holds for the arrows; any number may be typed.
class CLxCmnPPCmdInteger : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdInteger(std::string caption, Field::Range range, std::vector<Field::Acceleration> acceleration = {});
};

class CLxCmnPPCmdIntegerTwo : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdIntegerTwo(std::string caption1, std::string caption2, Field::Range range);
};

class CLxCmnPPCmdWait : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdWait();

    Fault Check() const override;

private:
    Field& m_time = Add({.kind = Field::Number, .typed = {0, INT_MAX}, .steps = {0, INT_MAX}});
};

// What a text names. The names that this user has given are offered, others may be typed.
enum SCRIPT_COMMAND { NamedColor = 0, NamedPosition = 1, FreeText = 2 };

class CLxCmnPPCmdString : public CLxCmnPPCmdWizard {
public:
    explicit CLxCmnPPCmdString(std::string caption, SCRIPT_COMMAND command = FreeText);
};
