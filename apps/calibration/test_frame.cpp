/*
 * Holds one movable area and a list of marks within the bounds of a sign, and paints them on a
 * canvas of lamps. Most changes to the area get their unit from Step and go through MoveTo, which
 * holds the area on the sign. Nothing is drawn until the caller asks for Render.
 */
#include "apps/calibration/test_frame.h"

#include <algorithm>

namespace calibration {

CLxCalTestFrame::~CLxCalTestFrame() {
    Save(m_settings);
    Save(m_display);
}

void CLxCalTestFrame::SetSignConfig(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color) {
    m_canvas = SignCanvas(rows, columns, color);
    m_marks.clear();
    ResetArea();
}

// New module or group sizes change the step, so the area starts again at the top left.
// SetAreaMode, by contrast, leaves it where it is.
void CLxCalTestFrame::SetAreaSettings(const CLxCalAreaSettings& settings) {
    m_settings = settings;
    ResetArea();
}

// What is not stored is as at the first start.
void CLxCalTestFrame::ReloadSettings() {
    // Carried over the load by hand, because the loaded object replaces the whole of m_display.
    const bool isFullSign = m_display.isFullSign;
    m_display = Loaded<CLxCalDisplaySettings>();
    m_display.isFullSign = isFullSign;
    SetAreaSettings(Loaded<CLxCalAreaSettings>());
}

void CLxCalTestFrame::Render() {
    if (!IsReady()) return;
    const BulbPattern ink = m_canvas.InkFor(ColorOf(m_onColor));
    const int outline = m_display.showsOutline ? static_cast<int>(m_display.outlineWidth) : 0;
    m_canvas.Clear();
    if (m_display.isFullSign) m_canvas.Fill(Sign(), ink);
    for (const BulbRect& mark : m_marks) {
        m_canvas.Fill(mark, ink);
        m_canvas.DrawOutline(mark, outline);
    }
    // Comes after the marks, so that where they overlap the cross and outline of the area are
    // drawn last.
    m_canvas.Fill(m_area, ink);
    if (m_display.showsCross)
        m_canvas.DrawCrosshairs(m_area, static_cast<int>(m_display.crossWidth),
                                static_cast<int>(m_display.crossLength));
    m_canvas.DrawOutline(m_area, outline);
}

// --- The area

BulbSize CLxCalTestFrame::Step() const {
    // Multiplies in 64 bits, so two large settings cannot wrap. A product of 0 becomes 1, which
    // SnapArea relies on when it divides by the step.
    const auto times = [](uint32_t count, uint32_t size) {
        return static_cast<int>(std::clamp(uint64_t{count} * size, uint64_t{1}, uint64_t{kMaxColumns}));
    };
    if (m_settings.mode == kSingleModule) return {times(1, m_settings.moduleWidth), times(1, m_settings.moduleHeight)};
    if (m_settings.mode == kModuleGroup)
        return {times(m_settings.groupColumns, m_settings.moduleWidth),
                times(m_settings.groupRows, m_settings.moduleHeight)};
    return {1, 1};
}

// A module that is higher than the sign, as on one of 7 rows, ends with it.
void CLxCalTestFrame::ResetArea() {
    const auto [width, height] = Step();
    m_area = {0, 0, width, height};
    if (IsReady()) m_area = Common(m_area, Sign());
}

void CLxCalTestFrame::MoveTo(int left, int top) {
    // The lower limit is applied last: an area wider than the sign makes the right limit negative,
    // and 0 must win then.
    left = std::max(std::min(left, Sign().right - m_area.Width()), 0);
    top = std::max(std::min(top, Sign().bottom - m_area.Height()), 0);
    m_area = m_area.Moved(left - m_area.left, top - m_area.top);
}

void CLxCalTestFrame::MoveArea(int right, int down) {
    const auto [width, height] = Step();
    MoveTo(m_area.left + right * width, m_area.top + down * height);
}

// Both keep a step at least.
void CLxCalTestFrame::StretchArea(int right, int down) {
    const auto [width, height] = Step();
    // On 20 columns an area from 8 to 16 grows to 24 and is then cut to 20. Shrinking stops one
    // step from the left edge.
    m_area.right = std::max(m_area.right + right * width, m_area.left + width);
    m_area.bottom = std::max(m_area.bottom + down * height, m_area.top + height);
    m_area = Common(m_area, Sign());
}

void CLxCalTestFrame::StretchAreaReverse(int left, int up) {
    const auto [width, height] = Step();
    m_area.left = std::max(m_area.left - left * width, 0);
    m_area.top = std::max(m_area.top - up * height, 0);
    m_area.right = std::max(m_area.right, m_area.left + width);
    m_area.bottom = std::max(m_area.bottom, m_area.top + height);
    // A single step pushed off the sign comes back here: on 20 columns 8 to 16 becomes 16 to 24,
    // then 12 to 20.
    MoveTo(m_area.left, m_area.top);
    m_area = Common(m_area, Sign());
}

void CLxCalTestFrame::CenterAreaHorz() {
    MoveTo(Sign().right / 2 - m_area.Width() / 2, m_area.top);
    SnapArea();
}

void CLxCalTestFrame::CenterAreaVert() {
    MoveTo(m_area.left, Sign().bottom / 2 - m_area.Height() / 2);
    SnapArea();
}

void CLxCalTestFrame::SnapArea() {
    const auto [width, height] = Step();
    // Integer division rounds down to a whole step: an area of 8 centred on 20 columns begins at 6
    // and snaps to 0.
    MoveTo(m_area.left / width * width, m_area.top / height * height);
}

// --- Marks

bool CLxCalTestFrame::MarkArea() {
    if (std::ranges::find(m_marks, m_area) != m_marks.end()) return false;
    m_marks.push_back(m_area);
    return true;
}

bool CLxCalTestFrame::RemoveMark(const BulbRect& area) {
    const auto found = std::ranges::find(m_marks, area);
    if (found == m_marks.end()) return false;
    m_marks.erase(found);
    return true;
}

}  // namespace calibration
