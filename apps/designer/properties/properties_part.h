// The properties of the frame on show: opens their sheet, and keeps it up with the view.
#pragma once

#include "apps/designer/view/view_part.h"

namespace designer {

class PropertiesPart : public ViewPart {
public:
    explicit PropertiesPart(CLxeditView& view);
    ~PropertiesPart() override;

    bool MayLeave() override;
    void FrameShown() override;

private:
    void Open();
    void InsertFrame(uint32_t kind);

    CLxeditView& m_view;
};

}  // namespace designer
