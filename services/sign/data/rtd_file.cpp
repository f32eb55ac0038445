#include "services/sign/data/rtd_file.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/time/folder_watch.h"
#include "services/sign/data/rtd_input.h"
#include "services/sign/events.h"

namespace signservice {

namespace {

constexpr size_t kMostBytes = 1 << 20;  // read of a file: what is beyond has no place in an input

// Milliseconds between looks at the file.
constexpr int kWatched = 60'000;
constexpr int kUnwatched = 1000;
constexpr int kMissing = 100;
constexpr int kMissingForLong = 5000;
constexpr int kEmptied = 1000;  // many programs empty a file before they write it
constexpr int kFewFailures = 20;

std::unique_ptr<platform::FolderWatch> WatchFolderOf(const std::string& path) {
    const auto folder = platform::NativePath(platform::FolderOf(path));
    return folder ? std::make_unique<platform::FolderWatch>(*folder) : nullptr;
}

}  // namespace

// What a look at the file tells. The folder may be that of a computer that does not answer.
struct FileTransport::Content {
    platform::Error error = platform::kErrorNoAnswer;
    uint64_t size = 0;
    int64_t writeTime = 0;
    std::string text = {};

    static Content Read(const std::string& path) {
        platform::File file;
        platform::FileInfo info;  // from before, as another file may take its place meanwhile
        if (const platform::Error error = platform::GetInfo(path, info)) return {error};
        if (const platform::Error error = file.Open(path, platform::Access::Read, platform::Share::ReadWrite))
            return {error};
        Content content{0, info.size, info.writeTime, std::string(std::min<uint64_t>(file.Size(), kMostBytes), 0)};
        size_t got = 0;
        content.error = file.Read(content.text.data(), content.text.size(), got);
        content.text.resize(got);
        return content;
    }
};

void FileTransport::Run() {
    const std::string& path = m_settings.source;
    auto watch = platform::ReadInTime(path, [path] { return WatchFolderOf(path); });
    if (!watch || !watch->IsWatching()) {
        watch.reset();
        m_log.Report(platform::EventType::Error, kInputFileNotWatched,
                     {m_settings.source, std::to_string(m_input.Index())});
    }

    int wait = 0;
    int next = watch ? kWatched : kUnwatched;
    for (int failures = 0;;) {
        platform::Event* const changed = watch ? &watch->Changed() : nullptr;
        const int event = platform::WaitAny({&m_stop, changed}, wait);
        if (event == 0) return;
        const bool wasTold = event == 1;
        if (wasTold) watch->Arm();
        if (watch && !watch->IsWatching()) watch.reset();  // another folder may have taken the place of the watched one
        switch (Look()) {
            case Missing:
                next = ++failures < kFewFailures ? kMissing : kMissingForLong;
                if (failures >= kFewFailures) TellWhyMissing();
                break;
            case Emptied:
                wait = kEmptied;
                continue;
            case Same:
                failures = 0;
                if (next != kWatched || !watch) next = kUnwatched;
                break;
            case Changed:
                // A change that nobody told of means that looking is the surer way.
                failures = 0;
                next = wasTold && watch ? kWatched : kUnwatched;
                break;
        }
        wait = next;
    }
}

// Once for each reason: some files are there only while there is something to say.
void FileTransport::TellWhyMissing() {
    if (m_error == std::exchange(m_toldError, m_error)) return;
    m_log.Report(platform::EventType::Warning, kInformation,
                 {platform::Format("The file \"%s\" for RTD Input%d cannot be read yet. ", m_settings.source.c_str(),
                                   m_input.Index()) +
                  platform::ErrorSentence(m_error)});
}

FileTransport::Seen FileTransport::Look() {
    const std::string& path = m_settings.source;
    const Content content = platform::ReadInTime(path, [path] { return Content::Read(path); });
    m_error = content.error;
    if (m_error) return Missing;
    if (!content.text.empty() || m_text.empty()) {
        m_emptiedAt = 0;
    } else {
        if (m_emptiedAt == 0) m_emptiedAt = platform::Ticks();
        if (platform::Ticks() - m_emptiedAt < kEmptied * platform::kTicksPerMillisecond) return Emptied;
    }

    std::string text = platform::FromAnyEncoding(content.text);
    if (m_settings.isTextFile) {
        text = LayOutLines(text, m_settings.lineSize, m_settings.tabSize, m_settings.size);
    } else {
        text.resize(std::min<size_t>(text.size(), m_settings.size));
    }
    // Two writes may leave the same time: within a few milliseconds, on some shares within a second or two.
    if (content.size == m_size && content.writeTime == m_writeTime && text == m_text) return Same;

    const std::string shown = text + std::string(m_text.size() - std::min(text.size(), m_text.size()), ' ');
    m_input.SetDisplayData(0, shown, false, RtdWriter::Program);  // a file answers nobody
    m_input.SetCaptureData(0, shown, false);
    m_input.SignalChange();
    m_size = content.size;
    m_writeTime = content.writeTime;
    m_text = std::move(text);
    return Changed;
}

std::string LayOutLines(std::string_view text, size_t lineSize, size_t tabSize, size_t room) {
    lineSize = std::min(lineSize ? lineSize : 80, room);
    std::string laidOut;
    for (size_t start = 0; start <= text.size() && laidOut.size() < room;) {
        const size_t end = std::min(text.find('\n', start), text.size());
        const size_t lineStart = laidOut.size();
        laidOut.resize(lineStart + lineSize, ' ');
        size_t column = 0;
        for (char c : text.substr(start, end - start)) {
            if (column >= lineSize) break;
            if (c == '\t')
                column += tabSize ? tabSize - column % tabSize : 0;
            else if (c != '\r')
                laidOut[lineStart + column++] = c;
        }
        start = end + 1;
    }
    laidOut.resize(std::min(laidOut.size(), room));
    return laidOut;
}

}  // namespace signservice
