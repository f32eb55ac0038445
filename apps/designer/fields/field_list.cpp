/*
 * Edits the field list of a data frame in place. A field moves as a whole, record, description and
 * sample text together, by way of GetField and SetField. The list has a fixed length and a free
 * entry is marked by kNoField, so inserting and duplicating push the last entries out;
 * WouldLoseFields tells beforehand whether one of those is in use.
 */
#include "apps/designer/fields/field_list.h"

#include <algorithm>

#include "libs/playback/field_place.h"

namespace designer {
namespace {

constexpr int kLast = kMaxDataFields - 1;

void Copy(CLxDataFrame& frame, int from, int to) {
    SetField(frame, to, GetField(frame, from));
}

}  // namespace

DataField GetField(const CLxDataFrame& frame, int field) {
    return {frame.DataHdr()->fields[field], std::string(frame.GetPtrToFieldDescription(field)),
            std::string(frame.GetPtrToFieldSampleText(field))};
}

void SetField(CLxDataFrame& frame, int field, const DataField& value) {
    frame.DataHdr()->fields[field] = value.record;
    frame.SetFieldDescription(field, value.name);
    frame.SetFieldSampleText(field, value.sample);
}

bool WouldLoseFields(const CLxDataFrame& frame, int added) {
    for (int i = kMaxDataFields - added; i < kMaxDataFields; ++i) {
        if (frame.DataHdr()->fields[i].kind != kNoField) return true;
    }
    return false;
}

void InsertField(CLxDataFrame& frame, int field) {
    // Runs from the end down, so that each entry is copied on before it is overwritten.
    for (int i = kLast; i > field; --i) Copy(frame, i - 1, i);
    tag_LX_DATA_FLD& record = frame.DataHdr()->fields[field];
    record.kind = kNoField;
    record.row = record.column = 1;
}

void DeleteFields(CLxDataFrame& frame, const std::vector<int>& fields) {
    int next = 0;
    for (int i = 0; i < kMaxDataFields; ++i) {
        // The binary search is why the numbers must be in rising order. `next` never passes i, so
        // no entry is overwritten before it was read.
        if (std::ranges::binary_search(fields, i)) continue;
        if (i != next) Copy(frame, i, next);
        ++next;
    }
    for (; next < kMaxDataFields; ++next) frame.DataHdr()->fields[next].kind = kNoField;
}

int DuplicateFields(CLxDataFrame& frame, const std::vector<int>& fields) {
    std::vector<DataField> copies;
    // Copied before the shift below, which may move the originals. At least one field must be
    // given.
    for (const int field : fields) copies.push_back(GetField(frame, field));
    const int count = static_cast<int>(fields.size());
    // Copies of {2, 4} go to 5 and 6, unless 6 lies beyond the last entry; then they go to 0 and
    // 1.
    const int first = fields.back() + count > kLast ? 0 : fields.back() + 1;
    for (int i = kLast; i >= first + count; --i) Copy(frame, i - count, i);
    for (int i = 0; i < count; ++i) SetField(frame, first + i, copies[static_cast<size_t>(i)]);
    return first;
}

}  // namespace designer
