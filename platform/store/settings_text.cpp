// Settings as text, in the form that registry editors read and write:
//
//   REGEDIT4
//   ; The last line is "; End".            says an export: without that line it was cut off. Others don't have it.
//
//   [HKEY_CURRENT_USER\Software\Tavrion]
//   "Name"="a text with \\, \" and \n"      @ in place of a name: the value without one
//   "Number"=dword:0000002a
//   "Bytes"=hex:01,02,\                      hex(2): for type 2 and so on
//     03
//
//   ; End
//
// Later editors write the same in UTF-16, with a longer first line.
#include <algorithm>
#include <charconv>

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/store/settings.h"
#include "platform/store/settings_store.h"

namespace platform {
namespace {

// kUtf16 is the byte order mark of UTF-16 with the low byte first. An import that begins with it
// must go on with kLaterHeader, any other with kHeader.
constexpr std::string_view kHeader = "REGEDIT4", kLaterHeader = "Windows Registry Editor Version 5.00",
                           kUtf16 = "\xFF\xFE";
// ExportSettings writes both. ImportSettings refuses a text that has one without the other, which
// is how a cut-off export is found.
constexpr std::string_view kWhole = "; The last line is \"; End\".", kEnd = "; End";
constexpr std::string_view kLineEnd = "\r\n";
constexpr size_t kLineLength = 78;
// These two belong together by index: "\n" is the fourth here and "n" the fourth below. Quoted
// goes from the first to the second and Scanner::Quoted goes back, so a change of order must be
// made in both.
constexpr std::string_view kEscaped = "\\\"\r\n";
constexpr std::string_view kEscapes = "\\\"rn";

std::string_view NameOf(Hive hive) {
    return hive == Hive::Machine ? "HKEY_LOCAL_MACHINE" : "HKEY_CURRENT_USER";
}

std::string Quoted(std::string_view text) {
    std::string quoted = "\"";
    for (char c : text) {
        size_t escape = kEscaped.find(c);
        if (escape == kEscaped.npos)
            quoted += c;
        else
            (quoted += '\\') += kEscapes[escape];
    }
    return quoted + '"';
}

// Picks the form that ParseLine turns back into the same bytes. Quotes leave out the last zero and
// reading adds it again, so they serve for text with exactly one zero, at its end. "own\0" becomes
// "own" in quotes, but "a" without a zero becomes hex(1):61.
std::string LineOf(const Setting& setting) {
    std::string line = setting.name.empty() ? "@" : Quoted(setting.name);
    const std::string& data = setting.data;
    if (setting.type == SettingType::Text && !data.empty() && data.find('\0') == data.size() - 1)
        return line + "=" + Quoted({data.data(), data.size() - 1});
    // A number of another length keeps its bytes in the hex form, together with its type.
    if (setting.type == SettingType::Number && data.size() == 4)
        return line + Format("=dword:%08x", Load32(data.data()));

    line += setting.type == SettingType::Binary ? "=hex:" : Format("=hex(%x):", static_cast<uint32_t>(setting.type));
    size_t length = line.size();
    for (size_t i = 0; i < data.size(); ++i) {
        // No comma after the last byte, since ParseLine expects another byte after each comma.
        line += Format(i + 1 < data.size() ? "%02x," : "%02x", static_cast<uint8_t>(data[i]));
        length += 3;
        // Breaks after the byte that reaches the limit: "Record"=hex: has 13 characters, and 13 +
        // 22 * 3 = 79, so the first line takes 22 bytes. The last byte causes no break, because
        // nothing would follow it. Further lines start at 2 for their indent.
        if (length < kLineLength || i + 1 == data.size()) continue;
        (line += '\\').append(kLineEnd) += "  ";
        length = 2;
    }
    return line;
}

// Goes down the tree, each key before those below it. It reads in many separate calls, so the
// caller has to hold the store at one moment.
void Write(Hive hive, const std::string& path, std::string& text) {
    text.append(kLineEnd).append("[").append(NameOf(hive)).append(FullKey(path)).append("]").append(kLineEnd);
    auto store = SettingsStore::Of(hive);
    for (const Setting& setting : store->Values(path)) text.append(LineOf(setting)).append(kLineEnd);
    for (const std::string& name : store->SubKeys(path)) Write(hive, path + '\\' + name, text);
}

// Takes texts apart from the front. What does not fit makes it fail for good.
class Scanner {
public:
    explicit Scanner(std::string_view text) : m_text(text) {}

    bool Ok() const { return m_ok; }
    bool AtEnd() const { return m_text.empty(); }

    // On a mismatch nothing is consumed and nothing fails, so callers can try one form after
    // another.
    bool Skip(std::string_view start) {
        if (!m_text.starts_with(start)) return false;
        m_text.remove_prefix(start.size());
        return true;
    }
    void Expect(std::string_view start) { m_ok = Skip(start) && m_ok; }

    // Stops at the first character that is no hex digit: "0000000g" gives 7 digits and fails where
    // 8 are needed. Callers ask for at most 8, which fit into 32 bits.
    uint32_t Hex(size_t leastDigits, size_t mostDigits) {
        uint32_t number = 0;
        const char* end = m_text.data() + std::min(m_text.size(), mostDigits);
        auto [at, error] = std::from_chars(m_text.data(), end, number, 16);
        size_t digits = at - m_text.data();
        if (digits < leastDigits) m_ok = false;
        m_text.remove_prefix(digits);
        return number;
    }

    std::string Quoted() {
        std::string text;
        Expect("\"");
        while (m_ok && !Skip("\"")) {
            bool escaped = Skip("\\");
            // Without a "\" the 0 is just a value other than npos, and the character is taken as
            // it is. A "\" at the very end leaves the text empty and fails, as does a missing
            // closing quote.
            size_t escape = escaped && !m_text.empty() ? kEscapes.find(m_text[0]) : 0;
            if (m_text.empty() || escape == kEscapes.npos) {
                m_ok = false;
                break;
            }
            text += escaped ? kEscaped[escape] : m_text[0];
            m_text.remove_prefix(1);
        }
        return text;
    }

private:
    std::string_view m_text;
    bool m_ok = true;
};

std::optional<Setting> ParseLine(std::string_view line) {
    Scanner scan(line);
    Setting setting;
    if (!scan.Skip("@")) setting.name = scan.Quoted();
    scan.Expect("=");
    if (scan.Skip("dword:")) {
        setting.type = SettingType::Number;
        setting.data.resize(4);
        Store32(setting.data.data(), scan.Hex(8, 8));
    } else if (scan.Skip("hex")) {
        if (scan.Skip("(")) {
            // Plain "hex:" leaves the type with which a Setting starts.
            setting.type = static_cast<SettingType>(scan.Hex(1, 8));
            scan.Expect(")");
        }
        scan.Expect(":");
        if (scan.AtEnd()) return setting;
        // Each comma demands two more digits, so "01," and "01,0" are both refused.
        do setting.data += static_cast<char>(scan.Hex(2, 2));
        while (scan.Skip(","));
    } else {
        setting.type = SettingType::Text;
        setting.data = scan.Quoted() + '\0';
    }
    // Characters left over behind a value make the whole line invalid.
    if (!scan.Ok() || !scan.AtEnd()) return std::nullopt;
    return setting;
}

// The next line, with those that continue it.
std::string TakeLine(std::string_view& text) {
    std::string line;
    do {
        size_t end = std::min(text.size(), text.find('\n'));
        // The "\" goes away when the next part is joined to it, so one at the very end of the text
        // stays and is not taken for a finished line. "hex:01,\" and "  02" become "hex:01,02", as
        // Trim removes the indent and the "\r".
        if (line.ends_with('\\')) line.pop_back();
        line += Trim(text.substr(0, end));
        text.remove_prefix(std::min(text.size(), end + 1));
    } while (line.ends_with('\\') && !text.empty());
    return line;
}

// A key in brackets and the values below it. They are collected first, so that nothing is written
// until the whole text has been read.
struct Section {
    std::string path;
    OnImport rule;
    std::vector<Setting> settings;
};

}  // namespace

std::optional<std::string> ExportSettings(Hive hive, std::string_view path) {
    const std::string one(path);
    return ExportSettings(hive, std::span(&one, 1));
}

std::optional<std::string> ExportSettings(Hive hive, std::span<const std::string> paths) {
    auto store = SettingsStore::Of(hive);
    // No result means that the store failed its check; an empty text means that none of the keys
    // exist.
    if (store->Check()) return std::nullopt;
    std::string text;
    // Keeps changes by others from mixing two states of the hive in one export.
    store->AtOneMoment([&] {
        for (const std::string& path : paths) {
            if (!store->HasKey(path)) continue;
            // The header waits for the first key that exists, so an export of nothing stays empty.
            if (text.empty()) text.append(kHeader).append(kLineEnd).append(kWhole).append(kLineEnd);
            Write(hive, path, text);
        }
    });
    if (!text.empty()) text.append(kLineEnd).append(kEnd).append(kLineEnd);
    return text;
}

Error ImportSettings(Hive hive, std::string_view allowedPath, std::string_view text) {
    // The "\" at the end of both sides keeps whole names apart: "\App\" begins "\App\Sub\" and
    // "\App\" itself, but not "\App2\".
    const std::string allowed = FullKey(allowedPath) + '\\';
    const auto rule = [&](std::string_view path) {
        return StartsWithNoCase(FullKey(path) + '\\', allowed) ? OnImport::Add : OnImport::Refuse;
    };
    return ImportSettings(hive, rule, text);
}

Error ImportSettings(Hive hive, const std::function<OnImport(std::string_view path)>& rule, std::string_view text) {
    // text becomes a view of this string, which therefore has to live until the end of the
    // function.
    const std::string later = text.starts_with(kUtf16) ? FromUtf16(text.substr(kUtf16.size())) : std::string();
    if (!later.empty()) text = later;
    if (TakeLine(text) != (later.empty() ? kHeader : kLaterHeader)) return kErrorInvalidData;
    const std::string root = std::string(NameOf(hive)) + '\\';
    std::vector<Section> sections;
    bool isWhole = false, hasEnd = false;
    while (!text.empty()) {
        std::string line = TakeLine(text);
        // Must come before comments are skipped, because both marks are comments themselves.
        isWhole |= line == kWhole;
        hasEnd |= line == kEnd;
        if (line.empty() || line[0] == ';') continue;
        if (line[0] == '[') {
            if (!line.ends_with(']')) return kErrorInvalidData;
            const std::string_view path = std::string_view(line).substr(1, line.size() - 2);
            // The root ends in "\", so the bare name of the hive is refused too, as are the other
            // hive and a "-" before the name.
            if (!StartsWithNoCase(path, root)) return kErrorAccessDenied;
            sections.push_back({std::string(path.substr(root.size())), rule(path.substr(root.size())), {}});
            if (sections.back().rule == OnImport::Refuse) return kErrorAccessDenied;
        } else {
            auto setting = ParseLine(line);
            if (!setting || sections.empty()) return kErrorInvalidData;
            sections.back().settings.push_back(*setting);
        }
    }
    // Also refuses a text that names no key at all.
    if (sections.empty() || isWhole != hasEnd) return kErrorInvalidData;
    return SettingsStore::Of(hive)->Write([&](SettingsChange& change) {
        for (const Section& section : sections) {
            // Keys are replaced just from a text marked as whole; from others, Replace merely
            // adds. All deletions come before the first Set, as deleting a key later would take
            // along what was just written below it.
            if (!isWhole || section.rule != OnImport::Replace) continue;
            if (Error error = change.DeleteTree(section.path); error && error != kErrorFileNotFound) return error;
        }
        // Set makes the key, so a section without values still leaves an empty key. An error
        // returned from here ends the transaction with nothing changed.
        for (const Section& section : sections)
            if (Error error = change.Set(section.path, section.settings)) return error;
        return Error{0};
    });
}

}  // namespace platform
