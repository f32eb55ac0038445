// Puts a single frame of one sequence into another one, as the sign would show it: its live data become part of the
// picture.
#pragma once

#include <cstdint>
#include <string>

namespace signservice {

class CSign;

enum StoreResult : int32_t {
    kStored = 0,
    kNoPicture = 18,  // the source frame is of another kind, or too damaged
    kNoSourceFrame = 19,
    kNotSaved = 21,
    kSourceNotOpened = 23,
    kTargetNotOpened = 25,
    kNoTargetFrame = 27,
};

struct FramePlace {
    std::string path;
    uint32_t frame = 0;  // from 1
};

// A target that is missing is made for this sign; with `isAlone` the target holds nothing else afterwards but blank
// frames before it. Whatever fails, the target stays as it was.
StoreResult StoreRtdFrame(const CSign& sign, const FramePlace& source, const FramePlace& target, bool isAlone);

}  // namespace signservice
