/*
 * Gives the configuration pages their common behaviour: controls that work for administrators
 * alone, questions before risky choices, and a list with buttons and keys. Pages register their
 * controls by number; EnableAdminControl combines the wish of the page with the person's rights,
 * and mousePressEvent explains a click on a control that is barred. For a list page, SetList
 * builds the buttons, and each change of the selection runs EnableActions. Entering the page calls
 * the show function that SetList stored, so SetList has to come first.
 */
#include "apps/shell/config/config_page.h"

#include <QMouseEvent>
#include <QPushButton>
#include <QShortcut>

#include "apps/shell/config/config_sheet.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/registry.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/service/opening_notes.h"
#include "platform/window/progress.h"

namespace shell {

using namespace platform;

void TellRights() {
    Warn("You must have Administrator Rights to access these settings!", "Permissions");
}

void ReportWriting(bool isWritten, std::string_view key) {
    if (isWritten) return;
    const std::string path = CLxRegistry::BuildRegistryKey(key);
    Warn(Format("Unable to open registry key <%s>.", path.c_str()));
}

bool ReplacesOthers() {
    return SaysYes("Somebody else has changed these settings, too.\nDo you want to replace that by yours?", "",
                   PromptIcon::Warning, PromptAnswer::No);
}

void ConfigPage::AddAdminControls(std::initializer_list<int> numbers) {
    m_adminControls.insert(m_adminControls.end(), numbers);
    for (int number : numbers) EnableAdminControl(number, true);
}

void ConfigPage::EnableAdminControl(int number, bool enable) {
    auto* control = Control<QWidget>(number);
    control->setEnabled(enable && m_isAdministrator);
    control->setAttribute(Qt::WA_TransparentForMouseEvents, !m_isAdministrator);  // clicks are the page's
}

bool ConfigPage::MayUse(std::string_view what, const std::string& folder, mode_t right) {
    constexpr char kMissing[] = "does not exist.";
    const auto findFault = [=](Progress& progress) -> std::string {
        // A path that can't be turned into a native one, or a progress that reports false, counts
        // as a missing folder.
        const auto native = progress.Report(0, 0, folder) ? NativePath(folder) : std::nullopt;
        if (!native || !Exists(folder)) return kMissing;
        // Rights matter just where the root is shared with other operators; elsewhere a folder
        // that exists is enough.
        const bool isOpen = !IsRootShared() || OperatorsMay(*native, right);
        return isOpen ? "" : "is closed to other operators, and to the services of the signs.";
    };
    // A run that ends without a result is treated as a missing folder, so the person is asked
    // rather than the folder accepted unseen.
    const std::string fault = RunWithProgress(this, "System Configuration", findFault).value_or(kMissing);
    return fault.empty() ||
           SaysYes("The " + std::string(what) + "\n" + folder + "\n" + fault + "\nDo you wish to use it all the same?",
                   "", PromptIcon::Question, PromptAnswer::No);
}

void ConfigPage::OutdateSignService() {
    // A page may stand in a window that is no ConfigSheet; then there is nothing to mark and the
    // call does nothing.
    if (auto* sheet = dynamic_cast<ConfigSheet*>(window())) sheet->OutdateSignService();
}

void ConfigPage::mousePressEvent(QMouseEvent* event) {
    Page::mousePressEvent(event);
    if (m_isAdministrator || event->button() != Qt::LeftButton) return;
    for (int number : m_adminControls) {
        const auto* control = Control<QWidget>(number);
        // The click arrives in the page's coordinates, so its global position is mapped into each
        // control in turn. The first hit ends the search, which keeps it to one message.
        if (!control->rect().contains(control->mapFromGlobal(event->globalPosition().toPoint()))) continue;
        return TellRights();
    }
}

void ConfigListPage::Enter() {
    ConfigPage::Enter();
    m_show();
}

void ConfigListPage::SetList(ListView& list, std::vector<Action> actions, std::function<void()> show) {
    m_list = &list;
    m_actions = std::move(actions);
    m_show = std::move(show);
    list.setSelectionMode(QAbstractItemView::SingleSelection);
    list.setSortingEnabled(false);

    auto* buttons = Column({});
    for (const Action& action : m_actions) {
        auto* button = Make<QPushButton>(action.number, action.text);
        buttons->addWidget(button);
        connect(button, &QPushButton::clicked, this, action.run);
        if (action.key == Qt::Key_unknown) continue;
        std::vector<Qt::Key> keys = {action.key};
        if (action.key == Qt::Key_Return) {
            keys.push_back(Qt::Key_Enter);
            connect(&list, &QAbstractItemView::doubleClicked, button, [button] { button->click(); });
        }
        for (Qt::Key key : keys) {
            // The shortcut works while the list itself has the focus, so Return or a letter typed
            // elsewhere on the page does not start the action.
            auto* shortcut = new QShortcut(key, &list, nullptr, nullptr, Qt::WidgetShortcut);
            // Keys and double clicks go through the button instead of calling run directly.
            // QPushButton ignores click() while it is disabled, so they obey the same rights and
            // conditions as the mouse.
            connect(shortcut, &QShortcut::activated, button, [button] { button->click(); });
        }
    }
    buttons->addStretch();
    SetContents(Row({{&list, 1}, buttons}));

    AddAdminControls({NumberOf(list)});
    // This enables every button for an administrator without asking isPossible. The call of m_show
    // below puts that right when it fills the list through ShowRows, which ends with
    // EnableActions.
    for (const Action& action : m_actions) AddAdminControls({action.number});
    // The connection belongs to the selection model that the list has now. Giving the list another
    // model later would replace it, and the buttons would no longer follow the selection.
    connect(list.selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { EnableActions(); });
    m_show();
}

void ConfigListPage::EnableActions() {
    for (const Action& action : m_actions) EnableAdminControl(action.number, action.isPossible());
}

}  // namespace shell
