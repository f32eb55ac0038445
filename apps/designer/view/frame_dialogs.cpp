/*
 * Asks for the frames to delete, duplicate or go to, and shows facts about the open sequence. The
 * boxes are bound to members, and the two range dialogs read them back with SaveData() before they
 * check them. Deleting works through callbacks while the dialog stays open; duplicating and going
 * to a frame just collect numbers, which the caller fetches after exec(). Frames count from 1, and
 * both ends of a range belong to it.
 */
#include "apps/designer/view/frame_dialogs.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <algorithm>

#include "apps/designer/number_rules.h"
#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/posted_calls.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kDeleteFirst = 2456, kDeleteLast = 2457, kDeleteRange = 2458, kSkip = 2683, kCurrent = 150;
constexpr int kFirst = 2413, kLast = 2414, kTimes = 2415, kInsertAt = 2419, kDuplicateRange = 2420;
constexpr int kFrame = 2409, kFrameCount = 2410;

SpinBox* FrameBox(int number, int most) {
    return NumberBox(number, 1, most);
}

QLabel* Value(int number, const std::string& text) {
    auto* label = Make<QLabel>(number, text);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse);
    return label;
}

}  // namespace

// --- Delete

CDlgDeleteFrame::CDlgDeleteFrame(QWidget* parent, std::function<void(int, int)> remove, std::function<void()> skip)
    : CLxCmnDialog(3008, "Delete Frame", parent), m_remove(std::move(remove)) {
    // The boxes begin with a range of 1 to 1 until SetRange() tells the real one.
    SetContents(Form({{"&From:", FrameBox(kDeleteFirst, 1)}, {"&To:", FrameBox(kDeleteLast, 1)}}),
                {{kCurrent, "&Delete Current"}, {kDeleteRange, "Delete &Range"}, {kSkip, "&Skip"}, kHelp, kClose});
    Bind(kDeleteFirst, m_first);
    Bind(kDeleteLast, m_last);
    // Whatever range is typed, this takes the current frame, and the boxes show it before the
    // callback runs.
    OnClick(kCurrent, [this] {
        m_first = m_last = m_current;
        ShowData();
        m_remove(m_current, m_current);
    });
    OnClick(kDeleteRange, [this] { DeleteRange(); });
    OnClick(kSkip, std::move(skip));
    // Enter means the range as soon as somebody has typed one: deleted frames don't come back.
    for (int number : {kDeleteFirst, kDeleteLast})
        connect(Control<SpinBox>(number), &SpinBox::valueChanged, this,
                [this] { Control<QPushButton>(kDeleteRange)->setDefault(true); });
}

void CDlgDeleteFrame::SetRange(int currentFrame, int frameCount) {
    m_first = m_current = currentFrame;
    m_last = m_count = frameCount;
    // The limits go first, so a box can take a last frame above its former limit when ShowData()
    // fills it.
    for (int number : {kDeleteFirst, kDeleteLast}) Control<SpinBox>(number)->SetStepRange(1, frameCount);
    ShowData();
    // Has to come last: filling the boxes may emit valueChanged, which makes Delete Range the
    // default. After a move Enter thus means the current frame again.
    Control<QPushButton>(kCurrent)->setDefault(true);
}

void CDlgDeleteFrame::DeleteRange() {
    if (!SaveData()) return;
    // Ends outside the sequence are pulled in: 0 to 12 in a sequence of 10 becomes 1 to 10. A
    // first frame of 12 stays 12, is above the last and gets the warning.
    m_first = std::max(m_first, 1);
    m_last = std::min(m_last, m_count);
    if (m_first > m_last)
        return Warn(
            "   The first frame in the range of frames to delete\nmust be less than or equal to the last frame to "
            "delete.",
            "Delete Frame Error");
    ShowData();
    // A single frame goes without a question; for more, the prompt is given No as its default.
    const bool isRange = m_first != m_last;
    if (isRange && !SaysYes(Format("Delete range of frames from %d to %d?", m_first, m_last), "Delete Range",
                            PromptIcon::Warning, PromptAnswer::No))
        return;
    m_remove(m_first, m_last);
}

// --- Duplicate

CDlgDuplicateFrame::CDlgDuplicateFrame(QWidget* parent, int currentFrame, int frameCount)
    : CLxCmnDialog(3011, "Duplicate Frame", parent),
      m_current(currentFrame),
      m_count(frameCount),
      m_wanted{currentFrame, currentFrame, 1, frameCount + 1} {
    SetContents(Form({
                    {"&From:", FrameBox(kFirst, frameCount)},
                    {"&To:", FrameBox(kLast, frameCount)},
                    {"&Number of Times:", FrameBox(kTimes, kMostTimes)},
                    {"&Insert at frame:", FrameBox(kInsertAt, frameCount + 1)},
                }),
                {{kDuplicateRange, "Duplicate &Range"}, {kCurrent, "&Duplicate Current"}, kHelp, kClose});
    // At frame 3 of 10 the form starts with 3 to 3, once, inserted at 11, behind the last frame.
    Bind(kFirst, m_wanted.first);
    Bind(kLast, m_wanted.last);
    Bind(kTimes, m_wanted.times);
    Bind(kInsertAt, m_wanted.insertAt);
    OnClick(kDuplicateRange, [this] { Finish(false); });
    OnClick(kCurrent, [this] { Finish(true); });
}

void CDlgDuplicateFrame::Finish(bool onlyCurrent) {
    if (!SaveData()) return;
    if (onlyCurrent) m_wanted.first = m_wanted.last = m_current;
    for (int* value : {&m_wanted.first, &m_wanted.last, &m_wanted.times, &m_wanted.insertAt})
        *value = std::max(*value, 1);
    // The range may be typed backwards: 5 to 3 gives low 3 and high 5. An insertion at 3, 4 or 5
    // is then refused, at 2 or 6 it is taken. With the current frame alone this rule doesn't
    // apply.
    const auto [low, high] = std::minmax(m_wanted.first, m_wanted.last);
    const std::initializer_list<NumberRule> rules = {
        {m_wanted.first > m_count, kFirst,
         "The first frame in the range of frames to duplicate\ncannot be greater than the total number of frames."},
        {m_wanted.last > m_count, kLast,
         "The last frame in the range of frames to duplicate\ncannot be greater than the total number of frames."},
        {m_wanted.times > kMostTimes, kTimes, "The number of times to duplicate must be 100 or less."},
        {m_wanted.insertAt > m_count + 1, kInsertAt,
         "The frame to insert at cannot be\ngreater than the total number of frames plus 1."},
        {!onlyCurrent && low <= m_wanted.insertAt && m_wanted.insertAt <= high, kInsertAt,
         "The frame to insert at cannot be within the duplication range"},
    };
    // The dialog stays open when a rule is broken, so the numbers can be corrected.
    if (AreKept(rules, *this, "Duplicate Frame Error")) done(Accepted);
}

// --- Go to

CDlgGoToFrame::CDlgGoToFrame(QWidget* parent, int currentFrame, int frameCount)
    : CLxCmnDialog(3019, "Go To Frame #", parent), m_frame(currentFrame) {
    SetContents(Form({{"&Go To Frame #:", Row({FrameBox(kFrame, frameCount),
                                               Make<QLabel>(kFrameCount, Format("of %d", frameCount)), Stretch()})}}),
                {kOk, kCancel, kHelp});
    Bind(kFrame, m_frame);
    Check([this, frameCount] {
        const int frame = Control<SpinBox>(kFrame)->value();
        // Both ends are allowed, so 10 of 10 passes. On failure the box gets the focus with its
        // number selected, ready to be typed over.
        if (frame >= 1 && frame <= frameCount) return true;
        Warn("The frame number to go to must be less than the total number of frames.", "Go To Frame # Error");
        FocusAndSelect(*Control<SpinBox>(kFrame));
        return false;
    });
}

// --- File information

void ShowFileInfo(const CLxeditDoc& document, QWidget* parent) {
    const SLxBulbLayout& sign = document.Layout();
    // Empty until the run time is known; the dialog opens without waiting for it.
    QLabel* duration = Value(2667, "");
    CLxCmnDialog dialog(5047, "File Info", parent);
    dialog.SetContents(Form({
                           {"File Name:", Value(2505, document.Path())},
                           {"Frame Size:", Value(2506, Format(" %d x %d", sign.rows, sign.columns))},
                           {"Color Format:", Value(2507, kSignColorNames[static_cast<size_t>(sign.color)])},
                           {"Pixel Technology:",
                            Value(2666, Format(" %s", kPixelTechNames[static_cast<size_t>(document.PixelTech())]))},
                           {"Number of Frames:", Value(2509, Format(" %d", document.FrameCount()))},
                           {"Duration:", duration},
                       }),
                       {kOk});
    // The time comes in milliseconds: 12340 is shown as 12.34 Seconds. The label belongs to the
    // dialog, so the result has a place to go only while that exists.
    InBackground(&dialog, document.RunTimeLater(),
                 [duration](uint32_t time) { duration->setText(ToQt(Format(" %4.2f Seconds", time * 0.001))); });
    dialog.exec();
}

}  // namespace designer
