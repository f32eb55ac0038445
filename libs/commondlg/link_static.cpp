/*
 * Makes a label behave like a link: a click, Space or Enter leads to Open, which hands the target
 * to the desktop and waits for its answer in a callback. Success marks the link as visited, and an
 * error is shown as a warning. The colour follows the mouse, and the focus is drawn as a frame
 * around the text.
 */
#include "libs/commondlg/link_static.h"

#include <QKeyEvent>
#include <QPainter>
#include <QStyleOptionFocusRect>

#include "libs/commondlg/warn.h"
#include "platform/base/text.h"
#include "platform/window/desktop.h"
#include "platform/window/qt_text.h"

namespace {

std::string TextOf(platform::Error error) {
    // The error is switched on as a plain number, so a code without a text of its own can still be
    // shown in the default case.
    switch (uint32_t{error}) {
        case platform::kErrorFileNotFound:
            return "The specified file was not found.";
        case platform::kErrorPathNotFound:
            return "The specified path was not found.";
        case platform::kErrorAccessDenied:
            return "The operating system denied\naccess to the specified file.";
        case platform::kErrorSharingViolation:
            return "A sharing violation occurred. ";
        case platform::kNoProgramForIt:
            return "There is no application associated\nwith the given filename extension.";
        default:
            return platform::Format("Unknown Error (%u) occurred.", uint32_t{error});
    }
}

}  // namespace

CLxCmnLinkStatic::CLxCmnLinkStatic(QWidget* parent) : QLabel(parent) {
    QFont underlined = font();
    underlined.setUnderline(true);
    setFont(underlined);
    // The hand shows over the whole widget, and the fixed size below keeps that to the text, so
    // that empty space beside it in a layout does not open the link.
    setCursor(Qt::PointingHandCursor);
    setFocusPolicy(Qt::StrongFocus);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    SetColour(palette().color(QPalette::Link));
}

void CLxCmnLinkStatic::SetLinkTarget(std::string target) {
    m_target = std::move(target);
    setToolTip(platform::ToQt(m_target));
    if (text().isEmpty()) setText(platform::ToQt(m_target));
}

void CLxCmnLinkStatic::Open() {
    platform::OpenWithDesktop(this, m_target, [this](platform::Error error) {
        // An error that converts to false means success. Only then does the link count as visited.
        if (!error) return SetVisitedState(true);
        Warn("Unable to open hyperlink:\n\n" + TextOf(error));
    });
}

// Changes only the role in which the text is drawn. Link and Highlight stay as they were in the
// palette, and the enter and leave events rely on reading them from there.
void CLxCmnLinkStatic::SetColour(const QColor& colour) {
    QPalette colours = palette();
    colours.setColor(foregroundRole(), colour);
    setPalette(colours);
}

void CLxCmnLinkStatic::enterEvent(QEnterEvent*) {
    SetColour(palette().color(QPalette::Highlight));
}

void CLxCmnLinkStatic::leaveEvent(QEvent*) {
    SetColour(palette().color(QPalette::Link));
}

void CLxCmnLinkStatic::mouseReleaseEvent(QMouseEvent* event) {
    // Acts on release and only inside the label, so that a person can still change his mind by
    // dragging the mouse away before letting go.
    if (event->button() == Qt::LeftButton && rect().contains(event->pos())) Open();
}

void CLxCmnLinkStatic::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    if (key == Qt::Key_Space || key == Qt::Key_Return || key == Qt::Key_Enter) return Open();
    // Other keys must go on to the base class, which leaves them to the parent; otherwise Escape
    // would not close a dialog while the link has the focus.
    QLabel::keyPressEvent(event);
}

void CLxCmnLinkStatic::paintEvent(QPaintEvent* event) {
    // The text comes first, so that the frame lies on top of it.
    QLabel::paintEvent(event);
    if (!hasFocus()) return;
    QStyleOptionFocusRect option;
    option.initFrom(this);
    QPainter painter(this);
    style()->drawPrimitive(QStyle::PE_FrameFocusRect, &option, &painter, this);
}
