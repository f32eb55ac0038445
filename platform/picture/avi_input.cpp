#include "platform/picture/avi_input.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstring>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

#include "platform/base/descriptor.h"

namespace platform::codec {

class AviInput::Source {
public:
    explicit Source(std::string bytes) : m_bytes(std::move(bytes)), m_size(static_cast<int64_t>(m_bytes.size())) {}
    explicit Source(int descriptor) : m_descriptor(fcntl(descriptor, F_DUPFD_CLOEXEC, 0)) {
        if (m_descriptor) m_size = lseek(*m_descriptor, 0, SEEK_END);
    }
    Source(const Source&) = delete;
    Source& operator=(const Source&) = delete;

    void Rewind() { m_at = 0; }
    int64_t Size() const { return m_size; }
    bool HasVanished() const { return m_hasVanished; }

    static int Read(void* source, uint8_t* to, int size) {
        auto& self = *static_cast<Source*>(source);
        const int64_t count = std::min<int64_t>(size, self.m_size - self.m_at);
        if (count <= 0) return AVERROR_EOF;
        ssize_t got = count;
        if (!self.m_descriptor) {
            std::memcpy(to, self.m_bytes.data() + self.m_at, static_cast<size_t>(count));
        } else {
            do got = pread(*self.m_descriptor, to, static_cast<size_t>(count), self.m_at);
            while (got < 0 && errno == EINTR);
        }
        if (got <= 0) {
            self.m_hasVanished = true;
            return got ? AVERROR(EIO) : AVERROR_EOF;
        }
        self.m_at += got;
        return static_cast<int>(got);
    }

    static int64_t Seek(void* source, int64_t to, int whence) {
        auto& self = *static_cast<Source*>(source);
        if (whence & AVSEEK_SIZE) return self.m_size;
        if ((whence & ~AVSEEK_FORCE) != SEEK_SET || to < 0) return AVERROR(EINVAL);
        return self.m_at = to;
    }

private:
    std::string m_bytes;
    OwnedFd m_descriptor;
    int64_t m_size = 0;
    int64_t m_at = 0;
    std::atomic<bool> m_hasVanished = false;
};

void AviInput::FreeIo::operator()(AVIOContext* io) const {
    av_freep(&io->buffer);
    avio_context_free(&io);
}

namespace {

constexpr int kBuffer = 1 << 16;

int RefuseToOpen(AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**) {
    return AVERROR(EACCES);
}

}  // namespace

AviInput::AviInput(std::string bytes) : m_source(std::make_unique<Source>(std::move(bytes))) {}
AviInput::AviInput(int descriptor) : m_source(std::make_unique<Source>(descriptor)) {}
AviInput::~AviInput() = default;

int64_t AviInput::Size() const {
    return m_source->Size();
}

bool AviInput::HasVanished() const {
    return m_source->HasVanished();
}

bool AviInput::Open() {
    Silence();
    m_format.reset();
    m_io.reset(avio_alloc_context(static_cast<uint8_t*>(av_malloc(kBuffer)), kBuffer, 0, m_source.get(), Source::Read,
                                  nullptr, Source::Seek));
    AVFormatContext* format = avformat_alloc_context();
    if (!m_io || !format) return false;
    m_source->Rewind();
    format->pb = m_io.get();
    format->io_open = RefuseToOpen;
    if (avformat_open_input(&format, nullptr, av_find_input_format("avi"), nullptr) < 0) return false;
    m_format.reset(format);
    return true;
}

}  // namespace platform::codec
