// The bars for text: face, size and style, and the room between letters. They tell how letters look at the caret, and
// change what is typed from there on.
#pragma once

#include <QToolBar>
#include <functional>

#include "apps/designer/workbench.h"
#include "platform/window/commands.h"
#include "platform/window/key_filter.h"

class QComboBox;

namespace designer {

class CLxTextEdit;

enum TextCommand {
    kSelectFont = 6600,
    kBold = 33007,
    kItalic = 33008,
    kUnderline = 33009,
    kStrikeOut = 33016,
    kAlignLeft = 33027,
    kAlignCenter = 33026,
    kAlignRight = 33025,
};

class TextBars {
public:
    // Adds the commands for fonts, and fills both bars.
    TextBars(Workbench& bench, platform::Commands& commands, QToolBar& font, QToolBar& details);

    static std::vector<int> MenuCommands();

    void ShowText(const CLxTextEdit* text);  // null without one: what the next one will look like

private:
    void AddCommands(platform::Commands& commands);
    void Change(const std::function<void(TextStyle&)>& change);
    void Choose(const std::function<void(TextStyle&)>& change);  // and the keys go on to the picture
    void ToggleBold();
    void Toggle(uint8_t platform::FontRecord::*effect);
    void Align(int side);
    bool PassOn(const QKeyEvent& key);
    void ShowStyle(const TextStyle& style);
    void ShowSizes();
    void ChangeSize();
    void SelectFont();

    Workbench& m_bench;
    QToolBar& m_font;
    QToolBar& m_details;
    QComboBox* m_faces;
    QComboBox* m_sizes;
    platform::KeyFilter m_keys;
    TextStyle m_shown;
    QObject m_listener;  // to the boxes, which the window deletes later than this
};

}  // namespace designer
