/*
 * Builds four modal dialogs that ask for a number, a list entry, a gamma value and a colour
 * resolution. The caller fills the object's fields, calls its DoGet method and reads the fields
 * again when that returns true, which means that the dialog was accepted. Each method sets the
 * contents first and then binds controls by their numbers, since a control must be in the dialog
 * before it can be found there. Signals between controls are connected before the binding, so that
 * starting values pass through them too.
 */
#include "libs/commondlg/picture_dialogs.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDoubleSpinBox>
#include <QLabel>
#include <QListWidget>
#include <QRadioButton>
#include <QScrollBar>
#include <algorithm>
#include <cmath>
#include <iterator>

#include "libs/commondlg/cmn_dialog.h"
#include "platform/window/spin_box.h"

using platform::Make;
using platform::ToQt;

namespace {

// Numbers by which a dialog finds its controls. They need to differ only within one dialog:
// kEnabled and kLabel serve in several.
enum Control {
    kList = 1003,
    kChoices = 1010,
    kEnabled = 1085,
    kLabel = 2680,
    kValue = 2681,
    kScroll = 2682,
    kChoicesLabel = 2101,
    kGamma = 2821,
    kGammaLabel = 2822,
    kGammaScroll = 2823,
};

// Its mnemonic leads to the field.
QLabel* MakeCaption(int number, std::string_view text, QWidget* field) {
    auto* caption = Make<QLabel>(number, text);
    caption->setBuddy(field);
    return caption;
}

// `line` is the step of the arrows and `page` that of a click beside the handle. A scroll bar
// takes no focus by default, so the policy is set to let Tab and the arrow keys reach it.
QScrollBar* MakeScrollBar(int number, int low, int high, int line, int page) {
    auto* scroll = Make<QScrollBar>(number);
    scroll->setOrientation(Qt::Horizontal);
    scroll->setRange(low, high);
    scroll->setSingleStep(line);
    scroll->setPageStep(page);
    scroll->setMinimumWidth(260);
    scroll->setFocusPolicy(Qt::StrongFocus);
    return scroll;
}

// `button` is the control's number, and `value` is what the caller's field holds. A choice is
// known by its place in the table, so the order of the entries matters to the code below.
struct Choice {
    int button;
    std::string_view text;
    int value;
};
constexpr Choice kBits[] = {
    {1100, "&1 (Mono)", 1}, {1101, "&4 (16 Color)", 4}, {1102, "&8", 8}, {1103, "&24 (Full Color)", 24}};
constexpr Choice kDitherings[] = {{1110, "&None", 0},         {1111, "&Floyd Stein", 0x10000},
                                  {1112, "&Stucki", 0x20000}, {1113, "&Burkes", 0x30000},
                                  {1114, "S&ierra", 0x40000}, {1115, "S&tevenson Arce", 0x50000},
                                  {1116, "&Jarvis", 0x60000}, {1117, "&Ordered", 0x70000}};
constexpr Choice kPalettes[] = {{1120, "Fi&xed", CLxCmnDlgLTColorRes::Fixed},
                                {1121, "O&ptimized", CLxCmnDlgLTColorRes::Optimized},
                                {1122, "I&dentity", CLxCmnDlgLTColorRes::Identity}};

template <size_t kCount>
QGroupBox* MakeChoices(std::string_view title, const Choice (&choices)[kCount]) {
    // Radio buttons exclude each other within one parent. A group box for each table keeps the
    // three choices independent.
    auto* column = new QVBoxLayout;
    for (const Choice& choice : choices) column->addWidget(Make<QRadioButton>(choice.button, choice.text));
    column->addStretch();
    return platform::Group(title, column);
}

// The last choice stands for every value that is none of the others.
template <size_t kCount>
void BindTo(CLxCmnDlgDllBase& dialog, const Choice (&choices)[kCount], int value, int& chosen) {
    // A value that is not found gives the end of the table, which is cut back to the last place.
    // With kBits, 4 gives place 1, while 16 gives min(4, 3) = 3, the button for 24 bits.
    const auto* found = std::ranges::find(choices, value, &Choice::value);
    chosen = static_cast<int>(std::min<ptrdiff_t>(found - choices, kCount - 1));
    std::vector<int> buttons;
    for (const Choice& choice : choices) buttons.push_back(choice.button);
    // `chosen` is bound and not just read, so the caller's variable must live until the dialog has
    // ended.
    dialog.BindChoice(buttons, chosen);
}

}  // namespace

bool CLxCmnDlgLTRange::DoGetRange(QWidget* parent) {
    CLxCmnDlgDllBase dialog(130, caption, parent);
    auto* number = Make<platform::SpinBox>(kValue);
    number->setRange(minimum, maximum);
    auto* scroll = MakeScrollBar(kScroll, minimum, maximum, lineStep, pageStep);
    auto* choiceBox = Make<QComboBox>(kChoices);
    for (const std::string& name : choices) choiceBox->addItem(ToQt(name));
    dialog.SetContents(platform::Column({
        Make<QCheckBox>(kEnabled, "&Enabled"),
        platform::Row({MakeCaption(kLabel, label, number), number, platform::Stretch()}),
        scroll,
        platform::Row({MakeCaption(kChoicesLabel, choicesLabel, choiceBox), choiceBox, platform::Stretch()}),
        platform::Stretch(),
    }));
    // Each control follows the other. This comes to rest because setValue sends no signal when the
    // value is already the same. Only the number is bound below, and the scroll bar gets its
    // position through this connection.
    QObject::connect(number, &QSpinBox::valueChanged, scroll, &QScrollBar::setValue);
    QObject::connect(scroll, &QScrollBar::valueChanged, number, &QSpinBox::setValue);
    dialog.Bind(kValue, value, minimum, maximum);
    dialog.Bind(kChoices, choice);
    // The box and its caption are hidden together when there is nothing to choose. They must
    // already lie in the dialog, because setVisible(true) would open a widget without a parent as
    // a window of its own.
    for (int control : {kChoices, kChoicesLabel}) dialog.Control<QWidget>(control)->setVisible(!choices.empty());
    dialog.Bind(kEnabled, isEnabled);
    dialog.EnableWith(kEnabled, {kLabel, kValue, kScroll, kChoicesLabel, kChoices});
    // The check box is only hidden and stays bound to isEnabled, so the caller's value still
    // counts when canBeLeftOut is false.
    dialog.Control<QWidget>(kEnabled)->setVisible(canBeLeftOut);
    return dialog.exec() == QDialog::Accepted;
}

bool CLxCmnDlgLTList::DoGetListItem(QWidget* parent) {
    CLxCmnDlgDllBase dialog(131, caption, parent);
    auto* list = Make<QListWidget>(kList);
    for (const std::string& entry : entries) list->addItem(ToQt(entry));
    // A double click on an entry does the same as choosing it and pressing OK.
    QObject::connect(list, &QListWidget::itemDoubleClicked, &dialog, [&] { dialog.accept(); });
    dialog.SetContents(
        platform::Column({Make<QCheckBox>(kEnabled, "&Enabled"), MakeCaption(kLabel, label, list), list}));
    dialog.Bind(kList, selection);
    dialog.Bind(kEnabled, isEnabled);
    dialog.EnableWith(kEnabled, {kLabel, kList});
    return dialog.exec() == QDialog::Accepted;
}

bool CLxCmnDlgLTGamma::DoGetGammaCorrection(QWidget* parent) {
    CLxCmnDlgDllBase dialog(5193, "Gamma Correct", parent);
    auto* number = Make<QDoubleSpinBox>(kGamma);
    number->setSingleStep(0.01);
    // A scroll bar knows only whole numbers, so it counts hundredths: 1 to 500 stand for 0.01 to
    // 5.00. Its line step of 1 equals the field's step of 0.01, and a page is 0.10.
    auto* scroll = MakeScrollBar(kGammaScroll, 1, 500, 1, 10);
    dialog.SetContents(platform::Column({
        Make<QCheckBox>(kEnabled, "&Enable"),
        platform::Row({MakeCaption(kGammaLabel, "Gamma:", number), number, platform::Stretch()}),
        scroll,
        platform::Stretch(),
    }));
    QObject::connect(number, &QDoubleSpinBox::valueChanged, scroll,
                     [=](double shown) { scroll->setValue(static_cast<int>(std::lround(shown * 100))); });
    QObject::connect(scroll, &QScrollBar::valueChanged, number,
                     [=](int hundredths) { number->setValue(hundredths / 100.0); });
    dialog.Bind(kGamma, gamma, 0.01, 5.0);
    dialog.Bind(kEnabled, isEnabled);
    dialog.EnableWith(kEnabled, {kGammaLabel, kGamma, kGammaScroll});
    return dialog.exec() == QDialog::Accepted;
}

bool CLxCmnDlgLTColorRes::DoGetColorRes(QWidget* parent) {
    CLxCmnDlgDllBase dialog(135, "Color Resolution", parent);
    auto* ditherings = MakeChoices("Dithering Method", kDitherings);
    auto* palettes = MakeChoices("Palette", kPalettes);
    dialog.SetContents(platform::Row({MakeChoices("Bits Per Pixel", kBits), ditherings, palettes}));
    // The place of the full colour entry in kBits; it has to change with the table if entries are
    // added before it.
    const auto* fullColor = dialog.Control<QRadioButton>(kBits[3].button);
    // Full colour uses neither dithering nor a palette, so both groups are greyed. Connected
    // before BindTo, so that a dialog which starts with 24 bits shows this at once.
    QObject::connect(fullColor, &QRadioButton::toggled, &dialog, [=](bool isFull) {
        ditherings->setEnabled(!isFull);
        palettes->setEnabled(!isFull);
    });
    // The choices live in local variables, so the object's own fields stay untouched when the
    // dialog is cancelled.
    int bitsChoice = 0, ditheringChoice = 0, paletteChoice = 0;
    BindTo(dialog, kBits, bitsPerPixel, bitsChoice);
    BindTo(dialog, kDitherings, dithering, ditheringChoice);
    BindTo(dialog, kPalettes, palette, paletteChoice);
    if (dialog.exec() != QDialog::Accepted) return false;
    bitsPerPixel = kBits[bitsChoice].value;
    // Greyed groups keep their checked buttons, so these are overruled here. 24 bits with Jarvis
    // checked gives dithering 0 and NoPalette, while 8 bits with Stucki gives 0x20000 and the
    // checked palette.
    const bool hasPalette = bitsPerPixel <= 8;
    dithering = hasPalette ? kDitherings[ditheringChoice].value : 0;
    palette = hasPalette ? kPalettes[paletteChoice].value : NoPalette;
    return true;
}
