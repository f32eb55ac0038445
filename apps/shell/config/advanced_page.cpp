/*
 * Edits how a sign plays, on settings read from the registry when the page is made. The controls
 * are bound to m_settings, while m_former keeps the starting point. Accept reads the registry once
 * more and merges the three states before it writes, so that changes made elsewhere in the
 * meantime are not simply overwritten.
 */
#include "apps/shell/config/advanced_page.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "apps/shell/config/config_page.h"
#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/window/path_edit.h"
#include "platform/window/spin_box.h"

namespace shell {

using namespace platform;

namespace {

constexpr uint32_t kLeastBuffer = 8, kUsualBuffer = 100;

// The edit takes the width that is left over; the button stays six average characters wide.
QLayout* FileLine(int edit, int browse) {
    auto* button = Make<QPushButton>(browse, "...");
    button->setFixedWidth(button->fontMetrics().averageCharWidth() * 6);
    return Row({{Make<PathEdit>(edit), 1}, button});
}

}  // namespace

AdvancedPage::AdvancedPage(const SignDraft& sign) : Page(123), m_sign(sign) {
    m_settings.powerFailMode = LX_PLAY_NONE;
    m_settings.powerFailCount = 0;
    CLxRegistry::GetAdvSignConfig(sign.name, m_settings);
    // The choice of play modes has no row for these two. They are replaced before m_former is
    // copied, so the replacement does not look like a change made on the page.
    const bool isStopped = m_settings.powerFailMode == LX_PLAY_STOP || m_settings.powerFailMode == LX_PLAY_BLANK;
    if (isStopped) m_settings.powerFailMode = LX_PLAY_CONTINUOUS;  // for the next sequence
    m_former = m_settings;
    // Done after the copy, unlike the mode above: a stored 0 becomes 100 in m_settings but stays 0
    // in m_former, so it counts as a change.
    if (m_settings.bufferFrames < kLeastBuffer) m_settings.bufferFrames = kUsualBuffer;

    auto* buffer = Make<SpinBox>(kBufferFrames);
    // The range goes up to 5000, so the steps grow from 1 to 10 and then 100.
    buffer->SetAcceleration({{0, 1}, {1, 10}, {5, 100}});
    SetContents(Column({
        Form({
            {"Sign Name:", Make<QLabel>(kName, sign.name)},
            {"Enhanced RTD &Sign Number: ", Make<SpinBox>(kSignNumber)},
            {"Standard &RTD Input for Selected Frame: ", Make<SpinBox>(kRtdInput)},
            {"&Frame Buffer Size (in frames): ", buffer},
            {"Max Frame Rate:", MakeChoice(kMaxFrameRate, {"30", "50", "60"})},
            {"", Make<QCheckBox>(kLogsPlays, "&Enable Run Time Logging")},
            {"", Make<QCheckBox>(kHasPreview, "Create &Preview Sign")},
            {"&Default Sequence:", FileLine(kDefaultSequence, kBrowseDefault)},
        }),
        Make<QCheckBox>(kRecovers, "Enable Po&wer Failure Recovery"),
        Form({
            {"S&chedule:", FileLine(kSchedule, kBrowseSchedule)},
            {"Se&quence:", FileLine(kSequence, kBrowseSequence)},
            {"Play &Mode:", MakeChoice(kPlayMode, {"Continuous", "Single Step", "Selected Frame", "#Times"})},
            {"C&ount/Frame:", Make<SpinBox>(kCount)},
        }),
        Stretch(),
    }));
    // Binding finds controls by their numbers, so it has to follow SetContents, which is given
    // them.
    Bind(kSignNumber, m_settings.signNumber, 0, 24);
    Bind(kRtdInput, m_settings.rtdInput, 0, 16);
    Bind(kBufferFrames, m_settings.bufferFrames, kLeastBuffer, 5000);
    // The values stand in the order of the texts in the choice: row 0, "30", is 30.
    BindRows(kMaxFrameRate, m_settings.maxFrameRate, {30, 50, 60});
    Bind(kLogsPlays, m_settings.logsPlays);
    Bind(kHasPreview, m_settings.hasPreview);
    Bind(kDefaultSequence, m_settings.defaultSequence);
    Bind(kRecovers, m_settings.playsAfterPowerFailure);
    Bind(kSchedule, m_settings.powerFailSchedule);
    Bind(kSequence, m_settings.powerFailSequence);
    // Here, too, the order must be that of the texts above, or a row would store another mode than
    // it names.
    BindRows(kPlayMode, m_settings.powerFailMode,
             {LX_PLAY_CONTINUOUS, LX_PLAY_SINGLE_STEP, LX_PLAY_SEL_FRAME, LX_PLAY_NUM_TIMES});
    Bind(kCount, m_settings.powerFailCount, 0, 65535);
    OnClick(kBrowseDefault, [this] { Browse(kDefaultSequence, LX_FILE_SEQUENCE); });
    OnClick(kBrowseSchedule, [this] { Browse(kSchedule, LX_FILE_SCHEDULE); });
    OnClick(kBrowseSequence, [this] { Browse(kSequence, LX_FILE_SEQUENCE); });
    connect(Control<QComboBox>(kPlayMode), &QComboBox::currentIndexChanged, this, [this] { EnableCount(); });
    // The signal tells of later changes only, so the state at the start is set by hand.
    EnableCount();
}

void AdvancedPage::EnableCount() {
    // Rows 2 and 3 are "Selected Frame" and "#Times", the modes that need a number. No selection
    // is -1 and disables the field as well.
    Control<SpinBox>(kCount)->setEnabled(Control<QComboBox>(kPlayMode)->currentIndex() >= 2);
}

// In the folder for signs like this one, as its pages describe it at the moment.
void AdvancedPage::Browse(int edit, tag_LX_FILE_TYPE type) {
    // m_sign is a reference to the draft, so rows, columns and colors edited on other pages count
    // here before anything is saved.
    const SignSettings& sign = m_sign.settings;
    auto* line = Control<QLineEdit>(edit);
    CLxCmnDlgFileSel dialog(this);
    dialog.SetType(type);
    dialog.SetSignParams(sign.rows, sign.columns, ToSignColor(sign.color), ToPixelTech(sign.pixelTech));
    dialog.SetShowSignDirOnly(true);
    dialog.SetPath(FromQt(line->text()));
    // An empty path means that no file was chosen, and the line keeps its text.
    if (const std::string path = dialog.DoFileSelection(); !path.empty()) line->setText(ToQt(path));
}

void AdvancedPage::Accept() {
    // Starts from the former values, so that whatever the read might leave unset would count as
    // unchanged.
    SignPlaySettings now = m_former;
    CLxRegistry::GetAdvSignConfig(m_sign.name, now);
    using S = SignPlaySettings;
    // Takes one member at a time, so a conflict in one setting does not decide about the others.
    const auto keepOrAsk = [&](auto member) { KeepOthersOrAsk(m_settings, m_former, now, member); };
    keepOrAsk(&S::signNumber);
    keepOrAsk(&S::rtdInput);
    keepOrAsk(&S::bufferFrames);
    keepOrAsk(&S::logsPlays);
    keepOrAsk(&S::hasPreview);
    keepOrAsk(&S::maxFrameRate);
    keepOrAsk(&S::playsAfterPowerFailure);
    // Operators may have played something else since the page was opened.
    const auto keep = [&](auto... members) { KeepOthers(m_settings, m_former, now, members...); };
    keep(&S::defaultSequence);
    keep(&S::powerFailSchedule);
    // These three go together, since mode and count say how this very sequence is played. Merged
    // one by one, they could pair one person's sequence with another's count.
    keep(&S::powerFailSequence, &S::powerFailMode, &S::powerFailCount);
    // Writes m_settings after the merge, which is why the merging above has to come first.
    ReportWriting(CLxRegistry::SetAdvSignConfig(m_sign.name, m_settings), "Signs");
}

}  // namespace shell
