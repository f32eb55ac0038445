// A frame that shows a picture; data and text frames are such frames, too.
#pragma once

#include "libs/datafile/bulb_data.h"
#include "libs/datafile/frame.h"

using CLxGraphicHdr = RecordChunk<FourCC("grph"), tag_LX_GRP_HDR>;

//   "LIST" "grp "
//       "grph"  tag_LX_GRP_HDR
//       "bulb"  the picture
class CLxGphFrame : public CLxFrame {
public:
    CLxGphFrame() : CLxGphFrame(FourCC("grp ")) {}

    tag_LX_GRP_HDR* GphHdr() const { return m_header.Get(); }
    tag_LX_FRM* FrameHdr() const override { return reinterpret_cast<tag_LX_FRM*>(GphHdr()); }

    // The picture as it is stored: raw in a new frame and wherever the header names no method. GetBulbObj()->Picture()
    // gives the raw picture in any case.
    std::byte* BulbData() const { return m_picture.BulbData(); }
    CLxBulbData* GetBulbObj() { return &m_picture; }
    const CLxBulbData* GetBulbObj() const { return &m_picture; }

    // All that is packed in it, in the order in which one may build on the one before.
    virtual std::vector<CLxBulbData> Pictures() const { return {m_picture}; }
    virtual std::vector<CLxBulbData> Colors() const { return {}; }  // of 16 by 16 bulbs

    // Whether they can only be unpacked after those of the frames before. No frame's do in a file that is edited.
    bool BuildsOnOthers() const;
    bool CanUnpack() const;  // each of them

    // To be given before the frame is attached; frames of an open file have them.
    virtual void SetBulbCompInfoPtr(SLxBulbCompInfo* settings) { m_picture.SetBulbCompInfoPtr(settings); }

    void Write(ChunkWriter& out, int sizeMode, int compression) const override;

protected:
    explicit CLxGphFrame(uint32_t kind) : CLxFrame(kind) {}
    bool AttachParts() override;

    // The parts that every such frame has. The header, which is null when there was no room for it, gets the method by
    // which the picture is stored.
    tag_LX_GRP_HDR* WriteHeader(ChunkWriter& out) const;
    void WritePicture(ChunkWriter& out, int sizeMode, int compression, tag_LX_GRP_HDR* header) const;

private:
    CLxGraphicHdr m_header;
    CLxBulbData m_picture;
};
