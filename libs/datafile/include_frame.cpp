/*
 * Keeps the sequences of an include frame as a row of records, of which the header's count tells
 * how many are in use. AttachParts binds both to the file, and the other methods reach a record
 * through GetFieldPtr, which gives nothing from the count on. Adding, inserting and deleting
 * change the count and shift records within the row, so they need a writeable frame and can't go
 * beyond the records it has.
 */
#include "libs/datafile/include_frame.h"

#include <algorithm>

#include "libs/datafile/chunk_writer.h"
#include "libs/datafile/file_names.h"

bool CLxIncFrame::AttachParts() {
    if (!m_header.AttachToFile(FindSubChunk(FourCC("inch")), IsWriteable())) return false;
    m_fields = ChunkRow(*this, FourCC("incf"), kMaxFields);
    // A header that counts more fields than there are records is refused here, so later calls may
    // rely on the count.
    return GetFieldCount() <= m_fields.Count();
}

uint16_t CLxIncFrame::GetFieldCount() const {
    return m_header.IsAttached() ? m_header.Get()->fieldCount : 0;
}

bool CLxIncFrame::SetFieldCount(int count) {
    if (!IsWriteable() || count < 0 || count > m_fields.Count()) return false;
    m_header.Get()->fieldCount = static_cast<uint16_t>(count);
    return true;
}

std::optional<CLxIncludeFld> CLxIncFrame::GetFieldPtr(int field) const {
    CLxIncludeFld found;
    if (field >= GetFieldCount() || !found.AttachToFile(m_fields.At(field), IsWriteable())) return {};
    return found;
}

std::string_view CLxIncFrame::GetPtrToFieldPath(int field) const {
    std::optional<CLxIncludeFld> found = GetFieldPtr(field);
    return found ? found->GetPtrToString() : std::string_view();
}

bool CLxIncFrame::SetFieldPath(int field, std::string_view path) {
    std::optional<CLxIncludeFld> found = GetFieldPtr(field);
    return found && found->SetString(path);
}

bool CLxIncFrame::MoveTo(std::string_view newSequence, std::string_view formerSequence) {
    bool isMoved = true;
    for (int field = 0; field < GetFieldCount(); ++field) {
        // A string of its own, since SetFieldPath writes over the text that the former path is
        // read from. A path that fails doesn't stop the others from being moved.
        const std::string path = CLxFiles::GetMovedPath(GetPtrToFieldPath(field), formerSequence, newSequence);
        isMoved &= SetFieldPath(field, path);
    }
    return isMoved;
}

int CLxIncFrame::GetFieldStatus(int field) const {
    std::optional<CLxIncludeFld> found = GetFieldPtr(field);
    return found ? found->IncFld()->isEnabled != 0 : -1;
}

bool CLxIncFrame::EnableField(int field, bool enable) {
    std::optional<CLxIncludeFld> found = GetFieldPtr(field);
    if (!found || !IsWriteable()) return false;
    found->IncFld()->isEnabled = enable;
    return true;
}

// The count goes up first, because GetFieldPtr gives nothing beyond it. The record is then
// cleared, as it may still hold a deleted field.
int CLxIncFrame::AddField() {
    int field = GetFieldCount();
    if (!SetFieldCount(field + 1)) return -1;
    if (std::optional<CLxIncludeFld> added = GetFieldPtr(field)) std::ranges::fill(added->Content(), std::byte{});
    return field;
}

bool CLxIncFrame::InsertField(int field) {
    if (field < 0 || field >= GetFieldCount()) return false;
    int added = AddField();
    if (added < 0) return false;
    // With 3 fields and field 1, the new record goes from 3 to 1, and the former 1 and 2 become 2
    // and 3.
    m_fields.Move(added, field);
    return true;
}

bool CLxIncFrame::DeleteField(int field) {
    int last = GetFieldCount() - 1;
    if (field < 0 || field > last || !SetFieldCount(last)) return false;
    // The deleted record moves to the end, just outside the lowered count, and those behind it
    // close up.
    m_fields.Move(field, last);
    return true;
}

void CLxIncFrame::Write(ChunkWriter& out, int sizeMode, int compression) const {
    out.List(Kind(), [&] {
        m_header.Write(out, sizeMode, compression);
        m_fields.ForFirst(sizeMode > 0 ? kMaxFields : GetFieldCount(), [&](int i, std::span<std::byte> memory) {
            CLxIncludeFld field;
            // Records beyond the count are written from an unattached field, so remains of deleted
            // ones don't go out.
            if (i < GetFieldCount()) field.AttachToFile(memory);
            field.Write(out, sizeMode, compression);
        });
    });
}
