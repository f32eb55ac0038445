/*
 * Lets a person pick a scanner and take one picture with it. SelectScanner searches for devices
 * and stores the chosen one in the profile; Scan reads that device back, opens it, asks for color,
 * resolution and area, and returns the bitmap. Searching, opening and scanning run as work behind
 * a progress window, with the dialogs shown in between. Within Scan the opened scanner is passed
 * on as a shared handle, which closes it when the last holder lets go.
 */
#include "apps/designer/import/scan_dialogs.h"

#include <QComboBox>
#include <QDoubleSpinBox>
#include <QListWidget>
#include <algorithm>
#include <memory>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/time/work.h"
#include "platform/window/program.h"
#include "platform/window/progress.h"

namespace designer {

using namespace platform;

namespace {

constexpr char kSection[] = "Dialogs\\Scan";
constexpr int kSources = 1000;

constexpr char kNoScanner[] = "Twain Source Manager driver not installed.";
constexpr char kCannotScan[] = "Could not acquire from Twain source.";

// The reason goes on a line of its own below the text; without one there is no empty line left
// over.
void TellError(const std::string& text, const std::string& reason = {}) {
    Ask({text + (reason.empty() ? "" : "\n" + reason), "", PromptIcon::Error});
}

// Falls back to row 0 when the value is missing, so a stored choice that this scanner does not
// offer selects the first row: in {75, 150, 300}, 150 gives 1 and 200 gives 0. An empty list gives
// 0 too, which is no valid index, so callers have to look for emptiness themselves.
template <class Value>
int RowOf(const std::vector<Value>& values, const Value& value) {
    const auto found = std::ranges::find(values, value);
    return found == values.end() ? 0 : static_cast<int>(found - values.begin());
}

QDoubleSpinBox* Millimeters(int number, double most) {
    auto* field = Make<QDoubleSpinBox>(number);
    field->setRange(0, most);
    field->setDecimals(1);
    field->setSuffix(QStringLiteral(" mm"));
    return field;
}

// The one that was chosen, or the first there is. It is closed aside: some put their lamp to rest first.
std::shared_ptr<Scanner> OpenScanner(std::string device, std::string& problem) {
    if (device.empty()) {
        const std::vector<ScannerInfo> found = FindScanners();
        // Null with `problem` left empty means that there is no scanner; Scan tells this apart
        // from a failed opening by the empty text.
        if (found.empty()) return nullptr;
        device = found.front().device;
    }
    // The deleter also runs for a null pointer after a failed opening, where the delete does
    // nothing.
    return {Scanner::Open(device, problem).release(),
            [](Scanner* scanner) { StartWork([scanner] { delete scanner; }); }};
}

}  // namespace

// The list and m_devices are filled in the same order, so one row number serves both. There has to
// be at least one scanner, because Device() indexes without a check; SelectScanner sees to that.
CDlgSelectSource::CDlgSelectSource(QWidget* parent, const std::vector<ScannerInfo>& scanners,
                                   const std::string& current)
    : CLxCmnDialog(1220, "Select Source", parent) {
    auto* list = Make<QListWidget>(kSources);
    for (const ScannerInfo& scanner : scanners) {
        m_devices.push_back(scanner.device);
        list->addItem(ToQt(scanner.title));
    }
    m_row = RowOf(m_devices, current);
    SetContents(Column({list}));
    Bind(kSources, m_row);
    connect(list, &QListWidget::itemDoubleClicked, this, [this] { accept(); });
}

// What the scanner does not offer gets neither a field nor a binding. The same emptiness checks
// return in Settings, and the two have to agree.
CDlgScan::CDlgScan(QWidget* parent, const Scanner& scanner)
    : CLxCmnDialog(1222, "Scan", parent), m_modes(scanner.Modes()), m_resolutions(scanner.Resolutions()) {
    const ScanSettings usual = scanner.Usual();
    auto* form = Form({});
    if (!m_modes.empty()) {
        auto* modes = Make<QComboBox>(kMode);
        for (const std::string& mode : m_modes) modes->addItem(ToQt(FromUtf8(mode)));
        form->addRow(ToQt("&Color:"), modes);
        // The color used last comes before the scanner's usual one, and the first row is taken if
        // this scanner knows neither.
        m_mode = RowOf(m_modes, Profile().GetText(kSection, "Color", usual.mode));
    }
    if (!m_resolutions.empty()) {
        auto* resolutions = Make<QComboBox>(kResolution);
        for (const int dots : m_resolutions) resolutions->addItem(ToQt(Format("%d dpi", dots)));
        form->addRow(ToQt("&Resolution:"), resolutions);
        m_resolution = RowOf(m_resolutions, Profile().GetNumber(kSection, "Resolution", usual.resolution));
    }
    // Starts as the whole glass, so a person who changes nothing scans everything.
    m_area = scanner.Glass();
    if (m_area.width > 0) AddArea(m_area, *form);
    SetContents(form, {{1, "&Scan"}, kCancel});
    if (!m_modes.empty()) Bind(kMode, m_mode);
    if (!m_resolutions.empty()) Bind(kResolution, m_resolution);
    if (m_area.width <= 0) return;
    Bind(kLeft, m_area.left);
    Bind(kTop, m_area.top);
    Bind(kWidth, m_area.width, 1);
    Bind(kHeight, m_area.height, 1);
}

// Left shares its limit with width, and top with height: on a glass of 210 by 297 mm, left and
// width go up to 210.0, top and height to 297.0.
void CDlgScan::AddArea(const ScanArea& glass, QFormLayout& form) {
    form.addRow(ToQt("&Left:"), Millimeters(kLeft, glass.width));
    form.addRow(ToQt("&Top:"), Millimeters(kTop, glass.height));
    form.addRow(ToQt("&Width:"), Millimeters(kWidth, glass.width));
    form.addRow(ToQt("&Height:"), Millimeters(kHeight, glass.height));
}

// Turns the rows back into the scanner's own values: row 2 of {75, 150, 300} gives 300. Where a
// list is empty, the member keeps the default of ScanSettings.
ScanSettings CDlgScan::Settings() const {
    ScanSettings settings{.area = m_area};
    if (!m_modes.empty()) settings.mode = m_modes[static_cast<size_t>(m_mode)];
    if (!m_resolutions.empty()) settings.resolution = m_resolutions[static_cast<size_t>(m_resolution)];
    return settings;
}

void SelectScanner(QWidget* parent) {
    const auto found = RunWithProgress(parent, "Select Source", [](Progress&) { return FindScanners(); });
    // No result means Cancel, which needs no message; an empty list is a result and gets one.
    if (!found) return;
    if (found->empty()) return TellError(kNoScanner);
    CDlgSelectSource dialog(parent, *found, Profile().GetText(kSection, "Source"));
    if (dialog.exec() == QDialog::Accepted) Profile().SetText(kSection, "Source", dialog.Device());
}

std::optional<Bitmap> Scan(QWidget* parent) {
    struct Opened {
        std::shared_ptr<Scanner> scanner;
        std::string problem;
        bool isCancelled = false;
    };
    const auto open = [device = Profile().GetText(kSection, "Source")](Progress& progress) {
        Opened opened;
        opened.scanner = OpenScanner(device, opened.problem);
        // Opening may still finish after Cancel. The flag then makes Scan leave quietly, and
        // dropping the handle closes the scanner.
        opened.isCancelled = progress.IsCancelled();
        return opened;
    };
    const auto opened = RunWithProgress(parent, "Scan", open);
    if (!opened || opened->isCancelled) return {};
    if (!opened->scanner) {
        opened->problem.empty() ? TellError(kNoScanner) : TellError(kCannotScan, opened->problem);
        return {};
    }
    CDlgScan dialog(parent, *opened->scanner);
    if (dialog.exec() != QDialog::Accepted) return {};
    const ScanSettings settings = dialog.Settings();
    // Remembered before the scan, so the choice survives a scan that fails or is cancelled.
    Profile().SetText(kSection, "Color", settings.mode);
    Profile().SetNumber(kSection, "Resolution", settings.resolution);

    struct Scanned {
        std::optional<Bitmap> picture;
        std::string problem;
    };
    const auto scan = [scanner = opened->scanner, settings](Progress& progress) {
        // Stop runs as work of its own, so Cancel does not wait for the device; the copied handle
        // keeps the scanner alive until then.
        progress.OnCancel([scanner] { StartWork([scanner] { scanner->Stop(); }); });
        Scanned scanned;
        const auto goOn = [&](int percent) { return progress.Report(percent, 100); };
        scanned.picture = scanner->Scan(settings, goOn, scanned.problem);
        // After Cancel both the picture and the problem are dropped, so nobody is told of an error
        // that their own Cancel caused.
        return progress.IsCancelled() ? Scanned() : scanned;
    };
    auto scanned = RunWithProgress(parent, "Scan", scan);
    if (!scanned) return {};
    // A problem does not exclude a picture: what was scanned is returned even after the message.
    if (!scanned->problem.empty()) TellError(kCannotScan, scanned->problem);
    return std::move(scanned->picture);
}

}  // namespace designer
