// The frames of a sequence. Each is a chunk at the top of the file; this file has those that are a single record.
#pragma once

#include "common/frame_records.h"
#include "libs/datafile/riff_chunk.h"

class CLxFrame : public CLxRiffChunk {
public:
    // The record with which the frame begins; null when nothing is viewed.
    virtual tag_LX_FRM* FrameHdr() const { return reinterpret_cast<tag_LX_FRM*>(Data()); }

    uint16_t GetFrameNumber() const;
    bool SetFrameNumber(uint16_t number);

protected:
    using CLxRiffChunk::CLxRiffChunk;
};

class CLxSosFrame : public CLxFrame {
public:
    CLxSosFrame() : CLxFrame(FourCC("sos "), sizeof(tag_LX_SOS_FRM)) {}
    tag_LX_SOS_FRM* SosFrame() const { return reinterpret_cast<tag_LX_SOS_FRM*>(Data()); }
};

class CLxEosFrame : public CLxFrame {
public:
    CLxEosFrame() : CLxFrame(FourCC("end "), sizeof(tag_LX_EOS_FRM)) {}
    tag_LX_EOS_FRM* EosFrame() const { return reinterpret_cast<tag_LX_EOS_FRM*>(Data()); }
};

class CLxSndFrame : public CLxFrame {
public:
    CLxSndFrame() : CLxFrame(FourCC("snd "), sizeof(tag_LX_SND_FRM)) {}
    tag_LX_SND_FRM* SndFrame() const { return reinterpret_cast<tag_LX_SND_FRM*>(Data()); }
};

class CLxTxdFrame : public CLxFrame {
public:
    CLxTxdFrame();
    tag_LX_TXD_FRM* TxdFrame() const { return reinterpret_cast<tag_LX_TXD_FRM*>(Data()); }

    void Write(ChunkWriter& out, int sizeMode, int compression) const override;

private:
    bool AttachParts() override;
};
