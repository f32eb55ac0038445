/*
 * Moves rows of bulbs between their stored form and codes, one number for each bulb. Packed
 * formats hold a bulb's bytes together and are loaded or stored directly. In the others each plane
 * holds one bit of eight bulbs to a byte, so ForRuns cuts the row into runs of whole bytes, and
 * CodeRun has the kernels turn up to eight planes at a time into a byte per bulb, or back.
 */
#include "libs/bulbdraw/bulb_codes.h"

#include <algorithm>
#include <array>

#include "libs/bulbconv/kernels.h"
#include "platform/base/bytes.h"

namespace {

constexpr size_t kRunBytes = 32;  // of a plane at a time
constexpr size_t kRunBulbs = kRunBytes * 8;
constexpr uint8_t kDark[kRunBytes] = {};

// The codes of some bulbs in planes, eight planes to an array.
struct CodeRun {
    // Zeroed because Read fills only the arrays that the layout has planes for, while ReadCodes
    // joins all three once there are more than 8 planes.
    alignas(32) uint8_t parts[3][kRunBulbs] = {};

    void Read(const SLxBulbLayout& layout, const uint8_t* firstPlane, size_t bytes) {
        for (uint32_t first = 0; first < layout.planes; first += 8) {
            std::array<const uint8_t*, 8> planes;
            // Kernels take eight planes, so missing ones are read from kDark. With 12 planes, the
            // second round has four real ones and four dark, and the high bits come out 0.
            for (uint32_t i = 0; i < 8; ++i)
                planes[i] = first + i < layout.planes ? firstPlane + size_t{first + i} * layout.planeStride : kDark;
            BestKernels().fromPlanes(planes, bytes, parts[first / 8]);
        }
    }
    void Write(const SLxBulbLayout& layout, uint8_t* firstPlane, size_t bytes) const {
        // The last group is cut to the planes that exist, so nothing is written behind them, and
        // code bits above the last plane are dropped.
        for (uint32_t first = 0; first < layout.planes; first += 8)
            BestKernels().toPlanes(parts[first / 8], bytes, 0, std::min(8u, layout.planes - first),
                                   firstPlane + size_t{first} * layout.planeStride, layout.planeStride);
    }
};

// Calls visit (first byte of the row, bytes, bulbs to skip in them, first code, codes) for one part after another.
void ForRuns(uint32_t column, size_t count, auto visit) {
    for (size_t done = 0; done < count;) {
        // Only the first run can start inside a byte, as each run that isn't the last ends at a
        // byte's end. Column 3 and 300 bulbs give 253 bulbs in bytes 0 to 31, then 47 in bytes 32
        // to 37.
        const size_t skip = (column + done) % 8;
        const size_t bulbs = std::min(count - done, kRunBulbs - skip);
        visit((column + done) / 8, (skip + bulbs + 7) / 8, skip, done, bulbs);
        done += bulbs;
    }
}

}  // namespace

void ReadCodes(const ConstBulbView& from, uint32_t row, uint32_t column, std::span<uint32_t> codes) {
    const SLxBulbLayout& layout = from.layout;
    if (IsPacked(layout.color)) {
        const uint8_t* at = from.Layer(0).Row(static_cast<int>(row)) + size_t{column} * layout.planes / 8;
        // The top bit of a 16-bit bulb is no part of its code, so codes that differ only there
        // compare equal.
        if (layout.planes == 16)
            for (uint32_t& code : codes) code = platform::Load16(at) & 0x7FFF, at += 2;
        else
            for (uint32_t& code : codes) code = platform::Load16(at) | uint32_t{at[2]} << 16, at += 3;
        return;
    }
    CodeRun run;
    const uint8_t* start = static_cast<const uint8_t*>(from.bulbs) + size_t{row} * layout.rowStride;
    ForRuns(column, codes.size(), [&](size_t byte, size_t bytes, size_t skip, size_t first, size_t count) {
        run.Read(layout, start + byte, bytes);
        uint32_t* to = &codes[first];
        if (layout.planes <= 8)
            for (size_t i = 0; i < count; ++i) to[i] = run.parts[0][skip + i];
        else
            for (size_t i = 0; i < count; ++i)
                to[i] = run.parts[0][skip + i] | uint32_t{run.parts[1][skip + i]} << 8 |
                        uint32_t{run.parts[2][skip + i]} << 16;
    });
}

void WriteCodes(const BulbView& to, uint32_t row, uint32_t column, std::span<const uint32_t> codes) {
    const SLxBulbLayout& layout = to.layout;
    if (IsPacked(layout.color)) {
        uint8_t* at = to.Layer(0).Row(static_cast<int>(row)) + size_t{column} * layout.planes / 8;
        for (uint32_t code : codes) {
            platform::Store16(at, static_cast<uint16_t>(code));
            // Only for three-byte bulbs; with two bytes it would overwrite the next bulb.
            if (layout.planes == 24) at[2] = static_cast<uint8_t>(code >> 16);
            at += layout.planes / 8;
        }
        return;
    }
    CodeRun run;
    uint8_t* start = static_cast<uint8_t*>(to.bulbs) + size_t{row} * layout.rowStride;
    ForRuns(column, codes.size(), [&](size_t byte, size_t bytes, size_t skip, size_t first, size_t count) {
        // The kernels write whole bytes, so a run that covers some only in part must first fetch
        // the other bulbs in them. Full bytes are replaced altogether and need no reading.
        if (skip != 0 || count % 8 != 0) run.Read(layout, start + byte, bytes);  // for the neighbours in these bytes
        for (size_t i = 0; i < count; ++i) {
            const uint32_t code = codes[first + i];
            run.parts[0][skip + i] = static_cast<uint8_t>(code);
            run.parts[1][skip + i] = static_cast<uint8_t>(code >> 8);
            run.parts[2][skip + i] = static_cast<uint8_t>(code >> 16);
        }
        run.Write(layout, start + byte, bytes);
    });
}
