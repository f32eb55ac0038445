// The records of a sequence's frames, as they lie in files and in memory. They are packed: read and write fields by
// value, never through a reference or pointer to one.
//
// Times are counted in ticks of 1/120 second. Frames count from 1. Bytes called unused are kept as they are.
#pragma once

#include <cstdint>

#include "common/record_text.h"
#include "platform/base/bytes.h"
#include "platform/picture/font_record.h"
#include "platform/picture/pixels.h"

inline constexpr uint32_t kFrameTicksPerSecond = 120;

// A value at any address, read and written as a whole.
template <class T>
struct Unaligned {
    uint8_t bytes[sizeof(T)];

    operator T() const { return platform::Load<T>(bytes); }
    Unaligned& operator=(const T& value) {
        platform::Store(bytes, value);
        return *this;
    }
};

// How every frame's record begins.
struct [[gnu::packed]] tag_LX_FRM {
    uint16_t frameNumber;
    uint8_t unused[14];
};

// Graphic, data and text frames: how they come, stay and go. One step of an effect lasts delay + 4 ticks.
struct [[gnu::packed]] tag_LX_GRP_HDR {
    tag_LX_FRM frame;
    int32_t entryEffect;
    int32_t entryDelay;
    uint16_t entryMultiplier;  // how far one step goes
    int32_t holdEffect;
    int32_t holdDelay;
    uint32_t holdTime;
    int32_t exitEffect;
    uint16_t exitMultiplier;
    int32_t exitDelay;
    int32_t bulbMethod;    // tag_LX_BULB_COMPRESS_TYPE of the picture; 0 while the file is edited
    char gradientMap[16];  // the picture that entry effect 52 follows, without its extension
    uint8_t unused[12];
};

// The start of a sequence: the sign it is made for, and figures about it.
struct [[gnu::packed]] tag_LX_SOS_FRM {
    tag_LX_FRM frame;
    uint16_t rows;
    uint16_t columns;
    int32_t color;      // tag_LX_SIGN_COLOR
    int32_t pixelTech;  // tag_LX_PIXEL_TECH
    uint32_t runTime;   // of one pass, in milliseconds
    uint16_t thumbnailFrame;
    uint16_t frameCount;
    uint16_t includeCount;
    uint8_t previewOnly;  // 1 when no sign may play it
    uint8_t unused[9];
};

struct [[gnu::packed]] tag_LX_EOS_FRM {
    tag_LX_FRM frame;  // numbered after the last frame, by whoever plays it
    uint8_t unused[16];
};

// Bytes for one of the computer's data outputs.
struct [[gnu::packed]] tag_LX_TXD_FRM {
    tag_LX_FRM frame;
    uint16_t output;  // from 0
    uint32_t holdTime;
    char description[17];
    int32_t protocol;  // 0 to 3
    uint16_t byteCount;
    uint8_t unused[355];
    uint8_t data[257];  // at most 256 bytes and a zero; a stored record ends after the last byte in use
};

// A sound file to play.
struct [[gnu::packed]] tag_LX_SND_FRM {
    tag_LX_FRM frame;
    uint16_t mode;       // for the sound player
    uint32_t delayTime;  // in milliseconds
    uint8_t unused[4];
    uint32_t holdTime;
    uint8_t unused2[4];
    char path[366];
};

// A place on the sign where a data frame shows what is known only when it plays.
struct [[gnu::packed]] tag_LX_DATA_FLD {
    struct [[gnu::packed]] Source {
        uint16_t item;  // position in the input's data, from 1
        uint16_t length;
    };
    struct [[gnu::packed]] Picture {
        uint16_t flags;  // bit 0: of the size given here; bit 1: stretched to it
        uint16_t height;
        uint16_t width;
    };

    uint32_t kind;  // 0 free, 1 text of an input, 2 time, 3 date, 4 temperature, 5 picture named by an input
    uint16_t row;   // row and column from 1
    uint16_t column;
    uint16_t font;  // from 1; 0 is none
    Unaligned<platform::Color> textColor;
    Unaligned<platform::Color> backgroundColor;
    uint32_t overlay;  // 0 on black; 1 to 4 over the picture, with an outline that wide
    uint16_t flags;    // bit 0: smooth text
    uint8_t unused[8];
    union [[gnu::packed]] {
        uint32_t format;  // kinds 2 to 4
        Source source;    // kinds 1 and 5
    };
    union [[gnu::packed]] {
        uint16_t offsetEnabled;  // kinds 2 and 3
        uint16_t sensor;         // kind 4, from 0
    };
    union [[gnu::packed]] {
        int16_t minutesOffset;  // kinds 2 and 3
        uint16_t options;       // kind 1: what codes in the data may change; bit 0 colour, 1 font, 2 blinking
    };
    union [[gnu::packed]] {
        uint16_t input;     // kinds 1 and 5, from 0
        uint16_t language;  // kind 3
    };
    union [[gnu::packed]] {
        uint32_t justification;  // kinds 1 to 3: 0 as it comes, 1 left, 2 centred, 3 right
        Picture picture;         // kind 5
    };
    uint8_t unused2[16];
};

inline constexpr int kMaxDataFields = 512;
inline constexpr int kDataInputs = 16;

struct [[gnu::packed]] tag_LX_DATA_HDR {
    Unaligned<platform::FontRecord> fonts[16];
    uint16_t
        fieldCount;  // of the records that follow: all while the file is edited, up to the last one used when stored
    uint8_t unused[14];
    tag_LX_DATA_FLD fields[kMaxDataFields];
};

inline constexpr int kMaxTextFields = 100;

struct [[gnu::packed]] tag_LX_TEXT_HDR {
    Unaligned<platform::FontRecord> fonts[kMaxTextFields];
    uint16_t
        colorCount;  // colour pictures in the frame: all while the file is edited, up to the last enabled one stored
    uint8_t unused[200];
    int32_t combinedMethod;  // tag_LX_BULB_COMPRESS_TYPE of the combined picture and of each colour picture
    int32_t colorMethod[kMaxTextFields];
    int32_t colorEnabled[kMaxTextFields];
    uint8_t drawMode;
    uint8_t outline;  // in bulbs, one more than there are; 0 where nobody has said: one bulb
    uint8_t unused2[15];
};

struct [[gnu::packed]] tag_LX_INC_HDR {
    tag_LX_FRM frame;
    uint16_t fieldCount;
    uint8_t unused[30];
};

// The path of the included sequence follows, with a zero after it.
struct [[gnu::packed]] tag_LX_INC_FIELD {
    uint8_t isEnabled;
    uint8_t unused[15];
};

struct [[gnu::packed]] tag_LX_CMD_HDR {
    tag_LX_FRM frame;
    uint16_t commandCount;
    uint8_t unused[22];
};

static_assert(sizeof(tag_LX_FRM) == 16 && sizeof(tag_LX_GRP_HDR) == 80 && sizeof(tag_LX_SOS_FRM) == 48);
static_assert(sizeof(tag_LX_EOS_FRM) == 32 && sizeof(tag_LX_TXD_FRM) == 657 && sizeof(tag_LX_SND_FRM) == 400);
static_assert(sizeof(tag_LX_DATA_FLD) == 64 && sizeof(tag_LX_DATA_HDR) == 33744 && sizeof(tag_LX_TEXT_HDR) == 7023);
static_assert(sizeof(tag_LX_INC_HDR) == 48 && sizeof(tag_LX_INC_FIELD) == 16 && sizeof(tag_LX_CMD_HDR) == 40);
