// The properties of the frame on show: opens their sheet, and keeps it up with the view.
#pragma once

#include <span>

#include "apps/designer/command_rows.h"
#include "apps/designer/view/view_part.h"

namespace designer {

enum PropertiesCommand {
    kFrameProperties = 6213,
    kAddDataFrame = 33011,
    kAddIncludeFrame = 6209,
    kAddTransmitFrame = 6212,
    kAddCommandFrame = 33074,
    kAddSoundFrame = 33113,
};

class PropertiesPart : public ViewPart {
public:
    explicit PropertiesPart(CLxeditView& view);
    ~PropertiesPart() override;

    static std::span<const CommandRow> Rows();

    bool MayLeave() override;
    void FrameShown() override;

private:
    void Open();
    void InsertFrame(uint32_t kind);
};

}  // namespace designer
