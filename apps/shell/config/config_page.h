// The bases of the pages of the System Configuration. Administrators change them; others see what is set.
#pragma once

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <string_view>
#include <vector>

#include <sys/stat.h>

#include "platform/base/prompt.h"
#include "platform/service/system_services.h"
#include "platform/window/lists.h"
#include "platform/window/pages.h"

namespace shell {

void TellRights();  // that one has to be an administrator

// Says so when something could not be written below that key of the suite.
void ReportWriting(bool isWritten, std::string_view key = {});

// Others may store settings while a person edits them. `members` go together: where he has left them as they were
// shown, they become what is stored now.
template <class Settings, class... Member>
void KeepOthers(Settings& edited, const Settings& shown, const Settings& now, Member... members) {
    if (((edited.*members == shown.*members) && ...)) ((edited.*members = now.*members), ...);
}

bool ReplacesOthers();  // asks whether what others have stored is to go

// As above for what only administrators change: where somebody else has changed it as well, he is asked whose is to
// stay.
template <class Settings, class... Member>
void KeepOthersOrAsk(Settings& edited, const Settings& shown, const Settings& now, Member... members) {
    const auto differ = [&](const Settings& one, const Settings& other) {
        return ((one.*members != other.*members) || ...);
    };
    const bool isContested = differ(edited, shown) && differ(now, shown) && differ(now, edited);
    KeepOthers(edited, isContested && !ReplacesOthers() ? edited : shown, now, members...);
}

// Has the person edit settings as they are stored now. False when nothing came of it.
template <class Settings>
bool EditStored(const std::function<void(Settings&)>& read, const std::function<bool(Settings&)>& edit,
                const std::function<void(const Settings&)>& write) {
    Settings shown, now;
    read(shown);
    Settings edited = shown;
    if (!edit(edited) || edited == shown) return false;
    read(now);
    if (now != shown && !ReplacesOthers()) return false;
    write(edited);
    return true;
}

// One of the inputs, outputs or sensors of this computer, which count from 1.
template <class Settings>
struct NumberedRow {
    int number;
    Settings settings;
};

template <class Settings>
struct NumberedSettings {
    int count;
    std::string_view key;  // below which they are stored
    bool (*read)(int number, Settings& settings);
    bool (*write)(int number, const Settings& settings);
    bool (*edit)(int number, Settings& settings, QWidget* parent);
};

class ConfigPage : public platform::Page {
public:
    explicit ConfigPage(int number) : Page(number), m_isAdministrator(platform::IsAdministrator()) {}

protected:
    // Whoever is no administrator cannot use these, and is told why by a click on one.
    void AddAdminControls(std::initializer_list<int> numbers);
    void EnableAdminControl(int number, bool enable);

    // Asks about a folder that isn't there, or where operators and services lack the right: see OperatorsMay.
    bool MayUse(std::string_view what, const std::string& folder, mode_t right);

    // The sign service reads what has changed only when it starts.
    void OutdateSignService();

    void mousePressEvent(QMouseEvent* event) override;

private:
    bool m_isAdministrator;
    std::vector<int> m_adminControls;
};

// A page around a list, with buttons beside it for what can be done there.
class ConfigListPage : public ConfigPage {
public:
    void Enter() override;

protected:
    struct Action {
        int number;
        std::string_view text;
        std::function<void()> run;
        Qt::Key key = Qt::Key_unknown;  // that does it in the list; a double click does what Return does
        std::function<bool()> isPossible = [] { return true; };  // for an administrator
    };

    using ConfigPage::ConfigPage;

    // Rows stand in the order given, and one is selected at a time. `show` brings what is stored into the list, now and
    // each time the page comes to the front.
    void SetList(platform::ListView& list, std::vector<Action> actions, std::function<void()> show);

    // For a list of settings that the sign service reads. A button offers to edit the selected ones.
    template <class Settings>
    void SetNumberedList(platform::List<NumberedRow<Settings>>& list, int button, std::string_view text,
                         NumberedSettings<Settings> all) {
        const auto show = [=, this, &list] {
            std::vector<NumberedRow<Settings>> rows;
            for (int number = 1; number <= all.count; ++number) {
                rows.push_back({number, {}});
                all.read(number, rows.back().settings);
            }
            ShowRows(list, std::move(rows));
        };
        const auto edit = [=, this, &list] {
            const int number = list.Selected()->number;
            const bool isChanged = EditStored<Settings>(
                [=](Settings& settings) { all.read(number, settings); },
                [=, this](Settings& settings) { return all.edit(number, settings, this); },
                [=](const Settings& settings) { ReportWriting(all.write(number, settings), all.key); });
            if (isChanged) OutdateSignService();
            show();
        };
        SetList(list, {{button, text, edit, Qt::Key_Return, HasRow()}}, show);
    }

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
    std::function<void()> m_show;
};

}  // namespace shell
