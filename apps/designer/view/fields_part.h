// The fields of a data frame in its window: seen with their samples, and selected, moved and sized by mouse and keys
// while the properties sheet edits them.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "apps/designer/fields/field_tools.h"
#include "apps/designer/fields/sample_fields.h"
#include "apps/designer/view/view_part.h"
#include "platform/window/rect_tracker.h"

namespace designer {

class FieldsPart : public ViewPart {
public:
    using ViewPart::ViewPart;

    // Mouse and keys work on the fields for as long as the result is kept. `changed` hears what they have done, and
    // when a press is about to do something.
    enum class Change { Begins, Selection, Place };
    std::shared_ptr<void> Edit(std::function<void(Change)> changed);

    const FieldSelection& Selection() const { return m_selection; }
    void SelectOnly(int field);

    FieldTools Tools();  // for the selected ones

    void FrameShown() override;
    const std::byte* Seen(const std::byte* bulbs, QRect& changed) override;
    void PaintOver(QPainter& painter) override;

    bool Press(const PointerPlace& place) override;
    void Move(const PointerPlace& place) override;
    std::optional<QCursor> Cursor(const PointerPlace& place) const override;
    bool Key(const QKeyEvent& key) override;

private:
    CLxDataFrame* Frame() const;
    SampleFields& Samples();
    bool IsEditing() const;
    bool IsUsed(int field) const;
    bool IsOn(int field, QPoint bulb) const;
    bool IsOnSelected(QPoint bulb) const;
    int FieldAt(QPoint bulb) const;  // -1 for none
    void MoveBy(QPoint way);
    std::optional<platform::RectTracker> SizedPicture() const;
    void FieldsMoved();
    void Selected();
    int MarqueeWidth() const;

    std::function<void(Change)> m_editor;
    const CLxDataFrame* m_shown = nullptr;
    std::optional<SampleFields> m_samples;
    FieldSelection m_selection;
    std::optional<platform::RectTracker> m_sizing;  // while an edge of a picture is pulled
    bool m_isDragging = false;
    QPoint m_dragged;  // the bulb that the pointer has moved them to
};

}  // namespace designer
