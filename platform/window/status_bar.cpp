#include "platform/window/status_bar.h"

#include <QApplication>
#include <QEvent>

#include "platform/window/lock_keys.h"
#include "platform/window/qt_text.h"
#include "platform/window/short_label.h"

namespace platform {

class StatusBar::Text : public ShortLabel {
public:
    Text() { setIndent(6); }
};

StatusBar::StatusBar(const std::vector<int>& shares) {
    for (const int share : shares) {
        auto* text = m_texts.emplace_back(new Text);
        // Qt's own shares would leave it less than it needs.
        if (share) text->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
        addWidget(text);
    }
    connect(this, &QStatusBar::messageChanged, this, [this] { ShowTexts(); });
}

void StatusBar::SetText(size_t index, std::string_view text) {
    m_texts.at(index)->Show(ToQt(text));
    ShowTexts();
}

void StatusBar::ShowTexts() {
    if (!currentMessage().isEmpty()) return;  // it stands in their place
    bool isUsed = false;  // the last ones leave their room to the others until they have something to tell
    for (size_t i = m_texts.size(); i-- > 1;) m_texts[i]->setVisible(isUsed |= !m_texts[i]->text().isEmpty());
}

void StatusBar::AddLockKeys() {
    if (!ReadLockKeys()) return;
    for (const char* name : {"CAP", "NUM", "SCRL"}) {
        auto* lock = m_locks.emplace_back(new Text);
        lock->Show(ToQt(name));
        addPermanentWidget(lock);
    }
    ShowLockKeys();
    qApp->installEventFilter(this);
}

void StatusBar::ShowLockKeys() {
    const LockKeys keys = ReadLockKeys().value_or(LockKeys());
    const bool isOn[] = {keys.isCapsOn, keys.isNumOn, keys.isScrollOn};
    for (size_t i = 0; i < m_locks.size(); ++i) m_locks[i]->setEnabled(isOn[i]);
}

// The keys may have changed while another program had the focus.
bool StatusBar::eventFilter(QObject*, QEvent* event) {
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
    if (isKey || event->type() == QEvent::ApplicationActivate) ShowLockKeys();
    return false;
}

}  // namespace platform
