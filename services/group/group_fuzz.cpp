// Feeds bytes to a member of a group as if they came from its server, on the control channel and in the group: as
// datagrams, and as messages in sound packets. Whatever they say, files appear only below the file server.
#include <cstdlib>
#include <filesystem>

#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "services/group/group_computer.h"
#include "services/group/group_manager.h"
#include "services/group/wire/network_testing.h"

namespace {

using namespace groupservice;
namespace fs = std::filesystem;

void Check(bool holds) {
    if (!holds) std::abort();
}

class Member {
public:
    Member() {
        platform::MakeFolder("C:\\Data");
        platform::MakeFolder("C:\\ORVID");
        platform::TempFolder();
        CLxRegistry::SetRegistryServers("C:\\Data\n");
        m_computer.setClock = [](int64_t) { return true; };
        Check(m_groups.AddGroup(LX_GROUP_CLIENT, 7001, "Sign",
                                {.server = m_stranger->OwnHost(), .multicast = m_computer.multicast}));
        m_files = CountOtherFiles();
    }

    void Feed(std::string_view bytes) {
        if (bytes.empty()) return;
        GroupSocket& socket = bytes[0] & 1 ? *m_toGroup : *m_toControl;
        const bool isMessage = bytes[0] & 2;
        bytes.remove_prefix(1);
        if (!isMessage) {
            socket.SendTo(bytes.substr(0, kLongestDatagram), m_network->OwnHost());
        } else {
            const size_t size = std::min(bytes.size(), kLongestMessage);
            for (uint32_t index = 0; index * kMostPayload < size; ++index)
                socket.SendTo(CGsPacket{.sequence = static_cast<uint16_t>(index % kSequences),
                                        .message = m_messages,
                                        .index = index,
                                        .messageLength = static_cast<uint32_t>(size),
                                        .payload = bytes.substr(index * kMostPayload, kMostPayload)}
                                  .Write(),
                              m_network->OwnHost());
            ++m_messages;
        }
        platform::Sleep(200);
        Check(CountOtherFiles() == m_files);
    }

private:
    // Neither in the folders of the file server nor among those of files that are on their way.
    size_t CountOtherFiles() const {
        size_t count = 0;
        for (const char* folder : {"", "ORVID"})
            for (const auto& entry : fs::directory_iterator(m_root.Folder() / "drive_c" / folder))
                count += entry.is_regular_file();
        return count;
    }

    platform::TestRoot m_root;
    platform::DrivenClock m_clock;
    SimulatedNetwork m_all{std::nullopt};
    std::unique_ptr<GroupNetwork> m_network = m_all.AddComputer();
    std::unique_ptr<GroupNetwork> m_stranger = m_all.AddComputer();
    GroupComputer m_computer{.network = *m_network};
    CGsGroupManager m_groups{m_computer};
    std::unique_ptr<GroupSocket> m_toGroup = m_stranger->Open(7001);
    std::unique_ptr<GroupSocket> m_toControl = m_stranger->Open(7000);
    uint16_t m_messages = 0;
    size_t m_files = 0;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static Member member;
    member.Feed({reinterpret_cast<const char*>(data), size});
    return 0;
}
