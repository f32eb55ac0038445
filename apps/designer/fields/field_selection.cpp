/*
 * Changes the selection so that the current field is part of it at all times. Numbers outside the
 * list are ignored.
 */
#include "apps/designer/fields/field_selection.h"

namespace designer {

std::vector<int> FieldSelection::GetSelectedFields() const {
    std::vector<int> fields;
    for (int i = 0; i < kMaxDataFields; ++i) {
        if (Has(i)) fields.push_back(i);
    }
    return fields;
}

void FieldSelection::SelectOnly(int field) {
    if (!IsField(field)) return;
    m_selected.reset();
    m_selected.set(static_cast<size_t>(field));
    m_current = field;
}

void FieldSelection::Toggle(int field) {
    if (field == m_current) return SelectOnly(field);
    if (IsField(field)) m_selected.flip(static_cast<size_t>(field));
}

// With 5 as the current field, extending to 2 selects 4 and 3 if they are in use, and 2 in either
// case. Whether the target was selected has to be read first, since SelectOnly clears it.
void FieldSelection::ExtendTo(int field, const std::function<bool(int)>& isUsed) {
    if (!IsField(field)) return;
    const bool wasSelected = Has(field);
    SelectOnly(m_current);
    if (wasSelected) return;
    const int step = field < m_current ? -1 : 1;
    for (int i = m_current; i != field; i += step) {
        if (i != m_current && isUsed(i)) m_selected.set(static_cast<size_t>(i));
    }
    m_selected.set(static_cast<size_t>(field));
}

}  // namespace designer
