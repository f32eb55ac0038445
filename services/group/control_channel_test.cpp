/*
 * Runs the services of up to fifty computers against each other on a test network that can be
 * split, made faulty or joined again. The tests start and stop groups through the control channel
 * of one computer, and then look at the groups, ports and log lines that result on the others.
 * Those built on Members go by effect instead: they blank a served group and compare which signs
 * went blank. The waits are part of the tests, since invitations and reminders are repeated after
 * some time rather than acknowledged at once.
 */
#include "services/group/control_channel.h"

#include <array>

#include <gmock/gmock.h>

#include "services/group/group_testing.h"

namespace groupservice {

namespace {

using testing::ElementsAre;

class ControlChannel : public GroupNetworkTest {
protected:
    // Computers count from 1, as in their names, while the vector starts at 0: Control(3) belongs
    // to computers[2].
    CGsControlChannel& Control(int computer) { return *computers[computer - 1]->groups->GetControlStack(); }
    CGsGroupManager& Groups(int computer) { return *computers[computer - 1]->groups; }
};

// Follows one group from its start to its end. Starting it a second time must succeed without
// another group coming up, and the member must know the sign of its own computer but not the
// number of the group in the database.
TEST_F(ControlChannel, InvitesMembersAndLetsThemGo) {
    AddComputers(3);
    const int32_t id = AddGroup(1, 3);
    ASSERT_TRUE(Control(1).StartGroup(id));
    EXPECT_TRUE(Control(1).StartGroup(id)) << "it is connected already";
    const uint16_t port = Groups(1).GetPortOfGroup(id);
    EXPECT_EQ(Groups(1).GetFirstGroup()->GetMode(), LX_GROUP_SERVER_AND_CLIENT);
    // Held beyond the end of the group on purpose: the last check calls it when its computer has
    // already left.
    const GroupPointer member = Groups(3).GetFirstGroup();
    ASSERT_TRUE(member);
    EXPECT_EQ(member->GetMode(), LX_GROUP_CLIENT);
    EXPECT_THAT(member->GetSignList(), ElementsAre("Sign3"));
    EXPECT_FALSE(Groups(3).IsGroupConnected(id)) << "only its server knows its number";

    Control(1).StopGroup(id);
    platform::Sleep(1000);
    for (int i = 1; i <= 3; ++i) EXPECT_EQ(Groups(i).GetGroupCount(), 0) << i;
    // One line of success for each of the three computers, the server included, as StopGroup
    // speaks to itself as well.
    EXPECT_EQ(LogLines(platform::Format("2\tTERMINATE GROUP\t%u\t0\tSUCCESS", port)).size(), 3u);
    EXPECT_FALSE(member->BlankSign()) << "whoever still holds it does no harm";
}

// Commands are repeated until they are answered, so lost, doubled and late packets may cost time
// but no member. Stopping needs no wait before its check: all fifty must have left when StopGroup
// returns.
TEST_F(ControlChannel, ReachesEverybodyOnABadNetwork) {
    AddComputers(50);
    const int32_t id = AddGroup(1, 50);
    network.SetFaults({.lost = 50, .repeated = 100, .late = 100});
    // Line breaks stand between the lines and not after the last, so 50 computers give 49 of them.
    EXPECT_EQ(std::ranges::count(Control(1).EnumSigns(1, 80, LX_MONO1, 10'000), '\n'), 49);
    ASSERT_TRUE(Control(1).StartGroup(id));
    platform::Sleep(5000);  // who could not be reached is invited again
    EXPECT_EQ(Groups(1).FindServedGroupById(id)->Members().size(), 50u);
    Control(1).StopGroup(id);
    for (int i = 1; i <= 50; ++i) EXPECT_EQ(Groups(i).GetGroupCount(), 0) << i;
}

// Two groups are started at the same moment on one computer, and a third on another computer that
// has to heed the ports of the first. The set drops equal ports, so a size of 3 proves that no two
// groups share one.
TEST_F(ControlChannel, GivesEachGroupAPortOfItsOwn) {
    AddComputers(3);
    const int32_t one = AddGroup(2, 3), two = AddGroup(2, 2), three = AddGroup(3, 3);
    platform::Thread beside("beside", [&] { EXPECT_TRUE(Control(1).StartGroup(two)); });
    EXPECT_TRUE(Control(1).StartGroup(one));
    beside.Join();
    EXPECT_TRUE(Control(2).StartGroup(three));
    const std::set<uint16_t> ports = {Groups(1).GetPortOfGroup(one), Groups(1).GetPortOfGroup(two),
                                      Groups(2).GetPortOfGroup(three)};
    EXPECT_EQ(ports.size(), 3u);
    EXPECT_EQ(Groups(1).GetServedPorts().size(), 2u);
}

// Neither server can hear of the port of the other while the network is split. Their ports must
// differ all the same, so the choice can't rest on the answers to AskForPorts alone.
TEST_F(ControlChannel, TakesNoPortOfServersThatDontHearIt) {
    AddComputers(2);
    const int32_t one = AddGroup(1, 1), other = AddGroup(2, 2);
    network.Split({HostOf(2)});
    ASSERT_TRUE(Control(1).StartGroup(one));
    ASSERT_TRUE(Control(2).StartGroup(other));
    EXPECT_NE(Groups(1).GetPortOfGroup(one), Groups(2).GetPortOfGroup(other));
}

TEST_F(ControlChannel, FindsItsOwnSignsWithoutANetwork) {
    constexpr uint32_t kLoopback = 0x7F000001;
    AddComputers(1);
    computers[0]->network->firstCard = kLoopback;
    const int32_t id = AddGroup(1, 2);
    ASSERT_TRUE(Control(1).StartGroup(id));
    EXPECT_THAT(Groups(1).FindServedGroupById(id)->Signs().Hosts(), ElementsAre(HostOf(2), kLoopback));
}

// Computer 2 sends an invitation to the port that computer 1 serves, with another sign, and then
// tells it that the group has ended. A server must follow neither: the group stays connected, and
// its list still holds Sign1 instead of Sign9.
TEST_F(ControlChannel, KeepsOwnGroupsFromOthers) {
    AddComputers(2);
    const int32_t id = AddGroup(1, 1);
    ASSERT_TRUE(Control(1).StartGroup(id));
    platform::ByteWriter invitation;
    invitation.Write(Groups(1).GetPortOfGroup(id));
    WriteTexts(invitation, {"225.6.7.8", "Sign9"});
    Control(2).SendTo(HostOf(1), kJoinGroup, invitation.Data());
    Control(2).End(Groups(1).GetPortOfGroup(id));
    platform::Sleep(1000);
    EXPECT_TRUE(Groups(1).IsGroupConnected(id));
    EXPECT_THAT(Groups(1).GetFirstGroup()->GetSignList(), ElementsAre("Sign1"));
}

// Computers 1 and 5 serve groups; what each of the others obeys is seen at its sign.
class Members : public ControlChannel {
protected:
    // Gives the signs that went blank within two seconds. What they did before is taken out and
    // dropped first, so that a result belongs to this one command. A group that isn't served gives
    // a text that matches no expected list, and so shows up as such in the failure.
    std::vector<std::string> Blanked(int server, int32_t group) {
        signs.Take();
        const GroupPointer served = Groups(server).FindServedGroupById(group);
        if (!served) return {"not connected"};
        served->BlankSign();
        platform::Sleep(2000);
        return signs.Take();
    }
};

// A member may be cut off, lose its power or vanish for good. In the first two cases it must obey
// again soon, after the power failure even to a command that comes 10 milliseconds later.
TEST_F(Members, ObeyAGroupAgainAsSoonAsTheyAreBack) {
    AddComputers(3);
    const int32_t id = AddGroup(1, 3);
    network.Split({HostOf(3)});
    ASSERT_TRUE(Control(1).StartGroup(id));
    EXPECT_THAT(Blanked(1, id), ElementsAre("Sign1 blank", "Sign2 blank"));
    EXPECT_EQ(LogLines("1\t1\tBLANK SIGN  missed by Sign3 on Computer3").size(), 1u);
    network.Join();
    platform::Sleep(4000);
    EXPECT_THAT(Blanked(1, id), ElementsAre("Sign1 blank", "Sign2 blank", "Sign3 blank"));

    LosePower(3);
    platform::Sleep(10);
    EXPECT_THAT(Blanked(1, id), ElementsAre("Sign1 blank", "Sign2 blank", "Sign3 blank"));

    // From here on computer 3 runs no service at all. The log is emptied first, so that what is
    // counted comes from the following hour alone; fewer than 20 lines means that the tries are
    // not each logged.
    computers[2]->groups.reset();
    computers[0]->settings->log.ClearGroupLog();
    platform::Sleep(3'600'000);
    EXPECT_LT(LogLines("").size(), 20u) << "nobody is told of it all the time";
}

// A member that missed the end of its group still listens at the old port, where the next group
// may now be. It must neither act for that group nor keep the old one once it can be reached.
TEST_F(Members, ObeyNoGroupThatTheyDontBelongTo) {
    AddComputers(5);
    const int32_t all = AddGroup(2, 4), two = AddGroup(2, 2);
    ASSERT_TRUE(Control(1).StartGroup(all));

    // One is away while its group ends.
    network.Split({HostOf(3)});
    Control(1).StopGroup(all);
    ASSERT_TRUE(Control(1).StartGroup(two));
    network.Join();
    EXPECT_THAT(Blanked(1, two), ElementsAre("Sign2 blank"));
    // Time for the reminder of the end to reach computer 3, which is what empties its list of
    // groups.
    platform::Sleep(4000);
    EXPECT_EQ(Groups(3).GetGroupCount(), 0);

    // Their server loses its power, and one is away when it is back.
    Control(1).StopGroup(two);
    ASSERT_TRUE(Control(1).StartGroup(all));
    // This time the group ends without anybody being told, so the server can't have noted computer
    // 3 as silent at a StopGroup.
    LosePower(1);
    network.Split({HostOf(3)});
    ASSERT_TRUE(Control(1).StartGroup(two));
    EXPECT_THAT(Blanked(1, two), ElementsAre("Sign2 blank"));
    network.Join();
    platform::Sleep(4000);
    EXPECT_THAT(Blanked(1, two), ElementsAre("Sign2 blank"));
}

// Older services answer without the port.
TEST_F(Members, HearOfAnEndUntilTheyAnswer) {
    AddComputers(2);
    const int32_t id = AddGroup(2, 2);
    ASSERT_TRUE(Control(1).StartGroup(id));
    network.Split({HostOf(2)});
    Control(1).StopGroup(id);
    computers[1]->groups.reset();
    // A bare socket takes the place of the service of computer 2, so that the test itself decides
    // what is answered to a reminder.
    const auto older = computers[1]->network->Open(computers[1]->settings->controlPort, 0);
    network.Join();

    platform::ByteWriter answer;
    answer.Write(kTerminateGroup);
    // The 0 stands where newer services give the port. EndedGroups::Remove then takes the first
    // entry of that computer, whichever port it has.
    answer.Write(std::array<uint32_t, 2>{0, LX_GROUP_SUCCESS});
    WriteTexts(answer, {"Computer2"});
    const std::string message = CGsFramePacket{kControlResponse, answer.Data()}.Write();
    int reminders = 0;
    for (int i = 0; i < 30; ++i) {
        platform::Sleep(1000);
        std::string datagram;
        for (uint32_t sender = 0; older->Receive(datagram, sender);) {
            // Other commands arrive at this port as well; they are neither counted nor answered.
            if (CGsFramePacket::CommandOf(CGsPacket::Read(datagram)->payload) != kTerminateGroup) continue;
            ++reminders;
            older->SendTo(CGsPacket{.messageLength = static_cast<uint32_t>(message.size()), .payload = message}.Write(),
                          sender);
        }
    }
    // Half a minute passes, and the one answer must have ended the reminders although it names no
    // port.
    EXPECT_EQ(reminders, 1);
}

// Sign3 is in both groups, and both come to the same port while the networks are apart. Once they
// are joined, one group has to move, and computer 3 must end up as a member of each.
TEST_F(Members, BelongToBothGroupsThatTwoNetworksBroughtAlong) {
    AddComputers(5);
    const int32_t one = AddGroup(2, 3), other = AddGroup(3, 4);
    ASSERT_TRUE(Control(1).StartGroup(one));
    network.Split({HostOf(3), HostOf(4), HostOf(5)});
    const uint16_t port = Groups(1).GetPortOfGroup(one);  // nobody there knows that it is taken
    const GroupOrigin origin{
        HostOf(5), computers[4]->settings->multicast, other, {{HostOf(3), {}, "Sign3"}, {HostOf(4), {}, "Sign4"}}};
    // Added by hand at the port that the group of computer 1 has, since StartGroup would choose
    // the port itself.
    ASSERT_TRUE(Groups(5).AddGroup(LX_GROUP_SERVER, port, {}, origin));
    Groups(5).FindServedGroupByPort(port)->SetInvited();
    computers[4]->settings->connected.Add(other);
    platform::Sleep(4000);
    EXPECT_THAT(Groups(3).GetFirstGroup()->Server(), HostOf(5)) << "who invited it last";
    EXPECT_THAT(Blanked(5, other), ElementsAre("Sign3 blank", "Sign4 blank"));

    // While one of them moves, somebody has the database for long.
    const char* const path = "C:\\ORVID\\LXGROUP.MDB";
    ASSERT_EQ(platform::Move(path, "C:\\ORVID\\AWAY"), 0u);
    // A folder under the name of the database keeps it from being opened for a minute, so the move
    // has to be tried again afterwards.
    ASSERT_EQ(platform::MakeFolder(path), 0u);
    network.Join();
    platform::Sleep(60'000);
    ASSERT_EQ(platform::RemoveFolder(path), 0u);
    ASSERT_EQ(platform::Move("C:\\ORVID\\AWAY", path), 0u);
    platform::Sleep(80'000);
    EXPECT_THAT(Blanked(1, one), ElementsAre("Sign2 blank", "Sign3 blank"));
    EXPECT_THAT(Blanked(5, other), ElementsAre("Sign3 blank", "Sign4 blank"));
}

// The groups are started in the opposite order to that of their numbers, so that a server that
// hands out ports anew may give one the port of the other. The command goes out as soon as the
// group is served, when computer 3 may not have heard of any change yet.
TEST_F(Members, ObeyNoOtherGroupWhenTheirServerIsBack) {
    AddComputers(3);
    const int32_t one = AddGroup(2, 2), other = AddGroup(3, 3);
    ASSERT_TRUE(Control(1).StartGroup(other));
    ASSERT_TRUE(Control(1).StartGroup(one));
    LosePower(1);
    Groups(1).AwaitServedGroup(one)->BlankSign();
    platform::Sleep(2000);
    EXPECT_THAT(signs.Take(), ElementsAre("Sign2 blank"));
}

// What was connected at a power failure comes back by itself, but a group that was stopped before
// does not. A group that has meanwhile been deleted from the database is also struck from the
// stored list, as it would otherwise stay there for good.
TEST_F(Members, ObeyTheirGroupAgainWhenItsServerIsBack) {
    AddComputers(3);
    const int32_t id = AddGroup(2, 3), other = AddGroup(2, 2);
    ASSERT_TRUE(Control(1).StartGroup(other));
    ASSERT_TRUE(Control(1).StartGroup(id));
    Control(1).StopGroup(other);
    LosePower(1);
    platform::Sleep(10'000);
    EXPECT_THAT(Blanked(1, id), ElementsAre("Sign2 blank", "Sign3 blank"));
    EXPECT_FALSE(Groups(1).IsGroupConnected(other));

    EXPECT_TRUE(CLxFileGroup(false).DeleteGroup(id, true));
    Restart(1);
    platform::Sleep(10'000);
    ConnectedGroups stored;
    stored.KeepIn("C:\\Computer1\\connected.groups");
    EXPECT_THAT(stored.All(), testing::IsEmpty()) << "nobody could disconnect it";

    int told = 0;
    // The folder doesn't exist, so the list can't be kept. This is told once on opening and again
    // when a group is added, as that group would be lost with the next restart.
    stored.KeepIn("C:\\Missing\\connected.groups", [&](const std::string&) { ++told; });
    EXPECT_EQ(told, 1);
    stored.Add(id);
    EXPECT_EQ(told, 2) << "a restart forgets it";
}

// The service starts without its database, which appears ten seconds later. It must go on looking
// instead of taking the missing group for a deleted one.
TEST_F(Members, ObeyTheirGroupAgainWhenTheDiskThatHasItComesLate) {
    AddComputers(2);
    const int32_t id = AddGroup(2, 2);
    ASSERT_TRUE(Control(1).StartGroup(id));
    ASSERT_EQ(platform::Move("C:\\ORVID\\LxGroup.mdb", "C:\\Disk.mdb"), 0u);
    Restart(1);
    platform::Sleep(10'000);
    ASSERT_EQ(platform::Replace("C:\\Disk.mdb", "C:\\ORVID\\LxGroup.mdb"), 0u);
    platform::Sleep(60'000);
    EXPECT_THAT(Blanked(1, id), ElementsAre("Sign2 blank"));
}

TEST_F(Members, ObeyTheirGroupAgainWhenItsServiceIsUpdated) {
    AddComputers(3);
    const int32_t id = AddGroup(2, 3);
    ASSERT_TRUE(Control(1).StartGroup(id));
    // Ends the groups on their members but leaves them among those to be connected, unlike
    // StopGroup. The next check has no wait before it, so the members must have been told by the
    // time this returns.
    Groups(1).EndServedGroups([] {});
    EXPECT_EQ(Groups(3).GetGroupCount(), 0);
    Restart(1);
    platform::Sleep(10'000);
    EXPECT_THAT(Blanked(1, id), ElementsAre("Sign2 blank", "Sign3 blank"));
}

TEST_F(Members, HoldUpOneGroupAtMostWhileTheyAreOff) {
    AddComputers(2);
    network.Split({HostOf(2)});
    const int64_t start = platform::Ticks();
    for (int i = 0; i < 10; ++i) EXPECT_TRUE(Control(1).Connect(AddGroup(1, 2)));
    Groups(1).EndServedGroups([] {});
    // Ending a group waits up to a second for silent computers. Ten groups in turn would take
    // about ten seconds; less than three shows that a computer found silent is not waited for each
    // time.
    EXPECT_LT(platform::Ticks() - start, 3 * platform::kTicksPerSecond);
}

// Sign9 leaves the group while its computer is cut off and the server restarts. Computer 2 still
// has the old list with both signs, and must take over the new one when it is back.
TEST_F(Members, LeaveOutSignsThatWereTakenOutMeanwhile) {
    AddComputers(2);
    const int32_t id = AddGroup(2, 2);
    CLxFileGroup database(false);
    int32_t other = 0;
    ASSERT_TRUE(database.AddSign({.name = "Sign9", .machine = "Computer2", .address = HostText(HostOf(2))}, &other));
    ASSERT_TRUE(database.AddMember(id, other, LX_MEMBER_SIGN));
    ASSERT_TRUE(Control(1).StartGroup(id));
    EXPECT_THAT(Blanked(1, id), ElementsAre("Sign2 blank", "Sign9 blank"));

    network.Split({HostOf(2)});
    Groups(1).EndServedGroups([] {});
    ASSERT_TRUE(database.DeleteMember(id, other, LX_MEMBER_SIGN));
    Restart(1);
    platform::Sleep(10'000);
    network.Join();
    platform::Sleep(7000);
    EXPECT_THAT(Blanked(1, id), ElementsAre("Sign2 blank"));
}

// Computer 3 was never reached and may know the group from earlier, so the port is expected to be
// the same after the restart.
TEST_F(Members, FindTheirGroupWhereItWasAfterAPowerFailureThoughOneIsAway) {
    AddComputers(3);
    const int32_t id = AddGroup(2, 3);
    network.Split({HostOf(3)});
    ASSERT_TRUE(Control(1).StartGroup(id));
    const uint16_t port = Groups(1).GetPortOfGroup(id);
    platform::Sleep(10'000);
    Restart(1);
    platform::Sleep(10'000);
    EXPECT_EQ(Groups(1).GetPortOfGroup(id), port);
}

// Unlike above, computer 3 has no sign left in the group, so no new invitation will correct it. It
// must be sent away instead, and until then must not act on commands for the others.
TEST_F(Members, ObeyNoGroupThatTheyWereTakenOutOfWhileTheyWereAway) {
    AddComputers(3);
    const int32_t id = AddGroup(2, 2);
    CLxFileGroup database(false);
    int32_t other = 0;
    ASSERT_TRUE(database.AddSign({.name = "Sign3", .machine = "Computer3", .address = HostText(HostOf(3))}, &other));
    ASSERT_TRUE(database.AddMember(id, other, LX_MEMBER_SIGN));
    ASSERT_TRUE(Control(1).StartGroup(id));
    network.Split({HostOf(3)});
    ASSERT_TRUE(database.DeleteMember(id, other, LX_MEMBER_SIGN));
    Groups(1).EndServedGroups([] {});
    Restart(1);
    platform::Sleep(10'000);
    network.Join();
    EXPECT_THAT(Blanked(1, id), ElementsAre("Sign2 blank"));
    platform::Sleep(4000);
    EXPECT_EQ(Groups(3).GetGroupCount(), 0);
}

// After a restart the groups of a server have the ports of each other.
TEST_F(Members, ObeyNoOtherGroupThanTheirSignsAreIn) {
    AddComputers(2);
    const int32_t one = AddGroup({{2, "Sign1"}}), two = AddGroup({{2, "Sign2"}});
    ASSERT_TRUE(Control(1).StartGroup(two));
    ASSERT_TRUE(Control(1).StartGroup(one));
    network.Split({HostOf(2)});
    Restart(1);
    platform::Sleep(10'000);
    network.Join();
    platform::Sleep(20'000);
    EXPECT_THAT(Blanked(1, one), ElementsAre("Sign1 blank"));
    EXPECT_THAT(Blanked(1, two), ElementsAre("Sign2 blank"));
}

// Five signs share one computer that comes back while many packets are lost. Knowing some of them
// is not enough: the server has to notice what is missing and invite again until all five obey.
TEST_F(Members, TakePartWithAllTheirSignsThoughInvitationsAreLost) {
    AddComputers(2);
    const int32_t id = AddGroup({{2, "Sign1"}, {2, "Sign2"}, {2, "Sign3"}, {2, "Sign4"}, {2, "Sign5"}});
    ASSERT_TRUE(Control(1).StartGroup(id));
    network.SetFaults({.lost = 300});
    Restart(2);
    platform::Sleep(20'000);
    network.SetFaults({});
    platform::Sleep(20'000);
    EXPECT_EQ(Blanked(1, id).size(), 5u);
}

TEST_F(Members, HaveRoomForOthersThanAStranger) {
    AddComputers(3);
    // Computer 3 invites computer 2 to 150 ports, 8000 to 8149. However many of these it accepts,
    // there must be room left for the group of another server.
    for (uint16_t port = 8000; port < 8150; ++port) {
        platform::ByteWriter invitation;
        invitation.Write(port);
        WriteTexts(invitation, {"225.6.7.8", "Sign2"});
        Control(3).SendTo(HostOf(2), kJoinGroup, invitation.Data());
    }
    platform::Sleep(1000);
    const int32_t id = AddGroup(2, 2);
    ASSERT_TRUE(Control(1).StartGroup(id));
    EXPECT_THAT(Blanked(1, id), ElementsAre("Sign2 blank"));
}

// None of the four addresses can lead to a computer. The group starts nevertheless, each member is
// logged once and counted as failed, and sending files finds nobody to send to.
TEST_F(ControlChannel, MissesMembersWithoutAnAddress) {
    AddComputers(2);
    CLxFileGroup database(false);
    int32_t group = 0;
    ASSERT_TRUE(database.AddGroup({.name = "Group"}, &group));
    for (const char* address : {"", "0.0.0.0", "255.255.255.255", "hall"}) {
        int32_t sign = 0;
        ASSERT_TRUE(database.AddSign({std::string("Sign") + address, "Hall", address}, &sign));
        ASSERT_TRUE(database.AddMember(group, sign, LX_MEMBER_SIGN));
    }
    EXPECT_TRUE(Control(1).StartGroup(group));
    platform::Sleep(4000);
    // Neither number can be negative, so a sum of 0 says that both are 0.
    EXPECT_EQ(Groups(1).GetFirstGroup()->GetSignList().size() + Groups(2).GetGroupCount(), 0u) << "nobody has them";
    EXPECT_EQ(LogLines("1\t1\tInvalid address").size(), 4u);
    const GroupPointer served = Groups(1).FindServedGroupById(group);
    EXPECT_EQ(served->Failures(0).size(), 4u);
    EXPECT_EQ(served->SendFiles(FileOf(1), 0), 0);
    platform::Sleep(5000);
    EXPECT_EQ(served->SendFiles(FileOf(1), 0), 0) << "the first files still wait for them";
}

TEST_F(ControlChannel, CollectsTheSignsOfAllComputers) {
    AddComputers(3);
    platform::Sleep(1000);
    EXPECT_EQ(Control(1).EnumSigns(2, 80, LX_MONO1, 1000),
              "10.0.0.1\tComputer1\tSign2\n10.0.0.2\tComputer2\tSign2\n10.0.0.3\tComputer3\tSign2");
    // Each line has 24 characters. Two with the break between them take 49, a third would make it
    // 74, so with room for 60 two whole lines are given and none is cut.
    EXPECT_EQ(Control(1).EnumSigns(2, 80, LX_MONO1, 60), "10.0.0.1\tComputer1\tSign2\n10.0.0.2\tComputer2\tSign2");
    // No sign has 9 rows, but computers without a match still get a line. It has 19 characters; a
    // second would need 39 and have no room in 30.
    EXPECT_EQ(Control(1).EnumSigns(9, 80, LX_MONO1, 30), "10.0.0.1\tComputer1\t");
}

}  // namespace

}  // namespace groupservice
