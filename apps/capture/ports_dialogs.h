// Where a capture file hears transmissions, and to whom it sends records.
#pragma once

#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/capture_file.h"

namespace captureeditor {

// Changes the file at once.
class CLxCRtdDlgPorts : public CLxCmnDialog {
public:
    enum { kEditInput = 1001, kEditOutput = 1003, kClearOutput = 1005, kInput = 1048, kOutputs, kLongest = 1067 };
    static constexpr int kOutputCount = 16;

    CLxCRtdDlgPorts(CLxFileCRtd& file, std::string_view title, QWidget* parent = nullptr);

    bool SaveData() override;

private:
    void ShowPorts();
    void EditInput();
    void EditOutput();
    void ClearOutput();
    CLxFileCRtdPort* SelectedOutput();

    CLxFileCRtd& m_file;
    int m_longest;
};

class CLxCRtdDlgPort : public CLxCmnDialog {
public:
    enum {
        kName = 1050,
        kType,
        kPort,
        kBaud = 1055,
        kNone,
        kEven,
        kOdd,
        kEightBits = 1065,
        kSevenBits,
        kCts = 1074,
        kDsr,
        kRlsd,
        kRing,
    };

    // With the file that has the transmissions when it is the input, whose lines can have some carried out.
    CLxCRtdDlgPort(CLxFileCRtdPort& port, const CLxFileCRtd* file, QWidget* parent = nullptr);

    bool SaveData() override;

private:
    QLayout* MakeLines(const CLxFileCRtd& file);
    void FillPorts();
    void EnableFields();
    bool CheckPort();
    int PortNumber() const;

    CLxFileCRtdPort& m_port;
    const bool m_isInput;
    std::string m_name, m_number, m_baud;
    int m_type, m_parity, m_dataBits, m_cts, m_dsr, m_rlsd, m_ring;
};

}  // namespace captureeditor
