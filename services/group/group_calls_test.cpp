/*
 * Calls the client library's procedures as a program would, and compares what comes back with the
 * state of the groups and signs. A call server answers for the first of two computers, while the
 * second takes part over the test network. The return value of a command doesn't tell whether its
 * members obeyed it; that shows in the signs, the list of failed signs or the records of a pipe,
 * for which the tests often let time pass.
 */
#include "services/group/group_calls.h"

#include <array>

#include <gmock/gmock.h>

#include "libs/groupclient/groupclient.h"
#include "platform/base/bytes.h"
#include "platform/link/pipe.h"
#include "services/group/group_testing.h"

namespace groupservice {

namespace {

using namespace groupclient;

// The server's answers refer to the settings and groups of the first computer, so it may not
// outlive them. As a member of this class it goes after the destructor has disconnected the
// client, and before the base class.
class GroupCalls : public GroupNetworkTest {
protected:
    GroupCalls() {
        AddComputers(2);
        AnswerGroupCalls(server, *computers[0]->settings, *computers[0]->groups);
        EXPECT_EQ(server.Start(), 0u);
        EXPECT_EQ(lxgsConnect("."), 0u);
    }
    ~GroupCalls() override { lxgsDisconnect(); }

    platform::CallServer server{kGroupService};
};

TEST_F(GroupCalls, TellTheTestTextAsFarAsThereIsRoom) {
    // Room counts the ending zero, too: 10 bytes hold nine characters, and a single byte holds an
    // empty text.
    for (const auto& [room, text] :
         {std::pair<size_t, std::string>{100, "0123456789 LXGS.EXE TEST SUCCESSFUL"}, {10, "012345678"}, {1, ""}}) {
        OutBytes bytes(room);
        EXPECT_EQ(lxgsTestService(bytes), 0u);
        EXPECT_EQ(bytes.Text(), text);
    }
    OutBytes none(0);
    EXPECT_EQ(lxgsTestService(none), platform::kErrorInvalidParameter);
}

TEST_F(GroupCalls, ConnectGroupsAndTellHowTheyStand) {
    const Long id = AddGroup(1, 2), empty = AddGroup({});
    EXPECT_EQ(lxgsConnectGroup(empty), 0u) << "a group without members can be connected, too";
    EXPECT_EQ(lxgsConnectGroup(empty + 1), platform::kErrorInvalidParameter) << "nobody knows it";
    EXPECT_EQ(lxgsBlankSign(id), kErrorNotConnected);
    EXPECT_EQ(lxgsConnectGroup(id), 0u);
    Long port = 0, group = 0, mode = 0, found = 0, isConnected = 0;
    OutBytes names;
    EXPECT_EQ(lxgsIsGroupConnected(id, isConnected), 0u);
    EXPECT_EQ(isConnected, 1);
    // The group without members was connected first, so this call finds it, and the next one
    // overwrites its values. The third finds no more: it still returns 0, but sets found to -1.
    EXPECT_EQ(lxgsGetFirstConnectedGroupStatus(port, group, mode, names, found), 0u);
    EXPECT_EQ(lxgsGetNextConnectedGroupStatus(port, group, mode, names, found), 0u);
    EXPECT_EQ(port, computers[0]->groups->GetPortOfGroup(id));
    EXPECT_THAT((std::array{group, mode, found}), testing::ElementsAre(id, 2, 1));
    EXPECT_EQ(names.Text(), "Sign1");
    EXPECT_EQ(lxgsGetNextConnectedGroupStatus(port, group, mode, names, found), 0u);
    EXPECT_EQ(found, -1);

    EXPECT_EQ(lxgsBlankSign(id), 0u);
    platform::Sleep(1000);
    EXPECT_THAT(signs.Take(), testing::ElementsAre("Sign1 blank", "Sign2 blank"));

    EXPECT_EQ(lxgsStopSequence(id), 0u);
    network.Split({HostOf(2)});
    // Returns 0 although the command fails at both members. The reasons stand in the list of
    // failed signs, with a line of status number, sign, computer and text for each.
    EXPECT_EQ(lxgsStopSequence(id), 0u);
    OutBytes failed;
    EXPECT_EQ(lxgsGetFailedSigns(id, 1000, failed), 0u);
    EXPECT_EQ(failed.Text(),
              "9\tSign1\tComputer1\tERROR REPORTED FROM ORVID SIGN SERVICE  ( Could not stop sequence )\n"
              "4\tSign2\tComputer2\tGROUP NOT CURRENTLY CONNECTED\n");
    platform::Sleep(7000);
    network.Join();
    // More than the 3000 ms between two looks of GroupCare at the members, so that one falls into
    // the time after the network has joined again.
    platform::Sleep(3500);
    EXPECT_EQ(lxgsGetFailedSigns(id, 1000, failed), 0u);
    EXPECT_THAT(failed.Text(), testing::HasSubstr("\n7\tSign2\tComputer2\tERROR SENDING DATA\n"));
    EXPECT_EQ(lxgsBlankSign(id), 0u);
    EXPECT_EQ(lxgsGetFailedSigns(id, 1000, failed), 0u);
    EXPECT_EQ(failed.Text(), "");

    EXPECT_EQ(lxgsDisconnectGroup(id), 0u);
    platform::Sleep(1000);
    EXPECT_EQ(lxgsIsGroupConnected(id, isConnected), 0u);
    EXPECT_EQ(isConnected, 0);
}

TEST_F(GroupCalls, WaitForGroupsThatAreConnectedAgain) {
    const Long id = AddGroup(1, 2);
    ASSERT_EQ(lxgsConnectGroup(id), 0u);
    Restart(1);
    const int64_t start = platform::Ticks();
    EXPECT_EQ(lxgsBlankSign(id), 0u);
    EXPECT_LT(platform::Ticks() - start, platform::kTicksPerSecond);
    platform::Sleep(1000);
    EXPECT_THAT(signs.Take(), testing::ElementsAre("Sign1 blank", "Sign2 blank"));

    ASSERT_EQ(platform::Move("C:\\ORVID\\LXGROUP.MDB", "C:\\ORVID\\AWAY"), 0u);
    // A folder in place of the database file keeps it from being opened. GroupCare's attempt then
    // fails and raises its pause from 0 to 3000, so IsConnectingAgain turns false and there is
    // nothing left to wait for.
    ASSERT_EQ(platform::MakeFolder("C:\\ORVID\\LXGROUP.MDB"), 0u);
    Restart(1);
    EXPECT_EQ(lxgsBlankSign(id), kErrorNotConnected) << "its members can't be found out";
}

TEST_F(GroupCalls, TellProgressThroughPipes) {
    const Long id = AddGroup(1, 2);
    ASSERT_EQ(lxgsConnectGroup(id), 0u);
    const std::string name = "\\\\.\\pipe\\pipe_group1";
    Long number = 0;
    // A name that is no pipe's returns 0 as well; only the number -1 tells that nothing was set
    // up.
    ASSERT_EQ(lxgsSetUpPipeMessaging(id, "C:\\x", number), 0u);
    EXPECT_EQ(number, -1);
    ASSERT_EQ(lxgsSetUpPipeMessaging(id, name, number), 0u);
    platform::Pipe pipe;
    ASSERT_EQ(pipe.Open(name), 0u);

    ASSERT_EQ(platform::WriteWhole(FileOf(1), std::string(70'000, 'x')), 0u);
    Long slot = -1;
    EXPECT_EQ(lxgsSendFile(id, FileOf(1, "Gone.SQX") + "\t" + FileOf(1) + "\t", 0, slot), 0u);
    EXPECT_EQ(slot, 0);
    std::vector<std::array<uint32_t, 3>> records;
    // Reads until the pipe fails, so the service has to close it before Join can return. The
    // records need no lock, since they are compared only after the thread has ended.
    platform::Thread reader("reader", [&] {
        std::array<uint32_t, 3> record;
        for (size_t size = 0; pipe.Read(record.data(), sizeof record, size, nullptr) == 0;)
            if (record[0] != LX_GROUP_PACKETS_QUEUED) records.push_back(record);
    });
    platform::Sleep(10'000);
    EXPECT_EQ(lxgsClosePipeMessaging(id, number), 0u);
    reader.Join();
    using Record = std::array<uint32_t, 3>;
    EXPECT_THAT(records,
                testing::ElementsAre(Record{LX_GROUP_SEND_BEGIN, 0, 0},
                                     Record{LX_GROUP_SEND_ERROR, 0, platform::kErrorFileNotFound},
                                     Record{LX_GROUP_SEND_END, 0, 0}, Record{LX_GROUP_SEND_PROGRESS, 0, 65'536},
                                     Record{LX_GROUP_SEND_PROGRESS, 0, 70'000 - 65'536},
                                     Record{LX_GROUP_SEND_END, 0, 0}, Record{LX_GROUP_PIPE_CLOSES, 0, 0}));
}

TEST_F(GroupCalls, KeepFewPipesThatProgramsHaveLeftBehind) {
    const auto nameOf = [](int number) { return "\\\\.\\pipe\\left" + std::to_string(number); };
    Long pipe = 0;
    for (int i = 0; i < 100; ++i) ASSERT_EQ(lxgsSetUpPipeMessaging(0, nameOf(i), pipe), 0u);
    EXPECT_EQ(platform::Pipe().Open(nameOf(0)), platform::kErrorFileNotFound);
    EXPECT_EQ(platform::Pipe().Open(nameOf(99)), 0u);
}

TEST_F(GroupCalls, WalkThroughTheDatabase) {
    Long id = 0, search = 0;
    EXPECT_EQ(lxgsGetFirstGroupID(id), 0u);
    EXPECT_EQ(id, -1);
    const Long group = AddGroup(1, 1);
    EXPECT_EQ(lxgsFindMemberOpen(group, search), 0u);
    OutBytes data;
    tag_LX_GRP_MEMBER_DATA member;
    EXPECT_EQ(lxgsFindNextSignMember(search, data), 0u);
    ASSERT_TRUE(data.GetRecord(member));
    EXPECT_STREQ(member.name, "Sign1");
    EXPECT_EQ(lxgsFindMemberClose(search), 0u);
    // A closed search is unknown from then on, both for going on with it and for closing it again.
    EXPECT_EQ(lxgsFindNextMember(search, data), platform::kErrorInvalidParameter);
    EXPECT_EQ(lxgsFindMemberClose(search), platform::kErrorInvalidParameter);
}

}  // namespace

}  // namespace groupservice
