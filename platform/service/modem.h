// The modem of a line to another site. NetworkManager dials it, and calls it by the name that the phone book gives.
#pragma once

#include <string>

#include "platform/service/phone_book.h"
#include "platform/time/event.h"

namespace platform {

// Waits until the line is open. Gives the reason when that fails, for people to read; else an empty text.
std::string DialModem(const PhoneEntry& entry, Event* stop = nullptr);
bool HangUpModem(const PhoneEntry& entry);  // false when the line is still open

enum class ModemState { Down, Changes, Open };  // "Changes" also where nobody can tell
ModemState StateOfModem(const PhoneEntry& entry);

}  // namespace platform
