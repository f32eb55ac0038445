// The lists of the editor. Their rows travel as copies, by the clipboard and by dragging, also to other files. Each is
// written as capture files have it, behind the number of all.
#pragma once

#include <QClipboard>
#include <QGuiApplication>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/store/archive.h"
#include "platform/window/lists.h"

namespace captureeditor {

template <class Item>
std::string WriteItems(const std::vector<Item>& items) {
    platform::ArchiveWriter archive;
    archive.Number(static_cast<int32_t>(items.size()));
    for (const Item& item : items) item.Serialize(archive);
    return archive.Data();
}

// Nothing when any of it is damaged.
template <class Item>
std::vector<Item> ReadItems(std::string_view bytes) {
    platform::ArchiveReader archive(bytes);
    std::vector<Item> items;
    for (int32_t left = archive.Number<int32_t>(); left > 0; --left)
        if (!items.emplace_back().Serialize(archive)) return {};
    return items;
}

template <class Item>
class ItemList : public platform::List<Item> {
public:
    // `mayJoin` is asked before an item comes in from elsewhere.
    ItemList(int number, std::vector<platform::ListColumn<Item>> columns, std::string format,
             std::function<bool(Item&)> mayJoin = {})
        : platform::List<Item>(number, std::move(columns)) {
        this->setSortingEnabled(false);
        this->Exchange({.name = std::move(format),
                        .write = WriteItems<Item>,
                        .read = ReadItems<Item>,
                        .mayJoin = std::move(mayJoin)});
    }

    void Cut() {
        this->Copy();
        this->RemoveSelected();
    }
    void PasteItems() {  // above the selected one, or below all unless exactly one is
        if (this->CanPaste())
            this->Model().dropMimeData(QGuiApplication::clipboard()->mimeData(), Qt::CopyAction, this->SelectedRow(), 0,
                                       {});
    }

protected:
    void startDrag(Qt::DropActions) override { platform::List<Item>::startDrag(Qt::CopyAction); }
};

}  // namespace captureeditor
