// A page of buttons, called cells, from which an operator drives a sign: a file "<page>.dcp".
//
//     [CONFIGURATION]  SERVICE=Local  SIGN=North  GRIDROWS=18  GRIDCOLS=5  PAGETYPE=Quick Display …
//     [CELL1]          TYPE=Play Sequence  NAME=Intro  PATH=C:\…\Intro.SQX  MODE=# Times  NUMTIMES=3
//     …
//     [CELL100]
#pragma once

#include <cstdint>
#include <map>
#include <optional>

#include "common/sign_types.h"
#include "libs/datafile/data_profile.h"

// What a cell does. Only what differs from these presets is stored.
struct SCell {
    std::string type;
    std::string name;
    std::string category;
    std::string path;
    std::string mode;
    int numTimes = 0;
    int selFrame = 0;
    int winNum = -1;  // from 1
    int row = 0;
    int col = 0;
    int numTimesPlayed = 0;  // never stored
};

class CLxFileDCPage : public CLxFileDsplyCtrl {
public:
    static constexpr int kCells = 100;

    explicit CLxFileDCPage(std::string_view pageName);

    // The settings of the page, and the cells in memory, which keep their counts. What is missing in the file gets the
    // presets of Settings and CellSign. As long as it can't be read all stays as it is.
    void ReadPageData();
    [[nodiscard]] bool WritePageData();

    const std::string& GetServiceName() const { return m_settings.serviceName; }
    const std::string& GetSignName() const { return m_settings.signName; }
    int GetGridRows() const { return m_settings.gridRows; }
    int GetGridCols() const { return m_settings.gridCols; }
    const std::string& GetPageType() const { return m_settings.pageType; }  // one of kPageTypeNames
    const std::string& GetInterfaceName() const { return m_settings.interfaceName; }
    int GetRequestPort() const { return m_settings.requestPort; }  // from 0; -1 for none
    bool GetUseQueuedStatus() const { return m_settings.useQueuedStatus; }
    bool IsScripting() const;  // runs scripts: an interface page does, too
    bool IsInterface() const;

    void SetServiceName(std::string name) { m_settings.serviceName = std::move(name); }
    void SetSignName(std::string name) { m_settings.signName = std::move(name); }
    void SetGridRows(int rows) { m_settings.gridRows = rows; }
    void SetGridCols(int columns) { m_settings.gridCols = columns; }
    void SetPageType(std::string type) { m_settings.pageType = std::move(type); }
    void SetInterfaceName(std::string name) { m_settings.interfaceName = std::move(name); }
    void SetRequestPort(int port) { m_settings.requestPort = port; }
    void SetUseQueuedStatus(bool use) { m_settings.useQueuedStatus = use; }

    // The sign that the cells were made for. Only "Quick Display" pages store it.
    uint32_t GetSignRows() const { return m_cellSign.rows; }
    uint32_t GetSignCols() const { return m_cellSign.columns; }
    tag_LX_SIGN_COLOR GetSignColor() const { return m_cellSign.color; }
    tag_LX_PIXEL_TECH GetSignPixel() const { return m_cellSign.pixelTech; }
    void SetSignRows(uint32_t rows) { m_cellSign.rows = rows; }
    void SetSignCols(uint32_t columns) { m_cellSign.columns = columns; }
    void SetSignColor(tag_LX_SIGN_COLOR color) { m_cellSign.color = color; }
    void SetSignPixel(tag_LX_PIXEL_TECH pixelTech) { m_cellSign.pixelTech = pixelTech; }

    // Cells count from 0, row by row. The object holds one of them: what was last read, or is to be written.
    static bool ValidateCellNumber(int n) { return n >= 0 && n < kCells; }
    bool ReadCell(int n);
    [[nodiscard]] bool WriteCell(int n);
    // One in memory that another program has changed since it was read isn't overwritten: it is the cell in hand then.
    bool IsCellOfOthers() const { return m_isCellOfOthers; }
    bool ClearCells();  // all of them, or none when that fails
    void ClearCell();   // keeps how often it was played
    bool IsCellConfigured() const { return !m_cell.type.empty() || !m_cell.name.empty(); }

    const SCell& GetCell() const { return m_cell; }
    void SetCell(SCell cell) { m_cell = std::move(cell); }
    const std::string& GetCellType() const { return m_cell.type; }
    const std::string& GetCellName() const { return m_cell.name; }
    const std::string& GetCellCategory() const { return m_cell.category; }
    const std::string& GetCellPath() const { return m_cell.path; }
    const std::string& GetCellMode() const { return m_cell.mode; }
    int GetCellNumTimes() const { return m_cell.numTimes; }
    int GetCellSelFrame() const { return m_cell.selFrame; }
    int GetCellWinNum() const { return m_cell.winNum; }
    int GetCellRow() const { return m_cell.row; }
    int GetCellCol() const { return m_cell.col; }

    void SetCellType(std::string_view type) { m_cell.type = type; }
    void SetCellName(std::string_view name) { m_cell.name = name; }
    void SetCellCategory(std::string_view category) { m_cell.category = category; }
    void SetCellPath(std::string_view path) { m_cell.path = path; }
    void SetCellMode(std::string_view mode) { m_cell.mode = mode; }
    void SetCellNumTimes(int times) { m_cell.numTimes = times; }
    void SetCellSelFrame(int frame) { m_cell.selFrame = frame; }
    void SetCellWinNum(int window) { m_cell.winNum = window; }
    void SetCellRow(int row) { m_cell.row = row; }
    void SetCellCol(int column) { m_cell.col = column; }

    // All pages of the program share what was last cut or copied. Pasting makes it the cell in hand, too.
    bool CutCell(int n);
    bool CopyCell(int n);
    bool PasteCell(int n);  // false when there is nothing to paste
    static std::string GetPasteCellPath();

    // Keeps all cells in memory once one was read, with a count of how often each was played.
    void SetFastReadMode(bool on);
    void DeleteFastReadCells() { m_fastReadCells.clear(); }
    int GetCellNumTimesPlayed(int n) const;        // 0 for a cell that is not in memory
    bool SetCellNumTimesPlayed(int count, int n);  // the count comes first

private:
    struct Settings {
        std::string serviceName;
        std::string signName;
        int gridRows = 18;
        int gridCols = 5;
        std::string pageType = kPageTypeNames[0];
        std::string interfaceName;
        int requestPort = -1;
        bool useQueuedStatus = false;
    };
    struct CellSign {
        uint32_t rows = 2048;
        uint32_t columns = 16384;
        tag_LX_SIGN_COLOR color = LX_MONO1;
        tag_LX_PIXEL_TECH pixelTech = {};  // 0 for any
    };
    template <class Values>
    static void ListSettings(Values& values, Settings& settings);
    template <class Values>
    static void ListCellSign(Values& values, CellSign& sign);
    bool IsQuickDisplay() const;

    Settings m_settings;
    CellSign m_cellSign;
    SCell m_cell;
    bool m_isCellOfOthers = false;
    bool m_fastReadMode = false;
    std::map<int, SCell> m_fastReadCells;
    static inline std::optional<SCell> m_PasteCell;
};
