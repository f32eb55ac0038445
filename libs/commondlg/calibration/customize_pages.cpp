/*
 * Builds two pages of settings, one for the marks of an area and one for hot keys. The marks page
 * binds its controls to the fields of the caller's AreaMarks, except for the colour, which it
 * holds itself until Accept. The hot keys page changes the caller's HotKeys as soon as a key is
 * set, and reads its labels back from there. Both keep references, so what the caller passes must
 * outlive the page.
 */
#include "libs/commondlg/calibration/customize_pages.h"

#include <QCheckBox>
#include <QColorDialog>
#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>

#include "platform/base/text.h"
#include "platform/window/key_box.h"
#include "platform/window/spin_box.h"

using platform::Column;
using platform::Form;
using platform::Make;
using platform::Page;

namespace {

// The numbers run on from 1061 and from 1081, so an entry put in between renumbers those after it
// in its group.
enum Control {
    kShowCross = 1061,
    kCrossWidth,
    kCrossLength,
    kShowOutline,
    kOutlineWidth,
    kCustomColor,
    kCommandList = 1081,
    kDescription,
    kKeyNow,
    kNewKey,
    kSetKey,
    kAssignedTo,
};

// Rows stand in the order of the values, so a row's index is also the index of its number.
// MarksPage hands the same list to BindRows, and the two must not differ.
QComboBox* MakeNumbers(int number, const std::vector<uint32_t>& values) {
    auto* box = Make<QComboBox>(number);
    for (const uint32_t value : values) box->addItem(QString::number(value));
    return box;
}

class MarksPage : public Page {
public:
    MarksPage(AreaMarks& display, const std::vector<uint32_t>& crossWidths, const MarkNames& names)
        : Page(134), m_display(display) {
        const std::vector<uint32_t> outlineWidths = {1, 2, 3, 4, 5, 6};
        auto* color = Make<QPushButton>(kCustomColor);
        auto* length = Make<platform::SpinBox>(kCrossLength);
        length->SetStepRange(1, 100);
        SetContents(
            Column({Make<QCheckBox>(kShowCross, std::string("S&how ") + names.cross),
                    Form({{"&Width:", MakeNumbers(kCrossWidth, crossWidths)}, {"&Length:", length}}),
                    Make<QCheckBox>(kShowOutline, std::string("Sh&ow ") + names.outline),
                    Form({{"Widt&h:", MakeNumbers(kOutlineWidth, outlineWidths)}, {"Custom Display Color:", color}}),
                    platform::Stretch()}));
        Bind(kShowCross, display.showsCross);
        BindRows(kCrossWidth, display.crossWidth, crossWidths);
        Bind(kCrossLength, display.crossLength, 1, 100);
        Bind(kShowOutline, display.showsOutline);
        BindRows(kOutlineWidth, display.outlineWidth, outlineWidths);
        EnableWith(kShowCross, {kCrossWidth, kCrossLength});
        EnableWith(kShowOutline, {kOutlineWidth});
        // A cancelled colour dialog gives an invalid colour, and the one shown before stays.
        OnClick(kCustomColor, [this] {
            const QColor chosen = QColorDialog::getColor(m_color, this);
            if (chosen.isValid()) ShowColor(chosen);
        });
        // Also sets m_color, so that Accept writes the stored colour back when the person picks no
        // other.
        ShowColor(platform::FromStoredColor(display.customColor));
    }

    void Accept() override { m_display.customColor = platform::ToStoredColor(m_color); }

private:
    // Keeps m_color and the button together: whatever the button shows is what Accept will store.
    // Pure red reads "Red: 255  Green: 0  Blue: 0" beside a sample of it.
    void ShowColor(const QColor& color) {
        m_color = color;
        QPixmap sample(32, 16);
        sample.fill(color);
        auto* button = Control<QPushButton>(kCustomColor);
        button->setIcon(sample);
        button->setIconSize(sample.size());
        button->setText(
            platform::ToQt(platform::Format("Red: %d  Green: %d  Blue: %d", color.red(), color.green(), color.blue())));
    }

    AreaMarks& m_display;
    QColor m_color;
};

class HotKeysPage : public Page {
public:
    explicit HotKeysPage(HotKeys& keys) : Page(135), m_keys(keys) {
        auto* commands = Make<QListWidget>(kCommandList);
        for (int command = 0; command < std::ssize(keys.Commands()); ++command) {
            auto* item = new QListWidgetItem(platform::ToQt(CommandOf(command).name), commands);
            // Each item carries its command's index, because sorting by name separates rows from
            // indexes: the first row may well be command 5.
            item->setData(Qt::UserRole, command);
        }
        commands->sortItems();
        commands->setMinimumHeight(8 * commands->fontMetrics().lineSpacing());
        auto* description = Make<QLabel>(kDescription);
        description->setWordWrap(true);
        description->setMinimumHeight(2 * description->fontMetrics().lineSpacing());
        auto* newKey = Make<platform::KeyBox>(kNewKey);
        SetContents(
            Column({Form({{"&Command:", {commands, 1}}}), description,
                    Form({{"Current Hot Key:", Make<QLabel>(kKeyNow)},
                          {"&New Hot Key:", platform::Row({{newKey, 1}, Make<QPushButton>(kSetKey, "Set Hot &Key")})}}),
                    Make<QLabel>(kAssignedTo)}));
        connect(commands, &QListWidget::currentRowChanged, this, [this] { ShowCommand(); });
        connect(newKey, &QLineEdit::textChanged, this, [this] { ShowOwner(); });
        // The key takes effect in m_keys at once. ShowCommand then reads the current key anew and
        // empties the box for the next one.
        OnClick(kSetKey, [this, newKey] {
            m_keys.SetKey(Selected(), newKey->Key());
            SetModified();
            ShowCommand();
        });
        // Comes after the connections, since this first change of row is what fills the labels.
        commands->setCurrentRow(0);
    }

private:
    const HotKeyCommand& CommandOf(int command) const { return m_keys.Commands()[static_cast<size_t>(command)]; }
    // Needs a current item in the list, and gives the index of its command rather than its row.
    int Selected() const { return Control<QListWidget>(kCommandList)->currentItem()->data(Qt::UserRole).toInt(); }
    void ShowCommand() {
        Control<QLabel>(kDescription)->setText(platform::ToQt(CommandOf(Selected()).description));
        Control<QLabel>(kKeyNow)->setText(platform::ToQt(m_keys.GetKeyText(Selected())));
        // Emptying a box that is empty already changes no text and so sends no signal, which is
        // why ShowOwner is also called directly below.
        Control<platform::KeyBox>(kNewKey)->SetKey(0);
        ShowOwner();
    }
    // Tells whose key the typed one is now, before the person sets it. The line goes blank when no
    // command has it.
    void ShowOwner() {
        const int owner = m_keys.FindCommand(Control<platform::KeyBox>(kNewKey)->Key());
        const std::string text =
            owner == HotKeys::kNoCommand ? "" : std::string("Assigned To: ") + CommandOf(owner).name;
        Control<QLabel>(kAssignedTo)->setText(platform::ToQt(text));
    }

    HotKeys& m_keys;
};

}  // namespace

Page* MakeMarksPage(AreaMarks& marks, const std::vector<uint32_t>& crossWidths, const MarkNames& names) {
    return new MarksPage(marks, crossWidths, names);
}

Page* MakeHotKeysPage(HotKeys& keys) {
    return new HotKeysPage(keys);
}
