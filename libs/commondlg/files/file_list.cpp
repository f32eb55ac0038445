/*
 * Shows the files of a folder in a list with several looks and lets a person switch between them.
 * Refresh notes the folder and extensions and has Read gather the rows in the background; the
 * finished rows then replace those in the list. Type names are worked out during the reading,
 * icons only when a view asks for them. The look commands and F5 are set up in the constructor and
 * offered on the empty part of the list.
 */
#include "libs/commondlg/files/file_list.h"

#include <QContextMenuEvent>
#include <QFileIconProvider>
#include <QMimeDatabase>
#include <algorithm>
#include <map>

#include "libs/commondlg/files/file_kinds.h"
#include "libs/commondlg/icons.h"
#include "libs/commondlg/pane_menu.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"
#include "platform/time/date_text.h"
#include "platform/window/posted_calls.h"
#include "platform/window/qt_text.h"

using platform::ListLook;

namespace {

enum Command { kRefresh = 1175, kLargeIcons, kSmallIcons, kNames, kDetails, kView };

std::string ExtensionOf(std::string_view name) {
    const std::string_view extension = platform::ExtensionOf(name);
    // Drops the dot: ".sqx" becomes "sqx". A name without an ending has no dot to drop, and
    // substr(1) on an empty view would throw.
    return std::string(extension.substr(extension.empty() ? 0 : 1));
}

// Tries the suite's own kinds first, then the desktop's types, and last makes up a name: "Odd.qqq"
// is a "QQQ File" and "Plain" a "File". The desktop's type is found by name alone, so the files
// are not opened.
std::string TypeOf(std::string_view name) {
    const std::string extension = ExtensionOf(name);
    if (const FileKind* kind = FindKind(extension)) return std::string(kind->type);
    const QMimeType type = QMimeDatabase().mimeTypeForFile(platform::ToQt(name), QMimeDatabase::MatchExtension);
    if (!type.isDefault()) return platform::FromQt(type.comment());
    return extension.empty() ? "File" : platform::Upper(extension) + " File";
}

QIcon FindIcon(const std::string& name) {
    const std::string extension = ExtensionOf(name);
    if (FindKind(extension)) return IconOfKind(platform::Upper(extension));
    const QMimeType type = QMimeDatabase().mimeTypeForFile(platform::ToQt(name), QMimeDatabase::MatchExtension);
    return QIcon::fromTheme(type.iconName(), QFileIconProvider().icon(QFileIconProvider::File));
}

// Views ask for it again and again, for each of thousands of files.
QIcon DesktopIcon(const std::string& name) {
    // Shared by all lists and used without a lock, so it belongs to the window thread. Keys keep
    // their case: "SQX" and "sqx" have an entry each.
    static std::map<std::string, QIcon> icons;  // by the ending of the files
    // One lookup both finds and reserves the entry, so the costly FindIcon runs once for each
    // ending.
    const auto [icon, isNew] = icons.try_emplace(ExtensionOf(name));
    if (isNew) icon->second = FindIcon(name);
    return icon->second;
}

}  // namespace

std::string CLxCmnDlgFileListCtrl::Row::DateText() const {
    return platform::DateText("M/dd/yy H:mm", platform::LocalTimeOf(writeTime));
}

// Size and modified time are given as a value as well as a text. As mere text, 10/01/01 would come
// before 3/05/01.
CLxCmnDlgFileListCtrl::CLxCmnDlgFileListCtrl(int number, ListLook look)
    : CLxCmnDlgFileListCtrl(
          new platform::List<Row>(number, {{"Name", &Row::name},
                                           {"Size", &Row::Kilobytes, &Row::SizeText},
                                           {"Type", &Row::type},
                                           {"Modified", &Row::writeTime, &Row::DateText, Qt::AlignLeft}}),
          look) {}

// The list is made before this constructor runs because the base class and m_list both need the
// same pointer.
CLxCmnDlgFileListCtrl::CLxCmnDlgFileListCtrl(platform::List<Row>* list, ListLook look)
    : ListPages(list), m_commands(*this), m_list(list) {
    m_list->SetLook([](const Row& file, int column) {
        return column ? platform::CellLook() : platform::CellLook{.icon = DesktopIcon(file.name)};
    });
    m_list->TurnOrderWithEachClick();
    m_list->sortByColumn(0, Qt::AscendingOrder);
    // Builds a command for one look. The inner functions copy the look they want, since they are
    // called long after this parameter is gone; the check mark follows Shown().
    auto show = [this](int command, std::string_view text, ListLook wanted) {
        return platform::Command{
            command, std::string(text),           "",
            "",      [=, this] { Show(wanted); }, platform::CheckedIf([=, this] { return Shown() == wanted; })};
    };
    m_commands.Add({
        {kView, "&View"},
        show(kLargeIcons, "Lar&ge Icon", ListLook::LargeIcons),
        show(kSmallIcons, "&Small Icon", ListLook::SmallIcons),
        show(kNames, "&List", ListLook::Names),
        show(kDetails, "&Details", ListLook::Details),
        {kRefresh, "&Refresh", "F5", "", [this] { Refresh(m_folder, m_extensions); }},
    });
    KeepKeysInside(*this);
    m_commands.AddTo(*m_commands.MakeMenu(kView), {kLargeIcons, kSmallIcons, kNames, kDetails});
    Show(look);
}

// Static, so that it can run in the background without touching the window. It gets all it needs
// as copies.
std::vector<CLxCmnDlgFileListCtrl::Row> CLxCmnDlgFileListCtrl::Read(const std::string& folder,
                                                                    const std::string& extensions) {
    const auto wanted = platform::Split(extensions, ";");
    std::vector<Row> rows;
    for (const platform::FileInfo& file : platform::Find(platform::Join(folder, "*.*"), platform::FindWhat::Files)) {
        const std::string extension = ExtensionOf(file.name);
        // Case is ignored, and "*" takes every file, even one without an ending. An empty list of
        // extensions takes none.
        const bool isWanted = std::ranges::any_of(
            wanted, [&](std::string_view word) { return word == "*" || platform::EqualNoCase(word, extension); });
        if (isWanted) rows.push_back({{file.name, file.size, file.writeTime}, TypeOf(file.name)});
    }
    return rows;
}

void CLxCmnDlgFileListCtrl::Refresh(std::string_view folder, std::string_view extensions) {
    // F5 passes m_folder and m_extensions themselves as views. Assigning a string from a view of
    // its whole self leaves it unchanged.
    m_folder = folder;
    m_extensions = extensions;
    auto read = [folder = m_folder, extensions = m_extensions] { return Read(folder, extensions); };
    // Comes before the new reading is started under m_reading, so that this reading belongs to the
    // changed topic.
    m_reading.Change();
    platform::InBackground(m_reading, read, [this](std::vector<Row> rows) { m_list->SetRows(std::move(rows)); });
}

std::vector<std::string> CLxCmnDlgFileListCtrl::SelectedPaths() const {
    std::vector<std::string> paths;
    // The names in these rows include the extension, so joining them to the folder gives the full
    // path.
    for (int row : m_list->SelectedRows()) paths.push_back(platform::Join(m_folder, m_list->Rows()[row].name));
    return paths;
}

void CLxCmnDlgFileListCtrl::contextMenuEvent(QContextMenuEvent* event) {
    auto* view = static_cast<QAbstractItemView*>(currentWidget());
    // The event's position is turned into one within the viewport, as indexAt expects. A click on
    // a file shows no menu here.
    if (view->indexAt(view->viewport()->mapFromGlobal(event->globalPos())).isValid()) return;
    QMenu menu;
    m_commands.AddTo(menu, {kView, 0, kRefresh});
    // Returns only when the menu has closed, so the menu can live on the stack.
    menu.exec(event->globalPos());
}
