// The calibration files that lie in the data folder, and which of them signs need.
#pragma once

#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "libs/datafile/configuration.h"
#include "platform/files/file.h"

// Those that a person means. Both empty: all.
struct CalibrationFilter {
    std::string sign;
    std::string date;  // as names have it, "25Dec26", or its beginning

    std::string Pattern() const;  // with the folder, for the person to read

    // Their paths. Of signs whose names begin alike it tells the right one.
    std::vector<std::string> Find() const;
    std::vector<std::string> FindWhole() const;  // not those whose saving was cut short
};

// Leaves out what was made for other signs of this computer: "Main.East" is one beside "Main".
void DropFilesOfOthers(std::string_view sign, std::vector<platform::FileInfo>& files);

// The files that faces of this computer's signs use, each with such a sign.
class UsedCalibrationFiles {
public:
    UsedCalibrationFiles();
    std::string SignOf(std::string_view path) const;  // empty when nobody uses it

private:
    struct File {
        std::string path;
        std::string sign;
    };
    std::vector<File> m_files;
};

// Gives faces of this computer's signs the files that they use. All else stays as somebody else may have set it
// meanwhile. The lamps follow when the sign starts, or is told to: see HeldSign::CorrectByFile.
class FaceFileChanges {
public:
    bool Set(const std::string& sign, int face, const std::string& path);  // 1 to 8; false after a message
    void Add(const FaceFileChanges& later);
    std::set<std::pair<std::string, int>> Faces() const;  // that got another file, with their signs

    // A face that still has what it was given here gets back what it had before.
    void TakeBack();

private:
    struct Change {
        std::string sign;
        size_t face;  // from 0
        std::string former, path;
    };
    std::vector<Change> m_changes;
};
