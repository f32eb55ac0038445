// Pictures of a whole sign in a sequence file, raw or stored by one of nine methods (see bulb_codecs.h).
#pragma once

#include <vector>

#include "common/sign_types.h"
#include "libs/datafile/riff_chunk.h"

// What the pictures of a sequence have in common, and the last one that was expanded, on which the next may build.
// Used by one thread at a time; it must outlive the frames that it was given to.
struct SLxBulbCompInfo {
    uint32_t rows = 0;
    uint32_t columns = 0;
    tag_LX_SIGN_COLOR color = LX_MONO1;
    std::vector<std::byte> previousPicture;

    void SetSizeAndColor(uint32_t newRows, uint32_t newColumns, tag_LX_SIGN_COLOR newColor);
    size_t PictureSize() const;  // in bytes; room for any sign until a size is set
    void CleanUp();              // forgets the last picture
};

class CLxBulbData : public CLxRiffChunk {
public:
    CLxBulbData() : CLxBulbData(FourCC("bulb")) {}

    void SetBulbCompInfoPtr(SLxBulbCompInfo* settings) { m_settings = settings; }

    // How the picture is stored; the header of its frame tells, and a frame passes it on when it is attached.
    void SetCompressMethod(int32_t method) { m_method = method; }
    int32_t GetCompressMethod() const { return m_method; }

    // The picture as it is stored. Null when it is raw and shorter than the settings say.
    std::byte* BulbData() const;
    virtual size_t CalcSize() const;  // bytes of the raw picture

    // CopyEx(buffer, 0, 1) puts the raw picture 8 bytes into the buffer, which needs CalcSize() + 10 bytes. Whatever
    // is stored, the picture is complete: what damaged data leaves out is dark.
    void Write(ChunkWriter& out, int sizeMode, int compression) const override {
        WritePicture(out, sizeMode, compression);
    }

    // The same; gives the method by which the copy is stored.
    int32_t WritePicture(ChunkWriter& out, int sizeMode, int compression) const;

protected:
    explicit CLxBulbData(uint32_t kind) : CLxRiffChunk(kind, 0) {}

private:
    void Expand(std::span<std::byte> picture) const;
    int32_t Compress(std::vector<std::byte>& code, int level) const;

    SLxBulbCompInfo* m_settings = nullptr;
    int32_t m_method = LX_BULB_RAW;
};
