/*
 * Lists the edits of a frame and those undone on two pages of a modal sheet. The items are plain
 * text made from the edits, so the sheet can change nothing and has only an OK button.
 */
#include "apps/designer/view/edit_list.h"

#include <QListWidget>

#include "platform/base/text.h"
#include "platform/window/property_sheet.h"

namespace designer {

using namespace platform;

namespace {

// Oldest first, with the bulbs (column, row) at which each began and ended.
Page* MakePage(int number, int listNumber, const std::vector<const CLxEditObj*>& edits) {
    auto* list = Make<QListWidget>(listNumber);
    for (const CLxEditObj* edit : edits) {
        const Point start = edit->GetStartPoint(), current = edit->GetCurrentPoint();
        list->addItem(ToQt(Format("%s  %d,%d  %d,%d", edit->ClassName(), start.x, start.y, current.x, current.y)));
    }
    auto* page = new Page(number);
    page->SetContents(Column({list}));
    return page;
}

}  // namespace

void ShowEditList(const FrameEdits& frame, const RedoList& undone, QWidget* parent) {
    PropertySheet sheet(0, "Edit List", parent, {kOk});
    // Capturing by reference is enough here, as exec returns only when the sheet is closed.
    sheet.AddPage("Edit LIst", [&] {
        std::vector<const CLxEditObj*> edits;
        // The records keep owning the edits; the bare pointers are needed only while the page is
        // filled.
        for (const EditRecord& record : frame.Records()) edits.push_back(record.edit.get());
        return MakePage(5051, 2518, edits);
    });
    sheet.AddPage("Redo List", [&] { return MakePage(30726, 2517, undone.Edits()); });
    sheet.exec();
}

}  // namespace designer
