// Data that the programs of the suite hand to each other by clipboard and by dragging, in formats with names of their
// own. Texts and pictures go as Qt has them, beside these.
//
//     auto* data = new QMimeData;
//     AddFormat(*data, "CF_LXGROUPINFO", bytes);
//     QGuiApplication::clipboard()->setMimeData(data);
#pragma once

#include <QMimeData>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

void AddFormat(QMimeData& data, std::string_view name, std::string_view bytes);
bool HasFormat(const QMimeData* data, std::string_view name);
std::optional<std::string> ReadFormat(const QMimeData* data, std::string_view name);

}  // namespace platform
