/*
 * Reads and changes phone entries, which are the sections of a profile file. Reading turns the
 * UTF-8 of the file into the suite's own text before it is split into sections. A change works on
 * the bytes of the file instead and turns just the new entry into UTF-8, so the other entries
 * don't pass through the conversion.
 */
#include "platform/service/phone_book.h"

#include <algorithm>
#include <functional>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/store/profile_file.h"

namespace platform {
namespace {

// Without "=" the find gives npos, and the whole line is the key. Set removes such a line too,
// while All passes over it.
std::string_view KeyOf(std::string_view line) {
    return Trim(line.substr(0, line.find('=')));
}

ProfileText ReadText(const std::filesystem::path& file) {
    return ProfileText(FromUtf8(ReadRootFile(file)));
}

// Other entries stay as they are, with characters that the suite's texts don't know.
bool Keep(const PhoneEntry& entry, ProfileText& text) {
    std::string section = ToUtf8(entry.name);
    // A section that differs in case keeps its spelling: an entry "STADIUM" replaces [Stadium] and
    // does not add a second one.
    for (const std::string& name : text.SectionNames())
        if (EqualNoCase(FromUtf8(name), entry.name)) section = name;
    std::vector<std::string> lines;
    for (const std::string& line : entry.lines) lines.push_back(ToUtf8(line));
    return text.SetSection(section, lines);
}

// Operators write the phone book of a shared root, but cannot put another file in its place.
Error ChangeInPlace(const std::string& path, const std::function<bool(ProfileText&)>& change) {
    File file;
    std::string bytes;
    // The file stays open without sharing from reading to writing, so that no other change comes
    // between.
    if (Error error = file.Open(path, Access::ReadWrite, Share::None)) return error;
    if (Error error = ReadWhole(file, bytes)) return error;
    ProfileText text(bytes);
    // Nothing has been written up to here, so a refused change leaves the file as it was.
    if (!change(text)) return kErrorInvalidParameter;
    bytes = text.Text();
    if (Error error = file.Seek(0)) return error;
    if (Error error = file.Write(bytes.data(), bytes.size())) return error;
    // Cuts off the rest of a longer old text: when 100 bytes become 80, the last 20 would
    // otherwise remain.
    if (Error error = file.SetSize(bytes.size())) return error;
    return file.Flush();
}

}  // namespace

std::vector<std::string> PhoneEntry::All(std::string_view key) const {
    std::vector<std::string> values;
    for (const std::string& line : lines) {
        const size_t equals = line.find('=');
        // The value begins after the first "=", so it may contain others.
        if (equals != line.npos && EqualNoCase(KeyOf(line), key)) values.emplace_back(Trim(line.substr(equals + 1)));
    }
    return values;
}

std::string PhoneEntry::Get(std::string_view key) const {
    const auto values = All(key);
    return values.empty() ? std::string() : values[0];
}

void PhoneEntry::Set(std::string_view key, const std::vector<std::string>& values) {
    // The new values go to the end of the entry, and an empty list just removes the key.
    std::erase_if(lines, [&](const std::string& line) { return EqualNoCase(KeyOf(line), key); });
    for (const std::string& value : values) lines.push_back(std::string(key) + "=" + value);
}

std::filesystem::path PhoneBook() {
    return RootFolder() / "phonebook";
}

std::vector<PhoneEntry> ReadPhoneEntries(const std::filesystem::path& file) {
    const ProfileText text = ReadText(file);
    std::vector<PhoneEntry> entries;
    for (const std::string& name : text.SectionNames()) entries.push_back({name, text.GetSection(name)});
    return entries;
}

std::optional<PhoneEntry> FindPhoneEntry(std::string_view name, const std::filesystem::path& file) {
    for (PhoneEntry& entry : ReadPhoneEntries(file))
        if (EqualNoCase(entry.name, name)) return std::move(entry);
    return std::nullopt;
}

Error KeepPhoneEntry(const PhoneEntry& entry) {
    const auto path = StoredPath(PhoneBook());
    if (!path) return kErrorPathNotFound;
    const auto keep = [&](ProfileText& text) { return Keep(entry, text); };
    const Error error = ChangeProfile(*path, keep);
    // The same change runs again on a text read afresh, but only after a denied access; other
    // errors go to the caller.
    return error == kErrorAccessDenied ? ChangeInPlace(*path, keep) : error;
}

}  // namespace platform
