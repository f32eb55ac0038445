/*
 * Finds damage in the files of a database by two kinds of sums: one over a whole copy, kept within
 * it, and the running ones of the write-ahead log. WriteCopy puts the sum in once SQLite has made
 * the copy, and OpenCopy compares it before SQLite opens the file. HidesChanges goes through the
 * log by itself, since SQLite stops at the first damaged place.
 */
#include "platform/store/settings_damage.h"

#include <algorithm>
#include <cerrno>
#include <initializer_list>
#include <string_view>

#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/bytes.h"
#include "platform/base/descriptor.h"
#include "platform/base/root.h"

namespace platform {
namespace {

constexpr size_t kSumPlace = 68;

// The log, in big-endian numbers:
//
//   0 377F0682    4 version    8 size of a page    12 number of the log    16 salt, 8 bytes    24 sum, 8 bytes
//
// and behind it for each page:
//
//   0 its number    4 pages of the database behind the last page of a change, else 0    8 salt    16 sum    24 the page
//
// Each sum goes on from the former one.
constexpr size_t kHeader = 32, kPageHeader = 24, kPage = 4096;

uint32_t Big32(const char* at) {
    return __builtin_bswap32(Load32(at));
}

// Goes on from the two halves of the former sum in steps of eight bytes, so each part has to be a
// multiple of eight long. From a former sum of zeros, the words 1 and 2 give first = 0 + 1 + 0 = 1
// and second = 0 + 2 + 1 = 3.
bool HasSum(const char* sum, const char* former, std::initializer_list<std::string_view> parts) {
    uint32_t first = Big32(former), second = Big32(former + 4);
    for (const std::string_view part : parts)
        for (size_t at = 0; at < part.size(); at += 8) {
            first += Load32(&part[at]) + second;
            second += Load32(&part[at + 4]) + first;
        }
    return Big32(sum) == first && Big32(sum + 4) == second;
}

}  // namespace

std::string SumOf(std::string bytes) {
    if (bytes.empty()) return std::string(kSumSize, '\0');
    // The place of the sum counts as zeros, so the result is the same before and after the sum is
    // written there.
    if (bytes.size() >= kSumPlace + kSumSize) bytes.replace(kSumPlace, kSumSize, kSumSize, '\0');
    uint32_t sum = 0x811C9DC5;
    for (const char c : bytes) sum = (sum ^ static_cast<uint8_t>(c)) * 0x01000193;
    // Zero means that there is no sum, so a computed zero becomes 1.
    sum = std::max(sum, 1u);
    return {reinterpret_cast<const char*>(&sum), kSumSize};
}

bool IsSum(std::string_view bytes) {
    return bytes.size() == kSumSize && Load32(bytes.data());
}

Error WriteCopy(SqlFile& settings, const std::filesystem::path& file) {
    // VACUUM INTO refuses a file that already has content.
    unlink(file.c_str());
    if (Error error = settings.Run("VACUUM INTO CAST(? AS TEXT)", SqlBytes{file.native()}).Finish()) return error;
    const OwnedFd copy = OpenRootFile(file, O_WRONLY);
    const std::string sum = SumOf(ReadRootFile(file));
    // The flush comes last, so that it covers the sum and the rights as well.
    const bool isWritten = copy && pwrite(*copy, sum.data(), kSumSize, kSumPlace) == kSumSize &&
                           fchmod(*copy, kFileRights & ~S_IWGRP) == 0 && fsync(*copy) == 0;
    return isWritten ? Error{0} : ErrorFromErrno(errno);
}

Error OpenCopy(const std::filesystem::path& file, SqlFile& copy) {
    const std::string bytes = ReadRootFile(file);
    if (bytes.size() < kSumPlace + kSumSize) return kErrorInvalidData;
    const std::string sum = bytes.substr(kSumPlace, kSumSize);
    if (IsSum(sum) && sum != SumOf(bytes)) return kErrorInvalidData;  // those of earlier versions have none
    Error error = copy.Open(file, SQLITE_OPEN_READONLY);
    // A copy without a sum has only this check, and one with a matching sum has to pass it too.
    return error ? error : copy.Check();
}

bool HidesChanges(const std::filesystem::path& log) {
    const std::string bytes = ReadRootFile(log);
    constexpr size_t kSecond = kHeader + kPageHeader + kPage;
    if (bytes.size() < kSecond + kPageHeader) return false;
    const std::string_view all = bytes;
    constexpr char kNone[8] = {};
    bool isWhole = HasSum(&bytes[24], kNone, {all.substr(0, 24)});
    // When the header fails its own sum, its salt can't serve as the measure, and that of the
    // second page takes its place.
    const std::string_view salt = all.substr(isWhole ? 16 : kSecond + 8, 8);  // a former log may stand behind this one

    const char* former = &bytes[24];
    for (size_t at = kHeader; at + kPageHeader + kPage <= bytes.size(); at += kPageHeader + kPage) {
        const char* sum = &bytes[at + 16];
        const bool isSound = all.substr(at + 8, 8) == salt &&
                             HasSum(sum, former, {all.substr(at, 8), all.substr(at + kPageHeader, kPage)});
        // A sound page that ends a change, behind a damaged place, is a change that SQLite no
        // longer reaches.
        if (isSound && !isWhole && Big32(&bytes[at + 4])) return true;
        isWhole = isWhole && isSound;
        // Moves on past a damaged page too: if only its content is damaged, its stored sum still
        // lets the next page be checked.
        former = sum;
    }
    return false;
}

}  // namespace platform
