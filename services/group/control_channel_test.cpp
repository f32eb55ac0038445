#include "services/group/control_channel.h"

#include <gmock/gmock.h>

#include "services/group/group_testing.h"

namespace groupservice {

namespace {

using testing::ElementsAre;

class ControlChannel : public GroupNetworkTest {
protected:
    CGsControlChannel& Control(int computer) { return *computers[computer - 1]->groups->GetControlStack(); }
    CGsGroupManager& Groups(int computer) { return *computers[computer - 1]->groups; }
};

TEST_F(ControlChannel, InvitesMembersAndLetsThemGo) {
    AddComputers(3);
    const int32_t id = AddGroup(1, 3);
    ASSERT_TRUE(Control(1).StartGroup(id));
    EXPECT_TRUE(Control(1).StartGroup(id)) << "it is connected already";
    EXPECT_EQ(Groups(1).GetPortOfGroup(id), 7001) << "the control channel has the first port";
    EXPECT_EQ(Groups(1).GetFirstGroup()->GetMode(), LX_GROUP_SERVER_AND_CLIENT);
    const GroupPointer member = Groups(3).GetFirstGroup();
    ASSERT_TRUE(member);
    EXPECT_EQ(member->GetMode(), LX_GROUP_CLIENT);
    EXPECT_THAT(member->GetSignList(), ElementsAre("Sign3"));
    EXPECT_FALSE(Groups(3).IsGroupConnected(id)) << "only its server knows its number";

    Control(1).StopGroup(7001);
    platform::Sleep(1000);
    for (int i = 1; i <= 3; ++i) EXPECT_EQ(Groups(i).GetGroupCount(), 0) << i;
    EXPECT_EQ(LogLines("2\tTERMINATE GROUP\t0\t0\tSUCCESS").size(), 3u);
    EXPECT_FALSE(member->BlankSign()) << "whoever still holds it does no harm";
}

TEST_F(ControlChannel, ReachesEverybodyOnABadNetwork) {
    AddComputers(50);
    const int32_t id = AddGroup(1, 50);
    network.SetFaults({.lost = 50, .repeated = 100, .late = 100});
    EXPECT_EQ(std::ranges::count(Control(1).EnumSigns(1, 80, LX_MONO1, 10'000), '\n'), 49);
    ASSERT_TRUE(Control(1).StartGroup(id));
    EXPECT_EQ(Groups(1).FindServedGroupById(id)->Members().size(), 50u);
    Control(1).StopGroup(Groups(1).GetPortOfGroup(id));
    for (int i = 1; i <= 50; ++i) EXPECT_EQ(Groups(i).GetGroupCount(), 0) << i;
}

TEST_F(ControlChannel, GivesEachGroupAPortOfItsOwn) {
    AddComputers(3);
    const int32_t one = AddGroup(2, 3), two = AddGroup(2, 2), three = AddGroup(3, 3);
    platform::Thread beside("beside", [&] { EXPECT_TRUE(Control(1).StartGroup(two)); });
    EXPECT_TRUE(Control(1).StartGroup(one));
    beside.Join();
    EXPECT_TRUE(Control(2).StartGroup(three));
    EXPECT_EQ(Groups(1).GetPortOfGroup(one) + Groups(1).GetPortOfGroup(two), 7001 + 7002);
    EXPECT_EQ(Groups(2).GetPortOfGroup(three), 7003);
    EXPECT_THAT(Groups(1).GetServedPorts(), ElementsAre(7001, 7002));
}

TEST_F(ControlChannel, KeepsOwnGroupsFromOthers) {
    AddComputers(2);
    const int32_t id = AddGroup(1, 1);
    ASSERT_TRUE(Control(1).StartGroup(id));
    platform::ByteWriter invitation;
    invitation.Write(uint16_t{7001});
    WriteTexts(invitation, {"225.6.7.8", "Sign9"});
    Control(2).SendTo(HostOf(1), kJoinGroup, invitation.Data());
    Control(2).StopGroup(7001);
    platform::Sleep(1000);
    EXPECT_TRUE(Groups(1).IsGroupConnected(id));
    EXPECT_THAT(Groups(1).GetFirstGroup()->GetSignList(), ElementsAre("Sign1"));
}

TEST_F(ControlChannel, SkipsMembersWithoutAnAddress) {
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
    EXPECT_EQ(Groups(2).GetGroupCount(), 0);
    EXPECT_EQ(LogLines("1\t1\tInvalid address").size(), 4u);
}

TEST_F(ControlChannel, CollectsTheSignsOfAllComputers) {
    AddComputers(3);
    EXPECT_EQ(Control(1).EnumSigns(2, 80, LX_MONO1, 1000),
              "10.0.0.1\tComputer1\tSign2\n10.0.0.2\tComputer2\tSign2\n10.0.0.3\tComputer3\tSign2");
    EXPECT_EQ(Control(1).EnumSigns(2, 80, LX_MONO1, 60), "10.0.0.1\tComputer1\tSign2\n10.0.0.2\tComputer2\tSign2");
    EXPECT_EQ(Control(1).EnumSigns(9, 80, LX_MONO1, 30), "10.0.0.1\tComputer1\t");
}

}  // namespace

}  // namespace groupservice
