#include "libs/datafile/data_frame.h"

#include <algorithm>
#include <array>
#include <cstddef>

#include "libs/datafile/chunk_writer.h"
#include "libs/datafile/registry.h"

namespace {

constexpr int kMaxTemplateName = 64;

constexpr size_t DataHeaderSize(size_t fields) {
    return offsetof(tag_LX_DATA_HDR, fields) + fields * sizeof(tag_LX_DATA_FLD);
}

// The texts of a field, in the order in which they are stored.
struct FieldTextKind {
    uint32_t kind;
    int maxLength;
};
constexpr FieldTextKind kDescription{FourCC("ddes"), 40};
constexpr FieldTextKind kSampleText{FourCC("dtxt"), 100};

CLxRiffString TextOfField(std::span<std::byte> field, FieldTextKind which, bool writeable) {
    CLxRiffChunk list;
    list.AttachToFile(field);
    CLxRiffString text(which.kind, which.maxLength);
    text.AttachToFile(list.FindSubChunk(which.kind), writeable);
    return text;
}

}  // namespace

bool CLxDataFrame::AttachParts() {
    if (!CLxGphFrame::AttachParts() || !m_dataHeader.AttachToFile(FindSubChunk(FourCC("dath")), IsWriteable()) ||
        m_dataHeader.GetSize() < DataHeaderSize(0)) {
        return false;
    }
    const uint16_t count = DataHdr()->fieldCount;
    if (count > kMaxDataFields || m_dataHeader.GetSize() < DataHeaderSize(count)) return false;

    CLxRiffChunk templates;
    templates.AttachToFile(FindSubChunk(FourCC("dftl")));
    m_templates = ChunkRow(templates, FourCC("dtpl"), kDataInputs);
    m_fields = ChunkRow(*this, FourCC("dinf"), count);
    return m_fields.Count() == count;
}

int CLxDataFrame::GetNumFieldsUsed() const {
    int count = m_fields.Count();
    while (count > 0 && DataHdr()->fields[count - 1].kind == 0) --count;
    return count;
}

CLxRiffString CLxDataFrame::TemplateName(int input) const {
    CLxRiffString name(FourCC("dtpl"), kMaxTemplateName);
    name.AttachToFile(m_templates.At(input), IsWriteable());
    return name;
}

std::string_view CLxDataFrame::GetPtrToTemplateName(int input) const {
    return TemplateName(input).GetPtrToString();
}
bool CLxDataFrame::SetTemplateName(int input, std::string_view name) {
    return TemplateName(input).SetString(name);
}
std::string_view CLxDataFrame::GetPtrToFieldDescription(int field) const {
    return TextOfField(m_fields.At(field), kDescription, IsWriteable()).GetPtrToString();
}
bool CLxDataFrame::SetFieldDescription(int field, std::string_view text) {
    return TextOfField(m_fields.At(field), kDescription, IsWriteable()).SetString(text);
}
std::string_view CLxDataFrame::GetPtrToFieldSampleText(int field) const {
    return TextOfField(m_fields.At(field), kSampleText, IsWriteable()).GetPtrToString();
}
bool CLxDataFrame::SetFieldSampleText(int field, std::string_view text) {
    return TextOfField(m_fields.At(field), kSampleText, IsWriteable()).SetString(text);
}

void CLxDataFrame::SetFrameDefaults() {
    if (!IsWriteable() || !DataHdr()) return;
    for (int i = 0; i < m_fields.Count(); ++i) {
        DataHdr()->fields[i].textColor = platform::Color{255, 255, 255, 255};
        DataHdr()->fields[i].backgroundColor = platform::Color{};
    }

    // Where nothing is configured, fonts and names stay as they are.
    std::array<platform::FontRecord, std::size(tag_LX_DATA_HDR{}.fonts)> fonts;
    std::ranges::copy(DataHdr()->fonts, fonts.begin());
    CLxRegistry::GetDefaultDataFonts(fonts);
    std::ranges::copy(fonts, DataHdr()->fonts);
    for (int input = 0; input < kDataInputs; ++input) {
        InputSettings settings{.defaultTemplate = std::string(GetPtrToTemplateName(input))};
        CLxRegistry::GetInputParams(input + 1, settings);
        SetTemplateName(input, settings.defaultTemplate);
    }
}

void CLxDataFrame::Write(ChunkWriter& out, int sizeMode, int compression) const {
    const int fields = sizeMode > 0 ? kMaxDataFields : sizeMode < 0 ? GetNumFieldsUsed() : m_fields.Count();
    out.List(Kind(), [&] {
        tag_LX_GRP_HDR* header = WriteHeader(out);
        std::span<std::byte> dataHeader = out.Put(FourCC("dath"), m_dataHeader.Content(), DataHeaderSize(fields));
        if (!dataHeader.empty()) {
            reinterpret_cast<tag_LX_DATA_HDR*>(dataHeader.data())->fieldCount = static_cast<uint16_t>(fields);
        }
        if (sizeMode != 0 || m_templates.Count() > 0) {
            out.List(FourCC("dftl"), [&] {
                for (int i = 0; i < kDataInputs; ++i) TemplateName(i).Write(out, sizeMode, compression);
            });
        }
        WritePicture(out, sizeMode, compression, header);
        m_fields.ForFirst(fields, [&](int, std::span<std::byte> field) {
            out.List(FourCC("dinf"), [&] {
                TextOfField(field, kDescription, false).Write(out, sizeMode, compression);
                TextOfField(field, kSampleText, false).Write(out, sizeMode, compression);
            });
        });
    });
}

void PlaceField(tag_LX_DATA_FLD& field, const platform::Rect& from, const platform::Rect& to, int rows, int columns) {
    const auto place = [](int at, int first, int size, int newFirst, int newSize, int most) {
        const int64_t moved = newFirst + int64_t{at - 1 - first} * newSize / std::max(size, 1);
        return static_cast<uint16_t>(std::clamp<int64_t>(moved + 1, 1, most));
    };
    field.row = place(field.row, from.y, from.height, to.y, to.height, rows);
    field.column = place(field.column, from.x, from.width, to.x, to.width, columns);
}
