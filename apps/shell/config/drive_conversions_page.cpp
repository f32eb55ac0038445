#include "apps/shell/config/drive_conversions_page.h"

#include <QComboBox>
#include <QLineEdit>
#include <algorithm>

#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/window/spin_box.h"

namespace shell {

using namespace platform;

namespace {

constexpr int kNoLetter = 'A' - 1;

// A spin box of the letters A to Z.
class LetterBox : public SpinBox {
public:
    LetterBox() {
        SetStepRange('A', 'Z');
        lineEdit()->setMaxLength(1);
    }

    QString textFromValue(int value) const override { return value == kNoLetter ? QString() : QString(QChar(value)); }
    int valueFromText(const QString& text) const override {
        return text.isEmpty() ? kNoLetter : text[0].toUpper().unicode();
    }
    QValidator::State validate(QString& text, int&) const override {
        text = text.toUpper();
        return QValidator::Acceptable;
    }
};

bool EditConversion(DriveRow& drive, QWidget* parent) {
    CLxCmnDialog dialog(114, "Edit Drive Conversion", parent);
    const bool isNew = drive.letter == kNoLetter;
    std::vector<std::string> servers;
    CLxRegistry::GetRegistryServers(servers);
    const auto isStored = [&](const std::string& server) { return EqualNoCase(server, drive.server); };
    // One that is no file server any more stays until another is chosen.
    if (!drive.server.empty() && std::ranges::none_of(servers, isStored)) servers.push_back(drive.server);

    auto* letter = Make<LetterBox>(DriveConversionsPage::kLetter);
    letter->setEnabled(isNew);
    auto* server = MakeChoice(DriveConversionsPage::kServer, servers);
    int chosen = static_cast<int>(std::ranges::find_if(servers, isStored) - servers.begin());
    if (isNew) chosen = -1;
    dialog.SetContents(Column({Form({{"Drive &Letter:", letter}, {"File &Server:", server}}), Stretch()}));
    dialog.Bind(DriveConversionsPage::kLetter, drive.letter);
    dialog.Check([&] {
        const int value = letter->value();
        return (value >= 'A' && value <= 'Z') ||
               dialog.Refuse(DriveConversionsPage::kLetter, "Drive letter must be from 'A' to 'Z'.");
    });
    dialog.Bind(DriveConversionsPage::kServer, chosen);
    if (dialog.exec() != QDialog::Accepted) return false;
    drive.server = chosen < 0 ? std::string() : servers[chosen];
    return true;
}

}  // namespace

DriveConversionsPage::DriveConversionsPage()
    : ConfigListPage(115),
      m_list(new List<DriveRow>(kDrives, {{"Drive",
                                           [](const DriveRow& drive) {
                                               return std::string{drive.letter, ':'};
                                           }},
                                          {"File Server", &DriveRow::server}})) {
    SetList(*m_list, {{kAdd, "&Add Drive", [this] { AddDrive(); }, Qt::Key_Insert},
                      {kEdit, "&Edit Drive", [this] { EditDrive(); }, Qt::Key_Return, HasRow()},
                      {kDelete, "&Delete Drive", [this] { DeleteDrive(); }, Qt::Key_Delete, HasRow()}});
    ShowDrives();
}

void DriveConversionsPage::ShowDrives() {
    CLxRegistry::GetDriveConversions(m_servers);
    std::vector<DriveRow> drives;
    for (char letter = 'A'; const std::string& server : m_servers) {
        if (!server.empty()) drives.push_back({letter, server});
        ++letter;
    }
    ShowRows(*m_list, std::move(drives));
}

void DriveConversionsPage::Store(char letter, const std::string& server) {
    m_servers[letter - 'A'] = server;
    ReportWriting(CLxRegistry::SetDriveConversions(m_servers), "Drive_Mapping");
    OutdateSignService();
    ShowDrives();
}

void DriveConversionsPage::AddDrive() {
    DriveRow drive{kNoLetter, {}};
    if (!EditConversion(drive, this)) return;
    if (!m_servers[drive.letter - 'A'].empty()) {
        Ask({Format("Drive %c already exists", drive.letter), "", PromptIcon::Warning});
        return;
    }
    Store(drive.letter, drive.server);
}

void DriveConversionsPage::EditDrive() {
    DriveRow drive = *m_list->Selected();
    if (EditConversion(drive, this)) Store(drive.letter, drive.server);
}

void DriveConversionsPage::DeleteDrive() {
    const DriveRow drive = *m_list->Selected();
    if (SaysYes(Format("Delete  %c:   -->   %s?", drive.letter, drive.server.c_str()), "Delete Drive Conversion"))
        Store(drive.letter, {});
}

}  // namespace shell
