// The page "Transitions": how the frame comes, stays and goes. The same can be set for a range of frames at once.
#pragma once

#include <QPushButton>
#include <map>

#include "apps/designer/properties/effect_lists.h"
#include "apps/designer/properties/frame_page.h"
#include "apps/designer/properties/transition_changes.h"
#include "libs/datafile/graphic_frame.h"

namespace designer {

class CDlgTransEdit : public FramePage {
public:
    CDlgTransEdit(CLxeditView& view, CLxGphFrame& frame);

    bool HasChanges() const override { return Contents() != m_shown; }
    bool Leave() override;
    void Accept() override;
    void Cancel() override;

private:
    QPushButton* MakeTextButton();
    QLayout* MakeRange();
    bool IsRange() const;
    void CheckLimit(int number, const char* message);
    uint32_t HoldTime() const;
    TransitionChanges Changes() const;

    CLxGphFrame& m_frame;
    EffectLists m_entry, m_hold, m_exit;
    struct Change {
        tag_LX_GRP_HDR former, given;
    };
    std::map<const CLxFrame*, Change> m_changes;
    QString m_shownTime;
    std::vector<QString> m_shown;
};

}  // namespace designer
