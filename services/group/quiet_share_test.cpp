// Groups whose files lie on a share that stops answering.
#include "platform/testing/quiet_share.h"

#include <gmock/gmock.h>

#include "platform/time/blocking.h"
#include "services/group/group_testing.h"

namespace groupservice {

namespace {

// Runs groups against a real share that can be made to hang, to show that what doesn't need it
// goes on.
class GroupBesideShare : public GroupNetworkTest {
protected:
    GroupBesideShare() : GroupNetworkTest(Real) {}  // a driven clock stands still while anybody waits for a share

    void SetUp() override {
        if (!share->IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    }
    void TearDown() override {
        // The share goes before the groups do, and the pause gives threads that were stuck on it
        // time to come back.
        share.reset();  // whoever still waits learns that it is gone
        platform::Sleep(200);
    }

    template <class Condition>
    static bool Comes(Condition condition) {  // while the share hangs, also on a busy machine
        // The loop ends before this moment only when the condition holds, so the time left tells
        // the result.
        const int64_t end = platform::After(20'000);
        while (!condition() && platform::Ticks() < end) platform::Sleep(5);
        return platform::Ticks() < end;
    }

    std::optional<platform::QuietShare> share{std::in_place};
};

TEST_F(GroupBesideShare, DoesWhatNeedsNoFileThere) {
    signs.Answer(signclient::lxssPlaySequence,
                 [](signclient::Text, signclient::Text, signclient::Long, signclient::Long) -> signclient::Error {
                     return platform::kErrorNoAnswer;
                 });
    const GroupPointer group = StartGroup(1);
    ASSERT_EQ(platform::WriteWhole("C:\\Data\\Intro.SQX", "contents"), 0u);
    // From here on libraries lie on the share, so finding the sequence to play leads there. The
    // group started and the file was written before it hangs.
    CLxRegistry::SetRegistryServers("S:\\Data\n");
    share->Hang();
    group->SendFiles("C:\\Data\\Intro.SQX", 0);
    group->PlaySequence(LX_PLAY_CONTINUOUS, 0, "News", "Intro.SQX");
    group->BlankSign();
    // Whichever call reaches the signs is enough.
    EXPECT_TRUE(Comes([&] { return !signs.Take().empty(); }));
}

TEST_F(GroupBesideShare, IsConnectedAnewThoughItWasSendingFilesFromThere) {
    const GroupPointer group = StartGroup(1);
    ASSERT_EQ(platform::WriteWhole("B:\\Intro.SQX", "contents"), 0u);
    share->Hang();
    group->SendFiles("S:\\Intro.SQX", 0);
    // Gives the sending time to get stuck on the share, so that the group is stopped in the middle
    // of it.
    platform::Sleep(100);
    CGsControlChannel& control = *computers[0]->groups->GetControlStack();
    control.StopGroup(group->GetGroupId());
    ASSERT_TRUE(control.StartGroup(group->GetGroupId()));
    // The old pointer still means the stopped group, so the new one is looked up by the same id.
    const GroupPointer anew = computers[0]->groups->FindServedGroupById(group->GetGroupId());
    EXPECT_TRUE(Comes([&] { return anew->Members().size() == 1; }));
}

}  // namespace

}  // namespace groupservice
