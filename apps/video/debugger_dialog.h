// The window of LxRxDbg: commands for a video unit as an engineer types them, lists and tables of them, and what the
// unit answers. The unit is that of a sign, through its service, or stands at a serial line of this computer.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "apps/video/color_tables.h"
#include "apps/video/sign_box.h"
#include "libs/commondlg/cmn_dialog.h"
#include "platform/window/posted_calls.h"
#include "platform/window/progress.h"

namespace video {

class SerialUnit;

class CRxDebuggerDlg : public CLxCmnDialog {
public:
    enum Number {
        kCommand = 1000,
        kTranscript = 1003,
        kSign = 1010,
        kPort,
        kBaudRate,
        kStatus,
        kSend,
        kSendFile,
        kSendGamma,
        kSendColor,
    };

    CRxDebuggerDlg();
    ~CRxDebuggerDlg() override;

private:
    struct Answer {
        std::string text;
        std::string failure;  // how far it came; empty when the unit has obeyed
    };
    // Safe in any thread, and after the window has gone.
    using Send = std::function<Answer(std::string_view command, size_t room)>;
    using SendFor = std::function<Answer(std::string_view command, size_t room, const platform::Progress* of)>;
    SendFor SendTo() const;

    void SignChosen();
    void PortChosen();
    void ClosePort();

    void SendCommand();
    void SendFile();
    void SendGamma();
    void SendColor();
    using Report = std::function<void(std::string_view text)>;
    void Run(std::string_view title,
             const std::function<void(const Send&, const Report& log, platform::Progress&)>& work);

    void Log(std::string_view text);
    void ShowStatus(std::string_view text);
    void Enable();

    SignBox* const m_signs;
    std::shared_ptr<SerialUnit> m_port;  // none while the unit is that of a sign
    bool m_awaitsAnswer = false;
    std::string m_lastFile;
    double m_gamma = 1;
    int m_blackCutoff = 0;
    int m_gu = 0, m_gv = 0;
    platform::Topic m_target{this};
};

}  // namespace video
