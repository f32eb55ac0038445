/*
 * Finds the driver board that holds a lamp and the lamp's place on that board, steps a row or
 * column by lamps or boards, and writes the printed list of defective lamps. The report joins the
 * text methods of DefectiveLamp into its lines, so their padded widths and its heading have to be
 * changed together.
 */
#include "apps/shell/diagnostics/driver_boards.h"

#include <algorithm>

#include "platform/base/text.h"

namespace shell {

using platform::Format;

namespace {

std::string DownAndRight(LampPlace place) {
    return Format("Down %-4d Right %-4d", place.row, place.column);
}

}  // namespace

// Without the shift by one, the last lamp of a board would fall to the next: row 16 on boards 8
// high is 15 / 8 + 1 = 2, and row 17 is 3.
LampPlace DriverOf(LampPlace lamp, DriverSize size) {
    return {(lamp.row - 1) / size.rows + 1, (lamp.column - 1) / size.columns + 1};
}

LampPlace PlaceOnDriver(LampPlace lamp, DriverSize size) {
    return {(lamp.row - 1) % size.rows + 1, (lamp.column - 1) % size.columns + 1};
}

// From 31 with direction 1 and boards of 32, 63 loses its low five bits and gives 32 + 1 = 33, the
// first lamp of the next board.
int Moved(int place, int direction, Stride stride, int driver, int last) {
    if (stride == Stride::Edge) return direction < 0 ? 1 : last;
    // Boards are a power of two high and wide.
    const int moved = stride == Stride::Lamp ? place + direction : ((place + direction * driver) & ~(driver - 1)) + 1;
    // The caller has to give a last of at least 1, since std::clamp needs its limits in order.
    return std::clamp(moved, 1, last);
}

std::string DefectiveLamp::Display() const {
    return Format("Row %-4d Col %-4d", lamp.row, lamp.column);
}
std::string DefectiveLamp::Driver() const {
    return DownAndRight(driver);
}
std::string DefectiveLamp::OnDriver() const {
    return DownAndRight(onDriver);
}
std::string DefectiveLamp::Problem() const {
    return isStuckOn ? "Stuck-On" : "Stuck-Off";
}

std::vector<std::string> DefectsReport(const std::string& sign, const SignSetup& setup,
                                       const std::vector<DefectiveLamp>& lamps) {
    const std::string rule(130, '-');
    std::vector<std::string> lines = {
        "Orvid Diagnostics Report For '" + sign + "'",
        rule,
        "",
        "",
        "",
        "Sign Information",
        rule,
        "Sign Name                   RowsxCols        Color Tech        Pixel Tech ",
        "",
        Format("%-25.25s  %4dx%-4d           %-8.8s           %-7.7s", sign.c_str(), setup.rows, setup.columns,
               kSignColorNames.at(setup.color), kPixelTechShortNames.at(setup.pixelTech)),
        "",
        "",
        "Defective Pixels",
        rule,
        "Pixel#        Display             Driver Location      Pixel Position In Driver      Problem",
        ""};
    for (int number = 1; const DefectiveLamp& lamp : lamps)
        lines.push_back(Format("  %-4d     ", number++) + lamp.Display() + "     " + lamp.Driver() + "     " +
                        lamp.OnDriver() + "      " + lamp.Problem());
    if (lamps.empty()) lines.insert(lines.end(), {"", "No Defective Pixels Marked."});
    return lines;
}

}  // namespace shell
