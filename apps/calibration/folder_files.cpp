/*
 * Builds the row in which a folder is chosen, and fills a list with files found in the background.
 * A dialog calls ShowFiles again when the folder changes, and the topic ties the results to the
 * latest request.
 */
#include "apps/calibration/folder_files.h"

#include <QLineEdit>
#include <QToolButton>
#include <utility>

#include "platform/window/controls.h"
#include "platform/window/layout.h"
#include "platform/window/path_edit.h"
#include "platform/window/prompts.h"

namespace calibration {

using platform::Make;

QHBoxLayout* MakeFolderRow(int path, int browse) {
    auto* folder = Make<platform::PathEdit>(path);
    auto* button = Make<QToolButton>(browse, "...");
    button->setToolTip(platform::ToQt("Select a folder"));
    QObject::connect(button, &QToolButton::clicked, folder,
                     [folder] { platform::BrowseForFolder(*folder, "Select Calibration Folder"); });
    return platform::Row({{folder, 1}, button});
}

void ShowFiles(QListWidget* list, platform::Topic& topic, std::function<std::vector<platform::FileInfo>()> find) {
    // Comes before the new search starts, so that an older one still running no longer counts.
    topic.Change();
    list->clear();  // those of another folder can no more be chosen
    platform::InBackground(topic, std::move(find), [list](const std::vector<platform::FileInfo>& found) {
        for (const platform::FileInfo& file : found) list->addItem(platform::ToQt(file.name));
        // Does nothing harmful when no file was found: the list then has no current row.
        list->setCurrentRow(0);
    });
}

}  // namespace calibration
