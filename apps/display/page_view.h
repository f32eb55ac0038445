// A page of cells, each of which plays something at a click, and what the operator does with them.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "apps/display/cell_grid.h"
#include "apps/display/display_pages.h"
#include "apps/display/operated_sign.h"
#include "apps/display/previewer.h"
#include "platform/window/commands.h"
#include "platform/window/posted_calls.h"

namespace display {

class PageView : public CellGrid, public platform::CommandTarget {
public:
    struct Console {
        OperatedSign& sign;
        Previewer& previewer;
        std::function<void(const std::string& path)> runScript;
        std::function<void()> focusMoved;
        std::function<void(const std::string& path)> showProperties;
    };
    explicit PageView(Console console);

    void ShowPage(std::shared_ptr<DisplayPage> page);
    void ReadCategories() { ShowPage(m_page); }
    const std::string& Interface() const { return m_page->file.GetInterfaceName(); }
    std::string Description() const;  // of the cell that has the focus

protected:
    void CellClicked(int cell) override;
    void FocusMoved() override { m_console.focusMoved(); }
    void CellDropped(int from, int to, bool isCopy) override;

private:
    SCell Read(int cell) const;
    bool Write(int number, SCell cell);
    bool MayLose(int number, const char* how) const;
    // And what the window says of the one in focus. A failure to write it is for the operator to read.
    void ShowCell(int cell, const char* failure = nullptr);
    void FillCell(int cell);

    void Execute(int cell, SendKind kind);
    void Preview();
    void EditCell();
    void EditScriptCell();
    void ChooseCategory();
    void PasteCell();
    void VerifyPage();
    void Verify(std::vector<SCell> cells, std::function<void(const std::vector<bool>&)> show,
                std::function<void(const std::string&)> failed);

    const Console m_console;
    CLxFileDCConfig m_categories;
    std::shared_ptr<DisplayPage> m_page;
    platform::Topic m_shown{this};  // the cells as they were read: others may change them before the page is back
};

}  // namespace display
