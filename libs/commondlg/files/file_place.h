// The place of a data file in the parts by which a person finds it:
//
//     C:\Orvid\Data \ 16x80.Mono1.I.Sign \ Default.Lib \ Intro.SQX
//     server          sign type            library       name and extension
#pragma once

#include <string>
#include <string_view>

#include "libs/datafile/file_names.h"

struct FilePlace {
    std::string server = {};
    std::string signType = {};   // without ".Sign"
    std::string library = {};    // without ".Lib"
    std::string name = {};       // without its extension
    std::string extension = {};  // "SQX"

    // A path may end anywhere; what it lacks stays empty. Only the extensions of data files count.
    static FilePlace Parse(std::string_view path);

    bool LeadsToFiles() const;   // whether files of its extension lie in its folder
    std::string Folder() const;  // as far down as it is known, without a "\" at the end
    std::string Path() const;    // of the file

    friend bool operator==(const FilePlace&, const FilePlace&) = default;
};

// As servers are known in trees, however their folder was written: "A:" for "A:\", too.
std::string ServerName(std::string_view folder);

// The user's last choice, and how wide the tree was, from one dialog to the next. Palettes have a place of their own.
FilePlace LastPlace(bool isForPalettes = false);
void KeepLastPlace(const FilePlace& place);
int LastTreeWidth();  // 0 at first
void KeepTreeWidth(int width);

// Whether a person may name a file so. Says why not.
inline constexpr std::string_view kNotInFileNames = "\\/:*?\"<>|";
bool CheckFileName(std::string_view name, std::string_view forbidden = kNotInLibraries);

// As people mean the names that they type.
std::string WithoutEndBlanks(std::string_view name);
