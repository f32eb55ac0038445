/*
 * Shows name, size and lamp technology of the watched sign in a modal dialog. The texts are made
 * once, so they stay as they were when it opened.
 */
#include "apps/viewers/monitor/sign_info.h"

#include <QLabel>

#include "libs/commondlg/cmn_dialog.h"
#include "platform/base/text.h"

namespace monitor {

using namespace platform;

void ShowSignInfo(const MonitorView& view, QWidget* parent) {
    const SignSetup& sign = view.setup;
    CLxCmnDialog dialog(211, "Sign Information", parent);
    // color and pixelTech are indexes into tables of names, so a new value needs an entry there.
    dialog.SetContents(Form({
                           {"Sign Name", Make<QLabel>(1001, view.watched.sign)},
                           {"Matrix Size", Make<QLabel>(1002, Format("%d Rows x %d Columns", sign.rows, sign.columns))},
                           {"Color Technology", Make<QLabel>(1003, kSignColorTitles[sign.color])},
                           {"PIxel Technology", Make<QLabel>(1004, kPixelTechNames[sign.pixelTech])},
                       }),
                       {kOk});
    dialog.exec();
}

}  // namespace monitor
