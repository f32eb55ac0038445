// All that the program remembers, kept under names in files of the data folder.
#pragma once

#include <QWidget>
#include <string>

namespace calibration {

inline constexpr char kDefaultSettings[] = "<Default>";

// The name that the person chose; empty after Cancel and where it failed, which the person has read.
std::string SaveNamedSettings(QWidget* parent);
std::string LoadNamedSettings(QWidget* parent, const std::string& current);  // in use from the next Load on

}  // namespace calibration
