/*
 * Brings a card's program up to date with a file, writing it only when the file's name or time
 * differs from the record on the card. DownloadTolan takes a named lock, reads the file, reads the
 * card's record, enters the file's name and time in a copy and compares the two. On a difference
 * Load sends the new record and then the image, and the outcome goes to the sign's log.
 */
#include "services/sign/card/tolan_card.h"

#include <algorithm>
#include <cstring>
#include <mutex>
#include <numeric>
#include <span>

#include "driver/card/card_interface.h"
#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/time/clock.h"
#include "platform/time/named.h"
#include "services/sign/card/card_control.h"
#include "services/sign/events.h"
#include "services/sign/sign_base.h"

namespace signservice {

using platform::Error;

namespace {

constexpr size_t kMaxProgram = 524'288;

template <class T>
std::span<std::byte> BytesOf(T& value) {
    return std::as_writable_bytes(std::span(&value, 1));
}

//     0   4  0
//     4   4  bytes of the program
//     8   4  their sum modulo 256
//     12     the program, filled up with zeros
std::vector<std::byte> Image(std::string_view program) {
    // Starts zeroed, which gives the first four bytes and the filling. The program must not be
    // longer than kMaxProgram, or the copy below would run past the end.
    std::vector<std::byte> image(12 + kMaxProgram);
    platform::Store32(&image[4], static_cast<uint32_t>(program.size()));
    // The uint8_t start value makes the sum wrap: bytes C8 and 64 give 2C.
    platform::Store32(&image[8], std::accumulate(program.begin(), program.end(), uint8_t{0}));
    std::memcpy(&image[12], program.data(), program.size());
    return image;
}

void Identify(TolanInformation& information, std::string_view name, int64_t writeTime) {
    const std::string upper = platform::Upper(name);
    std::ranges::fill(information.program, '\0');
    // Stops at 12 characters and adds no terminator, so the field is cleared first.
    upper.copy(information.program, sizeof information.program);
    const std::tm time = platform::LocalTimeOf(writeTime);
    // 5 March 2024 gives 44 << 9 | 3 << 5 | 5 = 0x5865.
    information.date = static_cast<uint16_t>((time.tm_year - 80) << 9 | (time.tm_mon + 1) << 5 | time.tm_mday);
    // 13:45:31 gives 13 << 11 | 45 << 5 | 15 = 0x6DAF; 13:45:30 gives the same.
    information.time = static_cast<uint16_t>(time.tm_hour << 11 | time.tm_min << 5 | time.tm_sec / 2);
}

// Waits in slices of a second, so that a sign whose Pause fails gives up early instead of after
// all the seconds.
bool LockFor(SignBase& sign, platform::NamedLock& lock, int seconds) {
    for (; seconds > 0 && sign.Pause(0); --seconds)
        if (lock.LockFor(1000)) return true;
    return false;
}

Error Load(platform::Device card, TolanInformation& information, std::span<const std::byte> image) {
    Error error = DriverIoctl(card, kTolanWriteInformation, BytesOf(information), {}, 8333);
    if (error == 0) error = DriverIoctl(card, kCardSetEPLD, image, {}, 60'333);
    if (error) {
        // The record was written before the image. Left in place after a failure, it would match
        // the file next time and the download would be skipped; only the reserved words are kept.
        TolanInformation none;
        std::ranges::copy(information.reserved, none.reserved);
        std::ignore = DriverIoctl(card, kTolanWriteInformation, BytesOf(none), {}, 2333);
    }
    return error;
}

}  // namespace

void DownloadTolan(SignBase& sign, platform::Device card, const std::string& file) {
    TellStep(sign, "TolDld");
    platform::NamedLock lock("TOLAN_DOWNLOAD");
    if (!LockFor(sign, lock, 100)) return;
    // The lock is already held here; the guard only releases it on every return below.
    const std::lock_guard guard(lock, std::adopt_lock);

    std::string program;
    platform::FileInfo info;
    if (platform::ReadWhole(file, program, kMaxProgram) || platform::GetInfo(file, info)) {
        sign.Log().ReportStartError(kProgramNotRead, {file, sign.Name()});
        return;
    }
    TolanInformation held;
    // A failed read may be ignored: a record still all zeros never matches, as the month in
    // `wanted` is at least 1.
    std::ignore = DriverIoctl(card, kTolanReadInformation, {}, BytesOf(held), 2333);
    TolanInformation wanted = held;
    Identify(wanted, sign.Config().epldFile, info.writeTime);
    // The structure has no padding, and `wanted` took its reserved words from `held`, so only
    // name, date and time can differ.
    if (std::memcmp(&wanted, &held, sizeof held) == 0) return sign.Log().EndFault(sign.Name(), SignFault::Program);

    TellStep(sign, "WrPld");
    const Error error = Load(card, wanted, Image(program));
    const std::vector<std::string> strings{file, sign.Name(), std::to_string(error), sign.Config().device};
    if (error) return sign.Log().ReportStartError(kDownloadFailed, strings);
    sign.Log().EndFault(sign.Name(), SignFault::Program);
    sign.Log().Report(platform::EventType::Success, kDownloadSucceeded, strings);
}

}  // namespace signservice
