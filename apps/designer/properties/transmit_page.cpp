/*
 * Shows a transmit frame's record for editing and writes it back on Accept. The constructor copies
 * the record's fields into members, binds them to controls and keeps the contents first shown,
 * against which HasChanges compares. The bytes go another way: while the page is open they live in
 * the raw edit alone, and each change of its text refreshes the count and the hex view. Accept
 * joins both sources in a new record and hands it to Store.
 */
#include "apps/designer/properties/transmit_page.h"

#include <QComboBox>
#include <QFontDatabase>
#include <QLineEdit>
#include <algorithm>

#include "apps/designer/document/seconds.h"
#include "apps/designer/properties/time_box.h"
#include "common/record_text.h"
#include "libs/commondlg/choice_box.h"
#include "platform/base/text.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kDescription = 2663, kOutput = 2660, kHoldTime = 2661, kProtocol = 2662, kData = 2658, kCount = 2664,
              kHex = 2659;

// One byte of the array stays free, so a zero still follows the longest data.
constexpr size_t kMostBytes = sizeof(tag_LX_TXD_FRM::data) - 1;
constexpr int kOutputs = 8, kProtocols = 4;

// Sixteen bytes in a line behind their place, in two groups.
std::string HexDump(std::string_view bytes) {
    // For the bytes 41 42 the line holds the place 00, a gap, then 41 and 42. A blank after the
    // eighth byte parts the groups. Bytes past kMostBytes are left out here, though the count on
    // the page includes them.
    std::string dump;
    for (size_t i = 0; i < std::min(bytes.size(), kMostBytes); ++i) {
        if (i % 16 == 0) dump += Format(" %2.2X   ", static_cast<unsigned>(i));
        dump += Format(" %2.2X", static_cast<uint8_t>(bytes[i]));
        if (i % 8 == 7) dump += ' ';
        if (i % 16 == 15) dump += '\n';
    }
    return dump;
}

}  // namespace

CLxPPTxdFrmParams::CLxPPTxdFrmParams(CLxeditView& view, CLxTxdFrame& frame)
    : FramePage(5113, view, frame), m_frame(frame), m_data(new CLxRawCharEdit(kData)) {
    const tag_LX_TXD_FRM& record = *frame.TxdFrame();
    m_description = FieldText(record.description);
    m_holdTime = Format("%5.3f", SecondsOf(record.holdTime));
    m_output = record.output;
    // A number outside 0 to 3 shows as None, and Accept then stores 0 if anything on the page has
    // changed.
    m_protocol = record.protocol >= 0 && record.protocol < kProtocols ? record.protocol : 0;

    auto* output = Make<QComboBox>(kOutput);
    for (int i = 1; i <= kOutputs; ++i) output->addItem(ToQt(Format("Output %d", i)));
    auto* count = Make<QLineEdit>(kCount);
    count->setReadOnly(true);
    auto* hex = Make<QPlainTextEdit>(kHex);
    hex->setReadOnly(true);
    hex->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    hex->setLineWrapMode(QPlainTextEdit::NoWrap);
    // A full line takes 6 letters for its place, 48 for sixteen bytes and 2 for the blanks: 56, so
    // 60 digits leave a little room.
    const int digits = hex->fontMetrics().horizontalAdvance(QString(60, u'0'));
    hex->setMinimumWidth(digits);
    SetContents(Form({
        {"&Description", Make<QLineEdit>(kDescription)},
        {"&Output", output},
        {"&Hold Time", MakeTimeBox(kHoldTime, {"0.000", "0.033", "0.042", "0.050", "0.066", "0.100", "0.200", "0.300",
                                               "0.400", "0.500", "0.600", "0.700", "0.800", "0.900", "1.000", "2.000",
                                               "3.000", "4.000", "5.000", "6.000", "7.000", "8.000", "9.000", "10.00",
                                               "20.00", "30.00", "40.00", "50.00", "60.00"})},
        {"&Protocol", MakeChoice(kProtocol, {"None", "Chimewave", "Standard RTD", "Enhanced RTD"})},
        {"&Transmit Data", m_data},
        {"#Bytes", count},
        {"Hex &View", hex},
    }));

    Bind(kDescription, m_description, sizeof record.description - 1);
    BindRows(kOutput, m_output, {0, 1, 2, 3, 4, 5, 6, 7});
    Bind(kHoldTime, m_holdTime);
    Bind(kProtocol, m_protocol);
    Check([this] {
        return !m_data->HasUnknownLetters() || Refuse(kData, "Some of the letters have no code that could be sent.");
    });
    Check([this] {
        return m_data->Bytes().size() <= kMostBytes ||
               Refuse(kData, Format("Enter no more than %zu characters.", kMostBytes));
    });
    // The count comes from the record and may exceed the array, so it is capped before any byte is
    // read.
    const size_t stored = std::min<size_t>(record.byteCount, kMostBytes);
    // Filled before the signal is connected, so that this doesn't pass for a change by the person.
    // The hex view therefore needs its first update by hand.
    m_data->SetBytes({reinterpret_cast<const char*>(record.data), stored});
    UpdateHexView();
    connect(m_data, &QPlainTextEdit::textChanged, this, [this] {
        UpdateHexView();
        DataChanged();
    });
    ShowData();
    // Must follow ShowData: contents taken earlier would differ from the filled page, and
    // HasChanges would be true at once.
    m_shown = Contents();
}

void CLxPPTxdFrmParams::UpdateHexView() {
    const std::string bytes = m_data->Bytes();
    Control<QLineEdit>(kCount)->setText(QString::number(bytes.size()));
    Control<QPlainTextEdit>(kHex)->setPlainText(ToQt(HexDump(bytes)));
}

void CLxPPTxdFrmParams::Accept() {
    if (!HasChanges()) return;
    const std::string bytes = m_data->Bytes();
    // Starting from a copy keeps whatever fields this page doesn't show.
    tag_LX_TXD_FRM record = *m_frame.TxdFrame();
    record.output = static_cast<uint16_t>(m_output);
    record.holdTime = TicksOf(m_holdTime);
    SetFieldText(record.description, m_description);
    record.protocol = m_protocol;
    record.byteCount = static_cast<uint16_t>(bytes.size());
    // Wiping first keeps the end of longer, older data from staying behind shorter data. The copy
    // has no bound of its own and relies on the length check set up in the constructor.
    std::ranges::fill(record.data, uint8_t{0});
    std::ranges::copy(bytes, reinterpret_cast<char*>(record.data));
    Store(*m_frame.TxdFrame(), record);
}

}  // namespace designer
