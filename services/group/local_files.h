// Where the files of other computers lie on this one. Names come from anybody in the network, so they lead to no other
// place than the folders of the first file server.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/base/error.h"

class CLxCmnSS;

namespace groupservice {

// "C:\Orvid\Data\16x80.Mono1.I.Sign\News.Lib\Intro.SQX", in the folder of signs such as this one. Nothing when the sign
// service does not know it.
std::optional<std::string> PathInLibrary(CLxCmnSS& signs, const std::string& sign, std::string_view library,
                                         std::string_view file);

// The file is none that databases beside it would take for theirs, either.
bool ArePlainNames(std::string_view library, std::string_view file);

// With plain names all the way.
bool IsBelowFileServer(std::string_view path);

// Outside libraries, too, lie settings, databases and keys: nobody replaces them from elsewhere.
bool IsPlayedBySigns(std::string_view path);

// Makes the library of the path, and the folder for signs of that kind, where they are missing.
platform::Error EnsureLibrary(std::string_view path);

// Nobody holds the file, and it is not read-only. A missing one can be made where its folder is there.
platform::Error TryToReplace(std::string_view path);

}  // namespace groupservice
