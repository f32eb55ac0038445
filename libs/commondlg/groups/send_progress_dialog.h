// Sends files to all computers of a group, and shows how far they are. In the end the person reads who has not got
// them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/groups/member_files.h"
#include "libs/commondlg/groups/progress_pipe.h"
#include "libs/commondlg/groups/send_progress.h"
#include "platform/base/prompt.h"
#include "platform/window/lists.h"
#include "platform/window/window_timer.h"

// Begins at once, and deletes itself.
class CLxCmnDlgGroupDwnldProg : public CLxCmnDlgDllBase {
public:
    CLxCmnDlgGroupDwnldProg(QWidget* parent, int32_t group, const std::vector<std::string>& paths, bool always);

    void reject() override;  // cancels

private:
    struct Sending {
        int32_t pipe = 0;
        int32_t slot = -1;
        std::shared_ptr<ProgressPipe> told;
    };
    static bool Start(CLxCmnGS& groups, int32_t group, const std::vector<std::string>& paths, int32_t flags,
                      const ProgressPipe::Hear& hear, Sending& sending);

    void Hear(const std::optional<tag_LX_GRP_PIPE_MSG>& told);
    void GoOn();
    void ShowProgress();
    void AskMembers();
    void TakeAnswers(std::vector<MemberFile> files);
    void Finish(const std::string& message, platform::PromptIcon icon);

    const int32_t m_group;
    SendProgress m_progress;
    Sending m_sending;
    platform::List<SendProgress::File>* m_files;
    platform::WindowTimer m_silence;
    int m_rounds = 0;  // of questions to the members
    bool m_isCancelled = false;
    bool m_isOver = false;
};
