// The text of a text frame while the frame is on show: seen over what is drawn there, typed in place with the Text
// tool, or edited like a letter. The dialog edits the texts of that tool on other frames, too.
#pragma once

#include <optional>
#include <span>

#include "apps/designer/command_rows.h"
#include "apps/designer/drawing/frame_picture.h"
#include "apps/designer/drawing/text_edit.h"
#include "apps/designer/view/view_part.h"
#include "libs/datafile/text_frame.h"

namespace designer {

enum TextFrameCommand {
    kAddTextFrame = 33076,
    kEditText = 33089,
    kShowTexts = 33075,
};

class TextFramePart : public ViewPart {
public:
    explicit TextFramePart(CLxeditView& view);

    static std::span<const CommandRow> Rows();

    const std::byte* Picture() const;  // with the text, as it is seen; null where there is none

    void FrameShown() override;
    const std::byte* Seen(const std::byte* bulbs, QRect& changed) override;
    bool Press(const PointerPlace& place) override;
    CLxTextEdit* Text() const override;
    void TextChanged() override;
    void ToolChanged() override;
    void ChoiceChanged(Choice what) override;

private:
    CLxTextFrame* Frame() const;  // null while texts are hidden, and for frames of other kinds
    std::unique_ptr<CLxTextEdit> NewText() const;
    void BeginText();
    void Insert();
    void Edit();

    bool m_isInDialog = false;

    // With the text, while that differs from the one in the file.
    std::vector<std::byte> m_picture;
    std::optional<FramePicture> m_room;  // to draw it in
};

}  // namespace designer
