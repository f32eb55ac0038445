/*
 * Builds two bars of the main window, one with the number, count and kind of the frame on show,
 * the other with its transitions, and refills them when Show() is called. Labels are found again
 * by control number, so the numbers used at creation and in Show() must agree. What the person
 * types goes out through the two callbacks.
 */
#include "apps/designer/view/frame_bars.h"

#include <QLabel>
#include <QToolButton>

#include "apps/designer/document/frame_text.h"
#include "apps/designer/properties/properties_part.h"
#include "libs/transitions/effects.h"
#include "platform/base/text.h"
#include "platform/window/command_button.h"
#include "platform/window/controls.h"
#include "platform/window/layout.h"
#include "platform/window/short_label.h"

namespace designer {

using namespace platform;

static constexpr int kNumber = 2468, kCount = 2469, kKind = 2591;
static constexpr int kEntry = 2462, kHold = 2463, kExit = 2464, kProperties = 2718;

static void SetFields(QWidget& bar, QLayout* fields) {
    fields->setContentsMargins(6, 2, 12, 2);
    bar.setLayout(fields);
}

FrameNumber::FrameNumber(const std::function<void(int)>& go, const std::function<void()>& done)
    : m_number(Make<QLineEdit>(kNumber)) {
    m_number->setFixedWidth(m_number->fontMetrics().horizontalAdvance(QStringLiteral("00000")) + 16);
    m_number->setAlignment(Qt::AlignRight);
    // editingFinished comes with Enter and also when the box loses the focus, so `go` hears of the
    // number either way; `done` is for Enter alone. The number goes out without a range check
    // here.
    connect(m_number, &QLineEdit::editingFinished, this, [=, this] { go(LeadingInt(FromQt(m_number->text()))); });
    connect(m_number, &QLineEdit::returnPressed, this, done);
    SetFields(*this, Row({Make<QLabel>(0, "Frame"), m_number, Make<QLabel>(0, "of"), Make<QLabel>(kCount),
                          Make<QLabel>(0, "   Type"), Make<QLabel>(kKind), Stretch()}));
}

void FrameNumber::Show(const CLxeditView::OnShow& shown) {
    const QString number = QString::number(shown.frame);
    // Setting the same text again would clear the person's selection and move the cursor.
    if (m_number->text() != number) m_number->setText(number);
    Control<QLabel>(*this, kCount)->setNum(shown.count);
    Control<QLabel>(*this, kKind)->setText(ToQt(shown.kind ? KindOf(shown.kind) : ""));
}

FrameTransitions::FrameTransitions(Commands& commands) {
    auto* properties = Make<QToolButton>(kProperties, "Properties");
    properties->setAutoRaise(true);
    BindToCommand(*properties, commands, kFrameProperties);
    SetFields(*this, Row({Make<QLabel>(0, "Entry:"), Make<ShortLabel>(kEntry), Make<QLabel>(0, "   Hold:"),
                          Make<ShortLabel>(kHold), Make<QLabel>(0, "   Exit:"), Make<ShortLabel>(kExit), properties,
                          Stretch()}));
}

void FrameTransitions::Show(const CLxeditView::OnShow& shown) {
    std::string entry, hold, exit;
    // Without a header, as for a frame that isn't graphic, the three texts stay empty and clear
    // the labels.
    if (shown.header) TransDescribeFrame(shown.header, &entry, &hold, &exit);
    for (const auto& [label, text] : {std::pair{kEntry, entry}, {kHold, hold}, {kExit, exit}})
        Control<ShortLabel>(*this, label)->Show(ToQt(text));
}

}  // namespace designer
