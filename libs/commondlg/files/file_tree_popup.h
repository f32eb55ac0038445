// A tree of servers, sign folders, libraries and sequences that drops down below a control:
//
//     CLxCmnDlgLxFileTree popup(this, settingsKey);
//     popup.SetSignDirectory(rows, columns, color, pixelTech);
//     popup.OnChosen([this](const std::string& path) { Open(path); });
//     popup.ShowBelow(*m_button);
//
// It goes when the person chooses a file or clicks elsewhere. Its lower edge can be dragged.
#pragma once

#include <QFrame>
#include <functional>
#include <string>
#include <string_view>

#include "common/sign_types.h"
#include "libs/commondlg/branch_tree.h"
#include "libs/commondlg/files/file_branches.h"

class CLxCmnDlgLxFileTree : public QFrame {
public:
    // The height is kept under that key of the user's settings, unless it is empty.
    explicit CLxCmnDlgLxFileTree(QWidget* parent, std::string_view settingsKey = {});

    void SetSignDirectory(int rows, int columns, tag_LX_SIGN_COLOR color, tag_LX_PIXEL_TECH pixelTech);
    void OnChosen(std::function<void(const std::string& path)> chosen) { m_chosen = std::move(chosen); }

    void ShowBelow(const QWidget& control);

    std::string GetSelectedFile() const;  // empty unless it is a file
    void SetSelectedFile(std::string_view path);

protected:
    void hideEvent(QHideEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;  // of the lower edge

private:
    int StoredHeight() const;
    void Choose();

    const std::string m_settingsKey;
    SignFilter m_filter;
    BranchTree* m_tree;
    QWidget* m_edge;
    std::function<void(const std::string&)> m_chosen = [](const std::string&) {};
};
