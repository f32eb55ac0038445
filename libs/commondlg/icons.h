// The icons of the dialogs that deal with files.
#pragma once

#include <QIcon>
#include <string_view>

#include "libs/commondlg/branch.h"

enum class FileIcon { Server, SignFolder, Library, Nothing, Up, List, Details, OneSign, Properties, Menu };

QIcon IconOf(FileIcon icon);
inline auto Always(FileIcon icon) {  // for a TreeLevel
    return [icon](const Branch&) { return IconOf(icon); };
}
QIcon IconOfKind(std::string_view extension);  // of a data file
