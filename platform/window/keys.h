// Keys as settings and files hold them: the number of a key and what was held with it. Windows get them from key
// events, show them by name, and let the person choose one in a KeyBox.
#pragma once

#include <QKeyEvent>
#include <cstdint>
#include <string>

namespace platform {

//     bits 0..15   the key: a letter or digit is its own character, others have the numbers of the table in keys.cpp
//     bits 16..19  held with it: Shift, Ctrl, Alt; the last bit tells keys beside the number pad from those on it
//
// 0 is no key.
using KeyCode = uint32_t;

inline constexpr KeyCode kWithShift = 1 << 16;
inline constexpr KeyCode kWithCtrl = 2 << 16;
inline constexpr KeyCode kWithAlt = 4 << 16;
inline constexpr KeyCode kExtendedKey = 8 << 16;

KeyCode KeyCodeOf(const QKeyEvent& event);  // 0 for Shift and the like alone, and for keys without a number
std::string KeyName(KeyCode code);          // "Ctrl+Shift+Alt+Page Up"; empty for no key

}  // namespace platform
