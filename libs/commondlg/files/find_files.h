// Looks for data files in the libraries of file servers.
#pragma once

#include <ctime>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/commondlg/files/file_place.h"
#include "libs/commondlg/files/file_rows.h"
#include "platform/window/progress.h"

struct FindCriteria {
    std::string pattern = {};       // of names, with "*" and "?"; files of every kind then
    std::string extension = "SQX";  // without a pattern

    std::string keywords = {};  // of sequences
    bool needsAllKeywords = true;

    enum Size { AnySize, AtLeast, AtMost } size = AnySize;
    int kilobytes = 0;

    enum Date { AnyDate, Between, LastMonths, LastDays } date = AnyDate;
    std::tm firstDay = {}, lastDay = {};  // both belong to it
    int count = 1;                        // of months or days

    std::optional<std::string> signType = {};  // "16x80.Mono1.I"
};

struct FoundFile : FileRow {
    std::string path = {};

    std::string_view Type() const;  // "Orvid Seq"
};

struct FoundFiles {
    std::vector<FoundFile> files = {};
    std::vector<std::string> unreadable = {};  // sequences whose keywords could not be read
};

// In all places at once, so that a server that does not answer holds up no other: what the others have is there after
// Cancel, too. A place may be a server, a sign type or a library.
class FileSearch {
public:
    FileSearch();

    void Run(const std::vector<FilePlace>& places, const FindCriteria& criteria, platform::Progress& progress) const;
    FoundFiles Found() const;

private:
    struct State;
    std::shared_ptr<State> m_state;
};

// Those of the files that lie in the place and fit now. A pattern needs only to occur in their names here.
FoundFiles Narrow(const std::vector<FoundFile>& files, const FilePlace& place, const FindCriteria& criteria);
