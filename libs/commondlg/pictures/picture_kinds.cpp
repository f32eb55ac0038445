/*
 * Builds the list of file filters from the program's own, AVI and the known kinds of pictures.
 */
#include "libs/commondlg/pictures/picture_kinds.h"

#include <string>

#include "libs/import/picture_kinds.h"

std::vector<platform::FileQuestion::Filter> PictureFilters(std::vector<platform::FileQuestion::Filter> others) {
    std::string all;
    // Runs before the insertion, so that only the caller's patterns are joined: "*.abc" gives
    // "*.abc;*.avi;" and the picture names.
    for (const auto& other : others) all += other.pattern + ";";
    others.insert(others.begin(), {"(All Valid Files)", all + "*.avi;" + PictureNames()});
    others.push_back({".AVI (Windows Audio Video)", "*.avi"});
    for (const PictureKind& kind : PictureKinds()) others.push_back({kind.title, std::string(kind.names)});
    return others;
}
