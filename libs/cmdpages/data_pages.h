// Pages for real-time data: for the inputs of a service, and for what the capture service does with the bytes that it
// caught.
#pragma once

#include "libs/cmdpages/wizard_page.h"

// Sets the data of an input, or sends data out of its port, which has no offset.
class CLxCmnPPCmdRTD : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdRTD(std::string caption, bool withOffset);
};

// How numbers run up or down to their new value instead of jumping there. A command says these options only if they do.
// They have a dialog of their own.
class CLxCmnPPDlgCmdAdv : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPDlgCmdAdv() : CLxCmnPPCmdWizard("Advanced Command Options") {}

    Texts GetTokens() const override;
    size_t SetTokens(std::span<const std::string> texts) override;
    bool Changed() override;

private:
    static Field List(const char* label, std::vector<std::string> texts, const char* preset);
    static int64_t Step(int64_t value, int64_t change) {
        return (change > 0 ? value + change : value - 1) / change * change;
    }

    Field& m_isOn = Add({.kind = Field::Check, .label = "&Odometer Effect"});
    Field& m_changeTime =
        Add(List("Odometer &Change Time (Seconds):", {"1", "2", "3", "4", "5", "6", "7", "8", "9", "10"}, "3"));
    Field& m_interval = Add({
        .kind = Field::Buttons,
        .options = {{"&Automatic Interval Average:", "0"}, {"&Manual Interval Entry (Seconds):", "1"}},
    });
    Field& m_seconds = Add({
        .kind = Field::Number,
        .number = 60,
        .steps = {0, 32767},
        .acceleration = {{0, 60}},
        .step = Step,
        .place = Field::BesideLast,
    });
    Field& m_packets =
        Add(List("&Number of Previous Packets To Average:", {"1", "2", "3", "4", "5", "6", "7", "8", "9", "10"}, "2"));
    Field& m_updates = Add(List("Maximum &Updates Per Second:", {"1", "2", "3", "4", "5", "10", "20"}, "10"));
    Field& m_stop = Add(
        List("Stop Protection Adjustment &Percentage:", {"3", "5", "10", "15", "20", "25", "30", "50", "75"}, "15"));
};

// Their texts follow those of the page.
class PageWithOptions : public CLxCmnPPCmdWizard {
public:
    using CLxCmnPPCmdWizard::CLxCmnPPCmdWizard;

    Texts GetTokens() const override;
    size_t SetTokens(std::span<const std::string> texts) override;

    CLxCmnPPDlgCmdAdv& Options() { return m_options; }

private:
    CLxCmnPPDlgCmdAdv m_options;
};

class CLxCmnPPCmdSendRtd : public PageWithOptions {
public:
    CLxCmnPPCmdSendRtd();
};

class CLxCmnPPCmdSRtd : public PageWithOptions {
public:
    CLxCmnPPCmdSRtd();

    Fault Check() const override;

private:
    Field* m_frame;
};

// A message that has a sign do something. What else the page asks for depends on the message.
class CLxCmnPPCmdERtd : public PageWithOptions {
public:
    CLxCmnPPCmdERtd();

    Texts GetTokens() const override;
    size_t SetTokens(std::span<const std::string> texts) override;
    bool Changed() override;

private:
    Field& m_command;
    int m_shown = -1;  // the command whose fields there are
};
