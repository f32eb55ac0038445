// A base for dialogs whose controls fall into pages, one of which shows at a time. Tabs choose it, or radio buttons
// that stand anywhere in the dialog.
#pragma once

#include <QGroupBox>
#include <QStackedWidget>
#include <QTabWidget>
#include <string_view>
#include <vector>

#include "libs/commondlg/cmn_dialog.h"

class CLxCmnDlgTabbed : public CLxCmnDlgDllBase {
public:
    enum class Choice { Tabs, RadioButtons };
    CLxCmnDlgTabbed(int number, std::string_view title, QWidget* parent, Choice choice);

    // Where the pages show; goes into the contents.
    QWidget* PageArea() const;

    int AddPage(std::string_view caption, QLayout* controls);  // gives its index

    // False without such a page. While no button is chosen no page shows.
    bool SetPageRadio(int page, int radioButton);

private:
    QTabWidget* m_tabs = nullptr;  // with tabs

    QGroupBox* m_group = nullptr;       // with radio buttons
    QStackedWidget* m_pages = nullptr;  // an empty one first
    std::vector<QString> m_captions;
};
