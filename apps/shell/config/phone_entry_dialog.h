// Edits an entry of the phone book: how another site is reached.
#pragma once

#include <string>

class QWidget;

namespace shell {

// Numbers of its controls.
enum PhoneEntryControl { kEntryName = 1001, kEntryModem, kEntryComputers, kEntryShares };

// `name` is that of the entry, or of one that is to be made, and then what the person has called it. False when the
// person cancels.
bool EditPhoneEntry(std::string& name, QWidget* parent);

}  // namespace shell
