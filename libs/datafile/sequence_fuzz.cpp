// Feeds bytes to all that reads, copies, edits and saves sequences.
#include <string>
#include <vector>

#include "libs/datafile/datafile.h"
#include "platform/testing/test_root.h"

namespace {

// One input is used in two ways: as a chunk in memory, which Attach hands to one frame class after
// another, and as a whole file, stored at kPath and opened for reading, for editing and for
// reading again. Play copies what it finds into buffers of the required size, and Edit changes,
// copies and removes frames before it saves to the same path, so the last reading meets what the
// editing left there. Touch reads the bytes that the getters and copies hand out. No result is
// compared; a run fails by crashing or aborting.
constexpr char kPath[] = "C:\\x.SQX";
constexpr size_t kLargePicture = 1 << 20;  // would only take time

// Looks at every byte.
template <class Bytes>
void Touch(const Bytes& bytes) {
    // Volatile, or the compiler could drop the loop, as nobody uses the sum.
    static volatile unsigned sum;
    for (auto byte : bytes) sum = sum + static_cast<unsigned char>(byte);
}

void ReadTexts(const CLxRiffChunk* frame) {
    if (auto data = dynamic_cast<const CLxDataFrame*>(frame)) {
        // Goes one index past either end: with 3 fields it asks for -1, 0, 1, 2 and 3, so the
        // getters must cope with both outer ones.
        for (int i = -1; i <= data->DataHdr()->fieldCount; ++i) {
            Touch(data->GetPtrToTemplateName(i));
            Touch(data->GetPtrToFieldDescription(i));
            Touch(data->GetPtrToFieldSampleText(i));
        }
    } else if (auto text = dynamic_cast<const CLxTextFrame*>(frame)) {
        Touch(text->GetPtrToTextString());
        for (int i = -1; i <= text->TextHdr()->colorCount; ++i) text->GetPtrToFieldColor(i);
    } else if (auto include = dynamic_cast<const CLxIncFrame*>(frame)) {
        for (int i = -1; i <= include->GetFieldCount(); ++i) Touch(include->GetPtrToFieldPath(i));
    } else if (auto command = dynamic_cast<const CLxCmdFrame*>(frame)) {
        for (int i = -1; i <= command->GetCommandCount(); ++i) Touch(command->GetPtrToCommandString(i));
    } else if (auto sound = dynamic_cast<const CLxSndFrame*>(frame)) {
        Touch(FieldText(sound->SndFrame()->path));
    } else if (auto transmit = dynamic_cast<const CLxTxdFrame*>(frame)) {
        Touch(std::span(transmit->TxdFrame()->data, transmit->TxdFrame()->byteCount));
    }
}

// As a player does, with buffers that are exactly as large as they must be.
void Play(CLxSequenceFile& file) {
    // Runs until there is no frame rather than up to FrameCount, which does not count the end
    // chunk.
    for (int number = 0; CLxFrame* frame = file.Frame(number); ++number) {
        ReadTexts(frame);
        for (int sizeMode : {0, 1, -1}) {
            // The size is asked for with the same arguments as the copy, so a single byte too many
            // lands outside the vector.
            std::vector<std::byte> copy(frame->BytesRequired(sizeMode, 1));
            frame->CopyEx(copy, sizeMode, 1);
            Touch(copy);
        }
        if (auto picture = dynamic_cast<CLxGphFrame*>(frame)) {
            std::vector<std::byte> raw(picture->GetBulbObj()->CalcSize() + 10);
            picture->GetBulbObj()->CopyEx(raw, 0, 1);
            Touch(raw);
        }
    }
    Touch(file.GetPtrToComments());
    file.CalcRunTime();
}

void Edit(CLxSequenceFile& file) {
    // Each round that adds a frame also removes one, so the numbers still to come stay in range.
    for (int number = file.FrameCount(); number > 0; --number) {
        CLxFrame* frame = file.Frame(number);
        if (!frame) continue;
        ReadTexts(frame);
        Touch(file.Picture(number));
        const auto* picture = dynamic_cast<CLxGphFrame*>(frame);
        const bool canDraw = !picture || picture->CanUnpack();
        // By number, frames stay as stored (6), are made drawable (5) or editable (4). A picture
        // that cannot be unpacked is made editable instead of drawable.
        if (number % 3) frame = number % 3 == 1 || !canDraw ? file.FrameToEdit(number) : file.FrameToDraw(number);
        if (!frame) std::abort();
        if (auto include = dynamic_cast<CLxIncFrame*>(frame)) {
            include->SetFieldPath(include->AddField(), "last");
            include->InsertField(0);
            include->DeleteField(1);
        } else if (auto command = dynamic_cast<CLxCmdFrame*>(frame)) {
            command->InsertCommand(0, "first");
            command->DeleteCommand(command->GetCommandCount() - 1);
        }
        // The copy becomes frame 1 and moves the others up, so the frame removed is the one that
        // stood before this one, or for number 1 the copy itself.
        if (file.AddFrame(*frame, 1) > 0) file.RemoveFrame(number);
    }
    if (file.SosData()) {
        FrameBatch copies(file);
        // Names frames 1 and 2 even where the file has fewer.
        copies.Make(CopiesOf(file, {1, 2}));
        copies.Insert(1);
    }
    file.Update();
}

template <class Frame>
void Attach(const std::vector<std::byte>& bytes) {
    // Each class gets bytes of its own, so nothing written by one reaches the next. Declared
    // before the frame, they also outlive it.
    std::vector<std::byte> memory(bytes);
    Frame frame;
    if (!frame.AttachToFile(memory)) return;
    ReadTexts(&frame);
    std::vector<std::byte> copy(frame.BytesRequired(0, 0));
    frame.CopyEx(copy, 0, 0);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static platform::TestRoot root;

    // A chunk in the memory of a player, which knows nothing about its sign.
    auto first = reinterpret_cast<const std::byte*>(data);
    std::vector<std::byte> bytes(first, first + size);
    Attach<CLxGphFrame>(bytes);
    Attach<CLxDataFrame>(bytes);
    Attach<CLxTextFrame>(bytes);
    Attach<CLxIncFrame>(bytes);
    Attach<CLxCmdFrame>(bytes);
    Attach<CLxTxdFrame>(bytes);

    platform::File stored;
    // Going on after a failure would test the file of an earlier input, as the root is shared by
    // all runs.
    if (stored.Open(kPath, platform::Access::ReadWrite, platform::Share::None, platform::Disposition::CreateAlways) ||
        stored.Write(data, size)) {
        std::abort();
    }
    // Opened with Share::None, so it must be closed before the sequence can open the same path.
    stored.Close();

    CLxSequenceFile file;
    for (LxOpenFlags mode : {LxOpenRead, LxOpenEdit, LxOpenRead}) {
        if (!file.Open(kPath, mode)) continue;
        const tag_LX_SOS_FRM* start = file.SosData();
        // Widened before multiplying, so the product is not formed in a narrower type. 1024 by
        // 1024 still passes; anything larger ends all the modes that are left.
        if (start && size_t{start->rows} * start->columns > kLargePicture) break;
        mode == LxOpenRead ? Play(file) : Edit(file);
    }
    return 0;
}
