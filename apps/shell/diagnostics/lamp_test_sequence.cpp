#include <algorithm>

#include "apps/shell/diagnostics/lamp_tests.h"
#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/sequence_file.h"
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
    return made && made->rows == rows && made->columns == columns && made->color == sign.color;
}

}  // namespace

std::string StoreLampTest(const LampTest& test, const SignSetup& sign, const std::string& path,
                          platform::Progress& progress) {
    const std::string failure = "Error creating sequence " + path + "!";
    CLxSequenceFile file;
    if (!OpenFor(sign, path, file)) return failure;
    SignCanvas canvas(static_cast<uint32_t>(sign.rows), static_cast<uint32_t>(sign.columns), sign.color);
    bool isFull = false;
    for (int i = 0; i < test.Count() && !isFull; ++i) {
        if (!progress.Report(i, test.Count())) return {};
        const int number = file.AddFrame(FourCC("grp "), -1);
        isFull = number == -2;
        if (isFull) continue;
        auto* frame = dynamic_cast<CLxGphFrame*>(file.Frame(number));
        if (!frame) return failure;
        test.Draw(canvas, i);
        std::ranges::copy(canvas.Bulbs(), frame->BulbData());
        frame->GphHdr()->holdTime = test.HoldTime();
    }
    if (!file.Update()) return failure;
    return isFull ? "Maximum frame limit has been reached!" : "";
}

}  // namespace shell
