/*
 * Turns templates into the bytes of a .TIX file and back, and finds and names these files in the
 * data folder. Writer and reader go through the same list of numbers, so the two agree on their
 * order. Reading takes damaged or unknown input as far as it goes and reports separately whether
 * that was everything.
 */
#include "apps/designer/import_template/template_file.h"

#include <algorithm>

#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/store/archive.h"

namespace designer {

using namespace platform;

namespace {

// Their order is the order in the file: moving one would make existing templates read wrongly.
constexpr int32_t CLxTemplateEntry::*kNumbers[] = {&CLxTemplateEntry::row,          &CLxTemplateEntry::column,
                                                   &CLxTemplateEntry::height,       &CLxTemplateEntry::width,
                                                   &CLxTemplateEntry::rowOffset,    &CLxTemplateEntry::columnOffset,
                                                   &CLxTemplateEntry::sourceHeight, &CLxTemplateEntry::sourceWidth};

// What the file no longer has stays as in a new entry.
void ReadEntry(ArchiveReader& file, CLxTemplateEntry& entry) {
    // Serves the two flags too, where any number but 0 becomes true.
    const auto read = [&](auto& value) {
        const auto number = file.Number<int32_t>();
        if (file.Ok()) value = number;
    };
    entry.path = file.Text();
    for (const auto number : kNumbers) read(entry.*number);
    read(entry.isEnabled);
    read(entry.isUnscaled);
}

}  // namespace

//   u32 1, u32 0, u32 count; for each entry:
//       u32 0, text path, i32 for each of kNumbers, u32 is enabled, u32 is unscaled
//
// Earlier files begin with 0 and the count.
std::string WriteTemplate(const std::vector<CLxTemplateEntry>& entries) {
    ArchiveWriter file;
    // Negative numbers keep their bits: -2 is written as 0xFFFFFFFE and is -2 again when read as
    // int32_t.
    const auto write = [&](int64_t number) { file.Number(static_cast<uint32_t>(number)); };
    write(1);
    write(0);
    write(std::ssize(entries));
    for (const CLxTemplateEntry& entry : entries) {
        write(0);
        file.Text(entry.path);
        for (const auto number : kNumbers) write(entry.*number);
        write(entry.isEnabled);
        write(entry.isUnscaled);
    }
    return file.Data();
}

std::vector<CLxTemplateEntry> ReadTemplate(std::string_view bytes, bool* isWhole) {
    if (isWhole) *isWhole = false;
    ArchiveReader file(bytes);
    const auto version = file.Number<uint32_t>();
    // With version 1 the condition itself consumes the 0 that follows; with version 0 the next
    // number is already the count.
    if (version > 1 || (version == 1 && file.Number<uint32_t>() != 0)) return {};
    std::vector<CLxTemplateEntry> entries;
    auto left = file.Number<uint32_t>();
    bool isKnown = true;
    // The count may be any number in a damaged file, so the loop also ends with the bytes, and
    // nothing is reserved by it.
    for (; left > 0 && file.Left() > 0 && file.Ok(); --left) {
        CLxTemplateEntry& entry = entries.emplace_back();
        // The length of an unknown kind is not known either, so only its first number is consumed
        // and the next one is tried as an entry. An entry without a path, not enabled, stands for
        // it.
        if (file.Number<uint32_t>() == 0)
            ReadEntry(file, entry);
        else
            isKnown = entry.isEnabled = false;  // of a kind that nobody knows
    }
    // A file cut exactly between two entries is still Ok(); only the count left over shows it.
    if (isWhole) *isWhole = isKnown && file.Ok() && left == 0;
    return entries;
}

std::string TemplatePath(std::string_view name) {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    return Join(folder, name);
}

std::vector<std::string> TemplateNames() {
    std::vector<std::string> names;
    for (const FileInfo& file : Find(TemplatePath("*.TIX"), FindWhat::Files)) names.push_back(file.name);
    std::ranges::sort(names, LessNoCase());
    return names;
}

std::string NewTemplateName(const std::vector<std::string>& taken) {
    for (int number = 1; number < 1000; ++number) {
        const std::string name = Format("Template%d.TIX", number);
        // File names on Windows ignore case, so "template1.tix" takes "Template1.TIX" as well.
        if (std::ranges::none_of(taken, [&](const std::string& other) { return EqualNoCase(name, other); }))
            return name;
    }
    return {};
}

}  // namespace designer
