/*
 * Puts a list and an icon view of the same rows into a stack and switches between them. Both views
 * share one model and one selection model, so selection and current row carry over. The icon
 * view's mouse signals are passed on as the list's own, so code connected to the list needn't know
 * which view is shown.
 */
#include "platform/window/list_pages.h"

#include <QListView>
#include <QStyle>

#include "platform/window/list_delegate.h"

namespace platform {

class IconView : public QListView {
public:
    explicit IconView(ListView& list) : m_list(list) {
        setModel(&list.Model());
        // Must follow setModel, which gives the view a new selection model of its own.
        setSelectionModel(list.selectionModel());
        setSelectionMode(list.selectionMode());
        setSelectionBehavior(SelectRows);
        setEditTriggers(list.editTriggers());
        setItemDelegate(new ListDelegate(list.Model(), this));  // one of its own, or edits would end in both views
        setWrapping(true);
        setResizeMode(Adjust);
        setSpacing(1);
    }

    void Show(ListLook look) {
        const bool isLarge = look == ListLook::LargeIcons;
        setViewMode(isLarge ? IconMode : ListMode);
        setMovement(Static);
        setFlow(look == ListLook::Names ? TopToBottom : LeftToRight);
        const int size = style()->pixelMetric(isLarge ? QStyle::PM_LargeIconSize : QStyle::PM_SmallIconSize);
        setIconSize({size, size});
        const QFontMetrics metrics = fontMetrics();
        // With icons of 32 pixels and lines of 16 a place is 32 + 3 * 16 = 80 high. An empty size
        // turns the grid off for the other looks.
        setGridSize(isLarge ? QSize(18 * metrics.averageCharWidth(), size + 3 * metrics.lineSpacing()) : QSize());
        setWordWrap(isLarge);
        // Comes last, as setMovement(Static) switches dragging off.
        AllowDragging(*this);
    }

private:
    void startDrag(Qt::DropActions actions) override { DragRows(*this, m_list.Model(), actions); }
    void initViewItemOption(QStyleOptionViewItem* option) const override {
        QListView::initViewItemOption(option);
        option->showDecorationSelected = true;  // icons stand on the colour of the selection, too
    }

    ListView& m_list;
};

ListPages::ListPages(ListView* list) : m_icons(new IconView(*list)) {
    // The order gives the pages their numbers: 0 for the list, 1 for the icons. Show relies on it.
    addWidget(list);
    addWidget(m_icons);
    connect(m_icons, &QListView::pressed, list, &QListView::pressed);
    connect(m_icons, &QListView::doubleClicked, list, &QListView::doubleClicked);
    connect(m_icons, &QListView::activated, list, &QListView::activated);
}

void ListPages::Show(ListLook look) {
    // Asked before the switch, since a page that gets hidden loses the focus.
    const bool hadFocus = currentWidget()->hasFocus();
    m_look = look;
    if (look != ListLook::Details) m_icons->Show(look);
    setCurrentIndex(look == ListLook::Details ? 0 : 1);
    auto* shown = static_cast<QAbstractItemView*>(currentWidget());
    // The current row may have changed while this view was hidden.
    shown->scrollTo(shown->currentIndex());
    if (hadFocus) shown->setFocus();
}

}  // namespace platform
