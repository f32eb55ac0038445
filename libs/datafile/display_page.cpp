/*
 * Turns the settings and the cells of a page into lines of its file and back. Settings go through
 * lists of keys shared by reading and writing, cells through two tables that ParseCell and
 * CellLines both use. One cell is in hand in m_cell, where reading puts it and writing takes it
 * from. In fast mode the first ReadCell also fills m_fastReadCells with the whole page, and
 * WriteCell then compares that copy with the file before it overwrites anything.
 */
#include "libs/datafile/display_page.h"

#include "libs/datafile/profile_section.h"

namespace {

// Ties a key to a member of SCell. A member listed in one of the tables below is both read and
// stored, in the order of the tables.
template <class T>
struct CellKey {
    std::string_view key;
    T SCell::*value;
};
constexpr CellKey<std::string> kTexts[] = {{"TYPE", &SCell::type},
                                           {"NAME", &SCell::name},
                                           {"CATEGORY", &SCell::category},
                                           {"PATH", &SCell::path},
                                           {"MODE", &SCell::mode}};
constexpr CellKey<int> kNumbers[] = {{"NUMTIMES", &SCell::numTimes},
                                     {"SELFRAME", &SCell::selFrame},
                                     {"WINDOWNUMBER", &SCell::winNum},
                                     {"ROW", &SCell::row},
                                     {"COL", &SCell::col}};

// Cells are stored as plain lines: quotes belong to the value, blanks around it don't, and a line without "=" ends the
// cell.
SCell ParseCell(const std::vector<std::string>& lines) {
    SCell cell;
    for (std::string_view line : lines) {
        // The first "=" counts: "PATH=C:\a=b.SQX" gives the value "C:\a=b.SQX". When a key is
        // repeated, its last line wins.
        const size_t equals = line.find('=');
        if (equals == line.npos) break;
        const std::string_view key = line.substr(0, equals), value = line.substr(equals + 1);
        for (auto& text : kTexts)
            if (text.key == key) cell.*text.value = value;
        for (auto& number : kNumbers)
            if (number.key == key) cell.*number.value = platform::LeadingInt(value);
    }
    return cell;
}

std::vector<std::string> CellLines(const SCell& cell) {
    std::vector<std::string> lines;
    auto add = [&](std::string_view key, std::string_view value) {
        lines.push_back(std::string(key).append("=").append(value));
    };
    for (auto& [key, text] : kTexts)
        if (const std::string_view value = platform::Trim(cell.*text); !value.empty()) add(key, value);
    for (auto& [key, number] : kNumbers) {
        // Each number is left out at its preset, which is 0 except for the window. There 0 is a
        // value of its own, and anything negative stands for none.
        const bool isStored = number == &SCell::winNum ? cell.winNum >= 0 : cell.*number != 0;
        if (isStored) add(key, std::to_string(cell.*number));
    }
    return lines;
}

}  // namespace

CLxFileDCPage::CLxFileDCPage(std::string_view pageName)
    : CLxFileDsplyCtrl(InDataFolder({std::string(pageName).append(".dcp")}), "CELL") {}

template <class Values>
void CLxFileDCPage::ListSettings(Values& values, Settings& settings) {
    values.Text("SERVICE", settings.serviceName);
    values.Text("SIGN", settings.signName);
    values.Number("GRIDROWS", settings.gridRows);
    values.Number("GRIDCOLS", settings.gridCols);
    values.Text("PAGETYPE", settings.pageType);
    values.Text("INTERFACENAME", settings.interfaceName);
    values.Number("REQUESTPORT", settings.requestPort);
    values.Number("USEQUEUEDSTATUS", settings.useQueuedStatus);
}

template <class Values>
void CLxFileDCPage::ListCellSign(Values& values, CellSign& sign) {
    values.Number("SIGNROWS", sign.rows);
    values.Number("SIGNCOLS", sign.columns);
    values.Number("SIGNPIXEL", sign.pixelTech);
    values.Number("SIGNCOLOR", sign.color);
}

void CLxFileDCPage::ReadPageData() {
    const platform::ProfileText text = ReadText();
    // Must come before the first assignment, as the settings and cells in memory are to survive a
    // failed reading.
    if (ReadError()) return;
    for (auto& [n, cell] : m_fastReadCells) {
        // The count isn't in the file, so parsing gives 0 and the old one is put back.
        const int timesPlayed = cell.numTimesPlayed;
        cell = ParseCell(text.GetSection(BuildSectionName(n)));
        cell.numTimesPlayed = timesPlayed;
    }
    SectionReader values(text, "CONFIGURATION");
    // Back to the presets first, or keys missing in the file would keep values from an earlier
    // reading.
    m_settings = {};
    ListSettings(values, m_settings);
    // Looks at the page type that was just read. On other pages the sign in memory stays as it
    // was.
    if (!IsQuickDisplay()) return;
    m_cellSign = {};
    ListCellSign(values, m_cellSign);
    m_cellSign.color = ToSignColor(m_cellSign.color);
    // 0 means any technology and is kept without a conversion.
    if (m_cellSign.pixelTech) m_cellSign.pixelTech = ToPixelTech(m_cellSign.pixelTech);
}

bool CLxFileDCPage::WritePageData() {
    return ChangeText([this](platform::ProfileText& text) {
        SectionWriter values(text, "CONFIGURATION");
        ListSettings(values, m_settings);
        if (IsQuickDisplay()) ListCellSign(values, m_cellSign);
        return values.Ok();
    });
}

bool CLxFileDCPage::IsQuickDisplay() const {
    return platform::EqualNoCase(m_settings.pageType, "Quick Display");
}

bool CLxFileDCPage::IsInterface() const {
    return platform::EqualNoCase(m_settings.pageType, "Interface");
}

bool CLxFileDCPage::IsScripting() const {
    return platform::EqualNoCase(m_settings.pageType, "Scripting") || IsInterface();
}

bool CLxFileDCPage::ReadCell(int n) {
    if (!ValidateCellNumber(n)) return false;
    // An empty map means that nothing is loaded. In fast mode one reading of the file fills in all
    // 100 cells, and later calls are served from memory.
    if (m_fastReadCells.empty()) {
        const platform::ProfileText text = ReadText();
        m_cell = ParseCell(text.GetSection(BuildSectionName(n)));
        for (int i = 0; m_fastReadMode && i < kCells; ++i)
            m_fastReadCells[i] = ParseCell(text.GetSection(BuildSectionName(i)));
    } else {
        m_cell = m_fastReadCells[n];
    }
    return true;
}

bool CLxFileDCPage::WriteCell(int n) {
    m_isCellOfOthers = false;
    if (!ValidateCellNumber(n)) return false;
    if (ReadError()) ReadText();  // it may answer again
    // Outside fast mode nothing is found, and the cell is written without a comparison.
    const auto kept = m_fastReadCells.find(n);
    const bool isWritten = ChangeText([&](platform::ProfileText& text) {
        const std::string section = BuildSectionName(n);
        const SCell stored = ParseCell(text.GetSection(section));
        // Compared as lines, so that the count and blanks around a text, neither of which is
        // stored, don't look like a change.
        m_isCellOfOthers = kept != m_fastReadCells.end() && CellLines(kept->second) != CellLines(stored);
        if (m_isCellOfOthers) {
            // The stored cell becomes both the one in hand and the one in memory, so the next
            // WriteCell compares with the present state. Returning false keeps the file as it is.
            m_cell = kept->second = stored;
            return false;
        }
        const std::vector<std::string> lines = CellLines(m_cell);
        // An empty cell whose section is missing or empty needs no writing and gets no new header.
        return (lines.empty() && text.GetSection(section).empty()) || text.SetSection(section, lines);
    });
    if (isWritten && kept != m_fastReadCells.end()) kept->second = m_cell;
    return isWritten;
}

bool CLxFileDCPage::ClearCells() {
    const bool isWritten = ChangeText([this](platform::ProfileText& text) {
        for (int n = 0; n < kCells; ++n) {
            const std::string section = BuildSectionName(n);
            if (!text.GetSection(section).empty() && !text.SetSection(section, {})) return false;
        }
        return true;
    });
    // Only after success, as the copies still match the file otherwise. In fast mode the next
    // ReadCell loads the page again, with counts from 0.
    if (isWritten) m_fastReadCells.clear();
    return isWritten;
}

void CLxFileDCPage::ClearCell() {
    const int timesPlayed = m_cell.numTimesPlayed;
    m_cell = {};
    m_cell.numTimesPlayed = timesPlayed;
}

bool CLxFileDCPage::CopyCell(int n) {
    if (!ReadCell(n)) return false;
    m_PasteCell = m_cell;
    return true;
}

bool CLxFileDCPage::CutCell(int n) {
    // Copying reads the cell first, so unsaved edits of the cell in hand are lost. If the writing
    // fails, the copy can still be pasted.
    if (!CopyCell(n)) return false;
    ClearCell();
    return WriteCell(n);
}

bool CLxFileDCPage::PasteCell(int n) {
    // Reset here too, because WriteCell isn't reached when there is nothing to paste.
    m_isCellOfOthers = false;
    if (!m_PasteCell) return false;
    m_cell = *m_PasteCell;
    return WriteCell(n);
}

std::string CLxFileDCPage::GetPasteCellPath() {
    return m_PasteCell ? m_PasteCell->path : std::string();
}

void CLxFileDCPage::SetFastReadMode(bool on) {
    // Done even if the mode doesn't change: setting it again is the way to have the file read
    // anew.
    DeleteFastReadCells();
    m_fastReadMode = on;
}

int CLxFileDCPage::GetCellNumTimesPlayed(int n) const {
    auto kept = m_fastReadCells.find(n);
    return kept == m_fastReadCells.end() ? 0 : kept->second.numTimesPlayed;
}

bool CLxFileDCPage::SetCellNumTimesPlayed(int count, int n) {
    // Looked up without inserting: a single entry would make the map look loaded to ReadCell.
    auto kept = m_fastReadCells.find(n);
    if (kept == m_fastReadCells.end()) return false;
    kept->second.numTimesPlayed = count;
    return true;
}
