#include "apps/shell/config/name_dialog.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/fields.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/window/path_edit.h"
#include "platform/window/prompts.h"

namespace shell {

using namespace platform;

namespace {

constexpr int kName = 1001, kBrowse = 1002;
constexpr size_t kLongestName = 64, kLongestPath = 255;

}  // namespace

std::optional<std::string> AskForName(const NameQuestion& question, QWidget* parent) {
    CLxCmnDialog dialog(111, question.caption, parent);
    std::string name = question.name;
    QLineEdit* edit = question.isFolder ? Make<PathEdit>(kName) : Make<QLineEdit>(kName);
    edit->setMinimumWidth(edit->fontMetrics().averageCharWidth() * 50);
    auto* row = Row({edit});
    if (question.isFolder) row->addWidget(Make<QPushButton>(kBrowse, "&Browse"));
    dialog.SetContents(Column({LabelOf(question.prompt, edit), row, Stretch()}));
    dialog.Bind(kName, name, question.isFolder ? kLongestPath : kLongestName);
    if (question.isFolder) {
        dialog.OnClick(kBrowse, [&] {
            std::string data;
            CLxRegistry::GetDataPath(data);
            BrowseForFolder(*edit, "Select File Server", data);
        });
    }
    if (dialog.exec() != QDialog::Accepted) return std::nullopt;
    name = Trim(name);
    return name.empty() ? std::nullopt : std::optional(name);
}

}  // namespace shell
