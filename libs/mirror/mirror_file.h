// The mirrors of a definition file (MRX), a text file with a section for each of them.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "libs/mirror/mirror_def.h"
#include "platform/base/error.h"
#include "platform/store/profile_file.h"

namespace mirror {

class Mirrors {
public:
    static constexpr size_t kMost = 10;

    // Free slots have no name.
    std::array<CLxMirrorDef, kMost>& Slots() { return m_slots; }
    const std::array<CLxMirrorDef, kMost>& Slots() const { return m_slots; }

    // Names count without regard to case. Null, and the person is told, when the name is taken or no slot is free.
    CLxMirrorDef* AddMirror(std::string_view name, MirrorType type);
    CLxMirrorDef* FindMirror(std::string_view name);
    void DeleteMirror(std::string_view name);  // those behind it move up

    // The name for a copy: "Disk(2)" for "Disk", "Disk(3)" when there is one of that name.
    std::string MakeUniqueName(std::string_view name) const;

    // The first ten of a file. A file that is missing has none. After an error nothing has changed.
    platform::Error LoadMirrors(std::string_view path);

    // A failure leaves the file as it was. Sections whose names are too long for mirrors stay in it.
    platform::Error SaveMirrors(std::string_view path) const;

    std::string Text() const;  // what a file with nothing else has in it

private:
    bool Write(platform::ProfileText& file) const;

    std::array<CLxMirrorDef, kMost> m_slots;
};

}  // namespace mirror
