// Windows beside the program's own: the corrections as a picture, and all commands with their keys.
#pragma once

#include <functional>

#include "apps/calibration/cal_document.h"
#include "libs/bulbview/bulb_view.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/hot_keys.h"
#include "platform/window/lists.h"

namespace calibration {

// Each lamp in the colour that its corrections make as numbers. Modules that were corrected otherwise stand out.
class CDlgBitmapView : public CLxCmnDialog {
public:
    explicit CDlgBitmapView(QWidget* parent);
    void SetBits(const CLxCalDocument& document);

private:
    void Zoom(int step);

    BulbView* const m_view = new BulbView;
    SignSize m_size;
};

class CDlgCommands : public CLxCmnDialog {
public:
    CDlgCommands(QWidget* parent, const HotKeys& keys, bool& isKeyboardEnabled, std::function<void(int command)> run);
    void FillCommandList();

private:
    struct Row {
        std::string name;
        std::string key;
        int command = 0;
    };
    void SaveCommandList();

    const HotKeys& m_hotKeys;
    platform::List<Row>* m_list;
    platform::KeyFilter m_keys;
};

}  // namespace calibration
