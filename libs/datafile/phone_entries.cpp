#include "libs/datafile/phone_entries.h"

#include "libs/datafile/registry.h"
#include "platform/base/text.h"

std::vector<std::string> ConfiguredPhoneEntries() {
    std::vector<std::string> entries;
    CLxRegistry::EnumerateKeys(CLxRegistry::BuildRegistryKey("Sign Control", "Services"), entries);
    std::erase_if(entries, [](const std::string& entry) { return platform::EqualNoCase(entry, "Local Network"); });
    return entries;
}
