/*
 * Lists the files that match a pattern and hands back the name of the selected one. ShowData
 * starts the reading in the background and fills the list when it is done; SaveData takes over the
 * selection. Both share m_isRead, which tells whether the list can be relied on yet.
 */
#include "libs/commondlg/files/pick_file_dialog.h"

#include <QListWidget>
#include <vector>

#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/window/posted_calls.h"

namespace {

constexpr int kFiles = 1062;

std::vector<std::string> NamesLike(const std::string& pattern) {
    std::vector<std::string> names;
    CLxFiles::FindFiles(names, pattern, false);
    return names;
}

}  // namespace

CLxCmnDlgSelectFile::CLxCmnDlgSelectFile(std::string_view pattern, QWidget* parent)
    : CLxCmnDlgDllBase(156, "Select File", parent), m_strPattern(pattern) {
    auto* list = platform::Make<QListWidget>(kFiles);
    list->setUniformItemSizes(true);
    connect(list, &QListWidget::itemDoubleClicked, this, [this] { accept(); });
    SetContents(platform::Column({list}));
    resize(320, 360);
    // Differs from the title, so that another dialog called "Select File" does not share the
    // position.
    RememberPlaceAs("Select File Name");
}

void CLxCmnDlgSelectFile::ShowData() {
    m_isRead = false;
    // The pattern is copied, so the background work does not touch the dialog.
    auto read = [pattern = m_strPattern] { return NamesLike(pattern); };
    platform::InBackground(this, read, [this](const std::vector<std::string>& names) {
        auto* list = Control<QListWidget>(kFiles);
        list->clear();
        for (const std::string& name : names) {
            list->addItem(platform::ToQt(name));
            if (platform::EqualNoCase(name, m_strFile)) list->setCurrentRow(list->count() - 1);
        }
        m_isRead = true;
    });
}

// Before the files are there nobody has chosen another one.
bool CLxCmnDlgSelectFile::SaveData() {
    if (!m_isRead) return true;
    const auto selected = Control<QListWidget>(kFiles)->selectedItems();
    // Without a selection the name is cleared, also when the file named at first was not in the
    // list.
    m_strFile = selected.empty() ? std::string() : platform::FromQt(selected.constFirst()->text());
    return true;
}
