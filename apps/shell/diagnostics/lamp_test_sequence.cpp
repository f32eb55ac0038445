/*
 * Stores one round of a lamp test as frames of a sequence file. The file is opened or created
 * first, then a batch makes a frame for each picture, and only a round that was not cancelled is
 * inserted and saved. The result is a message for the person, or empty.
 */
#include <algorithm>

#include "apps/shell/diagnostics/lamp_tests.h"
#include "libs/datafile/frame_batch.h"
#include "libs/datafile/graphic_frame.h"
#include "platform/files/file.h"

namespace shell {

namespace {

// A sequence of another kind of sign has no room for the pictures.
bool OpenFor(const SignSetup& sign, const std::string& path, CLxSequenceFile& file) {
    const auto rows = static_cast<uint16_t>(sign.rows), columns = static_cast<uint16_t>(sign.columns);
    if (!platform::Exists(path)) {
        if (!file.OpenCreate(path, rows, columns, sign.color, sign.pixelTech)) return false;
        file.RiffHdr()->compression = LX_COMPRESS_LOSSLESS;
        return true;
    }
    if (!file.Open(path, LxOpenEdit)) return false;
    const tag_LX_SOS_FRM* made = file.SosData();
    // Rows, columns and colour must all match before frames are added to an existing file.
    return made && made->rows == rows && made->columns == columns && made->color == sign.color;
}

}  // namespace

std::string StoreLampTest(const LampTest& test, const SignSetup& sign, const std::string& path,
                          platform::Progress& progress) {
    const std::string failure = "Error creating sequence " + path + "!";
    CLxSequenceFile file;
    if (!OpenFor(sign, path, file)) return failure;
    int next = 0;
    const auto draw = [&]() -> FrameBatch::Work {
        if (next == test.Count()) return {};
        // Each piece of work keeps its own number, taken when it is handed out, and draws on its
        // own canvas, so it does not matter that next has moved on when it runs.
        return [&, number = next++](LooseFrame& made) {
            SignCanvas canvas(static_cast<uint32_t>(sign.rows), static_cast<uint32_t>(sign.columns), sign.color);
            test.Draw(canvas, number);
            auto& frame = made.Begin<CLxGphFrame>();
            std::ranges::copy(canvas.Bulbs(), frame.BulbData());
            frame.GphHdr()->holdTime = test.HoldTime();
        };
    };
    FrameBatch batch(file);
    batch.Make(draw, [&](int made) { return progress.Report(made, test.Count()); });
    // Leaves before Insert and Update, so a cancelled round adds no frames.
    if (batch.IsCancelled()) return {};
    progress.Report(test.Count(), test.Count(), "Saving File... Please Wait");
    batch.Insert(-1);
    if (!file.Update()) return failure;
    // A full file gets a plainer message than the batch's own reason.
    const bool isFull = !batch.Reason().empty() && file.FrameCount() == CLxSequenceFile::kMaxFrames;
    return isFull ? "Maximum frame limit has been reached!" : batch.Reason();
}

}  // namespace shell
