// An open file of mirrors.
#pragma once

#include <string>

#include "libs/mirror/mirror_file.h"
#include "platform/window/document.h"

namespace mirror {

class CLxMirrorDoc : public platform::Document, public Mirrors {
public:
    bool Open(const std::string& path) override;
    bool Save(const std::string& path) override;
};

}  // namespace mirror
