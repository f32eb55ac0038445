/*
 * Links the controls for letters with the text being written, in both directions. What the user
 * picks goes through Change, which alters the style on show, copies it to the workbench as the
 * choice for the next text, keeps the font in the settings and tells the listeners. The other way
 * round, ShowText reads the look at the caret, or the choice for the next text if there is none,
 * and puts it into the boxes. A filter on the window sends letters typed into the number boxes on
 * to the picture, which also gets the keyboard back after most choices.
 */
#include "apps/designer/tools/text_bars.h"

#include <QComboBox>
#include <QCoreApplication>
#include <QGuiApplication>
#include <QIntValidator>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QSignalBlocker>
#include <cstdlib>

#include "apps/designer/command_rows.h"
#include "apps/designer/drawing/text_edit.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/tools/text_icons.h"
#include "common/record_text.h"
#include "libs/commondlg/fields.h"
#include "libs/commondlg/font_choice.h"
#include "libs/commondlg/font_dialog.h"
#include "platform/window/controls.h"
#include "platform/window/layout.h"
#include "platform/window/short_label.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kFace = 2510, kSize = 2511;
constexpr int kCharSpacing = 2681, kLineSpacing = 2767, kWordSpacing = 2768, kMode = 2772, kCode = 2837;

constexpr int kMostHeight = 1024, kMostSpacing = 50;

// Ties the number of a box to the member it sets, so that the constructor and ShowStyle go through
// the same rows.
constexpr struct {
    int number;
    int TextStyle::*value;
    const char* label;
} kSpacings[] = {{kCharSpacing, &TextStyle::charSpacing, "Char:"},
                 {kLineSpacing, &TextStyle::lineSpacing, "Line:"},
                 {kWordSpacing, &TextStyle::wordSpacing, "Word:"}};

constexpr CommandRow kCommands[] = {
    {kSelectFont, "&Font Select...", "", "Choose face, size and style of letters"},
    {kBold, "&Bold", "", "Bold letters", "", kBoldIcon},
    {kItalic, "&Italic", "", "Slanted letters", "", kItalicIcon},
    {kUnderline, "&Underline", "", "A line under the letters", "", kUnderlineIcon},
    {kStrikeOut, "&Strikeout", "", "A line through the letters", "", kStrikeOutIcon},
    {kAlignLeft, "&Left", "", "Lines begin at the left", "", kLeftIcon},
    {kAlignCenter, "&Center", "", "Lines stand in the middle", "", kCenterIcon},
    {kAlignRight, "&Right", "", "Lines end at the right", "", kRightIcon},
};

// Tells when its arrows were used with the mouse.
class SpacingBox : public SpinBox {
public:
    explicit SpacingBox(std::function<void()> stepped) : m_stepped(std::move(stepped)) {}

protected:
    void stepBy(int steps) override {
        SpinBox::stepBy(steps);
        // Steps also come from the arrow keys and the wheel; a button held down marks those made
        // with the mouse.
        m_isStepped = QGuiApplication::mouseButtons() != Qt::NoButton;
    }
    void mouseReleaseEvent(QMouseEvent* event) override {
        SpinBox::mouseReleaseEvent(event);
        // Told at the release, as an arrow held down goes on stepping. The mark is cleared along
        // with it, so that a later click into the number doesn't count as a step.
        if (std::exchange(m_isStepped, false)) m_stepped();
    }

private:
    const std::function<void()> m_stepped;
    bool m_isStepped = false;
};

}  // namespace

TextBars::TextBars(Workbench& bench, Commands& commands, QToolBar& font, QToolBar& details)
    : m_bench(bench),
      m_font(font),
      m_details(details),
      m_faces(Make<QComboBox>(kFace)),
      m_sizes(Make<QComboBox>(kSize)),
      m_keys(*font.window(), [this](const QKeyEvent& key) { return PassOn(key); }) {
    AddFaces(*m_faces, Faces::Installed);
    m_faces->setToolTip(ToQt("Select Font"));
    // This signal comes when the user picks an entry, not when the program sets one, so showing a
    // face doesn't change the style.
    QObject::connect(m_faces, &QComboBox::activated, &m_listener, [this] {
        // The width goes back to 0, so that one that belonged to the former face isn't carried
        // over to the new one.
        Change([this](TextStyle& style) {
            SetFieldText(style.font.face, FromQt(m_faces->currentText()));
            style.font.width = 0;
        });
        m_bench.takeKeys();
    });
    m_faces->setFocusPolicy(Qt::TabFocus);  // a click into the list leaves the keyboard where it is
    m_sizes->setToolTip(ToQt("Font Size"));
    TakeTyped(*m_sizes);
    // Keeps letters out of the box; which sizes are taken is for ChangeSize to decide.
    m_sizes->setValidator(new QIntValidator(1, 9999, m_sizes));
    m_sizes->setMinimumContentsLength(4);
    QObject::connect(m_sizes, &QComboBox::activated, &m_listener, [this] {
        ChangeSize();
        m_bench.takeKeys();
    });
    // Comes with Enter and when the box loses the keyboard. The keyboard isn't sent to the picture
    // here, as the user may just have gone to another box. A second call for the same size changes
    // nothing.
    QObject::connect(m_sizes->lineEdit(), &QLineEdit::editingFinished, &m_listener, [this] { ChangeSize(); });
    AddCommands(commands);
    font.addWidget(m_faces);
    font.addWidget(m_sizes);
    commands.AddTo(font, {kBold, kItalic, kUnderline, kStrikeOut, 0, kAlignLeft, kAlignCenter, kAlignRight});

    QBoxLayout* row = Row({});
    for (const auto& [number, value, label] : kSpacings) {
        auto* box = new SpacingBox([this] { m_bench.takeKeys(); });
        SetNumber(*box, number);
        SetLimits(*box, -kMostSpacing, kMostSpacing);
        box->setKeyboardTracking(false);  // a number counts when all of it is typed
        QObject::connect(box, &QSpinBox::valueChanged, &m_listener, [this, member = value](int spacing) {
            Change([=](TextStyle& style) { style.*member = spacing; });
        });
        row->addWidget(Make<QLabel>(0, label));
        row->addWidget(box);
    }
    for (const auto& [number, label] : {std::pair{kMode, "   Mode:"}, {kCode, "   Code:"}}) {
        row->addWidget(Make<QLabel>(0, label));
        row->addWidget(Make<ShortLabel>(number));
    }
    row->setContentsMargins(6, 0, 6, 0);
    auto* part = new QWidget;
    part->setLayout(row);
    details.addWidget(part);
    // Last, because it looks up the boxes and labels that have been put into the bar above.
    ShowText(nullptr);
}

void TextBars::AddCommands(Commands& commands) {
    AddRows(commands, kCommands);
    commands.Handle(kSelectFont, [this] { SelectFont(); });
    // Bold is a weight and not a flag: letters heavier than kBoldWeight show as bold, too, and the
    // command takes them back to kNormalWeight.
    commands.Handle(
        kBold, [this] { ToggleBold(); }, CheckedIf([this] { return m_shown.font.weight >= kBoldWeight; }));
    // These are flags in the font record, so one handler with a pointer to the member does for
    // them all.
    for (const auto& [command, effect] : {std::pair{kItalic, &FontRecord::italic},
                                          {kUnderline, &FontRecord::underline},
                                          {kStrikeOut, &FontRecord::strikeOut}}) {
        commands.Handle(
            command, [this, effect = effect] { Toggle(effect); },
            CheckedIf([this, effect = effect] { return m_shown.font.*effect != 0; }));
    }
    // The justification of a text counts from 1: left, centre, right.
    for (const auto& [command, side] : {std::pair{kAlignLeft, 1}, {kAlignCenter, 2}, {kAlignRight, 3}}) {
        commands.Handle(
            command, [this, side = side] { Align(side); },
            CheckedIf([this, side = side] { return m_shown.justification == side; }));
    }
}

std::vector<int> TextBars::MenuCommands() {
    return {kSelectFont, 0, kBold, kItalic, kUnderline, kStrikeOut, 0, kAlignLeft, kAlignCenter, kAlignRight};
}

// Starts from what the bars show, and leaves all of it the choice for the next text, too.
void TextBars::Change(const std::function<void(TextStyle&)>& change) {
    change(m_shown);
    // The sizes on offer depend on the face, which may just have changed.
    ShowSizes();
    // Must be stored before the listeners are told, so that they find the new style. Of this style
    // the settings keep the font alone, without spacing and justification.
    m_bench.text = m_shown;
    m_bench.settings.Change([this](EditorSettings& settings) { settings.font = m_shown.font; });
    m_bench.textStyleChanged();
}

void TextBars::Choose(const std::function<void(TextStyle&)>& change) {
    Change(change);
    m_bench.takeKeys();
}

void TextBars::ToggleBold() {
    Choose([](TextStyle& style) { style.font.weight = style.font.weight < kBoldWeight ? kBoldWeight : kNormalWeight; });
}

void TextBars::Toggle(uint8_t FontRecord::*effect) {
    Choose([=](TextStyle& style) { style.font.*effect = !(style.font.*effect); });
}

void TextBars::Align(int side) {
    Choose([=](TextStyle& style) { style.justification = side; });
}

// Boxes for numbers have no use for letters: they are for the text, like all that is typed after Enter.
bool TextBars::PassOn(const QKeyEvent& key) {
    QWidget* focused = m_font.window()->focusWidget();
    // The list of faces keeps its letters, and keys with Ctrl or Alt are left to the commands.
    if (!focused || !(m_font.isAncestorOf(focused) || m_details.isAncestorOf(focused)) || focused == m_faces ||
        key.modifiers() & (Qt::ControlModifier | Qt::AltModifier))
        return false;
    const QString text = key.text();
    const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    // Digits and the minus sign belong to the number: "5" and "-" stay in the box, "a" goes to the
    // text. With another tool in use just Enter is passed on.
    const bool isLetter = m_bench.tools.tool == kToolText && !text.isEmpty() && text[0].isPrint() &&
                          !text[0].isDigit() && text[0] != QLatin1Char('-');
    if (!isEnter && !isLetter) return false;
    // The box doesn't track the keyboard, so a number half typed isn't its value yet. It is taken
    // now, as is the size, so that the letter that follows already has the new look.
    if (auto* number = qobject_cast<QSpinBox*>(focused)) number->interpretText();
    ChangeSize();
    m_bench.takeKeys();
    // Sent on only if the keyboard has really moved. Otherwise the letter would come back to the
    // same box, and from there to this method again.
    if (QWidget* picture = m_font.window()->focusWidget(); isLetter && picture != focused) {
        QKeyEvent typed(QEvent::KeyPress, key.key(), key.modifiers(), text);
        QCoreApplication::sendEvent(picture, &typed);
    }
    return true;
}

void TextBars::ChangeSize() {
    // Text that is no number reads as 0. A height of 0, or one beyond the limit in either
    // direction, brings back the size shown before. Heights may be negative, hence the abs.
    const int32_t height = HeightOf(m_sizes->currentText().toInt());
    if (height == 0 || std::abs(height) > kMostHeight) return ShowSizes();
    // Compared in points, as the box shows them: a height that reads as the same size isn't
    // replaced by a slightly different one.
    if (PointsOf(height) == PointsOf(m_shown.font.height)) return;
    Change([=](TextStyle& style) { style.font.height = height; });
}

void TextBars::SelectFont() {
    // The dialog works on a copy, so Cancel leaves the style on show as it was.
    FontRecord font = m_shown.font;
    CLxCmnDlgFontSel dialog(font, m_font.window(), Faces::Installed);
    dialog.ShowColor(false);
    if (dialog.exec() == QDialog::Accepted) Change([&](TextStyle& style) { style.font = font; });
    m_bench.takeKeys();
}

// --- What they show

void TextBars::ShowText(const CLxTextEdit* text) {
    TextStyle style = m_bench.text;
    const char* code = "";
    if (text) {
        const TextSpot spot = text->GetCaretAttributes();
        // A negative index means that no font is known at the caret; that of the next text stands
        // in for it.
        if (spot.look.font >= 0) style.font = text->GetFont(static_cast<size_t>(spot.look.font));
        style = {style.font, text->GetJustification(), spot.look.charSpacing, spot.look.lineSpacing,
                 spot.look.wordSpacing};
        code = NameOf(spot.part);
    }
    Control<ShortLabel>(m_details, kMode)->Show(ToQt(!text || text->IsInsertMode() ? "Insert" : "OverWrite"));
    Control<ShortLabel>(m_details, kCode)->Show(ToQt(code));
    // An unchanged style leaves the boxes alone, along with what is being typed in them. The empty
    // list of sizes marks the first call, when the boxes must be filled even if the style equals
    // the initial one.
    if (style != m_shown || m_sizes->count() == 0) ShowStyle(style);
}

void TextBars::ShowStyle(const TextStyle& style) {
    // Set before the boxes, as ShowSizes reads it.
    m_shown = style;
    ShowFace(*m_faces, FieldText(style.font.face));
    ShowSizes();
    for (const auto& [number, value, label] : kSpacings) {
        ShowValue(*Control<SpinBox>(m_details, number), style.*value);
    }
}

void TextBars::ShowSizes() {
    // Clearing and filling the list changes its current entry, which must not pass for a choice of
    // the user.
    const QSignalBlocker blocker(m_sizes);
    m_sizes->clear();
    for (int points : SizesOf(FieldText(m_shown.font.face))) m_sizes->addItem(QString::number(points));
    // After the entries, because the first one added puts its own number into the edit field.
    m_sizes->setEditText(QString::number(PointsOf(m_shown.font.height)));
}

}  // namespace designer
