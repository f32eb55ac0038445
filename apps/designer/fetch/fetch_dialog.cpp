/*
 * Collects frames from a source sequence in a temporary one, m_made, which the caller adds to the
 * document after the dialog is accepted. Fields, check boxes and preview all change the one
 * m_placement and then call ShowPlacement(), which writes the result back to the fields and
 * redraws. Take() installs a source and resets whatever depends on it. Fetch() turns a click into
 * frame numbers, and Add() drops those that cannot be fetched and passes on the rest with the same
 * area and copy mode that the preview uses.
 */
#include "apps/designer/fetch/fetch_dialog.h"

#include <QCheckBox>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QShortcut>
#include <algorithm>
#include <numeric>

#include "apps/designer/document/frame_text.h"
#include "apps/designer/fetch/placed_frames.h"
#include "apps/designer/number_rules.h"
#include "common/bulb_formats.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/short_label.h"

namespace designer {

using namespace platform;

namespace {

constexpr char kError[] = "Fetch Error";

// The range of 1 to 1 is a placeholder until Take() sets limits that fit the source.
SpinBox* Field(int number) {
    SpinBox* field = CountBox(number, 1, 1);
    field->setKeyboardTracking(false);  // what is half typed is no number yet
    return field;
}

// Used when a frame has no picture to show. A null frame falls through to the last text, and an
// include frame gets its own text for a source of the older generation alone.
const char* TextInPlaceOf(const FetchSource& source, const CLxFrame* frame) {
    if (frame && frame->Type() == FourCC("txd ")) return "Transmit Data Frame";
    if (frame && frame->Type() == FourCC("inc ") && source.isOlder) return "Include Frame";
    return "Invalid Frame Type";
}

}  // namespace

// The order matters: MakeContents() puts m_preview into the layout, AddHandlers() looks up
// controls that the contents hold, and Take() fills those controls. The preview keeps a reference
// to m_placement, so later placements are assigned into that member.
CDlgFetchControl::CDlgFetchControl(QWidget* parent, CLxTempSequence& made, FetchSource source)
    : CLxCmnDialog(30733, "Fetch Control", parent), m_made(made), m_sign(made.Sign()) {
    RememberPlace(Restore::PlaceAndSize);
    m_preview = new CFetchPreviewWnd(m_placement, m_sign, [this] { ShowPlacement(); });
    SetContents(MakeContents(),
                {{kFetch, "&Fetch"}, {kReverseFetch, "&Reverse Fetch"}, {kBrowse, "&Browse..."}, kClose, kHelp});
    AddHandlers();
    Take(std::move(source));
}

QLayout* CDlgFetchControl::MakeContents() {
    const auto field = [](std::string_view label, int number) { return Form({{label, Field(number)}}); };
    auto* frames = Column({
        Row({field("Fra&me", kFrame), Make<QLabel>(0, "of"), Make<QLabel>(kFrameCount), Stretch()}),
        Make<QCheckBox>(kFetchRange, "Fetch Ran&ge"),
        Row({field("Fr&om", kFrom), field("&to", kTo), Stretch()}),
        Make<QCheckBox>(kWarnLast, "Warn &After Last Frame"),
    });
    auto* place = Column({
        Row({Form({{"&X", Field(kLeft)}, {"&Y", Field(kTop)}}),
             Form({{"&Width", Field(kWidth)}, {"H&eight", Field(kHeight)}}), Stretch()}),
        Make<QCheckBox>(kStretch, "&Stretch Mode"),
        Make<QCheckBox>(kKeepAspect, "&Keep Aspect"),
        Make<QCheckBox>(kConvertQuad, "Convert &Quad to Pixel"),
    });
    return Column({
        Make<ShortLabel>(kPath),
        {Row({Column({Group("Frames", frames), Group("Place", place),
                      Row({Make<QLabel>(0, "Frames fetched:"), Make<QLabel>(kFetched, "0"), Stretch()}), Stretch()}),
              {Column({Make<QLabel>(0, SignText(m_sign)), {m_preview, 1}}), 1}}),
         1},
    });
}

// The number fields report to the placement, which may round or clamp. ShowPlacement() then shows
// what was really taken: with a step of 2, a left edge typed as 5 comes back as 4.
void CDlgFetchControl::AddHandlers() {
    const auto onNumber = [this](int number, auto run) {
        connect(Control<SpinBox>(number), &QSpinBox::valueChanged, this, run);
    };
    onNumber(kFrame, [this] { ShowFrame(); });
    const auto onPlace = [=, this](int number, auto change) {
        onNumber(number, [=, this](int value) {
            change(value);
            ShowPlacement();
        });
    };
    onPlace(kLeft, [this](int left) { m_placement.MoveTo(left, m_placement.Area().top); });
    onPlace(kTop, [this](int top) { m_placement.MoveTo(m_placement.Area().left, top); });
    onPlace(kWidth, [this](int width) { m_placement.SetWidth(width); });
    onPlace(kHeight, [this](int height) { m_placement.SetHeight(height); });

    const auto onCheck = [this](int number, auto run) {
        connect(Control<QCheckBox>(number), &QCheckBox::toggled, this, run);
    };
    EnableWith(kFetchRange, {kFrom, kTo});
    onCheck(kStretch, [this](bool isOn) {
        m_placement.stretches = isOn;
        ShowPlacement();
    });
    onCheck(kKeepAspect, [this](bool isOn) {
        m_placement.keepsAspect = isOn;
        // Setting the present width again makes the height follow at once: a source of 64 by 32 at
        // width 96 gets height 48.
        if (isOn) m_placement.SetWidth(m_placement.Area().Width());
        ShowPlacement();
    });
    // Merging quads ends pair mode, so the step falls back to 1; without merging it may be 2
    // again, and the corner is realigned.
    onCheck(kConvertQuad, [this] {
        m_placement.KeepSquares(How().pairMode);
        ShowPlacement();
    });
    // Unticking lifts a block on the last frame at once. Ticking changes nothing until that frame
    // is fetched again.
    onCheck(kWarnLast, [this](bool isOn) { m_mayRepeat |= !isOn; });

    OnClick(kFetch, [this] { Fetch(true); });
    OnClick(kReverseFetch, [this] { Fetch(false); });
    OnClick(kBrowse, [this] { Browse(); });
    // F3 goes back and forth between the preview and the frame number.
    connect(new QShortcut(Qt::Key_F3, this), &QShortcut::activated, this, [this] {
        (m_preview->hasFocus() ? static_cast<QWidget*>(Control<SpinBox>(kFrame)) : m_preview)->setFocus();
    });
}

// --- The sequence to fetch from

void CDlgFetchControl::Browse() {
    const std::string path = AskForFetchSource(m_source.path, this);
    if (path.empty()) return;
    // A source that could not be opened is dropped here, so the present one stays in use.
    if (FetchSource source = OpenFetchSource(path, this); source.file) Take(std::move(source));
}

// m_source is replaced first because How() and ShowFrame() read it. The source must have an open
// file, which callers check beforehand. The frame number goes back to 1 and the range to the whole
// sequence.
void CDlgFetchControl::Take(FetchSource source) {
    m_source = std::move(source);
    const SignSize from = m_source.file->Sign();
    const auto sizeOf = [](const SignSize& sign) {
        return BulbSize{static_cast<int>(sign.columns), static_cast<int>(sign.rows)};
    };
    const BulbSize size = sizeOf(from), whole = sizeOf(m_sign);
    const int count = m_source.file->FrameCount();
    Control<ShortLabel>(kPath)->Show(ToQt(m_source.path));
    Control<QLabel>(kFrameCount)->setText(QString::number(count));
    for (const auto& [number, value] : {std::pair{kFrame, 1}, {kFrom, 1}, {kTo, count}}) {
        SetLimits(*Control<SpinBox>(number), 1, count);
        ShowValue(*Control<SpinBox>(number), value);
    }
    // The picture may be moved until it lies just outside the sign on either side: a source 64
    // wide on a sign 128 wide can have its left edge from -64 to 128.
    SetLimits(*Control<SpinBox>(kLeft), -size.width, whole.width);
    SetLimits(*Control<SpinBox>(kTop), -size.height, whole.height);
    SetLimits(*Control<SpinBox>(kWidth), 1, kMaxColumns);
    SetLimits(*Control<SpinBox>(kHeight), 1, kMaxRows);
    // This has to be settled before How() is asked below, since a disabled box counts as off
    // there.
    Control<QCheckBox>(kConvertQuad)->setEnabled(KindOf(from.color) == BulbKind::Quad && MixesColors(m_sign.color));

    // Position and size start anew for the new source, while the person's two choices about
    // stretching are carried over.
    const FetchPlacement former = m_placement;
    m_placement = FetchPlacement(size, whole);
    m_placement.stretches = former.stretches;
    m_placement.keepsAspect = former.keepsAspect;
    m_placement.KeepSquares(How().pairMode);
    ShowFrame();
}

// The two modes exclude each other: pairs are kept together just when quads are not merged. A box
// that is ticked but disabled does not merge, so a tick left from an earlier source does no harm.
BulbCopy CDlgFetchControl::How() const {
    const auto* convert = Control<QCheckBox>(kConvertQuad);
    const bool merges = convert->isEnabled() && convert->isChecked();
    return {.mergeQuads = merges, .pairMode = !merges && CopiesSquares(m_source.file->Sign().color, m_sign.color)};
}

// --- The frame on show

void CDlgFetchControl::ShowFrame() {
    // Another frame on show lifts the block that FetchOne() sets after its warning.
    m_mayRepeat = true;
    m_picture = m_source.file->Picture(Value(kFrame));
    ShowPlacement();
}

// The meeting point for changes from fields, boxes, mouse and keys. It reads m_placement and never
// changes it, so it can be called after any change.
void CDlgFetchControl::ShowPlacement() {
    const BulbRect& area = m_placement.Area();
    for (const auto& [number, value] :
         {std::pair{kLeft, area.left}, {kTop, area.top}, {kWidth, area.Width()}, {kHeight, area.Height()}}) {
        // The arrows of the fields move by whole steps; by single bulbs they would be rounded back
        // when squares are kept.
        Control<SpinBox>(number)->setSingleStep(m_placement.Step());
        ShowValue(*Control<SpinBox>(number), value);
    }
    ShowValue(*Control<QCheckBox>(kStretch), m_placement.stretches);
    for (int number : {kWidth, kHeight, kKeepAspect}) Control<QWidget>(number)->setEnabled(m_placement.stretches);
    ShowPicture();
}

// Draws into a blank picture of the target's size, with the source layout describing m_picture.
// Area and copy mode must stay the same as those given in Add(), or the preview would differ from
// what is fetched.
void CDlgFetchControl::ShowPicture() {
    if (m_picture.empty()) return m_preview->ShowText(TextInPlaceOf(m_source, m_source.file->Frame(Value(kFrame))));
    const SLxBulbLayout layout(m_source.file->Sign());
    BulbPicture placed(m_sign.rows, m_sign.columns, m_sign.color);
    StretchBulbRect({layout, m_picture.data()}, WholeOf(layout), placed, m_placement.Area(), How());
    m_preview->Show(std::as_bytes(std::span(placed.bulbs)));
    m_preview->viewport()->update();
}

// --- Fetching

void CDlgFetchControl::Fetch(bool isForward) {
    if (!IsOn(kFetchRange)) return FetchOne(isForward);
    const int first = Value(kFrom), last = Value(kTo);
    // A range whose start lies after its end gives an empty list instead of a huge size. From 3 to
    // 6 gives 3, 4, 5, 6, and in reverse 6, 5, 4, 3.
    std::vector<int> numbers(static_cast<size_t>(std::max(0, last - first + 1)));
    std::iota(numbers.begin(), numbers.end(), first);
    if (!isForward) std::ranges::reverse(numbers);
    Add(isForward ? "Fetch Frames" : "Reverse Fetch Frames", std::move(numbers));
    // The frame on show moves to the end that was reached.
    Control<SpinBox>(kFrame)->setValue(isForward ? last : first);
}

// Goes on to the next one. The last one comes again with each click, unless the person wants to be warned.
void CDlgFetchControl::FetchOne(bool isForward) {
    const int frame = Value(kFrame);
    // The values of From and To bound single steps as well, even while their fields are disabled;
    // Take() sets them to the whole sequence.
    const bool isLast = frame == Value(isForward ? kTo : kFrom);
    if (isLast && !m_mayRepeat) return;
    m_mayRepeat = true;
    // When nothing was added, the same frame stays on show and no end is announced.
    if (Add("Fetch Frames", {frame}) == 0) return;
    const bool hasNext = isForward ? frame < Value(kTo) : frame > Value(kFrom);
    // Changing the number also shows the next frame, through the handler of the field.
    if (hasNext) return Control<SpinBox>(kFrame)->setValue(frame + (isForward ? 1 : -1));
    if (!IsOn(kWarnLast)) return;
    Ask({isForward ? "Last Frame Fetched" : "First Frame Fetched"});
    // From now on a click for this last frame does nothing, until another frame is shown or the
    // warning is switched off.
    m_mayRepeat = false;
}

// Returns how many frames were added, 0 if none could be. The good ones are added before the
// warning comes: of 5 numbers with 2 unfit, 3 are added and the text says that 2 were left out. A
// single unfit frame gets the text without a count.
int CDlgFetchControl::Add(const char* title, std::vector<int> numbers) {
    const auto left = static_cast<int>(
        std::erase_if(numbers, [this](int number) { return !CanFetch(m_source, m_source.file->Frame(number)); }));
    const int added =
        numbers.empty() ? 0
                        : m_made.AddFrames(this, title, static_cast<int>(numbers.size()),
                                           PlacedFrames(*m_source.file, numbers, m_sign, {m_placement.Area(), How()}));
    Control<QLabel>(kFetched)->setText(QString::number(m_made.FrameCount()));
    if (left) {
        const std::string count = left > 1 ? Format("\n%d frames were left out.", left) : "";
        Warn("Invalid frame type." + count, kError);
    }
    return added;
}

int CDlgFetchControl::Value(int number) const {
    return Control<SpinBox>(number)->value();
}

bool CDlgFetchControl::IsOn(int number) const {
    return Control<QCheckBox>(number)->isChecked();
}

// --- Closing

void CDlgFetchControl::reject() {
    // With nothing fetched there is nothing to ask about.
    if (m_made.FrameCount() == 0) return QDialog::reject();
    const PromptAnswer answer = AskWhetherToKeep("Fetch");
    // Yes ends as accepted, which tells the caller to take the frames; No ends as rejected, and
    // Cancel keeps the dialog open.
    if (answer != PromptAnswer::Cancel) done(answer == PromptAnswer::Yes ? Accepted : Rejected);
}

// Enter in a field takes what was typed; the next one fetches.
void CDlgFetchControl::keyPressEvent(QKeyEvent* event) {
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // Moving the focus away makes the field commit its text, as it reports nothing during typing.
    // On a push button the key goes on to the base class.
    if (isEnter && !dynamic_cast<QPushButton*>(focusWidget())) return Control<QPushButton>(kFetch)->setFocus();
    CLxCmnDialog::keyPressEvent(event);
}

}  // namespace designer
