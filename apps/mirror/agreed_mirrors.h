// Mirrors copy with the rights of whoever runs them. Where operators share the files that define them, any of them
// could have another one's private files copied at the start of his session.
#pragma once

#include <string>

namespace mirror {

// Of a file with mirrors that is to start by itself: whether it is as this user last saved it, or he says yes to it
// now.
bool MayStartByItself(const std::string& path);

void AgreeToMirrors(const std::string& path);  // as they are in the file

}  // namespace mirror
