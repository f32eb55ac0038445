// Feeds bytes to all that reads pictures and videos.
#include <cstdint>
#include <string>

#include <sys/mman.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/video_file.h"
#include "platform/picture/video_sound.h"

// The picture readers get every input, whatever its format, while the video part needs RIFF at the
// front. Results are dropped.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string file(reinterpret_cast<const char*>(data), size);
    platform::ReadPictureSize(file);
    platform::ReadPicture(file);
    if (file.starts_with("RIFF")) {
        if (const auto video = platform::VideoFile::Open(file)) {
            const platform::VideoInfo info = video->Info();
            // The numbers jump forward, back, then to the end. Picture is asked before Decode, so
            // a number without a picture is skipped. With start 0 and length 0 the last number
            // wraps to 4294967295.
            for (uint32_t number : {info.start, info.start + 5, info.start + 2, info.start + info.length - 1})
                if (const auto decoded = video->Picture(number) ? video->Decode(number) : nullptr) decoded->ToBitmap();
        }
        const platform::OwnedFd from(memfd_create("video", MFD_CLOEXEC)), to(memfd_create("sound", MFD_CLOEXEC));
        // A short or failed write skips the call, so the sound is only looked for in the complete
        // input.
        if (write(*from, data, size) == static_cast<ssize_t>(size))
            platform::SaveVideoSound(*from, *to, [](int) { return true; });
    }
    return 0;
}
