/*
 * Keeps bytes in QMimeData under a MIME type built from the format's name in small letters, so
 * writing and reading agree whatever the case.
 */
#include "platform/window/formats.h"

#include "platform/base/text.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

QString MimeType(std::string_view name) {
    return ToQt("application/x-orvid-" + Lower(name));
}

}  // namespace

void AddFormat(QMimeData& data, std::string_view name, std::string_view bytes) {
    data.setData(MimeType(name), QByteArray(bytes.data(), static_cast<qsizetype>(bytes.size())));
}

bool HasFormat(const QMimeData* data, std::string_view name) {
    return data && data->hasFormat(MimeType(name));
}

std::optional<std::string> ReadFormat(const QMimeData* data, std::string_view name) {
    // Nothing means that the format is absent; one that is there without bytes gives an empty
    // string.
    if (!HasFormat(data, name)) return {};
    return data->data(MimeType(name)).toStdString();
}

}  // namespace platform
