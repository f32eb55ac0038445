// A list that can also be seen as names in columns, or as icons. Selection, order, clicks and drags are the list's own
// in every view.
#pragma once

#include <QStackedWidget>

#include "platform/window/list_view.h"

namespace platform {

enum class ListLook { Details, Names, SmallIcons, LargeIcons };

class IconView;

class ListPages : public QStackedWidget {
public:
    explicit ListPages(ListView* list);

    void Show(ListLook look);
    ListLook Shown() const { return m_look; }

private:
    IconView* m_icons;
    ListLook m_look = ListLook::Details;
};

}  // namespace platform
