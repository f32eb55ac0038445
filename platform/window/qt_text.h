// The border between the suite's texts, which are Windows-1252 bytes, and Qt's. Nothing converts by itself.
#pragma once

#include <QString>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

QString ToQt(std::string_view text);
std::string FromQt(const QString& text);  // characters that the code page lacks become '?'

// A name as the text of a tab or in a menu, where an "&" by itself would go and make the next letter a key.
QString CaptionOf(std::string_view name);

// With a point, as all programs show it, or as the desktop's language writes it: "0.5", "0,5".
std::optional<double> DecimalOf(const QString& text);

}  // namespace platform
