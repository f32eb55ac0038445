#include "platform/testing/old_database.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <numeric>
#include <utility>

#include "platform/base/bytes.h"

namespace platform {
namespace {

// Pages of 2,048 bytes, each of a kind:
//
//     0          the file's mark, then settings in a cipher with a fixed key
//     1          for each table which pages hold its rows
//     2, 3       the table of all tables and its rows
//     4          the table itself
//     5 and on   its rows
constexpr size_t kPageSize = 2048;
constexpr size_t kMaps = 1, kCatalog = 2, kCatalogRows = 3, kTable = 4, kTableRows = 5;
constexpr uint8_t kRowsPage = 1, kTablePage = 2;
constexpr uint8_t kShort = 3, kLong = 4, kText = 10, kBytes = 11;  // types of columns

void Put16(std::string& bytes, size_t at, size_t value) {
    Store16(&bytes[at], static_cast<uint16_t>(value));
}
void Put32(std::string& bytes, size_t at, size_t value) {
    Store32(&bytes[at], static_cast<uint32_t>(value));
}

std::string StartPage() {
    std::string page(kPageSize, '\0');
    page.replace(0, 19, std::string("\0\1\0\0Standard Jet DB", 19));
    Put16(page, 0x3C, 1252);  // the code page
    constexpr size_t kFirst = 0x18, kCount = 126;
    constexpr std::array<uint8_t, 4> kKey = {0xC7, 0xDA, 0x39, 0x6B};
    std::array<uint8_t, 256> state;
    std::iota(state.begin(), state.end(), uint8_t{0});
    for (size_t i = 0, j = 0; i < state.size(); ++i) {
        j = (j + state[i] + kKey[i % kKey.size()]) % state.size();
        std::swap(state[i], state[j]);
    }
    for (size_t i = 1, j = 0; i <= kCount; ++i) {
        j = (j + state[i]) % state.size();
        std::swap(state[i], state[j]);
        page[kFirst + i - 1] ^= static_cast<char>(state[(state[i] + state[j]) % state.size()]);
    }
    return page;
}

// Rows stand from the end of a page backwards, their places at its start.
class RowsPage {
public:
    explicit RowsPage(size_t table) : m_page(kPageSize, '\0') {
        m_page[0] = m_page[1] = static_cast<char>(kRowsPage);
        Put32(m_page, 4, table);
    }
    bool Add(std::string_view row) {
        if (m_end < kPlaces + 2 * (m_count + 1) + row.size()) return false;
        m_end -= row.size();
        m_page.replace(m_end, row.size(), row);
        Put16(m_page, kPlaces + 2 * m_count, m_end);
        Put16(m_page, 8, ++m_count);
        return true;
    }
    const std::string& Page() const { return m_page; }

private:
    static constexpr size_t kPlaces = 10;
    std::string m_page;
    size_t m_end = kPageSize, m_count = 0;
};

struct Column {
    std::string name;
    uint8_t type;
    size_t size;  // fixed for numbers
    bool IsFixed() const { return type == kShort || type == kLong; }
};

std::string TablePage(const std::vector<Column>& columns, size_t rows, size_t map) {
    std::string page(43, '\0');
    page[0] = static_cast<char>(kTablePage);
    page[1] = 1;
    Put32(page, 12, rows);
    page[20] = 'N';
    const size_t variable = static_cast<size_t>(std::ranges::count_if(columns, [](auto& c) { return !c.IsFixed(); }));
    Put16(page, 21, columns.size());
    Put16(page, 23, variable);
    Put16(page, 25, columns.size());
    Put32(page, 35, kMaps << 8 | map);
    Put32(page, 39, kMaps << 8 | map);
    size_t number = 0, offset = 0, place = 0;
    for (const Column& column : columns) {
        std::string entry(18, '\0');
        entry[0] = static_cast<char>(column.type);
        Put16(entry, 1, number);
        Put16(entry, 3, place);
        Put16(entry, 5, number++);
        entry[13] = column.IsFixed() ? 3 : 2;
        Put16(entry, 14, column.IsFixed() ? offset : 0);
        Put16(entry, 16, column.size);
        (column.IsFixed() ? offset : place) += column.IsFixed() ? column.size : 1;
        page += entry;
    }
    for (const Column& column : columns) page.append(1, static_cast<char>(column.name.size())).append(column.name);
    Put16(page, 8, page.size());
    page.resize(kPageSize);
    return page;
}

// The number of columns, those of fixed size, the others, where the others end and begin from the last to the first,
// their number, and a bit for each column that is not empty.
std::string Row(std::string_view fixed, size_t fixedCount, const std::vector<std::string>& texts) {
    const size_t count = fixedCount + texts.size();
    std::string row(1, static_cast<char>(count));
    row += fixed;
    std::string places(1, static_cast<char>(row.size()));
    for (const std::string& text : texts) places.insert(0, 1, static_cast<char>((row += text).size()));
    row += places;
    row += static_cast<char>(texts.size());
    std::string bits((count + 7) / 8, '\0');
    for (size_t i = 0; i < count; ++i)
        if (i < fixedCount || !texts[i - fixedCount].empty()) bits[i / 8] |= static_cast<char>(1 << i % 8);
    return row + bits;
}

std::string Map(size_t first, size_t count) {
    std::string map(5 + 128, '\0');  // of the first 1,024 pages
    for (size_t page = first; page < first + count; ++page) map[5 + page / 8] |= static_cast<char>(1 << page % 8);
    return map;
}

}  // namespace

std::string OldDatabase(std::string_view table, const std::vector<std::string>& columns,
                        const std::vector<std::vector<std::string>>& rows) {
    std::vector<RowsPage> pages(1, RowsPage(kTable));
    for (const auto& row : rows) {
        const std::string bytes = Row("", 0, row);
        if (!pages.back().Add(bytes)) pages.emplace_back(kTable).Add(bytes);
    }

    std::string entry(10, '\0');  // number, type and marks of the table
    Put32(entry, 0, kTable);
    Put16(entry, 4, 1);
    RowsPage catalog(kCatalog), maps(0);
    catalog.Add(Row(entry, 3, {std::string(table), ""}));
    maps.Add(Map(kCatalogRows, 1));
    maps.Add(Map(kTableRows, pages.size()));

    std::vector<Column> texts;
    for (const std::string& column : columns) texts.push_back({column, kText, 255});
    std::string file = StartPage() + maps.Page();
    file += TablePage(
        {{"Id", kLong, 4}, {"Type", kShort, 2}, {"Flags", kLong, 4}, {"Name", kText, 64}, {"LvProp", kBytes, 0}}, 1, 0);
    file += catalog.Page() + TablePage(texts, rows.size(), 1);
    for (const RowsPage& page : pages) file += page.Page();
    return file;
}

}  // namespace platform
