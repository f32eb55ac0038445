/*
 * Cuts plain text into pages that keep to a number of lines and of characters. Both functions take
 * the text from its front and hand the pieces to a Pages object, which counts what its last page
 * holds and begins a new page when the lines are used up. The limit of characters is the caller's
 * part: ask HasRoomFor first, and call EndPage if the answer is no. Wrapping by words also
 * measures with a Ruler, and there the place on the line has to be carried along, because a tab
 * depends on it.
 */
#include "apps/designer/import_text/text_pages.h"

#include <algorithm>
#include <array>
#include <cstdint>

#include "apps/designer/drawing/text_layout.h"

namespace designer {
namespace {

class Pages {
public:
    explicit Pages(const PageSize& size) : m_size(size) {}

    // An empty page takes text of any length. Otherwise a line above the limit would find no page
    // at all.
    bool HasRoomFor(std::string_view text) const {
        return m_characters == 0 || m_characters + CharactersOf(text) <= m_size.characters;
    }
    void Add(std::string_view text) {
        m_pages.back() += text;
        m_characters += CharactersOf(text);
    }
    // A text that merely wraps has no line feed at the end of a page.
    void EndLine(bool isWrapped = false) {
        const bool isLast = m_lines == m_size.lines;
        if (!isLast || !isWrapped) Add("\n");
        ++m_lines;
        if (isLast) EndPage();
    }
    void EndPage() {
        m_pages.emplace_back();
        m_lines = 1;
        m_characters = 0;
    }
    std::vector<std::string> Take() {
        // A sole page stays even when it is empty, so empty text still gives one page.
        if (m_pages.size() > 1 && m_pages.back().empty()) m_pages.pop_back();  // behind the last line end
        return std::move(m_pages);
    }

private:
    static size_t CharactersOf(std::string_view text) {
        return text.size() + static_cast<size_t>(std::ranges::count(text, '/'));
    }

    const PageSize m_size;
    std::vector<std::string> m_pages{1};
    int m_lines = 1;  // begun on the last page
    size_t m_characters = 0;
};

// How far text reaches on the sign.
class Ruler {
public:
    explicit Ruler(const platform::FontRecord& record) {
        const platform::Font font(record, platform::Faces::Installed);
        // Measuring once for each byte value keeps long texts quick: after this, a width is a
        // matter of adding.
        for (size_t i = 0; i < m_widths.size(); ++i) {
            const char character = static_cast<char>(i);
            m_widths[i] = font.Width({&character, 1});
        }
    }
    int EndOf(std::string_view text, int x) const {
        for (const char character : text)
            x = character == '\t' ? NextTab(x) : x + m_widths[static_cast<uint8_t>(character)];
        return x;
    }
    std::string_view BeginOf(std::string_view word, int width) const {  // as much as fits
        size_t count = 0;
        while (count < word.size() && (width -= m_widths[static_cast<uint8_t>(word[count])]) >= 0) ++count;
        return word.substr(0, count);
    }

private:
    std::array<int, 256> m_widths;
};

}  // namespace

std::vector<std::string> PagesByLines(std::string_view text, const PageSize& size) {
    Pages pages(size);
    for (;;) {
        const size_t end = std::min(text.find('\n'), text.size());
        // The line feed counts too. With room for 8 characters, "abc" and "def" fill a page
        // exactly and "ghi" begins the next.
        if (!pages.HasRoomFor(text.substr(0, end + 1))) pages.EndPage();
        pages.Add(text.substr(0, end));
        if (end == text.size()) return pages.Take();
        pages.EndLine();
        text.remove_prefix(end + 1);
    }
}

std::vector<std::string> PagesByWords(std::string_view text, const PageSize& size, const platform::FontRecord& font) {
    constexpr std::string_view kBlanks = " \t";
    const Ruler ruler(font);
    Pages pages(size);
    int x = 0;
    while (!text.empty()) {
        if (text[0] == '\n') {
            pages.EndLine();
            x = 0;
            text.remove_prefix(1);
            continue;
        }
        // A word with the blanks before it. Those without one are nothing to see.
        const size_t first = std::min(text.find_first_not_of(kBlanks), text.size());
        const size_t end = std::min(text.find_first_of(" \t\n", first), text.size());
        std::string_view blanks = text.substr(0, first), word = text.substr(first, end - first);
        // The whole word leaves the text here, so what BeginOf cuts off below does not come back
        // in the next line.
        text.remove_prefix(end);
        if (word.empty()) continue;

        // With 8 columns and letters of width 1, "one two" ends at 7 and " three" would end at 13,
        // so it moves down without its blank. At x = 0 no line is ended, as that would leave an
        // empty one.
        if (ruler.EndOf(word, ruler.EndOf(blanks, x)) > size.columns) {
            if (x > 0) pages.EndLine(true);
            x = 0;
            blanks = {};
            word = ruler.BeginOf(word, size.columns);
        }
        // The line feed holds a place for the line end that may follow. Of 8 characters "abc" uses
        // 3, and " def" with its line feed needs the other 5.
        if (!pages.HasRoomFor(std::string(blanks).append(word) + '\n')) {
            pages.EndPage();
            x = 0;
            blanks = {};
        }
        pages.Add(blanks);
        pages.Add(word);
        x = ruler.EndOf(word, ruler.EndOf(blanks, x));
    }
    return pages.Take();
}

}  // namespace designer
