// The calibration files that lie in the data folder, and which of them signs need.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/configuration.h"

// Those that a person means. Both empty: all.
struct CalibrationFilter {
    std::string sign;
    std::string date;  // as names have it, "25Dec26", or its beginning

    std::string Pattern() const;  // with the folder, for the person to read

    // Their paths. Of signs whose names begin alike it tells the right one.
    std::vector<std::string> Find() const;
    std::vector<std::string> FindWhole() const;  // not those whose saving was cut short
};

// The files that faces of this computer's signs use, each with such a sign.
class UsedCalibrationFiles {
public:
    UsedCalibrationFiles();
    std::string SignOf(std::string_view path) const;  // empty when nobody uses it

private:
    std::map<std::string, std::string> m_signs;  // by path in lower case
};

// What the faces of a sign of this computer use from its next start on. False after a message.
bool SetFaceFiles(const std::string& sign, const SignCalibrationFiles& files);
