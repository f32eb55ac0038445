/*
 * Lets a person edit a frame's coded text in a pad and hands the result to a callback. The
 * constructor fills the pad and ties the bar, the buttons and the menu to it. The pad's signals
 * lead back to ShowFormat, which keeps the bar in step with the cursor. Update and OK both go
 * through Convert, which checks the text, asks the person and only then calls the callback; OK
 * also closes the dialog. Colours are chosen in the workbench's palette, which is shared, while
 * m_color remembers a choice meant for the whole text.
 */
#include "apps/designer/text/edit_text_dialog.h"

#include <QApplication>
#include <QClipboard>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QMimeData>
#include <QPushButton>
#include <algorithm>

#include "apps/designer/colors/pattern_dialog.h"
#include "apps/designer/text/spell_dialog.h"
#include "apps/designer/text/stored_text.h"
#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/icons.h"
#include "platform/window/standard_commands.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kPad = 2906, kFace = 2893, kSize = 2894, kFrameSize = 2957, kUpdate = 2922;
constexpr int kBold = 2895, kItalic = 2896, kUnderline = 2897, kStrikeOut = 2898;
constexpr int kLeft = 2899, kCentre = 2900, kRight = 2901;
constexpr int kColorChange = 2904, kSpellCheck = 2908;
constexpr int kCut = 2953, kCopy = 2954, kPaste = 2955, kUndo = 2956;
constexpr int kForegroundCell = 20, kBackgroundCell = 25;

constexpr int kCellSide = 24;

constexpr char kSpellIcon[] = "<path d='M1.500 9.500l3.500-8 3.500 8M3 6.500h4M7.500 11.500l2.500 2.500 4.500-7'/>";

// Their icons are those of every program.
constexpr struct {
    int number;
    const char* tip;
    int standard;
} kEditing[] = {
    {kCut, "Cut", kEditCut}, {kCopy, "Copy", kEditCopy}, {kPaste, "Paste", kEditPaste}, {kUndo, "Undo", kEditUndo}};

// Only text counts, so the menu greys Paste while the clipboard holds nothing but a picture.
bool CanPaste() {
    return QApplication::clipboard()->mimeData()->hasText();
}

}  // namespace

CDlgTextFrameEdit::CDlgTextFrameEdit(const CodedText& text, BulbSize area, Workbench& bench, Take take, QWidget* parent)
    : CLxCmnDialog(5284, "Text Frame Edit", parent),
      m_bench(bench),
      m_take(std::move(take)),
      m_pad(new TextPad(area)),
      m_bar(MakeBar()),
      m_foreground(new CPaletteButton(kCellSide)),
      m_background(new CPaletteButton(kCellSide)) {
    SetNumber(*m_pad, kPad);
    SetNumber(*m_foreground, kForegroundCell);
    SetNumber(*m_background, kBackgroundCell);
    // The height comes first.
    auto* size = Make<QLineEdit>(kFrameSize, Format("%dx%d", area.height, area.width));
    size->setReadOnly(true);
    size->setFocusPolicy(Qt::NoFocus);
    size->setFixedWidth(size->fontMetrics().horizontalAdvance(QStringLiteral("0000x00000")) + 16);
    SetContents(
        Column({m_bar,
                {m_pad, 1},
                Row({Make<QLabel>(0, "Foreground Color:"), m_foreground, Make<QLabel>(0, "   Background Color:"),
                     m_background, Make<QPushButton>(kColorChange, "Color C&hange..."), Stretch(),
                     Make<QLabel>(0, "Frame Size:"), size})}),
        {kOk, {kUpdate, "&Update"}, kCancel});
    RememberPlace(Restore::PlaceAndSize);

    m_pad->SetCodedText(text);
    m_pad->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_pad, &QWidget::customContextMenuRequested, this, [this](QPoint place) { ShowMenu(place); });
    connect(m_pad, &QTextEdit::currentCharFormatChanged, this, [this] { ShowFormat(); });
    // The format signal alone isn't enough: moving to a paragraph with the same letters but
    // another alignment changes no letter format, yet the bar must show the other side.
    connect(m_pad, &QTextEdit::cursorPositionChanged, this, [this] { ShowFormat(); });

    OnClick(kCut, [this] { m_pad->cut(); });
    OnClick(kCopy, [this] { m_pad->copy(); });
    OnClick(kPaste, [this] { m_pad->paste(); });
    OnClick(kUndo, [this] { m_pad->undo(); });
    OnClick(kSpellCheck, [this] { CheckSpelling(); });
    OnClick(kColorChange, [this] { ChooseColor(); });
    // The dialog stays open after an update, so the callback can run many times in its life.
    OnClick(kUpdate, [this] {
        if (Convert()) m_pad->setFocus();
    });
    // The text was set before the signals were connected, so the bar needs this first call.
    ShowFormat();
    ShowColors();
    m_pad->setFocus();
}

LetterBar* CDlgTextFrameEdit::MakeBar() {
    // Clicking in the bar can take the focus from the pad. Giving it back lets the person go on
    // typing in the new looks.
    const auto change = [this](const LetterBar::Change& turn) {
        m_pad->ChangeFont(turn);
        m_pad->setFocus();
    };
    const auto justify = [this](int justification) {
        // The bar counts from 1: 1 is left, 2 centre and 3 right. Another number would reach
        // outside the array.
        constexpr Qt::Alignment kSides[] = {Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight};
        m_pad->setAlignment(kSides[justification - 1]);
        // A new alignment neither moves the cursor nor changes the letter format, so the bar is
        // updated here.
        ShowFormat();
        m_pad->setFocus();
    };
    auto* bar =
        new LetterBar({kFace, kSize, kBold, kItalic, kUnderline, kStrikeOut, kLeft, kCentre, kRight}, change, justify);
    bar->addSpacing(8);
    // The command found is used without a test, so each entry of kEditing must name one that
    // exists.
    for (const auto& [number, tip, standard] : kEditing)
        bar->AddButton(number, tip, LineIcon(FindStandardCommand(standard)->icon));
    bar->addSpacing(8);
    bar->AddButton(kSpellCheck, "Spell Check", LineIcon(kSpellIcon));
    bar->addStretch();
    return bar;
}

// --- Looks

void CDlgTextFrameEdit::ShowFormat() {
    const Qt::Alignment side = m_pad->alignment();
    // The way back from the alignment to the bar's numbers. What is neither centred nor right
    // counts as left.
    m_bar->Show(m_pad->GetFont(), side & Qt::AlignHCenter ? 2 : side & Qt::AlignRight ? 3 : 1);
}

void CDlgTextFrameEdit::ShowColors() {
    m_foreground->SetBulbColor(m_bench.palette.Color(designer::kForeground));
    m_background->SetBulbColor(m_bench.palette.Color(designer::kBackground));
}

void CDlgTextFrameEdit::ChooseColor() {
    Palette& palette = m_bench.palette;
    CDlgSelectColor dialog(this, palette, palette.SlotOf(designer::kForeground), std::nullopt,
                           [&](PaletteSide side, int slot) {
                               // A pick reaches the shared palette at once, not when the dialog
                               // closes. A background pick changes only the palette; a foreground
                               // pick also becomes the colour for the whole text.
                               palette.Select(side, slot);
                               if (side == designer::kForeground) m_color = palette.Color(side);
                               ShowColors();
                           });
    // Without this, accepting with no click would leave m_color empty and the text would keep its
    // own colours.
    if (dialog.exec() == Accepted) m_color = palette.Color(designer::kForeground);  // the one that it showed will do
    m_pad->setFocus();
}

// --- What the menu has, too

void CDlgTextFrameEdit::CheckSpelling() {
    // The message about the end appears only when the check returns true. The call there names the
    // namespace because this method would otherwise hide the function.
    if (const auto words = MakeSpellChecker(); !words)
        Warn("There is no dictionary on this computer.");
    else if (designer::CheckSpelling(*m_pad, *words))
        Ask({"Spell Check Completed", "Finished Spell Check"});
    m_pad->moveCursor(QTextCursor::Start);
    m_pad->setFocus();
}

void CDlgTextFrameEdit::ShowMenu(QPoint place) {
    QMenu menu;
    const auto add = [&](int button, const char* text, bool isEnabled = true) {
        // Each entry clicks the button of that number, so the menu and the buttons share one
        // handler and can't drift apart.
        QAction* action =
            menu.addAction(ToQt(text), this, [this, button] { Control<QAbstractButton>(button)->click(); });
        action->setEnabled(isEnabled);
    };
    const bool hasSelection = m_pad->textCursor().hasSelection();
    add(kSpellCheck, "Spell Check");
    add(kCut, "Cut", hasSelection);
    add(kCopy, "Copy", hasSelection);
    add(kPaste, "Paste", CanPaste());
    add(kUndo, "Undo", m_pad->document()->isUndoAvailable());
    add(kColorChange, "Color Change");
    add(kUpdate, "Update Text");
    // The pad scrolls, and Qt gives the place of such a widget's menu relative to its viewport,
    // not to its frame.
    menu.exec(m_pad->viewport()->mapToGlobal(place));
}

bool CDlgTextFrameEdit::Convert() {
    // The letters are left selected, so the person sees which ones to replace.
    if (SelectUnknownLetters(*m_pad)) return Refuse(kPad, "Signs can't show the selected letters.");
    // Must come before the text is coded: one colour for everything replaces those inside, and
    // their codes would otherwise still count. The pad keeps this loss even when the person then
    // says no.
    if (m_color) m_pad->DropColors();
    const CodedText coded = m_pad->GetCodedText();
    // The chosen colour travels beside the text but takes a code of its own in the frame, so its
    // length is added.
    const size_t length = coded.text.size() + (m_color ? CodeFor(TextPart::Color, 0).size() : 0);
    if (length > kMostStoredText)
        return Refuse(
            kPad, Format("The text and its looks take %zu characters. A frame holds %zu.", length, kMostStoredText));
    // Asked last, so nobody confirms a text that would then be refused.
    if (!SaysYes("Proceed with Converting to text frame?", "Warning", PromptIcon::None)) return false;
    m_take(coded, m_color);
    return true;
}

// Anything but a completed conversion leaves the dialog open with the text as it stands.
void CDlgTextFrameEdit::accept() {
    if (Convert()) CLxCmnDialog::accept();
}

}  // namespace designer
