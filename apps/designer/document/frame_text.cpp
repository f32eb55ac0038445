/*
 * Puts frames into words for places where no picture can be shown. The public TextOf finds the
 * class of a frame by dynamic casts and hands transmit, sound, command and include frames to an
 * overload of their own; other frames get a fixed sentence or their four-letter type. The
 * overloads read the stored records and lists directly and turn hold times from ticks into
 * seconds.
 */
#include "apps/designer/document/frame_text.h"

#include <algorithm>

#include "apps/designer/document/seconds.h"
#include "libs/datafile/command_frame.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/include_frame.h"
#include "libs/datafile/text_frame.h"
#include "platform/base/text.h"

namespace designer {
namespace {

using platform::Format;

constexpr size_t kBytesInLine = 16;

// Sixteen bytes in a line, as characters and as numbers.
std::string DumpOf(const uint8_t* data, size_t count) {
    std::string dump;
    for (size_t first = 0; first < count; first += kBytesInLine) {
        const size_t end = std::min(first + kBytesInLine, count);
        // The columns of a short last line are filled with blanks, so that the numbers after the
        // tab line up; bytes outside printable ASCII become dots.
        for (size_t i = first; i < first + kBytesInLine; ++i)
            dump += i >= end ? ' ' : data[i] >= ' ' && data[i] < 0x7F ? static_cast<char>(data[i]) : '.';
        dump += '\t';
        // Each number ends in a blank, and the eighth and sixteenth add a tab; first is a multiple
        // of 16, so i % 8 counts within the line.
        for (size_t i = first; i < end; ++i) dump += Format("%02X ", data[i]) + (i % 8 == 7 ? "\t" : "");
        dump += '\n';
    }
    return dump;
}

std::string TextOf(const tag_LX_TXD_FRM& frame) {
    // Whatever the record claims, no more is read than one byte less than data holds.
    const size_t count = std::min<size_t>(frame.byteCount, sizeof frame.data - 1);
    // The precision ends the description at its field's size, so it may fill the field without a
    // closing zero. Outputs are stored from 0 and shown from 1.
    return "Transmit Frame \nUse Frame Properties to edit.\n\n" +
           Format("Description = %.*s \nOutput = %d \nHold Time = %5.3f \nBytes = %zu \n",
                  static_cast<int>(sizeof frame.description), frame.description, frame.output + 1,
                  SecondsOf(frame.holdTime), count) +
           DumpOf(frame.data, count);
}

std::string TextOf(const tag_LX_SND_FRM& frame) {
    return "Sound Frame \nUse Frame Properties to edit.\n\n" +
           Format("Mode = %d \nDelay Time = %u \nFile = %.*s \nHold Time=%5.3f", frame.mode, uint32_t{frame.delayTime},
                  static_cast<int>(sizeof frame.path), frame.path, SecondsOf(frame.holdTime));
}

std::string TextOf(const CLxCmdFrame& frame) {
    std::string text = "Command Frame \nUse Frame Properties to edit.\n\nCommands:\n";
    for (int i = 0; i < frame.GetCommandCount(); ++i)
        text += Format("%d. ", i + 1).append(frame.GetPtrToCommandString(i)) + "\n";
    return frame.GetCommandCount() ? text : text + "<none>";
}

std::string TextOf(const CLxIncFrame& frame) {
    std::string text = "Include Frame \nUse Frame Properties to edit.\n\nIncluded Sequences:\n";
    for (int i = 0; i < frame.GetFieldCount(); ++i)
        text.append(frame.GetFieldStatus(i) ? " \xB7 Enabled    " : " \xB7 Disabled   ")
            .append(frame.GetPtrToFieldPath(i))
            .append("\n");
    return frame.GetFieldCount() ? text : text + " <none>";
}

}  // namespace

const char* KindOf(uint32_t kind) {
    switch (kind) {
        case FourCC("grp "):
            return "Graphic";
        case FourCC("dat "):
            return "Data";
        case FourCC("txt "):
            return "Text";
        case FourCC("inc "):
            return "Include";
        case FourCC("snd "):
            return "Sound";
        case FourCC("txd "):
            return "Transmit";
        case FourCC("cmd "):
            return "Command";
        default:
            return "Unknown";
    }
}

std::string SignText(const SignSize& sign) {
    return Format("%u X %u %s", sign.rows, sign.columns, kSignColorNames[ToSignColor(sign.color)]);
}

bool HasPicture(const CLxFrame* frame) {
    return dynamic_cast<const CLxGphFrame*>(frame);
}

std::string TextOf(const CLxFrame& frame) {
    if (const auto* transmit = dynamic_cast<const CLxTxdFrame*>(&frame)) return TextOf(*transmit->TxdFrame());
    if (const auto* sound = dynamic_cast<const CLxSndFrame*>(&frame)) return TextOf(*sound->SndFrame());
    if (const auto* command = dynamic_cast<const CLxCmdFrame*>(&frame)) return TextOf(*command);
    if (const auto* include = dynamic_cast<const CLxIncFrame*>(&frame)) return TextOf(*include);
    // No check of the damage is made here: a caller has to know that the picture cannot be shown.
    if (HasPicture(&frame)) return "The picture of this frame is damaged. It stays as it is stored.";
    const uint32_t kind = frame.Type();
    // The type is printed as its four bytes lie in memory; the precision of 4 stops the read,
    // because no zero follows them.
    return Format("Frame Type: %-4.4s \n", reinterpret_cast<const char*>(&kind));
}

}  // namespace designer
