// A frame made of typed text, with the colours that it is drawn in.
#pragma once

#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/riff_string.h"

// The colour of a text field: a picture of 16 by 16 bulbs, in room for any colour format.
class CLxColorBulbData : public CLxBulbData {
public:
    static constexpr size_t kSize = 768;

    CLxColorBulbData() : CLxBulbData(FourCC("tclr")) {}
    size_t CalcSize() const override { return kSize; }
};

class CLxTextBulbData : public CLxBulbData {
public:
    CLxTextBulbData() : CLxBulbData(FourCC("tblb")) {}
};

using CLxTextHdr = RecordChunk<FourCC("txth"), tag_LX_TEXT_HDR>;

//   "LIST" "txt "
//       "grph"         tag_LX_GRP_HDR
//       "txth"         tag_LX_TEXT_HDR
//       "bulb"         the picture that signs show: the text on its background
//       "tblb"         the background, on which the designer draws
//       "ttxt"         the text, at most 2048 characters
//       "LIST" "tinf"  for each text field its colour "tclr": all 100 while the file is edited, else up to the last
//                      one enabled
class CLxTextFrame : public CLxGphFrame {
public:
    CLxTextFrame() : CLxGphFrame(FourCC("txt ")) {}

    tag_LX_TEXT_HDR* TextHdr() const { return m_textHeader.Get(); }

    std::string_view GetPtrToTextString() const { return m_text.GetPtrToString(); }
    bool SetTextString(std::string_view text) { return m_text.SetString(text); }

    // Fields count from 0; null and false for one that does not exist.
    std::byte* GetPtrToFieldColor(int field) const;                   // as it is stored
    std::vector<std::byte> GetFieldColor(int field) const;            // unpacked; empty when there is none
    bool SetFieldColor(int field, std::span<const std::byte> color);  // copies nothing when it is above 768 bytes
    bool SetColorEnableFlag(int field, int32_t value);
    int GetNumColorsUsed() const;  // up to the last one enabled

    std::byte* CombinedBulbData() const { return m_combined.BulbData(); }
    const CLxTextBulbData& Combined() const { return m_combined; }

    std::vector<CLxBulbData> Pictures() const override { return {*GetBulbObj(), m_combined}; }
    std::vector<CLxBulbData> Colors() const override;
    void SetBulbCompInfoPtr(SLxBulbCompInfo* settings) override;
    virtual void SetBulbCompColorInfoPtr(SLxBulbCompInfo* settings) { m_colorSettings = settings; }  // of 16 by 16

    void Write(ChunkWriter& out, int sizeMode, int compression) const override;

private:
    bool AttachParts() override;
    CLxColorBulbData Color(int field, std::span<std::byte> memory) const;

    CLxTextHdr m_textHeader;
    CLxTextBulbData m_combined;
    CLxRiffString m_text{FourCC("ttxt"), 2048};
    ChunkRow m_fields;
    SLxBulbCompInfo* m_colorSettings = nullptr;
};
