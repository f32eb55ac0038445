// The calibration program: somebody stands before a sign, moves an area over it and corrects the light of its lamps.
#pragma once

#include <QLabel>
#include <QPointer>
#include <QSlider>
#include <array>
#include <functional>
#include <optional>
#include <string>

#include "apps/calibration/commands.h"
#include "apps/calibration/output_list.h"
#include "apps/calibration/settings.h"
#include "apps/calibration/test_frame.h"
#include "apps/calibration/tool_windows.h"
#include "libs/facades/sign_service.h"
#include "libs/signpicture/cal_document.h"
#include "libs/signpicture/held_sign.h"
#include "platform/service/other_program.h"
#include "platform/window/main_window.h"
#include "platform/window/posted_calls.h"

namespace calibration {

class CLxCalExDlg : public platform::MainWindow {
public:
    static constexpr char kTitle[] = "LxCalEx - Orvid Calibration Ex";

    enum Number {
        kSelectSign = 32771,
        kBlankSign,
        kSendData,
        kSetActive,
        kConfigure,
        kCustomize,
        kSaveSettings,
        kLoadSettings,
        kCommandWindow,
        kImportData,
        kViewData,
        kViewPicture,
        kActiveFiles,
        kDeleteFiles,
        kMonitor,
        kOutput,
        kClearOutput,
        kEditMode,
        kAlwaysOnTop,
        kFaceA,               // and seven more
        kKeyed = kFaceA + 8,  // the first of the commands with keys
    };
    static constexpr int Keyed(int command) { return kKeyed + command; }

    enum Control {
        kSignText = 1001,
        kSignInfo,
        kFile,
        kArea,
        kAreaMode,
        kAdjusting,
        kNotice,
        kOutputList,
        kRedSlider,
        kGreenSlider,
        kBlueSlider,
        kRedValue,
        kGreenValue,
        kBlueValue,
        kFileButton,
        kFaceButton,
        kColorButton,
        kFullSign
    };

    // In edit mode the sign shows pictures, but its faces and corrections are left alone.
    explicit CLxCalExDlg(bool isEditMode = false);
    ~CLxCalExDlg() override;

protected:
    bool MayClose() override;
    bool HasChanges() const override { return m_document.IsModified(); }
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    enum Color { kRedPart, kGreenPart, kBluePart };

    // What menus do, see window_commands.cpp
    void AddCommands();
    void AddCommandsOfTools();
    void AddCommandsWithKeys();
    void AddMenus();
    void SendData();
    void ToggleEditMode();
    void ToggleOnTop();
    void ChooseSettings();
    void CustomizeWindow();
    void KeepSettings();
    void TakeSettings();
    void ListCorrections();
    void ShowPicture();
    void ChooseActiveFiles();
    void DeleteFiles();
    void StartMonitor();
    void ShowCommandWindow();

    QWidget* MakeContents();
    QLayout* MakeSlider(Color color, std::string_view title);
    void ShowTexts();
    void ShowKeys();
    bool IsOn(int command);
    void ReloadSettings();

    void LogText(LogType type, bool isWell, const std::string& text) { m_output->AddMessage(type, isWell, text); }
    bool HasSign() const { return !m_sign.empty(); }
    bool IsSignOfThisComputer() const { return HasSign() && CLxCmnSS::MachineOf(m_service) == "."; }
    bool HasFile() const;                      // or the person reads that there has to be one
    void WithSign(std::function<void()> run);  // offers to select one, and does it then
    std::string ServiceName() const;

    // The sign
    void SelectSign(std::function<void()> then = {});
    void TakeSign(const std::string& service, const std::string& sign, const SignSetup& setup);
    void SelectFace(int face);
    void DarkenForFace();  // before the area is shown on it
    void Hear(const HeldSign::News& news);
    void FollowSize();
    void ShowFrame();
    void SendNow();
    void SendSoon();
    void SendChanges();
    void KeepOnLamps();
    void CorrectByFile(const std::string& sign, int face);

    // The file
    std::string FileInUse(int face) const;  // by this computer's sign; empty for none
    bool IsInUse(int face) const;           // the file at work
    bool WillBeKept() const;                // its corrections, by the lamps of the face, when they are saved
    FaceOfSign Face() const { return {m_sign, m_general.face, m_general.basePath, m_general.language}; }
    bool MayLeaveFile();  // asks to save what was changed
    bool MakesFile(const std::function<bool()>& make);
    void NewFile();
    void OpenFile();
    void Open(const std::string& path);
    void OpenFileInUse();
    void CloseFile();
    bool SaveFile(bool isLastTime = false);
    void ImportData();
    void SetActiveFile();

    // The area and its corrections
    void Execute(int command);
    void LoadValues();
    void ValuesChanged();
    void Adjust(Color color, int change);
    void Apply(bool isOffset, const CLxCalDocument::Offset& change);
    void SwapArea();
    void CopyArea();
    void AreaChanged();  // other than by a new value
    void SetOnColor(uint32_t color);

    CLxCalGeneralSettings m_general = Loaded<CLxCalGeneralSettings>();
    CLxCalColorAdjSettings m_adjust = Loaded<CLxCalColorAdjSettings>();
    HotKeys m_hotKeys{"LxCalEx", kCommands};
    CLxCalTestFrame m_frame;
    CLxCalDocument m_document;
    std::array<int, 3> m_values{};  // on show, by Color

    std::string m_service;
    std::string m_sign;
    SignSetup m_setup;
    platform::Topic m_chosenSign{this};
    std::optional<HeldSign> m_held;
    bool m_isEditMode;
    bool m_isSending = false;
    std::string m_trouble;  // with the sign

    CLxOutputList* m_output;
    QPointer<CDlgBitmapView> m_picture;
    QPointer<CDlgCommands> m_commandWindow;
    std::array<QSlider*, 3> m_sliders;
    platform::OtherProgram m_monitor;
    platform::KeyFilter m_keys;
    platform::WindowTimer m_applyTimer{[this] { SendNow(); }};
};

}  // namespace calibration
