// The list in which a schedule is edited: a row for each event, a cell for each of its texts.
#pragma once

#include <QPointer>
#include <functional>
#include <string>
#include <vector>

#include "apps/schedule/event_model.h"
#include "apps/schedule/schedule_doc.h"
#include "apps/schedule/surroundings.h"
#include "platform/window/outside_grid.h"
#include "platform/window/printing.h"

namespace schedule {

class FindDialog;

class CLxSchedView : public platform::OutsideGrid, public platform::View {
public:
    static constexpr int kNumber = 1;

    CLxSchedView(CLxSchedDoc& document, Surroundings& surroundings);
    ~CLxSchedView() override;

    CLxSchedDoc& Schedule() const { return m_document; }
    void Changed(const std::vector<int>& rows);  // by whoever has changed their cells

    platform::Printout Pages() const;

protected:
    void Update(const View* sender, intptr_t hint) override;

    void currentChanged(const QModelIndex& current, const QModelIndex& previous) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;

private:
    struct Clip {
        std::string text;
        std::string file;    // of an event whose cell was copied, its full path
        std::string source;  // the schedule that events were copied from
    };

    void HandleCommands();
    EventList& Events() const { return m_document.Events(); }
    bool HasSelection() const { return selectionModel()->hasSelection(); }
    int FirstSelected() const;

    void EventsMoved(const std::vector<int>& selected);  // and which are selected then
    void Show(const std::vector<int>& selected);
    void ShowEvent();
    std::string SelectedSequence() const;
    void Sort(int column);

    void AddOrInsert(int before);
    void EditEvent(int row);
    void EditCurrentCells();
    bool EditCurrentCell(int row);
    bool EditFile(Event& event);
    bool EditDate(Event& event, int column, QPoint place);
    QPoint PlaceBelow(int row, int column) const;

    bool MayCopy() const;
    void Copy(int column) const;
    void Remove(EventList::Removal how);
    void Delete();
    void ReadClipboard();
    char PasteKind() const;  // 'E', 'T', 'D', ' ' for whole events, 0 when there is nothing to paste
    void Paste();
    void Undo();
    void Find();

    bool Step(int key, bool isKeypad);

    CLxSchedDoc& m_document;
    Surroundings& m_surroundings;
    Clip m_clip;
    QPointer<FindDialog> m_find;
};

}  // namespace schedule
