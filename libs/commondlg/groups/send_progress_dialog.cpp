/*
 * Sends files to a group, shows how far they are and then checks whether the members have them.
 * The constructor lets Start set up the pipe and the sending through AskService, and what the pipe
 * tells is posted to Hear. Once m_progress is over, AskMembers and TakeAnswers take turns until
 * the files have arrived or waiting has no more use. Finish closes the pipe, shows the result and
 * has the dialog deleted, so it must be made with new.
 */
#include "libs/commondlg/groups/send_progress_dialog.h"

#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <algorithm>
#include <utility>

#include "libs/asking/ask_service.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/window/icons.h"
#include "platform/window/posted_calls.h"

using platform::Format;
using platform::Make;
using platform::PromptIcon;
using platform::ToQt;

namespace {

constexpr int kFiles = 1289, kBar = 1290, kStatus = 1291, kTotal = 1295, kSent = 1296, kCancel = 1302;

// Sent files may still be on their way through a slow network, to be acknowledged by a member that is gone.
constexpr int kLongestSilence = 10'000;  // milliseconds
constexpr int kPauseOfRounds = 4000;
// Between four rounds lie three pauses, so a member has at least 12 seconds to complete its files
// before they are reported.
constexpr int kMostRounds = 4;
constexpr size_t kMostFaults = 12;  // in a message

constexpr char kNotSent[] = "Error sending files! Check the grouping service.";

std::vector<SendProgress::File> FilesOf(const std::vector<std::string>& paths) {
    std::vector<SendProgress::File> files;
    for (const std::string& path : paths) {
        platform::FileInfo info;
        // A file that cannot be looked at stays in the list, so that its failure shows up in the
        // sending.
        std::ignore = platform::GetInfo(path, info);
        files.push_back({path, info.size});
    }
    return files;
}

std::string WhyNotOpened(platform::Error error) {
    // No error code is what GiveUp leaves behind for files that the service never got to.
    if (!error || platform::IsMissing(error)) return "Check the file path to make sure the file exists.";
    return platform::ErrorSentence(error);
}

QIcon StateIcon(SendProgress::State state) {
    switch (state) {
        case SendProgress::Waiting:
            return platform::LineIcon("<path d='M4.5 8h.01M8 8h.01M11.5 8h.01'/>");
        case SendProgress::Sending:
            return platform::LineIcon("<path d='M2.5 8h10M8.5 4l4 4-4 4'/>");
        case SendProgress::Done:
            return platform::LineIcon("<path d='M3 8.5l3.5 3.5L13 4.5'/>");
        case SendProgress::Failed:
            return platform::LineIcon("<path d='M4 4l8 8M12 4l-8 8'/>");
    }
    return {};
}

}  // namespace

CLxCmnDlgGroupDwnldProg::CLxCmnDlgGroupDwnldProg(QWidget* parent, int32_t group, const std::vector<std::string>& paths,
                                                 bool always)
    : CLxCmnDlgDllBase(199, "Group File Download", parent),
      m_group(group),
      m_progress(FilesOf(paths)),
      m_files(new platform::List<SendProgress::File>(kFiles, {{"File", &SendProgress::File::path}})),
      m_silence([this] {
          // The timer has two uses. During the sending it ends a long silence, but only when all
          // files are sent and just the queued packets are outstanding. Between rounds all files
          // are behind us, so it always asks again.
          if (m_progress.HasSentAll()) AskMembers();
      }) {
    m_files->setHeaderHidden(true);
    // ShowProgress takes row n for file n, so the rows have to keep the order of the files.
    m_files->setSortingEnabled(false);
    m_files->SetLook(
        [](const SendProgress::File& file, int) { return platform::CellLook{.icon = StateIcon(file.state)}; });
    SetContents(platform::Column({
                    Make<QLabel>(kStatus, "Waiting to send files..."),
                    {m_files, 1},
                    Make<QProgressBar>(kBar),
                    platform::Row({Make<QLabel>(kSent), platform::Stretch(), Make<QLabel>(kTotal)}),
                }),
                {{kCancel, "Cancel"}});
    OnClick(kCancel, [this] { reject(); });
    resize(560, 320);
    RememberPlaceAs("Group File Download Progress");
    Control<QProgressBar>(kBar)->setRange(0, static_cast<int>(m_progress.Total()));
    Control<QLabel>(kTotal)->setText(ToQt(Format("%lld K", static_cast<long long>(m_progress.Total()))));
    m_files->SetRows(m_progress.Files());

    const auto hear = [this, post = platform::Post(this)](std::optional<tag_LX_GRP_PIPE_MSG> told) {
        // ProgressPipe calls this in its own thread. Posting leaves the work on widgets and
        // m_progress to the dialog's.
        post([this, told] { Hear(told); });
    };
    AskService(
        this, [=](CLxCmnGS& groups, Sending& sending) { return Start(groups, group, paths, always, hear, sending); },
        [this](Sending sending) {
            // Kept before anything else, since reject needs the slot to cancel the sending.
            m_sending = std::move(sending);
            m_progress.Begin(static_cast<uint32_t>(m_sending.slot));
            // A person may have cancelled while Start was still at work. reject had no slot then
            // and is called again now that there is one.
            m_isCancelled ? reject() : GoOn();  // all may have been told before
        },
        [this](const std::string&) { Finish(kNotSent, PromptIcon::Warning); });
}

bool CLxCmnDlgGroupDwnldProg::Start(CLxCmnGS& groups, int32_t group, const std::vector<std::string>& paths,
                                    int32_t flags, const ProgressPipe::Hear& hear, Sending& sending) {
    const std::string name = Format("\\\\.\\pipe\\pipe_group%d", group);
    // The order matters: the service makes the pipe, this side opens it, and only then the sending
    // begins, so that no progress is told before somebody listens.
    sending.pipe = groups.SetUpPipeMessaging(group, name);
    if (!sending.pipe) return false;
    sending.told = std::make_shared<ProgressPipe>(hear);
    if (sending.told->Open(name)) sending.slot = groups.SendFile(group, paths, flags);
    // On failure the dialog does not get to know the pipe, so it is closed here.
    if (sending.slot < 0) groups.ClosePipeMessaging(group, sending.pipe);
    return sending.slot >= 0;
}

void CLxCmnDlgGroupDwnldProg::Hear(const std::optional<tag_LX_GRP_PIPE_MSG>& told) {
    // Once the members are being asked, late messages must not start another round or a new
    // silence.
    if (m_isCancelled || m_rounds > 0) return;
    if (!told) {
        // Read before GiveUp, which makes HasSentAll true in any case. If the pipe ends after the
        // last file, the members can still be asked. If it ends earlier, the sending has failed.
        const bool hadSentAll = m_progress.HasSentAll();
        m_progress.GiveUp();
        ShowProgress();
        return hadSentAll ? AskMembers() : Finish(kNotSent, PromptIcon::Warning);
    }
    // Begins anew with each message, and before GoOn, because AskMembers may stop it again.
    m_silence.StartOnce(kLongestSilence);
    m_progress.Take(*told);
    GoOn();
}

void CLxCmnDlgGroupDwnldProg::GoOn() {
    ShowProgress();
    if (m_progress.IsOver()) AskMembers();
}

void CLxCmnDlgGroupDwnldProg::ShowProgress() {
    Control<QProgressBar>(kBar)->setValue(static_cast<int>(m_progress.Sent()));
    if (m_progress.Sent()) {
        Control<QLabel>(kStatus)->setText(ToQt("Sending files..."));
        Control<QLabel>(kSent)->setText(ToQt(Format("Bytes Sent : %lld K", static_cast<long long>(m_progress.Sent()))));
    }
    for (int row = 0; const SendProgress::File& file : m_progress.Files()) {
        // Only rows with a new state are replaced, and the list scrolls to them, so it follows the
        // file under way.
        if (m_files->Rows()[static_cast<size_t>(row)].state != file.state) {
            m_files->Change(row, file);
            m_files->scrollTo(m_files->Model().index(row, 0));
        }
        ++row;
    }
}

// The service knows what it has sent, not what has arrived.
void CLxCmnDlgGroupDwnldProg::AskMembers() {
    ++m_rounds;
    // Otherwise the timer could start a second round while this one waits for its answers.
    m_silence.Stop();
    std::vector<std::string> paths;
    for (const SendProgress::File& file : m_progress.Files())
        if (file.state == SendProgress::Done) paths.push_back(file.path);
    // Files that failed in the sending are not asked about. If none is left, the result can be
    // told at once.
    if (paths.empty()) return TakeAnswers({});
    Control<QLabel>(kStatus)->setText(ToQt("Looking whether the members have them..."));
    AskService(
        this,
        [=, group = m_group](CLxCmnGS& groups, std::vector<MemberFile>& files) {
            return GetMemberFiles(groups, group, paths, files);
        },
        [this](std::vector<MemberFile> files) { TakeAnswers(std::move(files)); },
        [this](const std::string&) { Finish(kNotSent, PromptIcon::Warning); });
}

void CLxCmnDlgGroupDwnldProg::TakeAnswers(std::vector<MemberFile> files) {
    std::erase_if(files, [](const MemberFile& file) { return file.IsUpToDate(); });
    // Waiting helps only where a computer has answered and refused nothing. One that is silent or
    // has refused the file is reported without another round.
    const auto isOnItsWay = [](const MemberFile& file) { return file.state && file.refusal.empty(); };
    // One such file is enough to ask about all sent files again, and the answers of this round are
    // dropped. In the fourth round what is still missing becomes a fault.
    if (m_rounds < kMostRounds && std::ranges::any_of(files, isOnItsWay)) return m_silence.StartOnce(kPauseOfRounds);

    std::vector<std::string> faults;
    for (const SendProgress::File& file : m_progress.Files())
        if (file.state == SendProgress::Failed)
            faults.push_back(Format("Error opening file %s!  %s", file.path.c_str(), WhyNotOpened(file.error).c_str()));
    for (const MemberFile& file : files)
        faults.push_back(file.machine + " (" + file.address + ")  " + file.file + " : " + file.StateText() +
                         (file.refusal.empty() ? "" : "  (" + file.refusal + ")"));
    std::string message = "File Download Complete";
    if (faults.empty()) return Finish(message, PromptIcon::Information);
    message += "\n\nNot everybody has all files:";
    // Of 15 faults 12 are listed, followed by "and 3 more".
    for (size_t i = 0; i < std::min(faults.size(), kMostFaults); ++i) message += "\n" + faults[i];
    if (faults.size() > kMostFaults) message += Format("\nand %zu more", faults.size() - kMostFaults);
    Finish(message, PromptIcon::Warning);
}

void CLxCmnDlgGroupDwnldProg::Finish(const std::string& message, PromptIcon icon) {
    if (std::exchange(m_isOver, true)) return;  // the message may still be on show
    m_silence.Stop();
    // From now on Hear ignores what still comes in while the message is on show. The old value
    // tells whether a person has cancelled, and then there is no message.
    const bool isCancelled = std::exchange(m_isCancelled, true);
    if (m_sending.pipe)
        AskService(
            this,
            [group = m_group, pipe = m_sending.pipe](CLxCmnGS& groups) {
                // Works with copies of group and pipe, as the dialog is soon gone.
                return groups.ClosePipeMessaging(group, pipe);
            },
            [] {});
    hide();
    if (!isCancelled) platform::Ask({message, "", icon});
    // Only after the message has been answered, and not at once, since callers further up may
    // still be using the dialog.
    deleteLater();
}

// What has not begun yet ends as soon as it has.
void CLxCmnDlgGroupDwnldProg::reject() {
    hide();
    m_isCancelled = true;
    // Without a slot there is nothing to cancel yet. The flag stays set, and the dialog lives on
    // unseen until Start has reported.
    if (m_sending.slot < 0) return;
    // Asked for before Finish asks to have the pipe closed.
    AskService(
        this, [group = m_group, slot = m_sending.slot](CLxCmnGS& groups) { return groups.CancelSendFile(group, slot); },
        [] {});
    Finish({}, PromptIcon::None);
}
