// Categories give cells their colours.
#pragma once

#include <string>

#include "apps/display/cell_button.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/display_config.h"

namespace display {

// Where the operator makes categories and chooses their colours. Cancel drops every change.
class CLxDsplyDlgCategories : public CLxCmnDialog {
public:
    explicit CLxDsplyDlgCategories(QWidget* parent = nullptr);

    void accept() override;

private:
    int Selected() const;  // -1 for none
    void FillCategoryList(int selected);
    void UpdateExample();
    void Add();
    void Delete();
    void ChooseColor(bool isText);
    void ResetColors();

    CLxFileDCConfig m_config;
    CLxDsplyCellButton* m_example;
};

// Where a category is chosen for a cell.
class CLxDsplyDlgCellCategory : public CLxCmnDialog {
public:
    CLxDsplyDlgCellCategory(const CLxFileDCConfig& categories, std::string category, QWidget* parent = nullptr);

    std::string m_strCategory;  // after OK the chosen one, or "<Default Button>"

    bool SaveData() override;
};

}  // namespace display
