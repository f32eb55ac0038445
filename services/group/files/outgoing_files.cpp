#include "services/group/files/outgoing_files.h"

#include <algorithm>

#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/time/blocking.h"
#include "services/group/files/incoming_files.h"
#include "services/group/stack.h"

namespace groupservice {

namespace {

// Milliseconds
constexpr int kTimeToAnswer = 4000;  // from the last answer on
constexpr int kTimeToReturn = 30'000;
constexpr int kPause = 50;

constexpr int kMostRounds = 5;
constexpr size_t kMostRefusals = 10'000;

}  // namespace

FileName NameOfFile(std::string_view path, bool asPath) {
    std::string name = platform::Upper(path);
    if (asPath) return {" ", std::move(name)};
    return {CLxFiles(name).GetLibrary(), std::string(platform::FileName(name))};
}

int32_t OutgoingFiles::SendFiles(std::string_view files, uint32_t flags) {
    std::vector<std::string> paths;
    for (std::string_view path : platform::Split(files, "\t")) paths.emplace_back(path);

    platform::Guard guard(m_lock);
    const auto slot = std::ranges::find(m_slots, false, &Slot::isBusy);
    if (paths.empty() || m_isStopping || slot == m_slots.end()) return -1;
    slot->isBusy = true;
    slot->cancel.Reset();
    m_group.PostToPipes(LX_GROUP_SEND_BEGIN, NumberOf(*slot), 0);
    slot->thread = platform::Thread(
        "group files", [this, slot, paths, flags] { Run(*slot, paths, flags); }, platform::Thread::Running,
        platform::Priority::High);
    return static_cast<int32_t>(NumberOf(*slot));
}

bool OutgoingFiles::CancelSendFiles(int32_t slot) {
    if (slot < 0 || slot >= static_cast<int32_t>(m_slots.size())) return false;
    m_slots[slot].cancel.Set();
    return true;
}

void OutgoingFiles::TakeAnswer(uint16_t transfer, uint32_t member, bool isWanted, std::string_view refusal) {
    platform::Guard guard(m_lock);
    for (Slot& slot : m_slots) {
        if (!slot.isBusy || slot.transfer != transfer) continue;
        slot.members[member] = isWanted;
        slot.answered.Set();
        if (refusal.empty())
            m_refusals.erase({member, slot.file});
        else if (m_refusals.size() < kMostRefusals)
            m_refusals[{member, slot.file}] = refusal;
    }
}

std::string OutgoingFiles::RefusalOf(uint32_t member, const std::string& file) {
    platform::Guard guard(m_lock);
    const auto refusal = m_refusals.find({member, file});
    return refusal == m_refusals.end() ? "" : refusal->second;
}

void OutgoingFiles::Stop() {
    {
        platform::Guard guard(m_lock);
        m_isStopping = true;
        for (Slot& slot : m_slots) slot.cancel.Set();
    }
    for (Slot& slot : m_slots) slot.thread = {};
}

void OutgoingFiles::Run(Slot& slot, const std::vector<std::string>& paths, uint32_t flags) {
    const uint32_t number = NumberOf(slot);
    const uint16_t firstTransfer = m_transferCount.fetch_add(static_cast<uint16_t>(paths.size()));
    std::set<Presence> served;
    for (int round = 0; round < kMostRounds && !slot.cancel.IsSet(); ++round) {
        std::vector<uint32_t> members;
        for (const Presence& presence : Presences())
            if (served.insert(presence).second) members.push_back(presence.first);
        if (round > 0 && members.empty()) break;
        const std::vector<uint32_t> all = m_group.AllMembers();
        uint16_t transfer = firstTransfer;
        for (const std::string& path : paths) {
            const platform::Error error = SendOne(slot, path, transfer++, flags, members);
            if (slot.cancel.IsSet()) break;
            if (round > 0) continue;
            if (error) m_group.PostToPipes(LX_GROUP_SEND_ERROR, number, error);
            if (&path != &paths.back()) m_group.PostToPipes(LX_GROUP_SEND_END, number, 0);
        }
        AwaitMembers(slot, all);
    }
    m_group.PostToPipes(LX_GROUP_SEND_END, number, 0);
    platform::Guard guard(m_lock);
    slot.isBusy = false;
}

std::set<OutgoingFiles::Presence> OutgoingFiles::Presences() {
    std::set<Presence> presences;
    for (uint32_t host : m_group.AllMembers()) presences.emplace(host, m_group.JoinedAt(host));
    return presences;
}

// Those that have fallen silent, and may only have lost their power for a moment.
void OutgoingFiles::AwaitMembers(Slot& slot, const std::vector<uint32_t>& members) {
    const int64_t end = platform::After(kTimeToReturn);
    const auto areThere = [&] {
        const std::vector<uint32_t> present = m_group.Members();
        return std::ranges::all_of(members,
                                   [&](uint32_t host) { return std::ranges::find(present, host) != present.end(); });
    };
    while ((m_group.IsBusy() || !areThere()) && platform::Ticks() < end && !slot.cancel.Wait(kPause)) {
    }
}

platform::Error OutgoingFiles::SendOne(Slot& slot, const std::string& path, uint16_t transfer, uint32_t flags,
                                       const std::vector<uint32_t>& members) {
    platform::File file;
    platform::FileInfo info;
    if (const platform::Error error = file.Open(path, platform::Access::Read, platform::Share::Read)) return error;
    if (const platform::Error error = platform::GetInfo(path, info)) return error;
    if (info.size > UINT32_MAX) return platform::kErrorMoreData;
    const FileName name = NameOfFile(path, flags & kSendToSamePath);
    {
        platform::Guard guard(m_lock);
        slot.transfer = transfer;
        slot.file = name.file;
        slot.members.clear();
        for (uint32_t host : members) slot.members[host];
    }

    const auto size = static_cast<uint32_t>(info.size);
    platform::ByteWriter announcement;
    announcement.Write(transfer);
    announcement.Write(size);
    announcement.Write(static_cast<uint32_t>(info.writeTime >> 32));
    announcement.Write(static_cast<uint32_t>(info.writeTime));
    announcement.Write(flags);
    WriteTexts(announcement, {name.library, name.file});
    bool goesOn = !slot.cancel.IsSet();
    if (members.size() == m_group.AllMembers().size())
        goesOn = goesOn && m_group.SendToAll(kSendFile, announcement.Data());
    else
        for (uint32_t host : members) goesOn = goesOn && m_group.SendTo(host, kSendFile, announcement.Data());
    if (goesOn) AwaitAnswers(slot);

    platform::Error error;
    std::string data;
    for (uint32_t piece = 0; goesOn && uint64_t{piece} * kPieceSize < size; ++piece) {
        const std::vector<uint32_t> wanting = MembersThat(slot, [](auto isWanted) { return isWanted.value_or(true); });
        if (wanting.empty()) break;
        data.resize(std::min<uint64_t>(size - uint64_t{piece} * kPieceSize, kPieceSize));
        size_t got = 0;
        error = file.Read(data.data(), data.size(), got);
        if (!error && got < data.size()) error = platform::kErrorHandleEof;
        if (error) break;
        platform::ByteWriter payload;
        payload.Write(transfer);
        payload.Write(piece);
        payload.Write(size);
        payload.Write(static_cast<uint32_t>(data.size()));
        payload.Bytes(data);
        goesOn =
            !slot.cancel.IsSet() && (wanting.size() == 1 ? m_group.SendTo(wanting[0], kFileData, payload.Data(), false)
                                                         : m_group.SendToAll(kFileData, payload.Data(), false));
        if (goesOn) m_group.PostToPipes(LX_GROUP_SEND_PROGRESS, NumberOf(slot), static_cast<uint32_t>(data.size()));
    }
    if (goesOn && !error) return 0;

    platform::ByteWriter cancelled;
    cancelled.Write(transfer);
    cancelled.Write(uint32_t{0});
    m_group.SendToAll(kSendFileCancel, cancelled.Data());
    return error;
}

// Some seconds pass where somebody is silent. Pieces that came before the announcement would be lost, so it has to
// arrive first, unless the network gives the member up; who has it, but is busy, finds the pieces behind it.
void OutgoingFiles::AwaitAnswers(Slot& slot) {
    const auto unanswered = [&] { return MembersThat(slot, [](auto isWanted) { return !isWanted; }); };
    const auto isOnItsWay = [&] {
        const std::vector<uint32_t> present = m_group.Members();
        return std::ranges::any_of(unanswered(),
                                   [&](uint32_t host) { return std::ranges::find(present, host) == present.end(); });
    };
    m_group.ShowStatus("Waiting.....");
    int64_t end = platform::After(kTimeToAnswer);
    while (!unanswered().empty() && (platform::Ticks() < end || isOnItsWay())) {
        const int event = platform::WaitAny({&slot.cancel, &slot.answered}, kPause);
        if (event == 0) break;
        if (event == 1) end = platform::After(kTimeToAnswer);
    }
    m_group.ShowStatus("Done Waiting");
}

std::vector<uint32_t> OutgoingFiles::MembersThat(Slot& slot,
                                                 const std::function<bool(std::optional<bool> isWanted)>& say) {
    std::vector<uint32_t> members = m_group.AllMembers();
    platform::Guard guard(m_lock);
    std::erase_if(members, [&](uint32_t host) {
        const auto member = slot.members.find(host);
        return member == slot.members.end() || !say(member->second);
    });
    return members;
}

}  // namespace groupservice
