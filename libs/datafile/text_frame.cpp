/*
 * Reads, changes and writes a frame of typed text held in a tree of chunks. Attaching finds the
 * parts and points the members at them, and the other methods then work through the text header
 * and the row of colour fields. The picture of a field is not kept as a member: Color builds a
 * view of it on demand, with the packing method that the header holds for it. Write puts the parts
 * out again and notes in the new header how the pictures were packed.
 */
#include "libs/datafile/text_frame.h"

#include <algorithm>

#include "libs/datafile/chunk_writer.h"

bool CLxTextFrame::AttachParts() {
    if (!CLxGphFrame::AttachParts() || !m_textHeader.AttachToFile(FindSubChunk(FourCC("txth")), IsWriteable()) ||
        !m_text.AttachToFile(FindSubChunk(FourCC("ttxt")), IsWriteable())) {
        return false;
    }
    // The method stands in the text header, so "txth" has to be attached before this point, and
    // the method is set before the picture is attached.
    m_combined.SetCompressMethod(TextHdr()->combinedMethod);
    if (!m_combined.AttachToFile(FindSubChunk(FourCC("tblb")), IsWriteable())) return false;

    const uint16_t count = TextHdr()->colorCount;
    m_fields = ChunkRow(*this, FourCC("tinf"), std::min<int>(count, kMaxTextFields));
    // A header that counts more fields than the row holds makes the whole attach fail.
    return m_fields.Count() == count;
}

void CLxTextFrame::SetBulbCompInfoPtr(SLxBulbCompInfo* settings) {
    CLxGphFrame::SetBulbCompInfoPtr(settings);
    m_combined.SetBulbCompInfoPtr(settings);
}

// A frame that is edited has room for more, which was never packed.
std::vector<CLxBulbData> CLxTextFrame::Colors() const {
    std::vector<CLxBulbData> colors;
    // Disabled fields in front of the last enabled one are visited too.
    m_fields.ForFirst(GetNumColorsUsed(), [&](int i, std::span<std::byte> field) {
        if (const CLxColorBulbData color = Color(i, field); color.IsAttached()) colors.push_back(color);
    });
    return colors;
}

CLxColorBulbData CLxTextFrame::Color(int field, std::span<std::byte> memory) const {
    CLxRiffChunk list;
    list.AttachToFile(memory);
    CLxColorBulbData color;
    color.SetBulbCompInfoPtr(m_colorSettings);
    // A number outside the row comes with empty memory and must not index colorMethod.
    if (!memory.empty()) color.SetCompressMethod(TextHdr()->colorMethod[field]);
    color.AttachToFile(list.FindSubChunk(FourCC("tclr")), IsWriteable());
    return color;
}

std::byte* CLxTextFrame::GetPtrToFieldColor(int field) const {
    return Color(field, m_fields.At(field)).BulbData();
}

std::vector<std::byte> CLxTextFrame::GetFieldColor(int field) const {
    const CLxColorBulbData color = Color(field, m_fields.At(field));
    return color.IsAttached() ? color.Picture() : std::vector<std::byte>();
}

bool CLxTextFrame::SetFieldColor(int field, std::span<const std::byte> color) {
    if (!IsWriteable() || m_fields.At(field).empty()) return false;
    std::span<std::byte> content = Color(field, m_fields.At(field)).Content();
    // A shorter colour replaces only the first bytes, and those behind them keep their values.
    if (color.size() <= content.size()) std::ranges::copy(color, content.begin());
    return true;
}

bool CLxTextFrame::SetColorEnableFlag(int field, int32_t value) {
    if (!IsWriteable() || field < 0 || field >= m_fields.Count()) return false;
    TextHdr()->colorEnabled[field] = value;
    return true;
}

int CLxTextFrame::GetNumColorsUsed() const {
    // Counts back from the end, so gaps are included: flags 1, 0, 1, 0 give 3, and no flag set
    // gives 0.
    int count = m_fields.Count();
    while (count > 0 && TextHdr()->colorEnabled[count - 1] == 0) --count;
    return count;
}

void CLxTextFrame::Write(ChunkWriter& out, int sizeMode, int compression) const {
    const int fields = sizeMode > 0 ? kMaxTextFields : sizeMode < 0 ? GetNumColorsUsed() : m_fields.Count();
    const int colorCompression = sizeMode > 0 ? 1 : compression;  // who edits a text needs them
    out.List(Kind(), [&] {
        tag_LX_GRP_HDR* header = WriteHeader(out);
        auto textHeader = out.PutRecord<tag_LX_TEXT_HDR>(FourCC("txth"), m_textHeader.Content());
        WritePicture(out, sizeMode, compression, header);
        int32_t combinedMethod = m_combined.WritePicture(out, sizeMode, compression);
        m_text.Write(out, sizeMode, compression);
        // The methods are known only once the pictures are written, though "txth" stands in front
        // of them, so its record is completed afterwards.
        if (textHeader) {
            textHeader->colorCount = static_cast<uint16_t>(fields);
            textHeader->combinedMethod = combinedMethod;
        }
        m_fields.ForFirst(fields, [&](int i, std::span<std::byte> field) {
            int32_t method = LX_BULB_RAW;
            out.List(FourCC("tinf"), [&] { method = Color(i, field).WritePicture(out, sizeMode, colorCompression); });
            if (textHeader) textHeader->colorMethod[i] = method;
        });
    });
}
