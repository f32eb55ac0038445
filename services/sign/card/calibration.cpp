#include "services/sign/card/calibration.h"

#include <algorithm>
#include <array>
#include <bit>

#include "libs/bulbconv/bulbconv.h"
#include "libs/datafile/calibration_file.h"
#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/files/slow_folders.h"
#include "platform/picture/bitmap.h"
#include "platform/time/clock.h"
#include "services/sign/card/card_control.h"
#include "services/sign/devices/own_picture.h"
#include "services/sign/sign_base.h"

namespace signservice {

using platform::Error;

namespace {

constexpr uint32_t kFaces = 8;
constexpr uint8_t kAllFaces = 0xFF;
constexpr int kFaceTime = 120;   // milliseconds that a card takes to switch faces
constexpr int kFrameTime = 100;  // and to get ready for a frame
constexpr int kLimit = 2000;
constexpr int kRestTime = 2000;  // before the card gets anything else

// The bits of a component that each frame of a format carries.
std::vector<uint8_t> ComponentsOf(tag_LX_SIGN_COLOR color) {
    switch (color) {
        case LX_RGB4K:
            return {0xF0, 0x0F};
        case LX_RGB32KB:
            return {0xF8, 0x07};
        case LX_RGB16M:
        case LX_RGB16MB:
            return {0xFF};
        default:
            return {};
    }
}

// Bulbs show the high bits of a colour, so what they are to carry is moved there.
std::vector<std::byte> ToBulbs(std::span<const std::byte> pixels, const SignConfig& config, uint8_t component) {
    const int shift = std::countl_zero(component);
    const int rows = static_cast<int>(config.rows), columns = static_cast<int>(config.columns);
    platform::Bitmap picture(columns, rows, 24);
    const platform::Pixels to = picture;
    for (int y = 0; y < rows; ++y)
        for (int i = 0; i < columns * 3; ++i)
            to.Row(y)[i] = static_cast<uint8_t>(uint8_t(pixels[size_t(y) * columns * 3 + i]) << shift);
    std::vector<std::byte> bulbs(config.FrameBytes());
    ConvDIB2BulbEnh(picture.Info(), picture.Data(), picture.Size(), bulbs.data(), bulbs.size(), config.rows,
                    config.columns, config.color);
    return bulbs;
}

char FaceLetter(uint32_t face) {
    return static_cast<char>('A' + face - 1);
}

std::string FileOfFace(const SignBase& sign, uint32_t face) {
    SignCalibrationFiles files;
    CLxRegistry::GetSignCalibration(sign.Name(), files);
    return files.paths.at(face - 1);
}

Error ReadPixels(const std::string& path, const SignConfig& config, std::vector<std::byte>& pixels) {
    CLxFileCalibration file(config.rows, config.columns);
    platform::FileInfo info;
    if (!file.Open(path, LxOpenRead) || platform::GetInfo(path, info)) return platform::kErrorFileNotFound;
    const size_t needed = CalibrationBytes(config);
    constexpr size_t kHeaders = sizeof(BitmapFileHeader) + sizeof(BitmapInfoHeader);
    if (!file.ReadFile() || file.GetDataSize() < needed || info.size < kHeaders + needed)
        return platform::kErrorBadFormat;
    const auto data = file.GetPtrToFileData();
    pixels.assign(data.begin(), data.begin() + needed);
    return 0;
}

// Remembers the first error.
class Outcome {
public:
    void Add(Error error) {
        if (m_error == 0) m_error = error;
    }
    Error First() const { return m_error; }

private:
    Error m_error = 0;
};

Error EnableFaces(SignBase& sign, platform::Device card, uint8_t faces) {
    const Error error = DriverIoctl(card, kCardEnableFace, std::as_bytes(std::span(&faces, 1)), {}, kLimit);
    sign.Pause(kFaceTime);
    return error;
}

}  // namespace

bool HasCalibration(tag_LX_SIGN_COLOR color) {
    return !ComponentsOf(color).empty();
}

std::vector<CalibrationBulbs> ToCalibrationBulbs(std::span<const std::byte> pixels, const SignConfig& config) {
    std::vector<CalibrationBulbs> frames;
    if (pixels.size() < CalibrationBytes(config)) return frames;
    for (const uint8_t component : ComponentsOf(config.color))
        frames.push_back({component, ToBulbs(pixels, config, component)});
    return frames;
}

Error SendCalibrationFrame(SignBase& sign, platform::Device card, uint8_t faces, std::span<const std::byte> frame) {
    if (!card.IsOpen()) return 0;
    Outcome outcome;
    sign.Pause(kFrameTime);
    if (faces) outcome.Add(EnableFaces(sign, card, faces));
    sign.Pause(kFrameTime);
    if (outcome.First() == 0) outcome.Add(DriverIoctl(card, kCardSetCalibration, frame, {}, kLimit));
    sign.Pause(2 * kFrameTime);
    if (faces) {
        outcome.Add(EnableFaces(sign, card, 0x0F));
        outcome.Add(EnableFaces(sign, card, kAllFaces));
    }
    return outcome.First();
}

Error TransmitCalibrationFile(SignBase& sign, platform::Device card, uint32_t face) {
    if (sign.IsPreview()) return 0;
    if (face < 1 || face > kFaces) return platform::kErrorInvalidParameter;
    TellStep(sign, std::string("Face=") + FaceLetter(face));
    const std::string path = FileOfFace(sign, face);
    if (path.empty()) return platform::kErrorInvalidName;
    struct Read {
        Error error = platform::kErrorFileNotFound;
        std::vector<std::byte> pixels;
    };
    const auto [error, pixels] = platform::ReadInTime(path, [path, config = sign.Config()] {
        Read read;
        read.error = ReadPixels(path, config, read.pixels);
        return read;
    });
    if (error) return error;

    Outcome outcome;
    int64_t next = platform::Ticks();
    for (const auto& [component, bulbs] : ToCalibrationBulbs(pixels, sign.Config())) {
        const int64_t wait = std::max<int64_t>(next - platform::Ticks(), 0);
        if (!sign.Pause(static_cast<int>(wait / platform::kTicksPerMillisecond))) break;
        next = platform::Ticks() + kRestTime * platform::kTicksPerMillisecond;
        std::vector<std::byte> frame(kCalibrationHeaderSize);  // of a sequence of its own, due at once
        frame[sizeof(FRAME_HEADER)] = std::byte{component};
        frame.insert(frame.end(), bulbs.begin(), bulbs.end());
        outcome.Add(SendCalibrationFrame(sign, card, static_cast<uint8_t>(1 << (face - 1)), frame));
    }
    sign.Pause(kRestTime);
    return outcome.First();
}

Error CalibrateFace(SignBase& sign, CRavexLink& videoLink, platform::Device card, uint32_t face) {
    if (!HasCalibration(sign.Config().color)) return 0;
    const OwnPicture ownPicture(sign, videoLink);
    const Error error = TransmitCalibrationFile(sign, card, face);
    sign.Pause(kRestTime);
    return error;
}

void CalibrateAllFaces(SignBase& sign, CRavexLink& videoLink, platform::Device card) {
    const auto hasFile = [&](uint32_t face) { return !FileOfFace(sign, face).empty(); };
    constexpr std::array<uint32_t, kFaces> faces{1, 2, 3, 4, 5, 6, 7, 8};
    if (!HasCalibration(sign.Config().color) || !card.IsOpen() || std::ranges::none_of(faces, hasFile)) return;
    sign.Pause(sign.Config().videoLinkPort.empty() ? 4000 : 9000);
    const OwnPicture ownPicture(sign, videoLink);
    for (const uint32_t face : faces)
        if (sign.Pause(0)) TransmitCalibrationFile(sign, card, face);
    sign.Pause(kRestTime);
}

}  // namespace signservice
