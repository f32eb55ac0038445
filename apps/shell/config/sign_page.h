// What a sign is: its size, its colours, and the card that drives it.
#pragma once

#include <functional>

#include "apps/shell/config/sign_draft.h"
#include "platform/window/pages.h"

class QLabel;

namespace shell {

class SignPage : public platform::Page {
public:
    enum {
        kName = 1001,
        kRows,
        kColumns,
        kColors,
        kPixels,
        kDevice,
        kFirstProtocol,
        kLastProtocol = kFirstProtocol + 2,
        kOutputs,
        kFirstOutput,
        kOrientation,
        kDownloadFile,
        kDownloadFault,
        kCreateFolder,
        kFaults,
    };

    // Told when the number of outputs changes.
    SignPage(SignDraft& sign, std::function<void()> outputsChanged);

    void ShowData() override;
    bool SaveData() override;
    void Accept() override;

private:
    QLabel* MakeFaults();
    QLayout* MakeForm();
    void AddHandlers();

    SignSettings Shown() const;
    void Show(const SignSettings& sign);
    // After the person has changed something: brings the rest in line by the rule.
    void React(void (*fit)(SignSettings& sign), bool needsOtherFile = false);
    void ChoosePixels();
    void CreateFolder();
    void ShareDownloadFile();

    SignDraft& m_sign;
    std::function<void()> m_outputsChanged;
    std::string m_programs;  // the folder of the download files
    std::vector<std::string> m_devices;
    std::vector<std::string> m_files;  // that are offered for the card
    std::string m_proposed;            // the download file that was proposed last
    bool m_hasChosenProtocol;
    bool m_isShowing = false;
};

}  // namespace shell
