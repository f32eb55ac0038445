/*
 * Reads the facts of sequence files and lays them out as a printed table in a fixed-width font.
 * ReadListed fills one ListedSequence from a file's header and its directory entry; FileListing
 * takes the finished list and returns a printout made of two callbacks, one that counts the pages
 * and one that draws a page. Both get the rows per page from RowsOn, so the count and the drawing
 * agree. They hold their own copies of what they need, because they run after FileListing has
 * returned.
 */
#include "libs/commondlg/files/file_listing.h"

#include <algorithm>

#include "libs/datafile/sequence_file.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"
#include "platform/time/date_text.h"
#include "platform/window/qt_text.h"

using platform::Format;

namespace {

// The blanks place each title over its field in ListedSequence::Line, so a width changed there has
// to be changed here.
constexpr char kTitles[] =
    "Name               Size(KB)     Date        Time      Frames    Color         Size      Dur.(s)";

// The page is 1000 units wide; baselines are given.
constexpr double kPageWidth = 1000;
constexpr int kLeft = 40, kTitleTop = 40, kDateTop = 60, kKindTop = 100, kColumnsTop = 120, kRow = 18;
constexpr int kMostRows = 57;

// Turns the paper's height into page units and divides what lies below the column titles by the
// row height. Letter paper of 12240 x 15840 twips is 1294 units high: (1294 - 120) / 18 = 65, less
// 3 is 62, limited to 57. The lower limit of 1 keeps countPages from dividing by zero.
int RowsOn(QSize paper) {
    const int height = static_cast<int>(kPageWidth * paper.height() / paper.width());
    return std::clamp((height - kColumnsTop) / kRow - 3, 1, kMostRows);  // the totals need room, too
}

// Each size is cut to whole kilobytes before it is added, so the sum is that of the printed
// column: two files of 2000 bytes give 2 KB, not 3.
std::string Totals(const std::vector<ListedSequence>& files) {
    uint64_t kilobytes = 0, frames = 0, time = 0;
    for (const ListedSequence& file : files) {
        kilobytes += file.size / 1024;
        frames += static_cast<uint64_t>(file.frames);
        time += file.runTime;
    }
    return Format("%zu file(s)     %llu KB     %llu frames     %4.2f seconds", files.size(),
                  static_cast<unsigned long long>(kilobytes), static_cast<unsigned long long>(frames),
                  static_cast<double>(time) * 0.001);
}

}  // namespace

std::string ListedSequence::Line() const {
    // The cut name is 13 characters and three dots, which just fills the field of 16.
    const std::string shown = name.size() > 16 ? name.substr(0, 13) + "..." : name;
    const std::string modified = platform::DateText("MM-dd-yy    hh:mm tt", platform::LocalTimeOf(writeTime));
    // Hundredths are cut, not rounded: 12345 ms gives 12 and 345 / 10 = 34, thus "12.34".
    const std::string duration = Format("%4u.%02u", runTime / 1000, runTime % 1000 / 10);
    return Format("%-16s    %5llu     %s     %4d    %-8s    %4dx%-4d   %s", shown.c_str(),
                  static_cast<unsigned long long>(size / 1024), modified.c_str(), frames,
                  kSignColorNames[static_cast<size_t>(color)], rows, columns, duration.c_str());
}

bool ReadListed(std::string_view path, ListedSequence& listed) {
    CLxSequenceFile file;
    platform::FileInfo info;
    // Stops at the first failure and leaves `listed` as it was. The SOS data must be tested here,
    // as it is dereferenced next.
    if (!file.Open(path, LxOpenRead) || !file.SosData() || !file.GetFileInformation(info)) return false;
    const tag_LX_SOS_FRM& start = *file.SosData();
    const std::string_view name = platform::FileName(path);
    // The values follow the order of the members of ListedSequence; a member added between them
    // shifts the rest.
    listed = {std::string(name.substr(0, name.size() - platform::ExtensionOf(name).size())),
              info.size,
              info.writeTime,
              file.FrameCount(),
              ToSignColor(start.color),
              start.rows,
              start.columns,
              start.runTime};
    return true;
}

platform::Printout FileListing(std::string_view folder, std::string_view kind, std::vector<ListedSequence> files) {
    const std::string title = "Directory listing for " + std::string(folder) + "\\";
    const std::string date = platform::DateText("dddd, MMMM dd, yyyy  hh:mm:ss tt", platform::LocalTimeNow());
    // Rounds up: 58 files at 57 a page make (58 + 56) / 57 = 2 pages. An empty list still has one
    // page, for the titles and the totals.
    auto countPages = [count = static_cast<int>(files.size())](const QPrinter& printer) {
        const int perPage = RowsOn(platform::PageInTwips(printer));
        return std::max(1, (count + perPage - 1) / perPage);
    };
    auto drawPage = [=, kind = std::string(kind), files = std::move(files)](QPainter& painter, int page) {
        const QSize paper = platform::PageInTwips(*painter.device());
        // From here on the painter works in page units. Both directions take the factor of the
        // width, so the letters keep their shape.
        painter.scale(paper.width() / kPageWidth, paper.width() / kPageWidth);
        QFont font = platform::PrintFont("Courier New", 16);
        painter.setFont(font);
        auto write = [&](int baseline, const std::string& text) {
            painter.drawText(kLeft, baseline, platform::ToQt(text));
        };
        if (page == 1) {
            write(kTitleTop, title);
            write(kDateTop, date);
            write(kKindTop, kind);
        }
        // The painter keeps a copy of the font, so each change has to be set anew.
        font.setUnderline(true);
        painter.setFont(font);
        write(kColumnsTop, kTitles);
        font.setUnderline(false);
        painter.setFont(font);

        // Pages count from 1: with 57 rows, page 2 begins at index 57.
        const size_t perPage = static_cast<size_t>(RowsOn(paper)), first = (static_cast<size_t>(page) - 1) * perPage;
        const size_t end = std::min(files.size(), first + perPage);
        // The loop adds a row before it draws, so the first file lies at 120 + 6 + 18 = 144.
        int baseline = kColumnsTop + 6;  // below the line
        for (size_t i = first; i < end; ++i) write(baseline += kRow, files[i].Line());
        // Only the page that reaches the end of the list carries the totals, two rows under its
        // last file.
        if (end == files.size()) write(baseline + 2 * kRow, Totals(files));
    };
    return {"LxFileManager", std::move(countPages), std::move(drawPage)};
}
