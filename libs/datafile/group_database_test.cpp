/*
 * Drives the database of signs and groups through its public calls: lookup, nested membership,
 * loops, deletion, numbering, replacement of the file, sole ownership, repair, and use by several
 * processes. The fixture makes the folder, catches prompts in a list and holds a writeable
 * m_groups; its helpers add rows and walk members, so that a test mostly compares names.
 * Messages() also empties the list, so each check of it covers just the prompts since the former
 * one. Tests that need a second view construct their own reader or owner on the same file. The
 * last test needs no file and feeds paths to a parser.
 */
#include "libs/datafile/group_database.h"

#include <gmock/gmock.h>

#include "libs/datafile/registry.h"
#include "platform/base/bytes.h"
#include "platform/base/prompt.h"
#include "platform/files/file.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace {

using platform::Database;
using platform::DbOpen;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr char kPath[] = "C:\\ORVID\\LxGroup.mdb";
constexpr char kLoop[] = "Error adding group!  A group cannot be added to itself. (recursive group include)";

// A computer whose folder is made in the constructor, so that it is there for members declared
// after it.
struct ComputerWithFolder : platform::TestRoot {
    ComputerWithFolder() { EXPECT_EQ(platform::MakeFolder("C:\\ORVID"), 0u); }
};

class GroupDatabase : public testing::Test {
protected:
    // Runs after all members are constructed, so m_messages is ready for the first prompt. Giving
    // back the preset answers each prompt without a person.
    GroupDatabase() {
        m_formerHook = platform::SetPromptHook([this](const platform::Prompt& prompt) {
            m_messages.push_back(prompt.text);
            return prompt.preset;
        });
    }
    // The hook holds `this`, so the former one has to be back before m_messages is destroyed.
    ~GroupDatabase() override { platform::SetPromptHook(m_formerHook); }

    std::vector<std::string> Messages() { return std::exchange(m_messages, {}); }

    int32_t Sign(const std::string& name) {
        int32_t id = 0;
        EXPECT_TRUE(m_groups.AddSign({name, "North", "10.0.0.7", 16, 80, LX_TRI3}, &id));
        return id;
    }
    // Signs are added before groups, and walks give members in the order of adding. A test that
    // wants a sign behind a group adds it afterwards with AddMember.
    int32_t Group(const std::string& name, std::initializer_list<int32_t> signs = {},
                  std::initializer_list<int32_t> groups = {}) {
        int32_t id = 0;
        EXPECT_TRUE(m_groups.AddGroup({name, 16, 80, LX_TRI3}, &id));
        for (int32_t sign : signs) EXPECT_TRUE(m_groups.AddMember(id, sign, LX_MEMBER_SIGN));
        for (int32_t group : groups) EXPECT_TRUE(m_groups.AddMember(id, group, LX_MEMBER_GROUP));
        return id;
    }
    // Takes the step as a pointer to a method, so that one loop serves both kinds of walk. The
    // second close has to fail: a search number is good for one close.
    std::vector<std::string> Walk(int32_t group, bool (CLxFileGroup::*next)(uint32_t, tag_LX_GRP_MEMBER_DATA&)) {
        std::vector<std::string> names;
        const uint32_t search = m_groups.FindMemberOpen(group);
        for (tag_LX_GRP_MEMBER_DATA member; (m_groups.*next)(search, member);) names.emplace_back(member.name);
        EXPECT_TRUE(m_groups.FindMemberClose(search));
        EXPECT_FALSE(m_groups.FindMemberClose(search));
        return names;
    }
    std::vector<std::string> Members(int32_t group) { return Walk(group, &CLxFileGroup::FindNextMember); }
    std::vector<std::string> Signs(int32_t group) { return Walk(group, &CLxFileGroup::FindNextSignMember); }

    // Members are constructed in this order and destroyed in reverse, so the folder is there for
    // as long as m_groups is.
    ComputerWithFolder m_computer;
    platform::PromptHook m_formerHook;
    std::vector<std::string> m_messages;
    // With false the object may write. The default constructed readers in these tests may not.
    CLxFileGroup m_groups{false};
};

TEST_F(GroupDatabase, KeepsSignsAndGroups) {
    const CLxFileGroup::SignInfo sign = {"Bob's \"A\"", "North", "10.0.0.7", 16, 80, LX_TRI3};
    int32_t id = 0, found = 0;
    EXPECT_TRUE(m_groups.AddSign(sign, &id));
    EXPECT_TRUE(m_groups.AddGroup({"50% 'off' OR 1=1", 8, 96, LX_MONO1}));

    CLxFileGroup reader;
    CLxFileGroup::SignInfo read = sign;
    // Sign names match whatever their case, and quotes in them are plain text.
    read.name = "BOB'S \"a\"";
    EXPECT_TRUE(reader.GetSignInfo(read, found));
    EXPECT_EQ(found, id);
    EXPECT_TRUE(reader.GetSignInfo(id, read));
    EXPECT_EQ(read.name, sign.name);
    EXPECT_EQ(read.address, sign.address);
    EXPECT_EQ(read.color, LX_TRI3);
    // The name still fits, but 96 columns are not the 80 stored: a lookup by description compares
    // the size too.
    read.columns = 96;
    EXPECT_FALSE(reader.GetSignInfo(read, found));
    EXPECT_FALSE(reader.GetSignInfo(id + 1, read));

    EXPECT_TRUE(reader.GetGroupInfo({"50% 'off' OR 1=1", 8, 96, LX_MONO1}, found));
    // False means that the name is taken, here again without regard to case.
    EXPECT_FALSE(reader.IsValidGroupName("50% 'OFF' or 1=1"));
    // Pasted into a query as it stands, this text would hold for every row and the name would seem
    // taken.
    EXPECT_TRUE(reader.IsValidGroupName("' OR ''='"));
    EXPECT_THAT(Messages(), IsEmpty());

    // Three changes are refused to a reader, but just one message comes of them.
    EXPECT_FALSE(reader.AddSign(sign));
    EXPECT_FALSE(reader.AddMember(found, id, LX_MEMBER_SIGN));
    EXPECT_FALSE(reader.DeleteSign(id, true));
    EXPECT_THAT(Messages(), ElementsAre("Could not append"));
}

TEST_F(GroupDatabase, WalksThroughNestedGroups) {
    const int32_t a = Sign("A"), b = Sign("B"), c = Sign("C");
    const int32_t inner = Group("Inner", {a, b}), empty = Group("Empty"), outer = Group("Outer", {}, {empty, inner});
    EXPECT_TRUE(m_groups.AddMember(outer, c, LX_MEMBER_SIGN));
    // The same sign a second time in the same group is refused.
    EXPECT_FALSE(m_groups.AddMember(outer, c, LX_MEMBER_SIGN));
    EXPECT_THAT(Members(outer), ElementsAre("Empty", "Inner", "C"));
    // Nested groups are replaced by their signs where they stand: Empty gives none, Inner gives A
    // and B, then comes C.
    EXPECT_THAT(Signs(outer), ElementsAre("A", "B", "C"));
    EXPECT_THAT(Signs(empty), IsEmpty());

    // Inner is level 1 with two signs, and levels 2 to 10 add C once each: 2 + 9 = 11. Repeated
    // signs are not merged. One more group on top puts Inner at level 11, where the walk no longer
    // goes, and 9 remain. Nobody is told about the cut.
    int32_t top = inner;
    for (int level = 2; level <= 10; ++level) top = Group("Level", {c}, {top});
    EXPECT_EQ(Signs(top).size(), 11u);
    EXPECT_EQ(Signs(Group("Too deep", {}, {top})).size(), 9u);
    EXPECT_THAT(Messages(), IsEmpty());
}

// The group service would look for the signs of such a group for ever, and remember them all.
TEST_F(GroupDatabase, WalksThroughGroupsThatHaveThemselvesComeToAnEnd) {
    const int32_t group = Group("Own", {Sign("A")});
    // Writes the rows directly, since AddMember refuses a group as its own member. The query
    // counts up from 1 until LIMIT stops it at 50 rows.
    Database database;
    ASSERT_EQ(database.Open(kPath, DbOpen::ReadWrite), 0u);
    ASSERT_EQ(database.Run("WITH RECURSIVE Row(Number) AS (SELECT 1 UNION ALL SELECT Number + 1 FROM Row LIMIT 50) "
                           "INSERT INTO MemberJoin SELECT ?, ?, 2 FROM Row",
                           {int64_t{group}, int64_t{group}}),
              0u);
    // Following all 50 links at each level would multiply the visits by 50 every time: 50, 2500,
    // 125000. The bound shows that the walk doesn't do so, without fixing the exact number.
    EXPECT_THAT(Signs(group), testing::SizeIs(testing::Lt(1000)));
}

TEST_F(GroupDatabase, CutsTextsToTheMembersRecord) {
    int32_t sign = 0;
    EXPECT_TRUE(m_groups.AddSign({std::string(300, 'n'), std::string(300, 'm'), std::string(30, '1'), 7, 80}, &sign));
    const uint32_t search = m_groups.FindMemberOpen(Group("G", {sign}));
    tag_LX_GRP_MEMBER_DATA member;
    ASSERT_TRUE(m_groups.FindNextMember(search, member));
    // std::string reads up to the closing zero, so the record has to keep one behind a text that
    // was cut: 300 characters come back as 260, and 30 of the address as 20.
    EXPECT_EQ(std::string(member.name), std::string(260, 'n'));
    EXPECT_EQ(std::string(member.machine), std::string(260, 'm'));
    EXPECT_EQ(std::string(member.address), std::string(20, '1'));
    EXPECT_EQ(member.type, LX_MEMBER_SIGN);
    EXPECT_EQ(member.id, sign);
    EXPECT_EQ(member.rows, 7u);
    EXPECT_EQ(member.columns, 80u);
}

TEST_F(GroupDatabase, HasNoLoops) {
    const int32_t first = Group("First"), empty = Group("Empty");
    // Empty stands ahead of First, so the search for a loop has to go on after a branch that ends.
    // Twelve more levels put First 13 below the top, deeper than a walk for signs goes.
    int32_t top = Group("Level", {}, {empty, first});
    for (int level = 0; level < 12; ++level) top = Group("Level", {}, {top});
    EXPECT_FALSE(m_groups.AddMember(first, first, LX_MEMBER_GROUP));
    EXPECT_FALSE(m_groups.AddMember(first, top, LX_MEMBER_GROUP));
    EXPECT_THAT(Messages(), ElementsAre(kLoop, kLoop));
    EXPECT_TRUE(m_groups.AddMember(first, top, LX_MEMBER_SIGN));  // a sign that happens to have that number
    // Top already holds First far below. A second way down to the same group is no loop.
    EXPECT_TRUE(m_groups.AddMember(top, first, LX_MEMBER_GROUP));
}

TEST_F(GroupDatabase, DeletesWithOrWithoutMemberships) {
    const int32_t a = Sign("A"), b = Sign("B"), c = Sign("C");
    const int32_t one = Group("One", {a, b, c}), two = Group("Two", {a}, {one});
    // With true the memberships go as well, so A leaves both groups.
    EXPECT_TRUE(m_groups.DeleteSign(a, true));
    EXPECT_FALSE(m_groups.DeleteSign(a, true));
    EXPECT_THAT(Members(one), ElementsAre("B", "C"));
    EXPECT_THAT(Members(two), ElementsAre("One"));

    EXPECT_TRUE(m_groups.DeleteMember(one, b, LX_MEMBER_SIGN));
    EXPECT_FALSE(m_groups.DeleteMember(one, b, LX_MEMBER_SIGN));
    // With true at the end C leaves group One although the group given is 0.
    EXPECT_TRUE(m_groups.DeleteMember(0, c, LX_MEMBER_SIGN, true));
    EXPECT_THAT(Members(one), IsEmpty());

    EXPECT_TRUE(m_groups.AddMember(one, c, LX_MEMBER_SIGN));
    // With false the membership stays behind. It names no sign any more, and the walk passes over
    // it.
    EXPECT_TRUE(m_groups.DeleteSign(c, false));
    EXPECT_NE(Sign("D"), c);  // or it would be in the group
    EXPECT_THAT(Members(one), IsEmpty());
    EXPECT_TRUE(m_groups.DeleteGroup(one, true));
    // Numbers of deleted groups aren't given again either, so an old membership can't pick up a
    // new group.
    EXPECT_NE(Group("Three"), one);
    EXPECT_THAT(Members(two), IsEmpty());
}

TEST_F(GroupDatabase, NumbersItsGroups) {
    EXPECT_EQ(m_groups.GetFirstGroupID(), -1);
    const int32_t one = Group("One"), two = Group("Two"), three = Group("Three");
    EXPECT_EQ(m_groups.GetFirstGroupID(), one);
    // Deleted between the first and the next call: the walk goes on to the following group, and at
    // the end it stays at -1 instead of starting over.
    EXPECT_TRUE(m_groups.DeleteGroup(two, true));
    EXPECT_EQ(m_groups.GetNextGroupID(), three);
    EXPECT_EQ(m_groups.GetNextGroupID(), -1);
    EXPECT_EQ(m_groups.GetNextGroupID(), -1);
}

TEST_F(GroupDatabase, LiesWhereItIsConfigured) {
    // m_groups was constructed before this, yet its next call uses the new name.
    EXPECT_TRUE(CLxRegistry::SetGrouping({.databaseName = "Other.mdb"}));
    Group("G");
    EXPECT_TRUE(platform::Exists("C:\\ORVID\\Other.mdb"));

    ASSERT_EQ(platform::WriteWhole(kPath, "A database of another kind"), 0u);
    EXPECT_TRUE(CLxRegistry::SetGrouping({.databaseName = ""}));
    EXPECT_FALSE(m_groups.AddGroup({}));
    EXPECT_FALSE(m_groups.IsOpen());
    EXPECT_FALSE(m_groups.CloseDatabase());
    const std::string message = "Could not open database for grouping!  Error opening C:\\ORVID\\LxGroup.mdb.";
    EXPECT_THAT(Messages(), ElementsAre(message, message));
    std::string bytes;
    platform::ReadWhole(kPath, bytes);
    // A file that can't be opened as a database is left as it was, not replaced by a new one.
    EXPECT_EQ(bytes, "A database of another kind");
}

// Programs that run for weeks see what a copy from another machine brings.
TEST_F(GroupDatabase, MayBeReplacedUnderItsReaders) {
    Group("Old");
    CLxFileGroup reader;
    EXPECT_FALSE(reader.IsValidGroupName("Old"));
    ASSERT_EQ(platform::Copy(kPath, "C:\\Former.mdb"), 0u);
    EXPECT_TRUE(m_groups.DeleteGroup(reader.GetFirstGroupID(), true));
    EXPECT_TRUE(reader.IsValidGroupName("Old"));
    {
        // Stands around several calls of the reader. A group added meanwhile by m_groups goes
        // through and is seen at once.
        const CLxFileGroup::Reading reading(reader);
        EXPECT_EQ(reader.GetFirstGroupID(), -1);
        Group("Of others");
        EXPECT_FALSE(reader.IsValidGroupName("Of others")) << "they need not wait";
    }
    // Brings back the file that still has Old. The replacement has to succeed while the reader
    // exists, and the same reader then finds the group again.
    EXPECT_EQ(platform::Replace("C:\\Former.mdb", kPath), 0u);
    EXPECT_FALSE(reader.IsValidGroupName("Old"));
}

TEST_F(GroupDatabase, BelongsToOneWhoAsksForIt) {
    {
        // The second argument asks for the file alone. Others can neither add to it nor compact it
        // until CloseDatabase, which lets go although the owner itself lives on.
        CLxFileGroup owner(false, true);
        EXPECT_TRUE(owner.AddGroup({"Mine"}));
        EXPECT_FALSE(m_groups.AddGroup({"Not now"}));
        EXPECT_FALSE(CLxFileGroup::CompactGroupDatabase());
        EXPECT_THAT(Messages(), ElementsAre(HasSubstr("Error opening C:"), HasSubstr("Error compacting C:")));
        EXPECT_TRUE(owner.CloseDatabase());
        Group("Now");
    }
    EXPECT_FALSE(m_groups.IsValidGroupName("Mine"));
}

uint64_t FileSize() {
    platform::FileInfo info;
    EXPECT_EQ(platform::GetInfo(kPath, info), 0u);
    return info.size;
}

// Writes into the file as a failing disk would.
void Damage(uint64_t position, uint32_t value) {
    platform::File file;
    ASSERT_EQ(file.Open(kPath, platform::Access::ReadWrite, platform::Share::None), 0u);
    file.Seek(position);
    file.Write(&value, sizeof value);
}

TEST_F(GroupDatabase, IsCompactedAndRepairedInPlace) {
    const int32_t sign = Sign("A"), group = Group("G", {sign});
    // Three long names come and go, which leaves room in the file for compacting to give back.
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(m_groups.DeleteGroup(Group(std::string(50000, 'x')), true));
    // Opened before the repair and read after it: a search has to outlast both repair and
    // compacting.
    const uint32_t search = m_groups.FindMemberOpen(group);

    // On a little-endian machine the four bytes lie as 00 00 00 FF, which is 255 when the high
    // byte comes first.
    Damage(36, 0xFF000000);  // how many pages are free
    Database database;
    ASSERT_EQ(database.Open(kPath, DbOpen::Read), 0u);
    EXPECT_NE(database.Check(), 0u);
    const uint64_t size = FileSize();
    EXPECT_TRUE(CLxFileGroup::RepairGroupDatabase());
    // Asked through the connection opened before the repair, so the file was mended in place and
    // not exchanged for another.
    EXPECT_EQ(database.Check(), 0u);
    EXPECT_TRUE(CLxFileGroup::CompactGroupDatabase());
    EXPECT_LT(FileSize(), size);
    // Has to be closed before the next Damage, which wants the file alone.
    database.Close();

    tag_LX_GRP_MEMBER_DATA member;
    EXPECT_TRUE(m_groups.FindNextMember(search, member));
    EXPECT_EQ(member.id, sign);
    // The three deleted groups had the numbers group + 1 to group + 3. Compacting must not forget
    // that they were given out.
    EXPECT_EQ(Group("Next"), group + 4);
    EXPECT_THAT(Messages(), IsEmpty());

    Damage(100, 0);  // where the tables lie
    EXPECT_FALSE(CLxFileGroup::RepairGroupDatabase());
    EXPECT_THAT(Messages(), ElementsAre(HasSubstr("Error repairing C:\\ORVID\\LxGroup.mdb!  Make sure")));
}

// Two people edit the groups while a third compacts them.
TEST_F(GroupDatabase, IsSharedByProcesses) {
    constexpr int kPairs = 20;
    std::vector<int32_t> groups;
    // Groups 2i and 2i + 1 form a pair. They are made before the other processes start, so that
    // all know the same numbers.
    for (int i = 0; i < 2 * kPairs; ++i) groups.push_back(Group("G"));

    // Each side tries to put the other's group of a pair into its own. Whoever comes second would
    // close a loop and is refused. The result counts the successes, at most 20, so 254 and 255
    // stay free to tell of failures.
    auto edit = [&](int mine, int others) {
        CLxFileGroup database(false);
        int added = 0;
        for (int i = 0; i < kPairs; ++i)
            added += database.AddMember(groups[2 * i + mine], groups[2 * i + others], LX_MEMBER_GROUP);
        for (int i = 0; i < kPairs; ++i) {
            int32_t sign;
            if (!database.AddSign({"S", "M", "A", 7, 80}, &sign)) return 255;
            if (!database.AddMember(groups[2 * i], sign, LX_MEMBER_SIGN)) return 254;
        }
        return added;
    };
    platform::OtherProcess compactor([] {
        platform::OtherProcess::LetGoOn();
        for (int i = 0; i < 5; ++i)
            if (!CLxFileGroup::CompactGroupDatabase()) return 1;
        return 0;
    });
    platform::OtherProcess other([&] {
        platform::OtherProcess::LetGoOn();
        return edit(1, 0);
    });
    const int added = edit(0, 1);
    EXPECT_EQ(added + other.Result(), kPairs);  // each pair one way, never both
    EXPECT_EQ(compactor.Result(), 0);
    // Each refusal here leaves one message: with 12 added here there are 8, while the other
    // process added 8 and keeps its 12 messages to itself.
    EXPECT_EQ(Messages().size(), static_cast<size_t>(kPairs - added));

    // Both sides put one sign into the even group of each pair. The odd group has none of its own,
    // so the count is 2 whichever way the pair was joined.
    for (int i = 0; i < kPairs; ++i) EXPECT_EQ(Signs(groups[2 * i]).size(), 2u);
}

TEST(SignFolders, TellSizeAndColor) {
    struct Case {
        const char* path;
        bool isSign;
        uint32_t rows, columns;
    };
    // An unknown or absent color makes it no sign, but the size is still told. Without a size,
    // without the ending, or without a folder ahead of the name, the size stays 0 as well. A file
    // within a sign folder counts like the folder.
    for (const Case& folder : std::initializer_list<Case>{
             {"C:\\Orvid\\Data\\16x80.Tri3.I.Sign", true, 16, 80},
             {"C:\\Orvid\\Data\\16x80.TRI3.I.SIGN\\News.lib", true, 16, 80},
             {"C:\\Orvid\\Data\\16x80.Pink.I.Sign", false, 16, 80},
             {"C:\\Orvid\\Data\\16x80.Sign", false, 16, 80},
             {"C:\\Orvid\\Data\\Palette.Tri3.I.Sign", false, 0, 0},
             {"C:\\Orvid\\Data\\16x80.Tri3.I", false, 0, 0},
             {"16x80.Tri3.I.Sign", false, 0, 0},
         }) {
        uint32_t rows = 0, columns = 0;
        tag_LX_SIGN_COLOR color = LX_NO_COLOR;
        EXPECT_EQ(CLxFileGroup::ParseLxSignString(folder.path, rows, columns, color), folder.isSign) << folder.path;
        EXPECT_EQ(color, folder.isSign ? LX_TRI3 : LX_NO_COLOR) << folder.path;
        EXPECT_EQ(rows, folder.rows) << folder.path;
        EXPECT_EQ(columns, folder.columns) << folder.path;
    }
}

}  // namespace
