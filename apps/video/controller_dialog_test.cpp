/*
 * Drives the real controller window against a simulated video unit and checks both ends: what the
 * controls show and what the unit was told. A test first fills m_unit, then starts the service and
 * the window, and lets the window's messages run until the first reading has arrived. Edits go
 * through the controls and reach the unit only after Apply. Changes by others are made through
 * CLxCmnSS, past the window, so that its repeated reading has to find them. The last test needs no
 * window and checks the arithmetic of the default picture area.
 */
#include "apps/video/controller_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSlider>

#include "apps/video/preset_box.h"
#include "apps/video/video_testing.h"
#include "libs/datafile/registry.h"
#include "platform/window/prompts.h"

namespace video {

namespace {

using namespace platform;
using Dlg = CRxControllerDlg;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// Controls are reached by number as in the running program, so these tests hold the numbering of
// the dialog fixed as well as its behaviour.
class Controller : public VideoUnitTest {
protected:
    // With the settings that a new unit tells.
    void Open(const signservice::TestSign& sign = {.rows = 64, .columns = 128, .color = LX_RGB16M}) {
        // The unit has to hold its settings before the service and the window start, because the
        // first reading is what the tests take as the state before an edit.
        for (auto [item, value] : {std::pair("VF", "A"), {"VA", "10 20 300 400"},
                                   {"SW", "0 0 64 128"}, {"SI", "1"},
                                   {"SS", "V"},          {"VB", "1"},
                                   {"VC", "2"},          {"VH", "3"},
                                   {"VS", "4"},          {"SK", "5 6 7 0"},
                                   {"VG", "0"},          {"XG", "15"},
                                   {"XB", "9"},          {"VY", "2"},
                                   {"VD", "1"},          {"BO", "0"},
                                   {"LW", "100"},        {"XD", "7"},
                                   {"VT", "T"},          {"FV", "1"},
                                   {"FH", "2"}})
            m_unit.Set(item, value);
        StartService(sign);
        m_window.emplace();
        m_window->show();
        RunWindows(10'000);
    }
    ~Controller() override { m_window.reset(); }

    // ControlOf gives every setting four consecutive numbers, so `place` must stay within 0 to 3;
    // place 4 would already be the first control of the next setting.
    QWidget* At(Setting setting, int place = 0) { return Control<QWidget>(*m_window, Dlg::ControlOf(setting, place)); }
    // For a list this is the row, not the number that the unit knows: XG 15 shows as row 5, and
    // row 0 is sent as 10. Sliders and spin boxes are both read through their Qt property "value".
    int Value(Setting setting, int place = 0) {
        QWidget* control = At(setting, place);
        if (auto* choice = qobject_cast<QComboBox*>(control)) return choice->currentIndex();
        if (auto* check = qobject_cast<QCheckBox*>(control)) return check->isChecked();
        return control->property("value").toInt();
    }
    void Set(Setting setting, int value, int place = 0) {
        QWidget* control = At(setting, place);
        // A failed assertion leaves only this helper, and the test goes on with the setting
        // unchanged.
        ASSERT_TRUE(control->isEnabled()) << setting;
        if (auto* choice = qobject_cast<QComboBox*>(control)) return choice->setCurrentIndex(value);
        if (auto* check = qobject_cast<QCheckBox*>(control)) return check->setChecked(value);
        control->setProperty("value", value);
    }
    bool CanApply() { return Control<QPushButton>(*m_window, Dlg::kApply)->isEnabled(); }
    // The click only starts the sending. The windows must run on before the unit's settings or the
    // Apply button can be checked.
    void Apply() {
        Click(*m_window, Dlg::kApply);
        RunWindows(20'000);
    }

    // Optional, so that a test can start the service first, and can replace the window while the
    // unit keeps its state.
    std::optional<Dlg> m_window;
};

TEST_F(Controller, EverySettingReachesTheUnitAndComesBack) {
    Open();
    Click(*m_window, Dlg::kDetails);
    SavePicture(*m_window, "controller");
    EXPECT_FALSE(CanApply());
    // `before` and `after` are values of the control, `told` is the text that the unit holds
    // afterwards. They differ for lists, and where one control is part of a longer setting:
    // kViewableArea at kTop changes one number, but all four are sent.
    const struct {
        Setting setting;
        int place, before, after;
        const char* item;
        const char* told;
    } kRows[] = {
        {kFormat, 0, 0, 2, "VF", "P"},
        {kViewableArea, kTop, 10, 11, "VA", "11 20 300 400"},
        {kInput, 0, 0, 3, "SI", "11"},
        {kSource, 0, 0, 2, "SS", "W"},
        {kWindow, kRight, 128, 64, "SW", "0 0 64 64"},
        {kBrightness, 0, 1, 200, "VB", "200"},
        {kContrast, 0, 2, 100, "VC", "100"},
        {kHue, 0, 3, 201, "VH", "201"},
        {kSaturation, 0, 4, 101, "VS", "101"},
        {kKeyLevels, 1, 6, 250, "SK", "5 250 7 0"},
        {kGamma, 0, 0, 1, "VG", "1"},
        {kGamma, 1, 5, 0, "XG", "10"},
        {kGamma, 2, 9, 33, "XB", "33"},
        {kVideoModes, 0, 1, 3, "VY", "6"},
        {kVideoModes, 1, 0, 2, "VD", "3"},
        {kBlueOnly, 0, 0, 1, "BO", "1"},
        {kLineWidth, 0, 100, 2000, "LW", "2000"},
        {kFrameDelay, 0, 7, 9999, "XD", "9999"},
        {kTimeConstMode, 0, 0, 1, "VT", "V"},
        {kVerticalFilter, 0, 1, 3, "FV", "3"},
        {kHorizontalFilter, 0, 2, 4, "FH", "4"},
    };
    for (const auto& row : kRows) {
        // Later rows are read after earlier ones were changed, so an edit that disturbs another
        // control shows here too.
        EXPECT_EQ(Value(row.setting, row.place), row.before) << row.item;
        Set(row.setting, row.after, row.place);
    }
    Click(*m_window, Dlg::kApply);
    {
        const EndOfCalls ofProgram;  // it may be closed right after
        RunWindows(20'000);
    }
    for (const auto& row : kRows) EXPECT_EQ(m_unit.Setting(row.item), row.told) << row.item;

    // emplace destroys the former window before it makes the new one, so unsent edits can't
    // survive and the values below have to be read back from the unit.
    m_window.emplace();
    m_window->show();
    RunWindows(10'000);
    for (const auto& row : kRows) EXPECT_EQ(Value(row.setting, row.place), row.after) << row.item;
}

TEST_F(Controller, WhatOthersChangeShowsBesideWhatThePersonHasBegun) {
    Open({.rows = 32, .columns = 64, .color = LX_QUAD64K});
    EXPECT_EQ(FromQt(Control<QLabel>(*m_window, Dlg::kSignType)->text()), "32x64 Quad64K");
    EXPECT_EQ(Control<QSlider>(*m_window, Dlg::ControlOf(kKeyLevels))->maximum(), 15);
    EXPECT_TRUE(At(kKeyLevels, 0)->isVisible());
    EXPECT_FALSE(At(kKeyLevels, 1)->isVisible()) << "all bulbs have the same levels";

    Set(kHue, 77);
    // Hue is changed on both sides, brightness only by the others. The unsent 77 must stay in its
    // control while 99 appears beside it.
    CLxCmnSS others;
    ASSERT_TRUE(others.RxSetBrightness("", "Main", 99) && others.RxSetHue("", "Main", 98)) << others.GetLastError();
    RunWindows(2000);
    EXPECT_EQ(Value(kBrightness), 99);
    EXPECT_EQ(Value(kHue), 77);
    Apply();
    EXPECT_EQ(m_unit.Setting("VH"), "77");
    // Apply sends only what the person changed. Had it sent the whole picture as first read,
    // brightness would have gone back to 1.
    EXPECT_EQ(m_unit.Setting("VB"), "99");
}

TEST_F(Controller, WhatIsChangedWhileTheUnitIsToldWaits) {
    Open();
    Set(kBrightness, 50);
    Click(*m_window, Dlg::kApply);
    Set(kHue, 60);
    // Hue was changed while brightness was still being sent. It stays out of the running batch,
    // and Apply is barred until that has been answered.
    EXPECT_FALSE(CanApply());
    RunWindows(20'000);
    // Hue still has the 3 from Open here, although its control shows 60 already.
    EXPECT_EQ(m_unit.Setting("VB") + " " + m_unit.Setting("VH"), "50 3");
    EXPECT_EQ(Value(kHue), 60);
    Apply();
    EXPECT_EQ(m_unit.Setting("VH"), "60");
    EXPECT_FALSE(CanApply());
}

TEST_F(Controller, TellsThatASignHasNoUnit) {
    StartService({}, "");
    m_window.emplace();
    m_window->show();
    RunWindows(10'000);
    EXPECT_EQ(FromQt(Control<QLabel>(*m_window, Dlg::kState)->text()), "No video unit is connected to this sign.");
}

TEST_F(Controller, WhatNoListOffersStaysAsItIs) {
    Open();
    Answers answers;
    CLxCmnSS others;
    ASSERT_TRUE(others.RxSendGammaValue("", "Main", 8) && others.RxSendFrameMode("", "Main", 3))
        << others.GetLastError();
    RunWindows(2000);
    // The gamma list begins at 10, so the 8 set above has no row. Changing another number of the
    // same setting must send neither a row number nor a default in its place.
    Set(kGamma, 1);
    Set(kVideoModes, 2, 1);
    Apply();
    EXPECT_EQ(m_unit.Setting("VG"), "1");
    EXPECT_EQ(m_unit.Setting("XG"), "8");
    EXPECT_EQ(m_unit.Setting("VD"), "3");
    EXPECT_EQ(m_unit.Setting("VY"), "3");
}

TEST_F(Controller, NewerUnitsHaveAnAreaForAWindow) {
    m_unit.Set("WA", "8 16 64 128");
    Open();
    EXPECT_EQ(FromQt(Control<QLabel>(*m_window, Dlg::kWindowRight)->text()), "Width");
    // The third number of the area changes, 64 to 32, and the other three are kept.
    Set(kWindow, 32, kHeight);
    Apply();
    EXPECT_EQ(m_unit.Setting("WA"), "8 16 32 128");
    // Has to be registered before the click, which comes back only when the dialog has been
    // closed.
    InNextDialog([](QDialog& dialog) {
        Type(dialog, 1001, "Low");
        Click(dialog, 1);
    });
    Click(*m_window, kPositions.number + 1);
    RxWindow window;
    EXPECT_TRUE(CLxRegistry::GetRxWindow("Low", window) && window.isArea) << "commands must know";
}

TEST_F(Controller, WhatTheUnitRefusesCanBeSentAgain) {
    Open();
    Answers answers;
    // Two ways to fail: brightness is answered with an error, contrast with nothing. Hue succeeds,
    // and one message names both failures.
    m_unit.AnswerWith("VB", "VB 9\r\nOUT OF RANGE\r\n");
    m_unit.AnswerWith("VC", "");
    for (Setting setting : {kBrightness, kContrast, kHue}) Set(setting, 9);
    Apply();
    EXPECT_THAT(answers.Texts(), ElementsAre("Could not set Brightness on Ravex\nCould not set Contrast on Ravex\n"));
    EXPECT_TRUE(CanApply());
    // Empties the record of commands, so that the check below sees the second Apply alone: hue was
    // accepted and must not be sent again.
    m_unit.TakeCommands();
    m_unit.AnswerAsUsual();
    Apply();
    EXPECT_THAT(m_unit.TakeCommands(), ElementsAre("VB 9", "VC 9"));
    EXPECT_FALSE(CanApply());
}

// Signs find them, though they are another user.
TEST_F(Controller, PositionsAndColorsHaveNames) {
    Open();
    Answers answers;
    // Three attempts in one dialog: no name, a name with quotes, then a good one. The first two
    // each bring a message and leave the dialog open, which makes four messages for the two kinds.
    const auto save = [&](const PresetKind& kind) {
        InNextDialog([](QDialog& dialog) {
            Click(dialog, 1);
            Type(dialog, 1001, "Night \"games\"");
            Click(dialog, 1);
            Type(dialog, 1001, "Night games");
            Click(dialog, 1);
        });
        Click(*m_window, kind.number + 1);
    };
    save(kPositions);
    save(kColors);
    EXPECT_THAT(answers.Texts(),
                ElementsAre("A position setting name must be entered or selected in order to save the settings!",
                            "A name cannot contain a \\ or a \".",
                            "A color setting name must be entered or selected in order to save the settings!",
                            "A name cannot contain a \\ or a \"."));
    const std::string key = std::string(kProductKey) + "\\LXRXR\\";
    EXPECT_EQ(ReadNumber(Hive::Machine, key + "Window Settings\\Night games", "Source Window Right"), 128u);
    EXPECT_EQ(ReadNumber(Hive::Machine, key + "Window Settings\\Night games", "View Area Width"), 400u);
    EXPECT_EQ(ReadNumber(Hive::Machine, key + "Color Settings\\Night games", "Saturation"), 4u);

    // Moves the unit away from the stored values, so that choosing the names has something to
    // restore.
    Set(kViewableArea, 1, kTop);
    Set(kSaturation, 100);
    Apply();
    for (const PresetKind* kind : {&kPositions, &kColors}) {
        auto* list = Control<QComboBox>(*m_window, kind->number);
        ASSERT_EQ(list->count(), 1);
        // Qt emits activated only for a choice by the person, not for setCurrentIndex, so the test
        // emits it itself.
        Q_EMIT list->activated(0);
    }
    Apply();
    EXPECT_EQ(m_unit.Setting("VA"), "10 20 300 400");
    EXPECT_EQ(m_unit.Setting("VS"), "4");

    Click(*m_window, kPositions.number + 2);
    EXPECT_EQ(answers.Texts().back(), "OK to delete the positon setting \"Night games\"?");
    EXPECT_THAT(CLxRegistry::GetRxPositionNames(), ElementsAre());
    // The name is gone after the first deletion, so a second click finds nothing selected and is
    // refused.
    Click(*m_window, kPositions.number + 2);
    EXPECT_EQ(answers.Texts().back(), "No position setting selected to delete!");
}

TEST_F(Controller, AConfigurationIsKeptInAFileAndSentAgain) {
    Open();
    const FileHook former = SetFileHook([](const FileQuestion&) { return "C:\\a.rxc"; });
    Click(*m_window, Dlg::kSaveConfig);
    RunWindows(10'000);
    std::string text;
    ASSERT_EQ(ReadWhole("C:\\a.rxc", text), 0u);
    // The file holds commands that can be sent again as they are, so the unit's "OK" must not be
    // in it.
    EXPECT_THAT(text, AllOf(HasSubstr("VB 1\r\n"), HasSubstr("SW 0 0 64 128\r\n"), Not(HasSubstr("OK"))));

    m_unit.Set("VB", "200");
    m_unit.Set("SW", "1 1 1 1");
    // Both handlers are set before the click, because sending opens a progress window and then a
    // dialog with the transcript before the click returns.
    InNextProgress([](QDialog& progress) {
        while (progress.isVisible()) RunWindows(100);
    });
    InNextDialog([](QDialog& dialog) {
        EXPECT_THAT(FromQt(Control<QPlainTextEdit>(dialog, 1001)->toPlainText()), HasSubstr("VB 1\n"));
    });
    Click(*m_window, Dlg::kSendConfig);
    SetFileHook(former);
    EXPECT_EQ(m_unit.Setting("VB"), "1");
    EXPECT_EQ(m_unit.Setting("SW"), "0 0 64 128");
}

// Height and width of the area follow rows and columns: a sign of 128 by 256 gets 148 by 297, and
// an upright one of 200 by 100 gets 535 by 267.
TEST(UnitSettings, DefaultsShowNearlyThePictureInTheProportionsOfTheSign) {
    const struct {
        int format, lineWidth, rows, columns;
        UnitSettings::Numbers area;
    } kRows[] = {
        {0, -1, 128, 256, {61, 11, 148, 297}},
        {2, -1, 96, 128, {30, 14, 267, 356}},
        {1, 100, 128, 256, {124, 110, 297, 595}},
        {3, 100, 200, 100, {58, 338, 535, 267}},
    };
    for (const auto& row : kRows) {
        UnitSettings unit;
        unit[kFormat][0] = row.format;
        unit[kLineWidth][0] = row.lineWidth;
        SetDefaults(unit, row.rows, row.columns);
        EXPECT_EQ(unit[kViewableArea], row.area) << row.format;
    }
}

}  // namespace

}  // namespace video
