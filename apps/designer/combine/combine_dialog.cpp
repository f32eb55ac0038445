/*
 * Runs the session in which frames of a foreground sequence are laid over those of a background.
 * Take loads a sequence into a layer, the bound controls write into m_combination, and both
 * previews and rules read from there. Combine plans a run from that state, adds its frames to the
 * caller's m_made and leaves m_combination at the place where the next press goes on. Both layers
 * share their code through Layer, a table of control numbers. ShowState has to follow whatever
 * changes the files, m_mayRun or the number of frames made, since it sets which controls are
 * enabled.
 */
#include "apps/designer/combine/combine_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QMenu>
#include <QPushButton>
#include <QRadioButton>
#include <QToolButton>
#include <algorithm>
#include <cstdlib>

#include "apps/designer/arrivals/source_frame.h"
#include "apps/designer/document/frame_text.h"
#include "apps/designer/document/sequence_doc.h"
#include "apps/designer/number_rules.h"
#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/progress.h"
#include "platform/window/short_label.h"

namespace designer {

using namespace platform;

namespace {

// The 20 is also written out in the text of the outline rule, so both have to change together.
constexpr int kMostRepeats = 4999, kMostOutline = 20;
constexpr char kCaption[] = "Combine Error";

// A number with arrows that may be below 0.
SpinBox* PlaceBox(int number) {
    auto* box = Make<SpinBox>(number);
    // Lets through numbers that a rule refuses: 81 for a sign of 80 columns can be typed and is
    // then told and taken back by IsKept.
    box->setRange(-99999, 99999);
    return box;
}

QToolButton* ZoomButton(int number, const char* text, const char* tip) {
    auto* button = Make<QToolButton>(number, text);
    button->setToolTip(ToQt(tip));
    return button;
}

}  // namespace

// Filled by position, so the order is that of the fields in Layer: 2505 is the path label, 2686
// the browse button. Most are plain ints, and a swapped pair would still compile. Browse and Take
// tell the layers apart by the address of these objects.
const CDlgCombineFrames::Layer CDlgCombineFrames::kBackground{
    "Background", 2505, 2686, 2678, 1024, {2614, 2689, 2690}, 1055, 1056, 1022, 1025, 2721, 2722, 2803, 2804};
const CDlgCombineFrames::Layer CDlgCombineFrames::kForeground{
    "Foreground", 2506, 2687, 2679, 1033, {2625, 2623, 2624}, 1015, 1027, 1035, 1037, 2723, 2724, 2805, 2806};

// The order matters: the sign is needed for the title and the combined preview, the previews for
// the layout, and the controls must exist before values and rules are bound to them. Take comes
// after that, as it fills these controls.
CDlgCombineFrames::CDlgCombineFrames(QWidget* parent, const CLxeditDoc& document, CLxTempSequence& made,
                                     std::shared_ptr<CLxSequenceFile> snapshot)
    : CLxCmnDialog(30735, "Combine Control", parent), m_document(document), m_made(made) {
    m_combination.sign = SLxBulbLayout(made.Sign());
    CombinedLayer &background = m_combination.background, &foreground = m_combination.foreground;
    // Both names refer to members of m_combination, so a step in a preview changes the very layer
    // that Combine reads later. Local copies would be gone once the constructor returns.
    m_under = new LayerPreview([&](QPoint step) { Move({&background}, step); });
    m_above = new LayerPreview([&](QPoint step) { Move({&foreground}, step); });
    m_combined = new LayerPreview([&](QPoint step) { Move({&background, &foreground}, step); });
    m_combined->Begin(m_combination.sign);

    RememberPlace(Restore::PlaceAndSize);
    SetContents(Column({
                    {Row({{MakeLayer(kBackground, *m_under), 1}, {MakeLayer(kForeground, *m_above), 1}}), 1},
                    {MakeCombined(), 1},
                }),
                {{kCombine, "&Combine"}, {kAdvanced, "Advanced  >>"}, {kCloseMenu, "C&lose"}, kHelp});
    // Qt lets Enter press an auto default button that has the focus. With this off, Enter does not
    // press Advanced or Close merely because the focus is there.
    for (const int button : {kAdvanced, kCloseMenu}) Control<QPushButton>(button)->setAutoDefault(false);

    BindLayer(kBackground, background);
    BindLayer(kForeground, foreground);
    Bind(kMode, m_combination.mode);
    Bind(kOutline, m_combination.outline);
    Bind(kRepeat, m_repeats);
    Bind(kCount, m_count);
    Bind(kWarn, m_warns);
    AddRule({kOutline, [] { return std::pair(0, kMostOutline); }, "Outline Size must be between 0 and 20."});

    OnClick(kCombine, [this] { Combine(); });
    OnClick(kCloseMenu, [this] {
        if (!Control<QPushButton>(kCloseMenu)->menu()) reject();  // its key is a click, too, after the menu has closed
    });
    OnClick(kZoomIn, [this] { Zoom(1); });
    OnClick(kZoomOut, [this] { Zoom(-1); });
    OnClick(kAdvanced, [this] {
        // isHidden tells whether the panel itself was hidden, while isVisible would also depend on
        // its parents. One panel can speak for both, as they are switched together.
        const bool isShown = m_details.front()->isHidden();
        for (QWidget* details : m_details) details->setVisible(isShown);
        Control<QPushButton>(kAdvanced)->setText(ToQt(isShown ? "<<  Advanced" : "Advanced  >>"));
    });
    if (snapshot) {
        Take(kBackground, background, snapshot, document.Path());
        Take(kForeground, foreground, snapshot, document.Path());
    }
    ShowState();
}

// --- Layout

QWidget* CDlgCombineFrames::MakeLayer(const Layer& layer, LayerPreview& preview) {
    auto* browse = Make<QPushButton>(layer.browse, std::string("&") + layer.name + "...");
    browse->setToolTip(ToQt("Choose the sequence"));
    browse->setAutoDefault(false);
    auto* details = new QWidget;
    QLayout* places = Form({
        {"Position X, Y:", Row({PlaceBox(layer.x), PlaceBox(layer.y), Make<QLabel>(0, "Increment"),
                                PlaceBox(layer.xIncrement), PlaceBox(layer.yIncrement), Stretch()})},
        {"Colors:", Row({Make<QCheckBox>(layer.red, "Red"), Make<QCheckBox>(layer.green, "Green"),
                         Make<QCheckBox>(layer.blue, "Blue"), Make<QCheckBox>(layer.white, "White"), Stretch()})},
    });
    places->setContentsMargins({});
    details->setLayout(places);
    details->hide();
    m_details.push_back(details);

    // The preview has to become a direct child of this group: Take casts preview.parentWidget() to
    // a QGroupBox to write the size into its title.
    QWidget* group = Group(
        layer.name,
        Column({
            {&preview, 1},
            Row({browse, {Make<ShortLabel>(layer.path), 1}}),
            Row({Make<QLabel>(0, "Frame"), PlaceBox(layer.frame), Make<QLabel>(0, "of"), Make<QLabel>(layer.count, "0"),
                 Stretch(), Make<QRadioButton>(layer.movements[0], "Reverse"),
                 Make<QRadioButton>(layer.movements[1], "Stay"), Make<QRadioButton>(layer.movements[2], "Advance")}),
            details,
        }));
    return group;
}

QWidget* CDlgCombineFrames::MakeCombined() {
    const SLxBulbLayout& sign = m_combination.sign;
    const std::string title = "Combined - " + SignText(sign);
    return Group(title, Column({
                            {m_combined, 1},
                            Row({MakeChoice(kMode, {"Add", "Add/Outline", "Subtract", "Mask(AND)", "Invert(XOR)"}),
                                 Make<QLabel>(0, "Outline Size"), NumberBox(kOutline, 0, kMostOutline), Stretch(),
                                 Make<QCheckBox>(kRepeat, "Allow &Repeat"), CountBox(kCount, 1, kMostRepeats),
                                 Make<QCheckBox>(kWarn, "&Warn After Last Frame"), Stretch(),
                                 ZoomButton(kZoomOut, "-", "Zoom Out"), ZoomButton(kZoomIn, "+", "Zoom In")}),
                            Row({Make<QLabel>(0, "Frames Combined:"), Make<QLabel>(kMade, "0"), Stretch()}),
                        }));
}

// --- Values

void CDlgCombineFrames::BindLayer(const Layer& layer, CombinedLayer& its) {
    // Both references are used on later clicks, so callers must pass the static tables and the
    // members of m_combination, never temporaries.
    OnClick(layer.browse, [this, &layer, &its] { Browse(layer, its); });
    Bind(layer.frame, its.frame);
    BindChoice(layer.movements, its.movement);
    Bind(layer.x, its.x);
    Bind(layer.y, its.y);
    Bind(layer.xIncrement, its.xIncrement);
    Bind(layer.yIncrement, its.yIncrement);
    Bind(layer.red, its.hasRed);
    Bind(layer.green, its.hasGreen);
    Bind(layer.blue, its.hasBlue);
    Bind(layer.white, its.hasWhite);

    // Worked out anew at each check, because its.sign changes when another sequence is taken. The
    // ends put the layer just outside the picture: 80 columns on a sign of 80 give -80 to 80.
    const auto across = [this, &its] {
        return std::pair(-static_cast<int>(its.sign.columns), static_cast<int>(m_combination.sign.columns));
    };
    const auto down = [this, &its] {
        return std::pair(-static_cast<int>(its.sign.rows), static_cast<int>(m_combination.sign.rows));
    };
    const std::string name = layer.name;
    AddRule({layer.frame, [&its] { return std::pair(1, its.frameCount); },
             name + " frame number must be between first frame and last frame.", 1});
    AddRule({layer.x, across, name + " X Position must be between %d and %d."});
    AddRule({layer.y, down, name + " Y Position must be between %d and %d."});
    AddRule({layer.xIncrement, across, name + " X Increment must be between %d and %d."});
    AddRule({layer.yIncrement, down, name + " Y Increment must be between %d and %d."});
}

void CDlgCombineFrames::AddRule(Rule rule) {
    // The size before push_back is the index this rule is about to get. An index still holds after
    // the vector has grown, where a reference to the rule would dangle. The control number is read
    // here, before the rule is moved away.
    OnLeft(rule.control, [this, index = m_rules.size()] { IsKept(m_rules[index]); });
    m_rules.push_back(std::move(rule));
}

// Tests what the box shows, not the bound value, so it can run before SaveData. A disabled box
// passes, as nobody could correct it. Otherwise a wrong number is told, replaced by the preset,
// and the answer is false.
bool CDlgCombineFrames::IsKept(const Rule& rule) {
    auto* box = Control<SpinBox>(rule.control);
    const auto [least, most] = rule.range();
    if (!box->isEnabled() || (least <= box->value() && box->value() <= most)) return true;
    // Everything from the first %d on is written anew, so such a text must end in "%d and %d.".
    // Without one, npos makes substr return the whole text, as for the outline.
    const size_t ends = rule.text.find("%d");
    const std::string text =
        rule.text.substr(0, ends) + (ends == std::string::npos ? "" : Format("%d and %d.", least, most));
    Warn(text, kCaption);
    box->setValue(rule.preset);
    return false;
}

void CDlgCombineFrames::DataChanged() {
    SaveData();
    // After SaveData, since m_warns comes from its check box. Unticking the warning allows Combine
    // again after the last frame; ticking it takes nothing away.
    m_mayRun |= !m_warns;
    ShowState();
}

// --- Sequences

// What is combined so far stays, whatever is wrong with the next sequence.
void CDlgCombineFrames::Browse(const Layer& layer, CombinedLayer& its) {
    CLxCmnDlgFileSel dialog(this);
    dialog.SetType(LX_FILE_SEQUENCE_OR_PALETTE);
    dialog.SetMustExist();
    dialog.SetPath(m_lastPath);
    const std::string path = dialog.DoFileSelection();
    if (path.empty()) return;

    const bool isBackground = &layer == &kBackground;
    const auto refuse = [&](const char* background, const char* foreground) {
        Ask({isBackground ? background : foreground, kCaption, isBackground ? PromptIcon::Error : PromptIcon::Warning});
    };
    std::shared_ptr<CLxSequenceFile> file = OpenToRead(path, this);
    if (!file) return;
    // Without frames the range of the frame number would be 1 to 0, which no number meets. Such
    // files are turned away before Take touches the layer.
    if (!file->IsOpen() || file->FrameCount() == 0 || file->Sign().FrameBytes() == 0)
        return refuse("An error has occured. The Orvid Sequence could not be opened.",
                      "Orvid Sequence could not be opened!");
    if (file->IsPreviewOnly())
        return refuse("Sorry, but you cannot combine a preview only sequence!",
                      "Cannot combine a preview only sequence!");
    Take(layer, its, std::move(file), path);
    ShowState();
}

void CDlgCombineFrames::Take(const Layer& layer, CombinedLayer& its, std::shared_ptr<CLxSequenceFile> file,
                             const std::string& path) {
    // Comes first, because the sign and the frame count read below are those of the new file.
    // Pictures and enabled controls are left to the caller, who goes on to ShowState.
    its.Take(std::move(file));
    m_lastPath = path;
    const SLxBulbLayout& sign = its.sign;
    const int rows = static_cast<int>(sign.rows), columns = static_cast<int>(sign.columns);
    LayerPreview& preview = &layer == &kBackground ? *m_under : *m_above;
    preview.Begin(sign);
    static_cast<QGroupBox*>(preview.parentWidget())
        ->setTitle(ToQt(Format("%s - %u X %u", layer.name, sign.rows, sign.columns)));
    Control<ShortLabel>(layer.path)->Show(ToQt(FileName(path)));
    Control<ShortLabel>(layer.path)->setToolTip(ToQt(path));
    Control<QLabel>(layer.count)->setNum(its.frameCount);
    Control<SpinBox>(layer.frame)->SetStepRange(1, its.frameCount);
    for (const int box : {layer.x, layer.xIncrement})
        Control<SpinBox>(box)->SetStepRange(-columns, static_cast<int>(m_combination.sign.columns));
    for (const int box : {layer.y, layer.yIncrement})
        Control<SpinBox>(box)->SetStepRange(-rows, static_cast<int>(m_combination.sign.rows));
    for (const int box : {layer.x, layer.y}) Control<SpinBox>(box)->setSingleStep(its.StepOn(m_combination.sign));
    Control<QCheckBox>(layer.white)->setVisible(sign.quad);
    ShowData();
}

// --- What is shown

void CDlgCombineFrames::Move(std::initializer_list<CombinedLayer*> layers, QPoint step) {
    if (!m_combination.background.file || !m_combination.foreground.file) return;
    for (CombinedLayer* layer : layers) {
        const int least = layer->StepOn(m_combination.sign);
        // A step smaller than the least one is counted in units of it: with a least of 2, a step
        // of 1 becomes 2, while 4 stays 4. Zero stays zero, so the other direction is not
        // disturbed.
        const auto whole = [least](int by) { return std::abs(by) < least ? by * least : by; };
        layer->MoveBy(whole(step.x()), whole(step.y()), m_combination.sign);
    }
    ShowData();
    ShowPictures();
}

void CDlgCombineFrames::Zoom(int step) {
    // The combined preview sets the measure for all three, so they share one zoom. ShowState then
    // disables the button at either end.
    const int zoom = std::clamp(static_cast<int>(m_combined->SideOfBulb()) + step, 1, BulbView::kMostZoom);
    for (LayerPreview* preview : {m_under, m_above, m_combined}) preview->SetZoom(zoom);
    ShowState();
}

void CDlgCombineFrames::ShowState() {
    const bool hasBackground = m_combination.background.file != nullptr;
    const bool hasBoth = hasBackground && m_combination.foreground.file;
    const auto enable = [this](std::initializer_list<int> controls, bool isEnabled) {
        for (const int control : controls) FindControl(*this, control)->setEnabled(isEnabled);
    };
    for (const Layer& layer : {kBackground, kForeground}) {
        enable({layer.frame, layer.x, layer.y, layer.xIncrement, layer.yIncrement, layer.red, layer.green, layer.blue,
                layer.white, layer.movements[0], layer.movements[1], layer.movements[2]},
               hasBoth);
    }
    enable({kForeground.browse}, hasBackground);
    enable({kMode, kRepeat, kWarn}, hasBoth);
    // The choice holds an index from 0, hence the 1 added before the comparison. The order of the
    // names given to MakeChoice is thus part of what a mode means.
    enable({kOutline}, hasBoth && m_combination.mode + 1 == kDrawOutline);
    enable({kCount}, hasBoth && m_repeats);
    // Once the last frame was told, m_mayRun is false and the button waits until both layers can
    // move again or the warning is unticked.
    enable({kCombine},
           hasBoth && (m_mayRun || (m_combination.background.CanMove() && m_combination.foreground.CanMove())));
    enable({kZoomOut}, m_combined->SideOfBulb() > 1);
    enable({kZoomIn}, m_combined->SideOfBulb() < BulbView::kMostZoom);
    Control<QLabel>(kMade)->setNum(m_made.FrameCount());
    // The menu is made once, with the first frame. Until then a click on Close goes straight to
    // reject.
    if (auto* close = Control<QPushButton>(kCloseMenu); m_made.FrameCount() > 0 && !close->menu())
        close->setMenu(MakeCloseMenu());
    ShowPictures();
}

void CDlgCombineFrames::ShowPictures() {
    // The preview gets a coloured and moved copy, but the frame is returned with its picture as
    // read, and that is what Laid receives. An empty result for either layer means that nothing is
    // laid together.
    const auto show = [this](const CombinedLayer& layer, LayerPreview& preview) -> std::optional<SourceFrame> {
        if (!layer.file) return {};
        if (!layer.Frame()) return preview.ShowText("Invalid Frame Type"), std::nullopt;
        SourceFrame frame(*layer.file, *layer.Frame(), layer.frame);
        BulbPicture moved = layer.Colored(frame.Picture());
        StretchBulbPlanes(moved, WholeOf(layer.sign), layer.AreaOn(m_combination.sign));
        preview.ShowPicture(moved);
        return frame;
    };
    const auto under = show(m_combination.background, *m_under), above = show(m_combination.foreground, *m_above);
    if (under && above) m_combined->ShowPicture(m_combination.Laid(under->Picture(), above->Picture()));
}

// --- Combining

void CDlgCombineFrames::Combine() {
    // all_of stops at the first broken rule, so one press tells one mistake at most and makes no
    // frame. SaveData follows only when all numbers are kept.
    if (!std::ranges::all_of(m_rules, [this](const Rule& rule) { return IsKept(rule); }) || !SaveData()) return;
    m_mayRun = true;
    const int count = m_repeats ? m_count : 1;
    // The run holds one state for each frame to be made. If adding stops early, the first state
    // not yet made becomes the current one: with 4 of 10 made that is frames[4], the fifth, and
    // the next press goes on there. With nothing planned AddFrames is not called.
    const CombinationRun run = PlanRun(m_combination, count, m_warns);
    const int planned = static_cast<int>(run.frames.size());
    const int made = planned ? m_made.AddFrames(this, "Combine Frames", planned, CombinedFrames(run.frames)) : 0;
    m_combination = made < planned ? run.frames[static_cast<size_t>(made)] : run.next;
    if (made == planned) {
        for (const std::string& message : run.last.messages) Ask({message});
        // A run that could go on but is shorter than asked was ended by a frame that cannot be
        // combined, not by the end of a sequence.
        if (run.last.goesOn && planned < count) Warn("Invalid frame type.", kCaption);
        m_mayRun = run.last.goesOn || !m_warns;
    }
    ShowData();
    ShowState();
}

// --- Closing

void CDlgCombineFrames::reject() {
    // Escape and the close box of the window arrive here too, so frames already made lead to
    // Accepted. The cancel entry of the menu calls done(Rejected) itself, because reject would
    // keep them.
    End();
}

// Whoever chooses no file, or one that cannot be written, is back here with all frames.
void CDlgCombineFrames::SaveAsNew() {
    const SLxBulbLayout& sign = m_document.Layout();
    CLxCmnDlgFileSel dialog(this);
    dialog.SetMode(LX_FILE_SAVE_AS);
    dialog.SetType(LX_FILE_SEQUENCE);
    dialog.SetSignParams(sign.rows, sign.columns, sign.color, m_document.PixelTech());
    dialog.SetPath(m_document.Path());
    dialog.SetShowSignDirOnly(true);
    const std::string path = dialog.DoFileSelection();
    if (path.empty()) return;
    bool isSaved = false;
    const auto progress = std::make_shared<Progress>();
    progress->KeepWaiting();
    // The callback refers to locals of this method while m_made outlives it, so it is taken out
    // again right after the save, before any return.
    m_made.SetProgress([&](uint64_t done, uint64_t total) {
        return progress->Report(static_cast<int64_t>(done), static_cast<int64_t>(total), path);
    });
    WaitWithProgress(this, "Save", progress, [&] { isSaved = m_made.UpdateAs(path); });
    m_made.SetProgress({});
    // Asked before isSaved, so that someone who stopped the save gets no error message.
    if (m_made.GetLastFileError() == kErrorOperationAborted) return;
    if (!isSaved) return Warn(m_made.GetPtrToErrorString(), "Update Error");
    // Set only after a successful save: an empty name tells the caller to put the frames into the
    // document instead.
    m_newSequence = path;
    End();
}

// Once there is something to be kept.
QMenu* CDlgCombineFrames::MakeCloseMenu() {
    auto* menu = new QMenu(this);
    menu->addAction(ToQt("Save to &Current Seq."), this, [this] { End(); });
    menu->addAction(ToQt("Save to &New Seq."), this, [this] { SaveAsNew(); });
    menu->addSeparator();
    menu->addAction(ToQt("Cancel &Session"), this, [this] {
        if (SaysYes("Are you sure you want to cancel this session? All captured frames will be lost.",
                    "Cancel Session?"))
            done(Rejected);
    });
    return menu;
}

void CDlgCombineFrames::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_F3) return CLxCmnDialog::keyPressEvent(event);
    QWidget* const places[] = {m_under, m_above, m_combined, Control<QPushButton>(kCombine)};
    // With the focus elsewhere find returns the end, which is treated like the last place: both go
    // on to the first preview.
    const auto* current = std::ranges::find(places, focusWidget());
    (current >= std::end(places) - 1 ? places[0] : current[1])->setFocus();
}

}  // namespace designer
