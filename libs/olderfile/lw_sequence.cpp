#include "libs/olderfile/lw_sequence.h"

using namespace platform;

namespace {

//   "LWSQ"
//   uint16  rows, columns, colour format and number of frames
//   the frames: the record of the type, and a picture where the type has one
struct [[gnu::packed]] FileHeader {
    char mark[4] = {'L', 'W', 'S', 'Q'};
    uint16_t rows = 0;
    uint16_t columns = 0;
    uint16_t color = 0;
    uint16_t frameCount = 0;
};

// Of the record; 0 when there is no such type.
size_t RecordSize(int type) {
    switch (type) {
        case kLwStart:
        case kLwEnd:
        case kLwRepeat:
        case kLwData:
            return sizeof(tagLwFRM);
        case kLwInclude:
            return sizeof(tagLwINCFRM);
        case kLwGraphic:
            return sizeof(tagLwGRPFRM);
        case kLwDataFields:
            return sizeof(tagLwDATFRM);
        case kLwTransmit:
            return sizeof(tagLwTXDFRM);
        default:
            return 0;
    }
}

// Far more than signs of that generation could show.
constexpr uint64_t kMostBytes = uint64_t{1} << 30;

}  // namespace

void CLwSeq::Close() {
    m_bytes = {};
    m_frames.clear();
    m_sign = {};
}

Error CLwSeq::Open(std::string_view path) {
    Close();
    const Error error = [&]() -> Error {
        File file;
        FileHeader header;
        size_t got = 0;
        if (Error failure = file.Open(path, Access::Read, Share::ReadWrite)) return failure;
        if (Error failure = file.Read(&header, sizeof header, got)) return failure;
        if (got < sizeof header ||
            std::string_view(header.mark, sizeof header.mark) != std::string_view(FileHeader().mark, 4) ||
            header.rows < 1 || header.rows > kMaxRows || header.columns < 1 || header.columns > kMaxColumns ||
            header.color >= LX_NO_COLOR) {
            return kErrorInvalidData;
        }
        m_sign = {header.rows, header.columns, ToSignColor(header.color)};

        if (Error failure = ReadWhole(file, m_bytes, kMostBytes)) return failure;
        size_t at = sizeof header;
        for (int i = 0; i < header.frameCount; ++i) {
            if (m_bytes.size() - at < sizeof(tagLwFRM)) return kErrorInvalidData;
            const CLwFrame frame(Load<tagLwFRM>(&m_bytes[at]));
            const size_t recordSize = RecordSize(frame.GetFrameType());
            const size_t size = recordSize + (frame.IsGraphical() ? m_sign.FrameBytes() : 0);
            if (recordSize == 0 || size > m_bytes.size() - at) return kErrorInvalidData;
            m_frames.push_back(at);
            at += size;
        }
        return at == m_bytes.size() ? 0 : kErrorInvalidData;
    }();
    if (error) Close();
    return error;
}

Error CLwSeq::LoadFrame(int number, CLwFrame& frame) const {
    if (number < 1 || number > GetNFrames()) return kErrorHandleEof;
    const auto* record = reinterpret_cast<const std::byte*>(&m_bytes[m_frames[static_cast<size_t>(number) - 1]]);
    const std::byte* bulbs = record + RecordSize(std::to_integer<int>(record[offsetof(tagLwFRM, type)]));
    frame.m_record.assign(record, bulbs);
    frame.m_bulbs.assign(bulbs, bulbs + (frame.IsGraphical() ? m_sign.FrameBytes() : 0));
    return 0;
}

Error CLwSeq::Create(std::string_view path, const SignSize& sign, const std::function<Error()>& write) {
    Close();
    m_sign = sign;
    const Error error = WriteWhole(path, [&](File& next) -> Error {
        m_next = &next;
        m_written = 0;
        FileHeader header{.rows = static_cast<uint16_t>(sign.rows),
                          .columns = static_cast<uint16_t>(sign.columns),
                          .color = static_cast<uint16_t>(sign.color)};
        if (Error failure = next.Write(&header, sizeof header)) return failure;
        if (Error failure = write()) return failure;
        header.frameCount = static_cast<uint16_t>(m_written);
        if (Error failure = next.Seek(0)) return failure;
        return next.Write(&header, sizeof header);
    });
    m_next = nullptr;
    Close();
    return error;
}

Error CLwSeq::AppendFrame(const CLwFrame& frame) {
    if (!m_next || m_written == UINT16_MAX || frame.m_record.empty() ||
        frame.m_record.size() != RecordSize(frame.GetFrameType()) ||
        frame.m_bulbs.size() != (frame.IsGraphical() ? m_sign.FrameBytes() : 0)) {
        return kErrorInvalidParameter;
    }
    ++m_written;
    if (Error error = m_next->Write(frame.m_record.data(), frame.m_record.size())) return error;
    return m_next->Write(frame.m_bulbs.data(), frame.m_bulbs.size());
}
