#include "apps/designer/text/edit_text_dialog.h"

#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QMimeData>
#include <QPushButton>
#include <QToolButton>
#include <algorithm>

#include "apps/designer/colors/pattern_dialog.h"
#include "apps/designer/text/spell_dialog.h"
#include "apps/designer/text/stored_text.h"
#include "apps/designer/tools/text_icons.h"
#include "common/record_text.h"
#include "libs/commondlg/font_choice.h"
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

constexpr struct {
    int number;
    const char* tip;
    const char* icon;
    bool staysDown;
} kButtons[] = {
    {kBold, "Bold", kBoldIcon, true},
    {kItalic, "Italic", kItalicIcon, true},
    {kUnderline, "Underline", kUnderlineIcon, true},
    {kStrikeOut, "Strikeout", kStrikeOutIcon, true},
    {0, "", "", false},
    {kLeft, "Left", kLeftIcon, true},
    {kCentre, "Center", kCenterIcon, true},
    {kRight, "Right", kRightIcon, true},
    {0, "", "", false},
    {kCut, "Cut", "", false},
    {kCopy, "Copy", "", false},
    {kPaste, "Paste", "", false},
    {kUndo, "Undo", "", false},
    {0, "", "", false},
    {kSpellCheck, "Spell Check", "<path d='M1.500 9.500l3.500-8 3.500 8M3 6.500h4M7.500 11.500l2.500 2.500 4.500-7'/>",
     false},
};

// Their icons are those of every program.
constexpr std::pair<int, int> kStandard[] = {
    {kCut, kEditCut}, {kCopy, kEditCopy}, {kPaste, kEditPaste}, {kUndo, kEditUndo}};

bool CanPaste() {
    return QApplication::clipboard()->mimeData()->hasText();
}

}  // namespace

CDlgTextFrameEdit::CDlgTextFrameEdit(const CodedText& text, BulbSize area, Workbench& bench, Take take, QWidget* parent)
    : CLxCmnDialog(5284, "Text Frame Edit", parent),
      m_bench(bench),
      m_take(std::move(take)),
      m_pad(new TextPad(area)),
      m_foreground(new CPaletteButton(kCellSide)),
      m_background(new CPaletteButton(kCellSide)) {
    SetNumber(*m_pad, kPad);
    SetNumber(*m_foreground, kForegroundCell);
    SetNumber(*m_background, kBackgroundCell);
    auto* size = Make<QLineEdit>(kFrameSize, Format("%dx%d", area.height, area.width));
    size->setReadOnly(true);
    size->setFocusPolicy(Qt::NoFocus);
    size->setFixedWidth(size->fontMetrics().horizontalAdvance(QStringLiteral("0000x00000")) + 16);
    SetContents(
        Column({MakeBar(),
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
    connect(m_pad, &QTextEdit::cursorPositionChanged, this, [this] { ShowFormat(); });

    const auto change = [this](int button, std::function<void(FontRecord&)> turn) {
        OnClick(button, [this, turn] {
            m_pad->ChangeFont(turn);
            m_pad->setFocus();
        });
    };
    const auto isDown = [this](int button) { return Control<QToolButton>(button)->isChecked(); };
    change(kBold, [=](FontRecord& font) { font.weight = isDown(kBold) ? kBoldWeight : kNormalWeight; });
    change(kItalic, [=](FontRecord& font) { font.italic = isDown(kItalic); });
    change(kUnderline, [=](FontRecord& font) { font.underline = isDown(kUnderline); });
    change(kStrikeOut, [=](FontRecord& font) { font.strikeOut = isDown(kStrikeOut); });
    const std::pair<int, Qt::Alignment> sides[] = {
        {kLeft, Qt::AlignLeft}, {kCentre, Qt::AlignHCenter}, {kRight, Qt::AlignRight}};
    for (const auto& [button, side] : sides)
        OnClick(button, [this, side = side] {
            m_pad->setAlignment(side);
            ShowFormat();
            m_pad->setFocus();
        });
    OnClick(kCut, [this] { m_pad->cut(); });
    OnClick(kCopy, [this] { m_pad->copy(); });
    OnClick(kPaste, [this] { m_pad->paste(); });
    OnClick(kUndo, [this] { m_pad->undo(); });
    OnClick(kSpellCheck, [this] { CheckSpelling(); });
    OnClick(kColorChange, [this] { ChooseColor(); });
    OnClick(kUpdate, [this] {
        if (Convert()) m_pad->setFocus();
    });
    ShowFormat();
    ShowColors();
    m_pad->setFocus();
}

QLayout* CDlgTextFrameEdit::MakeBar() {
    auto* faces = Make<QComboBox>(kFace);
    AddFaces(*faces, Faces::Installed);
    faces->setToolTip(ToQt("Select Font"));
    auto* sizes = Make<QComboBox>(kSize);
    sizes->setToolTip(ToQt("Font Size"));
    sizes->setMinimumContentsLength(4);
    connect(faces, &QComboBox::activated, this, [this] { ChangeFace(); });
    connect(sizes, &QComboBox::activated, this, [this] { ChangeSize(); });

    QBoxLayout* bar = Row({faces, sizes});
    for (const auto& row : kButtons) {
        if (!row.number) {
            bar->addSpacing(8);
            continue;
        }
        auto* button = Make<QToolButton>(row.number);
        button->setAutoRaise(true);
        button->setFocusPolicy(Qt::NoFocus);
        button->setCheckable(row.staysDown);
        button->setToolTip(ToQt(row.tip));
        const auto* standard = std::ranges::find(kStandard, row.number, &std::pair<int, int>::first);
        button->setIcon(
            LineIcon(standard == std::end(kStandard) ? row.icon : FindStandardCommand(standard->second)->icon));
        bar->addWidget(button);
    }
    bar->addStretch();
    return bar;
}

// --- Looks

void CDlgTextFrameEdit::ShowFormat() {
    const FontRecord font = m_pad->GetFont();
    ShowFace(*Control<QComboBox>(kFace), FieldText(font.face));
    auto* sizes = Control<QComboBox>(kSize);
    sizes->clear();
    for (int points : SizesOf(FieldText(font.face))) sizes->addItem(QString::number(points), points);
    const int points = PointsOf(font.height);
    if (sizes->findData(points) < 0 && points > 0) sizes->addItem(QString::number(points), points);
    sizes->setCurrentIndex(sizes->findData(points));

    const auto press = [this](int button, bool isDown) { Control<QToolButton>(button)->setChecked(isDown); };
    press(kBold, font.weight >= kBoldWeight);
    press(kItalic, font.italic);
    press(kUnderline, font.underline);
    press(kStrikeOut, font.strikeOut);
    const Qt::Alignment side = m_pad->alignment();
    press(kCentre, side & Qt::AlignHCenter);
    press(kRight, side & Qt::AlignRight);
    press(kLeft, !(side & (Qt::AlignHCenter | Qt::AlignRight)));
}

void CDlgTextFrameEdit::ChangeFace() {
    const std::string face = FromQt(Control<QComboBox>(kFace)->currentText());
    const std::vector<int> sizes = SizesOf(face);
    m_pad->ChangeFont([&](FontRecord& font) {
        SetFieldText(font.face, face);
        font.width = 0;
        if (!HasStyles(face) && std::ranges::find(sizes, PointsOf(font.height)) == sizes.end())
            font.height = HeightOf(sizes.front());
    });
    m_pad->setFocus();
}

void CDlgTextFrameEdit::ChangeSize() {
    const int points = Control<QComboBox>(kSize)->currentData().toInt();
    m_pad->ChangeFont([&](FontRecord& font) {
        if (PointsOf(font.height) != points) font.height = HeightOf(points);
    });
    m_pad->setFocus();
}

void CDlgTextFrameEdit::ShowColors() {
    m_foreground->SetBulbColor(m_bench.palette.Color(designer::kForeground));
    m_background->SetBulbColor(m_bench.palette.Color(designer::kBackground));
}

void CDlgTextFrameEdit::ChooseColor() {
    Palette& palette = m_bench.palette;
    CDlgSelectColor(this, palette, palette.SlotOf(designer::kForeground), std::nullopt,
                    [&](PaletteSide side, int slot) {
                        palette.Select(side, slot);
                        if (side == designer::kForeground) m_color = palette.Color(side);
                        ShowColors();
                    })
        .exec();
    m_pad->setFocus();
}

// --- What the menu has, too

void CDlgTextFrameEdit::CheckSpelling() {
    if (const auto words = MakeSpellChecker(); !words)
        Ask({"There is no dictionary on this computer.", "", PromptIcon::Warning});
    else if (designer::CheckSpelling(*m_pad, *words))
        Ask({"Spell Check Completed", "Finished Spell Check"});
    m_pad->moveCursor(QTextCursor::Start);
    m_pad->setFocus();
}

void CDlgTextFrameEdit::ShowMenu(QPoint place) {
    QMenu menu;
    const auto add = [&](int button, const char* text, bool isEnabled = true) {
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
    menu.exec(m_pad->viewport()->mapToGlobal(place));
}

bool CDlgTextFrameEdit::Convert() {
    if (m_color) m_pad->DropColors();
    const CodedText coded = m_pad->GetCodedText();
    const size_t length = coded.text.size() + (m_color ? CodeFor(TextPart::Color, 0).size() : 0);
    if (length > kMostStoredText)
        return Refuse(
            kPad, Format("The text and its looks take %zu characters. A frame holds %zu.", length, kMostStoredText));
    if (!SaysYes("Proceed with Converting to text frame?", "Warning", PromptIcon::None)) return false;
    m_take(coded, m_color);
    return true;
}

void CDlgTextFrameEdit::accept() {
    if (Convert()) CLxCmnDialog::accept();
}

}  // namespace designer
