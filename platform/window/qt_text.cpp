/*
 * Carries texts to and from Qt by way of UTF-8, and reads decimal numbers.
 */
#include "platform/window/qt_text.h"

#include <QLocale>

#include "platform/base/text.h"

namespace platform {

QString ToQt(std::string_view text) {
    return QString::fromUtf8(ToUtf8(text));
}

std::string FromQt(const QString& text) {
    const QByteArray utf8 = text.toUtf8();
    return FromUtf8({utf8.data(), static_cast<size_t>(utf8.size())});
}

QString CaptionOf(std::string_view name) {
    return ToQt(name).replace(u'&', QStringLiteral("&&"));
}

std::optional<double> DecimalOf(const QString& text) {
    bool isNumber = false;
    double number = text.toDouble(&isNumber);
    QLocale own;
    own.setNumberOptions(QLocale::RejectGroupSeparator);  // "0,035" would be 35 where people write a point
    // The reading with a point comes first, so "0.5" means the same on every desktop; only what
    // fails there, such as "0,5", is read by the locale.
    if (!isNumber) number = own.toDouble(text, &isNumber);
    return isNumber ? std::optional(number) : std::nullopt;
}

}  // namespace platform
