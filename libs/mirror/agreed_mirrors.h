// Mirrors copy with the rights of whoever runs them. Where operators share the files that define them, any of them
// could have another one's private files copied at the start of his session.
#pragma once

#include <string>

#include "libs/mirror/mirror_file.h"

namespace mirror {

// Of mirrors that are to start by themselves: whether they are as this user last saved them in their file, or he says
// yes to them now.
bool MayStartByItself(const std::string& path, const Mirrors& mirrors);

// Who saves mirrors agrees to them, and who chooses their file to start with his session.
void AgreeToMirrors(const std::string& path, const Mirrors& mirrors);

}  // namespace mirror
