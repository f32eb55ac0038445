#include "libs/datafile/riff_string.h"

#include <algorithm>

#include "libs/datafile/chunk_writer.h"

namespace {

constexpr uint32_t kInfoTexts[] = {CLxRiffInfo::kComments, CLxRiffInfo::kKeywords, CLxRiffInfo::kSoftware,
                                   CLxRiffInfo::kCopyright, CLxRiffInfo::kCreationDate};
constexpr int kMaxInfoText = 255;

}  // namespace

std::string_view CLxRiffString::GetPtrToString() const {
    std::span<std::byte> content = Content();
    std::string_view text(reinterpret_cast<const char*>(content.data()), std::min(content.size(), m_maxLength));
    return text.substr(0, text.find('\0'));
}

bool CLxRiffString::SetString(std::string_view text) {
    std::span<std::byte> content = Content();
    if (text.size() > m_maxLength || text.size() >= content.size() || !IsWriteable()) return false;
    std::ranges::fill(content, std::byte{});
    text.copy(reinterpret_cast<char*>(content.data()), text.size());
    return true;
}

void CLxRiffString::Write(ChunkWriter& out, int sizeMode, int compression) const {
    if (sizeMode == 0) return CLxRiffChunk::Write(out, sizeMode, compression);

    std::string_view text = GetPtrToString();
    size_t size = (sizeMode > 0 ? m_maxLength : text.size()) + 1;
    out.Put(Kind(), std::as_bytes(std::span(text)), IsAttached() ? RoundUpToEven(size) : size);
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
