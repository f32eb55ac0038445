// How a sign is operated: its real-time data, what it plays by itself, and what is noted of it.
#pragma once

#include "apps/shell/config/sign_draft.h"
#include "common/file_choice.h"
#include "platform/window/pages.h"

namespace shell {

class AdvancedPage : public platform::Page {
public:
    enum {
        kName = 1001,
        kSignNumber,
        kRtdInput,
        kBufferFrames,
        kMaxFrameRate,
        kLogsPlays,
        kHasPreview,
        kDefaultSequence,
        kBrowseDefault,
        kRecovers,
        kSchedule,
        kBrowseSchedule,
        kSequence,
        kBrowseSequence,
        kPlayMode,
        kCount,
    };

    explicit AdvancedPage(const SignDraft& sign);

    void Accept() override;

private:
    void Browse(int edit, tag_LX_FILE_TYPE type);
    void EnableCount();

    const SignDraft& m_sign;
    SignPlaySettings m_former;  // as the page found them
    SignPlaySettings m_settings;
};

}  // namespace shell
