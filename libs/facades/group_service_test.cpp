/*
 * Runs a scripted group service in a process of its own and calls it through the facade, so that
 * parameters and replies really travel between processes. Handlers that return a bool compare what
 * arrived with fixed values, and a false one makes the facade's call fail; an expected true
 * therefore shows that the parameters came through unchanged. The last test kills the service and
 * starts another to see how the facade fails and recovers. Values in the script and in the tests
 * belong together and have to be changed together.
 */
#include "libs/facades/group_service.h"

#include <cstring>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/base/text.h"
#include "platform/link/call_server.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace {

using namespace groupclient;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr Long kServed = 3;  // the one group that is connected

// A group service that does what is written here. Commands succeed with the parameters that the tests give.
class ScriptedGroups : public platform::CallServer {
public:
    // Handlers without a result let the call succeed and speak through their output parameters.
    // This is how the script plays replies such as "no further group", which are not errors of the
    // call.
    ScriptedGroups() : CallServer(kGroupService) {
        Answer(lxgsPing, [] {});
        Answer(lxgsTestService, [](OutBytes& text) { return text.SetText("0123456789 LXGS.EXE TEST SUCCESSFUL"); });
        Answer(lxgsConnectGroup, [](Long group) { return group == kServed; });
        Answer(lxgsDisconnectGroup, [](Long group) { return group == kServed; });
        Answer(lxgsIsGroupConnected, [](Long group, Long& isConnected) { isConnected = group == kServed; });
        Answer(lxgsGetConnectedGroupCount, [](Long& count) { count = 2; });
        // The name of 600 letters shows that a long list of signs arrives whole.
        Answer(lxgsGetFirstConnectedGroupStatus, [](Long& port, Long& group, Long& mode, OutBytes& signs, Long& found) {
            port = 50000, group = kServed, mode = LX_GROUP_SERVER_AND_CLIENT, found = 1;
            signs.SetText(std::string(600, 'M') + "\tNorth");
        });
        // The call succeeds and even sets a port; only `found` tells that there is no further
        // group. The facade has to go by it.
        Answer(lxgsGetNextConnectedGroupStatus,
               [](Long& port, Long&, Long&, OutBytes&, Long& found) { port = 1, found = -1; });
        // For any other size or colour the list stays empty and the call still succeeds, which
        // GetAvailableSignList has to report as false.
        Answer(lxgsEnumSigns, [](Long rows, Long columns, Long color, OutBytes& computers) {
            if (rows == 16 && columns == 80 && color == LX_TRI3)
                computers.SetText("10.0.0.7\tHall\tMain\tNorth\n10.0.0.8\tGate\tSouth\n");
        });

        Answer(lxgsBlankSign, [](Long group) { return group == kServed; });
        Answer(lxgsStopSequence, [](Long group) { return group == kServed; });
        // The tests pass names such as LX_DIM_MANUAL_LEVEL, while the script compares plain
        // numbers. A changed enumerator would thus be noticed here, as it would by a service that
        // still uses the old number.
        Answer(lxgsDimSign, [](Long, Long mode, Long level) { return mode == 5 && level == 99; });
        Answer(lxgsPlaySequence, [](Long, Long mode, Long count, Text library, Text file) {
            return mode == 4 && count == 2 && library == "News" && file == "Intro.SQX";
        });
        Answer(lxgsSelectFrame, [](Long, Long frame) { return frame == 6; });
        Answer(lxgsPlaySchedule, [](Long, Text library, Text file) { return library == "News" && file == "Week.SDX"; });
        Answer(lxgsEndSchedule, [](Long group) { return group == kServed; });
        Answer(lxgsSetWindowState, [](Long, Long window, Long open, Long row, Long column) {
            return window == 2 && open == 1 && row == 3 && column == 9;
        });
        // The data has a zero byte in its middle. The length of 3 is given because a plain literal
        // would end at that zero, and the comparison fails if anything on the way cuts the data
        // there.
        Answer(lxgsSendRTD, [](Long, Long input, Bytes data, Long offset) {
            return input == 1 && data == std::string_view("a\0b", 3) && offset == 5;
        });
        Answer(lxgsSetSystemTime, [](Long, Short year, Short month, Short dayOfWeek, Short day, Short hour,
                                     Short minute, Short second, Short milliseconds) {
            return year == 2001 && month == 5 && dayOfWeek == 2 && day == 22 && hour == 13 && minute == 14 &&
                   second == 15 && milliseconds == 16;
        });

        // Another group gets a successful call with `found` at 0. In the reply for kServed the
        // second line has only two of the six fields, so the facade has to fill up the rest.
        Answer(lxgsGetFileStatus, [](Long group, Text files, Long flags, OutBytes& lines, Long& found) {
            found = group == kServed;
            if (files == "C:\\A.SQX\tC:\\B.SQX\t" && flags == 1)
                lines.SetText("3\tHall\t10.0.0.7\tNews\tA.SQX\n5\tGate\n");
        });
        // The slot goes in and out. When the parameters don't match it isn't touched, and the -1
        // that SendFile put there comes back.
        Answer(lxgsSendFile, [](Long group, Text files, Long flags, InOut<Long> slot) {
            if (group == kServed && files == "C:\\A.SQX\t" && flags == 2) *slot = 0;
        });
        Answer(lxgsCancelSendFile, [](Long, Long slot, Long) { return slot == 0; });
        // An unsuitable name is answered with -1 in a successful call, which the facade turns into
        // 0.
        Answer(lxgsSetUpPipeMessaging,
               [](Long, Text name, Long& pipe) { pipe = name == "\\\\.\\pipe\\pipe_group3" ? 77 : -1; });
        Answer(lxgsClosePipeMessaging, [](Long, Long pipe) { return pipe == 77; });

        Answer(lxgsFindMemberOpen, [](Long group, Long& search) { search = group == kServed ? 9 : 0; });
        // Both ways to list members share this handler and its count, so a search yields two
        // records in all, whichever procedure asks. A wrong search number fails before the count
        // is lowered.
        const auto next = [this](Long search, OutBytes& member) {
            tag_LX_GRP_MEMBER_DATA data;
            SetFieldText(data.name, "Main");
            data.rows = 16;
            // Fills the field to its last byte, with no terminator, so that reading it as text
            // depends on the one that ReadMember sets.
            std::memset(data.address, '1', sizeof data.address);
            return search == 9 && m_members-- > 0 && member.SetBytes({&data, sizeof data});
        };
        Answer(lxgsFindNextMember, next);
        Answer(lxgsFindNextSignMember, next);
        Answer(lxgsFindMemberClose, [](Long search) { return search == 9; });
        Answer(lxgsGetFirstGroupID, [](Long& group) { group = kServed; });
        // The end of the groups is a negative number and not a failed call.
        Answer(lxgsGetNextGroupID, [](Long& group) { group = -1; });
        Answer(lxgsClearGroupLogMMF, [] {});
    }

private:
    int m_members = 2;
};

// The service answers only while `groups` exists, so the process rests inside this function. A
// failed start ends it with 1 instead.
int Serve() {
    ScriptedGroups groups;
    if (groups.Start()) return 1;
    platform::OtherProcess::Rest();
}

class GroupFacade : public testing::Test {
protected:
    // The connection outlives m_groups because it belongs to the process. Without this a later
    // test could begin connected, and the last one expects that it doesn't.
    ~GroupFacade() override { m_groups.DisconnectService(); }

    platform::TestRoot m_root;
    platform::OtherProcess m_service{Serve};
    CLxCmnGS m_groups;
};

// Nothing connects beforehand: the first command does so by way of Ask. Group 4 is refused by the
// script and shows that a refusal arrives as false.
TEST_F(GroupFacade, CommandsGoAsTheyAreGiven) {
    EXPECT_TRUE(m_groups.ConnectGroup(kServed));
    EXPECT_FALSE(m_groups.ConnectGroup(4));
    EXPECT_TRUE(m_groups.BlankSign(kServed));
    EXPECT_TRUE(m_groups.StopSequence(kServed));
    EXPECT_TRUE(m_groups.DimSign(kServed, LX_DIM_MANUAL_LEVEL, 99));
    EXPECT_TRUE(m_groups.PlaySequence(kServed, LX_PLAY_NUM_TIMES, 2, "News", "Intro.SQX"));
    EXPECT_TRUE(m_groups.SelectFrame(kServed, 6));
    EXPECT_TRUE(m_groups.PlaySchedule(kServed, "News", "Week.SDX"));
    EXPECT_TRUE(m_groups.EndSchedule(kServed));
    EXPECT_TRUE(m_groups.SetWindowState(kServed, 2, true, 3, 9));
    EXPECT_TRUE(m_groups.SendRTD(kServed, 1, Bytes("a\0b", 3), 5));
    // Month 4 and year 101 have to reach the script as 5 and 2001; the other parts arrive as they
    // are here.
    const std::tm time{.tm_sec = 15,
                       .tm_min = 14,
                       .tm_hour = 13,
                       .tm_mday = 22,
                       .tm_mon = 4,
                       .tm_year = 101,
                       .tm_wday = 2,
                       .tm_yday = 0,
                       .tm_isdst = 0,
                       .tm_gmtoff = 0,
                       .tm_zone = nullptr};
    EXPECT_TRUE(m_groups.SetSystemTime(kServed, time, 16));
    EXPECT_TRUE(m_groups.ClearGroupLogMMF());
    EXPECT_TRUE(m_groups.DisconnectGroup(kServed));
}

TEST_F(GroupFacade, ListsGroupsMembersAndSigns) {
    EXPECT_TRUE(m_groups.IsGroupConnected(kServed));
    EXPECT_FALSE(m_groups.IsGroupConnected(4));
    EXPECT_EQ(m_groups.GetConnectedGroupCount(), 2);
    int32_t port = 0, group = 0;
    LX_GROUP_MODE mode = LX_GROUP_SERVER;
    std::vector<std::string> signs, lines;
    ASSERT_TRUE(m_groups.GetFirstConnectedGroupStatus(port, group, mode, signs));
    EXPECT_EQ(port, 50000);
    EXPECT_EQ(group, kServed);
    EXPECT_EQ(mode, LX_GROUP_SERVER_AND_CLIENT);
    EXPECT_THAT(signs, ElementsAre(std::string(600, 'M'), "North"));
    // The script has set a port by now, but its `found` of -1 makes this false.
    EXPECT_FALSE(m_groups.GetNextConnectedGroupStatus(port, group, mode, signs));

    EXPECT_FALSE(m_groups.GetAvailableSignList(7, 80, LX_TRI3, lines));
    ASSERT_TRUE(m_groups.GetAvailableSignList(16, 80, LX_TRI3, lines));
    ASSERT_EQ(lines.size(), 2u);
    std::string machine, address;
    // ParseMachineListing only adds signs, and the two names from the group status are still in
    // the list.
    signs.clear();
    CLxCmnGS::ParseMachineListing(lines[0], machine, address, signs);
    EXPECT_EQ(machine, "Hall");
    EXPECT_EQ(address, "10.0.0.7");
    EXPECT_THAT(signs, ElementsAre("Main", "North"));
    // A line with nothing but an address replaces the address and leaves "Hall" from the line
    // before.
    CLxCmnGS::ParseMachineListing("10.0.0.9", machine, address, signs);
    EXPECT_EQ(machine + address, "Hall10.0.0.9");

    EXPECT_TRUE(m_groups.GetFirstGroupID(group));
    EXPECT_FALSE(m_groups.GetNextGroupID(group));
    EXPECT_EQ(m_groups.FindMemberOpen(4), 0);
    const int32_t search = m_groups.FindMemberOpen(kServed);
    tag_LX_GRP_MEMBER_DATA member;
    ASSERT_TRUE(m_groups.FindNextMember(search, member));
    EXPECT_STREQ(member.name, "Main");
    EXPECT_EQ(member.rows, 16u);
    // The field arrived full of ones; its last byte became the terminator, so 20 of them remain.
    EXPECT_EQ(member.address, std::string(20, '1'));
    EXPECT_TRUE(m_groups.FindNextSignMember(search, member));
    // One record went to each procedure above, which uses up the two that the script has.
    EXPECT_FALSE(m_groups.FindNextMember(search, member));
    EXPECT_TRUE(m_groups.FindMemberClose(search));
}

TEST_F(GroupFacade, SendsFilesAndTellsHowTheyStand) {
    // Begins with one record, to show that a successful call without results empties the list.
    std::vector<tag_LX_GRP_FILE_STATUS> records(1);
    EXPECT_TRUE(m_groups.GetFileStatus(4, {}, 0, records));
    EXPECT_THAT(records, IsEmpty());
    ASSERT_TRUE(m_groups.GetFileStatus(kServed, {"C:\\A.SQX", "C:\\B.SQX"}, 1, records));
    ASSERT_EQ(records.size(), 2u);
    // The state is a set of bits: 3 and 5 in the script share the one for an existing file and
    // differ in the other.
    EXPECT_EQ(records[0].state, LX_GROUP_FILE_EXISTS | LX_GROUP_FILE_OLDER);
    EXPECT_EQ(records[0].machine + records[0].address + records[0].library + records[0].file, "Hall10.0.0.7NewsA.SQX");
    EXPECT_EQ(records[1].state, LX_GROUP_FILE_EXISTS | LX_GROUP_FILE_NEWER);
    // The short line gives an empty address and file, so only the machine is left in the sum.
    EXPECT_EQ(records[1].machine + records[1].address + records[1].file, "Gate");

    // 0 is the first slot and a success; only -1 means that nothing is being sent.
    EXPECT_EQ(m_groups.SendFile(kServed, {"C:\\A.SQX"}, 2), 0);
    EXPECT_EQ(m_groups.SendFile(4, {"C:\\A.SQX"}, 2), -1);
    EXPECT_TRUE(m_groups.CancelSendFile(kServed, 0));
    EXPECT_EQ(m_groups.SetUpPipeMessaging(kServed, "\\\\.\\pipe\\pipe_group3"), 77);
    EXPECT_EQ(m_groups.SetUpPipeMessaging(kServed, "C:\\A.SQX"), 0);
    EXPECT_TRUE(m_groups.ClosePipeMessaging(kServed, 77));
}

TEST_F(GroupFacade, TheConnectionComesBackByItself) {
    std::string text;
    // IsConnected pings without connecting, so it is false here. TestService connects by itself.
    EXPECT_FALSE(m_groups.IsConnected());
    EXPECT_TRUE(m_groups.TestService(text));
    EXPECT_EQ(text, "0123456789 LXGS.EXE TEST SUCCESSFUL");
    { CLxCmnGS().TestService(text); }
    // The temporary object is gone, but the connection it used is still there.
    EXPECT_TRUE(m_groups.IsConnected());
    EXPECT_TRUE(m_groups.BlankSign(kServed));

    m_service.Kill();
    int32_t group = 0;
    // With the service gone, each operation has to give its own value for failure: false, a count
    // or search of 0, or a slot of -1.
    EXPECT_FALSE(m_groups.BlankSign(kServed));
    EXPECT_FALSE(m_groups.ConnectService());
    EXPECT_FALSE(m_groups.TestService(text));
    EXPECT_FALSE(m_groups.IsGroupConnected(kServed));
    EXPECT_EQ(m_groups.GetConnectedGroupCount(), 0);
    EXPECT_FALSE(m_groups.GetFirstGroupID(group));
    EXPECT_EQ(m_groups.SendFile(kServed, {"C:\\A.SQX"}, 2), -1);
    EXPECT_EQ(m_groups.SetUpPipeMessaging(kServed, "\\\\.\\pipe\\pipe_group3"), 0);
    EXPECT_EQ(m_groups.FindMemberOpen(kServed), 0);

    // A new process takes the place of the old one, and the next command has to reach it without a
    // call to ConnectService.
    platform::OtherProcess again(Serve);
    EXPECT_TRUE(m_groups.BlankSign(kServed));
}

}  // namespace
