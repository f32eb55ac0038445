// The bases of the pages of the System Configuration. Administrators change them; others see what is set.
#pragma once

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <string_view>
#include <vector>

#include "platform/base/prompt.h"
#include "platform/service/system_services.h"
#include "platform/window/lists.h"
#include "platform/window/pages.h"

namespace shell {

void TellRights();  // that one has to be an administrator

// Says so when something could not be written below that key of the suite.
void ReportWriting(bool isWritten, std::string_view key = {});

class ConfigPage : public platform::Page {
public:
    explicit ConfigPage(int number) : Page(number), m_isAdministrator(platform::IsAdministrator()) {}

protected:
    // Whoever is no administrator cannot use these, and is told why by a click on one.
    void AddAdminControls(std::initializer_list<int> numbers);
    void EnableAdminControl(int number, bool enable);

    // The sign service reads what has changed only when it starts.
    void OutdateSignService();

    void mousePressEvent(QMouseEvent* event) override;

private:
    bool m_isAdministrator;
    std::vector<int> m_adminControls;
};

// A page around a list, with buttons beside it for what can be done there.
class ConfigListPage : public ConfigPage {
protected:
    struct Action {
        int number;
        std::string_view text;
        std::function<void()> run;
        Qt::Key key = Qt::Key_unknown;  // that does it in the list; a double click does what Return does
        std::function<bool()> isPossible = [] { return true; };  // for an administrator
    };

    using ConfigPage::ConfigPage;

    // Rows stand in the order given, and one is selected at a time.
    void SetList(platform::ListView& list, std::vector<Action> actions);

    // For actions that need a selected row.
    std::function<bool()> HasRow() const {
        return [this] { return m_list->SelectedRow() >= 0; };
    }

    // One row is selected whenever there is one.
    template <class Record>
    void ShowRows(platform::List<Record>& list, std::vector<Record> rows) {
        const int selected = list.SelectedRow();
        list.SetRows(std::move(rows));
        if (list.SelectedRow() < 0 && list.RowCount() > 0) list.SelectRow(std::clamp(selected, 0, list.RowCount() - 1));
        EnableActions();
    }

    void EnableActions();  // after a change that is none of the selection

private:
    platform::ListView* m_list = nullptr;
    std::vector<Action> m_actions;
};

}  // namespace shell
