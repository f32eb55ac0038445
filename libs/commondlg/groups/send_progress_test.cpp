/*
 * Feeds SendProgress the service's messages by hand and checks each file's state, the amount sent
 * and the end. Messages name a slot and not a file, so their order alone tells which file they
 * mean: the end of one file sets the next to Sending.
 */
#include "libs/commondlg/groups/send_progress.h"

#include <gmock/gmock.h>

namespace {

constexpr tag_LX_GRP_PIPE_MSG kEnd{LX_GROUP_SEND_END, 7, 0}, kError{LX_GROUP_SEND_ERROR, 7, 0};

tag_LX_GRP_PIPE_MSG Piece(uint32_t bytes, uint32_t slot = 7) {
    return {LX_GROUP_SEND_PROGRESS, slot, bytes};
}

TEST(SendProgress, FollowsWhatTheServiceTells) {
    SendProgress progress({{"A", 500}, {"B", 2048}, {"C", 10'240}});
    // Counted in units of 1024 bytes, where a file of 500 bytes still makes one: 1 + 2 + 10 = 13.
    EXPECT_EQ(progress.Total(), 13);
    progress.Take(Piece(300));  // heard before it was known that the files are in slot 7
    progress.Begin(7);
    using State = SendProgress::State;
    // After kError file B stays the current one until its kEnd, which counts its 2 units although
    // it failed: 1 + 2 = 3. The 5000 bytes of C then add 4 whole units, which makes 7. A piece for
    // slot 6 and a second kEnd after the last file change nothing.
    const struct {
        tag_LX_GRP_PIPE_MSG told;
        int64_t sent;
        std::vector<State> states;
    } steps[] = {
        {Piece(100), 1, {State::Sending, State::Waiting, State::Waiting}},
        {kEnd, 1, {State::Done, State::Sending, State::Waiting}},
        {Piece(2048, 6), 1, {State::Done, State::Sending, State::Waiting}},
        {kError, 1, {State::Done, State::Failed, State::Waiting}},
        {kEnd, 3, {State::Done, State::Failed, State::Sending}},
        {Piece(5000), 7, {State::Done, State::Failed, State::Sending}},
        {{LX_GROUP_PACKETS_QUEUED, 0, 12}, 7, {State::Done, State::Failed, State::Sending}},
        {kEnd, 13, {State::Done, State::Failed, State::Done}},
        {kEnd, 13, {State::Done, State::Failed, State::Done}},
    };
    for (const auto& step : steps) {
        progress.Take(step.told);
        std::vector<State> states;
        for (const SendProgress::File& file : progress.Files()) states.push_back(file.state);
        EXPECT_EQ(states, step.states);
        EXPECT_EQ(progress.Sent(), step.sent);
    }
    EXPECT_FALSE(progress.IsOver()) << "the network has still work to do";
    progress.Take({LX_GROUP_PACKETS_QUEUED, 0, 0});
    EXPECT_TRUE(progress.IsOver());
}

TEST(SendProgress, FailsForTheRestWhenTheServiceIsGone) {
    SendProgress progress({{"A", 500}, {"B", 2048}});
    progress.Begin(7);
    progress.Take(kEnd);
    // No message about the queue is needed here: giving up ends the sending by itself, and file A
    // stays done.
    progress.GiveUp();
    EXPECT_EQ(progress.Files()[0].state, SendProgress::Done);
    EXPECT_EQ(progress.Files()[1].state, SendProgress::Failed);
    EXPECT_TRUE(progress.IsOver());
}

}  // namespace
