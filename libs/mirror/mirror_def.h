// A mirror: a rule that keeps a folder equal to another one, or a key of the settings to another key.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/store/settings.h"

namespace mirror {

enum MirrorFlags : uint32_t {
    MIRROR_ENABLED = 1,
    MIRROR_RECURSIVE = 2,      // sub-folders or sub-keys, too
    MIRROR_BIDIRECTIONAL = 4,  // folders: what is new in the destination goes back
    MIRROR_COPY = 8,           // folders: new and newer files
    MIRROR_DELETE = 16,        // folders: what the source no longer has
    MIRROR_FLAG_32 = 32,       // means nothing and is kept
    MIRROR_DELETE_READONLY = 64,
    MIRROR_REG_STRINGS = 128,  // settings: the kinds of values
    MIRROR_REG_DWORDS = 256,
    MIRROR_REG_BINARY = 512,
};

enum class MirrorType : uint32_t { Disk = 0, Registry = 1 };

// The numbers by which the roots of settings are known.
enum class RootKey : uint32_t {
    None = 0,
    ClassesRoot = 0x80000000,
    CurrentUser = 0x80000001,
    LocalMachine = 0x80000002,
    Users = 0x80000003,
    CurrentConfig = 0x80000005,
    DynData = 0x80000006,
};
std::string RootKeyName(RootKey root);  // "HKEY_LOCAL_MACHINE"; empty for none
RootKey RootKeyOf(std::string_view name);

struct CLxMirrorDef {
    std::string name;  // at most 30 characters; empty in a free slot
    MirrorType type = MirrorType::Disk;
    uint32_t flags = MIRROR_ENABLED | MIRROR_COPY | MIRROR_REG_STRINGS | MIRROR_REG_DWORDS;
    std::string source;  // folders, or keys below their roots
    std::string destination;

    std::string extensions;  // of the files: "txt;log", or "*" for all

    std::string sourceMachine;  // told and kept, but the source is always this machine's
    std::string destinationMachine;
    RootKey sourceRoot = RootKey::LocalMachine;
    RootKey destinationRoot = RootKey::LocalMachine;
    std::vector<std::string> valueNames;  // at most 20 that go whatever their kind is

    bool Has(MirrorFlags flag) const { return flags & flag; }
    void Set(MirrorFlags flag, bool isOn) { flags = isOn ? flags | flag : flags & ~flag; }
    bool operator==(const CLxMirrorDef&) const = default;
};

bool IsLocalMachine(std::string_view name);        // "", "LOCAL" and "."
std::string MachineName(const std::string& name);  // "LOCAL" for this one

}  // namespace mirror
