/*
 * Lets a person edit the list of sequences and videos that an include frame plays. Buttons that
 * change entries write into the frame at once, and EntriesChanged then fills the list from the
 * frame, selects a line and has the frame shown anew. The number of a line in the list is the
 * number of the entry in the frame. Paths are stored relative to the sequence's own file; they are
 * made full for the dialogs and translated when entries are pasted from another sequence.
 */
#include "apps/designer/properties/include_page.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QPushButton>
#include <QToolButton>
#include <algorithm>

#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/store/archive.h"
#include "platform/window/formats.h"
#include "platform/window/icons.h"
#include "platform/window/standard_commands.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kEntries = 2589, kAdd = 108, kInsert = 111, kEdit = 103, kDelete = 114, kToggle = 115, kProperties = 2590;
constexpr int kCut = 2849, kCopy = 2801, kPaste = 2802;

// u32 entries, and for each u32 1 when it is enabled, and its path as a text of the archive
constexpr char kFormat[] = "LxIncludeFld";
constexpr char kSource[] = "LxIncludeSource";  // beside it: the sequence out of which they are

QToolButton* ClipboardButton(int number, int command, std::string_view tip) {
    auto* button = Make<QToolButton>(number);
    button->setIcon(LineIcon(FindStandardCommand(command)->icon));
    button->setToolTip(ToQt(tip));
    return button;
}

}  // namespace

CLxPPIncParams::CLxPPIncParams(CLxeditView& view, CLxIncFrame& frame)
    : FramePage(5100, view, frame), m_frame(frame), m_entries(new LineList(kEntries)) {
    const auto button = [](int number, std::string_view text) { return Make<QPushButton>(number, text); };
    SetContents(Row({
        {m_entries, 1},
        Column({button(kAdd, "&Add"), button(kInsert, "&Insert"), button(kEdit, "&Edit"), button(kDelete, "&Delete"),
                button(kToggle, "E&nable/Disable"), button(kProperties, "&Properties"),
                Row({ClipboardButton(kCut, kEditCut, "Cut"), ClipboardButton(kCopy, kEditCopy, "Copy"),
                     ClipboardButton(kPaste, kEditPaste, "Paste"), Stretch()}),
                Stretch()}),
    }));

    OnClick(kAdd, [this] { AddFiles(m_frame.GetFieldCount(), FolderOf(Sequence().Path())); });
    OnClick(kInsert, [this] { AddFiles(m_entries->CurrentLine(), {}); });
    OnClick(kEdit, [this] { Edit(); });
    OnClick(kDelete, [this] { Delete({m_entries->CurrentLine()}); });
    OnClick(kToggle, [this] { Toggle(); });
    OnClick(kProperties, [this] { ShowProperties(); });
    // Copy goes first, because it reads the entries that Delete takes out.
    OnClick(kCut, [this] {
        Copy();
        Delete(m_entries->SelectedLines());
    });
    OnClick(kCopy, [this] { Copy(); });
    OnClick(kPaste, [this] { Paste(); });
    connect(m_entries, &QTreeWidget::itemDoubleClicked, this, [this] { Edit(); });
    connect(m_entries, &QTreeWidget::itemSelectionChanged, this, [this] { EnableButtons(); });
    // The dialog beside the sheet follows the current line; m_properties is null again once that
    // dialog is gone.
    connect(m_entries, &QTreeWidget::currentItemChanged, this, [this] {
        if (m_properties) ShowFileOf(m_entries->CurrentLine());
    });
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, [this] {
        if (isVisible()) EnableButtons();  // the frame may be gone before a page that was closed
    });
    ShowEntries();
    m_entries->SelectLine(0);
}

void CLxPPIncParams::Enter() {
    FramePage::Enter();
    EnableButtons();
}

// --- The list

void CLxPPIncParams::ShowEntries() {
    std::vector<std::pair<std::string, std::string>> lines;
    for (int i = 0; i < m_frame.GetFieldCount(); ++i)
        lines.emplace_back(m_frame.GetFieldStatus(i) ? "Enabled " : "Disabled", m_frame.GetPtrToFieldPath(i));
    m_entries->SetLines(lines);
    EnableButtons();
}

void CLxPPIncParams::EnableButtons() {
    const bool hasRoom = m_frame.GetFieldCount() < CLxIncFrame::kMaxFields;
    const bool isAtEntry = m_entries->CurrentLine() >= 0;
    Control<QWidget>(kAdd)->setEnabled(hasRoom);
    Control<QWidget>(kInsert)->setEnabled(hasRoom && isAtEntry);
    for (const int number : {kEdit, kDelete, kToggle, kProperties}) Control<QWidget>(number)->setEnabled(isAtEntry);
    for (const int number : {kCut, kCopy}) Control<QWidget>(number)->setEnabled(!m_entries->SelectedLines().empty());
    const bool canPaste = hasRoom && HasFormat(QGuiApplication::clipboard()->mimeData(), kFormat);
    Control<QWidget>(kPaste)->setEnabled(canPaste);
}

// Call it after the frame's entries have changed. The lines come first, since SelectLine can only
// reach those that exist.
void CLxPPIncParams::EntriesChanged(int current) {
    ShowEntries();
    m_entries->SelectLine(current);
    Changed();
}

// --- Entries

std::vector<std::string> CLxPPIncParams::ChooseFiles(std::string_view start) {
    const std::string& own = Sequence().Path();
    const CLxFiles sign(own);
    CLxCmnDlgFileSel dialog(this);
    dialog.SetType(LX_FILE_SEQUENCE_OR_VIDEO);
    dialog.SetPath(start);
    const SLxBulbLayout& layout = Sequence().Layout();
    dialog.SetSignParams(layout.rows, layout.columns, layout.color, sign.GetPixelTech());
    dialog.SetShowSignDirOnly(true);
    if (dialog.DoFileSelection().empty()) return {};
    std::vector<std::string> paths = dialog.ChosenFiles();
    for (std::string& path : paths) path = CLxFiles::GetRelPath(path, own);
    return paths;
}

// A place equal to the count appends, a smaller one puts the entry before the one that is there.
// If the path is refused, the entry just made is deleted again, so that the frame is left with the
// entries it had.
bool CLxPPIncParams::Insert(int place, bool isEnabled, std::string_view path) {
    const bool isInserted = place < m_frame.GetFieldCount() ? m_frame.InsertField(place) : m_frame.AddField() >= 0;
    if (!isInserted) return false;
    m_frame.EnableField(place, isEnabled);
    return m_frame.SetFieldPath(place, path) || (m_frame.DeleteField(place), false);
}

void CLxPPIncParams::AddFiles(int place, std::string_view start) {
    int next = place;
    for (const std::string& path : ChooseFiles(start)) {
        // The first file without room ends the loop; those before it stay. With room for 2, three
        // chosen files give two entries.
        if (!Insert(next, true, path)) break;
        ++next;
    }
    if (next > place) EntriesChanged(place);
}

void CLxPPIncParams::Edit() {
    const int entry = m_entries->CurrentLine();
    if (entry < 0) return;
    const std::vector<std::string> paths =
        ChooseFiles(CLxFiles::GetFullPath(m_frame.GetPtrToFieldPath(entry), Sequence().Path()));
    // An entry takes one file, so of several chosen ones the first counts.
    if (!paths.empty() && m_frame.SetFieldPath(entry, paths[0])) EntriesChanged(entry);
}

void CLxPPIncParams::Delete(std::vector<int> entries) {
    std::ranges::for_each(entries.rbegin(), entries.rend(), [this](int entry) { m_frame.DeleteField(entry); });
    EntriesChanged(entries.front());
}

void CLxPPIncParams::Toggle() {
    const int entry = m_entries->CurrentLine();
    m_frame.EnableField(entry, !m_frame.GetFieldStatus(entry));
    EntriesChanged(entry);
    // Returns the keyboard to the list, so that the arrow keys move on to the next entry.
    m_entries->setFocus();
}

// --- The clipboard

void CLxPPIncParams::Copy() const {
    const std::vector<int> entries = m_entries->SelectedLines();
    ArchiveWriter out;
    // Paste reads the same order: the count, then status and path of each entry.
    out.Number(static_cast<uint32_t>(entries.size()));
    for (const int entry : entries) {
        out.Number(static_cast<uint32_t>(m_frame.GetFieldStatus(entry)));
        out.Text(m_frame.GetPtrToFieldPath(entry));
    }
    auto* data = new QMimeData;
    AddFormat(*data, kFormat, out.Data());
    AddFormat(*data, kSource, Sequence().Path());
    QGuiApplication::clipboard()->setMimeData(data);
}

void CLxPPIncParams::Paste() {
    const QMimeData* clip = QGuiApplication::clipboard()->mimeData();
    const auto data = ReadFormat(clip, kFormat);
    if (!data) return;
    const std::string& own = Sequence().Path();
    // Without a source the paths count as relative to this sequence.
    const std::string source = ReadFormat(clip, kSource).value_or(own);
    // With a selection the entries go before the current line, otherwise behind the last one.
    const int first = m_entries->SelectedLines().empty() ? m_frame.GetFieldCount() : m_entries->CurrentLine();
    int place = first;
    ArchiveReader in(*data);
    // The count comes from the clipboard and may promise more than follows: with 3 announced and
    // one whole entry behind it, the second read fails, one is inserted and the loop ends. Insert
    // ends it as well when the frame is full.
    for (auto left = in.Number<uint32_t>(); left > 0; --left) {
        const bool isEnabled = in.Number<uint32_t>() != 0;
        const std::string path = CLxFiles::GetMovedPath(in.Text(), source, own);
        if (!in.Ok() || !Insert(place, isEnabled, path)) break;
        ++place;
    }
    if (place > first) EntriesChanged(first);
}

// --- Properties of the files

void CLxPPIncParams::ShowProperties() {
    if (!m_properties) {
        m_properties = new CLxCmnDlgFileProp(this);
        m_properties->setAttribute(Qt::WA_DeleteOnClose);
    }
    ShowFileOf(m_entries->CurrentLine());
}

void CLxPPIncParams::ShowFileOf(int entry) {
    if (entry < 0) return;
    const std::string path = CLxFiles::GetFullPath(m_frame.GetPtrToFieldPath(entry), Sequence().Path());
    // Files of another kind leave the dialog as it is. Both callers make sure that m_properties is
    // set.
    if (CLxFiles(path).GetFccType() == CLxFiles::kSequence) m_properties->ShowFileProperties(path);
}

}  // namespace designer
