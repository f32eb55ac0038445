// A frame with up to 128 command lines for the sign service.
#pragma once

#include "libs/datafile/frame.h"
#include "libs/datafile/riff_string.h"

using CLxCommandHdr = RecordChunk<FourCC("cmdh"), tag_LX_CMD_HDR>;

//   "LIST" "cmd "
//       "cmdh"  tag_LX_CMD_HDR
//       "cmds"  128 texts, empty beyond those that the header counts
class CLxCmdFrame : public CLxFrame {
public:
    static constexpr int kMaxCommands = 128;
    static constexpr int kMaxLength = 255;

    CLxCmdFrame() : CLxFrame(FourCC("cmd ")) {}

    tag_LX_CMD_HDR* CmdHdr() const { return m_header.Get(); }
    tag_LX_FRM* FrameHdr() const override { return reinterpret_cast<tag_LX_FRM*>(CmdHdr()); }

    int GetCommandCount() const;
    std::string_view GetPtrToCommandString(int command) const;  // from 0; empty beyond the last

    // Nothing changes when the text is too long or there is no room for one more.
    int AddCommand(std::string_view text);  // gives its index, or -1
    bool InsertCommand(int command, std::string_view text);
    bool DeleteCommand(int command);

    void Write(ChunkWriter& out, int sizeMode, int compression) const override;

private:
    bool AttachParts() override;

    CLxCommandHdr m_header;
    ChunkRow m_commands;
};
