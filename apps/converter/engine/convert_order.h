// What a person has chosen for all files that are converted together.
#pragma once

#include <string>
#include <vector>

#include "libs/import/frame_maker.h"

namespace converter {

struct ConvertSettings {
    CaptureSettings capture;
    bool keepsArea = false;  // the chosen one, of every picture; without it, its middle as large as the sign

    bool savesAudio = false;  // of films, as WAV files
    bool addsTxd = false;     // to their sequences: a frame that names the WAV file, for a unit that plays such files
    std::string wavFolder;    // empty: beside the sequence

    bool joinsStills = false;  // pictures become one sequence, not one each
    std::string stillName;
};

// For a picture of that size.
CaptureArea AreaFor(const ConvertSettings& settings, const CaptureBounds& bounds);

struct ConvertOrder {
    std::string sourceFolder;
    std::vector<std::string> files;  // names, in the order in which the person is asked about them
    std::string destination;
    SignSize sign;
    ConvertSettings settings;
    bool isUnattended = false;  // leaves films that are cut off, which may still be on their way
};

}  // namespace converter
