/*
 * Keeps one set of master colours for the process behind one lock. The setters change entries and
 * then rebuild the table within the same locked section, so a reader meets the state before or
 * after a change but none in between. CurrentColors makes its copy while the lock is held, so
 * callers can search it at leisure.
 */
#include "libs/bulbconv/process_colors.h"

#include <mutex>

#include "common/bulb_formats.h"
#include "libs/bulbconv/bulbconv.h"

namespace {

std::mutex g_lock;

MasterColors& Colors() {
    static MasterColors colors;
    return colors;
}

}  // namespace

MasterColors CurrentColors() {
    std::lock_guard guard(g_lock);
    return Colors();
}

void SetupBulb2DibTable(tag_LX_SIGN_COLOR color, int32_t monoColor) {
    std::lock_guard guard(g_lock);
    if (KindOf(color) == BulbKind::Mono)
        Colors().SetUpForMono(monoColor);
    else
        Colors().SetUpForOthers();
    Colors().BuildMasterColorTable();
}

void SetColorValues(uint8_t level, tag_LX_SIGN_COLOR color, const BulbLevelColors& colors) {
    std::lock_guard guard(g_lock);
    auto set = [&](uint32_t channel, platform::Color to) {
        Colors().Set(MasterEntry(channel, LevelBits(color), level), to);
    };
    const BulbKind kind = KindOf(color);
    if (kind == BulbKind::Quad) {
        set(kRedBulb, colors.red);
        set(kGreenBulb, colors.green);
        set(kBlueBulb, colors.blue);
    }
    // Tri and RGB formats match neither test, so their calls leave the entries as they were.
    if (kind == BulbKind::Quad || kind == BulbKind::Mono) set(kWhiteBulb, colors.white);
    Colors().BuildMasterColorTable();
}

std::optional<BulbLevelColors> GetColorValues(uint8_t level, tag_LX_SIGN_COLOR color) {
    const BulbKind kind = KindOf(color);
    if (kind != BulbKind::Mono && kind != BulbKind::Quad) return std::nullopt;
    std::lock_guard guard(g_lock);
    auto get = [&](uint32_t channel) { return Colors()[MasterEntry(channel, LevelBits(color), level)]; };
    const platform::Color white = get(kWhiteBulb);
    // Mono formats have only the white channel, so its colour fills all four members.
    if (kind == BulbKind::Mono) return BulbLevelColors{white, white, white, white};
    return BulbLevelColors{get(kRedBulb), get(kGreenBulb), get(kBlueBulb), white};
}
