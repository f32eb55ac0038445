// The printed list of a library's sequences.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "common/sign_types.h"
#include "platform/window/printing.h"

struct ListedSequence {
    std::string name;  // without its extension
    uint64_t size = 0;
    int64_t writeTime = 0;  // 100 ns since 1601, UTC
    int frames = 0;
    tag_LX_SIGN_COLOR color = LX_MONO1;
    int rows = 0;
    int columns = 0;
    uint32_t runTime = 0;  // in milliseconds

    std::string Line() const;
};

// False for what is no sequence.
bool ReadListed(std::string_view path, ListedSequence& listed);

// `folder` and `kind` stand above the list: "C:\Orvid\16x80.Mono1.I.Sign\Default.Lib" and "Sequences".
platform::Printout FileListing(std::string_view folder, std::string_view kind, std::vector<ListedSequence> files);
