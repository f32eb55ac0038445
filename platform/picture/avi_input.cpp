/*
 * Feeds an AVI from memory or from a descriptor to the video library through callbacks, and counts
 * the pictures that are really in it. Source keeps the one reading position: the library moves it
 * through Read and Seek, while the counting goes through ReadAt, which puts it back. Open builds a
 * fresh context over the same Source each time. CountPictures trusts the stream's own number only
 * when the parts fill the file and the index leads into the last one; otherwise it walks the
 * chunks, taking a short cut through an index where it can.
 */
#include "platform/picture/avi_input.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <bit>
#include <cerrno>
#include <cstring>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

#include "platform/base/bytes.h"
#include "platform/base/descriptor.h"

namespace platform::codec {

// The library holds a bare pointer to this object, so it must keep its address as long as the
// context lives.
class AviInput::Source {
public:
    explicit Source(std::string bytes) : m_bytes(std::move(bytes)), m_size(static_cast<int64_t>(m_bytes.size())) {}
    // The duplicate shares its file position with the caller's descriptor, which is why Read uses
    // pread with a position of its own.
    explicit Source(int descriptor) : m_descriptor(fcntl(descriptor, F_DUPFD_CLOEXEC, 0)) {
        if (m_descriptor) m_size = lseek(*m_descriptor, 0, SEEK_END);
    }
    Source(const Source&) = delete;
    Source& operator=(const Source&) = delete;

    void Rewind() { m_at = 0; }
    // Leaves what the file lacks.
    void ReadAt(int64_t at, void* to, size_t size) {
        // Read works at m_at and advances it, so the library's position is set aside and restored
        // at the end.
        const int64_t former = std::exchange(m_at, at);
        auto* bytes = static_cast<uint8_t*>(to);
        for (int got = 1; size > 0 && got > 0; bytes += got, size -= static_cast<size_t>(got))
            if ((got = Read(this, bytes, static_cast<int>(std::min<size_t>(size, INT_MAX)))) < 0) break;
        m_at = former;
    }
    int64_t Size() const { return m_size; }
    bool HasVanished() const { return m_hasVanished; }

    static int Read(void* source, uint8_t* to, int size) {
        auto& self = *static_cast<Source*>(source);
        // Bounded by the size found at the start, so what is appended to the file later is not
        // read.
        const int64_t count = std::min<int64_t>(size, self.m_size - self.m_at);
        if (count <= 0) return AVERROR_EOF;
        ssize_t got = count;
        if (!self.m_descriptor) {
            std::memcpy(to, self.m_bytes.data() + self.m_at, static_cast<size_t>(count));
        } else {
            do got = pread(*self.m_descriptor, to, static_cast<size_t>(count), self.m_at);
            while (got < 0 && errno == EINTR);
        }
        // Below the known size there should be bytes. An error or an early end means that the file
        // shrank or became unreadable, unlike the ordinary end above, which leaves the flag alone.
        if (got <= 0) {
            self.m_hasVanished = true;
            return got ? AVERROR(EIO) : AVERROR_EOF;
        }
        self.m_at += got;
        return static_cast<int>(got);
    }

    static int64_t Seek(void* source, int64_t to, int whence) {
        auto& self = *static_cast<Source*>(source);
        // A question for the size, which must not move the position. Other seeks have to be
        // absolute; one beyond the end is accepted, and the next Read reports the end.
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

// The library may have replaced the buffer it was given, so the one in the context is freed, and
// before the context, which does not free it.
void AviInput::FreeIo::operator()(AVIOContext* io) const {
    av_freep(&io->buffer);
    avio_context_free(&io);
}

namespace {

constexpr int kBuffer = 1 << 16;

constexpr uint32_t kRiff = MKTAG('R', 'I', 'F', 'F'), kList = MKTAG('L', 'I', 'S', 'T'),
                   kPictures = MKTAG('m', 'o', 'v', 'i'), kRecord = MKTAG('r', 'e', 'c', ' '),
                   kIndex = MKTAG('i', 'd', 'x', '1');

// How each chunk begins.
struct ChunkHead {
    uint32_t name = 0;
    uint32_t size = 0;
    uint32_t list = 0;  // its kind, where it holds other chunks

    // The size leaves out name and size themselves, and chunks start at even places: one at 100
    // with size 5 ends at 113, and the next begins at 114.
    int64_t End(int64_t at) const { return at + 8 + size; }
    int64_t Next(int64_t at) const { return End(at) + size % 2; }
};

// "01dc" is a picture of stream 1, or "01db"; "01pc" has colours alone.
bool IsPicture(uint32_t name, int stream) {
    const uint32_t digits = static_cast<uint32_t>(('0' + stream / 10) | ('0' + stream % 10) << 8);
    return (name & 0xFFFF) == digits && name >> 16 != ('p' | 'c' << 8u);
}

// Room that was reserved but never written holds zeros, which fail this test.
bool IsName(uint32_t name) {
    return std::ranges::all_of(std::bit_cast<std::array<uint8_t, 4>>(name),
                               [](uint8_t letter) { return letter >= ' ' && letter <= '~'; });
}

// Stands in for the library's own way of opening further files, so that the contents of an AVI
// cannot make it open any.
int RefuseToOpen(AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**) {
    return AVERROR(EACCES);
}

}  // namespace

AviInput::AviInput(std::string bytes) : m_source(std::make_unique<Source>(std::move(bytes))) {}
AviInput::AviInput(int descriptor) : m_source(std::make_unique<Source>(descriptor)) {}
// Defined here, where Source is complete. The members go in reverse order: the format before the
// context it reads through, and that before the source.
AviInput::~AviInput() = default;

int64_t AviInput::Size() const {
    return m_source->Size();
}

bool AviInput::HasVanished() const {
    return m_source->HasVanished();
}

AviInput::Pictures AviInput::CountPictures(AVStream& stream) const {
    const int64_t size = Size();
    const auto headAt = [&](int64_t at) {
        // Starts as zeros, so a head beyond the end of the file has no valid name.
        ChunkHead head;
        m_source->ReadAt(at, &head, sizeof head);
        return head;
    };
    // Long films have several parts, and an index of another kind for all of them. It leads to the last one when that
    // is there, and not merely the room for it.
    int64_t last = 0, end = 0;
    // Goes from one whole part to the next; last is where the latest begins, and end where it
    // ends. A file of one part leaves last at 0 and is walked below.
    for (ChunkHead part = headAt(0); part.name == kRiff && part.End(end) <= size; part = headAt(end))
        last = std::exchange(end, part.Next(end));
    const int indexed = avformat_index_get_entries_count(&stream);
    const int64_t picture = indexed ? avformat_index_get_entry(&stream, indexed - 1)->pos : 0;
    if (last > 0 && end >= size && picture > last && IsPicture(headAt(picture).name, stream.index))
        return {stream.nb_frames};

    int64_t count = 0;
    bool hasIndex = false, isCutOff = false;
    for (int64_t at = 0; at + 8 <= size;) {
        const ChunkHead head = headAt(at);
        // A copy may have its size before it has its bytes.
        if (!IsName(head.name)) {
            isCutOff = count < stream.nb_frames || (!hasIndex && at < end);
            break;
        }
        // The size stays at its highest value until a recorder fills it in; with 0 such a part is
        // not taken for cut off by its length.
        if (head.name == kRiff) end = head.size < UINT32_MAX ? head.End(at) : 0;  // nobody knew it yet
        hasIndex = head.name == kIndex || (hasIndex && head.name != kRiff);
        const bool isPicture = IsPicture(head.name, stream.index);
        // A picture that runs past the end of the file is not counted.
        isCutOff = isPicture && head.End(at) > size;
        if (isCutOff) break;
        count += isPicture;

        const bool hasPictures = head.name == kList && (head.list == kPictures || head.list == kRecord);
        // The index, where there is one, lies right behind the list. If it names pictures, their
        // number stands for the whole list, which is then skipped.
        const int64_t indexed = hasPictures ? CountInIndex(head.Next(at), stream.index) : 0;
        count += indexed;
        // Name, size and kind take 12 bytes, behind which the inner chunks begin. Other chunks are
        // passed over whole.
        at = head.name == kRiff || (hasPictures && !indexed) ? at + 12 : head.Next(at);
    }
    return {count, isCutOff || (!hasIndex && end > size)};
}

// 0 where no index lies, or no whole one.
int64_t AviInput::CountInIndex(int64_t at, int stream) const {
    constexpr size_t kEntry = 16;
    ChunkHead head;
    m_source->ReadAt(at, &head, sizeof head);
    // The length is checked against the file before memory of that size is taken.
    if (head.name != kIndex || head.End(at) > Size()) return 0;
    std::string entries(head.size, '\0');
    m_source->ReadAt(at + 8, entries.data(), entries.size());
    int64_t count = 0;
    for (size_t i = 0; i + kEntry <= entries.size(); i += kEntry) {
        const uint32_t name = Load32(&entries[i]);
        // One unreadable entry discards the whole index, and the caller walks the chunks instead.
        if (!IsName(name)) return 0;
        count += IsPicture(name, stream);
    }
    return count;
}

bool AviInput::Open() {
    Silence();
    // The old format still points to the old context, so it has to go first.
    m_format.reset();
    m_io.reset(avio_alloc_context(static_cast<uint8_t*>(av_malloc(kBuffer)), kBuffer, 0, m_source.get(), Source::Read,
                                  nullptr, Source::Seek));
    AVFormatContext* format = avformat_alloc_context();
    if (!m_io || !format) return false;
    // A new context assumes that it begins at 0, while an earlier opening may have left the source
    // anywhere.
    m_source->Rewind();
    format->pb = m_io.get();
    format->io_open = RefuseToOpen;
    // On failure the library frees the format itself, so m_format takes it over only after
    // success.
    if (avformat_open_input(&format, nullptr, av_find_input_format("avi"), nullptr) < 0) return false;
    m_format.reset(format);
    return true;
}

}  // namespace platform::codec
