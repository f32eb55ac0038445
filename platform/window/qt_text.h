// The border between the suite's texts, which are Windows-1252 bytes, and Qt's. Nothing converts by itself.
#pragma once

#include <QString>
#include <string>
#include <string_view>

namespace platform {

QString ToQt(std::string_view text);
std::string FromQt(const QString& text);  // characters that the code page lacks become '?'

}  // namespace platform
