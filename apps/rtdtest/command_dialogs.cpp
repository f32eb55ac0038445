#include "apps/rtdtest/command_dialogs.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>

#include "libs/commondlg/choice_box.h"
#include "platform/base/text.h"
#include "platform/window/spin_box.h"

namespace rtdtest {

using namespace platform;

namespace {

constexpr int kMostSigns = 24;

QComboBox* Drives(int number) {
    auto* box = Make<QComboBox>(number);
    for (char drive = 'A'; drive <= 'Z'; ++drive) box->addItem(QString(QLatin1Char(drive)));
    return box;
}
QComboBox* Targets(int number) {
    return MakeChoice(number, {"Display Buffer", "Capture Buffer", "Both Buffers"});
}
QComboBox* UpdateModes(int number) {
    return MakeChoice(number, {"Don't update", "Update"});
}

SpinBox* Steps(int number, int most) {
    auto* box = Make<SpinBox>(number);
    box->SetStepRange(0, most);
    box->SetAcceleration({{0, 1}, {2, 10}, {10, 100}});
    return box;
}

}  // namespace

CDlgSendRtd::CDlgSendRtd(TestSettings& settings, bool hasSeparators, QWidget* parent)
    : CLxCmnDialog(130, "Send RTD", parent) {
    enum { kTarget = 1001, kSignals, kOffset, kText = 1005, kLeft = 1021, kRight };
    auto* text = Make<QLineEdit>(kText);
    text->setMinimumWidth(text->fontMetrics().averageCharWidth() * 50);
    SetContents(Form({{"RTD &Data:", text},
                      {"&Buffer Destination:", Targets(kTarget)},
                      {"&Update Mode:", UpdateModes(kSignals)},
                      {"Buffer &Offset:", Steps(kOffset, 32767)},
                      {"Left:", Make<QLineEdit>(kLeft)},
                      {"Right:", Make<QLineEdit>(kRight)}}));
    Bind(kText, settings.text);
    Bind(kTarget, settings.target);
    Bind(kSignals, settings.signals);
    Bind(kOffset, settings.offset, 0, 65536);
    if (hasSeparators) {
        Bind(kLeft, settings.leftSeparator, 1);
        Bind(kRight, settings.rightSeparator, 1);
    }
    for (int control : {int{kLeft}, int{kRight}}) Control<QWidget>(control)->setEnabled(hasSeparators);
}

CDlgSelectFrame::CDlgSelectFrame(CommandValues& values, bool hasSign, bool hasFrame, QWidget* parent)
    : CLxCmnDialog(131, "Select Frame", parent) {
    enum { kFrame = 1006, kSign = 1008 };
    SetContents(
        Form({{"Select &Sign Number:", Steps(kSign, kMostSigns)}, {"Select &Frame Number:", Steps(kFrame, 5000)}}));
    Bind(kSign, values.sign, 0, kMostSigns);
    Bind(kFrame, values.frame, 0, 5000);
    Control<QWidget>(kSign)->setEnabled(hasSign);
    Control<QWidget>(kFrame)->setEnabled(hasFrame);
}

CDlgSignDimming::CDlgSignDimming(CommandValues& values, bool hasSign, QWidget* parent)
    : CLxCmnDialog(132, "Sign Dimming", parent) {
    enum { kSign = 1008, kDimming = 1043 };
    SetContents(Form({{"Select &Sign Number:", Steps(kSign, kMostSigns)},
                      {"Select &Dimming:", MakeChoice(kDimming, {"Manual Dim", "Manual Bright", "Photocell Direct",
                                                                 "Photocell Remote", "Schedule Dimming"})}}));
    Bind(kSign, values.dimmedSign, 0, kMostSigns);
    Bind(kDimming, values.dimming);
    Control<QWidget>(kSign)->setEnabled(hasSign);
}

CDlgStartSequence::CDlgStartSequence(CommandValues& values, size_t longest, QWidget* parent)
    : CLxCmnDialog(133, "Start Sequence/Schedule", parent) {
    enum { kSign = 1008, kMode = 1010, kCount, kDrive = 1013, kLibrary, kName };
    SetContents(
        Form({{"Select &Sign Number:", Steps(kSign, kMostSigns)},
              {"&Display Mode", MakeChoice(kMode, {"Continuous", "Single Step", "Selected Frame", "Number of Times"})},
              {"&Count:", Steps(kCount, 10'000)},
              {"D&rive:", Drives(kDrive)},
              {"&Library:", Make<QLineEdit>(kLibrary)},
              {"S&equence/Schedule:", Make<QLineEdit>(kName)}}));
    Bind(kSign, values.startedSign, 0, kMostSigns);
    Bind(kMode, values.playMode);
    Bind(kCount, values.count, 0, 10'000);
    Bind(kDrive, values.file.drive);
    Bind(kLibrary, values.file.library, longest);
    Bind(kName, values.file.name, longest);
}

CDlgCaptureRtd::CDlgCaptureRtd(CommandValues& values, size_t longest, QWidget* parent)
    : CLxCmnDialog(134, "Capture RTD", parent) {
    struct Controls {
        int frame, drive, library, name;
    };
    constexpr Controls kFrom{1025, 1026, 1028, 1029}, kTo{1031, 1033, 1034, 1030};
    constexpr int kSign = 1008, kDelete = 1035;
    const auto place = [](const char* title, const Controls& of) {
        return Group(title, Form({{"Frame:", Steps(of.frame, 5000)},
                                  {"Drive:", Drives(of.drive)},
                                  {"Library:", Make<QLineEdit>(of.library)},
                                  {"Sequence:", Make<QLineEdit>(of.name)}}));
    };
    SetContents(Column({Form({{"Select &Sign Number:", Steps(kSign, kMostSigns)}}),
                        Row({place("Source", kFrom), place("Destination", kTo)}),
                        MakeChoice(kDelete, {"Don't Delete Old File", "Delete Old File"})}));
    Bind(kSign, values.capturedSign, 0, kMostSigns);
    for (const auto& [controls, file] : {std::pair(&kFrom, &values.from), {&kTo, &values.to}}) {
        Bind(controls->frame, file->frame, 0, 5000);
        Bind(controls->drive, file->drive);
        Bind(controls->library, file->library, longest);
        Bind(controls->name, file->name, longest);
    }
    Bind(kDelete, values.isAlone);
}

CDlgBlankRtd::CDlgBlankRtd(CommandValues& values, QWidget* parent) : CLxCmnDialog(135, "Dialog", parent) {
    RememberPlaceAs("Blank RTD");
    enum { kTarget = 1001, kSignals };
    auto* ranges = new QGridLayout;
    ranges->addWidget(new QLabel(ToQt("Buffer Offset")), 0, 1);
    ranges->addWidget(new QLabel(ToQt("Length")), 0, 2);
    const auto offsetOf = [](int row) { return row == 0 ? 1018 : row == 9 ? 1056 : 1024 + 4 * (row - 1); };
    const auto lengthOf = [](int row) { return row == 0 ? 1022 : row == 9 ? 1058 : 1026 + 4 * (row - 1); };
    for (int row = 0; row < 10; ++row) {
        ranges->addWidget(new QLabel(ToQt(Format("%d:", row + 1))), row + 1, 0);
        ranges->addWidget(Steps(offsetOf(row), 32767), row + 1, 1);
        ranges->addWidget(Steps(lengthOf(row), 32767), row + 1, 2);
    }
    SetContents(
        Column({Form({{"&Buffer Destination:", Targets(kTarget)}, {"&Update Mode:", UpdateModes(kSignals)}}), ranges}));
    Bind(kTarget, values.blankTarget);
    Bind(kSignals, values.blankSignals);
    for (int row = 0; row < 10; ++row) {
        Bind(offsetOf(row), values.ranges[static_cast<size_t>(row)].offset, 0, 65536);
        Bind(lengthOf(row), values.ranges[static_cast<size_t>(row)].length, 0, 65536);
    }
}

}  // namespace rtdtest
