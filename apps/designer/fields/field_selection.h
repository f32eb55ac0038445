// Which fields of a data frame are selected. One of them is the current one, whose values the properties show. Fields
// count from 0.
#pragma once

#include <bitset>
#include <functional>
#include <vector>

#include "common/frame_records.h"

namespace designer {

class FieldSelection {
public:
    int Current() const { return m_current; }
    bool Has(int field) const { return IsField(field) && m_selected[static_cast<size_t>(field)]; }
    int GetSelectedFieldCount() const { return static_cast<int>(m_selected.count()); }
    std::vector<int> GetSelectedFields() const;  // in rising order

    void SelectOnly(int field);

    // One more or one less. The current field cannot go: with it all others do.
    void Toggle(int field);

    // From the current field to this one, by their numbers, with all in use between them. When this one was selected
    // before, only the current one stays.
    void ExtendTo(int field, const std::function<bool(int)>& isUsed);

private:
    static bool IsField(int field) { return field >= 0 && field < kMaxDataFields; }

    std::bitset<kMaxDataFields> m_selected{1};
    int m_current = 0;
};

}  // namespace designer
