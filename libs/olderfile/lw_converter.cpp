#include "libs/olderfile/lw_converter.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <numeric>
#include <tuple>

#include "libs/datafile/data_frame.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/include_frame.h"
#include "libs/transitions/effects.h"
#include "platform/base/text.h"

using namespace platform;

namespace {

constexpr uint32_t kTicksPerTenth = 12;
constexpr int kItemsPerInput = 5000;  // in the source of a data field

void SetHeader(tag_LX_GRP_HDR& header, const tagLwGRPFRM& older) {
    header.entryEffect = older.entryEffect;
    header.entryDelay = older.entryDelay;
    header.entryMultiplier = older.entryMultiplier;
    header.holdEffect = older.holdEffect;
    header.holdDelay = older.holdDelay;
    header.holdTime = older.holdTime * (older.holdsTicks ? 1 : kTicksPerTenth);
    header.exitEffect = older.exitEffect;
    header.exitDelay = older.exitDelay;
    header.exitMultiplier = older.exitMultiplier;
}

// Whatever is too much for a field becomes the most that it holds.
template <class Field>
Field Clamped(int64_t value) {
    return static_cast<Field>(std::clamp<int64_t>(value, 0, std::numeric_limits<Field>::max()));
}

tagLwGRPFRM OlderRecord(const tag_LX_GRP_HDR& header) {
    tagLwGRPFRM older{};
    older.type = kLwGraphic;
    older.entryEffect = Clamped<uint8_t>(header.entryEffect);
    older.entryDelay = Clamped<uint8_t>(header.entryDelay);
    older.entryMultiplier = Clamped<uint8_t>(header.entryMultiplier);
    older.holdEffect = Clamped<uint8_t>(header.holdEffect);
    older.holdDelay = Clamped<uint8_t>(header.holdDelay);
    older.holdsTicks = header.holdTime <= UINT16_MAX;
    older.holdTime = Clamped<uint16_t>(header.holdTime / (older.holdsTicks ? 1 : kTicksPerTenth));
    older.exitEffect = Clamped<uint8_t>(header.exitEffect);
    older.exitDelay = Clamped<uint8_t>(header.exitDelay);
    older.exitMultiplier = Clamped<uint8_t>(header.exitMultiplier);
    return older;
}

bool IsAllHeld(const tag_LX_GRP_HDR& header, const tagLwGRPFRM& older) {
    tag_LX_GRP_HDR back = header;
    SetHeader(back, older);
    const bool hasMap = header.entryEffect == kTransGradient && !FieldText(header.gradientMap).empty();
    return std::memcmp(&back, &header, sizeof header) == 0 && !hasMap;
}

void SetRecord(tag_LX_TXD_FRM& record, const tagLwTXDFRM& older) {
    record.holdTime = older.holdTime;
    SetFieldText(record.description, FieldText(older.chunks[0].description));
    size_t count = 0;
    for (const auto& chunk : older.chunks)
        for (size_t i = 0; i < std::min<size_t>(chunk.length, sizeof chunk.data); ++i)
            if (chunk.data[i]) record.data[count++] = chunk.data[i];
    record.byteCount = static_cast<uint16_t>(count);
}

tagLwTXDFRM OlderRecord(const tag_LX_TXD_FRM& record) {
    tagLwTXDFRM older{};
    older.type = kLwTransmit;
    older.holdTime = Clamped<uint16_t>(record.holdTime);
    const size_t count = std::min<size_t>(record.byteCount, sizeof record.data - 1);
    for (size_t i = 0; i < std::size(older.chunks); ++i) {
        auto& chunk = older.chunks[i];
        chunk.length = sizeof chunk.data;
        FieldText(record.description).copy(chunk.description, 12);
        const size_t from = std::min(count, i * sizeof chunk.data);
        std::memcpy(chunk.data, record.data + from, std::min(count - from, sizeof chunk.data));
    }
    return older;
}

bool IsAllHeld(const tag_LX_TXD_FRM& record, const tagLwTXDFRM& older) {
    const auto contents = [](const tag_LX_TXD_FRM& of) {
        return std::tuple(
            uint16_t{of.output}, uint32_t{of.holdTime}, FieldText(of.description), int32_t{of.protocol},
            std::string_view(reinterpret_cast<const char*>(of.data), std::min<size_t>(of.byteCount, sizeof of.data)));
    };
    tag_LX_TXD_FRM back{};
    SetRecord(back, older);
    return contents(back) == contents(record);
}

// Two bits for each of blue, green, red and white; 0 stands for all of them.
Color FieldColor(const tagLwDATFLD& older) {
    const int code = older.row >> 12 | older.column >> 12 << 4;
    const auto level = [bits = code ? code : 255](int color) {
        return static_cast<uint8_t>((bits >> (4 + color) & 1) * 170 + (bits >> color & 1) * 85);
    };
    return {level(0), level(1), level(2), level(3)};
}

void SetField(tag_LX_DATA_FLD& field, const tagLwDATFLD& older) {
    field.kind = older.source >= kItemsPerInput;
    field.row = (older.row & 0x7FF) + 1;
    field.column = (older.column & 0xFFF) + 1;
    field.font = older.font;
    field.textColor = FieldColor(older);
    field.backgroundColor = Color{};
    if (!field.kind) return;
    field.source = {static_cast<uint16_t>(older.source % kItemsPerInput), older.length};
    field.options = older.row >> 11 & 1;
    field.input = static_cast<uint16_t>(older.source / kItemsPerInput - 1);
}

void SetPicture(CLxGphFrame& frame, const CLwFrame& older, const SignSize& from, const SignSize& to,
                const LwPlacement& where) {
    if (where.from.IsEmpty() || where.to.IsEmpty()) {
        std::copy_n(older.GetBulbPtr(), std::min(older.GetBulbSize(), to.FrameBytes()), frame.BulbData());
        return;
    }
    const ConstBulbView picture{SLxBulbLayout(from.rows, from.columns, from.color), older.GetBulbPtr()};
    StretchBulbRect(picture, where.from, {SLxBulbLayout(to.rows, to.columns, to.color), frame.BulbData()}, where.to,
                    where.how);
}

// Of a frame that has a counterpart.
void Convert(const CLwFrame& older, const SignSize& from, const SignSize& to, const LwPlacement& where,
             LooseFrame& frame) {
    const auto picture = [&](CLxGphFrame& made) {
        SetHeader(*made.GphHdr(), older.GetFrBuf<tagLwGRPFRM>());
        SetPicture(made, older, from, to, where);
    };
    switch (older.GetFrameType()) {
        case kLwGraphic:
            return picture(frame.Begin<CLxGphFrame>());
        case kLwData:
            frame.Begin<CLxDataFrame>();
            return;
        case kLwDataFields: {
            auto& made = frame.Begin<CLxDataFrame>();
            made.SetFrameDefaults();
            picture(made);
            const auto record = older.GetFrBuf<tagLwDATFRM>();
            const bool isPlaced = !where.from.IsEmpty() && !where.to.IsEmpty();
            for (size_t i = 0; i < std::size(record.fields); ++i) {
                tag_LX_DATA_FLD& field = made.DataHdr()->fields[i];
                SetField(field, record.fields[i]);
                if (field.kind && isPlaced)
                    PlaceField(field, where.from, where.to, static_cast<int>(to.rows), static_cast<int>(to.columns));
            }
            return;
        }
        case kLwInclude: {
            const auto record = older.GetFrBuf<tagLwINCFRM>();
            auto& made = frame.Begin<CLxIncFrame>();
            made.SetFieldCount(1);
            made.EnableField(0, true);
            made.SetFieldPath(0, Format("..\\%s.Lib\\%s.SQX", NameInLibrary(FieldText(record.library)).c_str(),
                                        NameInLibrary(FieldText(record.sequence)).c_str()));
            return;
        }
        case kLwTransmit:
            return SetRecord(*frame.Begin<CLxTxdFrame>().TxdFrame(), older.GetFrBuf<tagLwTXDFRM>());
    }
}

}  // namespace

FrameBatch::Source CLwSeqConverter::ConvertLwFrames(int first, int last, const LwPlacement& where) {
    std::vector<int> numbers(static_cast<size_t>(std::abs(last - first)) + 1);
    std::iota(numbers.begin(), numbers.end(), std::min(first, last));
    if (first > last) std::ranges::reverse(numbers);

    const SignSize from = m_older.GetSeqStats(), to = m_current.Sign();
    return [=, this, next = size_t{0}]() mutable -> FrameBatch::Work {
        while (next < numbers.size()) {
            const auto older = std::make_shared<CLwFrame>();
            if (const Error error = m_older.LoadFrame(numbers[next++], *older))
                return [error](LooseFrame& frame) { frame.Fail(ErrorText(error)); };
            const int type = older->GetFrameType();
            m_repeats += type == kLwRepeat;
            if (type != kLwStart && type != kLwEnd && type != kLwRepeat)
                return [=](LooseFrame& frame) { Convert(*older, from, to, where, frame); };
        }
        return {};
    };
}

Error CLwSeqConverter::ConvertLxFrames(std::string_view path, int first, int last, const FrameBatch::Progress& goesOn) {
    return m_older.Create(path, m_current.Sign(), [&]() -> Error {
        for (int number = first; number <= last; ++number) {
            if (goesOn && !goesOn(number - first)) return kErrorOperationAborted;
            CLxFrame* frame = m_current.Frame(number);
            if (!frame) return kErrorInvalidData;
            const auto append = [&](auto older, const auto& record, std::vector<std::byte> bulbs) {
                older.number = static_cast<uint16_t>(number);
                m_changed += !IsAllHeld(record, older);
                return m_older.AppendFrame(CLwFrame(older, std::move(bulbs)));
            };
            Error error = 0;
            if (frame->Type() == FourCC("grp ")) {
                const tag_LX_GRP_HDR header = *static_cast<CLxGphFrame*>(frame)->GphHdr();
                error = append(OlderRecord(header), header, m_current.Picture(number));
            } else if (frame->Type() == FourCC("txd ")) {
                // A stored record ends after its data.
                tag_LX_TXD_FRM record{};
                const std::span<std::byte> stored = frame->Content();
                std::memcpy(&record, stored.data(), std::min(sizeof record, stored.size()));
                error = append(OlderRecord(record), record, {});
            } else {
                ++m_leftOut;
            }
            if (error) return error;
        }
        return 0;
    });
}

std::string CLwSeqConverter::Warning() const {
    std::string text;
    const auto tell = [&](int count, const char* what) {
        if (count) text += (text.empty() ? "" : "\n") + Format(what, count);
    };
    tell(m_repeats, "Warning: Repeat Frame Encountered in Orvan sequence, it cannot be converted to Orvid");
    tell(m_leftOut, "Frames left out: %d. An Orvan sequence holds only pictures and data to transmit.");
    tell(m_changed, "Frames changed: %d. An Orvan sequence cannot hold all of their times, effects or texts.");
    return text;
}
