/*
 * Keeps the monitor's settings in the profile: the preferences in one section, and zoom, snapping
 * and window size in a section for each sign or service. Preferences are written all together,
 * view settings one by one as they change. Loading replaces missing or unusable lengths and window
 * sizes and limits the zoom, so the window need not check them again.
 */
#include "apps/viewers/monitor/monitor_settings.h"

#include <algorithm>

#include "libs/bulbview/bulb_view.h"
#include "platform/base/text.h"
#include "platform/window/program.h"
#include "platform/window/stored_color.h"

namespace monitor {

using platform::Format;
using platform::Profile;

namespace {

constexpr char kPreferences[] = "Preferences";
constexpr char kZoom[] = "ButtonZoomSetting";
constexpr char kSnap[] = "ButtonSnapToImage";

// 0 reads as white, so black has a bit of its own.
constexpr int32_t kWhite = 0xFFFFFF;
// One bit above the 24 of a color, so it is not 0 and still reads back as black.
constexpr int32_t kStoredBlack = 0x1000000;

QColor LoadColor(const std::string& entry) {
    // A missing entry and a stored 0 both give white.
    const int32_t stored = Profile().GetNumber(kPreferences, entry, kWhite);
    return platform::FromStoredColor(static_cast<uint32_t>(stored == 0 ? kWhite : stored));
}

void SaveColor(const std::string& entry, const QColor& color) {
    const auto stored = static_cast<int32_t>(platform::ToStoredColor(color));
    Profile().SetNumber(kPreferences, entry, stored == 0 ? kStoredBlack : stored);
}

bool LoadFlag(std::string_view section, std::string_view entry, std::string_view preset = "") {
    // Only the exact text TRUE counts. A missing entry takes the preset, so without one it is
    // false.
    return Profile().GetText(section, entry, preset) == "TRUE";
}

void SaveFlag(std::string_view section, std::string_view entry, bool flag) {
    Profile().SetText(section, entry, flag ? "TRUE" : "FALSE");
}

int LoadLength(std::string_view entry, int preset) {
    const int length = Profile().GetNumber(kPreferences, entry, preset);
    // A length of 0 or less is as good as none.
    return length > 0 ? length : preset;
}

std::string SectionOf(const WatchedSign& watched) {
    // The sign Main of the service Local gets "Local/Main", the service itself "Local/Local".
    return watched.service + "/" + (watched.IsService() ? watched.service : watched.sign);
}

}  // namespace

void MonitorPreferences::Load() {
    hasGrid = LoadFlag(kPreferences, "Grid");
    snapsOnZoom = LoadFlag(kPreferences, "SnapOnZoom");
    background = LoadColor("BkColor");
    for (size_t i = 0; i < customColors.size(); ++i) customColors[i] = LoadColor(Format("CustomColor%zu", i));
    smallestImage = {LoadLength("HDim", 256), LoadLength("VDim", 256)};
    monoColor = Profile().GetNumber(kPreferences, "MonoColor", 0);
}

void MonitorPreferences::Save() const {
    SaveFlag(kPreferences, "Grid", hasGrid);
    SaveFlag(kPreferences, "SnapOnZoom", snapsOnZoom);
    SaveColor("BkColor", background);
    for (size_t i = 0; i < customColors.size(); ++i) SaveColor(Format("CustomColor%zu", i), customColors[i]);
    Profile().SetNumber(kPreferences, "HDim", smallestImage.width());
    Profile().SetNumber(kPreferences, "VDim", smallestImage.height());
    Profile().SetNumber(kPreferences, "MonoColor", monoColor);
}

ViewSettings ViewSettings::Load(const WatchedSign& watched) {
    const std::string section = SectionOf(watched);
    ViewSettings settings;
    // Whatever the profile says, the zoom stays within what the view and the zoom commands allow.
    settings.zoom = std::clamp(Profile().GetNumber(section, kZoom, settings.zoom), 0, BulbView::kMostZoom);
    settings.snaps = LoadFlag(section, kSnap, "TRUE");
    const QSize window(Profile().GetNumber(section, "Width", 0), Profile().GetNumber(section, "Height", 0));
    // One side of 0 or less makes the size empty. Then window stays unset, which tells the caller
    // to size the window by the image.
    if (!window.isEmpty()) settings.window = window;
    return settings;
}

void ViewSettings::SaveZoom(const WatchedSign& watched, int zoom) {
    Profile().SetNumber(SectionOf(watched), kZoom, zoom);
}

// Only ever stores true: snapping is turned on by a command, and nothing here turns it off.
void ViewSettings::SaveSnap(const WatchedSign& watched) {
    SaveFlag(SectionOf(watched), kSnap, true);
}

// Load takes the size only if both entries are there, so they are written together.
void ViewSettings::SaveWindow(const WatchedSign& watched, QSize window) {
    Profile().SetNumber(SectionOf(watched), "Width", window.width());
    Profile().SetNumber(SectionOf(watched), "Height", window.height());
}

}  // namespace monitor
