// What a person says about a command before it is sent.
#pragma once

#include "apps/rtdtest/test_values.h"
#include "libs/commondlg/cmn_dialog.h"

namespace rtdtest {

class CDlgSendRtd : public CLxCmnDialog {
public:
    CDlgSendRtd(TestSettings& settings, bool hasSeparators, QWidget* parent);
};

class CDlgSelectFrame : public CLxCmnDialog {
public:
    CDlgSelectFrame(CommandValues& values, bool hasSign, bool hasFrame, QWidget* parent);
};

class CDlgSignDimming : public CLxCmnDialog {
public:
    CDlgSignDimming(CommandValues& values, bool hasSign, QWidget* parent);
};

// Names of libraries and files have up to `longest` characters.
class CDlgStartSequence : public CLxCmnDialog {
public:
    CDlgStartSequence(CommandValues& values, size_t longest, QWidget* parent);
};

class CDlgCaptureRtd : public CLxCmnDialog {
public:
    CDlgCaptureRtd(CommandValues& values, size_t longest, QWidget* parent);
};

class CDlgBlankRtd : public CLxCmnDialog {
public:
    CDlgBlankRtd(CommandValues& values, QWidget* parent);
};

}  // namespace rtdtest
