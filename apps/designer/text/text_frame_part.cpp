/*
 * Ties the text of a text frame to the view that shows the sequence. The text itself lives in the
 * sequence's StoredTexts; clicks, choices of font or colour and the dialog change it there, and
 * then the view is told. For painting, Seen lays the text over the drawn bulbs in m_picture, or
 * hands out the stored picture while nothing differs from it. An empty m_picture stands for that
 * second case, and both Picture and TextChanged rely on it.
 */
#include "apps/designer/text/text_frame_part.h"

#include <utility>

#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/text/edit_text_dialog.h"
#include "apps/designer/view/frame_view.h"

namespace designer {

TextFramePart::TextFramePart(CLxeditView& view) : ViewPart(view) {
    const auto isFree = platform::EnabledIf([this] { return m_view.IsFree(); });
    const auto canEdit =
        platform::EnabledIf([this] { return m_view.Bench().tools.tool == kToolText && m_view.CanDraw(); });
    const auto hasTexts = [this](platform::CommandState& state) {
        const CLxFrame* frame = m_view.Sequence().Frame(m_view.CurrentFrame());
        state.isEnabled = frame && (frame->Type() == FourCC("txt ") || frame->Type() == FourCC("dat "));
        state.isChecked = m_view.ShowsTexts();
    };
    view.Handle({
        {kAddTextFrame, [this] { Insert(); }, isFree},
        {kEditText, [this] { Edit(); }, canEdit},
        {kShowTexts, [&view] { view.ShowTexts(!view.ShowsTexts()); }, hasTexts},
    });
}

std::span<const CommandRow> TextFramePart::Rows() {
    static constexpr CommandRow kRows[] = {
        {kAddTextFrame, "&Text Frame", "", "Insert a frame whose text can be edited again and again",
         "Insert Text Frame", "<path d='M11.5 7.5v-5h-10v9h6M11.5 9.5v6M8.5 12.5h6M4 5h5M6.5 5v4'/>"},
        {kEditText, "&Edit Text...", "Ctrl+Alt+T", "Edits Text Frame", "Edit Text (Ctrl+Alt+T)",
         "<path d='M2 3.5h9M6.5 3.5v8M8.500 13.500l.5-2 4.500-4.500 1.500 1.500-4.500 4.500z'/>"},
        {kShowTexts, "S&how Text Frame Text", "",
         "Show or hide the texts of text frames and the samples of data frames", "",
         "<path d='M1.500 8q6.500-7.500 13 0q-6.500 7.500-13 0zM6 6.500h4M8 6.500v3.500'/>"},
    };
    return kRows;
}

CLxTextFrame* TextFramePart::Frame() const {
    if (!m_view.ShowsTexts()) return nullptr;
    return dynamic_cast<CLxTextFrame*>(m_view.Sequence().Frame(m_view.CurrentFrame()));
}

void TextFramePart::Insert() {
    CLxeditDoc& sequence = m_view.Sequence();
    const int added = sequence.InsertFrame(FourCC("txt "), m_view.CurrentFrame() + 1);
    // Zero or less means that no frame was added, so the view and the tool stay as they are.
    if (added <= 0) return;
    m_view.GoTo(added);
    m_view.Bench().ChooseTool(kToolText);  // to be typed into at once
}

// --- What is seen

void TextFramePart::FrameShown() {
    if (!Frame()) m_picture.clear();
    BeginText();
}

// A text without letters takes on what is chosen now, unless the palette is for another sequence.
void TextFramePart::BeginText() {
    CLxTextFrame* frame = Frame();
    CLxeditDoc& sequence = m_view.Sequence();
    // A colour of a palette in another format would not fit this sequence, so the text waits until
    // the formats agree again.
    if (!frame || m_view.Bench().palette.Format() != sequence.Layout().color) return;
    if (sequence.Texts().Of(*frame).IsEmpty()) sequence.Texts().Replace(*frame, NewText());
}

// As long as nothing has changed it is the picture that signs show, whichever fonts it was made with.
const std::byte* TextFramePart::Seen(const std::byte* bulbs, QRect& changed) {
    CLxTextFrame* frame = Frame();
    if (!frame) return bulbs;
    StoredTexts& texts = m_view.Sequence().Texts();
    // The text may stand anywhere, so the whole picture counts as changed.
    changed = m_view.Picture().rect();
    const CLxeditDoc& sequence = m_view.Sequence();
    // Both must hold: the bulbs are the sequence's own drawing, not a picture that is passed in
    // for the moment, and the text is as it was stored. Otherwise the text has to be drawn anew.
    if (bulbs == sequence.Drawing(m_view.CurrentFrame()) && !texts.IsChanged(*frame)) {
        m_picture.clear();
        return sequence.Played(m_view.CurrentFrame());
    }
    const SLxBulbLayout& sign = sequence.Layout();
    if (!m_room) m_room.emplace(sign);
    // Drawn into a copy, because the frame keeps what lies below the text by itself and letters
    // must not get into it.
    m_picture.assign(bulbs, bulbs + sign.size);
    texts.Draw(*frame, m_picture.data(), *m_room);
    return m_picture.data();
}

const std::byte* TextFramePart::Picture() const {
    if (!Frame()) return nullptr;
    return m_picture.empty() ? m_view.Sequence().Played(m_view.CurrentFrame()) : m_picture.data();
}

// --- Typing

std::unique_ptr<CLxTextEdit> TextFramePart::NewText() const {
    // BeginText also runs while another tool is chosen. The tool is therefore set in a copy, so
    // that the option is the one for text and the bench keeps its choice.
    const Workbench& bench = m_view.Bench();
    ToolChoice tools = bench.tools;
    tools.tool = kToolText;
    auto text = std::make_unique<CLxTextEdit>(m_view.Sequence().Layout().color);
    text->SetStyle(bench.text);
    text->SetForegroundColor(bench.palette.Color(kForeground));
    text->SetDrawMode(tools.GetToolOption());
    text->SetOutlineSize(bench.settings.outlineWidth);
    return text;
}

void TextFramePart::ToolChanged() {
    BeginText();
    if (Text()) m_view.TextChanged();
}

// The dialog gives the text what is chosen there.
void TextFramePart::ChoiceChanged(Choice what) {
    if (m_view.Sequence().IsPlaying() || m_isInDialog) return;
    BeginText();
    // Fetched only after BeginText, which may put a new object in the place of an empty text.
    CLxTextEdit* text = Text();
    if (!text) return;
    TakeChoice(*text, what, m_view.Bench());
    m_view.TextChanged();
}

CLxTextEdit* TextFramePart::Text() const {
    const bool isInUse = m_view.Bench().tools.tool == kToolText && !m_view.Sequence().IsPlaying();
    CLxTextFrame* frame = isInUse ? Frame() : nullptr;
    return frame ? &m_view.Sequence().Texts().Of(*frame) : nullptr;
}

// Three cases: a text that differs from the stored one is a change of the sequence; one that is
// back to it, while m_picture still holds drawn letters, needs all views to return to the stored
// picture; otherwise only something like the caret has moved, and a repaint is enough. Frame() is
// used unchecked, so a text frame has to be on show.
void TextFramePart::TextChanged() {
    CLxeditDoc& sequence = m_view.Sequence();
    if (sequence.Texts().IsChanged(*Frame()))
        sequence.Changed(m_view.CurrentFrame());
    else if (!m_picture.empty())  // it is again as in the file
        sequence.UpdateAllViews(nullptr, m_view.CurrentFrame());
    else
        m_view.viewport()->update();
}

bool TextFramePart::Press(const PointerPlace& place) {
    CLxTextEdit* text = Text();
    // False leaves the press to others.
    if (!text || (place.button != Qt::LeftButton && place.button != Qt::RightButton)) return false;
    text->CaretTo(PointOf(place.bulb));
    m_view.TextChanged();
    return true;
}

void TextFramePart::Edit() {
    // Without a text at hand, a click at the caret begins one where the tool and the frame allow
    // it. If there is still none, no dialog opens.
    if (!m_view.ActiveText()) m_view.Click(m_view.Caret());
    const CLxTextEdit* text = m_view.ActiveText();
    if (!text) return;
    const BulbRect area = WholeOf(m_view.Sequence().Layout());
    // Looks the text up at each call instead of keeping the pointer from above, as the text can be
    // replaced while the dialog is open. The colour change comes second, so that it goes into the
    // new text.
    const auto take = [this](const CodedText& edited, const std::optional<BulbPattern>& color) {
        CLxTextEdit* target = m_view.ActiveText();
        if (!target) return;
        target->SetTextAndFonts(edited.text, edited.fonts);
        if (color) target->InsertColorChange(*color);
        m_view.TextChanged();
    };
    // Set for as long as exec runs, so that ChoiceChanged leaves the text alone and a cancelled
    // dialog has changed nothing.
    m_isInDialog = true;
    CDlgTextFrameEdit({text->GetText(), text->GetFonts()}, {area.Width(), area.Height()}, m_view.Bench(), take,
                      m_view.window())
        .exec();
    m_isInDialog = false;
}

}  // namespace designer
