/*
 * Lets a person set how a picture enters, holds and exits, for one frame or for a range. The
 * constructor fills the controls from the frame's header and notes what they show. Changes gathers
 * what was touched or, for a range, what was checked, and Accept applies it to the graphic frames
 * concerned. Accept also keeps their headers from before and after in m_changes, from which Cancel
 * takes the changes back.
 */
#include "apps/designer/properties/transitions_page.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <algorithm>
#include <cstring>
#include <tuple>

#include "apps/designer/document/new_headers.h"
#include "apps/designer/document/seconds.h"
#include "apps/designer/number_rules.h"
#include "apps/designer/properties/time_box.h"
#include "apps/designer/text/text_frame_part.h"
#include "common/record_text.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "libs/playback/gradient.h"
#include "libs/transitions/effects.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/window/main_window.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kEntryMode = 2425, kEntryDirection = 2453, kEntryRate = 2525;
constexpr int kHoldMode = 2407, kHoldDirection = 2455, kHoldRate = 2409, kHoldTime = 2633;
constexpr int kText = 2892;
constexpr int kExitMode = 2408, kExitDirection = 2454, kExitRate = 2410;

constexpr int kRange = 150, kFirst = 2422, kLast = 2423, kClearAll = 2451, kSelectAll = 2452;
constexpr int kSetEntryMode = 2424, kSetEntryRate = 2426, kSetHoldMode = 2429, kSetHoldRate = 2430, kSetHoldTime = 2431,
              kSetExitMode = 2427, kSetExitRate = 2428;
// Clear All and Select All set these boxes, and Leave wants at least one of them checked when the
// range is on.
constexpr int kSettings[] = {kSetEntryMode, kSetEntryRate, kSetHoldMode, kSetHoldRate,
                             kSetHoldTime,  kSetExitMode,  kSetExitRate};

constexpr uint32_t kShortestHold = 4;  // of a picture that is there at once, in ticks

// By the files that this computer has. The frame's own is among them in any case.
std::vector<std::string> Masks(const tag_LX_GRP_HDR& header) {
    constexpr size_t kLongest = sizeof header.gradientMap - 1;
    std::vector<std::string> masks;
    std::string folder;
    if (CLxRegistry::GetDataPath(folder)) {
        const std::string pattern = GradientPath(folder, "*");
        // The inner function has its own copy of the pattern and so refers to no local variable of
        // Masks.
        masks = ReadInTime(pattern, [pattern] {
            std::vector<std::string> names;
            CLxFiles::FindFiles(names, pattern, false);
            return names;
        });
    }
    // Only the last dot counts: "a.b.c" becomes "a.b". A name without a dot stays whole, since
    // substr then gets npos as its length.
    for (std::string& mask : masks) mask = mask.substr(0, mask.rfind('.'));
    // A longer name would not fit into the header's field. This has to come after the extension is
    // cut, which doesn't count.
    std::erase_if(masks, [](const std::string& mask) { return mask.size() > kLongest; });
    const std::string own(FieldText(header.gradientMap));
    const bool isKnown = std::ranges::any_of(masks, [&](const std::string& mask) { return EqualNoCase(mask, own); });
    // The comparison ignores case, so a mask stored as "SOFT" is not listed again beside "soft".
    if (header.entryEffect == kTransGradient && !own.empty() && !isKnown) masks.push_back(own);
    return masks;
}

bool CanFade(tag_LX_SIGN_COLOR color) {
    return color == LX_RGB32KB || color == LX_RGB16MB;
}

}  // namespace

CDlgTransEdit::CDlgTransEdit(CLxeditView& view, CLxGphFrame& frame)
    : FramePage(1223, view, frame),
      m_frame(frame),
      m_entry(EntryModes(Masks(*frame.GphHdr()), CanFade(view.Sequence().Layout().color)), kEntryMode, kEntryDirection,
              kEntryRate),
      m_hold(HoldModes(), kHoldMode, kHoldDirection, kHoldRate),
      m_exit(ExitModes(), kExitMode, kExitDirection, kExitRate) {
    QComboBox* time =
        MakeTimeBox(kHoldTime, {"0.00", "1/30", "1/24", "1/20", "1/17",  "1/15",  "0.10",  "0.20",  "0.30",  "0.40",
                                "0.50", "0.60", "0.70", "0.80", "0.90",  "1.00",  "2.00",  "3.00",  "4.00",  "5.00",
                                "6.00", "7.00", "8.00", "9.00", "10.00", "20.00", "30.00", "40.00", "50.00", "60.00"});
    auto* effects = Grid({
        {nullptr, nullptr, LabelOf("&Direction/Shape", m_entry.Direction()), LabelOf("R&ate", m_entry.Rate())},
        {LabelOf("&Entry:", m_entry.Mode()), m_entry.Mode(), m_entry.Direction(), m_entry.Rate()},
        {LabelOf("Ho&ld:", m_hold.Mode()), m_hold.Mode(), m_hold.Direction(), m_hold.Rate()},
        {LabelOf("Hold &Time", time), time},
        {LabelOf("E&xit:", m_exit.Mode()), m_exit.Mode(), m_exit.Direction(), m_exit.Rate()},
    });
    SetContents(Column({effects, MakeRange(), Stretch(), Row({Stretch(), MakeTextButton()})}));

    const tag_LX_GRP_HDR header = *frame.GphHdr();
    m_entry.Show(header.entryEffect, header.entryDelay, header.entryMultiplier, FieldText(header.gradientMap));
    // The 1 takes the place of a multiplier, as ApplyTo stores none for a hold.
    m_hold.Show(header.holdEffect, header.holdDelay, 1);
    m_exit.Show(header.exitEffect, header.exitDelay, header.exitMultiplier);
    time->setEditText(ToQt(HoldText(header.holdTime)));
    // Read back from the box, so that HoldTime later compares two texts of the same origin to see
    // whether the person has changed the time.
    m_shownTime = time->currentText();
    EnableWith(kRange, {kFirst, kLast, kClearAll, kSelectAll});
    EnableWith(kRange, {std::begin(kSettings), std::end(kSettings)});
    // Taken when all controls are filled, so it is the state before any edit.
    m_shown = Contents();

    // On leaving, the box shows the time that the frame would get. A typed time of 0 ticks turns
    // into that of 4 ticks if neither entry nor exit has an effect.
    OnLeft(kHoldTime, [this, time] { time->setEditText(ToQt(HoldText(HoldTime()))); });
    OnLeft(kFirst, [this] { CheckLimit(kFirst, "The first frame in the range must be between %d and %d."); });
    OnLeft(kLast, [this] { CheckLimit(kLast, "The last frame in the range must be between %d and %d."); });
    for (const auto& [button, isChecked] : {std::pair(kClearAll, false), {kSelectAll, true}}) {
        OnClick(button, [this, isChecked = isChecked] {
            for (int setting : kSettings) Control<QCheckBox>(setting)->setChecked(isChecked);
        });
    }
    // Connected last, so that filling the controls above doesn't count as a change.
    const auto changed = [this] { DataChanged(); };
    for (const auto* list : findChildren<QComboBox*>()) connect(list, &QComboBox::currentTextChanged, this, changed);
    for (const auto* limit : findChildren<SpinBox*>()) connect(limit, &SpinBox::valueChanged, this, changed);
    for (const auto* check : findChildren<QCheckBox*>()) connect(check, &QCheckBox::toggled, this, changed);
}

// As possible as the command.
QPushButton* CDlgTransEdit::MakeTextButton() {
    auto* button = Make<QPushButton>(kText, "&Edit Text");
    // The cast is to a reference, so it throws std::bad_cast if the view sits in another kind of
    // window.
    auto& main = dynamic_cast<MainWindow&>(*View().window());
    const QAction* command = main.GetCommands().Action(kEditText);
    connect(button, &QPushButton::clicked, command, &QAction::trigger);
    // With the button as context, Qt ends the connection when the button goes, and the command
    // can't reach a deleted one.
    connect(command, &QAction::changed, button, [=] { button->setEnabled(command->isEnabled()); });
    // The signal tells of later changes only, so the state at the start has to be set here.
    button->setEnabled(command->isEnabled());
    return button;
}

QLayout* CDlgTransEdit::MakeRange() {
    // The range starts out as the current frame up to the last one.
    const auto frame = [this](int number, int value) {
        SpinBox* box = NumberBox(number, 1, Sequence().FrameCount());
        box->setValue(value);
        return box;
    };
    const auto check = [](int number, std::string_view text) { return Make<QCheckBox>(number, text); };
    return Column({
        Row({check(kRange, "&Range from"), frame(kFirst, View().CurrentFrame()), Make<QLabel>(0, "to"),
             frame(kLast, Sequence().FrameCount()), Stretch()}),
        Grid({
            {check(kSetEntryMode, "Entry Mode"), check(kSetHoldMode, "Hold Mode"), check(kSetExitMode, "Exit Mode")},
            {check(kSetEntryRate, "Entry Rate"), check(kSetHoldRate, "Hold Rate"), check(kSetExitRate, "Exit Rate")},
            {nullptr, check(kSetHoldTime, "Hold Time")},
        }),
        Row({Make<QPushButton>(kClearAll, "&Clear All"), Make<QPushButton>(kSelectAll, "&Select All"), Stretch()}),
    });
}

// --- The range

bool CDlgTransEdit::IsRange() const {
    return Control<QCheckBox>(kRange)->isChecked();
}

void CDlgTransEdit::CheckLimit(int number, const char* message) {
    // This is the most that a sequence can have, not what this one has; Accept cuts the range to
    // the frames that are there.
    constexpr int kMost = CLxSequenceFile::kMaxFrames;
    const int limit = Control<SpinBox>(number)->value();
    AreKept({{limit < 1 || limit > kMost, number, Format(message, 1, kMost)}}, *this, "Range Error");
}

bool CDlgTransEdit::Leave() {
    const auto isChecked = [this](int setting) { return Control<QCheckBox>(setting)->isChecked(); };
    // With a range, Changes goes by the check boxes alone, so with none checked it would come out
    // empty. Without one, what was touched counts and nothing need be checked.
    if (!IsRange() || std::ranges::any_of(kSettings, isChecked)) return true;
    Warn("There is nothing checked for range of frames!", "Transitions");
    return false;
}

// --- What the frames get

// A picture that neither comes nor goes with an effect would not be seen without some time.
uint32_t CDlgTransEdit::HoldTime() const {
    const bool isNew = Control<QComboBox>(kHoldTime)->currentText() != m_shownTime;
    const uint32_t stored = m_frame.GphHdr()->holdTime;
    // An untouched time stays as stored, even below kShortestHold, unless a new entry or exit
    // effect makes it necessary to look again.
    if (!isNew && !m_entry.HasNewEffect() && !m_exit.HasNewEffect()) return stored;
    const uint32_t ticks = isNew ? TicksOf(FromQt(Control<QComboBox>(kHoldTime)->currentText())) : stored;
    if (ticks >= kShortestHold) return ticks;
    // No effect chosen in the lists counts as instant, like effect 0.
    const auto isInstant = [](const EffectLists& lists) { return !lists.Effect() || !lists.Effect()->effect; };
    // Times of 1 to 3 ticks don't survive: 2 becomes 4 if both entry and exit are instant, and 0
    // if either has an effect.
    return isInstant(m_entry) && isInstant(m_exit) ? kShortestHold : 0;
}

// In a range what is checked, in the frame alone what the person has touched: the lists don't have every value that a
// frame may hold.
TransitionChanges CDlgTransEdit::Changes() const {
    const auto isMeant = [this](int setting, bool isNew) {
        return IsRange() ? Control<QCheckBox>(setting)->isChecked() : isNew;
    };
    TransitionChanges changes;
    const EffectMode::Direction *entry = m_entry.Effect(), *hold = m_hold.Effect(), *exit = m_exit.Effect();
    // Effect may give null, and then the frames keep their own effect, even if the box is checked.
    if (entry && isMeant(kSetEntryMode, m_entry.HasNewEffect())) changes.entry = {entry->effect, entry->name};
    if (hold && isMeant(kSetHoldMode, m_hold.HasNewEffect())) changes.hold = hold->effect;
    if (exit && isMeant(kSetExitMode, m_exit.HasNewEffect())) changes.exit = exit->effect;
    if (isMeant(kSetEntryRate, m_entry.HasNewRate())) changes.entryRate = m_entry.StepsPerSecond();
    if (isMeant(kSetHoldRate, m_hold.HasNewRate())) changes.holdRate = m_hold.StepsPerSecond();
    if (isMeant(kSetExitRate, m_exit.HasNewRate())) changes.exitRate = m_exit.StepsPerSecond();
    // For a single frame the time is always passed on, because a new effect can alter it though
    // nobody touched the box. If nothing is new, HoldTime returns the stored value and this
    // changes nothing.
    if (isMeant(kSetHoldTime, true)) changes.holdTime = HoldTime();
    return changes;
}

void CDlgTransEdit::Accept() {
    if (!HasChanges()) return;
    // Gathered once, before the loop: HoldTime reads the header of m_frame, which the loop may
    // overwrite.
    const TransitionChanges changes = Changes();
    int first = FrameNumber(), last = first;
    if (IsRange()) {
        // The limits may be given in either order: 9 to 3 means 3 to 9. minmax returns references
        // to two temporaries, so they have to be copied within this statement.
        std::tie(first, last) = std::minmax(Control<SpinBox>(kFirst)->value(), Control<SpinBox>(kLast)->value());
        first = std::max(first, 1);
        last = std::min(last, Sequence().FrameCount());
    }
    for (int number = first; number <= last; ++number) {
        auto* frame = dynamic_cast<CLxGphFrame*>(Sequence().Frame(number));
        if (!frame) continue;
        // try_emplace keeps an entry that is already there. After a second Accept, former is still
        // the header from before the first one, while given is the latest.
        Change& change = m_changes.try_emplace(frame, Change{*frame->GphHdr(), {}}).first->second;
        changes.ApplyTo(*frame->GphHdr());
        change.given = *frame->GphHdr();
    }
    Changed();
}

// A save has given them to the frames already. Frames that have come meanwhile, perhaps in the place of others, keep
// what they have.
void CDlgTransEdit::Cancel() {
    if (m_changes.empty()) return;
    // The loop goes over the frames of the sequence and not over m_changes, whose pointers may
    // belong to frames that are gone. Here they are only compared, never followed.
    for (int number = 1; number <= Sequence().FrameCount(); ++number) {
        auto* frame = dynamic_cast<CLxGphFrame*>(Sequence().Frame(number));
        const auto change = m_changes.find(frame);
        // This also passes over frames of other kinds: their cast gives null, which Accept never
        // enters as a key.
        if (change == m_changes.end()) continue;
        const tag_LX_GRP_HDR now = *frame->GphHdr();
        SetHeader(*frame, change->second.given);
        // The given header is put in on trial and the result compared with what was there. If the
        // bytes agree, nothing has changed the frame since Accept, and it gets its former header;
        // otherwise its present one goes back.
        const bool isAsGiven = std::memcmp(frame->GphHdr(), &now, sizeof now) == 0;
        SetHeader(*frame, isAsGiven ? change->second.former : now);
    }
    Changed();
}

}  // namespace designer
