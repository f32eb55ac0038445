// A frame in whose place up to 128 other sequences play.
#pragma once

#include <optional>

#include "libs/datafile/frame.h"
#include "libs/datafile/riff_string.h"

// One of those sequences. Its text is the path.
class CLxIncludeFld : public CLxRiffString {
public:
    CLxIncludeFld() : CLxRiffString(FourCC("incf"), 260, sizeof(tag_LX_INC_FIELD)) {}
    tag_LX_INC_FIELD* IncFld() const { return reinterpret_cast<tag_LX_INC_FIELD*>(Data()); }
};

using CLxIncludeHdr = RecordChunk<FourCC("inch"), tag_LX_INC_HDR>;

//   "LIST" "inc "
//       "inch"  tag_LX_INC_HDR
//       "incf"  tag_LX_INC_FIELD and a path: all 128 while the file is edited, else as many as the header counts
class CLxIncFrame : public CLxFrame {
public:
    static constexpr int kMaxFields = 128;

    CLxIncFrame() : CLxFrame(FourCC("inc ")) {}

    tag_LX_FRM* FrameHdr() const override { return reinterpret_cast<tag_LX_FRM*>(m_header.Get()); }

    uint16_t GetFieldCount() const;
    bool SetFieldCount(int count);

    // Fields count from 0; there is nothing beyond the field count.
    std::optional<CLxIncludeFld> GetFieldPtr(int field) const;
    std::string_view GetPtrToFieldPath(int field) const;
    bool SetFieldPath(int field, std::string_view path);

    // To call when the sequence is saved elsewhere, or the frame was copied from another one: the fields go on naming
    // the same files. False when a path is too long for that.
    bool MoveTo(std::string_view newSequence, std::string_view formerSequence);

    int GetFieldStatus(int field) const;  // 1 enabled, 0 not, -1 no such field
    bool EnableField(int field, bool enable);

    int AddField();               // gives its index, or -1
    bool InsertField(int field);  // before an existing one
    bool DeleteField(int field);

    void Write(ChunkWriter& out, int sizeMode, int compression) const override;

private:
    bool AttachParts() override;

    CLxIncludeHdr m_header;
    ChunkRow m_fields;
};
