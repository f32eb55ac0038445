/*
 * Runs a modal dialog around a read-only text, so ShowText returns once it is closed.
 */
#include "apps/video/text_box.h"

#include <QFontDatabase>
#include <QPlainTextEdit>

#include "platform/window/dialog.h"

namespace video {

using namespace platform;

void ShowText(std::string_view caption, std::string_view text, QWidget* parent) {
    Dialog dialog(137, caption, parent);
    auto* lines = Make<QPlainTextEdit>(1001);
    lines->setReadOnly(true);
    lines->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    // The font has to be set before this, because its characters and lines measure the size.
    lines->setMinimumSize(lines->fontMetrics().averageCharWidth() * 50, lines->fontMetrics().lineSpacing() * 16);
    lines->setPlainText(ToQt(text));
    dialog.SetContents(Column({lines}), {kClose});
    dialog.exec();
}

}  // namespace video
