/*
 * Holds two dialogs: one edits the list of categories and their colours, the other picks a
 * category for a cell. The editor works on its own m_config, and accept writes that out. Changes
 * to the list go through FillCategoryList, changes to colours through UpdateExample, so that list,
 * example and buttons keep in step with m_config.
 */
#include "apps/display/categories_dialog.h"

#include <QColorDialog>
#include <QListWidget>
#include <QPushButton>
#include <algorithm>

#include "libs/commondlg/enter_text_dialog.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/layout.h"
#include "platform/window/stored_color.h"

namespace display {

using platform::Ask;
using platform::FromQt;
using platform::Make;
using platform::ToQt;

namespace {

// Both dialogs use kList for their list; the numbers count up from there, so kAdd is 1002 and
// kExample 1007.
enum Number { kList = 1001, kAdd, kDelete, kBackground, kText, kDefault, kExample };

}  // namespace

CLxDsplyDlgCategories::CLxDsplyDlgCategories(QWidget* parent)
    : CLxCmnDialog(109, "Display Categories", parent), m_example(Make<CLxDsplyCellButton>(kExample, "Cell Name")) {
    auto* list = Make<QListWidget>(kList);
    // The example only shows colours, so the Tab key passes it by.
    m_example->setFocusPolicy(Qt::NoFocus);
    m_example->setMinimumSize(150, 40);
    auto* buttons = platform::Column(
        {Make<QPushButton>(kAdd, "&Add New"), Make<QPushButton>(kDelete, "&Delete"),
         platform::Group("Colors",
                         platform::Column({m_example, Make<QPushButton>(kBackground, "Background"),
                                           Make<QPushButton>(kText, "Text"), Make<QPushButton>(kDefault, "Default")})),
         platform::Stretch()});
    SetContents(platform::Row({{list, 1}, buttons}));
    connect(list, &QListWidget::currentRowChanged, this, [this] { UpdateExample(); });
    OnClick(kAdd, [this] { Add(); });
    OnClick(kDelete, [this] { Delete(); });
    OnClick(kBackground, [this] { ChooseColor(false); });
    OnClick(kText, [this] { ChooseColor(true); });
    OnClick(kDefault, [this] { ResetColors(); });
    resize(440, 400);
    // Comes last, since it looks up the list and the buttons by number.
    FillCategoryList(0);
}

int CLxDsplyDlgCategories::Selected() const {
    return Control<QListWidget>(kList)->currentRow();
}

void CLxDsplyDlgCategories::FillCategoryList(int selected) {
    auto* list = Control<QListWidget>(kList);
    list->clear();
    for (int i = 0; i < m_config.GetNumCategories(); ++i) list->addItem(ToQt(m_config.GetCategoryName(i)));
    // Deleting the last of three leaves two rows, and the minimum of 2 and 1 selects the new last
    // one. An empty list gives -1, which selects none.
    list->setCurrentRow(std::min(selected, list->count() - 1));
    // Needed although a change of row does the same: in a list that is empty from the start the
    // row stays -1 and no signal comes.
    UpdateExample();
}

void CLxDsplyDlgCategories::UpdateExample() {
    m_example->SetColors(ColorsOf(m_config, Selected()));
    // These act on the selected category, so they are off without one; that is what lets their
    // handlers use Selected unchecked.
    for (int button : {kDelete, kBackground, kText, kDefault})
        Control<QPushButton>(button)->setEnabled(Selected() >= 0);
}

void CLxDsplyDlgCategories::Add() {
    const std::string name(platform::Trim(CLxCmnDlgGetString(this).DoGetString("Category Name")));  // as cells store it
    // A name of nothing but blanks is empty after trimming and adds nothing.
    if (name.empty()) return;
    if (m_config.GetCategoryIndex(name) >= 0) {
        Ask({"\"" + name + "\" category already exists."});
        return;
    }
    if (m_config.AddCategory(name) < 0)
        Ask({platform::Format("There is no room for more than %d categories.", CLxFileDCConfig::kMaxCategories)});
    // Selects the last row, also when there was no room for another.
    FillCategoryList(m_config.GetNumCategories() - 1);
}

void CLxDsplyDlgCategories::Delete() {
    const platform::Prompt question{"Delete \"" + m_config.GetCategoryName(Selected()) + "\" category?", "",
                                    platform::PromptIcon::Question, platform::PromptButtons::OkCancel};
    if (Ask(question) != platform::PromptAnswer::Ok) return;
    // Read before the list is filled again, which clears the selection. The same row then shows
    // the category that followed the deleted one.
    const int selected = Selected();
    m_config.DeleteCategory(selected);
    FillCategoryList(selected);
}

void CLxDsplyDlgCategories::ChooseColor(bool isText) {
    const CellColors colors = ColorsOf(m_config, Selected());
    const QColor former = isText ? colors.text : colors.face;
    // An invalid colour means that none has been chosen, and the colour dialog then starts at
    // black.
    const QColor chosen = QColorDialog::getColor(former.isValid() ? former : QColor(Qt::black), this);
    // The dialog was cancelled, so the former colour stays.
    if (!chosen.isValid()) return;
    isText ? m_config.SetCategoryTextColor(Selected(), platform::ToStoredColor(chosen))
           : m_config.SetCategoryBkColor(Selected(), platform::ToStoredColor(chosen));
    UpdateExample();
}

void CLxDsplyDlgCategories::ResetColors() {
    // Both are set back to no colour, which leaves the choice to the button that draws the cell.
    m_config.SetCategoryBkColor(Selected(), CLxFileDCConfig::kNoColor);
    m_config.SetCategoryTextColor(Selected(), CLxFileDCConfig::kNoColor);
    UpdateExample();
}

void CLxDsplyDlgCategories::accept() {
    // If writing fails the dialog stays open with its changes, so that the person can try again or
    // cancel.
    if (m_config.WriteConfigData())
        CLxCmnDialog::accept();
    else
        Ask({"The categories could not be saved."});
}

CLxDsplyDlgCellCategory::CLxDsplyDlgCellCategory(const CLxFileDCConfig& categories, std::string category,
                                                 QWidget* parent)
    : CLxCmnDialog(135, "Select Cell Category", parent), m_strCategory(std::move(category)) {
    auto* list = Make<QListWidget>(kList);
    list->addItem(ToQt(kNoCategory));
    for (int i = 0; i < categories.GetNumCategories(); ++i) list->addItem(ToQt(categories.GetCategoryName(i)));
    // Row 0 is the entry for no category, so index 0 is row 1, and a name that is not found, at
    // -1, lands on row 0. The member is used because the parameter has been moved from.
    list->setCurrentRow(categories.GetCategoryIndex(m_strCategory) + 1);
    connect(list, &QListWidget::itemDoubleClicked, this, [this] { accept(); });
    SetContents(platform::Column({list}));
}

bool CLxDsplyDlgCellCategory::SaveData() {
    // There is a current item even without categories, as the list has at least its first entry.
    m_strCategory = FromQt(Control<QListWidget>(kList)->currentItem()->text());
    return true;
}

}  // namespace display
