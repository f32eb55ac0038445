/*
 * Sends lists of files from slots, one thread for each busy slot. SendFiles fills a free slot and
 * starts Run there, which goes through the list in rounds: SendOne opens a file through
 * SourceFile, Announce tells the newcomers and waits for their answers, and the pieces go to
 * whoever still wants them. The answers come in through TakeAnswer, which notes them in the file's
 * members under m_lock and wakes the slot by its event. A slot's cancel event ends its waits
 * early, so Stop sets it in every slot before it lets the threads go.
 */
#include "services/group/files/outgoing_files.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <memory>
#include <set>

#include "common/sign_groups.h"
#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/databases.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/time/blocking.h"
#include "services/group/files/incoming_files.h"
#include "services/group/roster.h"
#include "services/group/stack.h"

namespace groupservice {

namespace {

// Milliseconds
constexpr int kTimeToAnswer = 4000;  // from the last answer on
// Serves three waits: for one step on a source file, for all answers to an announcement, and for
// members that are away after a round.
constexpr int kTimeToReturn = 30'000;
constexpr int kPause = 50;

constexpr int kMostRounds = 5;
constexpr size_t kMostRefusals = 10'000;

// A file to be sent. It may lie on a share that hangs, so each step is done beside, its closing, too: whoever cancels
// waits for none.
class SourceFile {
public:
    SourceFile(const std::string& path, platform::Event& cancel) : m_path(path), m_cancel(cancel) {}
    ~SourceFile() {
        // The reference held here moves into the worker's step, so the file is closed there and
        // not in the thread that leaves.
        m_worker.Do(m_path, [open = std::move(m_open)] {});
    }

    platform::Error Open() {
        // Asked before a step is queued, so a path known to hang costs no wait of 30 seconds.
        if (platform::IsHeldUp(m_path)) return platform::kErrorNoAnswer;
        return Do([path = m_path](OpenFile& open) -> platform::Error {
            if (const auto error = open.file.Open(path, platform::Access::Read, platform::Share::Read)) return error;
            platform::UndoCutChange(open.file.Descriptor());
            // A file in the middle of a change isn't sent; the error reaches the pipes through
            // Run.
            if (platform::IsHalfChanged(open.file.Descriptor())) return platform::kErrorIoIncomplete;
            return platform::GetInfo(path, open.info);
        });
    }
    const platform::FileInfo& Info() const { return m_open->info; }

    platform::Error ReadNext(size_t size) {
        return Do([size](OpenFile& open) -> platform::Error {
            open.data.resize(size);
            size_t got = 0;
            const platform::Error error = open.file.Read(open.data.data(), size, got);
            // A short read is an error, too: the size was announced already, and the receivers
            // count on that many bytes.
            return error || got == size ? error : platform::kErrorHandleEof;
        });
    }
    const std::string& Data() const { return m_open->data; }

private:
    struct OpenFile {
        platform::File file;
        platform::FileInfo info;
        std::string data;
        platform::Error error;
    };
    platform::Error Do(const std::function<platform::Error(OpenFile& open)>& step) {
        // The step holds its own reference to the open file, because it may still run after the
        // wait below was given up. After kErrorNoAnswer nobody here may touch Info or Data, as the
        // step may still write to them.
        m_worker.Do(m_path, [open = m_open, step] { open->error = step(*open); });
        // Index 1 is the worker's event. Cancelling and running out of time both end as
        // kErrorNoAnswer.
        const bool isDone = platform::WaitAny({&m_cancel, &m_worker.Done()}, kTimeToReturn) == 1;
        return isDone ? m_open->error : platform::kErrorNoAnswer;
    }

    const std::string m_path;
    platform::Event& m_cancel;
    std::shared_ptr<OpenFile> m_open = std::make_shared<OpenFile>();
    platform::FileWorker m_worker;
};

}  // namespace

FileName NameOfFile(std::string_view path, bool asPath) {
    // The receiver tells the two forms apart by the flag kSendToSamePath, not by the blank
    // library.
    if (asPath) return {" ", std::string(path)};
    return {CLxFiles(path).GetLibrary(), std::string(platform::FileName(path))};
}

int32_t OutgoingFiles::SendFiles(std::string_view files, uint32_t flags) {
    platform::Guard guard(m_lock);
    const auto slot = std::ranges::find(m_slots, false, &Slot::isBusy);
    // With nothing to send, no free slot or Stop under way, the call leaves all slots as they are.
    if (platform::Split(files, "\t").empty() || m_isStopping || slot == m_slots.end()) return -1;
    slot->isBusy = true;
    slot->cancel.Reset();
    slot->files.clear();
    for (std::string_view path : platform::Split(files, "\t"))
        slot->files.push_back({std::string(path), flags, m_transferCount++, platform::Ticks()});
    // Posted before the thread starts, so that it comes ahead of whatever Run posts for this slot.
    m_group.PostToPipes(LX_GROUP_SEND_BEGIN, NumberOf(*slot), 0);
    // This replaces the slot's former thread while m_lock is held. That one cleared isBusy under
    // the same lock as its last step, so it needs the lock no more.
    slot->thread = platform::Thread(
        "group files", [this, slot] { Run(*slot); }, platform::Thread::Running, platform::Priority::High);
    return static_cast<int32_t>(NumberOf(*slot));
}

bool OutgoingFiles::CancelSendFiles(int32_t slot) {
    // True says only that there is such a slot, not that it was sending. The event stays set until
    // SendFiles takes the slot again.
    if (slot < 0 || slot >= static_cast<int32_t>(m_slots.size())) return false;
    m_slots[slot].cancel.Set();
    return true;
}

void OutgoingFiles::TakeAnswer(uint16_t transfer, uint32_t member, uint32_t status, const std::string& text) {
    platform::Guard guard(m_lock);
    for (Slot& slot : m_slots) {
        const auto sent = std::ranges::find(slot.files, transfer, &Sent::transfer);
        if (sent == slot.files.end()) continue;
        // The receivers put a reason in brackets after the outcome, as in "  ( reason )  -- path",
        // so "( " tells a refusal with a reason from a plain failure.
        const bool hasReason = status != LX_GROUP_SUCCESS && text.find("( ") != text.npos;
        // Every status but success means no more pieces for this member, whether it has the file
        // already or failed in the middle of it.
        sent->members[member] = status == LX_GROUP_SUCCESS;
        slot.answered.Set();
        const std::pair key(member, platform::Upper(sent->Name().file));
        // Once kMostRefusals are kept, no reason is noted, not even a new one for a known file,
        // until answers without a reason have erased some.
        if (!hasReason)
            m_refusals.erase(key);
        else if (m_refusals.size() < kMostRefusals)
            m_refusals[key] = text;
    }
}

std::string OutgoingFiles::RefusalOf(uint32_t member, const std::string& file) {
    platform::Guard guard(m_lock);
    // The key is made as in TakeAnswer, in upper case. For a file sent to the same path it is the
    // whole path.
    const auto refusal = m_refusals.find({member, platform::Upper(file)});
    return refusal == m_refusals.end() ? "" : refusal->second;
}

void OutgoingFiles::Stop() {
    {
        platform::Guard guard(m_lock);
        m_isStopping = true;
        for (Slot& slot : m_slots) slot.cancel.Set();
    }
    // Done without m_lock: Run takes it on its way out, so waiting for a thread with the lock held
    // could last for ever.
    for (Slot& slot : m_slots) slot.thread = {};
}

void OutgoingFiles::Run(Slot& slot) {
    const uint32_t number = NumberOf(slot);
    std::map<uint32_t, int64_t> known;
    for (int round = 0; round < kMostRounds && !slot.cancel.IsSet(); ++round) {
        const std::map<uint32_t, int64_t> members = m_group.AllMembers();
        std::vector<uint32_t> newcomers;
        // A member is compared together with its moment of joining, so one that left and returned
        // counts as new. With {5: 100} known, {5: 100, 7: 130} gives 7, and {5: 160} gives 5.
        for (const auto& member : members)
            if (std::ranges::find(known, member) == known.end()) newcomers.push_back(member.first);
        // The first round goes on even without members, since AwaitMembers may still bring some
        // for the second.
        if (round > 0 && newcomers.empty()) break;
        known = members;
        for (Sent& sent : slot.files) {
            const platform::Error error = SendOne(slot, sent, newcomers);
            if (slot.cancel.IsSet()) break;
            // Later rounds repeat files for a few members, so neither errors nor ends are posted
            // again.
            if (round > 0) continue;
            if (error) m_group.PostToPipes(LX_GROUP_SEND_ERROR, number, error);
            // The end of the last file is held back until all rounds are over. Three files give
            // two ends here and the third after the loop.
            if (&sent != &slot.files.back()) m_group.PostToPipes(LX_GROUP_SEND_END, number, 0);
        }
        AwaitMembers(slot, members);
    }
    m_group.PostToPipes(LX_GROUP_SEND_END, number, 0);
    platform::Guard guard(m_lock);
    // Cleared last, after the final message, so that no new list can take the slot and mix its
    // messages with these.
    slot.isBusy = false;
}

// Those that have fallen silent, and may only have lost their power for a moment. Just after the start that may be any.
// They have the time from the end of the files on, which take long themselves on a slow line.
void OutgoingFiles::AwaitMembers(Slot& slot, const std::map<uint32_t, int64_t>& members) {
    std::set<uint32_t> awaited;
    for (const auto& [host, joined] : members) awaited.insert(host);
    // In the first 30 seconds the list of members may be incomplete, so every computer with signs
    // of the group is awaited instead.
    if (platform::Ticks() - m_started < kTimeToReturn * platform::kTicksPerMillisecond) awaited = m_signs.Hosts();
    awaited.erase(kNoHost);
    const auto areThere = [&] { return std::ranges::includes(m_group.Members(), awaited); };
    int64_t end = platform::After(kTimeToReturn);
    while (!slot.cancel.Wait(kPause)) {
        // While the last message is still being delivered, the 30 seconds start anew; they run
        // only from its arrival on.
        if (m_group.IsOnItsWay(slot.message))
            end = platform::After(kTimeToReturn);
        else if ((!m_group.IsBusy() && areThere()) || platform::Ticks() >= end)
            return;
    }
}

platform::Error OutgoingFiles::SendOne(Slot& slot, Sent& sent, const std::vector<uint32_t>& newcomers) {
    SourceFile file(sent.path, slot.cancel);
    // Errors up to here need no cancel message, since nobody has heard of the transfer in this
    // round.
    if (const platform::Error error = file.Open()) return error;
    // Sizes travel in 32 bits, so 4,294,967,295 bytes are the most that can be sent.
    if (file.Info().size > UINT32_MAX) return platform::kErrorMoreData;

    const auto size = static_cast<uint32_t>(file.Info().size);
    sent.version = {size, file.Info().writeTime};
    bool goesOn = Announce(slot, sent, newcomers);

    platform::Error error;
    // The product needs 64 bits: piece 65,536 starts at 4,294,967,296, which is 0 in 32 bits, and
    // the loop would never end for the largest files. A file of 150,000 bytes goes out as 65,536,
    // 65,536 and 18,928; an empty one is only announced.
    for (uint32_t piece = 0; goesOn && uint64_t{piece} * kPieceSize < size; ++piece) {
        // Asked anew for each piece, so members that refuse, leave or are due another version drop
        // out on the way. Those that haven't answered yet still get the pieces.
        const std::vector<uint32_t> receivers =
            MembersThat(sent, [](auto isWanted) { return isWanted.value_or(true); });
        if (receivers.empty()) break;
        error = file.ReadNext(std::min<uint64_t>(size - uint64_t{piece} * kPieceSize, kPieceSize));
        if (error) break;
        const std::string& data = file.Data();
        platform::ByteWriter payload;
        payload.Write(sent.transfer);
        payload.Write(piece);
        payload.Write(size);
        payload.Write(static_cast<uint32_t>(data.size()));
        payload.Bytes(data);
        slot.message = m_group.TakeNumber();
        const Sending how = {.isUrgent = false, .number = slot.message};
        // With several receivers the piece goes to the whole group, also to members that don't
        // want it; they ignore a transfer they haven't begun.
        goesOn = !slot.cancel.IsSet() &&
                 (receivers.size() == 1 ? m_group.SendTo(receivers[0], kFileData, payload.Data(), how)
                                        : m_group.SendToAll(kFileData, payload.Data(), how));
        // Progress is the size of this piece, not the sum so far.
        if (goesOn) m_group.PostToPipes(LX_GROUP_SEND_PROGRESS, NumberOf(slot), static_cast<uint32_t>(data.size()));
    }
    if (goesOn && !error) return 0;

    // Reached after an error, a cancel or a failed send: the receivers have to give up the pieces
    // they hold.
    platform::ByteWriter cancelled;
    cancelled.Write(sent.transfer);
    cancelled.Write(uint32_t{0});
    m_group.SendToAll(kSendFileCancel, cancelled.Data());
    return error;
}

// Some seconds pass where somebody is silent. Pieces that came before the announcement would be lost, so it has to
// arrive first, unless the network gives the member up; who has it, but is busy, finds the pieces behind it. Those who
// are ready don't wait for ever, either.
bool OutgoingFiles::Announce(Slot& slot, Sent& sent, const std::vector<uint32_t>& newcomers) {
    std::vector<uint32_t> asked;
    // Asking also records the offer. Hosts for which a version was asked for later, by any group,
    // are left out.
    std::ranges::copy_if(newcomers, std::back_inserter(asked), [&](uint32_t host) { return IsLastFor(host, sent); });
    {
        platform::Guard guard(m_lock);
        // Only this round's newcomers stay in the list, each without an answer yet. It has to be
        // ready before the message goes out, or a quick answer would be wiped.
        sent.members.clear();
        for (uint32_t host : asked) sent.members[host];
    }
    platform::ByteWriter announcement;
    announcement.Write(sent.transfer);
    announcement.Write(sent.version.size);
    // The upper half goes first, as ReadFile in group.cpp expects it.
    announcement.Write(static_cast<uint32_t>(sent.version.writeTime >> 32));
    announcement.Write(static_cast<uint32_t>(sent.version.writeTime));
    announcement.Write(sent.flags);
    const FileName name = sent.Name();
    WriteTexts(announcement, {name.library, name.file});
    // Copies sent one by one share this number, by which the wait below asks whether the
    // announcement is still on its way.
    slot.message = m_group.TakeNumber();
    const Sending how = {.number = slot.message, .asked = sent.asked};
    bool goesOn = !slot.cancel.IsSet();
    if (asked.size() == m_group.AllMembers().size())
        goesOn = goesOn && m_group.SendToAll(kSendFile, announcement.Data(), how);
    else
        for (uint32_t host : asked) goesOn = goesOn && m_group.SendTo(host, kSendFile, announcement.Data(), how);

    m_group.ShowStatus("Waiting.....");
    const int64_t latest = platform::After(kTimeToReturn);
    int64_t end = platform::After(kTimeToAnswer);
    // Three limits work together: 30 seconds in all, 4 seconds since the last answer, and more
    // than those 4 while the announcement is still being delivered. The wait ends at once when
    // nobody is left without an answer.
    while (goesOn && platform::Ticks() < latest &&
           !MembersThat(sent, [](auto isWanted) { return !isWanted; }).empty() &&
           (platform::Ticks() < end || m_group.IsOnItsWay(slot.message))) {
        const int event = platform::WaitAny({&slot.cancel, &slot.answered}, kPause);
        // A cancel leaves goesOn as it is; the loop in SendOne looks at the event itself.
        if (event == 0) break;
        if (event == 1) end = platform::After(kTimeToAnswer);
    }
    m_group.ShowStatus("Done Waiting");
    return goesOn;
}

std::vector<uint32_t> OutgoingFiles::MembersThat(const Sent& sent, bool (*isIt)(std::optional<bool> isWanted)) {
    const std::map<uint32_t, int64_t> all = m_group.AllMembers();
    std::vector<uint32_t> members;
    // The lock is held while IsLastFor takes the one of m_offered, so the two must always be taken
    // in this order.
    platform::Guard guard(m_lock);
    for (const auto& [host, isWanted] : sent.members)
        if (all.contains(host) && isIt(isWanted) && IsLastFor(host, sent)) members.push_back(host);
    return members;
}

// The first sign that the group has there says where files go.
bool OutgoingFiles::IsLastFor(uint32_t host, const Sent& sent) {
    const std::vector<GroupSign> signs = m_signs.SignsOf({host});
    const std::string sign = signs.empty() ? "" : signs.front().name;
    const auto [library, file] = sent.Name();
    // Library and file go in upper case, so that two spellings of a name are one place.
    return m_offered.Offer({host, sign, platform::Upper(library), platform::Upper(file)}, sent.asked, sent.version);
}

}  // namespace groupservice
