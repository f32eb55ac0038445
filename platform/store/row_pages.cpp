/*
 * Finds table rows in the raw bytes of a SQLite file without the tree that leads to them, so that
 * they turn up even where that tree is damaged. VisitStoredRows goes page by page, passes over
 * free pages and hands each row that ReadRecord accepts to the callback. Reader doesn't go past
 * its bytes and stays failed once it has run out, so a damaged length ends in a skipped row.
 */
#include "platform/store/row_pages.h"

#include <algorithm>
#include <bit>
#include <set>

#include <sqlite3.h>

namespace platform {
namespace {

// Numbers are big-endian, or of one to nine bytes with seven bits in each.
class Reader {
public:
    explicit Reader(std::string_view bytes) : m_left(bytes) {}

    bool IsOk() const { return m_isOk; }
    size_t Left() const { return m_left.size(); }

    std::string_view Bytes(uint64_t count) {
        m_isOk = m_isOk && count <= m_left.size();
        if (!m_isOk) return {};
        const std::string_view bytes = m_left.substr(0, count);
        m_left.remove_prefix(count);
        return bytes;
    }
    uint64_t Number(size_t size) {
        uint64_t number = 0;
        for (const char c : Bytes(size)) number = number << 8 | static_cast<uint8_t>(c);
        return number;
    }
    // 0x81 0x00 gives 1 << 7 | 0, which is 128. A ninth byte counts with all eight bits, as 8 * 7
    // + 8 makes 64.
    uint64_t PackedNumber() {
        uint64_t number = 0;
        for (int i = 0; i < 8; ++i) {
            const uint64_t next = Number(1);
            number = number << 7 | (next & 0x7F);
            if (next < 0x80) return number;
        }
        return number << 8 | Number(1);
    }

private:
    std::string_view m_left;
    bool m_isOk = true;
};

StoredValue ReadValue(Reader& body, uint64_t kind) {
    constexpr size_t kSizes[] = {0, 1, 2, 3, 4, 6, 8};
    if (kind == 0) return {SQLITE_NULL};
    if (kind == 7) return {SQLITE_FLOAT, 0, std::bit_cast<double>(body.Number(8))};
    if (kind == 8 || kind == 9) return {SQLITE_INTEGER, static_cast<int64_t>(kind - 8)};
    // 17 is a text of (17 - 12) / 2 = 2 bytes, 18 a blob of 3. The bytes remain a view into the
    // file.
    if (kind >= 12) return {kind % 2 ? SQLITE_TEXT : SQLITE_BLOB, 0, 0, body.Bytes((kind - 12) / 2)};
    if (kind > 7) return {SQLITE_NULL};
    const int unused = 64 - 8 * static_cast<int>(kSizes[kind]);
    // Shifting up and back down spreads the sign: a single 0xFF moves by 56 bits and becomes -1.
    return {SQLITE_INTEGER, static_cast<int64_t>(body.Number(kSizes[kind]) << unused) >> unused};
}

// The length of the head, the kind of each value, and then the values.
bool ReadRecord(std::string_view record, std::vector<StoredValue>& values) {
    Reader start(record);
    const uint64_t headSize = start.PackedNumber(), numberSize = record.size() - start.Left();
    if (!start.IsOk() || headSize < numberSize || headSize > record.size()) return false;
    Reader head(record.substr(numberSize, headSize - numberSize)), body(record.substr(headSize));
    values.clear();
    while (head.Left() > 0 && head.IsOk() && body.IsOk()) values.push_back(ReadValue(body, head.PackedNumber()));
    // The values must fill the record exactly. A head of 0x03 0x01 0x17 counts its own first byte
    // and announces an integer of one byte and a text of five, so six bytes must follow.
    return head.IsOk() && body.IsOk() && body.Left() == 0;
}

size_t PageSizeOf(std::string_view file) {
    const uint64_t size = Reader(file.substr(std::min<size_t>(16, file.size()))).Number(2);
    if (size == 1) return 65536;
    // A file too short for the field, or a size that can't be right, ends in 4096.
    return std::has_single_bit(size) && size >= 512 ? size : 4096;
}

// Their rows were deleted, or have moved.
std::set<uint64_t> FreePages(std::string_view file, size_t pageSize) {
    std::set<uint64_t> pages;
    uint64_t list = Reader(file.substr(std::min<size_t>(32, file.size()))).Number(4);
    // A page met twice ends the walk, so a damaged list can't lead in a circle for ever.
    while (list > 0 && list <= file.size() / pageSize && pages.insert(list).second) {
        Reader page(file.substr((list - 1) * pageSize, pageSize));
        list = page.Number(4);
        for (uint64_t left = page.Number(4); left > 0 && page.Left() > 0; --left) pages.insert(page.Number(4));
    }
    return pages;
}

}  // namespace

void VisitStoredRows(std::string_view file,
                     const std::function<void(int64_t key, std::span<const StoredValue> values)>& take) {
    constexpr uint64_t kRowsOfTable = 13;
    const size_t pageSize = PageSizeOf(file);
    const std::set<uint64_t> free = FreePages(file, pageSize);
    std::vector<StoredValue> values;
    // Page 1 is left out: it begins with the file's header and belongs to SQLite's own list of
    // tables.
    for (uint64_t number = 2; number <= file.size() / pageSize; ++number) {
        const std::string_view page = file.substr((number - 1) * pageSize, pageSize);
        Reader head(page);
        if (head.Number(1) != kRowsOfTable || free.contains(number)) continue;
        head.Bytes(2);
        const uint64_t rows = head.Number(2);
        head.Bytes(3);
        for (uint64_t i = 0; i < rows && head.IsOk(); ++i) {
            Reader row(page.substr(std::min(head.Number(2), page.size())));
            const uint64_t size = row.PackedNumber(), key = row.PackedNumber();
            // A size that runs past the page yields no bytes, which ReadRecord rejects. `values`
            // is filled anew for the next row, so the callback must copy what it keeps.
            if (ReadRecord(row.Bytes(size), values)) take(static_cast<int64_t>(key), values);
        }
    }
}

}  // namespace platform
