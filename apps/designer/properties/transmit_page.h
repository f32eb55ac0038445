// The page "Transmit Frame Params": the bytes that the frame sends to one of the sign's data outputs.
#pragma once

#include "apps/designer/properties/frame_page.h"
#include "apps/designer/properties/raw_edit.h"

namespace designer {

class CLxPPTxdFrmParams : public FramePage {
public:
    CLxPPTxdFrmParams(CLxeditView& view, CLxTxdFrame& frame);

    bool HasChanges() const override { return Contents() != m_shown; }
    void Accept() override;

private:
    void UpdateHexView();

    CLxTxdFrame& m_frame;
    CLxRawCharEdit* m_data;
    std::string m_description, m_holdTime;
    int m_output, m_protocol;
    std::vector<QString> m_shown;
};

}  // namespace designer
