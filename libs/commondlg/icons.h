// The icons of the dialogs that deal with files.
#pragma once

#include <QIcon>
#include <string_view>

enum class FileIcon { Server, SignFolder, Library, Nothing, Up, List, Details, OneSign, Menu };

QIcon IconOf(FileIcon icon);
QIcon IconOfKind(std::string_view extension);  // of a data file
