#include "services/group/files/outgoing_files.h"

#include <algorithm>

#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "services/group/files/incoming_files.h"
#include "services/group/stack.h"

namespace groupservice {

namespace {

constexpr int kTimeToAnswer = 4000;  // milliseconds, from the last answer on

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
    const uint16_t transfer = m_transferCount.fetch_add(static_cast<uint16_t>(paths.size()));
    m_group.PostToPipes(LX_GROUP_SEND_BEGIN, NumberOf(*slot), 0);
    slot->thread = platform::Thread(
        "group files", [this, slot, paths, transfer, flags] { Run(*slot, paths, transfer, flags); },
        platform::Thread::Running, platform::Priority::High);
    return static_cast<int32_t>(NumberOf(*slot));
}

bool OutgoingFiles::CancelSendFiles(int32_t slot) {
    if (slot < 0 || slot >= static_cast<int32_t>(m_slots.size())) return false;
    m_slots[slot].cancel.Set();
    return true;
}

void OutgoingFiles::WaitOn(uint16_t transfer) {
    platform::Guard guard(m_lock);
    for (Slot& slot : m_slots)
        if (slot.isBusy && slot.transfer == transfer) slot.answered.Set();
}

void OutgoingFiles::Stop() {
    {
        platform::Guard guard(m_lock);
        m_isStopping = true;
        for (Slot& slot : m_slots) slot.cancel.Set();
    }
    for (Slot& slot : m_slots) slot.thread = {};
}

void OutgoingFiles::Run(Slot& slot, const std::vector<std::string>& paths, uint16_t transfer, uint32_t flags) {
    for (const std::string& path : paths) {
        slot.transfer = transfer++;
        if (!SendOne(slot, path, flags)) break;
    }
    platform::Guard guard(m_lock);
    slot.isBusy = false;
}

bool OutgoingFiles::SendOne(Slot& slot, const std::string& path, uint32_t flags) {
    const uint32_t number = NumberOf(slot);
    platform::File file;
    platform::FileInfo info;
    platform::Error error = file.Open(path, platform::Access::Read, platform::Share::Read);
    if (!error) error = platform::GetInfo(path, info);
    if (!error && info.size > UINT32_MAX) error = platform::kErrorMoreData;
    if (error) {
        m_group.PostToPipes(LX_GROUP_SEND_ERROR, number, error);
        m_group.PostToPipes(LX_GROUP_SEND_END, number, 0);
        return !slot.cancel.IsSet();
    }

    const uint16_t transfer = slot.transfer;
    const auto size = static_cast<uint32_t>(info.size);
    const FileName name = NameOfFile(path, flags & kSendToSamePath);
    platform::ByteWriter announcement;
    announcement.Write(transfer);
    announcement.Write(size);
    announcement.Write(static_cast<uint32_t>(info.writeTime >> 32));
    announcement.Write(static_cast<uint32_t>(info.writeTime));
    announcement.Write(flags);
    WriteTexts(announcement, {name.library, name.file});
    slot.answered.Reset();
    bool goesOn = !slot.cancel.IsSet() && m_group.SendToAll(kSendFile, announcement.Data());
    m_group.ShowStatus("Waiting.....");
    int answered = 1;
    while (goesOn && answered == 1) answered = platform::WaitAny({&slot.cancel, &slot.answered}, kTimeToAnswer);
    m_group.ShowStatus("Done Waiting");

    std::string data;
    for (uint32_t piece = 0; goesOn && uint64_t{piece} * kPieceSize < size; ++piece) {
        data.resize(std::min<uint64_t>(size - uint64_t{piece} * kPieceSize, kPieceSize));
        size_t got = 0;
        if (const platform::Error error = file.Read(data.data(), data.size(), got); error || got < data.size()) {
            m_group.PostToPipes(LX_GROUP_SEND_ERROR, number, error ? error : platform::kErrorHandleEof);
            goesOn = false;
            break;
        }
        platform::ByteWriter payload;
        payload.Write(transfer);
        payload.Write(piece);
        payload.Write(size);
        payload.Write(static_cast<uint32_t>(data.size()));
        payload.Bytes(data);
        goesOn = !slot.cancel.IsSet() && m_group.SendToAll(kFileData, payload.Data(), false);
        if (goesOn) m_group.PostToPipes(LX_GROUP_SEND_PROGRESS, number, static_cast<uint32_t>(data.size()));
    }
    m_group.PostToPipes(LX_GROUP_SEND_END, number, 0);
    if (goesOn) return true;

    platform::ByteWriter cancelled;
    cancelled.Write(transfer);
    cancelled.Write(uint32_t{0});
    m_group.SendToAll(kSendFileCancel, cancelled.Data());
    return !slot.cancel.IsSet();
}

}  // namespace groupservice
