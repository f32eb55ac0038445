// The dialogs in which mirrors are made and changed.
#pragma once

#include <QWidget>

#include "libs/mirror/mirror_def.h"

namespace mirror {

inline constexpr char kNoMirrorName[] = "You must type a name for the mirror!";

// False when the person gave up. Names have no blanks at their ends.
bool AskForMirror(std::string& name, MirrorType& type, QWidget* parent);
bool EditMirror(CLxMirrorDef& mirror, QWidget* parent);

struct Key;
bool SelectKey(Key& key, QWidget* parent);

// The roots that a computer offers for mirrors.
std::vector<std::string> RootKeyNames(const std::string& machine);

}  // namespace mirror
