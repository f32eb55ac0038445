// The grid in which a template is edited: a row for each field, a cell for each of its values.
#pragma once

#include <string>
#include <vector>

#include "apps/templates/template_doc.h"
#include "platform/window/outside_grid.h"
#include "platform/window/printing.h"

namespace templates {

class CLxTplEdtView : public platform::OutsideGrid, public platform::View {
public:
    static constexpr int kNumber = 1;

    CLxTplEdtView(CLxTplEdtDoc& document, platform::Commands& commands);  // of its window

    platform::Printout Pages() const;

protected:
    void Update(const View* sender, intptr_t hint) override;

    void keyPressEvent(QKeyEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    void HandleCommands();
    FieldList& Fields() const { return m_document.Fields(); }

    void CellsChanged();
    void FieldsMoved(int selected);
    void Show(int selected);

    void AskForDescription();
    void ShowOrder();

    void EditRow(int row);
    void EditNew(int before);
    void EditCells();

    void Copy(const std::string& text) const;
    void Remove(FieldList::Step step);
    void Cut();
    void Delete();
    void Paste();
    int PlaceToInsert() const;  // above the first selected row, or below all
    void Insert(int before, std::vector<Field> fields, FieldList::Step step);
    void InsertTemplate();
    void InsertFieldFile();

    CLxTplEdtDoc& m_document;
    platform::Commands& m_commands;
};

}  // namespace templates
