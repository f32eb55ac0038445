// Makes the modules of a sign alike after some were replaced. A person before the sign has one module lit after the
// other and gives it more or less red, green and blue until it matches its neighbours. The sign follows when he pauses;
// when he stops, the corrections become the file that the sign's face uses.
#pragma once

#include <QSlider>
#include <array>
#include <string>

#include "apps/shell/diagnostics/driver_boards.h"
#include "apps/shell/diagnostics/intensity_settings.h"
#include "apps/shell/diagnostics/sign_test_page.h"
#include "libs/commondlg/calibration/calibration_files.h"
#include "libs/signpicture/cal_document.h"
#include "platform/window/key_filter.h"
#include "platform/window/window_timer.h"

namespace shell {

class IntensityPage : public SignTestPage {
public:
    enum {
        kFace = kOwnControls,
        kModuleSize,
        kPattern,
        kColor,
        kFile,
        kRow,
        kColumn,
        kStart,
        kBlank,
        kAdvanced,
        kSend,
        kResetAll,
        kResetModule,
        kClearModule,
        kRedLevel,  // and green and blue, as with the next
        kRedText = kRedLevel + 3,
        kLast = kRedText + 3
    };

    IntensityPage();
    ~IntensityPage() override;

    void Enter() override;
    bool Leave() override;
    void Accept() override { UseChosenFile(m_leftFile); }

    // Before the sheet is cancelled: asks whether faces keep the files that they got here since the page was opened.
    // False when they should and cannot.
    bool MayCancel();

protected:
    bool MayChangeSign() override { return !m_isRunning || Stop(); }
    void SignChanged() override;
    void SignTold(const HeldSign::News& news) override;

private:
    FaceOfSign Face() const;
    std::string NamedFile() const;  // with its folder; empty for none
    void FillFiles();
    bool UseFile(const std::string& path);
    bool UseChosenFile(const std::string& path);  // and have the lamps follow
    void CorrectByFile(const std::string& sign, int face);

    void Start();
    bool SaveChanges(CLxCalDocument& corrections);  // false after a message
    bool Stop();                                    // false, and it goes on, when the corrections cannot be saved
    void Send();
    void Advanced();

    BulbRect Module() const;
    void MoveModule(int down, int right);
    void ChooseModuleSize();
    void ShowModule();
    void SetLevels(PixelCorrection levels);
    void ResetAll();
    void Changed();  // the corrections, by the person
    void ShowState();
    void ShowTips();
    void Run(int command);

    IntensitySettings m_settings = LoadIntensitySettings();
    HotKeys m_hotKeys{kIntensityKey, kIntensityCommands};
    CLxCalDocument m_corrections;
    LampPlace m_module;  // counted in modules
    bool m_isRunning = false;
    bool m_isSending = false;
    bool m_hasChosen = false;  // a sign, since the page was opened
    std::string m_usedFile;    // by the face, when the person chose it
    std::string m_leftFile;    // chosen instead, when the page was left
    FaceFileChanges m_changes;

    std::array<QSlider*, 3> m_levels;  // red, green, blue
    platform::WindowTimer m_pause{[this] { Send(); }};
    platform::KeyFilter m_keys;
};

}  // namespace shell
