/*
 * Changes the desktop's style in a few places and leaves the rest to QProxyStyle. Sizes are the
 * desktop's with something added, and drawing is the desktop's with a moved label or a veil on
 * top. What is added to a size has to match what drawing takes away, which is why both use kAside.
 */
#include "platform/window/program_style.h"

#include <QLabel>
#include <QPainter>
#include <QStyleOptionHeader>
#include <QTreeView>

namespace platform {

static constexpr int kAside = 4;

QSize ProgramStyle::sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                                     const QWidget* widget) const {
    const QSize room = QProxyStyle::sizeFromContents(type, option, size, widget);
    if (type == CT_HeaderSection) return room + QSize(2 * kAside, 4);
    // Only ever widens: a caption of 100 gets at least 124, and the height of 0 leaves the
    // desktop's own.
    if (type == CT_PushButton) return room.expandedTo({size.width() + 6 * kAside, 0});  // for long captions
    return type == CT_ItemViewItem ? room + QSize(0, 4) : room;
}

// Signs and files are shown by the names that they have: "<Bar>" and "Tom & Jerry" are no markup, in tips neither.
void ProgramStyle::polish(QWidget* widget) {
    if (auto* label = qobject_cast<QLabel*>(widget)) label->setTextFormat(Qt::PlainText);
    QProxyStyle::polish(widget);
}

// Dialogs have them without, and message boxes are to look alike.
int ProgramStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                            QStyleHintReturn* data) const {
    return hint == SH_DialogButtonBox_ButtonsHaveIcons ? 0 : QProxyStyle::styleHint(hint, option, widget, data);
}

void ProgramStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                               const QWidget* widget) const {
    const auto* title = qstyleoption_cast<const QStyleOptionHeader*>(option);
    if (element != CE_HeaderLabel || !title) return QProxyStyle::drawControl(element, option, painter, widget);
    QStyleOptionHeader moved = *title;
    // Takes from the label the 2 * kAside that sizeFromContents() has added, so the text keeps its
    // full width.
    moved.rect.adjust(kAside, 0, -kAside, 0);
    QProxyStyle::drawControl(element, &moved, painter, widget);
}

// On dark desktops one that is pressed looks like any other.
void ProgramStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                                 const QWidget* widget) const {
    QProxyStyle::drawPrimitive(element, option, painter, widget);
    const bool isButton = element == PE_PanelButtonCommand || element == PE_PanelButtonTool;
    QColor veil = option->palette.color(QPalette::ButtonText);
    // Light button text tells a dark desktop. With dark text, below 128, the desktop's own look
    // stays.
    if (!isButton || !(option->state & (State_Sunken | State_On)) || veil.lightness() < 128) return;
    veil.setAlpha(60);
    // Lies over the finished panel, one pixel inside it, so that the border stays visible.
    painter->fillRect(option->rect.adjusted(1, 1, -1, -1), veil);
}

int ProgramStyle::pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const {
    const int size = QProxyStyle::pixelMetric(metric, option, widget);
    // Only trees get the wider margin; without a widget the cast gives null and the size stays.
    return metric == PM_FocusFrameHMargin && qobject_cast<const QTreeView*>(widget) ? size + kAside : size;
}

}  // namespace platform
