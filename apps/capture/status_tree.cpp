#include "apps/capture/status_tree.h"

#include <vector>

#include "libs/asking/ask_service.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/window/controls.h"
#include "platform/window/icons.h"

namespace captureeditor {

using platform::ToQt;

namespace {

constexpr char kFileIcon[] = "<path d='M3.5 1.5h6l3 3v10h-9zM9.5 1.5v3h3'/>";
constexpr char kInputIcon[] = "<path d='M1.5 8h9M7.5 5l3 3-3 3M13.5 3v10'/>";
constexpr char kOutputIcon[] = "<path d='M2.5 3v10M5.5 8h9M11.5 5l3 3-3 3'/>";
constexpr char kErrorIcon[] =
    "<path d='M8 1.5l7 13h-14z' fill='#c62828' stroke='#c62828'/><path d='M8 6v4.5M8 12.4v.2' stroke='#ffffff'/>";

void AddStatus(QTreeWidgetItem& file, const std::string& status, const char* icon) {
    auto* item = new QTreeWidgetItem(&file, {ToQt(status)});
    item->setIcon(0, platform::LineIcon(platform::StartsWithNoCase(status, "ERR") ? kErrorIcon : icon));
    item->setToolTip(0, ToQt(status));
}

struct Statuses {
    std::string input = "Error: Could not get input status";
    std::vector<std::string> outputs = {"Error: Could not get output status"};
};

}  // namespace

CLxCRtdStatusTree::CLxCRtdStatusTree() {
    platform::SetNumber(*this, kNumber);
    setHeaderHidden(true);
    setColumnCount(1);
}

void CLxCRtdStatusTree::Refresh() {
    m_files.Change();
    clear();
    std::vector<std::string> files;
    CLxRegistry::GetActiveCRtdFiles(files);
    for (const std::string& file : files) {
        auto* item = new QTreeWidgetItem(this, {ToQt(file)});
        item->setIcon(0, platform::LineIcon(kFileIcon));
        item->setToolTip(0, ToQt(file));
        Ask(topLevelItemCount() - 1, file);
    }
    if (files.empty()) (new QTreeWidgetItem(this, {ToQt("No Active Files")}))->setFlags(Qt::NoItemFlags);
}

void CLxCRtdStatusTree::Ask(int index, const std::string& file) {
    AskService(
        m_files,
        [file](CLxCRtdClient& service, Statuses& statuses) {
            std::string input;
            std::vector<std::string> outputs;
            if (service.GetInputStatus(file, input)) statuses.input = input;
            if (service.GetOutputStatus(file, outputs)) statuses.outputs = outputs;
            return true;
        },
        [this, index](const Statuses& statuses) {
            QTreeWidgetItem& item = *topLevelItem(index);
            AddStatus(item, statuses.input, kInputIcon);
            for (const std::string& output : statuses.outputs) AddStatus(item, output, kOutputIcon);
            item.setExpanded(true);
        });
}

bool CLxCRtdStatusTree::IsFileSelected() const {
    return currentItem() && !currentItem()->parent() && currentItem()->flags() != Qt::NoItemFlags;
}

std::string CLxCRtdStatusTree::SelectedFile() const {
    return IsFileSelected() ? platform::FromQt(currentItem()->text(0)) : std::string();
}

}  // namespace captureeditor
