/*
 * Keeps capture settings in the user's registry hive, one key for each name. List ties the stored
 * names to the fields and limits what is read. Loading first fills in defaults, then reads the key
 * over them, and at last fits the area to the picture at hand.
 */
#include "libs/import/import_sets.h"

#include <algorithm>

#include "libs/datafile/registry_key.h"
#include "libs/datafile/setting_values.h"

namespace {

std::string KeyOf(std::string_view name) {
    return ImportSetsKey() + "\\" + std::string(name);
}

}  // namespace

// These names are what earlier sets were stored under; renaming one would leave its saved value
// unread.
template <class Values>
static void List(Values& values, CaptureSettings& settings) {
    // The stored number is unsigned, so an upper limit is enough: 0xFFFFFFFF becomes 128.
    const auto level = [](uint32_t stored) { return std::min(stored, 128u); };
    PictureLevels& levels = settings.levels;
    values.Number("Brightness", levels.brightness, level);
    values.Number("Saturation", levels.saturation, level);
    values.Number("Hue", levels.hue, level);
    values.Number("Contrast", levels.contrast, level);
    values.Number("Red", levels.red, level);
    values.Number("Green", levels.green, level);
    values.Number("Blue", levels.blue, level);
    values.Number("White", levels.white, level);
    CaptureArea& area = settings.area;
    values.Number("XPos", area.x);
    values.Number("YPos", area.y);
    values.Number("Width", area.width);
    values.Number("Height", area.height);
    values.Number("KeepRatio", area.keepAspect);
    values.Number("Drop", settings.drop);
    values.Number("Mode", area.mode, [](uint32_t stored) { return std::min(stored, 1u); });
    values.Number("AutoCenter", area.autoCenter);
}

std::string ImportSetsKey() {
    return CLxRegistryKey::BuildRegistryKey("Lxedit", "ImportDialog\\Settings");
}

bool SaveImportSet(std::string_view name, const CaptureSettings& settings) {
    return WriteValues(KeyOf(name), settings, platform::Hive::User);
}

CaptureSettings LoadImportSet(std::string_view name, const CaptureSettings& current, const CaptureBounds& bounds) {
    CaptureSettings loaded = current;
    // Whatever the key lacks keeps these defaults, and with an unknown name that is everything.
    loaded.levels = {};
    loaded.area = SignSized(current.area, bounds);
    loaded.area.keepAspect = true;
    ReadValues(KeyOf(name), loaded, platform::Hive::User);

    // The set may come from another picture.
    CaptureArea& area = loaded.area;
    if (area.x > bounds.width) area.x = 0;
    if (area.y > bounds.height) area.y = 0;
    // WithWidth may change the height to keep the aspect, so the stored height is remembered and
    // put back only when the aspect is free.
    const int height = area.height;
    area = WithWidth(area, area.width, bounds);
    if (!area.keepAspect) area = WithHeight(area, height, bounds);
    return loaded;
}
