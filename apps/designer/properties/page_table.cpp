/*
 * Chooses the pages of the properties sheet by the class of the frame. PagesFor tries one class
 * after the other and collects a title and a maker for each page; no page is made until the sheet
 * calls the maker. A frame of none of these classes gets an empty list.
 */
#include "apps/designer/properties/page_table.h"

#include "apps/designer/properties/command_page.h"
#include "apps/designer/properties/data_field_page.h"
#include "apps/designer/properties/data_frame_page.h"
#include "apps/designer/properties/include_page.h"
#include "apps/designer/properties/sound_page.h"
#include "apps/designer/properties/transitions_page.h"
#include "apps/designer/properties/transmit_page.h"

namespace designer {
namespace {

// A page that is made from the view and the frame.
template <class Page, class Frame>
FramePageType Make(std::string_view title) {
    // The cast is unchecked: PagesFor must name the same Frame that its dynamic_cast has just
    // found.
    return {title, [](CLxeditView& view, CLxFrame& frame) { return new Page(view, static_cast<Frame&>(frame)); }};
}

}  // namespace

std::vector<FramePageType> PagesFor(const CLxFrame& frame) {
    std::vector<FramePageType> pages;
    if (dynamic_cast<const CLxGphFrame*>(&frame)) pages.push_back(Make<CDlgTransEdit, CLxGphFrame>("Transitions"));
    if (dynamic_cast<const CLxIncFrame*>(&frame)) pages.push_back(Make<CLxPPIncParams, CLxIncFrame>("Include Params"));
    if (dynamic_cast<const CLxCmdFrame*>(&frame))
        pages.push_back(Make<CLxPPCommandFields, CLxCmdFrame>("Command Fields"));
    if (dynamic_cast<const CLxTxdFrame*>(&frame))
        pages.push_back(Make<CLxPPTxdFrmParams, CLxTxdFrame>("Transmit Frame Params"));
    if (dynamic_cast<const CLxSndFrame*>(&frame))
        pages.push_back(Make<CLxPPSndFrameParams, CLxSndFrame>("Sound Frame Parameters"));
    // Two pages for one frame; the sheet adds them in this order.
    if (dynamic_cast<const CLxDataFrame*>(&frame)) {
        pages.push_back(Make<CLxPPDataFldParams, CLxDataFrame>("Data Field Parameters"));
        pages.push_back(Make<CLxPPDataFrameParams, CLxDataFrame>("Data Frame Parameters"));
    }
    return pages;
}

}  // namespace designer
