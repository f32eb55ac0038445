// What a sign shows while it is calibrated: an area that is moved over it, lit on a dark sign or marked on a lit one,
// and areas that were marked to be copied to or swapped with.
#pragma once

#include <vector>

#include "apps/calibration/settings.h"
#include "libs/signpicture/sign_canvas.h"

namespace calibration {

class CLxCalTestFrame {
public:
    CLxCalTestFrame() { ReloadSettings(); }
    ~CLxCalTestFrame();  // keeps its settings
    CLxCalTestFrame(const CLxCalTestFrame&) = delete;
    CLxCalTestFrame& operator=(const CLxCalTestFrame&) = delete;

    // Forgets the marks, and begins with the area at the top left.
    void SetSignConfig(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color);
    bool IsReady() const { return !m_canvas.IsEmpty(); }

    void Render();
    std::span<const std::byte> GetBulbData() const { return m_canvas.Bulbs(); }

    // The area moves and grows in steps: single lamps, modules or groups of them. It never leaves the sign.
    const BulbRect& GetArea() const { return m_area; }
    void SetArea(const BulbRect& area) { m_area = area; }
    void ResetArea();
    void MoveArea(int right, int down);
    void StretchArea(int right, int down);      // its top left corner stays
    void StretchAreaReverse(int left, int up);  // its bottom right corner stays, unless it is a single step that moves
    void AlignAreaLeft() { MoveTo(0, m_area.top); }
    void AlignAreaRight() { MoveTo(Sign().right - m_area.Width(), m_area.top); }
    void AlignAreaTop() { MoveTo(m_area.left, 0); }
    void AlignAreaBottom() { MoveTo(m_area.left, Sign().bottom - m_area.Height()); }
    void CenterAreaHorz();
    void CenterAreaVert();
    void SnapArea();  // to a step

    bool MarkArea();  // false when it was marked already
    bool RemoveMark(const BulbRect& area);
    void RemoveAllMarks() { m_marks.clear(); }
    const std::vector<BulbRect>& GetMarks() const { return m_marks; }  // the last one behind

    void SetOnColor(uint32_t color) { m_onColor = color; }
    AreaMode GetAreaMode() const { return m_settings.mode; }
    void SetAreaMode(AreaMode mode) { m_settings.mode = mode; }  // for later steps: the area stays
    const CLxCalAreaSettings& GetAreaSettings() const { return m_settings; }
    void SetAreaSettings(const CLxCalAreaSettings& settings);
    CLxCalDisplaySettings& Display() { return m_display; }
    void ReloadSettings();

private:
    BulbRect Sign() const { return m_canvas.Area(); }
    BulbSize Step() const;
    void MoveTo(int left, int top);

    CLxCalAreaSettings m_settings;
    CLxCalDisplaySettings m_display;
    SignCanvas m_canvas;
    BulbRect m_area;
    std::vector<BulbRect> m_marks;
    uint32_t m_onColor = kRed;
};

}  // namespace calibration
