// A rule by which a transmission is found.
#pragma once

#include <array>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/capture_file.h"

namespace captureeditor {

class CLxCRtdDlgSync : public CLxCmnDialog {
public:
    enum {
        kStart = 1015,
        kEnd,
        kOffset,
        kEndLength,
        kOffsetValue,
        kRangeFirst,
        kRangeLast,
        kFirstByte,             // of ten
        kFirstByteText = 1032,  // what each of them is
        kRangeFirstText = 1042,
        kRangeLastText,
    };
    static constexpr int kBytes = 10;

    // Whether the transmission has a rule for its start and one for its end already.
    CLxCRtdDlgSync(CLxFileCRtdSync& rule, bool hasStart, bool hasEnd, QWidget* parent = nullptr);

    bool SaveData() override;

private:
    QWidget* MakeByte(int number, int textNumber);

    CLxFileCRtdSync& m_rule;
    int m_type, m_endLength, m_offset, m_first, m_last;
    std::array<int, kBytes> m_bytes{};
};

}  // namespace captureeditor
