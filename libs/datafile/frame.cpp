/*
 * Reads and sets the number in the record that begins a frame, and keeps the rules of the txd
 * frame, whose data varies in length. Its byte count is checked when it is attached and limited
 * again when it is written.
 */
#include "libs/datafile/frame.h"

#include <algorithm>
#include <cstddef>

#include "libs/datafile/chunk_writer.h"

namespace {

constexpr size_t kTxdHeadSize = offsetof(tag_LX_TXD_FRM, data);
constexpr uint16_t kMaxTxdBytes = sizeof(tag_LX_TXD_FRM::data) - 1;

}  // namespace

uint16_t CLxFrame::GetFrameNumber() const {
    const tag_LX_FRM* header = FrameHdr();
    return header ? header->frameNumber : 0;
}

bool CLxFrame::SetFrameNumber(uint16_t number) {
    tag_LX_FRM* header = FrameHdr();
    if (!header || !IsWriteable()) return false;
    header->frameNumber = number;
    return true;
}

CLxTxdFrame::CLxTxdFrame() : CLxFrame(FourCC("txd "), kTxdHeadSize) {}

bool CLxTxdFrame::AttachParts() {
    uint16_t count = TxdFrame()->byteCount;
    // The limit alone is not enough: a count within it may still reach past a chunk that was cut
    // short.
    return count <= kMaxTxdBytes && kTxdHeadSize + count <= GetSize();
}

void CLxTxdFrame::Write(ChunkWriter& out, int sizeMode, int /*compression*/) const {
    const size_t count = IsAttached() ? std::min<size_t>(TxdFrame()->byteCount, kMaxTxdBytes) : 0;
    WriteUsed(out, sizeMode, kTxdHeadSize + count, kTxdHeadSize + kMaxTxdBytes);
}
