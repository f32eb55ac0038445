// Where the operator puts pages together: groups of ten places, each for a page.
#pragma once

#include <array>
#include <string>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/files/display_files_dialog.h"
#include "libs/datafile/display_config.h"
#include "platform/window/commands.h"
#include "platform/window/lists.h"

namespace display {

// Chooses a page by its name, or names a new one.
class CLxDsplyDlgPageName : public CLxCmnDialog {
public:
    explicit CLxDsplyDlgPageName(std::string name, QWidget* parent = nullptr);

    std::string m_strName;
    bool m_bNew = false;  // after OK: there is no such page yet

    bool SaveData() override;
};

// A place of a group; empty texts where there is no page.
using PagePlace = std::array<std::string, 9>;

class CLxDsplyDlgPageConfig : public CLxCmnDialog {
public:
    explicit CLxDsplyDlgPageConfig(QWidget* parent = nullptr);

private:
    void FillGroups();
    void FillPages();
    void GroupChosen();
    void SetGroup(const std::string& name);
    void AddNewGroup();

    std::string Group();  // a computer without any gets one with its first page
    int SelectedPlace() const;
    std::string SelectedPage() const;
    void AddNewPage();
    void LoadPage();
    void ClearPage();
    void EditPageProperties(const std::string& page, bool isNew);
    void Put(const std::string& page);
    void ManageFiles(LX_DSPLYFM_MODE mode);

    CLxFileDCConfig m_config;
    platform::List<PagePlace>* m_pages;
    platform::Commands m_commands;
};

}  // namespace display
