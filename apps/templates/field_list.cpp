/*
 * Keeps the fields of one template together with m_order, which gives the file place behind each
 * shown row, so that sorting moves rows and leaves the file alone. Reads and changes go from row
 * to place through m_order, while adding and deleting shift the places themselves and so have to
 * extend or rebuild it. Insert and Remove also note what Undo needs to reverse them, once.
 */
#include "apps/templates/field_list.h"

#include <algorithm>
#include <iterator>
#include <numeric>

#include "platform/base/text.h"

namespace templates {

using namespace platform;

FieldList::FieldList(CLxFileInputTemplate file) : m_file(std::move(file)) {
    ShowInFileOrder();
}

void FieldList::ShowInFileOrder() {
    m_order.resize(static_cast<size_t>(Count()));
    std::iota(m_order.begin(), m_order.end(), 0);
    m_sortedBy = kPlace;
    m_isDescending = false;
}

std::string FieldList::Text(int row, int column) const {
    const Field& field = (*this)[row];
    switch (column) {
        case kPlace:
            return std::to_string(NumberOf(row));
        case kName:
            return field.name;
        case kLength:
            return std::to_string(field.length);
        case kJustification:
            return field.just;
        case kItem:
            return std::to_string(m_file.GetFieldItemNumber(NumberOf(row) - 1, 0));
        default:
            // A space stands for an empty sample, and SetCells turns it back into an empty one.
            return field.sampleText.empty() ? " " : field.sampleText;
    }
}

// The direction turns at each sort, so the first one from the file order descends: 1 2 3 becomes 3
// 2 1. Equal names go by their numbers.
std::vector<int> FieldList::SortBy(int column) {
    std::vector<int> rows(m_order.size());
    std::iota(rows.begin(), rows.end(), 0);
    if (column != kPlace && column != kName) return rows;
    m_sortedBy = column;
    m_isDescending = !m_isDescending;
    const auto isLess = [&](int a, int b) {
        if (m_isDescending) std::swap(a, b);
        const int order = column == kName ? CompareNoCase((*this)[a].name, (*this)[b].name) : 0;
        return order ? order < 0 : NumberOf(a) < NumberOf(b);
    };
    std::ranges::sort(rows, isLess);
    // A second vector, since isLess and this loop read through the old m_order.
    std::vector<int> order;
    for (int row : rows) order.push_back(m_order[static_cast<size_t>(row)]);
    m_order = std::move(order);
    return rows;
}

// --- Changes

void FieldList::Change(int row, Field field) {
    m_file.SetField(NumberOf(row) - 1, std::move(field));
}

void FieldList::SetCells(const std::vector<int>& rows, int column, const std::string& text) {
    for (int row : rows) {
        Field field = (*this)[row];
        if (column == kName) field.name = text.substr(0, kLongestText);
        if (column == kLength) field.length = LeadingInt(text);
        if (column == kJustification) field.just = Upper(text.substr(0, 1));
        if (column == kSampleText) field.sampleText = text == " " ? "" : text.substr(0, kLongestText);
        Change(row, std::move(field));
    }
}

void FieldList::StepLength(const std::vector<int>& rows, int by) {
    for (int row : rows) {
        Field field = (*this)[row];
        field.length += by;
        // Nothing is carried over: 99998 stepped by 5 gives 1, not 4.
        if (field.length < 1) field.length = kLongest;
        if (field.length > kLongest) field.length = 1;
        Change(row, std::move(field));
    }
}

// --- Steps

void FieldList::Insert(int before, std::vector<Field> fields, Step step) {
    m_step = step;
    m_firstAdded = before;
    m_added = static_cast<int>(fields.size());
    for (Field& field : fields) {
        // Fits a sorted list only when adding at the end; in file order m_order is built anew
        // below.
        m_order.push_back(before);
        m_file.SetField(m_file.AddField({}, before++), std::move(field));
    }
    if (IsInFileOrder()) ShowInFileOrder();
}

void FieldList::Remove(const std::vector<int>& rows, Step step) {
    m_step = step;
    m_removed.clear();
    // From the last row up, so that smaller places stay valid. Rows must ascend and the list be in
    // file order, as they serve as places.
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
        m_removed.emplace_back(*row, (*this)[*row]);
        m_file.DeleteField(*row);
    }
    // Ascending again, so that Undo puts each field back at its old place.
    std::ranges::reverse(m_removed);
    ShowInFileOrder();
}

// Call it only while LastStep is not None, as front() below needs a removed field.
int FieldList::Undo() {
    const Step step = std::exchange(m_step, Step::None);
    const bool wereAdded = step == Step::Add || step == Step::Paste;
    if (wereAdded) {
        for (int i = 0; i < m_added; ++i) m_file.DeleteField(m_firstAdded);
    } else {
        for (auto& [place, field] : m_removed) m_file.SetField(m_file.AddField({}, place), std::move(field));
    }
    ShowInFileOrder();
    return wereAdded ? m_firstAdded - 1 : m_removed.front().first;
}

}  // namespace templates
