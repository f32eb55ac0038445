/*
 * Ties the header record and the picture chunk of a graphic frame to the file, and writes both out
 * again. The header names the method by which the picture is packed, so reading attaches the
 * header first and hands the method on, and writing fills it in last.
 */
#include "libs/datafile/graphic_frame.h"

#include <algorithm>

#include "libs/datafile/chunk_writer.h"

bool CLxGphFrame::AttachParts() {
    if (!m_header.AttachToFile(FindSubChunk(FourCC("grph")), IsWriteable())) return false;
    m_picture.SetCompressMethod(GphHdr()->bulbMethod);
    return m_picture.AttachToFile(FindSubChunk(FourCC("bulb")), IsWriteable());
}

bool CLxGphFrame::BuildsOnOthers() const {
    return std::ranges::any_of(Pictures(), &CLxBulbData::BuildsOnOthers) ||
           std::ranges::any_of(Colors(), &CLxBulbData::BuildsOnOthers);
}

bool CLxGphFrame::CanUnpack() const {
    return std::ranges::all_of(Pictures(), &CLxBulbData::CanUnpack) &&
           std::ranges::all_of(Colors(), &CLxBulbData::CanUnpack);
}

void CLxGphFrame::Write(ChunkWriter& out, int sizeMode, int compression) const {
    out.List(Kind(), [&] {
        tag_LX_GRP_HDR* header = WriteHeader(out);
        WritePicture(out, sizeMode, compression, header);
    });
}

tag_LX_GRP_HDR* CLxGphFrame::WriteHeader(ChunkWriter& out) const {
    return out.PutRecord<tag_LX_GRP_HDR>(FourCC("grph"), m_header.Content());
}

void CLxGphFrame::WritePicture(ChunkWriter& out, int sizeMode, int compression, tag_LX_GRP_HDR* header) const {
    int32_t method = m_picture.WritePicture(out, sizeMode, compression);
    // The method comes out of packing the picture, when the header record in front of it has
    // already been put out.
    if (header) header->bulbMethod = method;
}
