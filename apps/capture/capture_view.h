// The transmissions of a capture file, and what can be done with the file.
#pragma once

#include "apps/capture/capture_doc.h"
#include "apps/capture/item_list.h"
#include "platform/window/document.h"
#include "platform/window/printing.h"

namespace captureeditor {

// The list widget and the view of the document in one, so that the rows' signals and the
// document's updates meet in one object.
class CLxCRtdView : public ItemList<CLxFileCRtdTrans>, public platform::View {
public:
    // The list's control number, by which a window finds it.
    static constexpr int kNumber = 1000;

    explicit CLxCRtdView(CLxCRtdDoc& document);

    platform::Printout Pages() const;

    void Update(const platform::View* sender, intptr_t hint) override;
    QSize sizeHint() const override { return {fontMetrics().averageCharWidth() * 90, fontMetrics().height() * 20}; }

private:
    void HandleCommands();
    int NumberOf(const CLxFileCRtdTrans& transmission) const;  // from 1
    void ShowFile();
    void Changed();

    void EditSelected();
    // `before` is a row index; the row count appends.
    void AddNew(int before);
    void DeleteSelected();
    void EditDescription();
    void EditPorts();

    void PrintToClipboard() const;

    // Not owned; must outlive the view.
    CLxCRtdDoc& m_document;
};

}  // namespace captureeditor
