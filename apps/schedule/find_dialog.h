// Finds and replaces the files, times and dates of a schedule. It stays open beside the list.
#pragma once

#include <QComboBox>
#include <QMenu>
#include <QPushButton>

#include "apps/schedule/search.h"
#include "apps/schedule/text_history.h"
#include "libs/commondlg/cmn_dialog.h"

namespace schedule {

class CLxSchedView;

class FindDialog : public CLxCmnDialog {
public:
    explicit FindDialog(CLxSchedView& list);
    ~FindDialog() override;

private:
    // What is looked for, or what takes its place: a text, its history, and a menu that helps to write it.
    struct Side {
        QComboBox* text;
        QPushButton* arrow;
        const char* history;
    };

    void ShowHistories();
    void Keep(const Side& side) const;
    int Column() const;
    std::string ColumnName() const;
    static std::string TextOf(const Side& side);

    void OpenMenu(const Side& side);
    bool eventFilter(QObject* object, QEvent* event) override;

    bool Begin();
    void FindNext();
    bool ReplaceFound(int row);
    void Replace();
    void ReplaceAll();
    void Select(int row);

    CLxSchedView& m_list;
    Search m_search;
    QComboBox* m_column;
    Side m_find, m_replace;
};

}  // namespace schedule
