/*
 * Shows log lines in a list that is filled in batches. AppendLog only stores lines in m_lines and
 * starts a timer; when that ends, ShowLines moves them all into the list, drops the oldest items
 * and scrolls to the end. Lines that arrive while the window can't be seen wait in m_lines, which
 * is kept within a limit as well.
 */
#include "apps/mirror/log_view.h"

#include <array>

#include "platform/base/text.h"
#include "platform/window/controls.h"
#include "platform/window/icons.h"

namespace mirror {

namespace {

constexpr int kMostLines = 2001;
constexpr int kPause = 500;  // milliseconds
constexpr int kLogNumber = 1067;

const QIcon& IconOf(LogKind kind) {
    // Made once, at the first call. The value of a kind is its index, so each must stay below 14;
    // a kind that no call of set names has an empty icon.
    static const auto icons = [] {
        std::array<QIcon, 14> all;
        const auto set = [&](std::initializer_list<LogKind> kinds, const char* color, const char* shapes) {
            for (const LogKind one : kinds)
                all[static_cast<size_t>(one)] =
                    platform::LineIcon(platform::Format("<g stroke='%s'>%s</g>", color, shapes));
        };
        set({LogKind::Copied, LogKind::ValueSet}, "#2a8a3e", "<path d='M3 8.5l3.5 3.5L13 4.5'/>");
        set({LogKind::FolderMade, LogKind::KeyMade}, "#2a8a3e", "<path d='M8 3.5v9M3.5 8h9'/>");
        set({LogKind::Deleted, LogKind::FolderDeleted}, "#8a6a1e", "<path d='M3.5 8h9'/>");
        set({LogKind::Refused, LogKind::Failure, LogKind::ValueRefused}, "#c62828", "<path d='M4 4l8 8M12 4l-8 8'/>");
        set({LogKind::AllStarted, LogKind::AllStopped, LogKind::State}, "#2f6fb5", "<circle cx='8' cy='8' r='4'/>");
        return all;
    }();
    return icons[static_cast<size_t>(kind)];
}

}  // namespace

CLxMirrorLogView::CLxMirrorLogView() : m_next([this] { ShowLines(); }) {
    platform::SetNumber(*this, kLogNumber);
    setTextElideMode(Qt::ElideNone);
    setHorizontalScrollMode(ScrollPerPixel);
    setSelectionMode(ExtendedSelection);
}

// For each change the list measures all that it holds, and mirrors tell of hundreds in a second.
void CLxMirrorLogView::AppendLog(std::span<const LogLine> lines) {
    m_lines.insert(m_lines.end(), lines.begin(), lines.end());
    // Cut back in large blocks, not line by line: 4002 waiting lines are left alone, 4003 shrink
    // to the newest 2001.
    if (m_lines.size() > 2 * kMostLines) m_lines.erase(m_lines.begin(), m_lines.end() - kMostLines);
    // A timer that runs is not started again, or a steady stream of lines would put off the
    // showing for ever.
    if (!m_next.Runs()) m_next.StartOnce(kPause);
}

void CLxMirrorLogView::ClearLog() {
    // Lines still waiting go too, or they would appear after the clearing.
    m_lines.clear();
    clear();
}

void CLxMirrorLogView::ShowLines() {
    // The lines stay where they are and the next look comes after another pause.
    if (!isVisible() || window()->isMinimized()) return m_next.StartOnce(kPause);
    const std::vector<LogLine> lines = std::exchange(m_lines, {});
    for (const LogLine& line : lines) {
        bool isFirst = true;
        // A text with line breaks gives one item for each piece: "a\nb" becomes "a" with the icon
        // and "b" indented below it. The last piece ends at npos, which also ends the loop.
        for (size_t begin = 0, end = 0; end != std::string::npos; begin = end + 1) {
            end = line.text.find('\n', begin);
            const std::string piece = line.text.substr(begin, end - begin);
            if (isFirst)
                addItem(new QListWidgetItem(IconOf(line.kind), platform::ToQt(piece)));
            else
                addItem(platform::ToQt(std::string(28, ' ') + piece));
            isFirst = false;
        }
    }
    // Counts items, not log lines, and removes the excess in one change.
    if (const int excess = count() - kMostLines; excess > 0) model()->removeRows(0, excess);
    scrollToBottom();
}

}  // namespace mirror
