// The programs that controller cards load, and what their names tell.
//
//     C256P1a.mav     sections of 256 columns, 1 plane          R128P1a.mav     sections of 128 rows
//     QUADP4a.mav     colours and planes                        RGBB16O24a.mav  packed pixels
//
// The letter at the end is the revision.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/configuration.h"

namespace shell {

// As much of a sign as one section of an output can be.
struct SectionSize {
    uint32_t rows = 2048, columns = 16384;
};

SectionSize SectionOf(const SignSettings& sign);

// The name of the program for such a sign, or why there is none.
struct ProposedFile {
    std::string name;
    std::string fault;
};
ProposedFile ProposeDownloadFile(const SignSettings& sign);

// Those in the folder that such a sign may load.
std::vector<std::string> DownloadFiles(const SignSettings& sign, std::string_view folder);

// What is wrong with the sign's program, for the person to read; empty when nothing is.
std::string DownloadFileFault(const SignSettings& sign, std::string_view folder);

// Cards without hardware come with the program that is proposed for them.
bool ComesWithCard(const SignSettings& sign);

// Puts that into the folder when it is missing there.
void InstallDownloadFile(const SignSettings& sign, const std::string& folder);

}  // namespace shell
