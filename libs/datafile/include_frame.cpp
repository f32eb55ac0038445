#include "libs/datafile/include_frame.h"

#include <algorithm>

#include "libs/datafile/chunk_writer.h"

namespace {

constexpr size_t kHeadSize = sizeof(tag_LX_INC_FIELD);

}  // namespace

std::string_view CLxIncludeFld::Path() const {
    if (!IsAttached()) return {};
    size_t room = std::min(Content().size() - kHeadSize, kMaxPath);
    std::string_view path(reinterpret_cast<const char*>(Data() + kHeadSize), room);
    return path.substr(0, path.find('\0'));
}

bool CLxIncludeFld::SetPath(std::string_view path) {
    if (!IsWriteable() || path.size() > kMaxPath || kHeadSize + path.size() >= Content().size()) return false;
    std::span<std::byte> room = Content().subspan(kHeadSize);
    std::ranges::fill(room, std::byte{});
    path.copy(reinterpret_cast<char*>(room.data()), path.size());
    return true;
}

void CLxIncludeFld::Write(ChunkWriter& out, int sizeMode, int compression) const {
    if (sizeMode == 0) return CLxRiffChunk::Write(out, sizeMode, compression);
    size_t size = kHeadSize + (sizeMode > 0 ? kMaxPath : Path().size()) + 1;
    out.Put(Kind(), Content().first(std::min(Content().size(), kHeadSize + Path().size())),
            IsAttached() ? RoundUpToEven(size) : size);
}

bool CLxIncFrame::AttachParts() {
    if (!m_header.AttachToFile(FindSubChunk(FourCC("inch")), IsWriteable())) return false;
    m_fields = ChunkRow(*this, FourCC("incf"), kMaxFields);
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
    return found ? found->Path() : std::string_view();
}

bool CLxIncFrame::SetFieldPath(int field, std::string_view path) {
    std::optional<CLxIncludeFld> found = GetFieldPtr(field);
    return found && found->SetPath(path);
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

int CLxIncFrame::AddField() {
    int field = GetFieldCount();
    if (!SetFieldCount(field + 1)) return -1;
    std::ranges::fill(GetFieldPtr(field)->Content(), std::byte{});
    return field;
}

bool CLxIncFrame::InsertField(int field) {
    if (field < 0 || field >= GetFieldCount()) return false;
    int added = AddField();
    if (added < 0) return false;
    m_fields.Move(added, field);
    return true;
}

bool CLxIncFrame::DeleteField(int field) {
    int last = GetFieldCount() - 1;
    if (field < 0 || field > last || !SetFieldCount(last)) return false;
    m_fields.Move(field, last);
    return true;
}

void CLxIncFrame::Write(ChunkWriter& out, int sizeMode, int compression) const {
    out.List(Kind(), [&] {
        m_header.Write(out, sizeMode, compression);
        m_fields.ForFirst(sizeMode > 0 ? kMaxFields : GetFieldCount(), [&](int i, std::span<std::byte> memory) {
            CLxIncludeFld field;
            if (i < GetFieldCount()) field.AttachToFile(memory);
            field.Write(out, sizeMode, compression);
        });
    });
}
