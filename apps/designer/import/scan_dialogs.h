// What a person is asked about scanners: which one, and how it is to scan.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "libs/commondlg/cmn_dialog.h"
#include "platform/camera/scanner.h"

namespace designer {

class CDlgSelectSource : public CLxCmnDialog {
public:
    CDlgSelectSource(QWidget* parent, const std::vector<platform::ScannerInfo>& scanners, const std::string& current);

    const std::string& Device() const { return m_devices[static_cast<size_t>(m_row)]; }

private:
    std::vector<std::string> m_devices;
    int m_row = 0;
};

class CDlgScan : public CLxCmnDialog {
public:
    enum Number { kMode = 1001, kResolution, kLeft, kTop, kWidth, kHeight };

    CDlgScan(QWidget* parent, const platform::Scanner& scanner);

    platform::ScanSettings Settings() const;

private:
    void AddArea(const platform::ScanArea& glass, QFormLayout& form);

    std::vector<std::string> m_modes;
    std::vector<int> m_resolutions;
    int m_mode = 0;
    int m_resolution = 0;
    platform::ScanArea m_area;
};

// For commands; they tell what is wrong. No window waits for a scanner without Cancel.
void SelectScanner(QWidget* parent);
std::optional<platform::Bitmap> Scan(QWidget* parent);

}  // namespace designer
