/*
 * Runs the editor, the arrival of several members and the byte format of members. The fixture
 * works on a database below a TestRoot and counts the editor's callbacks, so the tests see what
 * was stored as well as how often it was told.
 */
#include "libs/commondlg/groups/group_editor.h"

#include <gmock/gmock.h>

#include "platform/base/bytes.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace {

using testing::ElementsAre;

// The color keeps its default, which has to match LX_MONO1 for these members to fit the groups
// that Add makes. Groups get a machine and an address here too, which lets the last test see them
// dropped.
GroupMember MakeMember(const char* name, LxMemberType type = LX_MEMBER_SIGN, uint32_t rows = 16) {
    GroupMember member{.type = type, .rows = rows, .columns = 80};
    SetFieldText(member.name, name);
    SetFieldText(member.machine, "Tower");
    SetFieldText(member.address, "10.0.0.7");
    return member;
}

class GroupEditorTest : public testing::Test {
protected:
    int32_t Add(const char* name, uint32_t rows = 16) {
        EXPECT_TRUE(editor.AddGroup({name, rows, 80, LX_MONO1}));
        int32_t id = -1;
        // Reads the number through a second database object, which shows that the group was stored
        // and isn't just held by the editor.
        CLxFileGroup().GetGroupInfo({name, rows, 80, LX_MONO1}, id);
        return id;
    }
    std::vector<std::string> Names(int32_t group) {
        std::vector<std::string> names;
        for (const GroupMember& member : editor.Members(group)) names.emplace_back(FieldText(member.name));
        return names;
    }

    platform::TestRoot root;
    const platform::Error folder = platform::MakeFolder("C:\\ORVID");
    int changes = 0;
    // Declared last, so that the folder exists and `changes` has its value before the editor is
    // constructed.
    GroupEditor editor{[this] { ++changes; }};
};

TEST_F(GroupEditorTest, KeepsEachMemberOnceAndNoGroupInItself) {
    platform::Answers answers;
    const int32_t lobby = Add("Lobby"), hall = Add("Hall");
    EXPECT_FALSE(editor.AddGroup({"LOBBY", 16, 80, LX_MONO1}));
    EXPECT_FALSE(editor.HasChanged()) << "connected groups have the members that they had";
    GroupMember sign = MakeMember("Main"), inner = MakeMember("Hall", LX_MEMBER_GROUP),
                outer = MakeMember("Lobby", LX_MEMBER_GROUP), unknown = MakeMember("Court", LX_MEMBER_GROUP);
    EXPECT_TRUE(editor.AddMember(lobby, sign, false));
    EXPECT_FALSE(editor.AddMember(lobby, sign, false));
    EXPECT_TRUE(editor.AddMember(lobby, inner, false));
    // Lobby holds Hall by now, so this would close a circle. FindGroup succeeds and the database
    // refuses the member.
    EXPECT_FALSE(editor.AddMember(hall, outer, false));
    EXPECT_FALSE(editor.AddMember(hall, unknown, false));
    EXPECT_TRUE(editor.AddMember(hall, unknown, true));
    EXPECT_THAT(Names(lobby), ElementsAre("Main", "Hall"));
    // Two groups made, then Main and Hall into Lobby and Court into Hall. Court being made on the
    // way adds no call of its own.
    EXPECT_EQ(changes, 5);
    EXPECT_TRUE(editor.HasChanged());
    EXPECT_EQ(answers.Texts().size(), 2u);

    const std::vector<GroupEditor::Group> groups = editor.Groups();
    ASSERT_EQ(groups.size(), 3u);
    // Sorted by name, the top level is Court, Hall, Lobby. Main is a sign and has no place in this
    // tree.
    EXPECT_EQ(groups[2].name, "Lobby");
    ASSERT_EQ(groups[2].groups.size(), 1u);
    EXPECT_EQ(groups[2].groups[0].groups[0].name, "Court");

    EXPECT_TRUE(editor.RemoveMember(lobby, sign));
    EXPECT_FALSE(editor.RemoveMember(lobby, sign));
    EXPECT_TRUE(editor.DeleteGroup(hall));
    // Main went by RemoveMember, and Hall left Lobby when the group itself was deleted.
    EXPECT_THAT(Names(lobby), ElementsAre());
}

TEST_F(GroupEditorTest, TakesWhatArrivesUntilSomethingIsOfAnotherKind) {
    platform::Answers answers;
    const int32_t group = Add("Lobby");
    GroupArrival arrival(editor, group, "Could not paste %s!  Invalid data.", true);
    std::vector<bool> taken;
    for (GroupMember member :
         {MakeMember("A"), MakeMember("A"), MakeMember("B"), MakeMember("C", LX_MEMBER_SIGN, 8), MakeMember("D")})
        taken.push_back(arrival.Add(member));
    // The second A is refused as a member already, yet B still comes in. C has 8 rows where the
    // group has 16 and ends the arrival; D would fit but is refused without a second warning.
    EXPECT_THAT(taken, ElementsAre(true, false, true, false, false));
    EXPECT_THAT(answers.Texts(), ElementsAre("Could not paste C!  Invalid data."));
}

TEST(GroupMembers, TravelBetweenPrograms) {
    const std::string longest(260, 'n');
    const std::string bytes = WriteMembers({MakeMember(longest.c_str()), MakeMember("Hall", LX_MEMBER_GROUP)});
    EXPECT_EQ(bytes.size(), 4 + 2 * 568u);
    const std::vector<GroupMember> read = ReadMembers(bytes);
    ASSERT_EQ(read.size(), 2u);
    EXPECT_EQ(FieldText(read[0].name), longest);
    EXPECT_EQ(FieldText(read[0].address), "10.0.0.7");
    EXPECT_EQ(FieldText(read[1].machine), "") << "a group has none";

    // -1 and 0 are not counts of anything, and 3 and 1 << 30 exceed the two records that follow.
    for (int32_t count : {-1, 0, 3, 1 << 30}) {
        std::string damaged = bytes;
        platform::Store(damaged.data(), count);
        EXPECT_TRUE(ReadMembers(damaged).empty()) << count;
    }
    EXPECT_TRUE(ReadMembers("xy").empty());
    std::string unended = bytes;
    // Overwrites the whole first record, leaving no terminator in it; the name must still end at
    // its field's 260 characters.
    std::fill_n(unended.begin() + 4, 568, 'x');
    EXPECT_EQ(FieldText(ReadMembers(unended)[0].name).size(), 260u);
}

}  // namespace
