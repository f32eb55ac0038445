/*
 * Makes one sequence file for a sign that includes the given sequences in their order, and returns
 * its path. It is built and written in the temporary folder; if that fails, all is done again in
 * the memory folder, when there is one. An empty path means that neither worked.
 */
#include "services/sign/schedule/playlist.h"

#include <string_view>

#include "common/schedule_event.h"
#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/include_frame.h"
#include "libs/datafile/sequence_file.h"
#include "platform/base/root.h"
#include "platform/files/path.h"
#include "services/sign/sign_base.h"

namespace signservice {

namespace {

constexpr uint32_t kDarkTime = 10 * kFrameTicksPerSecond;

// A sequence that cannot be included is left out, and the rest are still played. Its frame is
// removed again, so that none without a path stays behind.
void AddSequence(CLxSequenceFile& playlist, const std::string& path) {
    const int number = playlist.AddFrame(FourCC("inc "), -1);
    if (number < 0) return;
    auto& frame = dynamic_cast<CLxIncFrame&>(*playlist.Frame(number));
    const int field = frame.AddField();
    frame.EnableField(field, true);
    if (!frame.SetFieldPath(field, path)) playlist.RemoveFrame(number);
}

void AddDarkFrame(CLxSequenceFile& playlist) {
    const int number = playlist.AddFrame(FourCC("grp "), -1);
    if (number > 0) dynamic_cast<CLxGphFrame&>(*playlist.Frame(number)).GphHdr()->holdTime = kDarkTime;
}

// The loader may still have the last one open, which can then not be replaced.
std::string WriteTo(std::string_view tempFolder, const SignBase& sign, const std::vector<std::string>& sequences) {
    const SignConfig& config = sign.Config();
    const std::string folder = platform::Join(tempFolder, kPlaylistFolder);
    // The result does not matter: without a folder the Update below fails for both names.
    std::ignore = platform::MakeFolder(folder);
    CLxSequenceFile playlist;
    playlist.WorkIn(tempFolder);
    if (!playlist.OpenCreate({}, static_cast<uint16_t>(config.rows), static_cast<uint16_t>(config.columns),
                             config.color, config.pixelTech))
        return {};
    for (const std::string& sequence : sequences) AddSequence(playlist, sequence);
    // Asked after the loop, since every sequence may have been refused.
    if (playlist.FrameCount() == 0) AddDarkFrame(playlist);
    // If Main.SQX cannot be replaced, Main+.SQX is written, so callers must use the path they get.
    for (const char* ending : {".SQX", "+.SQX"}) {
        const std::string path = platform::Join(folder, platform::FileNameFor(sign.Name()) + ending);
        playlist.SetOriginalPath(path);
        if (playlist.Update()) return path;
    }
    return {};
}

}  // namespace

std::string WritePlaylist(const SignBase& sign, const std::vector<std::string>& sequences) {
    std::string path = WriteTo(platform::TempFolder(), sign, sequences);
    if (!path.empty()) return path;
    const std::string memory = platform::MemoryFolder();
    return memory.empty() ? memory : WriteTo(memory, sign, sequences);
}

}  // namespace signservice
