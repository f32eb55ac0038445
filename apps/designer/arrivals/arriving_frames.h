// The way of frames from elsewhere into the document: pictures, films, texts, other sequences. A dialog fills a
// sequence of its own with them, made for the same sign, and only when the person takes them they come in behind the
// frame on show.
//
//     if (!HasRoomFor(document, "import from other images")) return;
//     BringFrames(view, [&](CLxTempSequence& made) {
//         CDlgImport dialog(made);
//         return TakenIn(dialog, ArrivingHeaders::Default);
//     });
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "libs/datafile/frame_batch.h"
#include "platform/base/prompt.h"

class QDialog;
class QWidget;

namespace designer {

class CLxeditDoc;
class CLxeditView;

// Its file is gone with it. Nobody else knows its path.
class CLxTempSequence : public CLxSequenceFile {
public:
    ~CLxTempSequence() override;

    enum class Cancelled { KeepsWhatCame, KeepsNone };

    // Brings frames to its end, `total` of them, with progress and Cancel. Gives how many came; the person has been
    // told why there are no more, unless it was they who wanted none. `stop` ends what the work may be waiting for when
    // they cancel.
    int AddFrames(QWidget* parent, const char* title, int total, const FrameBatch::Source& next,
                  Cancelled cancelled = Cancelled::KeepsWhatCame, std::function<void()> stop = {});

private:
    friend std::unique_ptr<CLxTempSequence> CreateTempSequence(const SignSize& sign, tag_LX_PIXEL_TECH pixelTech,
                                                               int32_t compression);
    friend std::unique_ptr<CLxSequenceFile> OpenToRead(const std::string& path, QWidget* parent);
    std::string m_path;
};

// For the sign of the document, without frames. Null when the disk refuses it; the person has been told.
std::unique_ptr<CLxTempSequence> CreateTempSequence(const CLxeditDoc& document);
std::unique_ptr<CLxTempSequence> CreateTempSequence(const SignSize& sign, tag_LX_PIXEL_TECH pixelTech,
                                                    int32_t compression);

// The document's sequence as it is now, with all that was drawn on it, for dialogs that take frames from there. Null
// when the person has cancelled it or the disk refuses it.
std::unique_ptr<CLxTempSequence> CreateSnapshot(CLxeditDoc& document);

// Another sequence to take frames from: a copy, since others may save the file meanwhile, and its disk may stop
// answering. It isn't open when it can't be read, and null when the person didn't want to wait for its disk any longer.
std::unique_ptr<CLxSequenceFile> OpenToRead(const std::string& path, QWidget* parent);

// How many frames the document can still take. The second one tells the person when there is no room: "Cannot <what>
// because the frame limit will be exceeded."
int FreeFrames(const CLxeditDoc& document);
bool HasRoomFor(const CLxeditDoc& document, const char* what);

// For a dialog that is closed with frames in hand: Yes to keep them, No, or Cancel to go on. `session` is "Fetch".
platform::PromptAnswer AskWhetherToKeep(const char* session);

enum class ArrivingHeaders {
    Default,   // as new frames have them
    OwnTimes,  // the frames say how long they stay; effects may still be chosen by chance
    Own,
};

// The last of them is on show then, so that the next ones follow it; false when none came. `fill` makes them, and gives
// nothing when the person takes none.
using TakenFrames = std::optional<ArrivingHeaders>;
bool BringFrames(CLxeditView& view, const std::function<TakenFrames(CLxTempSequence& made)>& fill);
TakenFrames TakenIn(QDialog& dialog, ArrivingHeaders headers);  // which it shows

// Copies of all its frames, with progress and Cancel. Gives how many there are now behind the frame on show, which
// stays on show. A palette takes only frames with pictures.
int AddFramesFromSequence(CLxeditView& view, CLxSequenceFile& source, ArrivingHeaders headers);

}  // namespace designer
