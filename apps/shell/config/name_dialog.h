// Asks for a name, or for a folder that the person may also pick.
#pragma once

#include <optional>
#include <string>
#include <string_view>

class QWidget;

namespace shell {

struct NameQuestion {
    std::string_view caption;
    std::string_view prompt;
    std::string name = {};
    bool isFolder = false;
};

// Without blanks around it; nothing when the person cancelled or left nothing but blanks.
std::optional<std::string> AskForName(const NameQuestion& question, QWidget* parent);

}  // namespace shell
