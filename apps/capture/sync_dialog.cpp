#include "apps/capture/sync_dialog.h"

#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>

#include "apps/capture/capture_texts.h"
#include "platform/base/text.h"

namespace captureeditor {

using namespace platform;

CLxCRtdDlgSync::CLxCRtdDlgSync(CLxFileCRtdSync& rule, bool hasStart, bool hasEnd, QWidget* parent)
    : CLxCmnDialog(134, "Edit Sync Options", parent),
      m_rule(rule),
      m_type(rule.GetType()),
      m_endLength(rule.GetEndLength()),
      m_offset(rule.GetOffset()),
      m_first(rule.GetRangeFirst()),
      m_last(rule.GetRangeLast()) {
    for (int i = 0; i < std::min(kBytes, rule.GetIndivByteCount()); ++i)
        m_bytes[i] = static_cast<int16_t>(rule.GetIndivByte(i));

    auto* types = Grid({{Make<QRadioButton>(kStart, "&Start Char"), nullptr},
                        {Make<QRadioButton>(kEnd, "&End Char --- Length (Optional):"), Make<QLineEdit>(kEndLength)},
                        {Make<QRadioButton>(kOffset, "S&ync --- Offset:"), Make<QLineEdit>(kOffsetValue)}});
    auto* range = Row({MakeByte(kRangeFirst, kRangeFirstText), new QLabel(ToQt("to")),
                       MakeByte(kRangeLast, kRangeLastText), Stretch()});
    auto* bytes = new QGridLayout;
    for (int i = 0; i < kBytes; ++i) bytes->addWidget(MakeByte(kFirstByte + i, kFirstByteText + i), i / 5, i % 5);
    SetContents(Column({Group("Sync Type", types), Group("Range", range), Group("Individual Bytes", bytes)}),
                {kOk, kCancel, platform::kHelp});

    BindChoice({kStart, kEnd, kOffset}, m_type);
    Bind(kEndLength, m_endLength);
    Bind(kOffsetValue, m_offset);
    Bind(kRangeFirst, m_first);
    Bind(kRangeLast, m_last);
    for (int i = 0; i < kBytes; ++i) Bind(kFirstByte + i, m_bytes[i], INT16_MIN, INT16_MAX);
    Control<QWidget>(kStart)->setEnabled(!hasStart || rule.GetType() == CLxFileCRtdSync::kStart);
    const bool mayEnd = !hasEnd || rule.GetType() == CLxFileCRtdSync::kEnd;
    for (int control : {int{kEnd}, int{kEndLength}}) Control<QWidget>(control)->setEnabled(mayEnd);
}

// The number of a byte, with its character beside it.
QWidget* CLxCRtdDlgSync::MakeByte(int number, int textNumber) {
    auto* code = Make<QLineEdit>(number);
    code->setFixedWidth(code->fontMetrics().horizontalAdvance(ToQt("-00000")) + 12);
    auto* text = Make<QLabel>(textNumber);
    text->setMinimumWidth(text->fontMetrics().horizontalAdvance(ToQt("WWW")));
    connect(code, &QLineEdit::textChanged, text,
            [text](const QString& typed) { text->setText(ToQt(CharacterText(LeadingInt(FromQt(typed))))); });
    auto* both = new QWidget;
    auto* row = Row({code, text});
    row->setContentsMargins(0, 0, 0, 0);
    both->setLayout(row);
    return both;
}

bool CLxCRtdDlgSync::SaveData() {
    if (!CLxCmnDialog::SaveData()) return false;
    m_rule.SetType(m_type);
    m_rule.SetEndLength(m_endLength);
    m_rule.SetOffset(m_offset);
    m_rule.SetRangeFirst(m_first);
    m_rule.SetRangeLast(m_last);
    m_rule.m_indivBytes.assign(m_bytes.begin(), m_bytes.end());
    return true;
}

}  // namespace captureeditor
