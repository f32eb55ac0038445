/*
 * Edits a script on a copy of its lines and writes changes through to the file. Adding, editing,
 * deleting, cutting and pasting build a changed copy of m_lines and hand it to Change, which reads
 * the file again and writes only if it still holds the lines on screen. Show sets the path, the
 * lines and the list together, so that a row of the list is an index into m_lines. Work on the
 * file goes through WorkOn and may end without a result, in which case the dialog stays as it was.
 */
#include "apps/display/edit_script_dialog.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QListWidget>
#include <QPushButton>
#include <algorithm>

#include "apps/display/script_wizard/script_wizard.h"
#include "libs/commondlg/files/select_script_dialog.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/slow_folders.h"
#include "platform/window/command_button.h"
#include "platform/window/formats.h"
#include "platform/window/printing.h"
#include "platform/window/progress.h"

namespace display {

using platform::Ask;
using platform::Make;
using platform::ToQt;

namespace {

enum Number {
    kAdd = 1024,
    kInsert,
    kEditLine,
    kDeleteLine,
    kOpenOther = 1029,
    kList = 1031,
    kSaveAs = 1035,
    kCut = 1059,
    kPaste = 1061,
    kCopy = 1063,
    kPrintScript = 1072,
};

constexpr char kFormat[] = "LxScript";
constexpr char kNotSaved[] = "\ncannot be saved. Another program may be using it, or the disk is full.";

// What the work gives, however long the folder takes; nothing when the operator no longer waits for it.
template <class Work>
auto WorkOn(QWidget* window, const std::string& path, Work work) {
    return platform::RunWithProgress(window, "Edit Script", [=](platform::Progress& progress) {
        progress.Report(0, 0, path);
        return work();
    });
}

// A script that does not open is not read, and a negative result from reading counts as failure
// too, while zero passes. The lines mean something only if isRead is set.
StoredScript Read(CLxFileScript& script, const std::string& path, bool create) {
    const bool isRead = script.Open(path, create) && script.ReadScriptFile() >= 0;
    return {isRead, script.Lines()};
}

}  // namespace

CLxDsplyDlgEditScript::CLxDsplyDlgEditScript(std::string path, QWidget* parent, std::string interface)
    : CLxCmnDialog(142, "Edit Script", parent),
      m_interface(std::move(interface)),
      m_list(Make<QListWidget>(kList)),
      m_commands(*this) {
    // Editing, inserting and deleting use the current row as an index without looking at it, so
    // this condition is what keeps the -1 of an empty list away from them.
    const auto hasLine = platform::EnabledIf([this] { return CurrentLine() >= 0; });
    const auto hasSelection = platform::EnabledIf([this] { return !SelectedLines().empty(); });
    const auto canPaste =
        platform::EnabledIf([] { return platform::HasFormat(QGuiApplication::clipboard()->mimeData(), kFormat); });
    m_commands.Add({
        {kEditLine, "&Edit Line", "Return", "", [this] { EditLine(); }, hasLine},
        {kAdd, "&Add Line", "", "", [this] { AddLine(static_cast<int>(m_lines.size())); }},
        {kInsert, "&Insert Line", "Ins", "", [this] { AddLine(CurrentLine()); }, hasLine},
        {kDeleteLine, "&Delete Line", "Del", "", [this] { DeleteLine(); }, hasLine},
        {kCut, "Cu&t", "Ctrl+X", "Cut Lines", [this] { Cut(); }, hasSelection},
        {kCopy, "Cop&y", "Ctrl+C", "Copy Lines", [this] { Copy(); }, hasSelection},
        {kPaste, "Pa&ste", "Ctrl+V", "Paste Lines", [this] { Paste(); }, canPaste},
        {kOpenOther, "&Open/New File", "", "", [this] { OpenOther(); }},
        {kSaveAs, "Sa&ve As", "", "", [this] { SaveAs(); }},
        {kPrintScript, "&Print Script", "", "",
         [this] { platform::Print(this, platform::TextPages(m_path, m_lines)); }},
    });
    auto* buttons = platform::Column({});
    for (int command : std::initializer_list<int>{kEditLine, kAdd, kInsert, kDeleteLine, 0, kCut, kCopy, kPaste, 0,
                                                  kOpenOther, kSaveAs, kPrintScript}) {
        if (!command) {
            buttons->addSpacing(12);
            continue;
        }
        auto* button = Make<QPushButton>(command);
        // Buttons in a QDialog are auto-default, so Return would press one of them; here it
        // belongs to Edit Line.
        button->setAutoDefault(false);
        platform::BindToCommand(*button, m_commands, command);
        buttons->addWidget(button);
    }
    buttons->addStretch();
    m_list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    connect(m_list, &QListWidget::itemDoubleClicked, this, [this] { EditLine(); });
    SetContents(platform::Row({{m_list, 1}, buttons}), {platform::kClose});
    RememberPlace(platform::Restore::PlaceAndSize);
    resize(820, 480);
    // Comes last, because Show needs the list and the commands. If opening fails, m_path stays
    // empty and exec asks for another script.
    if (!path.empty()) Open(path);
}

int CLxDsplyDlgEditScript::exec() {
    if (m_path.empty()) OpenOther();
    return m_path.empty() ? static_cast<int>(Rejected) : CLxCmnDialog::exec();
}

std::vector<int> CLxDsplyDlgEditScript::SelectedLines() const {
    std::vector<int> lines;
    for (const QListWidgetItem* item : m_list->selectedItems()) lines.push_back(m_list->row(item));
    // selectedItems promises no order. Copy needs the lines as they follow in the script, and the
    // binary search in Cut needs them sorted.
    std::ranges::sort(lines);
    return lines;
}

int CLxDsplyDlgEditScript::CurrentLine() const {
    return m_list->currentRow();
}

// --- The file

// The path counts only with the lines that lie there: what is edited next is written over them.
void CLxDsplyDlgEditScript::Open(const std::string& path) {
    const auto stored = WorkOn(this, path, [path] {
        CLxFileScript script;
        return Read(script, path, true);
    });
    if (!stored) return;
    if (stored->isRead)
        Show(path, stored->lines, 0);
    else
        Ask({path + "\ncannot be opened. Another program may be using it."});
}

void CLxDsplyDlgEditScript::OpenOther() {
    CLxCmnDlgScriptSel dialog(this);
    if (dialog.exec() == Accepted) Open(dialog.m_strScript);
}

void CLxDsplyDlgEditScript::SaveAs() {
    CLxCmnDlgScriptSel dialog(this);
    if (dialog.exec() != Accepted) return;
    const std::string& path = dialog.m_strScript;
    const auto exists = WorkOn(this, path, [path] { return platform::MayExist(path); });
    // Without an answer on whether the file exists nothing is written, since the operator could
    // not be asked about replacing it.
    if (!exists || (*exists && !platform::SaysYes(path + "\nFile already exists.\nReplace it?", "",
                                                  platform::PromptIcon::Warning, platform::PromptAnswer::No)))
        return;
    const auto isSaved = WorkOn(this, path, [path, lines = m_lines] {
        CLxFileScript script;
        const bool isOpen = script.Open(path, true);
        script.SetLines(lines);
        return isOpen && script.WriteScriptFile();
    });
    if (!isSaved) return;
    if (*isSaved)
        Show(path, m_lines, CurrentLine());
    else
        Ask({path + kNotSaved});
}

bool CLxDsplyDlgEditScript::CheckAsShown(const StoredScript& stored) {
    if (!stored.isRead) {
        Ask({m_path + "\ncannot be opened. Another program may be using it, or has deleted it."});
        return false;
    }
    if (stored.lines == m_lines) return true;
    Show(m_path, stored.lines, CurrentLine());
    Ask({m_path + "\nhas been changed elsewhere. It is shown as it is now."});
    return false;
}

void CLxDsplyDlgEditScript::Change(std::vector<std::string> lines, int current) {
    // Reading, comparing and writing are one piece of work, with no question or wizard in between,
    // to keep the time from the look to the write short.
    const auto stored = WorkOn(this, m_path, [path = m_path, shown = m_lines, lines] {
        CLxFileScript script;
        StoredScript found = Read(script, path, false);
        if (!found.isRead || found.lines != shown) return found;
        script.SetLines(lines);
        // The lines in found stay as they were read, so CheckAsShown still finds them equal to
        // m_lines after a write; only isChanged tells that the write succeeded.
        found.isChanged = script.WriteScriptFile();
        return found;
    });
    if (!stored || !CheckAsShown(*stored)) return;
    if (stored->isChanged)
        Show(m_path, lines, current);
    else
        Ask({m_path + kNotSaved});
}

void CLxDsplyDlgEditScript::Show(const std::string& path, const std::vector<std::string>& lines, int current) {
    m_path = path;
    m_lines = lines;
    setWindowTitle(ToQt("Edit Script - " + m_path));
    m_list->clear();
    for (const std::string& line : m_lines) m_list->addItem(ToQt(line));
    // Deleting the last of three lines passes 2; two are left, so min gives 1, the new last line.
    // In an empty list the result is 0, which matches no row, and the current row stays -1.
    m_list->setCurrentRow(std::max(std::min(current, m_list->count() - 1), 0));  // it may have had none before
    m_commands.Update();
}

// --- Lines

std::string CLxDsplyDlgEditScript::RunWizard(const std::string& line) {
    // Compared before the wizard opens, so that nobody works on a line that is different in the
    // file by now. Change compares again, for the time the wizard was open.
    const auto stored = WorkOn(this, m_path, [path = m_path] {
        CLxFileScript script;
        return Read(script, path, false);
    });
    if (!stored || !CheckAsShown(*stored)) return {};
    CLxDsplyPSEditScriptCmd wizard(this);
    wizard.SetInterface(m_interface);
    wizard.EditLine(line);
    return wizard.exec() == Accepted ? wizard.GetCommand() : std::string();
}

void CLxDsplyDlgEditScript::AddLine(int before) {
    const std::string line = RunWizard();
    if (line.empty()) return;
    std::vector<std::string> lines = m_lines;
    lines.insert(lines.begin() + before, line);
    Change(std::move(lines), before);
}

void CLxDsplyDlgEditScript::EditLine() {
    const int current = CurrentLine();
    const std::string former = m_lines[static_cast<size_t>(current)], line = RunWizard(former);
    // The former line goes through Parse and Line before it is compared, so that a line which
    // differs only in how it was written does not count as edited when the wizard is accepted
    // without a change.
    if (line.empty() || line == commands::Line(commands::Parse(commands::Dialect::Script, former))) return;
    std::vector<std::string> lines = m_lines;
    lines[static_cast<size_t>(current)] = line;
    Change(std::move(lines), current);
}

void CLxDsplyDlgEditScript::DeleteLine() {
    const int current = CurrentLine();
    const platform::Prompt question{"Delete Line:\n\n" + m_lines[static_cast<size_t>(current)], "",
                                    platform::PromptIcon::Question, platform::PromptButtons::OkCancel};
    if (Ask(question) != platform::PromptAnswer::Ok) return;
    std::vector<std::string> lines = m_lines;
    lines.erase(lines.begin() + current);
    Change(std::move(lines), current);
}

// Each line has its end, and the whole a closing zero.
bool CLxDsplyDlgEditScript::Copy() {
    std::string text;
    for (int line : SelectedLines()) text += m_lines[static_cast<size_t>(line)] + "\r\n";
    auto* data = new QMimeData;
    // The zero is added as a character; as a string literal it would add nothing. Lines A and B
    // become "A\r\nB\r\n" and the zero, while the plain text below goes without it.
    platform::AddFormat(*data, kFormat, text + '\0');
    data->setText(ToQt(text));
    QGuiApplication::clipboard()->setMimeData(data);
    // Looks whether the clipboard really has the lines, because Cut removes them from the script
    // only then.
    return platform::HasFormat(QGuiApplication::clipboard()->mimeData(), kFormat);
}

void CLxDsplyDlgEditScript::Cut() {
    const std::vector<int> cut = SelectedLines();
    if (!Copy()) return;
    std::vector<std::string> lines;
    for (int line = 0; line < static_cast<int>(m_lines.size()); ++line)
        if (!std::ranges::binary_search(cut, line)) lines.push_back(m_lines[static_cast<size_t>(line)]);
    // The row of the first line cut is where the next remaining one moves up to: with rows 1 and 3
    // cut out of five, row 1 now holds the former row 2. The selection must not be empty here,
    // which the command's condition sees to.
    Change(std::move(lines), cut.front());
}

void CLxDsplyDlgEditScript::Paste() {
    const std::string text = platform::ReadFormat(QGuiApplication::clipboard()->mimeData(), kFormat).value_or("");
    const int before = SelectedLines().empty() ? static_cast<int>(m_lines.size()) : CurrentLine();
    std::vector<std::string> pasted;
    // Only what ends in a line break becomes a line. For "A\r\nB\r\n" and the closing zero, the
    // ends are found at 1 and 4; from 6 on there is none, so the zero is left out.
    for (size_t start = 0, end; (end = text.find("\r\n", start)) != text.npos; start = end + 2)
        pasted.push_back(text.substr(start, end - start));
    std::vector<std::string> lines = m_lines;
    lines.insert(lines.begin() + before, pasted.begin(), pasted.end());
    Change(std::move(lines), before);
}

}  // namespace display
