// The pictures of a template, one in each row. A picture that is chosen in an empty row joins the others.
#pragma once

#include <string>
#include <vector>

#include "apps/designer/import_template/template_file.h"
#include "platform/window/grid_list.h"
#include "platform/window/lists.h"

namespace designer {

struct TemplateRow : CLxTemplateEntry {
    int number = 0;
    bool isEmpty = true;
};

// Where the next picture lies that is as large as the last one.
enum class AutoPosition { None, Right, Below };

class CTemplateGridCtrl : public platform::List<TemplateRow, platform::CGridListCtrl> {
public:
    explicit CTemplateGridCtrl(int number);

    AutoPosition autoPosition = AutoPosition::Right;

    std::vector<CLxTemplateEntry> Entries() const;  // from the top, as they cover each other
    void SetEntries(const std::vector<CLxTemplateEntry>& entries);
    void DeleteSelected();  // their rows stay, empty

    void SetModified(bool isModified) { m_isModified = isModified; }
    bool IsModified() const { return m_isModified; }

protected:
    void EditCell(int item, int column) override;
    void EndEditCell(int item, int column, const std::optional<std::string>& text) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void ChoosePicture(int row);

    bool m_isModified = false;
};

}  // namespace designer
