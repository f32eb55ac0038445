/*
 * Keeps a set of pages for the frame that its view shows. ShowFrame applies the old pages, removes
 * them, keeps a copy of the new frame's records in m_former and then adds the pages that PagesFor
 * names. OK leaves in the frame what the pages have written, and reject puts m_former back, after
 * asking when a page has changes. Both end in done, which takes the sheet off the bench.
 */
#include "apps/designer/properties/properties_sheet.h"

#include <QShortcut>
#include <utility>

#include "apps/designer/properties/page_table.h"
#include "platform/base/prompt.h"

namespace designer {

using namespace platform;

CLxPSFrameParams::CLxPSFrameParams(CLxeditView& view)
    : PropertySheet(1224, "Frame Properties", view.window(), {kOk, kCancel, kHelp}), m_view(view) {
    RememberPlace();
    const auto go = [this](int frame) {
        if (frame >= 1 && frame <= m_view.Sequence().FrameCount()) m_view.GoTo(frame);
    };
    new QShortcut(Qt::Key_F11, this, [=, this] { go(m_view.CurrentFrame() - 1); });
    new QShortcut(Qt::Key_F12, this, [=, this] { go(m_view.CurrentFrame() + 1); });
    ShowFrame();
}

bool CLxPSFrameParams::ClosePages() {
    if (!ApplyPages()) return false;
    RemovePages();
    // Otherwise ShowFrame would find the same frame and leave the sheet without pages.
    m_frame = nullptr;
    return true;
}

bool CLxPSFrameParams::TakeTyped() {
    for (int i = 0; i < PageCount(); ++i) {
        auto* page = static_cast<FramePage*>(PageAt(i));
        if (page && !page->TakeTyped()) return false;
    }
    return true;
}

void CLxPSFrameParams::ShowFrame() {
    CLxFrame* shown = m_view.Sequence().FrameToEdit(m_view.CurrentFrame());
    if (!shown || m_frame == shown) return;
    // Another window of the sequence may have deleted the former one, or inserted this one in its place.
    const CLxFrame* former = std::exchange(m_frame, shown);
    // The pages hold a reference to their frame, so they are applied only while the sequence still
    // has it; a NumberOf of 0 means that it is gone.
    if (former && m_view.Sequence().NumberOf(former)) ApplyPages();
    RemovePages();
    // Taken before the new pages exist, because a page may write at once.
    m_former = FrameRecords(*shown);
    for (const FramePageType& page : PagesFor(*shown))
        AddPage(page.title, [this, shown, make = page.make] { return make(m_view, *shown); });
}

// The one in front last: another one would come to the front in its place.
void CLxPSFrameParams::RemovePages() {
    while (PageCount() > 0) RemovePage(PageCount() > 1 && ActiveIndex() == 0 ? 1 : 0);
}

bool CLxPSFrameParams::HasChanges() const {
    for (int i = 0; i < PageCount(); ++i) {
        const auto* page = static_cast<const FramePage*>(PageAt(i));
        if (page && page->HasChanges()) return true;
    }
    return false;
}

void CLxPSFrameParams::reject() {
    if (HasChanges()) {
        const PromptAnswer answer = Ask({"Do you wish to save property changes to the current frame?", "Save Changes",
                                         PromptIcon::Warning, PromptButtons::YesNoCancel, PromptAnswer::Yes});
        if (answer == PromptAnswer::Yes) return accept();
        if (answer == PromptAnswer::Cancel) return;
    }
    PropertySheet::reject();
    // Equal records need no putting back, and the sequence isn't told of a change.
    if (FrameRecords(*m_frame) == m_former) return;
    m_former.PutBack(*m_frame);
    m_view.Sequence().Changed(m_view.CurrentFrame());
}

void CLxPSFrameParams::done(int result) {
    m_view.Bench().properties = nullptr;
    PropertySheet::done(result);
}

}  // namespace designer
