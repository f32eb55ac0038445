/*
 * Keeps one open camera for the process and turns its newest picture into a bitmap of a chosen
 * part, or into a frame of bulbs. The settings live in one static State, which each Lxvid call
 * reaches under its lock. Opening comes first, as the setters refuse to work without a camera, and
 * it also sets the defaults. A picture then goes through Seen, which cuts and resizes it, and
 * Adjust, which applies the levels that the camera cannot; for a sign the bulb converter follows
 * with the colour levels.
 */
#include "libs/video/video_capture.h"

#include <algorithm>
#include <array>
#include <memory>
#include <mutex>

#include "libs/bulbconv/bulbconv.h"
#include "libs/import/frame_maker.h"
#include "platform/camera/camera.h"
#include "platform/picture/transform.h"

using platform::Bitmap;
using platform::Camera;
using platform::Rect;

namespace {

// A 4:3 size, so a camera that grants it loses no sides in Shaped.
constexpr int kCameraWidth = 640, kCameraHeight = 480;

// Those that a camera may be able to change itself, in its order.
constexpr uint32_t kFirstControl = kVideoHue, kControls = 4;

struct State {
    // Recursive because LxvidOpen and LxvidResetHW call the public setters while they hold it; a
    // plain mutex would deadlock there.
    std::recursive_mutex lock;
    std::unique_ptr<Camera> camera;
    // Indexed by standard, NTSC first. These hold until a camera opens; LxvidOpen then puts
    // smaller ones here, and closing leaves those in place.
    std::array<VideoLimits, 2> limits = {{{640, 480}, {768, 576}}};
    uint32_t standard = kNtsc;
    uint32_t signal = kComposite;
    uint32_t row = 0;
    uint32_t column = 0;
    uint32_t width = 0;
    uint32_t height = 0;
    bool isScaled = true;
    SignSize sign;
    // Indexed by VideoAdjustment. The four written out are the colours; the entries after them
    // start at 0, and LxvidOpen fills those that belong to the controls.
    std::array<uint32_t, kVideoAdjustments> levels = {kNeutralVideoLevel, kNeutralVideoLevel, kNeutralVideoLevel,
                                                      kNeutralVideoLevel};
    // Where the controls stood when the camera was opened, for LxvidResetHW to go back to; 31
    // where the camera has no such control.
    std::array<uint32_t, kControls> first = {kNeutralVideoLevel, kNeutralVideoLevel, kNeutralVideoLevel,
                                             kNeutralVideoLevel};
    std::array<bool, kControls> isOwn{};  // the camera's own control
};

State& Video() {
    static State state;
    return state;
}

// Problems without a case of their own count as a broken camera.
VideoResult ResultOf(Camera::Problem problem) {
    switch (problem) {
        case Camera::NoProblem:
            return kVideoDone;
        case Camera::NoCamera:
            return kNoVideoHardware;
        case Camera::InUse:
            return kVideoIsOpen;
        case Camera::NotAllowed:
            return kVideoNotOpen;
        default:
            return kVideoBroken;
    }
}

// Cameras with wider pictures lose their sides: what fills a sign has the shape of the standards.
Rect Shaped(const Bitmap& picture) {
    // A picture of 1280 x 720 gives min(1280, 960) = 960 columns, starting at column 160. One
    // narrower than 4:3 keeps its whole width, and the height is not cut.
    const int width = std::min(picture.Width(), picture.Height() * 4 / 3);
    return {(picture.Width() - width) / 2, 0, width, picture.Height()};
}

// As the levels of pictures count, from 0 to 128.
int PictureLevel(uint32_t level) {
    // The casts matter: below 31 the unsigned difference would wrap. Level 31 gives kNeutralLevel
    // itself, 0 gives 62 less and 63 gives 64 more.
    return kNeutralLevel + 2 * (static_cast<int>(level) - static_cast<int>(kNeutralVideoLevel));
}

// Counts the other way round from PictureLevel: 31 gives 0, 0 gives 62, and 63 gives -64, which is
// brighter.
int Darker(uint32_t level) {
    return 2 * (static_cast<int>(kNeutralVideoLevel) - static_cast<int>(level));
}

// `row` and `column` lie in a picture of that size, of which a part of the video's size is seen.
Bitmap Seen(const State& video, const Bitmap& picture) {
    const VideoLimits& limits = video.limits[video.standard];
    // Scaled, the whole picture counts as the set size; unscaled, as the limits of the standard,
    // so a smaller set size shows a part of it. Both are divisors below and must not be 0:
    // LxvidSetVidSize refuses 0, and LxvidOpen sets a size before pictures can be asked for.
    const int64_t width = video.isScaled ? video.width : limits.width;
    const int64_t height = video.isScaled ? video.height : limits.height;
    const Rect shaped = Shaped(picture);
    // Multiplies before it divides, to lose no fraction early: with 640 shaped columns standing
    // for 400, column 20 begins at 20 * 640 / 400 = 32.
    const auto columns = [&](int64_t count) { return static_cast<int>(count * shaped.width / width); };
    const auto rows = [&](int64_t count) { return static_cast<int>(count * shaped.height / height); };
    // Away from the top left corner the part can reach past the picture: scaled to 100 columns and
    // seen from column 20, it ends where column 120 would be.
    const Rect part{shaped.x + columns(video.column), shaped.y + rows(video.row), columns(video.width),
                    rows(video.height)};
    return ResizePart(picture, part, static_cast<int>(video.width), static_cast<int>(video.height));
}

}  // namespace

VideoResult LxvidOpen() {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    if (video.camera) return kVideoIsOpen;
    Camera::Problem problem = Camera::NoProblem;
    video.camera = Camera::Open(kCameraWidth, kCameraHeight, problem);
    if (!video.camera) return ResultOf(problem);
    video.limits = {{{400, 300}, {480, 360}}};
    for (uint32_t i = 0; i < kControls; ++i) {
        // The cast needs Camera::Control to count in the order of the adjustments from kVideoHue
        // on. The colour levels are not touched here, so they outlast a close and a new opening.
        const auto level = video.camera->Level(static_cast<Camera::Control>(i));
        video.isOwn[i] = level.has_value();
        video.first[i] = video.levels[kFirstControl + i] = level ? static_cast<uint32_t>(*level) : kNeutralVideoLevel;
    }
    // These return kVideoNotOpen without a camera, so they have to follow the opening.
    LxvidSetSignalType(kNtsc, kComposite);
    LxvidSetVidSize(320, 240, true);
    LxvidSetVidPos(0, 0);
    return kVideoDone;
}

VideoResult LxvidClose() {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    if (!video.camera) return kVideoNotOpen;
    video.camera.reset();
    // Without rows again, so LxvidGetBulbData asks for a new sign size after the next opening.
    video.sign = {};
    return kVideoDone;
}

VideoResult LxvidSetSignSize(const SignSize& sign) {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    if (!video.camera) return kVideoNotOpen;
    if (sign.rows == 0 || sign.columns == 0 || sign.color < 0 || sign.color >= LX_NO_COLOR) return kVideoWrongValue;
    video.sign = sign;
    return kVideoDone;
}

VideoResult LxvidSetSignalType(uint32_t standard, uint32_t signal) {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    if (!video.camera) return kVideoNotOpen;
    // Both are unsigned, so checking the upper end is enough; it also keeps the standard a valid
    // index into the limits.
    if (standard > kPal || signal > kSVideo) return kVideoWrongValue;
    video.camera->SetInput(standard == kPal, signal == kSVideo);
    video.standard = standard;
    video.signal = signal;
    return kVideoDone;
}

VideoResult LxvidGetSignalType(uint32_t& standard, uint32_t& signal) {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    if (!video.camera) return kVideoNotOpen;
    standard = video.standard;
    signal = video.signal;
    return kVideoDone;
}

VideoResult LxvidSetVidSize(uint32_t width, uint32_t height, bool isScaled) {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    if (!video.camera) return kVideoNotOpen;
    if (width == 0 || height == 0 || width > kMaxColumns || height > kMaxRows) return kVideoWrongValue;
    // Rounds up to a multiple of 4 by clearing the two low bits: 97 + 3 = 100 stays 100, and 98 +
    // 3 = 101 becomes 100.
    video.width = (width + 3) & ~3u;
    video.height = height;
    video.isScaled = isScaled;
    return kVideoDone;
}

VideoResult LxvidGetVidSize(uint32_t& width, uint32_t& height) {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    if (!video.camera) return kVideoNotOpen;
    width = video.width;
    height = video.height;
    return kVideoDone;
}

VideoResult LxvidSetVidPos(uint32_t row, uint32_t column) {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    if (!video.camera) return kVideoNotOpen;
    // The limit itself is allowed, though it lies just past the last row: with NTSC, row 1000
    // becomes 300 of 300.
    video.row = std::min(row, video.limits[video.standard].height);
    video.column = std::min(column, video.limits[video.standard].width);
    return kVideoDone;
}

VideoResult LxvidGetVidPos(uint32_t& row, uint32_t& column) {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    if (!video.camera) return kVideoNotOpen;
    row = video.row;
    column = video.column;
    return kVideoDone;
}

// Answers without a camera too, with whatever limits hold at that time.
VideoResult LxvidGetMaxVidSize(VideoLimits& ntsc, VideoLimits& pal) {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    ntsc = video.limits[kNtsc];
    pal = video.limits[kPal];
    return kVideoDone;
}

// --- Levels

VideoResult LxvidSetAdjust(uint32_t adjustment, uint32_t level) {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    if (!video.camera) return kVideoNotOpen;
    if (adjustment >= kVideoAdjustments) return kVideoWrongValue;
    // Accepted but not stored, so LxvidGetAdjust keeps giving 0 for these.
    if (adjustment > kVideoContrast) return kVideoDone;
    video.levels[adjustment] = std::min(level, kMostVideoLevel);
    // Without a control of the camera's own, the stored level waits for LxvidGetDIB to apply it.
    if (adjustment >= kFirstControl && video.isOwn[adjustment - kFirstControl])
        video.camera->SetLevel(static_cast<Camera::Control>(adjustment - kFirstControl),
                               static_cast<int>(video.levels[adjustment]));
    return kVideoDone;
}

VideoResult LxvidGetAdjust(uint32_t adjustment, uint32_t& level) {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    if (!video.camera) return kVideoNotOpen;
    if (adjustment >= kVideoAdjustments) return kVideoWrongValue;
    level = video.levels[adjustment];
    return kVideoDone;
}

VideoResult LxvidResetHW() {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    if (!video.camera) return kNoVideoHardware;
    // Goes through LxvidSetAdjust so that the stored levels and the camera's controls change
    // together.
    for (uint32_t i = 0; i < kControls; ++i) LxvidSetAdjust(kFirstControl + i, video.first[i]);
    return kVideoDone;
}

// --- Pictures

bool LxvidGotVideoSignal() {
    State& video = Video();
    const std::lock_guard guard(video.lock);
    return video.camera && !video.camera->HasVanished();
}

VideoResult LxvidGetDIB(Bitmap& picture) {
    State& video = Video();
    std::unique_lock guard(video.lock);
    if (!video.camera) return kVideoNotOpen;
    if (video.camera->HasVanished()) return kVideoBroken;
    const auto newest = video.camera->Picture();
    PictureLevels levels;
    const auto level = [&](uint32_t adjustment) {
        // What the camera does itself stays neutral here, or it would be applied twice.
        return video.isOwn[adjustment - kFirstControl] ? kNeutralLevel : PictureLevel(video.levels[adjustment]);
    };
    levels.hue = level(kVideoHue);
    levels.saturation = level(kVideoSaturation);
    levels.brightness = level(kVideoBrightness);
    levels.contrast = level(kVideoContrast);
    picture = newest ? Seen(video, *newest) : Bitmap();
    // Until a picture has come, the caller still gets a bitmap of the set size.
    if (picture.IsEmpty()) picture = Bitmap(static_cast<int>(video.width), static_cast<int>(video.height), 24);
    // The levels are copied by now and the picture is the caller's, so other threads need not wait
    // for Adjust.
    guard.unlock();
    Adjust(picture, levels);
    return kVideoDone;
}

VideoResult LxvidGetBulbData(std::span<std::byte> bulbs) {
    State& video = Video();
    std::unique_lock guard(video.lock);
    if (!video.camera) return kVideoNotOpen;
    const SignSize sign = video.sign;
    const auto levels = video.levels;
    // Released before LxvidGetDIB, whose own unlock would otherwise undo just one level of the
    // recursive lock and leave it held during Adjust.
    guard.unlock();
    if (sign.rows == 0) return kVideoLacksSign;
    if (bulbs.size() < sign.FrameBytes()) return kVideoWrongValue;
    Bitmap picture;
    // Relies on kVideoDone being 0. Another thread may have closed the camera since the check
    // above; that result is passed on.
    if (const VideoResult result = LxvidGetDIB(picture)) return result;
    ConvDIB2BulbEnh(picture.Info(), picture.Data(), picture.Size(), bulbs.data(), bulbs.size(), sign.rows, sign.columns,
                    sign.color,
                    {Darker(levels[kVideoRed]), Darker(levels[kVideoGreen]), Darker(levels[kVideoBlue]),
                     Darker(levels[kVideoWhite])});
    return kVideoDone;
}
