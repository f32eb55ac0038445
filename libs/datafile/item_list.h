// Lists whose items callers reach by their index, from 0, without knowing whether there is such an item.
#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>
#include <vector>

// Null when there is none. The pointer holds until the list changes.
template <class List>
auto* ItemAt(List& items, int index) {
    return index >= 0 && static_cast<size_t>(index) < items.size() ? &items[index] : nullptr;
}

template <class Item>
Item ItemOr(const std::vector<Item>& items, int index, std::type_identity_t<Item> none = {}) {
    const Item* item = ItemAt(items, index);
    return item ? *item : none;
}

template <class Item, class T, class Value>
bool SetInItem(std::vector<Item>& items, int index, T Item::*member, const Value& value) {
    Item* item = ItemAt(items, index);
    if (item) item->*member = value;
    return item != nullptr;
}

// Adds before the item at `index`, or at the end with -1. An index beyond the end adds new items up to it. Gives the
// index of the added one.
template <class Item>
int AddItem(std::vector<Item>& items, int index, Item item) {
    const int count = static_cast<int>(items.size());
    if (index < 0) index = count;
    if (index > count) items.resize(index);
    items.insert(items.begin() + index, std::move(item));
    return index;
}

template <class Item>
bool RemoveItem(std::vector<Item>& items, int index) {
    if (!ItemAt(items, index)) return false;
    items.erase(items.begin() + index);
    return true;
}
