/*
 * Lets a person choose a service for a download list and fill in one of its commands.
 * ChooseService and EditDownloadCommand each run a dialog on a copy and hand it back only after
 * OK. In the command dialog the command decides about other boxes: when it changes, ShowOptions
 * refills the options and switches the sign box on or off. Names of signs arrive later from the
 * service, so that box takes typed names as well.
 */
#include "libs/commondlg/sites/download_command_dialog.h"

#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>

#include "libs/asking/ask_service.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/commondlg/signs/known_services.h"
#include "libs/datafile/registry.h"
#include "platform/window/path_edit.h"

using platform::Make;
using platform::ToQt;

namespace {

// Stands in the list where a phone-book entry would, and is stored in phoneEntry like one.
// ServicesBehind turns it into an empty name for ConfiguredServices.
constexpr char kLocalNetwork[] = "Local Network";

// Keeps what is shown if it is still there.
void Fill(QComboBox& box, const std::vector<std::string>& texts) {
    // Read before clear() takes the text away. An editable box gets it back even if no item has
    // it, and takes the first item only when it was empty; other boxes fall back to the first
    // item.
    const QString shown = box.currentText();
    box.clear();
    for (const std::string& text : texts) box.addItem(ToQt(text));
    if (box.isEditable()) {
        box.setEditText(shown.isEmpty() && box.count() ? box.itemText(0) : shown);
    } else {
        box.setCurrentIndex(std::max(0, box.findText(shown)));
    }
}

std::vector<std::string> ServicesBehind(const std::string& phoneEntry) {
    return ConfiguredServices(phoneEntry == kLocalNetwork ? std::string() : phoneEntry);
}

class CLxCmnDlgChooseService : public CLxCmnDlgDllBase {
public:
    CLxCmnDlgChooseService(QWidget* parent, DownloadList& list) : CLxCmnDlgDllBase(110, "Choose Service", parent) {
        auto* services = Make<QComboBox>(kServices);
        auto* entries = Make<QComboBox>(kEntries);
        SetContents(platform::Column(
            {platform::Form({{"&Phone Book Entry:", entries}, {"&Service:", services}}), platform::Stretch()}));
        std::vector<std::string> names = ConfiguredPhoneEntries();
        names.insert(names.begin(), kLocalNetwork);
        Fill(*entries, names);
        if (!list.phoneEntry.empty()) entries->setCurrentText(ToQt(list.phoneEntry));
        const auto fill = [=] { Fill(*services, ServicesBehind(platform::FromQt(entries->currentText()))); };
        fill();
        // A new entry brings new services; Fill keeps the chosen one if a service of that name is
        // behind the new entry too.
        connect(entries, &QComboBox::currentIndexChanged, this, fill);
        // A new list starts with what the boxes show, set before the bindings below are made.
        if (list.service.empty()) list.service = platform::FromQt(services->currentText());
        if (list.phoneEntry.empty()) list.phoneEntry = kLocalNetwork;
        Check([=, this] { return services->currentIndex() >= 0 || Refuse(kServices, "Choose a service."); });
        Bind(kEntries, list.phoneEntry);
        Bind(kServices, list.service);
    }

private:
    static constexpr int kEntries = 1021, kServices = 1028;
};

class CLxCmnDlgDownLoadParams : public CLxCmnDlgDllBase {
public:
    CLxCmnDlgDownLoadParams(QWidget* parent, const DownloadList& list, DownloadCommand& command)
        : CLxCmnDlgDllBase(111, "Download Parameters", parent), m_command(command) {
        auto* commands = Make<QComboBox>(kCommand);
        for (const char* name : {"SEND", "START SCHEDULE"}) commands->addItem(ToQt(name));
        auto* signs = Make<QComboBox>(kSign);
        platform::TakeTyped(*signs);  // its service may not be reached now
        auto* servers = Make<QComboBox>(kServer);
        platform::TakeTyped(*servers);
        SetContents(platform::Column({
            platform::Form({
                {"&Command:", commands},
                {"&Sign:", signs},
                {"Source &Path:",
                 platform::Row({Make<platform::PathEdit>(kPath), Make<QPushButton>(kBrowse, "&Browse...")})},
                {"&Remote File Server:", servers},
                {"&Options:", Make<QComboBox>(kOption)},
            }),
            platform::Stretch(),
        }));
        OnClick(kBrowse, [this] { Browse(); });

        std::vector<std::string> names;
        CLxRegistry::GetRegistryServers(names, list.service, list.phoneEntry);
        Fill(*servers, names);
        if (command.server.empty() && !names.empty()) command.server = names.front();
        // Services behind a phone-book entry are asked by both names.
        const std::string service =
            list.phoneEntry == kLocalNetwork ? list.service : list.service + "\n" + list.phoneEntry;
        // The names may come after a person has typed one, which Fill leaves in place.
        AskService(
            this, service, [](CLxCmnSS& asked, std::vector<std::string>& found) { return asked.GetSignList(found); },
            [signs](const std::vector<std::string>& found) { Fill(*signs, found); });

        m_choice = command.startsSchedule;
        Bind(kCommand, m_choice);
        connect(commands, &QComboBox::currentIndexChanged, this, [this] { ShowOptions(); });
        commands->setCurrentIndex(m_choice);
        // Called directly as well, because setting index 0 on a box that already stands there
        // sends no signal. The options must be filled in before command.option is looked up among
        // them below.
        ShowOptions();
        const auto isFilled = [this](int number, const char* what) {
            const QString text =
                number == kPath ? Control<QLineEdit>(number)->text() : Control<QComboBox>(number)->currentText();
            return !text.trimmed().isEmpty() || Refuse(number, std::string("Enter ") + what + ".");
        };
        // SEND leaves the sign box disabled, and then no sign is asked for.
        Check([=, this] { return !Control<QWidget>(kSign)->isEnabled() || isFilled(kSign, "the name of a sign"); });
        Check([=] { return isFilled(kPath, "the path of a file or a folder"); });
        Check([=] { return isFilled(kServer, "the file server of the other site"); });
        Bind(kSign, command.sign);
        Bind(kPath, command.path);
        Bind(kServer, command.server);
        Bind(kOption, command.option);
        // An option that the command does not have, such as CHECK for SEND, gives way to the first
        // one: ALWAYS for SEND, CHECK for START SCHEDULE.
        if (Control<QComboBox>(kOption)->findText(ToQt(command.option)) < 0)
            command.option = platform::FromQt(Control<QComboBox>(kOption)->itemText(0));
    }

    // The command box is bound to a number, so the flag is derived from it, once the base class
    // has stored it.
    bool SaveData() override {
        if (!CLxCmnDlgDllBase::SaveData()) return false;
        m_command.startsSchedule = m_choice == 1;
        return true;
    }

private:
    enum { kServer = 1020, kPath = 1024, kBrowse = 1026, kOption = 1028, kCommand = 1265, kSign = 1266 };

    void ShowOptions() {
        const bool startsSchedule = Control<QComboBox>(kCommand)->currentIndex() == 1;
        Control<QWidget>(kSign)->setEnabled(startsSchedule);
        // The two sets share no text, so a change of command selects the first option of the new
        // set.
        if (startsSchedule) {
            Fill(*Control<QComboBox>(kOption), {"CHECK", "DON'T CHECK"});
        } else {
            Fill(*Control<QComboBox>(kOption), {"ALWAYS", "NEWER"});
        }
    }

    void Browse() {
        CLxCmnDlgFileSel dialog(this);
        dialog.SetMode(LX_FILE_FOLDER);
        dialog.SetPath(platform::FromQt(Control<QLineEdit>(kPath)->text()));
        const std::string path = dialog.DoFileSelection();
        // An empty path means that nothing was chosen, and the old one stays.
        if (!path.empty()) Control<QLineEdit>(kPath)->setText(ToQt(path));
    }

    // Refers to the caller's command, which must outlive the dialog. The constructor already
    // writes defaults into it.
    DownloadCommand& m_command;
    int m_choice = 0;
};

}  // namespace

bool ChooseService(QWidget* parent, DownloadList& list) {
    // The dialog's constructor fills in defaults, so without the copy a cancelled dialog would
    // still change the caller's list.
    DownloadList edited = list;
    if (CLxCmnDlgChooseService(parent, edited).exec() != QDialog::Accepted) return false;
    list = std::move(edited);
    return true;
}

bool EditDownloadCommand(QWidget* parent, const DownloadList& list, DownloadCommand& command) {
    DownloadCommand edited = command;
    if (CLxCmnDlgDownLoadParams(parent, list, edited).exec() != QDialog::Accepted) return false;
    command = std::move(edited);
    return true;
}
