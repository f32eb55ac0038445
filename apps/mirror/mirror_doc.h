// An open file of mirrors, and the log of what they do.
#pragma once

#include <string>

#include "libs/mirror/log_file.h"
#include "libs/mirror/mirror_file.h"
#include "platform/window/document.h"

namespace mirror {

class CLxMirrorDoc : public platform::Document, public Mirrors {
public:
    bool Open(const std::string& path) override;
    bool Save(const std::string& path) override;

    LogFile& Log() { return m_log; }

private:
    LogFile m_log;
};

}  // namespace mirror
