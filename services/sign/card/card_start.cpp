/*
 * Brings a controller card into service: opens its device, loads its logic program and sends it
 * the size of the sign. DownloadController comes first and hands its device to SendSignSize, which
 * closes it if the card refuses. The sign's fault log links the two, since a program fault left by
 * the first step decides whether the second tries at all. CardStarter repeats a start function on
 * its own thread, with growing pauses, and hands over the open card.
 */
#include "services/sign/card/card_start.h"

#include <algorithm>
#include <memory>
#include <string>

#include "driver/card/card_driver.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "services/sign/card/card_control.h"
#include "services/sign/card/card_size.h"
#include "services/sign/card/hex_file.h"
#include "services/sign/card/tolan_card.h"
#include "services/sign/devices/own_picture.h"
#include "services/sign/events.h"
#include "services/sign/sign_base.h"

namespace signservice {

using platform::Error;
using platform::kErrorTimeout;

namespace {

// For signs that name none.
constexpr const char* kMavecProgram = "C:\\ORVID\\c256p1a.mav";
constexpr const char* kTolanProgram = "C:\\ORVID\\Rgb.tol";

// Milliseconds
constexpr int kLoadTime = 2333;
constexpr int kFirstPause = 500;  // between two attempts; each further one is twice as long, up to the longest
constexpr int kLongestPause = 16'000;

// Cards are told apart by the names of their devices.
bool IsMake(const SignConfig& config, std::string_view make) {
    // The case of the letters counts here, unlike in the comparisons of whole device names below.
    return config.device.find(make) != std::string::npos;
}

std::string ProgramFile(const SignBase& sign, std::string_view folder, std::string_view standard) {
    const std::string& file = sign.Config().epldFile;
    // The standard program is a full path, so `folder` matters only for signs that name a file.
    return file.empty() ? std::string(standard) : platform::Join(folder, file);
}

uint32_t TxRate(const SignBase& sign) {
    const std::string key = CLxRegistry::BuildRegistryKey("Signs", sign.Name());
    // Read anew at each call, so a changed rate holds from the next time the size is sent.
    // TolanSize brings values out of range into it.
    return platform::ReadNumber(platform::Hive::Machine, key, "TxRate").value_or(12);
}

// Signs whose cards are busy come again at different times, by their numbers.
Error TryAgain(SignBase& sign, platform::Device& card, std::span<const std::byte> program) {
    TellStep(sign, "Retry");
    // Sign 3 waits 50 + 37 * 3 = 161 ms. The remainder keeps the longest wait at about 37 seconds.
    sign.Pause(50 + 37 * static_cast<int>(sign.Config().signNumber % 1000));
    card.Close();
    sign.Pause(10);
    // If the device does not open again, this error goes back and the caller's loop ends on the
    // closed card.
    if (const Error error = card.Open(sign.Config().device, platform::Share::Read)) return error;
    sign.Pause(10);
    return DriverIoctl(card, kCardSetEPLD, program, {}, kLoadTime);
}

void DownloadMavec(SignBase& sign, platform::Device& card, const std::string& file) {
    TellStep(sign, "RdHex");
    // On the heap, as an image takes more than 32,000 bytes.
    const auto image = std::make_unique<EPLD_IMAGE>();
    if (ReadHexImage(file, *image) != HexResult::Read) {
        sign.Log().ReportStartError(kProgramNotRead, {file, sign.Name()});
        // The card stays open: it may still hold a program from before, and SendSignSize finds out
        // whether it takes the size.
        return;
    }
    TellStep(sign, "PLD");
    const auto program = std::as_bytes(std::span(image.get(), 1));
    Error error = DriverIoctl(card, kCardSetEPLD, program, {}, kLoadTime);
    // Up to ten further attempts. A timeout is not repeated, since each one would cost the whole
    // load time again. Pause(0) does not wait but ends the loop when the sign is to stop.
    for (int i = 0; i < 10 && error && error != kErrorTimeout && card.IsOpen() && sign.Pause(0); ++i)
        error = TryAgain(sign, card, program);
    if (error == 0) return sign.Log().EndFault(sign.Name(), SignFault::Program);
    // After a timeout the card stays open, so that its size can still be tried; after other errors
    // the caller gets a closed device.
    if (error != kErrorTimeout) card.Close();
    sign.Log().ReportStartError(kDownloadFailed, {file, sign.Name(), std::to_string(error), sign.Config().device});
}

// The driver takes the size of such a sign, but none of its pictures.
void WarnOfLargePictures(SignBase& sign) {
    const size_t bytes = sign.Config().FrameBytes();
    for (const auto& [number, driver] : ConfiguredCards()) {
        const bool isIts = platform::EqualNoCase(CardDeviceName(number), sign.Config().device);
        // Pictures that fill the buffer exactly still fit. A sign of 256 rows, 512 columns and 3
        // bytes per pixel needs 393216 bytes.
        if (!isIts || bytes <= driver.dmaBufferSize) continue;
        const std::string why = platform::Format(
            "It stays dark: its pictures have %zu bytes, and the driver of its card has room for %u (DmaBufferSize).",
            bytes, driver.dmaBufferSize);
        sign.Log().SetFault(sign.Name(), SignFault::LargePictures, why);
    }
}

}  // namespace

bool SharesCard(const SignBase& sign, const SignBase& other) {
    // Ten characters reach just past the underscore: "\\.\Tolan_0" and "\\.\Tolan_1" both become
    // "\\.\Tolan_".
    const auto card = [](const SignBase& of) { return std::string_view(of.Config().device).substr(0, 10); };
    return platform::EqualNoCase(card(sign), card(other));
}

platform::Device DownloadController(SignBase& sign, std::string_view programFolder) {
    TellStep(sign, "DEV");
    platform::Device card;
    const std::string& device = sign.Config().device;
    if (device.empty()) return card;
    if (card.Open(device, platform::Share::Read)) {
        sign.Log().ReportStartError(kDriverNotOpened, {device, sign.Name()});
        return card;
    }
    // An opened device ends this fault, whatever becomes of the program.
    sign.Log().EndFault(sign.Name(), SignFault::Card);
    if (IsMake(sign.Config(), "Mavec")) {
        DownloadMavec(sign, card, ProgramFile(sign, programFolder, kMavecProgram));
        sign.Pause(1000);
    } else if (IsMake(sign.Config(), "Tolan")) {
        DownloadTolan(sign, card, ProgramFile(sign, programFolder, kTolanProgram));
    }
    // Other makes, such as Sepra, get no program here and are returned just opened.
    return card;
}

bool SendSignSize(SignBase& sign, CRavexLink& videoLink, platform::Device card,
                  const std::function<bool()>& arePartnersReady) {
    const SignConfig& config = sign.Config();
    if (!card.IsOpen()) return false;
    // A card that was refused for want of its program is left alone until it has it, and so is the video unit.
    if (sign.Log().HasFault(sign.Name(), SignFault::Program) && sign.Log().HasFault(sign.Name(), SignFault::Size)) {
        card.Close();
        return false;
    }
    TellStep(sign, "SIZE");
    // Made after the early returns, so a card that is left alone does not touch the video unit. It
    // lasts until the function returns, through the wait for partners too.
    const OwnPicture ownPicture(sign, videoLink);
    Error error = 0;
    if (IsMake(config, "Mavec")) {
        WarnOfLargePictures(sign);
        const SIZE_BLOCK size = MavecSize(config);
        error = DriverIoctl(card, kCardSetSize, std::as_bytes(std::span(&size, 1)));
    } else if (IsMake(config, "Tolan")) {
        // Waits two minutes at most, 60 times 2 seconds, then sends the size even if a partner is
        // missing. Only Tolan cards ask, so for other makes `arePartnersReady` may be empty.
        for (int i = 0; i < 60 && !arePartnersReady() && sign.Pause(2000); ++i) {
        }
        // The result does not matter: whether the card works shows in its answer to the size.
        std::ignore = DriverIoctl(card, kTolanPrepare, {});
        sign.Pause(300);
        error = DriverIoctl(card, kCardSetSize, TolanSize(config, TxRate(sign)));
    } else if (IsMake(config, "Sepra")) {
        error = DriverIoctl(card, kCardSetSize, SepraSize(config));
    }
    // A device of no known make was sent nothing; its error is still 0 and it counts as a success.
    if (!error) {
        sign.Log().EndFault(sign.Name(), SignFault::Size);
        return true;
    }
    // Copies of a device share its handle, so the caller's device is closed too.
    card.Close();
    sign.Log().SetFault(sign.Name(), SignFault::Size,
                        platform::Format("It stays dark until its card \"%s\" takes the size of the sign, error %u.",
                                         config.device.c_str(), uint32_t{error}));
    return false;
}

// --- CardStarter

void CardStarter::Begin() {
    m_thread = platform::Thread("card", [this] {
        // Pauses before the first attempt as well: 500, 1000, 2000 ms and so on up to 16,000.
        // Pause gives false when the sign ends, and the thread ends with it.
        for (int pause = kFirstPause; m_sign.Pause(pause); pause = std::min(2 * pause, kLongestPause)) {
            m_card = m_start();
            // m_card is written before the event is set, so whoever waits for the event finds the
            // card in place.
            if (m_card.IsOpen()) return m_succeeded.Set();
        }
    });
}

platform::Device CardStarter::TakeCard() {
    // To be called after Succeeded; earlier, it would block until an attempt succeeds or the sign
    // ends. Joining first also makes sure that the thread has set the event before it is reset, so
    // that Begin can be used again.
    m_thread.Join();
    m_succeeded.Reset();
    return std::exchange(m_card, {});
}

}  // namespace signservice
