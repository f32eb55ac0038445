// Sequences of the older generation of signs (.seq, .msg): frames of bulbs, data, texts to transmit and includes.
//
//     CLwSeq older;
//     if (Error error = older.Open(path)) return Tell(error);
//     CLwFrame frame;
//     if (!older.LoadFrame(1, frame) && frame.IsGraphical()) Show(older.GetSeqStats(), frame.GetBulbPtr());
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "common/bulb_layout.h"
#include "platform/base/bytes.h"
#include "platform/files/file.h"

enum LwFrameType : uint8_t {
    kLwStart = 0,
    kLwEnd = 1,
    kLwInclude = 2,
    kLwRepeat = 3,
    kLwGraphic = 4,
    kLwData = 5,
    kLwDataFields = 6,  // with a picture
    kLwTransmit = 7,
};

// How every frame begins, and all that a start, an end, a repeat and a data frame without picture have.
struct [[gnu::packed]] tagLwFRM {
    uint8_t unused[2];
    uint8_t type;
    uint16_t number;
    uint8_t unused2[27];
};

struct [[gnu::packed]] tagLwINCFRM {
    uint8_t unused[2];
    uint8_t type;
    uint16_t number;
    uint8_t unused2[11];
    char sequence[8];  // without path and extension
    char library[8];
};

// Times are counted in ticks of 1/120 second. One step of an effect lasts delay + 4 ticks.
struct [[gnu::packed]] tagLwGRPFRM {
    uint8_t unused[2];
    uint8_t type;
    uint16_t number;
    uint8_t unused2;
    uint8_t holdsTicks;  // 0 when the hold time counts tenths of a second
    uint8_t entryMultiplier;
    uint8_t entryEffect;
    uint8_t entryDelay;
    uint8_t holdEffect;
    uint8_t holdDelay;
    uint16_t holdTime;
    uint8_t exitEffect;
    uint8_t exitDelay;
    uint8_t exitMultiplier;
    uint8_t unused3[15];
};

// A place where data of an input show. Row and column count from 0.
struct [[gnu::packed]] tagLwDATFLD {
    uint16_t source;  // input * 5000 + item, both from 1; 0 for none
    uint8_t length;
    uint16_t row;     // bits 0 to 10; bit 11: the data tell the colour; 12 to 15: low bits of the colour
    uint16_t column;  // bits 0 to 11; 12 to 15: high bits of the colour
    uint8_t font;
};
struct [[gnu::packed]] tagLwDATFRM {
    tagLwGRPFRM graphic;
    tagLwDATFLD fields[128];
};

struct [[gnu::packed]] tagLwTXDFRM {
    struct [[gnu::packed]] Chunk {
        uint8_t length;
        char description[15];  // that of the frame, in the first chunk
        uint8_t data[16];
    };
    uint8_t unused[2];
    uint8_t type;
    uint16_t number;
    uint16_t holdTime;
    uint8_t unused2[9];
    Chunk chunks[16];
};

static_assert(sizeof(tagLwFRM) == 32 && sizeof(tagLwINCFRM) == 32 && sizeof(tagLwGRPFRM) == 32);
static_assert(sizeof(tagLwDATFRM) == 1056 && sizeof(tagLwTXDFRM) == 528);

// A frame, with a picture where its type has one. It is good without its file.
class CLwFrame {
public:
    CLwFrame() = default;

    // With the type that the record names.
    template <class Record>
    explicit CLwFrame(const Record& record, std::vector<std::byte> bulbs = {})
        : m_record(sizeof record), m_bulbs(std::move(bulbs)) {
        platform::Store(m_record.data(), record);
    }

    int GetFrameType() const { return m_record.empty() ? -1 : std::to_integer<int>(m_record[2]); }
    bool IsGraphical() const { return GetFrameType() == kLwGraphic || GetFrameType() == kLwDataFields; }

    // The record of its type. What another one has beyond it is 0.
    template <class Record>
    Record GetFrBuf() const {
        Record record{};
        std::memcpy(&record, m_record.data(), std::min(sizeof record, m_record.size()));
        return record;
    }

    // One raw picture for the sign of its sequence; null and 0 without.
    const std::byte* GetBulbPtr() const { return m_bulbs.empty() ? nullptr : m_bulbs.data(); }
    size_t GetBulbSize() const { return m_bulbs.size(); }

private:
    friend class CLwSeq;

    std::vector<std::byte> m_record;
    std::vector<std::byte> m_bulbs;
};

class CLwSeq {
public:
    // Reads all of it: what comes later never waits for its disk. 13 when the file is something else or damaged.
    platform::Error Open(std::string_view path);
    void Close();
    bool IsOpen() const { return !m_bytes.empty(); }

    int GetNFrames() const { return static_cast<int>(m_frames.size()); }
    const SignSize& GetSeqStats() const { return m_sign; }         // the sign that it is for
    platform::Error LoadFrame(int number, CLwFrame& frame) const;  // from 1; 38 when there is none

    // Writes a file as a whole. `write` appends the frames, and gives 0 or why there is to be no file. A failure leaves
    // what was at the path.
    platform::Error Create(std::string_view path, const SignSize& sign, const std::function<platform::Error()>& write);
    platform::Error AppendFrame(const CLwFrame& frame);  // 87 when its record or picture has another size than its type

private:
    std::string m_bytes;
    SignSize m_sign;
    std::vector<size_t> m_frames;      // where each begins
    platform::File* m_next = nullptr;  // while a file is written
    int m_written = 0;
};
