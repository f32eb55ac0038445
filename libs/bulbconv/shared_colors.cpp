/*
 * Attaches the process to the shared block and fills the palettes if they aren't marked ready. If
 * the memory can't be opened, a zeroed block of the process's own takes its place and the same
 * steps run on it.
 */
#include "libs/bulbconv/shared_colors.h"

#include <mutex>

#include "platform/base/trace.h"

using platform::Color;
using platform::Trace;

namespace {

void FillTri256(std::array<Color, 256>& palette) {
    // Level 0 is dark and level 1 already clearly lit: red runs from 45 to 255, green from 42 to
    // 210.
    auto shade = [](int level, int step) { return static_cast<uint8_t>(level ? 30 + step * level : 0); };
    for (int red = 0; red < 16; ++red)
        for (int green = 0; green < 16; ++green) palette[red * 16 + green] = {0, shade(green, 12), shade(red, 15)};
}

void FillRGB64(std::array<Color, 64>& palette) {
    for (int i = 0; i < 64; ++i) {
        // Index 27 has red 1, green 2 and blue 3, which gives 85, 170 and 255.
        auto shade = [i](int shift) { return static_cast<uint8_t>((i >> shift & 3) * 0x55); };
        palette[i] = {shade(0), shade(2), shade(4)};
    }
}

}  // namespace

SharedColors& SharedColors::Instance() {
    static SharedColors colors;
    return colors;
}

SharedColors::SharedColors() : m_lock("LxBulbCv") {
    if (m_memory.Open("LxBulbCv", sizeof(Block)) == 0) {
        m_block = reinterpret_cast<Block*>(m_memory.Data());
    } else {
        m_own = std::make_unique<Block>();
        m_block = m_own.get();
    }
    const auto guard = Lock();
    // Counted before the early return, as the destructor counts down in either case.
    ++m_block->processes;
    if (m_block->ready) {
        Trace("LxBulbCv.dll  Shared data already initialized. \n");
        return;
    }
    Trace("LxBulbCv.dll  Initializing shared data. \n");
    FillTri256(m_block->tri256);
    FillRGB64(m_block->rgb64);
    m_block->ready = 1;
}

SharedColors::~SharedColors() {
    const auto guard = Lock();
    if (const uint32_t left = --m_block->processes)
        Trace("LxBulbCv.dll  The are %d processes still attached. \n", static_cast<int>(left));
    else
        Trace("LxBulbCv.dll  All processes are detached. \n");
}
