/*
 * Brings the corrections of a sign's faces, read from files or handed over for a trial, to the
 * card as calibration frames. Pixels pass from ReadPixelsOf, which checks files, through
 * ToCalibrationBulbs, which makes a frame for each component mask, to SendCalibrationFrame, which
 * enables the wanted faces for it. Calibration runs this as a loop: m_missing holds the faces
 * still to be done, Continue arms the inquiry, and SendNext does one face and calls Continue
 * again. Once just failures are left, TellFaults reports them and arms a slower inquiry that
 * starts a new round.
 */
#include "services/sign/card/calibration.h"

#include <algorithm>
#include <bit>

#include "libs/bulbconv/bulbconv.h"
#include "libs/datafile/calibration_file.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/slow_folders.h"
#include "platform/picture/bitmap.h"
#include "platform/time/clock.h"
#include "services/sign/card/card_control.h"
#include "services/sign/events.h"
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

// From a failure to the next attempt.
constexpr int kBeforeUnread = 5000;
constexpr int kBeforeRefused = 60'000;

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
    // For 0x07 the shift is 5: a value of 0x81 becomes 0x1020, and the cast below keeps 0x20, so
    // the bits of the other frame fall away.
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

std::string FileOfFace(const std::string& sign, uint32_t face) {
    SignCalibrationFiles files;
    CLxRegistry::GetSignCalibration(sign, files);
    return files.paths.at(face - 1);
}

struct FilePixels {
    Error error = platform::kErrorNoAnswer;  // unless the folder answers
    std::vector<std::byte> pixels = {};
};

FilePixels ReadPixels(const std::string& path, uint32_t rows, uint32_t columns) {
    // This open is there for its error code, which tells a missing file from a folder; whatever
    // fails later is just a bad format.
    if (const Error error = platform::File().Open(path, platform::Access::Read, platform::Share::None)) return {error};
    CLxFileCalibration file(rows, columns);
    const size_t needed = size_t{rows} * columns * sizeof(PixelCorrection);
    const bool isRead = file.Open(path, LxOpenRead) && file.ReadFile() && !file.IsCutOff();
    // The size alone is not enough: for a sign of 16 rows and 32 columns, a file of 32 by 16 has
    // exactly the bytes needed, and only its columns give it away.
    if (!isRead || file.GetDataSize() < needed || file.GetCols() != columns)  // each row would begin among other lamps
        return {platform::kErrorBadFormat};
    const auto data = file.GetPtrToFileData();
    return {0, {data.begin(), data.begin() + needed}};
}

// A face without a file has no corrections.
FilePixels ReadPixelsOf(const std::string& sign, uint32_t rows, uint32_t columns, uint32_t face) {
    // Has to come before FileOfFace, where at() throws for a face out of range.
    if (face < 1 || face > kFaces) return {platform::kErrorInvalidParameter};
    const std::string path = FileOfFace(sign, face);
    // These zeros are sent like other pixels, so they overwrite what was tried out on a face that
    // has no file.
    if (path.empty()) return {0, std::vector<std::byte>(size_t{rows} * columns * sizeof(PixelCorrection))};
    return platform::ReadInTime(path, [=] { return ReadPixels(path, rows, columns); });
}

FilePixels ReadPixelsOf(const SignBase& sign, uint32_t face) {
    return ReadPixelsOf(sign.Name(), sign.Config().rows, sign.Config().columns, face);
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

std::vector<CalibrationBulbs> ToCalibrationBulbs(std::span<const std::byte> pixels, const SignConfig& config) {
    std::vector<CalibrationBulbs> frames;
    // ToBulbs indexes without checks and relies on this. Bytes beyond the sign's pixels are
    // ignored.
    if (pixels.size() < CalibrationBytes(config)) return frames;
    for (const uint8_t component : ComponentsOf(config.color))
        frames.push_back({component, ToBulbs(pixels, config, component)});
    return frames;
}

// The pauses asked for here add up to 760 ms, besides the time that the card takes to answer.
Error SendCalibrationFrame(SignBase& sign, platform::Device card, uint8_t faces, std::span<const std::byte> frame) {
    Outcome outcome;
    sign.Pause(kFrameTime);
    outcome.Add(EnableFaces(sign, card, faces));
    sign.Pause(kFrameTime);
    // If the faces could not be switched, others may still be enabled and would take the frame, so
    // it is not sent.
    if (outcome.First() == 0) outcome.Add(DriverIoctl(card, kCardSetCalibration, frame, {}, kLimit));
    sign.Pause(2 * kFrameTime);
    // Done after a failure too, so that the sign is not left with the faces of this frame alone.
    outcome.Add(EnableFaces(sign, card, 0x0F));
    outcome.Add(EnableFaces(sign, card, kAllFaces));
    return outcome.First();
}

namespace {

Error SendPixels(SignBase& sign, platform::Device card, uint32_t face, std::span<const std::byte> pixels) {
    TellStep(sign, std::string("Face=") + FaceLetter(face));
    Outcome outcome;
    int64_t next = platform::Ticks();
    for (const auto& [component, bulbs] : ToCalibrationBulbs(pixels, sign.Config())) {
        // Frames begin at least kRestTime apart, counted from start to start: if sending took 800
        // ms, 1200 ms are left to wait. The first one goes at once.
        const int64_t wait = std::max<int64_t>(next - platform::Ticks(), 0);
        if (!sign.Pause(static_cast<int>(wait / platform::kTicksPerMillisecond))) break;
        next = platform::Ticks() + kRestTime * platform::kTicksPerMillisecond;
        std::vector<std::byte> frame(kCalibrationHeaderSize);  // of a sequence of its own, due at once
        frame[sizeof(FRAME_HEADER)] = std::byte{component};
        frame.insert(frame.end(), bulbs.begin(), bulbs.end());
        // Face 3 becomes bit 2, a mask of 4.
        outcome.Add(SendCalibrationFrame(sign, card, static_cast<uint8_t>(1 << (face - 1)), frame));
    }
    sign.Pause(kRestTime);
    return outcome.First();
}

}  // namespace

Error CheckCalibrationFile(const SignBase& sign, uint32_t face) {
    // Reads the whole file as SendNext does and drops the pixels, so both come to the same
    // verdict.
    return ReadPixelsOf(sign, face).error;
}

// --- Calibration

void Calibration::Begin() {
    m_missing.clear();
    // Trials outlive a restart of the card and are sent again. Faces with neither trial nor file
    // are left out, as a fresh card corrects nothing.
    for (uint32_t face = 1; face <= kFaces; ++face)
        if (m_tried.contains(face) || !FileOfFace(m_sign.Name(), face).empty()) m_missing[face];
    Continue(m_sign.Config().videoLinkPort.empty() ? 4000 : 9000);
}

void Calibration::Take(FaceCorrections wishes) {
    const bool wasUnderWay = IsUnderWay();
    for (auto& [face, pixels] : wishes) {
        // Taken out in any case: new pixels replace the old trial below, and without them the face
        // goes back to its file.
        const auto tried = m_tried.extract(face);
        // The face must not be in m_missing, or the trial may never have reached the card. A file
        // that cannot be read gives no pixels, which differ from any trial, so the face is queued
        // and the error comes up in SendNext.
        const bool isSaved = pixels.empty() && tried && !m_missing.contains(face) &&
                             ReadPixelsOf(m_sign, face).pixels == tried.mapped();  // so the lamps have them already
        if (!isSaved) m_missing[face] = {};
        if (!pixels.empty()) m_tried[face] = std::move(pixels);
    }
    // A loop that is running finds the new faces through Next. Otherwise this replaces the slow
    // inquiry for failed faces, if there is one, and begins at once.
    if (!wasUnderWay && IsUnderWay()) Continue();
}

void Calibration::Continue(int pause) {
    if (IsUnderWay()) return m_inquiry.Ask([] { return true; }, pause);
    m_ownPicture.reset();
    TellFaults();
}

void Calibration::SendNext(platform::Device card) {
    if (!card.IsOpen() || !HasCalibration(m_sign.Config().color)) {
        m_ownPicture.reset();
        return m_inquiry.Drop();  // until there is one
    }
    // Each face left has failed, and the inquiry of TellFaults has come due. Clearing the errors
    // gives all of them another turn, and Next a face to find; m_missing must not be empty here.
    if (!IsUnderWay())
        for (auto& [face, missing] : m_missing) missing = {};
    const auto next = Next();

    if (!m_ownPicture) m_ownPicture.emplace(m_sign, m_videoLink);
    const uint32_t face = next->first;
    const auto tried = m_tried.find(face);
    const FilePixels file = tried == m_tried.end() ? ReadPixelsOf(m_sign, face) : FilePixels{0, tried->second};
    const Error error = file.error ? file.error : SendPixels(m_sign, card, face, file.pixels);
    // An error with readable pixels came from the card, which decides how long TellFaults waits.
    if (error)
        next->second = {error, !file.error};
    else
        m_missing.erase(next);
    Continue();
}

// The picture stands still while a face is sent, so a card that refuses has a while until the next attempt.
void Calibration::TellFaults() {
    m_inquiry.Drop();
    if (m_missing.empty()) return m_sign.Log().EndFault(m_sign.Name(), SignFault::Calibration);
    std::string faults;
    for (const auto& [face, missing] : m_missing) {
        const std::string file = m_tried.contains(face) ? "" : FileOfFace(m_sign.Name(), face);
        faults += platform::Format("%sThe lamps of face %c are not corrected%s: %s", faults.empty() ? "" : "\n",
                                   FaceLetter(face), file.empty() ? "" : (", \"" + file + "\"").c_str(),
                                   platform::ErrorSentence(missing.error).c_str());
    }
    m_sign.Log().SetFault(m_sign.Name(), SignFault::Calibration, faults);
    const bool isRefused = std::ranges::any_of(m_missing, [](const auto& face) { return face.second.isRefused; });
    // Works on copies, so later changes to m_missing do not reach a question already asked. One
    // readable file is enough for a yes; SendNext then tries the other faces again as well. After
    // a refusal by the card the files do not matter, just the time.
    const auto canBeRead = [sign = m_sign.Name(), rows = m_sign.Config().rows, columns = m_sign.Config().columns,
                            missing = m_missing, isRefused] {
        return isRefused || std::ranges::any_of(missing, [&](const auto& face) {
                   return !ReadPixelsOf(sign, rows, columns, face.first).error;
               });
    };
    m_inquiry.Ask(canBeRead, isRefused ? kBeforeRefused : kBeforeUnread);
}

}  // namespace signservice
