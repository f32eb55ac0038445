// The sheet "Frame Properties" stays open beside the window whose frame it shows, and follows it to other frames.
#pragma once

#include "apps/designer/properties/frame_page.h"
#include "apps/designer/properties/frame_records.h"
#include "platform/window/property_sheet.h"

namespace designer {

class CLxPSFrameParams : public platform::PropertySheet {
public:
    explicit CLxPSFrameParams(CLxeditView& view);

    CLxeditView& View() const { return m_view; }

    bool ClosePages();  // takes over what they hold, before the window shows another frame; false when one refuses
    bool TakeTyped();   // the same for one that stays
    void ShowFrame();   // the one that the window shows now

    void reject() override;
    void done(int result) override;

private:
    void RemovePages();
    bool HasChanges() const;

    CLxeditView& m_view;
    CLxFrame* m_frame = nullptr;  // for which the pages were made
    FrameRecords m_former;
};

}  // namespace designer
