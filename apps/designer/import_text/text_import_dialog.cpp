/*
 * Turns the text of a file into frames, in stages. AskForText reads and decodes the file, Split
 * cuts the text into pages, and ShowPages brings the controls in line with m_pages and m_grabs, so
 * it has to follow a change of either. Pages hold letters without their look: colors or
 * justification need just ShowCurrentFrame, while another font goes through RefreshFrames, which
 * cuts anew. CaptureFrames makes frames of pages in the temporary sequence of the caller.
 */
#include "apps/designer/import_text/text_import_dialog.h"

#include <QCheckBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QStringDecoder>
#include <QTextDocumentFragment>
#include <algorithm>
#include <set>

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/colors/palette_cell.h"
#include "apps/designer/colors/pattern_dialog.h"
#include "apps/designer/document/frame_text.h"
#include "apps/designer/import_text/text_pages.h"
#include "apps/designer/text/stored_text.h"
#include "common/sign_types.h"
#include "libs/commondlg/fields.h"
#include "libs/commondlg/warn.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/window/program.h"
#include "platform/window/progress.h"
#include "platform/window/prompts.h"

namespace designer {

using namespace platform;

namespace {

constexpr char kSection[] = "Dialogs\\Text Import Control", kLastPath[] = "Last Path";

constexpr int kBrowse = 113, kSource = 2771, kText = 2853, kPreview = 2759, kUnknown = 2854;
constexpr LetterBar::Numbers kLetters{2741, 2742, 2721, 2722, 2723, 2727, 2725, 2724, 2726};
constexpr int kVerticalCenter = 2784, kSettings = 2780, kChangeColors = 2743, kSwap = 2744;
constexpr int kForegroundCell = 20, kBackgroundCell = 25, kCellSide = 24;
constexpr int kPage = 2773, kPageCount = 2681, kCaptured = 2756;
constexpr int kGrab = 2781, kUndoGrab = 2782, kClear = 2777, kRefresh = 2760, kCapture = 2758;

constexpr size_t kMostOfPage = kMostStoredText - 20;  // a stored text begins with codes

constexpr qsizetype kMostNamed = 20;

// Some editors write an accent behind its letter.
QString WithAccents(const QString& text) {
    // An "e" followed by U+0301 becomes the single letter U+00E9, which a code page can hold; the
    // accent by itself would come out as a question mark.
    return text.normalized(QString::NormalizationForm_C);
}

// Each once, as far as there is room to name them.
QString UnknownLetters(const QString& text) {
    std::set<uint> seen;
    QStringList unknown;
    for (const uint letter : WithAccents(text).toUcs4()) {
        // ASCII is passed over first, because a real "?" would look like the "?" that FromQt gives
        // for a letter it can't convert. A letter seen before fails to insert and isn't named
        // again.
        if (letter < 0x80 || !seen.insert(letter).second) continue;
        const QString name = QString::fromUcs4(reinterpret_cast<const char32_t*>(&letter), 1);
        if (FromQt(name) == "?") unknown += name;
    }
    // With 21 unknown letters, the first 20 are named and "..." stands for the rest.
    if (unknown.size() > kMostNamed) unknown = unknown.first(kMostNamed) += ToQt("...");
    return unknown.join(u' ');
}

}  // namespace

std::optional<SourceText> AskForText(QWidget* parent) {
    const ProgramSettings profile = Profile();
    const auto path = AskForFile({.title = "Import Text",
                                  .path = profile.GetText(kSection, kLastPath),
                                  .extension = "txt",
                                  .filters = {{".TXT (Plain Text)", "*.txt"}}},
                                 parent);
    if (!path) return {};
    profile.SetText(kSection, kLastPath, FolderOf(*path));
    // Two levels of optional keep two outcomes apart. The outer one is empty when the run gave no
    // result, which ends quietly; the inner one is empty when ReadWhole returned an error, which
    // the person is told.
    const auto bytes = RunWithProgress(parent, "Import Text", [path = *path](Progress& progress) {
        progress.Report(0, 0, path);
        std::string read;
        return ReadWhole(path, read) ? std::nullopt : std::optional(read);
    });
    if (!bytes) return {};
    if (!*bytes)
        return Warn(Format("The file %s could not be opened!", path->c_str()), "Error Opening File"), std::nullopt;

    // Editors of today write UTF-8, or mark what else they write. Earlier ones wrote the code page. UTF-16 without its
    // mark has a zero beside each letter, where the text of a frame would end.
    const QByteArray file = QByteArray::fromStdString(**bytes);
    QStringDecoder decoder(QStringDecoder::encodingForData(file).value_or(QStringDecoder::Utf8),
                           QStringDecoder::Flag::Stateless);  // that is all, a letter at its end included
    QString text = decoder(file);
    // Bytes that aren't valid in the encoding are read as the code page. "Caf\xE9" is such a case:
    // in UTF-8, E9 opens a letter of three bytes, and the text ends before the other two.
    if (decoder.hasError()) text = ToQt(**bytes);
    return SourceText{*path, text.remove(QChar::Null)};
}

// The controls are made and connected first. Load comes last, as it cuts the text and shows the
// pages in controls that must exist by then. The pairs of colors and slots are given in the order
// of PaletteSide, by which they are indexed later.
CDlgTextImportControl::CDlgTextImportControl(const SourceText& source, const Workbench& bench,
                                             const CLxeditDoc& document, CLxTempSequence& captured, QWidget* parent)
    : CLxCmnDialog(5159, "Text Import Control", parent),
      m_bench(bench),
      m_captured(captured, FreeFrames(document)),
      m_sign(document.Layout()),
      m_style{bench.text.font, bench.text.justification},
      m_colors{bench.palette.Color(kBackground), bench.palette.Color(kForeground)},
      m_slots{bench.palette.SlotOf(kBackground), bench.palette.SlotOf(kForeground)},
      m_text(Make<QPlainTextEdit>(kText)),
      m_preview(Make<BulbView>(kPreview)),
      m_picture(m_sign) {
    // Another font changes the height and width of lines, so the pages are cut anew. If the person
    // won't give up what was grabbed, the old pages stay and are drawn in the new font.
    const auto changeFont = [this](const LetterBar::Change& change) {
        change(m_style.font);
        m_letters->Show(m_style.font, m_style.justification);
        RefreshFrames();
    };
    // Justification moves lines sideways but doesn't change which lines belong to a page, so
    // drawing again is enough.
    const auto justify = [this](int justification) {
        m_style.justification = justification;
        m_letters->Show(m_style.font, m_style.justification);
        ShowCurrentFrame();
    };
    m_letters = new LetterBar(kLetters, changeFont, justify);
    m_letters->addStretch();
    auto* path = Make<QLineEdit>(kSource);
    path->setReadOnly(true);
    path->setFocusPolicy(Qt::ClickFocus);
    m_preview->SetSign(m_sign.rows, m_sign.columns, m_sign.color);
    m_preview->ShowWhole();
    auto* unknown = Make<QLabel>(kUnknown);
    unknown->setWordWrap(true);
    SetContents(Column({Row({Make<QLabel>(0, "Source File:"), path, Make<QPushButton>(kBrowse, "&Browse...")}),
                        m_letters,
                        {m_text, 3},
                        unknown,
                        MakePages(),
                        {m_preview, 2},
                        MakeColors()}),
                {{1, "&OK"}, {kCapture, "&Capture"}, {2, "C&lose"}});
    Control<QWidget>(kPage)->setFocus();
    RememberPlace(Restore::PlaceAndSize);

    m_text->setWordWrapMode(QTextOption::WordWrap);  // to break endless words takes endless time
    m_text->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_text, &QWidget::customContextMenuRequested, this, [this](QPoint place) { ShowMenu(place); });
    // copyAvailable is sent when a selection appears or goes away, not at the start, so the first
    // state is set by hand.
    Control<QWidget>(kGrab)->setEnabled(false);
    connect(m_text, &QPlainTextEdit::copyAvailable, Control<QWidget>(kGrab), &QWidget::setEnabled);
    connect(Control<QSpinBox>(kPage), &QSpinBox::valueChanged, this, [this] { ShowCurrentFrame(); });
    OnClick(kBrowse, [this] { OnBrowse(); });
    OnClick(kVerticalCenter, [this] { ShowCurrentFrame(); });
    OnClick(kChangeColors, [this] { ChooseColors(); });
    OnClick(kSwap, [this] { SwapColors(); });
    OnClick(kSettings, [this] { ShowSettings(); });
    OnClick(kRefresh, [this] { RefreshFrames(); });
    OnClick(kGrab, [this] { GrabToFrame(); });
    OnClick(kUndoGrab, [this] { UndoGrab(); });
    OnClick(kClear, [this] { ClearFrames(); });
    // Takes just the page on show, whose number counts from 1. Without pages the empty list is
    // passed on, and CaptureFrames says that there is nothing to capture. The list made here lives
    // until the call returns, as the span needs.
    OnClick(kCapture, [this] {
        const auto current = static_cast<size_t>(Control<QSpinBox>(kPage)->value());
        CaptureFrames(m_pages.empty() ? m_pages : std::vector{m_pages[current - 1]});
    });
    m_letters->Show(m_style.font, m_style.justification);
    Load(source);
}

QLayout* CDlgTextImportControl::MakePages() {
    auto* page = Make<SpinBox>(kPage);
    page->SetStepRange(0, CLxSequenceFile::kMaxFrames);
    return Row({Make<QLabel>(0, "Text Frame:"), page, Make<QLabel>(kPageCount),
                Make<QPushButton>(kGrab, "&Grab to Frame"), Make<QPushButton>(kUndoGrab, "U&ndo Grab"),
                Make<QPushButton>(kClear, "Clear &Frames"), Make<QPushButton>(kRefresh, "&Refresh"), Stretch(),
                Make<QLabel>(0, SignText(m_sign))});
}

QLayout* CDlgTextImportControl::MakeColors() {
    // The cells are created here, so the layout must be built before ShowCurrentFrame first colors
    // them.
    for (CPaletteButton*& cell : m_cells) cell = new CPaletteButton(kCellSide);
    SetNumber(*m_cells[kForeground], kForegroundCell);
    SetNumber(*m_cells[kBackground], kBackgroundCell);
    return Row({Make<QLabel>(0, "Foreground Color:"), m_cells[kForeground], Make<QLabel>(0, "   Background Color:"),
                m_cells[kBackground], Make<QPushButton>(kChangeColors, "Chang&e..."), Make<QPushButton>(kSwap, "S&wap"),
                Stretch(), Make<QCheckBox>(kVerticalCenter, "&Vertical Center"),
                Make<QPushButton>(kSettings, "&Settings..."), Make<QLabel>(kCaptured)});
}

// --- The text

void CDlgTextImportControl::Load(const SourceText& source) {
    Control<QLineEdit>(kSource)->setText(ToQt(source.path));
    m_text->setPlainText(source.text);
    // Cleared before the refresh, which would otherwise ask about grabs once more, after OnBrowse
    // has asked. A No at that point would leave the old pages beside the new text.
    m_grabs.clear();
    RefreshFrames();
}

void CDlgTextImportControl::OnBrowse() {
    // The question comes before the choice of a file. If no file is chosen then, the grabs are
    // still there, since Load is what drops them.
    if (!MayDropGrabs()) return;
    if (const auto source = AskForText(this)) Load(*source);
}

void CDlgTextImportControl::ShowMenu(QPoint place) {
    QMenu menu;
    const auto add = [&](const char* text, bool isEnabled, auto run) {
        menu.addAction(ToQt(text), this, run)->setEnabled(isEnabled);
    };
    const bool hasSelection = m_text->textCursor().hasSelection();
    add("&Refresh", true, [this] { RefreshFrames(); });
    add("&Grab to Frame", hasSelection, [this] { GrabToFrame(); });
    add("Und&o Grab", !m_grabs.empty(), [this] { UndoGrab(); });
    menu.addSeparator();
    add("U&ndo", m_text->document()->isUndoAvailable(), [this] { m_text->undo(); });
    add("C&ut", hasSelection, [this] { m_text->cut(); });
    add("&Copy", hasSelection, [this] { m_text->copy(); });
    add("&Paste", m_text->canPaste(), [this] { m_text->paste(); });
    add("&Delete", hasSelection, [this] { m_text->textCursor().removeSelectedText(); });
    // Qt gives the place for a scrolling widget in coordinates of its viewport, so it is the
    // viewport that maps it to the screen.
    menu.exec(m_text->viewport()->mapToGlobal(place));
}

void CDlgTextImportControl::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_F8) return SwapColors();
    // Enter is swallowed, because a Qt dialog answers it by pressing its default button. Someone
    // who ends a page number with Enter would close the dialog.
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter) CLxCmnDialog::keyPressEvent(event);
}

// --- Pages

std::vector<std::string> CDlgTextImportControl::Split(const QString& text) {
    const int lineHeight = Font(m_style.font, Faces::Installed).Metrics().height + m_settings.lineSpacing;
    // The number of lines is written back into the settings, where Look and the settings dialog
    // read it. On 16 rows, a font of height 7 with spacing 1 gives 16 / 8 = 2 lines. A font higher
    // than the sign gives 0, which becomes 1, and so does a line height of zero or less.
    if (m_settings.lineCount == LineCount::AsManyAsFit)
        m_settings.lines = lineHeight > 0 ? std::max(static_cast<int>(m_sign.rows) / lineHeight, 1) : 1;
    PageSize size{m_settings.lines, static_cast<int>(m_sign.columns)};
    // The limit holds for text frames, whose letters are stored. Pages for graphic frames may be
    // longer, which SettingsChanged has to notice when the output changes.
    if (m_settings.output == TextOutput::TextFrames) size.characters = kMostOfPage;
    const std::string plain = FromQt(WithAccents(text));
    return m_settings.wrapsWords ? PagesByWords(plain, size, m_style.font) : PagesByLines(plain, size);
}

bool CDlgTextImportControl::MayDropGrabs() {
    return m_grabs.empty() ||
           SaysYes("All grabbed text will be lost!\nAre you sure you want to continue?", "", PromptIcon::Warning);
}

void CDlgTextImportControl::RefreshFrames() {
    // After a No the pages stay as they are, but are drawn again, since the font or the settings
    // may have changed.
    if (!MayDropGrabs()) return ShowCurrentFrame();
    m_grabs.clear();
    m_pages = Split(m_text->toPlainText());
    // Keeps the person at the same page number. It is 0 after ClearFrames, hence the lower bound
    // of 1.
    ShowPages(std::max(Control<QSpinBox>(kPage)->value(), 1));
    // Split may have worked out another number of lines, which an open settings dialog has to
    // show.
    if (m_settingsDialog) m_settingsDialog->ShowData();
}

// What is selected comes behind the other pages.
void CDlgTextImportControl::GrabToFrame() {
    QTextCursor cursor = m_text->textCursor();
    // The selection is read as a fragment because selectedText would give U+2029 in place of line
    // ends, and Split would find no lines.
    std::vector<std::string> grabbed = Split(cursor.selection().toPlainText());
    if (m_settings.clipsSelection) grabbed.resize(1);
    const size_t first = m_pages.size() + 1;
    // Counted after the clipping, so that UndoGrab takes away just what was added. With 4 pages
    // and a grab of 2, the first new page is number 5 and the count becomes 6.
    m_grabs.push_back(grabbed.size());
    std::ranges::move(grabbed, std::back_inserter(m_pages));
    cursor.clearSelection();
    m_text->setTextCursor(cursor);
    ShowPages(static_cast<int>(first));
}

void CDlgTextImportControl::UndoGrab() {
    // Needs at least one grab, as back() of an empty list is undefined. The button and the menu
    // entry are disabled without one. Grabs lie at the end of m_pages, the latest last, so
    // shortening the list removes the right pages.
    m_pages.resize(m_pages.size() - m_grabs.back());
    m_grabs.pop_back();
    ShowPages(Control<QSpinBox>(kPage)->value());
}

void CDlgTextImportControl::ClearFrames() {
    // The text itself stays, so pages can be gathered again by grabbing, or all at once by a
    // refresh.
    m_pages.clear();
    m_grabs.clear();
    ShowPages(0);
}

void CDlgTextImportControl::ShowPages(int current) {
    const int count = static_cast<int>(m_pages.size());
    auto* page = Control<SpinBox>(kPage);
    // Page numbers run from 1 to the count, or are fixed at 0 when there are no pages. Other code
    // relies on this when it takes page number minus 1 as the index.
    SetLimits(*page, std::min(count, 1), count);
    ShowValue(*page, current);
    Control<QLabel>(kPageCount)->setText(ToQt(Format("of %d", count)));
    Control<QWidget>(kUndoGrab)->setEnabled(!m_grabs.empty());
    ShowUnknownLetters();
    // Called directly, because the number may be the same as before while the page behind it is
    // another.
    ShowCurrentFrame();
    const bool areTooMany = count > m_captured.Room();
    if (areTooMany && !m_hasWarned) WarnOfLimit();
    // Follows the present state, so the person is warned when the pages first exceed the room, not
    // at each refresh after that. Once they fit again, the next excess warns anew.
    m_hasWarned = areTooMany;
}

void CDlgTextImportControl::ShowUnknownLetters() {
    // Looks at the whole text in the editor, not at the pages, so letters that are typed in count
    // from the next ShowPages on.
    const QString letters = UnknownLetters(m_text->toPlainText());
    auto* label = Control<QLabel>(kUnknown);
    label->setText(ToQt("Signs do not know these letters, and show question marks: ") + letters);
    label->setVisible(!letters.isEmpty());
}

void CDlgTextImportControl::WarnOfLimit() {
    Warn("You will not be able to import all of the text frames!\nThe frame limit has been exceeded.");
}

// --- Looks

void CDlgTextImportControl::ShowSettings() {
    // The dialog deletes itself on closing, and the QPointer turns null with it; the next click
    // then builds a new one. While it is open, the same one comes to the front.
    if (!m_settingsDialog) {
        m_settingsDialog = new CDlgImportTextSettings(
            m_settings, [this](const TextImportSettings& former) { SettingsChanged(former); }, this);
        m_settingsDialog->setAttribute(Qt::WA_DeleteOnClose);
    }
    m_settingsDialog->show();
    m_settingsDialog->activateWindow();
}

// Pages are cut anew where other lines belong to them; another height of lines counts from the next time on.
void CDlgTextImportControl::SettingsChanged(const TextImportSettings& former) {
    // With chosen lines the numbers decide: if 2 lines fitted and 2 are now chosen, the pages
    // remain, while 3 would cut them anew. With fitting lines, only the change from chosen ones
    // counts.
    const bool hasOtherLines = m_settings.lineCount == LineCount::AsManyAsFit ? former.lineCount == LineCount::AsChosen
                                                                              : m_settings.lines != former.lines;
    // Pages cut for graphic frames may exceed what a text frame stores. They are cut again only if
    // one really does, which spares grabbed pages where possible.
    const bool areTooLong =
        m_settings.output == TextOutput::TextFrames &&
        std::ranges::any_of(m_pages, [](const std::string& page) { return page.size() > kMostOfPage; });
    if (m_settings.wrapsWords != former.wrapsWords || hasOtherLines || areTooLong) return RefreshFrames();
    ShowCurrentFrame();
}

void CDlgTextImportControl::ChooseColors() {
    CDlgSelectColor(this, m_bench.palette, m_slots[kForeground], m_slots[kBackground],
                    [this](PaletteSide side, int slot) {
                        // Slot and color are kept as a pair: the slot tells the color dialog what
                        // is chosen, the color is what gets drawn. SwapColors exchanges both for
                        // the same reason.
                        m_slots[side] = slot;
                        m_colors[side] = m_bench.palette.Slot(slot);
                        ShowCurrentFrame();
                    })
        .exec();
}

void CDlgTextImportControl::SwapColors() {
    std::swap(m_colors[0], m_colors[1]);
    std::swap(m_slots[0], m_slots[1]);
    ShowCurrentFrame();
}

PageLook CDlgTextImportControl::Look() const {
    PageLook look{
        .style = m_style, .foreground = m_colors[kForeground], .isText = m_settings.output == TextOutput::TextFrames};
    look.style.lineSpacing = m_settings.lineSpacing;
    if (m_settings.fillsGround) look.ground = m_colors[kBackground];
    if (m_settings.hasOutline) look.outline = m_settings.outline;
    const int lineHeight = Font(m_style.font, Faces::Installed).Metrics().height + m_settings.lineSpacing;
    // Reckons with the lines a page may have, not those it has, so a short last page begins at the
    // same row as the others. On 32 rows, 2 lines of height 8 give (32 - 16) / 2 = 8. Lines that
    // need more than the sign has give 0.
    if (Control<QCheckBox>(kVerticalCenter)->isChecked())
        look.top = std::max(static_cast<int>(m_sign.rows) - m_settings.lines * lineHeight, 0) / 2;
    return look;
}

void CDlgTextImportControl::ShowCurrentFrame() {
    for (const PaletteSide side : {kBackground, kForeground}) m_cells[side]->SetBulbColor(m_colors[side]);
    auto* center = Control<QCheckBox>(kVerticalCenter);
    center->setEnabled(m_settings.output == TextOutput::GraphicFrames);
    // Unchecked before Look reads it, as text frames begin at the first row. It stays unchecked
    // when the output goes back to graphic frames.
    if (!center->isEnabled()) center->setChecked(false);
    Control<QLabel>(kCaptured)->setText(ToQt(Format("Captured: %d", m_captured.Count())));

    const auto current = static_cast<size_t>(Control<QSpinBox>(kPage)->value());
    // The preview uses the class that also writes the frames, so what is shown is what will be
    // captured. Without pages the ground alone is drawn.
    PageFrames(m_sign, Look()).Draw(m_pages.empty() ? "" : m_pages[current - 1], m_picture);
    m_preview->Show({static_cast<const std::byte*>(m_picture.Shown().bulbs), m_sign.size});
}

// --- Frames

// As many as the document has room for. False after Cancel, or when something went wrong.
bool CDlgTextImportControl::CaptureFrames(std::span<const std::string> pages) {
    if (pages.empty()) return Warn("There are no text frames to capture!"), false;
    // A negative room becomes 0 first; cast to size_t as it is, it would turn into a huge number.
    const auto room = static_cast<size_t>(std::max(m_captured.Room(), 0));
    // ShowPages has usually warned already, so with 5 pages and room for 2, two are taken without
    // another word. With no room at all the warning is repeated, or the click would seem to do
    // nothing.
    if (pages.size() > room && (room == 0 || !m_hasWarned)) WarnOfLimit();
    pages = pages.first(std::min(pages.size(), room));

    const PageFrames frames(m_sign, Look());
    const auto make = [&](uint32_t index, LooseFrame& frame) { frames.Write(pages[index], frame); };
    const int count = static_cast<int>(pages.size());
    // Fewer frames than asked for means a cancel or a failure. The result is then false, and
    // accept leaves the dialog open.
    const bool isMade = m_captured.AddMany(count, make, this) == count;
    ShowCurrentFrame();
    return isMade;
}

void CDlgTextImportControl::accept() {
    // Frames captured by hand are taken alone, without the remaining pages. Without pages the
    // dialog closes with nothing made. Otherwise the pages are captured now, and a failure keeps
    // the dialog open.
    if (m_captured.Count() > 0 || m_pages.empty() || CaptureFrames(m_pages)) CLxCmnDialog::accept();
}

void CDlgTextImportControl::reject() {
    if (m_captured.Count() == 0 || SaysYes("Are you sure you want to quit this session\nand lose captured frames?"))
        CLxCmnDialog::reject();
}

}  // namespace designer
