/*
 * Shows the default data fonts as a numbered list and lets the selected one be chosen anew or
 * cleared. Both commands go through EditFont, which hands EditStored a way to read the font, the
 * change itself and a way to write it back. The registry takes and gives the fonts as one array,
 * so a change to one font rewrites them all. The list is filled afresh after each edit and keeps
 * no state that the registry lacks.
 */
#include "apps/shell/config/data_fonts_page.h"

#include <cstring>

#include "libs/commondlg/font_choice.h"
#include "libs/commondlg/font_dialog.h"
#include "libs/datafile/registry.h"

namespace shell {

using namespace platform;

namespace {

constexpr int kBold = 700;

// A column that is empty for places without a font.
template <class Text>
ListColumn<FontRow> OfFont(std::string_view title, Text text) {
    // A face that starts with a zero byte marks a place without a font; text is not called for it,
    // so a leftover height or style never shows.
    return {title, [text](const FontRow& row) { return row.font.face[0] ? CellText(text(row.font)) : std::string(); }};
}

std::string StyleText(const FontRecord& font) {
    std::string text;
    // The order here is the order in the cell. Weight 700 with italic set gives "Bold Italic";
    // weight 400 with nothing set gives an empty text.
    const std::pair<bool, const char*> kStyles[] = {{font.weight >= kBold, "Bold"},
                                                    {font.italic != 0, "Italic"},
                                                    {font.underline != 0, "Underline"},
                                                    {font.strikeOut != 0, "Strikeout"}};
    for (const auto& [isSet, name] : kStyles)
        if (isSet) text.append(text.empty() ? "" : " ").append(name);
    return text;
}

}  // namespace

DataFontsPage::DataFontsPage()
    : ConfigListPage(129),
      m_list(new List<FontRow>(kFonts, {{"Font", &FontRow::number},
                                        OfFont("Name",
                                               [](const FontRecord& font) {
                                                   return std::string(font.face, strnlen(font.face, sizeof font.face));
                                               }),
                                        OfFont("Points", [](const FontRecord& font) { return PointsOf(font.height); }),
                                        OfFont("Style", StyleText)})) {
    const auto edit = [this] {
        EditFont([this](FontRecord& font) {
            CLxCmnDlgFontSel dialog(font, this);
            dialog.ShowColor(false);
            return dialog.exec() == QDialog::Accepted;
        });
    };
    const auto clear = [this] {
        // The font is emptied before the question is asked. That touches just the copy in hand:
        // the array that goes to the registry changes in write alone, and the answer is what this
        // function returns.
        EditFont([](FontRecord& font) {
            font = {};
            return SaysYes("Are you sure you want to clear this font?", "Clear Font");
        });
    };
    // Tests the selection before the face, as there may be no selected row. A place without a font
    // has nothing to clear.
    const auto hasFont = [this] { return m_list->Selected() && m_list->Selected()->font.face[0]; };
    SetList(*m_list,
            {{kEdit, "&Edit Font", edit, Qt::Key_Return, HasRow()},
             {kClear, "&Clear Font", clear, Qt::Key_Delete, hasFont}},
            [this] { ShowFonts(); });
}

void DataFontsPage::ShowFonts() {
    std::array<FontRecord, 16> fonts{};
    CLxRegistry::GetDefaultDataFonts(fonts);
    std::vector<FontRow> rows;
    // The size is read before the row is added, so the numbers run from 1 to 16.
    for (const FontRecord& font : fonts) rows.push_back({static_cast<int>(rows.size()) + 1, font});
    ShowRows(*m_list, std::move(rows));
}

// Needs a selected row, whose number it uses without a test for null; the commands that lead here
// are given conditions for that.
void DataFontsPage::EditFont(const std::function<bool(FontRecord&)>& edit) {
    std::array<FontRecord, 16> fonts{};
    // Row 1 is element 0. The reference stays good when read fills the array again, because the
    // elements are overwritten in place.
    FontRecord& stored = fonts[static_cast<size_t>(m_list->Selected()->number) - 1];
    const auto read = [&](FontRecord& font) {
        CLxRegistry::GetDefaultDataFonts(fonts);
        font = stored;
    };
    // Relies on read having filled the array: one element is replaced and all sixteen are stored,
    // so without it the other fifteen would be written blank.
    const auto write = [&](const FontRecord& font) {
        stored = font;
        ReportWriting(CLxRegistry::SetDefaultDataFonts(fonts), "Default Data Fonts");
    };
    EditStored<FontRecord>(read, edit, write);
    ShowFonts();
}

}  // namespace shell
