/*
 * Edits and writes a frame whose command texts lie in a fixed row of chunks, of which the header
 * counts those in use. A text is added behind the last one and then moved into place, and a
 * deleted one moves behind the others, so that the used ones stay together at the front.
 */
#include "libs/datafile/command_frame.h"

#include "libs/datafile/chunk_writer.h"

namespace {

CLxRiffString CommandText(std::span<std::byte> memory, bool writeable) {
    CLxRiffString text(FourCC("cmds"), CLxCmdFrame::kMaxLength);
    text.AttachToFile(memory, writeable);
    return text;
}

}  // namespace

bool CLxCmdFrame::AttachParts() {
    m_commands = ChunkRow(*this, FourCC("cmds"), kMaxCommands);
    // A count above 128 is refused here, so that indexes below the count stay within the row.
    return m_header.AttachToFile(FindSubChunk(FourCC("cmdh")), IsWriteable()) && GetCommandCount() <= kMaxCommands;
}

int CLxCmdFrame::GetCommandCount() const {
    return CmdHdr() ? CmdHdr()->commandCount : 0;
}

std::string_view CLxCmdFrame::GetPtrToCommandString(int command) const {
    return CommandText(m_commands.At(command), false).GetPtrToString();
}

int CLxCmdFrame::AddCommand(std::string_view text) {
    int count = GetCommandCount();
    // The text is set before the count grows, so a refused text leaves the count as it was.
    if (!CommandText(m_commands.At(count), IsWriteable()).SetString(text)) return -1;
    CmdHdr()->commandCount = static_cast<uint16_t>(count + 1);
    return count;
}

bool CLxCmdFrame::InsertCommand(int command, std::string_view text) {
    if (command < 0 || command > GetCommandCount()) return false;
    int added = AddCommand(text);
    if (added < 0) return false;
    m_commands.Move(added, command);
    return true;
}

bool CLxCmdFrame::DeleteCommand(int command) {
    int last = GetCommandCount() - 1;
    if (command < 0 || command > last) return false;
    // Emptied before it moves to the end, because the places beyond the count hold empty texts.
    if (!CommandText(m_commands.At(command), IsWriteable()).SetString({})) return false;
    m_commands.Move(command, last);
    CmdHdr()->commandCount = static_cast<uint16_t>(last);
    return true;
}

void CLxCmdFrame::Write(ChunkWriter& out, int sizeMode, int compression) const {
    out.List(Kind(), [&] {
        m_header.Write(out, sizeMode, compression);
        m_commands.ForFirst(sizeMode == 0 ? m_commands.Count() : kMaxCommands, [&](int, std::span<std::byte> memory) {
            CommandText(memory, false).Write(out, sizeMode, compression);
        });
    });
}
