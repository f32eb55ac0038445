// Settings that a person keeps under names; the designer and the converter share them.
// libs/commondlg/settings_dialogs.h asks for a name:
//
//     CLxCmnDlgLoadSettings dialog(this, ImportSetsKey());
//     if (dialog.DoLoadSettings()) m_settings = LoadImportSet(dialog.m_strName, m_settings, bounds);
#pragma once

#include <string>
#include <string_view>

#include "libs/import/frame_maker.h"

std::string ImportSetsKey();  // of the user; each set is a key below it

// The levels and the area; effects and `constrain` are no part of a set and stay as they are.
bool SaveImportSet(std::string_view name, const CaptureSettings& settings);
CaptureSettings LoadImportSet(std::string_view name, const CaptureSettings& current, const CaptureBounds& bounds);
