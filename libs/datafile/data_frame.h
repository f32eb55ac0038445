// A frame over whose picture up to 512 fields show what is known only when it plays: time, temperature, texts that
// arrive at one of the computer's 16 inputs.
#pragma once

#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/riff_string.h"

//   "LIST" "dat "
//       "grph"         tag_LX_GRP_HDR
//       "dath"         tag_LX_DATA_HDR, with all fields while the file is edited, else up to the last one in use
//       "LIST" "dftl"  names of the inputs' templates: 16 times "dtpl"
//       "bulb"         the picture
//       "LIST" "dinf"  for each field of the header: its description "ddes" and a sample text "dtxt"
class CLxDataFrame : public CLxGphFrame {
public:
    CLxDataFrame() : CLxGphFrame(FourCC("dat ")) {}

    tag_LX_DATA_HDR* DataHdr() const { return reinterpret_cast<tag_LX_DATA_HDR*>(m_dataHeader.Data()); }
    int GetNumFieldsUsed() const;  // up to the last one in use

    // Inputs and fields count from 0. Texts are empty and setters give false for one that does not exist; texts that
    // are too long are refused.
    std::string_view GetPtrToTemplateName(int input) const;  // at most 64 characters
    bool SetTemplateName(int input, std::string_view name);
    std::string_view GetPtrToFieldDescription(int field) const;  // at most 40
    bool SetFieldDescription(int field, std::string_view text);
    std::string_view GetPtrToFieldSampleText(int field) const;  // at most 100
    bool SetFieldSampleText(int field, std::string_view text);

    // White on black, with the fonts and templates that the computer is configured for.
    void SetFrameDefaults();

    void Write(ChunkWriter& out, int sizeMode, int compression) const override;

private:
    bool AttachParts() override;
    CLxRiffString TemplateName(int input) const;

    CLxRiffChunk m_dataHeader;
    ChunkRow m_templates;
    ChunkRow m_fields;
};

// A field keeps its place in the picture when that is copied from one area to another, on a sign of that size. Letters
// stay as large as they are.
void PlaceField(tag_LX_DATA_FLD& field, const platform::Rect& from, const platform::Rect& to, int rows, int columns);
