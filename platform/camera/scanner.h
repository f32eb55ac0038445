// The scanners that this computer can use. Each call may take long, or for ever when a device hangs: none belongs into
// the thread of the windows.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/picture/bitmap.h"

namespace platform {

struct ScannerInfo {
    std::string device;  // by which it is opened
    std::string title;   // "Epson Perfection V30 flatbed scanner"
};
std::vector<ScannerInfo> FindScanners();

// A part of the glass, in millimetres from its corner.
struct ScanArea {
    double left = 0;
    double top = 0;
    double width = 0;
    double height = 0;
};

struct ScanSettings {
    std::string mode = {};  // one of those that the scanner offers
    int resolution = 0;
    ScanArea area = {};
};

class Scanner {
public:
    // Null when it cannot be used; then `problem` says why.
    static std::unique_ptr<Scanner> Open(const std::string& device, std::string& problem);
    ~Scanner();

    // What a person can choose from. An empty list leaves the scanner no choice, and so does an area without size.
    const std::vector<std::string>& Modes() const { return m_modes; }
    const std::vector<int>& Resolutions() const { return m_resolutions; }  // dots per inch
    const ScanArea& Glass() const { return m_glass; }

    ScanSettings Usual() const;  // in colour, all of it, sharp enough for signs

    // With 24 bits. `goOn` hears how much is done, 0 to 100, and ends the scan by false. Without a picture `problem`
    // says why, and nothing after such an end.
    std::optional<Bitmap> Scan(const ScanSettings& settings, const std::function<bool(int percent)>& goOn,
                               std::string& problem);

    void Stop();  // a scan that is at work, from any thread

private:
    class Device;
    explicit Scanner(std::unique_ptr<Device> device);

    std::unique_ptr<Device> m_device;
    std::vector<std::string> m_modes;
    std::vector<int> m_resolutions;
    ScanArea m_glass;
};

}  // namespace platform
