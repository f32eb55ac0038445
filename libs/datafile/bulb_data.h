// Pictures of a whole sign in a sequence file, raw or compressed.
#pragma once

#include <vector>

#include "common/sign_types.h"
#include "libs/datafile/riff_chunk.h"

// What the pictures of a sequence have in common, and the last one that was expanded, on which the next may build:
// then one thread at a time uses them. It must outlive the frames that it is given to.
struct SLxBulbCompInfo {
    // Pictures of that many rows and columns are the colours of palettes and text fields: none is packed with loss.
    static constexpr uint32_t kColorSide = 16;

    uint32_t rows = 0;
    uint32_t columns = 0;
    tag_LX_SIGN_COLOR color = LX_MONO1;
    size_t pictureSize = 25'165'824;  // in bytes; room for any sign until its size is known
    bool buildOnEachOther = true;     // while a file is edited, none does
    std::vector<std::byte> previousPicture;
    const std::byte* previousPlace = nullptr;  // where it is stored

    bool IsOfColors() const { return rows == kColorSide && columns == kColorSide; }

    void SetSizeAndColor(uint32_t signRows, uint32_t signColumns, tag_LX_SIGN_COLOR signColor);
    void CleanUp() {
        previousPicture = {};
        previousPlace = nullptr;
    }
};

// The chunk of a picture. What it holds depends on how the picture is stored, which its frame's header tells; sizes are
// those of the raw picture, 32 bits wide, and the codes are those of bulb_codecs.h.
//
//   LX_BULB_RAW                            the picture
//   LX_BULB_RLE, _RLE_WORD, _RGB24         size, run codes
//   LX_BULB_XOR_RLE                        size, run codes of what differs from the picture before
//   LX_BULB_TOP4, _TOP2, _TOP1             size, the 4, 2 or 1 commonest bytes, top codes
//   LX_BULB_CINEPAK                        a bitmap header of 40 bytes, or an older head of 16; one Cinepak frame
class CLxBulbData : public CLxRiffChunk {
public:
    CLxBulbData() : CLxBulbData(FourCC("bulb")) {}

    // To be given before the chunk is attached: a picture that cannot be complete is refused then. Without settings
    // every copy is as it is, neither expanded nor compressed.
    void SetBulbCompInfoPtr(SLxBulbCompInfo* settings) { m_settings = settings; }

    // A frame passes on what its header says when it is attached.
    void SetCompressMethod(int32_t method) { m_method = method; }
    int32_t GetCompressMethod() const { return m_method; }

    bool BuildsOnOthers() const { return m_method == LX_BULB_XOR_RLE; }
    // Whether it is the one that was unpacked last of those on which others may build.
    bool IsPrevious() const { return m_settings && IsAttached() && m_settings->previousPlace == BulbData(); }

    std::byte* BulbData() const { return Data(); }  // as it is stored
    std::vector<std::byte> Picture() const;         // unpacked; dark where damaged data leaves something out
    bool CanUnpack() const;                         // false when that is all of it

    // Bytes of the raw picture. CopyEx(buffer, 0, 1) puts it 8 bytes into the buffer and may take 10 bytes more than
    // this. What damaged data leaves out is dark, and what can't be unpacked stays packed in every copy.
    virtual size_t CalcSize() const;

    void Write(ChunkWriter& out, int sizeMode, int compression) const override;
    int32_t WritePicture(ChunkWriter& out, int sizeMode, int compression) const;  // gives the method of the copy

protected:
    explicit CLxBulbData(uint32_t kind) : CLxRiffChunk(kind) {}

private:
    bool AttachParts() override;
    bool Unpack(std::vector<std::byte>& picture) const;
    bool IsPackedAt(int32_t level) const;

    SLxBulbCompInfo* m_settings = nullptr;
    int32_t m_method = LX_BULB_RAW;
};
