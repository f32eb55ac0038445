/*
 * Finds a video device, or takes the input that was set, and keeps its newest picture ready. A
 * thread reads packets, decodes and converts them, and puts each picture in the place of the one
 * before; callers share it through a pointer under a lock. Levels and inputs are set through a
 * second descriptor of the same device, which stays open while the stream is stopped and started.
 * With a film there is no such descriptor, and the controls report nothing.
 */
#include "platform/camera/camera.h"

#include <array>
#include <atomic>
#include <cerrno>
#include <mutex>
#include <utility>

#include <fcntl.h>
#include <linux/videodev2.h>
#include <sys/ioctl.h>

extern "C" {
#include <libavdevice/avdevice.h>
}

#include "platform/base/descriptor.h"
#include "platform/base/text.h"
#include "platform/picture/codec.h"
#include "platform/picture/frame_converter.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace platform {

using codec::Owned;

namespace {

// Read when a camera is opened; one that is open already keeps its own kind and path.
CameraInput g_input;

constexpr int kDevices = 64;
constexpr int kLookForPicture = 5;  // milliseconds

// As the system numbers them.
constexpr std::array<uint32_t, 4> kControls = {V4L2_CID_HUE, V4L2_CID_SATURATION, V4L2_CID_BRIGHTNESS,
                                               V4L2_CID_CONTRAST};

template <class Record>
bool Call(int device, unsigned long request, Record* record) {
    int result;
    // A signal can interrupt the request before it is done, which is no failure of the device.
    do result = ioctl(device, request, record);
    while (result < 0 && errno == EINTR);
    return result >= 0;
}

bool TakesPictures(int device) {
    v4l2_capability able{};
    if (!Call(device, VIDIOC_QUERYCAP, &able)) return false;
    const bool tellsMore = able.capabilities & V4L2_CAP_DEVICE_CAPS;  // which is about this device, not the camera
    return (tellsMore ? able.device_caps : able.capabilities) & V4L2_CAP_VIDEO_CAPTURE;
}

// Some devices of a camera only tell about its pictures.
std::string FindCamera(Camera::Problem& problem) {
    // Stands when no device could be opened or none takes pictures. A device that refuses to open
    // changes the reason, but the search goes on, since a later one may work.
    problem = Camera::NoCamera;
    for (int i = 0; i < kDevices; ++i) {
        const std::string path = Format("/dev/video%d", i);
        const OwnedFd device(open(path.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC));
        if (device && TakesPictures(*device)) return path;
        if (!device && (errno == EACCES || errno == EPERM)) problem = Camera::NotAllowed;
        if (!device && errno == EBUSY) problem = Camera::InUse;
    }
    return {};
}

}  // namespace

CameraInput SetCameraInput(CameraInput input) {
    return std::exchange(g_input, std::move(input));
}

// --- The pictures, which a thread of their own fetches

class Camera::Stream {
public:
    // IsFilm reads m_kind while the members are being set up, so m_kind has to be declared before
    // m_controls.
    Stream(std::string kind, std::string path, int width, int height)
        : m_kind(std::move(kind)),
          m_path(std::move(path)),
          m_size(Format("%dx%d", width, height)),
          m_controls(IsFilm() ? -1 : open(m_path.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC)) {}
    ~Stream() { Stop(); }
    Stream(const Stream&) = delete;
    Stream& operator=(const Stream&) = delete;

    Problem Start() {
        AVFormatContext* format = avformat_alloc_context();
        if (!format) return Broken;
        // Lets a read return at once when there is no picture yet, so that the thread can notice
        // that it should end.
        format->flags |= AVFMT_FLAG_NONBLOCK;
        AVDictionary* options = nullptr;
        if (!IsFilm()) av_dict_set(&options, "video_size", m_size.c_str(), 0);
        const int result = avformat_open_input(&format, m_path.c_str(), av_find_input_format(m_kind.c_str()), &options);
        // The library leaves the options that it did not use in here, and they are ours to free
        // whether it succeeded or not.
        av_dict_free(&options);
        if (result < 0) {
            return result == AVERROR(EBUSY) ? InUse : result == AVERROR(EACCES) ? NotAllowed : Broken;
        }
        // Taken over only now, because a failed opening has freed the context already.
        m_format.reset(format);
        m_decoder = codec::OpenDecoder(format, m_index);
        if (!m_decoder) return Broken;
        // Stop leaves the event set, and a thread started again would end before its first
        // picture.
        m_isEnding.Reset();
        m_thread = Thread("Camera", [this] { Fetch(); });
        return NoProblem;
    }

    // The thread goes first, since it uses the decoder and the format without a lock.
    void Stop() {
        m_isEnding.Set();
        m_thread = Thread();
        m_decoder.reset();
        m_format.reset();
    }

    void StartAgain() {
        // Cleared before the start, because the new thread may set it again at any time.
        m_hasVanished = false;
        if (Start() != NoProblem) m_hasVanished = true;
    }

    std::shared_ptr<const Bitmap> Picture() const {
        const std::lock_guard guard(m_lock);
        return m_picture;
    }
    bool HasVanished() const { return m_hasVanished; }
    int Controls() const { return *m_controls; }

private:
    bool IsFilm() const { return m_kind != "video4linux2"; }

    void Fetch() {
        const Owned<AVPacket> packet(av_packet_alloc());
        const Owned<AVFrame> frame(av_frame_alloc());
        codec::FrameConverter converter;
        // Whether the film gave a picture since its last beginning. Without it, a film that has
        // become empty would be started over for ever instead of counting as vanished.
        bool hasPictures = false;
        while (!m_isEnding.IsSet()) {
            const int result = av_read_frame(m_format.get(), packet.get());
            if (result == AVERROR(EAGAIN)) {
                m_isEnding.Wait(kLookForPicture);
                continue;
            }
            if (result == AVERROR_EOF && IsFilm() && hasPictures && av_seek_frame(m_format.get(), m_index, 0, 0) >= 0) {
                hasPictures = false;
                continue;
            }
            if (result < 0) break;
            if (packet->stream_index == m_index && avcodec_send_packet(m_decoder.get(), packet.get()) >= 0) {
                // A packet may complete no picture, or several.
                while (avcodec_receive_frame(m_decoder.get(), frame.get()) >= 0) {
                    auto picture = std::make_shared<Bitmap>();
                    if (converter.Convert(*frame, *picture)) Keep(std::move(picture));
                    hasPictures = true;
                }
                // A file can be read as fast as the disk allows, so a film is slowed down to its
                // own pace. A device sets the pace itself.
                if (IsFilm()) m_isEnding.Wait(Period());
            }
            av_packet_unref(packet.get());
        }
        // Only an end that nobody asked for means that the camera is gone. The last picture is
        // then taken back, too.
        if (m_isEnding.IsSet()) return;
        m_hasVanished = true;
        Keep(nullptr);
    }

    void Keep(std::shared_ptr<const Bitmap> picture) {
        const std::lock_guard guard(m_lock);
        m_picture = std::move(picture);
    }

    int Period() const {  // milliseconds
        const AVRational time = m_format->streams[m_index]->time_base;
        // The time base is taken as the length of one picture: 1/25 of a second gives 40.
        return time.den ? 1000 * time.num / time.den : 0;
    }

    const std::string m_kind, m_path, m_size;
    const OwnedFd m_controls;
    Owned<AVFormatContext> m_format;
    Owned<AVCodecContext> m_decoder;
    int m_index = 0;
    mutable std::mutex m_lock;
    std::shared_ptr<const Bitmap> m_picture;
    std::atomic<bool> m_hasVanished = false;
    Event m_isEnding;
    Thread m_thread;
};

std::unique_ptr<Camera> Camera::Open(int width, int height, Problem& problem) {
    // Runs once in the process, before the first device is opened.
    static const bool isReady = (codec::Silence(), avdevice_register_all(), true);
    (void)isReady;
    const std::string path = g_input.path.empty() ? FindCamera(problem) : g_input.path;
    if (path.empty()) return nullptr;
    auto stream = std::make_unique<Stream>(g_input.kind, path, width, height);
    problem = stream->Start();
    return problem == NoProblem ? std::unique_ptr<Camera>(new Camera(std::move(stream))) : nullptr;
}

Camera::Camera(std::unique_ptr<Stream> stream) : m_stream(std::move(stream)) {}
Camera::~Camera() = default;

std::shared_ptr<const Bitmap> Camera::Picture() const {
    return m_stream->Picture();
}

bool Camera::HasVanished() const {
    return m_stream->HasVanished();
}

// --- Controls

static std::optional<v4l2_queryctrl> RangeOf(int device, Camera::Control control) {
    v4l2_queryctrl range{};
    range.id = kControls[control];
    // A range without any width is refused as well, since the callers divide by it.
    if (device < 0 || !Call(device, VIDIOC_QUERYCTRL, &range) || range.flags & V4L2_CTRL_FLAG_DISABLED ||
        range.maximum <= range.minimum)
        return {};
    return range;
}

std::optional<int> Camera::Level(Control control) const {
    const auto range = RangeOf(m_stream->Controls(), control);
    v4l2_control value{kControls[control], 0};
    if (!range || !Call(m_stream->Controls(), VIDIOC_G_CTRL, &value)) return {};
    // In 64 bits, because the limits may lie further apart than an int can tell.
    const int64_t all = int64_t{range->maximum} - range->minimum;
    // Adding half the divisor rounds to the nearest level. In a range from 0 to 255 the value 128
    // gives (8064 + 127) / 255 = 32.
    return static_cast<int>(((int64_t{value.value} - range->minimum) * kMostLevel + all / 2) / all);
}

bool Camera::SetLevel(Control control, int level) {
    const auto range = RangeOf(m_stream->Controls(), control);
    if (!range) return false;
    const int64_t all = int64_t{range->maximum} - range->minimum;
    // The same the other way, with 31 as half of 63: level 32 in 0 to 255 becomes (8160 + 31) / 63
    // = 130, which reads back as 32. The level is expected to be from 0 to 63 and is not limited
    // here.
    v4l2_control value{kControls[control], static_cast<int32_t>(range->minimum + (all * level + 31) / kMostLevel)};
    return Call(m_stream->Controls(), VIDIOC_S_CTRL, &value);
}

// Cards refuse another input while pictures come.
void Camera::SetInput(bool isPal, bool isSVideo) {
    const int device = m_stream->Controls();
    std::optional<int> wanted;
    v4l2_input input{};
    // The system refuses the number after the last input, which ends the loop.
    for (input.index = 0; device >= 0 && Call(device, VIDIOC_ENUMINPUT, &input); ++input.index) {
        const std::string_view name = reinterpret_cast<const char*>(input.name);
        const bool isThis = isSVideo
                                ? FindNoCase(name, "s-video") != name.npos || FindNoCase(name, "svideo") != name.npos
                                : FindNoCase(name, "composite") != name.npos;
        // The first input with a fitting name is taken.
        if (isThis && !wanted) wanted = static_cast<int>(input.index);
    }
    // Nothing has been stopped yet, so pictures go on when no input fits.
    if (!wanted) return;
    m_stream->Stop();
    v4l2_std_id standard = isPal ? V4L2_STD_PAL : V4L2_STD_NTSC;
    // Whether the device accepts them or not, the stream is started again afterwards.
    Call(device, VIDIOC_S_INPUT, &*wanted);
    Call(device, VIDIOC_S_STD, &standard);
    m_stream->StartAgain();
}

}  // namespace platform
