/*
 * Reads and sets texts in place in the bytes of their chunks, and saves the list of them. The list
 * keeps no text objects: it attaches a fresh one to the chunk it finds, for each request and for
 * each kind in a save. The kinds are saved in the order of the table.
 */
#include "libs/datafile/riff_string.h"

#include <algorithm>

#include "libs/datafile/chunk_writer.h"

namespace {

constexpr uint32_t kInfoTexts[] = {CLxRiffInfo::kComments, CLxRiffInfo::kKeywords, CLxRiffInfo::kSoftware,
                                   CLxRiffInfo::kCopyright, CLxRiffInfo::kCreationDate};
constexpr int kMaxInfoText = 255;

}  // namespace

std::span<std::byte> CLxRiffString::Room() const {
    return IsAttached() ? Content().subspan(m_textStart) : std::span<std::byte>();
}

std::string_view CLxRiffString::GetPtrToString() const {
    std::span<std::byte> room = Room();
    std::string_view text(reinterpret_cast<const char*>(room.data()), std::min(room.size(), m_maxLength));
    return text.substr(0, text.find('\0'));
}

bool CLxRiffString::SetString(std::string_view text) {
    std::span<std::byte> room = Room();
    // `>=` keeps a byte for the zero: a room of 4 takes "abc" but not "abcd". Without a chunk the
    // room is empty, so even an empty text is refused.
    if (text.size() > m_maxLength || text.size() >= room.size() || !IsWriteable()) return false;
    std::ranges::fill(room, std::byte{});
    text.copy(reinterpret_cast<char*>(room.data()), text.size());
    return true;
}

void CLxRiffString::Write(ChunkWriter& out, int sizeMode, int /*compression*/) const {
    WriteUsed(out, sizeMode, m_textStart + GetPtrToString().size(), m_textStart + m_maxLength);
}

CLxRiffString CLxRiffInfo::Text(uint32_t kind) const {
    CLxRiffString text(kind, kMaxInfoText);
    text.AttachToFile(FindSubChunk(kind), IsWriteable());
    return text;
}

void CLxRiffInfo::Write(ChunkWriter& out, int sizeMode, int compression) const {
    out.List(Kind(), [&] {
        for (uint32_t kind : kInfoTexts) Text(kind).Write(out, sizeMode, compression);
    });
}
