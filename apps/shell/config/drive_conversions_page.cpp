/*
 * Lists the drive letters that have a file server and lets them be added, edited and deleted. The
 * registry holds a table of 26 servers, A at index 0, in which an empty text means no conversion.
 * All three commands end in Change, which reads one entry, has it edited, writes the table and
 * shows the list again. AddDrive opens its dialog before that, since the letter is not known until
 * then; the other two take it from the selected row.
 */
#include "apps/shell/config/drive_conversions_page.h"

#include <QComboBox>
#include <QLineEdit>
#include <algorithm>

#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/window/spin_box.h"

namespace shell {

using namespace platform;

namespace {

// Stands for "no letter yet" and lies just below the range of the box. It also tells
// EditConversion that the drive is new.
constexpr int kNoLetter = 'A' - 1;

// Of the letters A to Z, empty for none.
std::array<std::string, 26> Servers() {
    std::array<std::string, 26> servers;
    CLxRegistry::GetDriveConversions(servers);
    return servers;
}

// A spin box of the letters A to Z.
class LetterBox : public SpinBox {
public:
    LetterBox() {
        SetStepRange('A', 'Z');
        lineEdit()->setMaxLength(1);
    }

    QString textFromValue(int value) const override { return value == kNoLetter ? QString() : QString(QChar(value)); }
    // Takes lower case too, so g and G are the same value.
    int valueFromText(const QString& text) const override {
        return text.isEmpty() ? kNoLetter : text[0].toUpper().unicode();
    }
    // Accepts any text, so that a digit or an empty box can be typed and is then refused by the
    // dialog's check with a message. The text is a reference, so the capital shows in the box at
    // once.
    QValidator::State validate(QString& text, int&) const override {
        text = text.toUpper();
        return QValidator::Acceptable;
    }
};

// Returns false and leaves the server as it was when the dialog is cancelled. The letter can be
// changed for a new drive alone, because Change is already bound to the letter of an existing one.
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
    // Searched after the stored server may have been added, which then is the last row. For a new
    // drive no row is chosen, hence the -1.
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
    // An index below 0 means that no server was chosen and must not reach the vector.
    drive.server = chosen < 0 ? std::string() : servers[chosen];
    return true;
}

}  // namespace

DriveConversionsPage::DriveConversionsPage()
    : ConfigListPage(115),
      m_list(new List<DriveRow>(kDrives, {{"Drive",
                                           [](const DriveRow& drive) {
                                               // The braces make a string of two characters, "G:".
                                               // With parentheses the letter would be taken as a
                                               // count, and G would give 71 colons.
                                               return std::string{drive.letter, ':'};
                                           }},
                                          {"File Server", &DriveRow::server}})) {
    SetList(*m_list,
            {{kAdd, "&Add Drive", [this] { AddDrive(); }, Qt::Key_Insert},
             {kEdit, "&Edit Drive", [this] { EditDrive(); }, Qt::Key_Return, HasRow()},
             {kDelete, "&Delete Drive", [this] { DeleteDrive(); }, Qt::Key_Delete, HasRow()}},
            [this] { ShowDrives(); });
}

void DriveConversionsPage::ShowDrives() {
    std::vector<DriveRow> drives;
    for (char letter = 'A'; const std::string& server : Servers()) {
        if (!server.empty()) drives.push_back({letter, server});
        // Also counts the empty entries; otherwise a server at index 6 would show under A instead
        // of G.
        ++letter;
    }
    ShowRows(*m_list, std::move(drives));
}

// The letter must be from A to Z, as it becomes the index into the table.
void DriveConversionsPage::Change(char letter, const std::function<bool(std::string& server)>& edit) {
    const auto read = [=](std::string& server) { server = Servers()[letter - 'A']; };
    const auto write = [=, this](const std::string& server) {
        // Reads the table again just before writing, so that changes made to other letters while a
        // dialog was open are kept.
        auto servers = Servers();
        servers[letter - 'A'] = server;
        ReportWriting(CLxRegistry::SetDriveConversions(servers), "Drive_Mapping");
        OutdateSignService();
    };
    EditStored<std::string>(read, edit, write);
    ShowDrives();
}

void DriveConversionsPage::AddDrive() {
    DriveRow drive{kNoLetter, {}};
    if (!EditConversion(drive, this)) return;
    Change(drive.letter, [&](std::string& server) {
        // Judges by the entry as Change has read it and not by the list on screen. The comma
        // expression stores the server and returns true; a letter already in use is left alone and
        // gives a warning.
        if (server.empty()) return server = drive.server, true;
        Warn(Format("Drive %c already exists", drive.letter));
        return false;
    });
}

void DriveConversionsPage::EditDrive() {
    const char letter = m_list->Selected()->letter;
    // The dialog starts from the server that was read now, which may differ from the one in the
    // row.
    Change(letter, [=, this](std::string& server) {
        DriveRow drive{letter, server};
        if (!EditConversion(drive, this)) return false;
        server = drive.server;
        return true;
    });
}

void DriveConversionsPage::DeleteDrive() {
    const char letter = m_list->Selected()->letter;
    Change(letter, [=](std::string& server) {
        // Built before the server is cleared, since the question names it.
        const std::string question = Format("Delete  %c:   -->   %s?", letter, server.c_str());
        server.clear();
        return SaysYes(question, "Delete Drive Conversion");
    });
}

}  // namespace shell
