/*
 * Lets the user set the fonts of a data frame and the template of each input, in two lists. The
 * buttons and activated rows lead to a dialog or straight to SetFont and SetTemplate, which write
 * to the frame, report the change and refill both lists from it. The selected row is the index of
 * the font or input, so ShowLists has to run, as it does in Enter, before a handler reads a row.
 */
#include "apps/designer/properties/data_frame_page.h"

#include <QListWidget>
#include <QPushButton>
#include <algorithm>

#include "apps/designer/fields/field_values.h"
#include "libs/commondlg/files/pick_file_dialog.h"
#include "libs/commondlg/font_choice.h"
#include "libs/commondlg/font_dialog.h"
#include "libs/datafile/registry.h"
#include "libs/playback/field_place.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kFonts = 2642, kSelectFont = 2645, kClearFont = 2647;
constexpr int kTemplates = 2643, kSelectTemplate = 2646, kClearTemplate = 2649, kUpdateItems = 2648;

// One row is always selected.
void ShowLines(QListWidget& list, const std::vector<std::string>& lines) {
    // Clearing the list loses its current row, so the row is read first. A list that is still
    // empty gives -1, which becomes row 0.
    const int row = std::max(list.currentRow(), 0);
    list.clear();
    for (const std::string& line : lines) list.addItem(ToQt(line));
    list.setCurrentRow(row);
}

}  // namespace

// A face that starts with a zero byte marks the font as not in use: number 0 then gives just "
// 1:".
std::string FontLine(int number, const FontRecord& font) {
    std::string line = Format("%2d:", number + 1);
    if (font.face[0] == 0) return line;
    // The precision ends the face at the size of its array, so a name may fill the array without a
    // closing zero. A style that is off still leaves its space in the line.
    return line + Format(" %.*s  %d  %s %s %s %s", static_cast<int>(sizeof font.face), font.face, PointsOf(font.height),
                         font.weight >= 700 ? "Bold" : "", font.italic ? "Italic" : "",
                         font.underline ? "Underline" : "", font.strikeOut ? "Strikeout" : "");
}

CLxPPDataFrameParams::CLxPPDataFrameParams(CLxeditView& view, CLxDataFrame& frame)
    : FramePage(1224, view, frame), m_frame(frame) {
    auto* fonts = Make<QListWidget>(kFonts);
    auto* templates = Make<QListWidget>(kTemplates);
    const auto withButtons = [](QWidget* list, QLayout* buttons) { return Row({{list, 1}, buttons}); };
    SetContents(Column({
        {Group("Data Frame Fonts", withButtons(fonts, Column({Make<QPushButton>(kSelectFont, "Select"),
                                                              Make<QPushButton>(kClearFont, "Clear"), Stretch()}))),
         1},
        {Group("Input Template List",
               withButtons(templates, Column({Make<QPushButton>(kSelectTemplate, "Select"),
                                              Make<QPushButton>(kClearTemplate, "Clear"),
                                              Make<QPushButton>(kUpdateItems, "Update Item#'s"), Stretch()}))),
         1},
    }));
    OnClick(kSelectFont, [this] { ChooseFont(); });
    OnClick(kClearFont, [this] { SetFont({}); });
    OnClick(kSelectTemplate, [this] { ChooseTemplate(); });
    OnClick(kClearTemplate, [this] { SetTemplate({}); });
    OnClick(kUpdateItems, [this] { UpdateItems(); });
    connect(fonts, &QListWidget::itemActivated, this, [this] { ChooseFont(); });
    connect(templates, &QListWidget::itemActivated, this, [this] { ChooseTemplate(); });
    // Both lists end in the same column.
    Control<QWidget>(kSelectFont)->setMinimumWidth(Control<QWidget>(kUpdateItems)->sizeHint().width());
}

// Unused fonts and inputs get a line too, because the setters take the row for the index: the row
// shown as "Font 3" is fonts[2].
void CLxPPDataFrameParams::ShowLists() {
    std::vector<std::string> fonts, templates;
    for (int i = 0; i < static_cast<int>(kDataFonts); ++i)
        fonts.push_back("Font " + FontLine(i, m_frame.DataHdr()->fonts[i]));
    for (int i = 0; i < kDataInputs; ++i)
        templates.push_back(Format("Input %d: ", i + 1).append(m_frame.GetPtrToTemplateName(i)));
    ShowLines(*Control<QListWidget>(kFonts), fonts);
    ShowLines(*Control<QListWidget>(kTemplates), templates);
}

void CLxPPDataFrameParams::SetFont(const FontRecord& font) {
    m_frame.DataHdr()->fonts[Control<QListWidget>(kFonts)->currentRow()] = font;
    Changed();
    ShowLists();
}

void CLxPPDataFrameParams::SetTemplate(const std::string& name) {
    m_frame.SetTemplateName(Control<QListWidget>(kTemplates)->currentRow(), name);
    Changed();
    ShowLists();
}

// The dialog works on a copy, so a cancelled choice leaves the frame as it was.
void CLxPPDataFrameParams::ChooseFont() {
    FontRecord font = m_frame.DataHdr()->fonts[Control<QListWidget>(kFonts)->currentRow()];
    CLxCmnDlgFontSel dialog(font, this);
    dialog.ShowColor(false);
    if (dialog.exec() == QDialog::Accepted) SetFont(font);
}

void CLxPPDataFrameParams::ChooseTemplate() {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    CLxCmnDlgSelectFile dialog(folder + "\\*.itf", this);
    // The name in use goes in here, and after OK the chosen one is read from the same member.
    dialog.m_strFile = m_frame.GetPtrToTemplateName(Control<QListWidget>(kTemplates)->currentRow());
    if (dialog.exec() == QDialog::Accepted) SetTemplate(dialog.m_strFile);
}

// The frame counts as changed even if the report is empty. The lists show no item numbers, so they
// are not refilled.
void CLxPPDataFrameParams::UpdateItems() {
    const std::string report = UpdateItemNumbers(m_frame, Control<QListWidget>(kTemplates)->currentRow());
    Changed();
    if (!report.empty()) Ask({report});
}

}  // namespace designer
