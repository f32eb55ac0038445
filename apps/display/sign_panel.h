// How the sign stands, and the buttons for what is done most: large enough to be read from across the room.
#pragma once

#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QSpinBox>
#include <functional>
#include <map>
#include <optional>
#include <string>

#include "apps/display/cell_button.h"
#include "apps/display/console_commands.h"
#include "apps/display/large_text.h"
#include "apps/display/operated_sign.h"
#include "platform/window/commands.h"

namespace display {

class SignPanel : public QWidget {
public:
    enum Number { kQueue = 1002, kCurrent = 1006, kFrame = 1011, kDisplayMode = 1015, kFrameLabel = 1018 };

    SignPanel(platform::Commands& commands, std::function<void()> displayModeChanged);

    void ShowPage(PageMode mode);
    void ShowState(const SignState& state);

    // Whether signs show a preview of data: nothing while there is none. The script has made it.
    void ShowPreview(std::optional<bool> isStatic, const std::string& script);

    DisplayMode Mode() const { return static_cast<DisplayMode>(m_modes->currentRow()); }
    void SetMode(DisplayMode mode) { m_modes->setCurrentRow(static_cast<int>(mode)); }

    // The box shows the selected frame of the sign unless somebody types. What was typed counts for the next order.
    bool IsFrameTyped() const { return m_isFrameTyped; }
    bool IsFrameInFocus() const { return m_frame->hasFocus(); }
    int TakeFrame();

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    template <class Button = QPushButton>
    Button* MakeButton(int command, const char* text = "");
    void ShowFrame();

    platform::Commands& m_commands;
    FittingLabel* m_current;
    QListWidget* m_modes;
    QListWidget* m_queue;
    std::map<int, QAbstractButton*> m_buttons;
    QWidget* m_stepping;
    QLabel* m_frameLabel;
    QSpinBox* m_frame;
    QPushButton* m_showFrame;
    std::string m_sequence;  // on show
    int m_selectedFrame = 0;
    bool m_isFrameTyped = false;
};

}  // namespace display
