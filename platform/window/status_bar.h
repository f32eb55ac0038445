// The line at the bottom of a window: what the command under the pointer does, texts of the program's own, and which of
// the lock keys are on.
#pragma once

#include <QStatusBar>
#include <string_view>
#include <vector>

namespace platform {

class StatusBar : public QStatusBar {
public:
    // Texts of the program's own, side by side. Each takes the room that it needs, and those with a share divide the
    // rest; one that is cut off nevertheless is whole in its tip.
    explicit StatusBar(const std::vector<int>& shares = {});
    void SetText(size_t index, std::string_view text);

    void AddLockKeys();  // at the right end; only where the desktop tells

private:
    bool eventFilter(QObject* object, QEvent* event) override;
    void ShowTexts();
    void ShowLockKeys();

    class Text;
    std::vector<Text*> m_texts;
    std::vector<Text*> m_locks;
};

}  // namespace platform
