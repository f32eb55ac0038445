/*
 * Turns fields into text and back, and reads them out of field files. RowText and ReadRows are a
 * pair that must agree on the end sign and on the order of FieldColumn, while TableText has no
 * reader here. Whatever comes from outside passes through MakeField before it becomes a Field.
 */
#include "apps/templates/field_texts.h"

#include <algorithm>

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/files/path.h"

namespace templates {

using namespace platform;

namespace {

constexpr char kEnd = '|', kInsteadOfEnd = '\xA6';  // a broken bar, in texts

// As a template can store it, whatever others wrote.
Field MakeField(std::string_view name, int length, std::string_view just, std::string_view sample) {
    const auto text = [](std::string_view from) {
        std::string text(from);
        // Compared as unsigned, since bytes from 0x80 up, such as the broken bar, can be negative
        // as char and would turn into spaces.
        std::ranges::replace_if(
            text, [](char c) { return static_cast<unsigned char>(c) < ' '; }, ' ');
        return text;
    };
    const std::string letter = Upper(just.substr(0, 1));
    const bool isKnown = letter == "L" || letter == "C" || letter == "R";
    // A length of -7 becomes 0, and a lone space, which is how Text shows an empty sample, becomes
    // empty again.
    return {name.empty() ? " " : text(name), sample == " " ? "" : text(sample), std::clamp(length, 0, kLongest),
            isKnown ? letter : "N"};
}

}  // namespace

std::string RowText(const FieldList& fields, const std::vector<int>& rows) {
    std::string text;
    for (int row : rows) {
        text += ' ';
        for (int column = 0; column < kColumns; ++column) {
            std::string cell = fields.Text(row, column).substr(0, kLongestText);
            // A bar inside a cell would shift all cells behind it when read.
            std::ranges::replace(cell, kEnd, kInsteadOfEnd);
            // Never left empty, since an empty name ends ReadRows.
            text += (cell.empty() ? "  " : cell) + kEnd;
        }
        text += "\r\n";
    }
    return text;
}

std::string TableText(const FieldList& fields, const std::vector<int>& rows) {
    std::string text;
    for (int row : rows) {
        const auto cell = [&](int column) { return fields.Text(row, column); };
        text += Format("\t%4s\t%-50s\t%4s\t%3s\t%5s\r\n", cell(kPlace).c_str(), cell(kName).c_str(),
                       cell(kLength).c_str(), cell(kJustification).c_str(), cell(kItem).c_str());
    }
    return text;
}

std::vector<Field> ReadRows(std::string_view text) {
    const std::vector<std::string_view> cells = SplitFields(text, kEnd);
    std::vector<Field> fields;
    // The line end behind a row falls into the number cell of the next one, which is not read.
    for (size_t row = 0; row + kSampleText < cells.size() && !cells[row + kName].empty(); row += kColumns) {
        fields.push_back(MakeField(cells[row + kName], LeadingInt(cells[row + kLength]), cells[row + kJustification],
                                   cells[row + kSampleText]));
    }
    return fields;
}

// Behind a header, records of 67 bytes:
//
//     0   41  name, ended by a zero byte
//     41   2  length
//     45   1  justification
std::vector<Field> ReadFieldFile(std::string_view bytes) {
    constexpr size_t kHeader = 143, kRecord = 67, kNameSize = 41, kLengthAt = 41, kJustAt = 45, kMost = 512;
    std::vector<Field> fields;
    // A last record may be cut short as long as its justification is there.
    for (size_t at = kHeader; at + kJustAt < bytes.size() && fields.size() < kMost; at += kRecord) {
        const std::string_view record = bytes.substr(at);
        // An empty name ends the list, except in the first record, where it becomes a space.
        if (record[0] == 0 && at > kHeader) break;
        // A name that fills its 41 bytes has no zero byte, hence the limit.
        const std::string_view name = record.substr(0, std::min(record.find('\0'), kNameSize));
        fields.push_back(MakeField(name, Load16(record.data() + kLengthAt), record.substr(kJustAt, 1), ""));
    }
    return fields;
}

std::string TemplatePath(std::string_view path) {
    const std::string_view extension = ExtensionOf(path);
    path.remove_suffix(extension.size());
    if (FileName(path).empty()) return {};
    return std::string(path).append(EqualNoCase(extension, ".itf") ? extension : ".itf");
}

}  // namespace templates
