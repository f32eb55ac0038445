/*
 * Keeps bytes in a file and gives moments and texts a form that can be stored there. Open comes
 * first, as it sets the path; until then Write does nothing and reports success. A missing file is
 * no error to Open, and Write tells of an error only when it differs from the last, so a disk that
 * stays full is reported once. WriteMoment stores clock time, which ReadMoment's result turns back
 * into ticks.
 */
#include "services/group/kept_file.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/time/clock.h"

namespace groupservice {

std::string KeptFile::Open(std::string path, std::string whatMayHappen, Tell tell) {
    m_path = std::move(path);
    m_whatMayHappen = std::move(whatMayHappen);
    m_tell = std::move(tell);
    std::string bytes;
    const platform::Error error = platform::ReadWhole(m_path, bytes);
    if (error != platform::kErrorFileNotFound) TellOf(error);
    return bytes;
}

bool KeptFile::Write(std::string_view bytes) {
    if (m_path.empty()) return true;
    const platform::Error error = platform::WriteWhole(m_path, bytes);
    if (std::exchange(m_failure, error) != error) TellOf(error);
    if (error) Change();
    return !error;
}

void KeptFile::TellOf(platform::Error error) const {
    if (error && m_tell) m_tell(m_whatMayHappen + ": " + m_path + ": " + platform::ErrorSentence(error));
}

Moment Moment::OfClock(int64_t fileTime) {
    Moment moment(fileTime);
    moment.m_isOfClock = true;
    return moment;
}

// Worked out anew at each use. A clock time 5 seconds ago gives Ticks() less 5 seconds; one in the
// future counts as now.
Moment::operator int64_t() const {
    return m_isOfClock ? platform::Ticks() - std::max<int64_t>(platform::FileTimeNow() - m_moment, 0) : m_moment;
}

void WriteMoment(platform::ByteWriter& to, int64_t moment) {
    to.Write(platform::FileTimeNow() - (platform::Ticks() - moment));
}

Moment ReadMoment(platform::ByteReader& from) {
    return Moment::OfClock(from.Read<int64_t>());
}

void WriteText(platform::ByteWriter& to, std::string_view text) {
    to.Write(static_cast<uint32_t>(text.size()));
    to.Bytes(text);
}

std::string ReadText(platform::ByteReader& from) {
    return std::string(from.Bytes(from.Read<uint32_t>()));
}

}  // namespace groupservice
