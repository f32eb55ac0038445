/*
 * Follows whether the selected group is connected and passes orders to it through AskService,
 * whose answers come back to callbacks. A timer calls Poll, which asks and hands the result to
 * Become; Become stores it and tells the listener when something differs. Connect and Disconnect
 * set a busy state before they start, and while it lasts Poll neither asks nor accepts an answer.
 * As another group may be selected meanwhile, callbacks that change the state compare the group
 * they were started for with m_group.
 */
#include "apps/display/operated_group.h"

#include <algorithm>
#include <map>
#include <utility>

#include "libs/asking/ask_service.h"
#include "libs/commondlg/groups/member_files.h"
#include "libs/datafile/file_names.h"
#include "libs/schedulefile/schedule.h"
#include "platform/base/prompt.h"
#include "platform/files/path.h"

namespace display {

namespace {

constexpr int kPause = 1000;          // milliseconds between two questions
constexpr int kPatience = 5000;       // until the operator reads that the service is silent
constexpr int kTimeForAnswers = 500;  // of the signs, to what they were told last
constexpr size_t kMostNamed = 3;

struct Answer {
    bool isConnected = false;
    std::vector<FailedGroupSign> failed;
};

// Lists the signs of one kind, missing or failed, and cuts the list after kMostNamed. Four missing
// signs A to D on M give ", missing: A on M, B on M, C on M, ...".
std::string NamesOf(const std::vector<FailedGroupSign>& signs, bool missing) {
    std::string names;
    size_t count = 0;
    for (const FailedGroupSign& sign : signs) {
        // The kind is tested first, so count grows for matching signs only. It goes on growing
        // past the limit, which is how the return below knows that some were left out.
        if (sign.isMissing != missing || ++count > kMostNamed) continue;
        names += (names.empty() ? missing ? ", missing: " : ", failed: " : ", ") + sign.name + " on " + sign.machine;
        if (!missing && count == 1) names += ": " + sign.reason;
    }
    return names + (count > kMostNamed ? ", ..." : "");
}

}  // namespace

OperatedGroup::OperatedGroup(Hears hears) : m_hears(std::move(hears)), m_poll([this] { Poll(); }) {
    m_poll.Start(kPause);
}

void OperatedGroup::Select(std::string_view key) {
    const int32_t group = GetGroup(key);
    if (group == m_group) return;
    m_group = group;
    m_name = GetGroupName(key);
    // This also ends a Connecting or Disconnecting that belonged to the previous group; otherwise
    // IsBusy would keep Poll from asking about the new one.
    m_state = State::Unknown;
    m_hears.changed();
    // Does nothing if a question about the previous group is still open; a later tick of the timer
    // then asks.
    Poll();
}

void OperatedGroup::SetVisible(bool isVisible) {
    if (std::exchange(m_isVisible, isVisible) != isVisible) Poll();
}

std::string OperatedGroup::StateText() const {
    switch (m_state) {
        case State::Unknown:
            break;
        case State::Silent:
            return "the group service does not answer";
        case State::Disconnected:
            return "not connected";
        case State::Connecting:
            return "connecting...";
        case State::Connected:
            return "connected" + NamesOf(m_failed, true) + NamesOf(m_failed, false);
        case State::Disconnecting:
            return "disconnecting...";
    }
    return {};
}

std::string OperatedGroup::Failures() const {
    std::string lines;
    for (const FailedGroupSign& sign : m_failed)
        lines += (lines.empty() ? "" : "\n") + sign.name + " on " + sign.machine + ":  " + sign.reason;
    return lines;
}

// Callers that pass no list clear the old failures, so these do not outlive the connection they
// came from.
void OperatedGroup::Become(State state, std::vector<FailedGroupSign> failed) {
    // Compared before both members are overwritten. A poll that finds what was known already calls
    // nobody.
    const bool isNew = m_state != state || m_failed != failed;
    m_state = state;
    m_failed = std::move(failed);
    if (isNew) m_hears.changed();
}

// Another program may connect and disconnect it, too.
void OperatedGroup::Poll() {
    // At most one question is open at a time, so a slow service does not gather one more with each
    // tick.
    if (!IsSelected() || !m_isVisible || IsBusy() || AwaitsService<CLxCmnGS>(&m_asker)) return;
    AskService(
        &m_asker,
        [group = m_group](CLxCmnGS& groups, Answer& answer) {
            // Not being connected is a valid answer and no failure, hence the true below; failed
            // signs are asked for only when there is a connection.
            answer.isConnected = groups.IsGroupConnected(group);
            if (answer.isConnected) groups.GetFailedSigns(group, kTimeForAnswers, answer.failed);
            return true;
        },
        [this, group = m_group](const Answer& answer) {
            // The question may be older than a click on Connect. Its "not connected" would then
            // replace "connecting..." while the connecting still goes on.
            if (group != m_group || IsBusy()) return;
            Become(answer.isConnected ? State::Connected : State::Disconnected, answer.failed);
        },
        [this, group = m_group](const std::string&) {
            if (group == m_group && !IsBusy()) Become(State::Silent);
        },
        kPatience);
}

void OperatedGroup::Connect() {
    if (!IsSelected()) return;
    Become(State::Connecting);
    ConnectGroup(&m_teller, m_group, [this, group = m_group](bool isConnected) {
        // Connected starts with an empty list of failures; the next poll fills it.
        if (group == m_group) Become(isConnected ? State::Connected : State::Disconnected);
    });
}

void OperatedGroup::Disconnect() {
    if (!IsSelected()) return;
    Become(State::Disconnecting);
    DisconnectGroup(&m_teller, m_group, [this, group = m_group] {
        if (group != m_group) return;
        // Has to come before Poll, which returns at once while the state is still Disconnecting.
        Become(State::Unknown);
        Poll();
    });
}

void OperatedGroup::Tell(const std::string& what, Order order, std::function<void()> told) {
    if (!IsSelected()) return;
    AskService(
        &m_teller,
        [group = m_group, order = std::move(order)](CLxCmnGS& groups) {
            // The service is asked again here, instead of trusting m_state, because the order may
            // have waited behind a Connect on m_teller. Without a connection the order is not run
            // at all.
            return groups.IsGroupConnected(group) && order(groups, group);
        },
        std::move(told),
        [this, failure = SignFailure{m_name, what, "The group is not connected."}](const std::string&) {
            m_hears.failed(failure);
        });
}

void OperatedGroup::Play(FileType type, const std::string& path, PlayOrder order) {
    const std::string name = CLxFiles(path).GetFile(), library = CLxFiles(path).GetLibrary();
    const std::string file(platform::FileName(path));
    switch (type) {
        case FileType::Sequence:
            return Tell(name, [=](CLxCmnGS& groups, int32_t group) {
                return groups.PlaySequence(group, static_cast<int32_t>(order.mode), order.count, library, file);
            });
        case FileType::Schedule:
            // The search for lacking files starts only after the schedule was told, and for the
            // group it was told to, even if m_group has changed by then.
            return Tell(
                name, [=](CLxCmnGS& groups, int32_t group) { return groups.PlaySchedule(group, library, file); },
                [=, this, group = m_group] { FindWhoLacks(group, path); });
        case FileType::Video:
            platform::Ask({"Invalid file type."});
    }
}

// A sign runs a schedule with what it has, and stays dark where that is nothing.
void OperatedGroup::FindWhoLacks(int32_t group, const std::string& schedule) {
    AskService(
        &m_seeker,
        [=](CLxCmnGS& groups, std::map<std::string, std::string>& lacking) {
            std::vector<MemberFile> files;
            if (!GetMemberFiles(groups, group, FilesOfSchedule(schedule), files)) return false;
            for (const MemberFile& file : files) {
                // A file without a state is passed over, since nothing is known of it; only a
                // known state without the exists flag counts as lacking.
                if (!file.state || (*file.state & LX_GROUP_FILE_EXISTS)) continue;
                std::string& names = lacking[file.machine];
                // Files are gathered by machine, so a machine that lacks a and b is reported once,
                // with "a, b", and not once for each file.
                names += (names.empty() ? "" : ", ") + file.file;
            }
            return true;
        },
        [this, name = CLxFiles(schedule).GetFile()](const std::map<std::string, std::string>& lacking) {
            for (const auto& [machine, files] : lacking)
                m_hears.failed({machine, name, "Not sent there yet: " + files});
        });
}

}  // namespace display
