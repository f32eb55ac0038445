// Live pictures of a camera or a video input of this computer.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "platform/picture/bitmap.h"

namespace platform {

class Camera {
public:
    enum Problem { NoProblem, NoCamera, InUse, NotAllowed, Broken };

    // The first one there is; with pictures of about that size, if it has a choice. Takes up to some seconds. Null when
    // it cannot be used.
    static std::unique_ptr<Camera> Open(int width, int height, Problem& problem);
    ~Camera();

    // The newest one, with 24 bits. Null before the first, and after the camera was taken away.
    std::shared_ptr<const Bitmap> Picture() const;
    bool HasVanished() const;

    // What the device itself can change, each from 0 to 63. Not every one has all of them.
    enum Control { Hue, Saturation, Brightness, Contrast };
    static constexpr int kMostLevel = 63;
    std::optional<int> Level(Control control) const;
    bool SetLevel(Control control, int level);

    // Of cards with several inputs. Others go on as before.
    void SetInput(bool isPal, bool isSVideo);

private:
    class Stream;
    explicit Camera(std::unique_ptr<Stream> stream);

    std::unique_ptr<Stream> m_stream;
};

// Where pictures come from: a kind of input of the video library, and what it opens. Tests take a film.
struct CameraInput {
    std::string kind = "video4linux2";
    std::string path = {};  // the first camera when empty
};
CameraInput SetCameraInput(CameraInput input);  // gives back the former one

}  // namespace platform
