/*
 * Builds the form for a quick message, with the installed font faces to choose from and limits on
 * the rows and columns; it does not read the values back.
 */
#include "libs/commondlg/quick_message_dialog.h"

#include <QComboBox>
#include <QLineEdit>

#include "libs/commondlg/files/sign_folders.h"
#include "platform/picture/font.h"
#include "platform/window/spin_box.h"

using platform::Make;
using platform::SpinBox;

namespace {

// Each control is made with its own number, by which it can be found in the dialog.
constexpr int kRows = 1014, kColumns = 1015, kFont = 1016, kMessage = 1017;

}  // namespace

CLxCmnDlgQuickMsg::CLxCmnDlgQuickMsg(QWidget* parent) : CLxCmnDlgDllBase(104, "Quick Message", parent) {
    auto* fonts = Make<QComboBox>(kFont);
    for (const platform::FontFace& face : platform::FontFaces()) fonts->addItem(platform::ToQt(face.name));
    auto* rows = Make<SpinBox>(kRows);
    rows->SetStepRange(kLeastRows, kMostRows);
    auto* columns = Make<SpinBox>(kColumns);
    columns->SetStepRange(kLeastColumns, kMostColumns);
    // The stretch takes the spare height, so the fields stay together at the top.
    SetContents(platform::Column({
        platform::Form(
            {{"&Message:", Make<QLineEdit>(kMessage)}, {"&Font", fonts}, {"&Rows", rows}, {"&Cols", columns}}),
        platform::Stretch(),
    }));
}
