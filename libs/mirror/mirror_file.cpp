/*
 * Keeps mirrors in a fixed row of slots, and loads and saves them as sections of a profile, each
 * named after its mirror. A slot with an empty name is free. AddMirror and FindMirror return
 * pointers into the row: after DeleteMirror or LoadMirrors they may point to another mirror or to
 * a free slot.
 */
#include "libs/mirror/mirror_file.h"

#include <algorithm>

#include "platform/base/prompt.h"
#include "platform/base/text.h"

namespace mirror {

namespace {

using platform::EqualNoCase;
using platform::ProfileText;

constexpr size_t kLongestName = 30, kLongestText = 259;
constexpr int kMostValueNames = 20;

// Sections with longer names are not taken for mirrors: loading passes over them and saving leaves
// them in the file.
bool IsMirrorName(const std::string& section) {
    return !section.empty() && section.size() <= kLongestName;
}

std::string ValueKey(int number) {
    return platform::Format("REG_VALUE_%d", number);
}

CLxMirrorDef ReadMirror(const ProfileText& file, const std::string& section) {
    const auto text = [&](std::string_view key) { return file.Get(section, key).value_or("").substr(0, kLongestText); };
    const auto number = [&](const char* key) { return static_cast<uint32_t>(platform::LeadingInt(text(key))); };
    CLxMirrorDef mirror;
    mirror.name = section;
    mirror.flags = number("FLAGS");
    // Any number but 1 means folders.
    mirror.type = number("MIRROR_TYPE") == 1 ? MirrorType::Registry : MirrorType::Disk;
    mirror.source = text("SOURCE");
    mirror.destination = text("DESTINATION");
    // The machines, roots and value names of a folder mirror keep their defaults, even if the
    // section has such keys.
    if (mirror.type == MirrorType::Disk) {
        mirror.extensions = text("EXTENSION");
        return mirror;
    }
    mirror.sourceMachine = text("SOURCE_MACHINE");
    mirror.destinationMachine = text("DEST_MACHINE");
    mirror.sourceRoot = RootKeyOf(text("SOURCE_ROOT"));
    mirror.destinationRoot = RootKeyOf(text("DEST_ROOT"));
    for (int i = 1; i <= kMostValueNames; ++i) {
        std::string name = text(ValueKey(i));
        // The first gap ends the list: with REG_VALUE_1 and REG_VALUE_3 just the first is read.
        if (name.empty()) break;
        mirror.valueNames.push_back(std::move(name));
    }
    return mirror;
}

bool WriteMirror(ProfileText& file, const CLxMirrorDef& mirror) {
    bool isWritten = true;
    const auto set = [&](std::string_view key, std::string_view value) {
        // Set comes first in the condition, so that the remaining keys are still written after one
        // has failed.
        isWritten = file.Set(mirror.name, key, value) && isWritten;
    };
    set("FLAGS", std::to_string(mirror.flags));
    set("MIRROR_TYPE", std::to_string(static_cast<uint32_t>(mirror.type)));
    set("SOURCE", mirror.source);
    set("DESTINATION", mirror.destination);
    if (mirror.type == MirrorType::Disk) {
        set("EXTENSION", mirror.extensions);
        return isWritten;
    }
    set("SOURCE_MACHINE", mirror.sourceMachine);
    set("DEST_MACHINE", mirror.destinationMachine);
    set("SOURCE_ROOT", RootKeyName(mirror.sourceRoot));
    set("DEST_ROOT", RootKeyName(mirror.destinationRoot));
    // Stops at an empty name as ReadMirror does, and numbers from 1.
    for (size_t i = 0; i < mirror.valueNames.size() && !mirror.valueNames[i].empty(); ++i)
        set(ValueKey(static_cast<int>(i) + 1), mirror.valueNames[i]);
    return isWritten;
}

}  // namespace

CLxMirrorDef* Mirrors::AddMirror(std::string_view name, MirrorType type) {
    const auto refuse = [&](const char* why) {
        platform::Ask({platform::Format("Error adding new mirror %s.  %s", std::string(name).c_str(), why)});
        return nullptr;
    };
    if (FindMirror(name)) return refuse("The specified mirror name already exists!");
    const auto free = std::ranges::find(m_slots, "", &CLxMirrorDef::name);
    if (free == m_slots.end()) return refuse("Maximum number of mirrors for this file as been reached!");
    *free = {};
    free->name = name;
    free->type = type;
    return &*free;
}

CLxMirrorDef* Mirrors::FindMirror(std::string_view name) {
    const auto found = std::ranges::find_if(m_slots, [&](const auto& slot) { return EqualNoCase(slot.name, name); });
    // An empty name would match a free slot, so it finds nothing.
    return found == m_slots.end() || name.empty() ? nullptr : &*found;
}

void Mirrors::DeleteMirror(std::string_view name) {
    CLxMirrorDef* mirror = FindMirror(name);
    if (!mirror) return;
    // The later mirrors move down by one and keep their order. The last slot is then a leftover
    // and has to be cleared.
    std::move(mirror + 1, m_slots.data() + kMost, mirror);
    m_slots.back() = {};
}

// Always gives a numbered name: "Main" and "Main(3)" both lead to "Main(2)", then "Main(3)" and so
// on up to "Main(10)". If all nine are taken it returns the last, which AddMirror refuses.
std::string Mirrors::MakeUniqueName(std::string_view name) const {
    name = platform::Trim(name);
    if (name.ends_with(')')) name = name.substr(0, name.rfind('('));
    std::string unique;
    for (int number = 2; number <= 10; ++number) {
        const std::string ending = platform::Format("(%d)", number);
        // Shortens the name and not the number: before "(2)" there is room for 27 characters.
        unique = std::string(name.substr(0, kLongestName - ending.size())) + ending;
        if (std::ranges::none_of(m_slots, [&](const auto& slot) { return EqualNoCase(slot.name, unique); })) break;
    }
    return unique;
}

platform::Error Mirrors::LoadMirrors(std::string_view path) {
    ProfileText file;
    // When the file cannot be read the slots stay as they were.
    if (const platform::Error error = platform::ReadProfile(path, file)) return error;
    m_slots = {};
    auto slot = m_slots.begin();
    for (const std::string& section : file.SectionNames())
        if (slot != m_slots.end() && IsMirrorName(section)) *slot++ = ReadMirror(file, section);
    return 0;
}

bool Mirrors::Write(ProfileText& file) const {
    return std::ranges::all_of(
        m_slots, [&](const CLxMirrorDef& mirror) { return mirror.name.empty() || WriteMirror(file, mirror); });
}

platform::Error Mirrors::SaveMirrors(std::string_view path) const {
    return platform::ChangeProfile(path, [&](ProfileText& file) {
        // All mirrors' sections go before the present ones are written, so that deleted and
        // renamed mirrors do not come back at the next load.
        for (const std::string& section : file.SectionNames())
            if (IsMirrorName(section)) file.DeleteSection(section);
        return Write(file);
    });
}

// The same sections as in a saved file, but without what else that file may hold.
std::string Mirrors::Text() const {
    ProfileText file;
    Write(file);
    return file.Text();
}

}  // namespace mirror
