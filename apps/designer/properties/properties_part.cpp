/*
 * Ties the properties sheet to a view of the sequence. The bench holds at most one sheet, which
 * the commands here open, also right after inserting a frame. Before the view leaves its frame,
 * MayLeave has the sheet take over what its pages hold, and FrameShown then has it make pages for
 * the new frame. The sequence itself reaches the sheet through takeTyped.
 */
#include "apps/designer/properties/properties_part.h"

#include <utility>

#include "apps/designer/properties/properties_sheet.h"

namespace designer {

using platform::EnabledIf;

PropertiesPart::PropertiesPart(CLxeditView& view) : ViewPart(view) {
    // The function stays in the sequence, which other windows may go on using, so it refers to the
    // bench and the sequence and not to this part.
    view.Sequence().takeTyped = [&bench = view.Bench(), &sequence = view.Sequence()](bool isElsewhere) {
        CLxPSFrameParams* sheet = bench.properties;
        // A sheet of another sequence has nothing to do with this one.
        if (!sheet || &sheet->View().Sequence() != &sequence) return true;
        return isElsewhere ? sheet->ClosePages() : sheet->TakeTyped();
    };
    view.Handle(
        kFrameProperties, [this] { Open(); }, EnabledIf([this] { return !m_view.Bench().properties; }));
    const std::pair<int, uint32_t> kinds[] = {
        {kAddDataFrame, FourCC("dat ")},    {kAddIncludeFrame, FourCC("inc ")}, {kAddTransmitFrame, FourCC("txd ")},
        {kAddCommandFrame, FourCC("cmd ")}, {kAddSoundFrame, FourCC("snd ")},
    };
    const auto mayInsert = EnabledIf([this] { return m_view.IsFree() && !m_view.Sequence().IsPaletteFile(); });
    for (const auto& [command, kind] : kinds) {
        view.Handle(
            command, [this, kind = kind] { InsertFrame(kind); }, mayInsert);
    }
}

std::span<const CommandRow> PropertiesPart::Rows() {
    static constexpr CommandRow kRows[] = {
        {kFrameProperties, "P&roperties...", "Ctrl+Alt+P", "Edit the frame properties"},
        {kAddDataFrame, "&Data Frame...", "", "Insert a frame that shows live data"},
        {kAddIncludeFrame, "&Include...", "", "Insert a frame that plays other sequences"},
        {kAddTransmitFrame, "Tra&nsmit Data...", "", "Insert a frame that sends data to an output"},
        {kAddCommandFrame, "&Command...", "", "Insert a frame that carries out commands"},
        {kAddSoundFrame, "&Sound Frame...", "", "Insert a frame that plays a sound"},
    };
    return kRows;
}

PropertiesPart::~PropertiesPart() {
    CLxPSFrameParams* sheet = m_view.Properties();
    if (!sheet) return;
    if (m_view.Sequence().Views().size() > 1) sheet->TakeTyped();  // other windows go on showing the frame
    // The bench forgets the sheet first, so that nothing finds it there while it is being
    // destroyed.
    delete std::exchange(m_view.Bench().properties, nullptr);
}

void PropertiesPart::Open() {
    CLxPSFrameParams*& sheet = m_view.Bench().properties;
    if (sheet) return;
    sheet = new CLxPSFrameParams(m_view);
    sheet->setAttribute(Qt::WA_DeleteOnClose);
    sheet->show();
}

void PropertiesPart::InsertFrame(uint32_t kind) {
    const int added = m_view.Sequence().InsertFrame(kind, m_view.CurrentFrame() + 1);
    if (added < 0) return;
    // GoTo comes first, as a new sheet makes its pages for the current frame.
    m_view.GoTo(added);
    Open();
}

bool PropertiesPart::MayLeave() {
    CLxPSFrameParams* sheet = m_view.Properties();
    return !sheet || sheet->ClosePages();
}

void PropertiesPart::FrameShown() {
    if (CLxPSFrameParams* sheet = m_view.Properties()) sheet->ShowFrame();
}

}  // namespace designer
