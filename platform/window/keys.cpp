/*
 * Turns Qt's key events into the numbers that settings hold, and these numbers into names.
 * NumberOfKey finds the key by its letter, its place, a range or the table, and KeyCodeOf adds
 * what was held with it. KeyName goes the other way through the same ranges and table, so a new
 * key needs just one row there. Both directions take the first row that matches.
 */
#include "platform/window/keys.h"

#include <algorithm>
#include <iterator>

#include "platform/base/text.h"

namespace platform {
namespace {

// Searched by key for an event and by code for a name. A code may stand in two rows, as 9 does for
// Tab and Backtab, if both have the same name.
struct Key {
    KeyCode code;
    int key;  // of Qt, with Qt::KeypadModifier for one on the number pad
    const char* name;
};

// An int, so that joining it to a Qt::Key gives the plain int that a row holds.
constexpr int kPad = Qt::KeypadModifier;

// Letters, digits above the letters and F1 to F24 have no rows, as they are worked out before the
// table is searched. Number pad keys have two: with Num Lock the 8 arrives as Key_8 and gets 104,
// without it as Key_Up and gets 38.
constexpr Key kKeys[] = {
    {8, Qt::Key_Backspace, "Backspace"},
    {9, Qt::Key_Tab, "Tab"},
    {9, Qt::Key_Backtab, "Tab"},
    {12, Qt::Key_Clear | kPad, "Num 5"},
    {13, Qt::Key_Return, "Enter"},
    {13 | kExtendedKey, Qt::Key_Enter | kPad, "Num Enter"},
    {19, Qt::Key_Pause, "Pause"},
    {20, Qt::Key_CapsLock, "Caps Lock"},
    {27, Qt::Key_Escape, "Esc"},
    {32, Qt::Key_Space, "Space"},
    {33, Qt::Key_PageUp | kPad, "Num 9"},
    {33 | kExtendedKey, Qt::Key_PageUp, "Page Up"},
    {34, Qt::Key_PageDown | kPad, "Num 3"},
    {34 | kExtendedKey, Qt::Key_PageDown, "Page Down"},
    {35, Qt::Key_End | kPad, "Num 1"},
    {35 | kExtendedKey, Qt::Key_End, "End"},
    {36, Qt::Key_Home | kPad, "Num 7"},
    {36 | kExtendedKey, Qt::Key_Home, "Home"},
    {37, Qt::Key_Left | kPad, "Num 4"},
    {37 | kExtendedKey, Qt::Key_Left, "Left"},
    {38, Qt::Key_Up | kPad, "Num 8"},
    {38 | kExtendedKey, Qt::Key_Up, "Up"},
    {39, Qt::Key_Right | kPad, "Num 6"},
    {39 | kExtendedKey, Qt::Key_Right, "Right"},
    {40, Qt::Key_Down | kPad, "Num 2"},
    {40 | kExtendedKey, Qt::Key_Down, "Down"},
    {44 | kExtendedKey, Qt::Key_Print, "Prnt Scrn"},
    {45, Qt::Key_Insert | kPad, "Num 0"},
    {45 | kExtendedKey, Qt::Key_Insert, "Insert"},
    {46, Qt::Key_Delete | kPad, "Num Del"},
    {46 | kExtendedKey, Qt::Key_Delete, "Delete"},
    {93 | kExtendedKey, Qt::Key_Menu, "Application"},
    {96, Qt::Key_0 | kPad, "Num 0"},
    {97, Qt::Key_1 | kPad, "Num 1"},
    {98, Qt::Key_2 | kPad, "Num 2"},
    {99, Qt::Key_3 | kPad, "Num 3"},
    {100, Qt::Key_4 | kPad, "Num 4"},
    {101, Qt::Key_5 | kPad, "Num 5"},
    {102, Qt::Key_6 | kPad, "Num 6"},
    {103, Qt::Key_7 | kPad, "Num 7"},
    {104, Qt::Key_8 | kPad, "Num 8"},
    {105, Qt::Key_9 | kPad, "Num 9"},
    {106, Qt::Key_Asterisk | kPad, "Num *"},
    {107, Qt::Key_Plus | kPad, "Num +"},
    {109, Qt::Key_Minus | kPad, "Num -"},
    {110, Qt::Key_Period | kPad, "Num Del"},
    {111 | kExtendedKey, Qt::Key_Slash | kPad, "Num /"},
    {144 | kExtendedKey, Qt::Key_NumLock, "Num Lock"},
    {145, Qt::Key_ScrollLock, "Scroll Lock"},
    {186, Qt::Key_Semicolon, ";"},
    {187, Qt::Key_Equal, "="},
    {188, Qt::Key_Comma, ","},
    {189, Qt::Key_Minus, "-"},
    {190, Qt::Key_Period, "."},
    {191, Qt::Key_Slash, "/"},
    {192, Qt::Key_QuoteLeft, "`"},
    {219, Qt::Key_BracketLeft, "["},
    {220, Qt::Key_Backslash, "\\"},
    {221, Qt::Key_BracketRight, "]"},
    {222, Qt::Key_Apostrophe, "'"},
};

constexpr KeyCode kF1 = 112;
constexpr KeyCode kF24 = 135;

// Qt's letter keys have the values of the capital letters, so this serves for Qt's keys and for
// the numbers of a KeyCode alike.
bool IsLetter(int key) {
    return key >= Qt::Key_A && key <= Qt::Key_Z;
}

// Shift turns the 1 into another character on every keyboard, and into another one on each. The place of the key tells
// what stands there without Shift.
int KeyAtPlace(const QKeyEvent& event) {
    // Neighbouring keys: the character at index i stands at place first + i.
    struct Places {
        uint32_t first;
        std::string_view keys;
    };
    // Place 11 is index 1 of the first run and gives '2'. The characters have the values of Qt's
    // keys, so the result can go on as one.
    static constexpr Places kPlaces[] = {{10, "1234567890-="}, {34, "[]"}, {47, ";'`"}, {51, "\\"}, {59, ",./"}};
    const uint32_t place = event.nativeScanCode();
    for (const Places& places : kPlaces) {
        // The first comparison keeps the unsigned subtraction from wrapping round for places below
        // the run.
        if (place >= places.first && place - places.first < places.keys.size()) {
            return places.keys[place - places.first];
        }
    }
    return event.key();
}

KeyCode NumberOfKey(const QKeyEvent& event) {
    // Letters come before places, so a letter that a keyboard has at one of those places keeps its
    // own number.
    if (IsLetter(event.key())) return static_cast<KeyCode>(event.key());
    int key = KeyAtPlace(event);
    // The added bit lifts a digit of the number pad out of the range tested next: its 8 finds the
    // row with 104 and doesn't become 56.
    if (event.modifiers() & Qt::KeypadModifier) key |= kPad;
    if (key >= Qt::Key_0 && key <= Qt::Key_9) return static_cast<KeyCode>(key);
    // F5 is 4 after F1 and becomes 116.
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24) return static_cast<KeyCode>(key - Qt::Key_F1) + kF1;
    const auto* found =
        std::find_if(std::begin(kKeys), std::end(kKeys), [=](const Key& row) { return row.key == key; });
    return found != std::end(kKeys) ? found->code : 0;
}

}  // namespace

KeyCode KeyCodeOf(const QKeyEvent& event) {
    KeyCode code = NumberOfKey(event);
    // Otherwise Shift alone would give 0x10000, a modifier without a key.
    if (!code) return 0;
    if (event.modifiers() & Qt::ShiftModifier) code |= kWithShift;
    if (event.modifiers() & Qt::ControlModifier) code |= kWithCtrl;
    if (event.modifiers() & Qt::AltModifier) code |= kWithAlt;
    return code;
}

std::string KeyName(KeyCode code) {
    // The table needs the bit for keys beside the number pad: 0x80026 is "Up" and 38 is "Num 8".
    // The ranges and the test for no key do without it.
    const KeyCode key = code & (0xFFFF | kExtendedKey);
    const KeyCode number = code & 0xFFFF;
    if (!number) return {};
    std::string name;
    if (code & kWithCtrl) name += "Ctrl+";
    if (code & kWithShift) name += "Shift+";
    if (code & kWithAlt) name += "Alt+";
    if (IsLetter(static_cast<int>(number)) || (number >= '0' && number <= '9')) return name + static_cast<char>(number);
    if (number >= kF1 && number <= kF24) return name + Format("F%u", number - kF1 + 1);
    for (const Key& row : kKeys) {
        if (row.code == key) return name + row.name;
    }
    // A number without a row still gets a name, such as "Key 200".
    return name + Format("Key %u", number);
}

}  // namespace platform
