/*
 * Plays out what happens to commands and files in groups of simulated computers while the network
 * loses packets, splits, or computers restart. A typical test starts a group on the first
 * computer, cuts hosts off, gives commands, waits, joins the network again and compares what the
 * signs were told with what should still count. signs.Take() hands over the commands since the
 * last Take, so it is also called just to drop what came before, while signs.shown keeps the
 * latest state of each sign. The lengths of the waits matter, since what is still told to a
 * returning member depends on its age.
 */
#include "services/group/group.h"

#include <random>

#include <gmock/gmock.h>

#include "libs/datafile/sequence_file.h"
#include "libs/schedulefile/schedule_file.h"
#include "platform/store/record_set.h"
#include "services/group/group_testing.h"

namespace groupservice {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Group : public GroupNetworkTest {};

TEST_F(Group, ActsOnEverySignOfTwoHundredComputers) {
    const GroupPointer group = StartGroup(200);
    group->BlankSign();
    platform::Sleep(1000);
    // Exactly 200, in the signs and in the log: a command that was repeated on the network and
    // done twice would make it more.
    EXPECT_EQ(signs.Take().size(), 200u);
    EXPECT_EQ(LogLines("3\t1\tBLANK SIGN\t0\t0\tSUCCESS").size(), 200u);
}

TEST_F(Group, HandsCommandsOnWithTheirParameters) {
    const GroupPointer group = StartGroup(2);
    group->PlaySequence(LX_PLAY_NUM_TIMES, 3, "News", "Intro.SQX");
    platform::Sleep(1000);
    // The group names only library and file, and each computer makes the path in its own sign's
    // folder of it. The play mode and the count follow as numbers, here 4 and 3.
    EXPECT_THAT(signs.Take(), ElementsAre("Sign1 play C:\\Data\\1x80.Mono1.L.Sign\\News.Lib\\Intro.SQX 4 3",
                                          "Sign2 play C:\\Data\\2x80.Mono1.L.Sign\\News.Lib\\Intro.SQX 4 3"));
    group->DimSign(LX_DIM_MANUAL_LEVEL, 99);
    platform::Sleep(1000);
    EXPECT_THAT(signs.Take(), ElementsAre("Sign1 dim 5 99", "Sign2 dim 5 99"));

    std::string data(150'000, 'a');
    // The byte goes up by one every 7 places and starts over after 7 * 256 = 1792, so pieces that
    // are lost or out of place can be told from the right ones.
    for (size_t i = 0; i < data.size(); ++i) data[i] = static_cast<char>(i / 7);
    group->SendRealTimeData(3, data, 5);
    platform::Sleep(1000);
    EXPECT_THAT(signs.Take(), ElementsAre(" data 3 5 150000", " data 3 5 150000"));
    EXPECT_TRUE(signs.lastData == data);

    group->StopSequence();
    platform::Sleep(1000);
    // A command that the signs refuse leaves one line for each member, with the sign service's own
    // text and the computer, sign and address it came from.
    EXPECT_THAT(LogLines("3\t1\tSTOP SEQ"),
                ElementsAre("3\t1\tSTOP SEQ\t0\t9\tERROR REPORTED FROM ORVID SIGN SERVICE  ( Could not stop sequence "
                            ")\tComputer1\tSign1\t10.0.0.1",
                            "3\t1\tSTOP SEQ\t0\t9\tERROR REPORTED FROM ORVID SIGN SERVICE  ( Could not stop sequence "
                            ")\tComputer2\tSign2\t10.0.0.2"));
}

TEST_F(Group, EndsUpWithTheLastCommandThoughMembersComeAndGo) {
    const GroupPointer group = StartGroup(4);
    network.SetFaults({.lost = 10, .repeated = 100, .late = 100});
    // The fixed seed makes each run cut off the same computers in the same rounds.
    std::mt19937 random(1);
    for (int i = 1, back = 0; i <= 1000; ++i) {
        if (i > back) {
            // One of computers 2 to 4. Computer 1 is never cut off, since it serves the group.
            network.Split({HostOf(2 + static_cast<int>(random() % 3))});
            back = i + static_cast<int>(random() % 100);  // up to 5 s
        }
        if (i == back) network.Join();
        // Every tenth round plays with the round as its count, the others dim. So the last play
        // and the last dimming are both known at each check.
        if (i % 10)
            group->DimSign(LX_DIM_MANUAL_LEVEL, i % 200);
        else
            group->PlaySequence(LX_PLAY_NUM_TIMES, i, "News", "Intro.SQX");
        platform::Sleep(static_cast<int>(random() % 100));
        if (i % 100) continue;
        // back may still lie ahead here. The cut then ends early, and the next one waits until i
        // has passed back.
        network.Join();
        platform::Sleep(10'000);
        for (int sign = 1; sign <= 4; ++sign) {
            // In round 300 the last play has the count 300, and the last dimming came in round 299
            // with the level 299 % 200 = 99.
            const ScriptedSigns::Shown& shown = signs.shown["Sign" + std::to_string(sign)];
            EXPECT_THAT(shown.picture, testing::EndsWith("4 " + std::to_string(i))) << sign;
            EXPECT_EQ(shown.dimming, "dim 5 " + std::to_string((i - 1) % 200)) << sign;
        }
    }
}

TEST_F(Group, TellsWhoWasAwayWhatTheOthersDo) {
    const GroupPointer group = StartGroup(3);
    for (const bool hasEnd : {false, true}) {
        group->PlaySequence(LX_PLAY_CONTINUOUS, 0, "News", "Intro.SQX");
        // Lets all three signs get Intro.SQX before the cut, so that computer 3 misses only what
        // comes after it.
        platform::Sleep(100);
        network.Split({HostOf(3)});
        group->DimSign(LX_DIM_MANUAL_LEVEL, 99);
        group->PlaySequence(hasEnd ? LX_PLAY_NUM_TIMES : LX_PLAY_CONTINUOUS, 1, "News", "Next.SQX");
        platform::Sleep(20'000);
        // Drops what the signs that stayed have done, so that whatever is taken after the join was
        // told because of the return.
        signs.Take();
        network.Join();
        platform::Sleep(60'000);
        // The dimming still counts in both rounds. The play is told only if it is continuous: one
        // that runs a single time is over after 20 seconds, and starting it now would leave Sign3
        // alone with it.
        const std::vector<std::string> told = signs.Take();
        if (hasEnd)
            EXPECT_THAT(told, ElementsAre("Sign3 dim 5 99")) << "the others have ended long ago";
        else
            EXPECT_THAT(told, ElementsAre("Sign3 dim 5 99", HasSubstr("Next.SQX 1 1"))) << "and nobody twice";
        // A play that can't be caught up with stays a failure, while one that was told late is
        // none any more.
        EXPECT_EQ(group->Failures(0).empty(), !hasEnd);
    }
}

TEST_F(Group, TellsAgainWhoLostItsPowerBeforeItsSignDidIt) {
    const GroupPointer group = StartGroup(2);
    network.Split({HostOf(2)});
    group->DimSign(LX_DIM_MANUAL_LEVEL, 99);
    platform::Sleep(20'000);
    EXPECT_THAT(signs.Take(), ElementsAre("Sign1 dim 5 99"));
    // With the sign service stopped, computer 2 can get the command after the join but can't carry
    // it out. It is then cut off and restarted in that state, so the group has to tell it once
    // more.
    signs.Stop(100);
    network.Join();
    platform::Sleep(7000);
    network.Split({HostOf(2)});
    Restart(2);
    EXPECT_EQ(signs.Start(), 0u);
    platform::Sleep(20'000);
    network.Join();
    platform::Sleep(10'000);
    // Once and not twice, although computer 2 was within reach two times.
    EXPECT_THAT(signs.Take(), ElementsAre("Sign2 dim 5 99"));
}

TEST_F(Group, DoesNotTellAgainWhatAMemberDidLate) {
    const GroupPointer group = StartGroup(2);
    network.Split({HostOf(2)});
    group->DimSign(LX_DIM_MANUAL_LEVEL, 5);
    platform::Sleep(20'000);
    group->DimSign(LX_DIM_PHOTOCELL, 0);
    platform::Sleep(3000);
    // Computer 2 has now missed the first dimming for 23 seconds and the second for 3. Only the
    // second may count in the end.
    network.Join();
    platform::Sleep(30'000);
    EXPECT_EQ(signs.shown["Sign2"].dimming, "dim 2 0");
    signs.Take();
    // A second absence without any new command. Nothing may be told after it, which shows that the
    // late answer of computer 2 was taken as done.
    network.Split({HostOf(2)});
    platform::Sleep(20'000);
    network.Join();
    platform::Sleep(30'000);
    EXPECT_THAT(signs.Take(), IsEmpty());
}

TEST_F(Group, CatchesUpThoughItIsToldSomethingElseAtItsReturn) {
    const GroupPointer group = StartGroup(2);
    network.Split({HostOf(2)});
    group->PlaySequence(LX_PLAY_CONTINUOUS, 0, "News", "Intro.SQX");
    platform::Sleep(20'000);
    network.Join();
    platform::Sleep(3500);
    // Comes 3.5 seconds after the join, while the missed play may still be on its way. The new
    // command must neither replace the play nor stop the group from telling it.
    group->DimSign(LX_DIM_MANUAL_LEVEL, 99);
    platform::Sleep(20'000);
    EXPECT_THAT(signs.shown["Sign2"].picture, HasSubstr("Intro.SQX 1 0"));
    EXPECT_EQ(signs.shown["Sign2"].dimming, "dim 5 99");

    network.Split({HostOf(2)});
    group->DimSign(LX_DIM_MANUAL_LEVEL, 50);
    platform::Sleep(20'000);
    signs.Take();
    network.Join();
    platform::Sleep(20'000);
    // Only the dimming was missed this time. Telling the play too would start it anew in the
    // middle of the show.
    EXPECT_THAT(signs.Take(), ElementsAre("Sign2 dim 5 50")) << "what plays goes on";
}

TEST_F(Group, HoldsUpNoCommandsBehindLiveDataWhenAMemberFallsSilent) {
    const GroupPointer group = StartGroup(3);
    network.Split({HostOf(3)});
    for (int i = 0; i < 10; ++i) {
        // Computer 3 can't acknowledge the live data, yet the dimming that follows has to reach
        // Sign2 within 200 milliseconds in each of the ten rounds.
        group->SendRealTimeData(1, std::string(2000, 'x'), 0);
        platform::Sleep(800);
        group->DimSign(LX_DIM_MANUAL_LEVEL, i);
        platform::Sleep(200);
        EXPECT_EQ(signs.shown["Sign2"].dimming, "dim 5 " + std::to_string(i));
    }
}

TEST_F(Group, HoldsUpNoCommandsBehindWhatOneSilentMemberIsToGet) {
    const GroupPointer group = StartGroup(3);
    network.Split({HostOf(3)});
    // Twenty messages, each with other bytes, wait for computer 3 alone. A command for all must
    // overtake them and reach Sign2 in 700 milliseconds.
    for (char i = 0; i < 20; ++i) group->SendTo(HostOf(3), kSendFileCancel, std::string(6, i));
    group->DimSign(LX_DIM_MANUAL_LEVEL, 5);
    platform::Sleep(700);
    EXPECT_EQ(signs.shown["Sign2"].dimming, "dim 5 5");
}

TEST_F(Group, KnowsToWhatALateAnswerBelongs) {
    AddComputers(1);
    // Works directly on the list of what signs were told, without a running group, so that the
    // times of the answers can be chosen freely.
    ToldSigns& told = computers[0]->settings->told;
    const GroupSign sign{HostOf(2), "Computer2", "Sign2"};
    const int64_t first = platform::Ticks();
    told.Tell(1, {sign}, {kDimSign, std::string(8, 1)});
    platform::Sleep(6000);
    told.Tell(1, {sign}, {kDimSign, std::string(8, 2)});
    platform::Sleep(7000);
    // Both answers carry a time that is no later than the first command, one of them 10 seconds
    // before it. The second command was told 6 seconds after the first, so neither answer may
    // settle it.
    told.TakeAnswer(1, sign.host, sign.name, kDimSign, LX_GROUP_SUCCESS, first);
    told.TakeAnswer(1, sign.host, sign.name, kDimSign, LX_GROUP_SUCCESS, first - 10 * platform::kTicksPerSecond);
    platform::Sleep(7000);
    // The one left to tell again is the second command.
    EXPECT_EQ(told.TellAgain({{{1, sign.host}, first}}).size(), 1u);
}

TEST_F(Group, SharesASignWithOthersOfWhichTheLastCounts) {
    const GroupPointer one = StartGroup(2);
    // The second group reaches Sign2 only, so Sign1 follows the first group alone and Sign2
    // follows whichever group spoke last.
    const int32_t id = AddGroup(2, 2);
    ASSERT_TRUE(computers[0]->groups->GetControlStack()->StartGroup(id));
    const GroupPointer other = computers[0]->groups->FindServedGroupById(id);
    int count = 0;
    for (const int away : {0, 100, 2000, 5000, 20'000}) {
        if (away) network.Split({HostOf(2)});
        one->PlaySequence(LX_PLAY_CONTINUOUS, ++count, "News", "Intro.SQX");
        // In the first round one plays with count 1 and other with count 2, so Sign1 has to end
        // with 1 and Sign2 with 2.
        other->PlaySequence(LX_PLAY_CONTINUOUS, ++count, "News", "Intro.SQX");
        platform::Sleep(away);
        network.Join();
        platform::Sleep(20'000);
        EXPECT_THAT(signs.shown["Sign1"].picture, testing::EndsWith(" " + std::to_string(count - 1))) << away;
        EXPECT_THAT(signs.shown["Sign2"].picture, testing::EndsWith(" " + std::to_string(count))) << away;
        EXPECT_TRUE(one->Failures(0).empty()) << "what it missed does not count any more, " << away;
    }
    one->StopSequence();  // these signs can't
    // Both signs fail the stop. The play of the other group then replaces it on Sign2, which
    // leaves the failure of Sign1 alone.
    EXPECT_EQ(one->Failures(1000).size(), 2u);
    other->PlaySequence(LX_PLAY_CONTINUOUS, 0, "News", "Intro.SQX");
    platform::Sleep(1000);
    EXPECT_EQ(one->Failures(0).size(), 1u) << "nor does what failed";
}

// Somebody tells the sign itself something while it is away, before the group does or after that.
TEST_F(Group, LeavesWhatOthersHaveToldASignSince) {
    const GroupPointer group = StartGroup(2);
    int64_t played = 0, dimmed = 0;
    // The sign tells how many milliseconds ago somebody last gave it an order of each kind.
    // INT32_MAX for the schedule means longer ago than anything here.
    signs.Answer(signclient::lxssGetOrderAges, [&](auto, int32_t& playing, int32_t& schedule, int32_t& dimming) {
        const auto age = [](int64_t at) {
            return static_cast<int32_t>((platform::Ticks() - at) / platform::kTicksPerMillisecond);
        };
        playing = age(played), dimming = age(dimmed), schedule = INT32_MAX;
    });
    std::string end;  // of its schedule
    signs.Answer(signclient::lxssEndSchedule, [&](auto) { end += "dark"; });
    signs.Answer(signclient::lxssLeaveSchedule, [&](auto) { end += "lit"; });
    // In each round one kind of order reaches the sign itself after 60 seconds, the group's
    // commands come after 120 and the other kind after 180. The kind that came before the group's
    // is overruled by it at the return, the kind that came later stands.
    for (const bool isPlayedLater : {false, true}) {
        network.Split({HostOf(2)});
        platform::Sleep(60'000);
        (isPlayedLater ? dimmed : played) = platform::Ticks();
        platform::Sleep(60'000);
        group->EndSchedule();
        group->PlaySequence(LX_PLAY_CONTINUOUS, 0, "News", "Intro.SQX");
        group->DimSign(LX_DIM_MANUAL_LEVEL, 99);
        platform::Sleep(60'000);
        (isPlayedLater ? played : dimmed) = platform::Ticks();
        platform::Sleep(60'000);
        signs.Take();
        end.clear();
        network.Join();
        platform::Sleep(30'000);
        // If somebody has dimmed the sign since, just the play is told, and the other way round.
        // The calls about the schedule don't appear here, as the answers above collect them in
        // end.
        EXPECT_THAT(signs.Take(), ElementsAre(HasSubstr(isPlayedLater ? "dim 5 99" : "Intro.SQX 1 0")));
        // The missed EndSchedule is caught up with in both rounds, but by another call: where
        // somebody has played something since, the sign must leave its schedule without going
        // dark.
        EXPECT_EQ(end, isPlayedLater ? "lit" : "dark");
    }
}

// Shows something in three minutes, for a minute.
void SaveScheduleOfSoon(const std::string& path) {
    // The seconds are dropped: a call at 10:00:40 gives 10:03, which is 140 seconds ahead. So the
    // minute begins two to three minutes from now and is over after four.
    const std::tm soon = platform::LocalTimeOf(platform::FileTimeNow() + 180 * platform::kTicksPerSecond);
    ScheduleRow minute{"1", "SQX", "News.SQX"};
    // Start and stop are the same minute, which makes the row last for that minute.
    minute[kScheduleStartTime] = minute[kScheduleStopTime] = platform::Format("%d:%02d", soon.tm_hour, soon.tm_min);
    minute[kScheduleFirstDate] = "1/1/1998";
    minute[kScheduleLastDate] = "12/31/2098";
    // Marks seven fields in a row from kScheduleSunday on, so the days of the week have to lie
    // side by side in ScheduleRow. With the wide range of dates, only the time of day decides.
    std::fill_n(minute.begin() + kScheduleSunday, 7, "x");
    ASSERT_EQ(SaveSchedule(path, {minute}), 0u);
}

TEST_F(Group, LeavesASignToWhatItsScheduleHasShownSince) {
    using namespace signclient;
    const GroupPointer group = StartGroup(2);
    // Nobody has given the sign an order of its own, so only the schedule can speak against
    // telling the play.
    signs.Answer(lxssGetOrderAges, [](auto, int32_t& playing, int32_t& schedule, int32_t& dimming) {
        playing = schedule = dimming = INT32_MAX;
    });
    signs.Answer(lxssGetSchedSeqStatus, [](auto, OutBytes& schedule, OutBytes& sequence, auto) {
        sequence.SetText("");
        return schedule.SetText("C:\\Day.SDX");
    });
    SaveScheduleOfSoon("C:\\Day.SDX");
    // The schedule is saved once. In the first round its minute falls into the 5 minutes after the
    // group's play, so the sign is left alone. In the second it was over before the play was
    // given, so the play is told.
    for (const bool isOver : {false, true}) {
        network.Split({HostOf(2)});
        group->PlaySequence(LX_PLAY_CONTINUOUS, 0, "News", "Intro.SQX");
        platform::Sleep(300'000);
        signs.Take();
        network.Join();
        platform::Sleep(30'000);
        EXPECT_EQ(signs.Take().size(), isOver ? 1u : 0u);
    }
}

TEST_F(Group, LeavesASignDarkWhoseLateScheduleWouldHaveShownSomethingSince) {
    using namespace signclient;
    const GroupPointer group = StartGroup(2);
    signs.Answer(lxssGetOrderAges, [](auto, int32_t& playing, int32_t& schedule, int32_t& dimming) {
        playing = schedule = dimming = INT32_MAX;
    });
    // Running the schedule leaves no trace in Take, so that a blank is all that can be seen there.
    signs.Answer(lxssRunSchedule, [](auto...) {});
    SaveScheduleOfSoon(FileOf(2, "Day.SDX"));
    // The first round ends about 90 seconds after the save, before the schedule's minute. The
    // second gives its command then and joins 5 minutes later, when the minute has come and gone.
    // A sign that had been there would be dark again, so Sign2 is blanked.
    for (const int minutes : {1, 5}) {
        network.Split({HostOf(2)});
        group->PlaySchedule("News", "Day.SDX");
        platform::Sleep(minutes * 60'000);
        signs.Take();
        network.Join();
        platform::Sleep(30'000);
        // The comparison serves as a count: an empty list for 1 minute, one entry for 5.
        EXPECT_EQ(signs.Take(), std::vector<std::string>(minutes > 3, "Sign2 blank"));
    }
}

TEST_F(Group, TellsWhoWasAwayAfterARestartUnlessThatIsLongAgo) {
    const int32_t id = StartGroup(2)->GetGroupId();
    // The hours are also the level. The command missed for 1 hour is told, the one missed for 25
    // is not, so in both rounds Sign2 shows level 1.
    for (const int hours : {1, 25}) {
        network.Split({HostOf(2)});
        computers[0]->groups->AwaitServedGroup(id)->DimSign(LX_DIM_MANUAL_LEVEL, hours);
        platform::Sleep(10'000);
        // Ends the groups of computer 1 for the whole wait, so the missed command has to outlast
        // them on disk.
        computers[0]->groups.reset();
        platform::Sleep(hours * 3600'000);
        Restart(1);
        platform::Sleep(10'000);
        network.Join();
        platform::Sleep(20'000);
        EXPECT_EQ(signs.shown["Sign2"].dimming, "dim 5 1") << hours;
    }
}

TEST_F(Group, ForgetsNothingAtARestartThatTheDiskHadNoRoomForBefore) {
    AddComputers(2);
    const std::string files[] = {computers[0]->disk + "\\connected.groups", computers[0]->disk + "\\missed.groups"};
    for (const std::string& file : files) ASSERT_EQ(platform::MakeFolder(file), 0u);  // nobody can write it
    // The group is started and its command given while neither file can be written.
    const int32_t id = AddGroup(1, 2);
    ASSERT_TRUE(computers[0]->groups->GetControlStack()->StartGroup(id));
    network.Split({HostOf(2)});
    computers[0]->groups->FindServedGroupById(id)->BlankSign();
    platform::Sleep(10'000);
    for (const std::string& file : files) ASSERT_EQ(platform::RemoveFolder(file), 0u);
    // No wait stands between removing the folders and the restart, so what could not be saved
    // earlier must not depend on some later moment to be saved.
    Restart(1);
    network.Join();
    platform::Sleep(30'000);
    EXPECT_EQ(signs.shown["Sign2"].picture, "blank");
}

TEST_F(Group, TellsInTheOrderOfTimeWhoComesBackToOneGroupFirst) {
    const GroupPointer one = StartGroup(2);
    const int32_t id = AddGroup(2, 2);
    ASSERT_TRUE(computers[0]->groups->GetControlStack()->StartGroup(id));
    network.Split({HostOf(2)});
    one->DimSign(LX_DIM_MANUAL_LEVEL, 99);
    platform::Sleep(60'000);
    // This dimming is 60 seconds younger than that of the first group and has to win on Sign2.
    computers[0]->groups->FindServedGroupById(id)->DimSign(LX_DIM_PHOTOCELL, 0);
    platform::Sleep(100);
    network.Join();
    // The first group speaks just after the join, so computer 2 is likely to be heard there first.
    // Its older dimming must not be told after the younger one for that reason.
    one->BlankSign();
    platform::Sleep(60'000);
    EXPECT_EQ(signs.shown["Sign2"].dimming, "dim " + std::to_string(LX_DIM_PHOTOCELL) + " 0");
}

TEST_F(Group, DoesWhatStillCountsWhenTheSignServiceIsBackAfterLong) {
    const GroupPointer group = StartGroup(1);
    // A second group with the same sign. The single dimming expected below shows that the missed
    // command is not done once for each group.
    ASSERT_TRUE(computers[0]->groups->GetControlStack()->StartGroup(AddGroup(1, 1)));
    signs.Stop(100);
    group->DimSign(LX_DIM_MANUAL_LEVEL, 99);
    group->PlaySequence(LX_PLAY_NUM_TIMES, 3, "News", "Intro.SQX");
    platform::Sleep(60'000);
    EXPECT_EQ(LogLines("3\t1\tDIM SIGN\t0\t8\tNO ORVID SIGN SERVICE AVAILABLE").size(), 1u);
    EXPECT_EQ(signs.Start(), 0u);
    platform::Sleep(1000);
    // After 60 seconds the dimming still counts, but a play of three times does not. The log then
    // has both the early error and the late success.
    EXPECT_THAT(signs.Take(), ElementsAre("Sign1 dim 5 99"));
    EXPECT_EQ(LogLines("3\t1\tDIM SIGN\t0\t0\tSUCCESS").size(), 1u);
}

TEST_F(Group, WaitsForASignServiceThatStartsAnew) {
    const GroupPointer group = StartGroup(1);
    signs.Stop(100);
    group->PlaySequence(LX_PLAY_NUM_TIMES, 3, "News", "Intro.SQX");
    group->DimSign(LX_DIM_MANUAL_LEVEL, 99);
    platform::Sleep(1000);
    EXPECT_EQ(signs.Start(), 0u);
    platform::Sleep(1000);
    // One second is short enough for the play to count as well. The dimming comes first although
    // it was given second.
    EXPECT_THAT(signs.Take(), ElementsAre("Sign1 dim 5 99", HasSubstr("Intro.SQX 4 3")));
}

TEST_F(Group, NamesSignsThatTheirComputersDoNotHave) {
    using namespace signclient;
    // Refuses the settings of any sign, which the members have to turn into a text with the sign's
    // name.
    signs.Answer(lxssGetConfig, [](Text, OutBytes&) { return platform::kErrorInvalidParameter; });
    const GroupPointer group = StartGroup(3);
    group->PlaySequence(LX_PLAY_CONTINUOUS, 0, "News", "Intro.SQX");
    const std::vector<Roster::Failure> failures = group->Failures(3000);
    ASSERT_EQ(failures.size(), 3u);
    EXPECT_EQ(failures[2].text, "There is no sign \"Sign3\".");
}

TEST_F(Group, SetsClocksToValidTimesOnly) {
    const GroupPointer group = StartGroup(1);
    int64_t set = 0;
    // The comma stores the time and then returns true, which reports success to the caller.
    computers[0]->settings->setClock = [&](int64_t time) { return set = time, true; };
    // Year, month, day of the week, day, hour, minute, second and millisecond, as in a Windows
    // SYSTEMTIME: 22 May 2001, 16:50:25.500. That is 990550225 seconds after 1970 in UTC, and the
    // 500 milliseconds are 5,000,000 ticks.
    group->SetSystemTime({2001, 5, 2, 22, 16, 50, 25, 500});
    platform::Sleep(1000);
    EXPECT_EQ(set, (990550225 + platform::kSecondsTo1970) * platform::kTicksPerSecond + 5'000'000);
    set = 0;
    // 30 February and the year 60000. Both have to end with an error in the log and without a call
    // of setClock, so set stays 0.
    for (const std::array<uint16_t, 8>& none :
         {std::array<uint16_t, 8>{2001, 2, 2, 30, 16, 50, 25, 500}, {60'000, 2, 2, 3, 16, 50, 25, 500}}) {
        group->SetSystemTime(none);
        platform::Sleep(1000);
    }
    EXPECT_EQ(LogLines("3\t1\tSET SYSTEM TIME\t0\t3\tERROR SETTING SYSTEM TIME").size(), 2u);
    EXPECT_EQ(set, 0);
}

TEST_F(Group, SetsClocksRightWhereTheTimeComesLate) {
    const GroupPointer group = StartGroup(2);
    int64_t ahead = 0;
    // Keeps how far the new time is ahead of the simulated clock. This difference should be the
    // same however late the command arrives.
    computers[1]->settings->setClock = [&](int64_t time) { return ahead = time - platform::Ticks(), true; };
    const int64_t now = platform::Ticks();
    network.Split({HostOf(2)});
    group->SetSystemTime({2001, 5, 2, 22, 16, 50, 25, 0});
    platform::Sleep(3000);
    network.Join();
    platform::Sleep(5000);
    const int64_t told = (990550225 + platform::kSecondsTo1970) * platform::kTicksPerSecond;
    // The delay must be added to the time: if 16:50:25 arrives 4 seconds late, the clock has to be
    // set to 16:50:29. A fifth of a second is left for inaccuracy.
    EXPECT_NEAR(ahead, told - now, platform::kTicksPerSecond / 5);
}

// ---- Files

class GroupFiles : public GroupNetworkTest {
protected:
    // Everybody has an old copy, the sender a new one.
    GroupPointer StartWithFiles(int count, size_t size) {
        GroupPointer group = StartGroup(count);
        for (int i = 1; i <= count; ++i) {
            EXPECT_EQ(platform::WriteWhole(FileOf(i), kOld), 0u);
            EXPECT_EQ(platform::SetWriteTime(FileOf(i), kOldTime), 0u);
        }
        // Appends to content, so a test can call this only once, or the sizes would no longer be
        // right.
        for (size_t i = 0; i < size; ++i) content += static_cast<char>(i * i >> 5);
        EXPECT_EQ(platform::WriteWhole(FileOf(1), content), 0u);
        EXPECT_EQ(platform::SetWriteTime(FileOf(1), kNewTime), 0u);
        return group;
    }
    // The simulated computers share one file system, so this counts the transfers under way at all
    // of them together.
    static size_t TemporaryFiles() { return platform::Find(platform::TempFolder() + "*").size(); }
    static void AwaitTransferTo(size_t members) {
        // Looks every millisecond, for about 10 seconds at most, to catch the moment when exactly
        // this many receivers have begun.
        for (int i = 0; i < 10'000 && TemporaryFiles() != members; ++i) platform::Sleep(1);
        EXPECT_EQ(TemporaryFiles(), members);
    }
    // The third of three computers is cut off while it gets a file.
    GroupPointer LoseMemberWhileSending(int delay) {
        GroupPointer group = StartWithFiles(3, 300'000);
        network.SetDelay(delay);
        group->SendFiles(FileOf(1), 0);
        // Both receivers must have begun before the cut, or computer 3 would have nothing half
        // done to lose.
        AwaitTransferTo(2);
        network.Split({HostOf(3)});
        return group;
    }
    void AwaitFileOf(int computer) const {
        // Gives up silently after 300 seconds. The caller has to check the contents itself where
        // they matter.
        for (int i = 0; i < 300 && Contents(FileOf(computer)) != content; ++i) platform::Sleep(1000);
    }

    static constexpr char kOld[] = "old";
    static constexpr int64_t kOldTime = 0x01C0E2B6BA116000;
    // The new copy is just 10 seconds younger than the old one, which has to be enough for
    // replacing it.
    static constexpr int64_t kNewTime = kOldTime + 10 * platform::kTicksPerSecond;
    std::string content;
};

TEST_F(GroupFiles, AreLookedForAtAllMembersHoweverManyThereAre) {
    const GroupPointer group = StartWithFiles(5, 100);
    network.SetFaults({.late = 1000});
    std::string files;
    for (int i = 0; i < 1000; ++i) files += FileOf(1) + "\t";
    const std::string states = group->GetFileStatus(files, 0, 1'000'000);
    // One line for each file at each member: 1000 * 5.
    EXPECT_EQ(std::ranges::count(states, '\n'), 5000);
}

TEST_F(GroupFiles, ArriveAsTheyWereBeforeASaveThatACrashHasCutOff) {
    const GroupPointer group = StartWithFiles(2, 100);
    const std::string week = FileOf(1, "Week.SDX"), journal = week + "-journal";
    ASSERT_EQ(SaveSchedule(week, std::vector(1000, ScheduleRow{"1", "SQX", "News.SQX"})), 0u);
    std::string half, undoing;
    {
        platform::Database save;
        ASSERT_EQ(save.Open(week, platform::DbOpen::ReadWrite), 0u);
        // With room for a single page in its cache, SQLite has to write changed pages to the file
        // before the transaction ends. So the copy taken next holds a deletion that is half done.
        for (const char* sql : {"PRAGMA cache_size = 1", "BEGIN", "DELETE FROM LxSched"}) ASSERT_EQ(save.Run(sql), 0u);
        half = Contents(week);
        undoing = Contents(journal);
    }
    // Leaving the block has closed the database and undone the deletion. Putting both copies back
    // restores what a crash in the middle would have left: a damaged file and the journal that
    // repairs it.
    ASSERT_EQ(platform::WriteWhole(week, half), 0u);
    ASSERT_EQ(platform::WriteWhole(journal, undoing), 0u);
    for (const std::string& file : {week, journal}) ASSERT_EQ(platform::SetWriteTime(file, 0x01D0000000000000), 0u);
    group->SendFiles(week, 0);
    platform::Sleep(60'000);
    std::vector<ScheduleRow> rows;
    EXPECT_EQ(LoadSchedule(FileOf(2, "Week.SDX"), rows), 0u);
    // All 1000 rows have to arrive, so the journal must have been applied. The bare file would not
    // do.
    EXPECT_EQ(rows.size(), 1000u);
}

TEST_F(GroupFiles, ArriveWholeOrNotAtAllOnABadNetworkWhileAMemberDies) {
    const GroupPointer group = StartWithFiles(20, 300'000);
    network.SetFaults({.lost = 10, .repeated = 100, .late = 100});
    EXPECT_EQ(group->SendFiles(FileOf(1) + "\t", 0), 0);
    AwaitTransferTo(19);
    network.Split({HostOf(7)});
    platform::Sleep(600'000);

    std::vector<int> without;
    for (int i = 2; i <= 20; ++i) {
        platform::FileInfo info;
        platform::GetInfo(FileOf(i), info);
        // Who has the new write time must have the whole new content, and all others the whole old
        // one. A mixture fails in either case.
        const bool isNew = info.writeTime == kNewTime;
        EXPECT_TRUE(Contents(FileOf(i)) == (isNew ? content : kOld)) << i;
        if (!isNew) without.push_back(i);
    }
    EXPECT_THAT(without, ElementsAre(7));
    EXPECT_EQ(TemporaryFiles(), 0u);

    network.SetFaults({});
    computers[19]->network->firstCard = 0xC0A80914;
    const std::string states = group->GetFileStatus(FileOf(1), 0, 100'000);
    // Computer 7 is still cut off, so 19 of the 20 answer.
    EXPECT_EQ(std::ranges::count(states, '\n'), 19);
    EXPECT_THAT(states, HasSubstr("9\tComputer20\t10.0.0.20\tNews\tIntro.SQX\n")) << "its address in the group";
}

// What is sent again for want of an answer is answered twice, and something else that is lost has the same place then.
TEST_F(GroupFiles, ArriveOverASlowLine) {
    const GroupPointer group = StartWithFiles(2, 100'000);
    network.SetFaults({.lost = 20});
    for (const int delay : {60, 200, 800}) {
        network.SetDelay(delay);
        // No write time is set here, so the size is the one sure difference from the sender's
        // file, and it has to be enough for sending it again.
        EXPECT_EQ(platform::WriteWhole(FileOf(2), kOld), 0u);
        group->SendFiles(FileOf(1), 0);
        platform::Sleep(300'000);
        EXPECT_TRUE(Contents(FileOf(2)) == content) << delay;
    }
}

TEST_F(GroupFiles, ReachAMemberThatIsAwayWhileTheyTakeLong) {
    const GroupPointer group = LoseMemberWhileSending(800);
    // Lets the transfer end at the member that stayed, and 20 seconds more go by, before computer
    // 3 returns. So the group has to start again for it alone.
    AwaitFileOf(2);
    platform::Sleep(20'000);
    network.Join();
    platform::Sleep(200'000);
    EXPECT_TRUE(Contents(FileOf(3)) == content);
}

TEST_F(GroupFiles, ArriveThoughOneMemberIsAwayWhileAnotherCatchesUp) {
    const GroupPointer group = StartWithFiles(4, 300'000);
    network.SetDelay(600);
    network.Split({HostOf(4)});
    group->SendFiles(FileOf(1), 0);
    AwaitFileOf(2);
    network.Join();
    // The lines are slow, so computer 4 should still be catching up when computer 3 is cut off.
    platform::Sleep(15'000);
    network.Split({HostOf(3)});
    EXPECT_EQ(platform::WriteWhole(FileOf(1, "Next.SQX"), "next"), 0u);
    group->SendFiles(FileOf(1, "Next.SQX"), 0);
    platform::Sleep(90'000);
    // A new file has to reach computer 2, which has been there all along, although one member is
    // behind and another is silent.
    EXPECT_EQ(Contents(FileOf(2, "Next.SQX")), "next");
}

TEST_F(GroupFiles, HoldUpNoCommandsWhenAMemberFallsSilent) {
    const GroupPointer group = LoseMemberWhileSending(20);
    for (int i = 0; i < 10; ++i) {
        platform::Sleep(800);
        group->DimSign(LX_DIM_MANUAL_LEVEL, i);
        platform::Sleep(200);
        // The transfer to the silent computer 3 is still open, yet each dimming has to reach Sign2
        // within 200 milliseconds.
        EXPECT_EQ(signs.shown["Sign2"].dimming, "dim 5 " + std::to_string(i));
    }
}

TEST_F(GroupFiles, PlayOnceTheyHaveCome) {
    const GroupPointer group = StartWithFiles(2, 100'000);
    network.SetDelay(500);
    group->SendFiles(FileOf(1), 0);
    AwaitTransferTo(1);
    // Computer 2 still has its old copy, so playing at once would show the wrong content. The play
    // has to wait for the file, while the dimming must not wait for the play.
    group->PlaySequence(LX_PLAY_CONTINUOUS, 0, "News", "Intro.SQX");
    group->DimSign(LX_DIM_MANUAL_LEVEL, 50);
    platform::Sleep(15'000);
    EXPECT_EQ(signs.shown["Sign2"].dimming, "dim 5 50");
    EXPECT_EQ(signs.shown["Sign2"].picture, "");
    EXPECT_THAT(LogLines("3\t1\tPLAY SEQ").back(), HasSubstr("The file is still coming."));
    platform::Sleep(60'000);
    EXPECT_TRUE(Contents(FileOf(2)) == content);
    EXPECT_THAT(signs.shown["Sign2"].picture, HasSubstr("Intro.SQX"));
}

TEST_F(GroupFiles, ReplaceNoSequencesForSignsOfAnotherSize) {
    const GroupPointer group = StartGroup(2);
    // The number serves as computer and as rows: computer 1 gets a sequence of 1 x 80, computer 2
    // one of 2 x 80, each fitting its own sign.
    for (const uint16_t rows : {1, 2}) {
        CLxSequenceFile sequence;
        ASSERT_TRUE(sequence.OpenCreate(FileOf(rows), rows, 80, LX_MONO1, LX_LED) && sequence.Update());
    }
    const std::string own = Contents(FileOf(2));
    // Even kSendAlways must not replace a sequence by one made for a sign of another size.
    group->SendFiles(FileOf(1), kSendAlways);
    platform::Sleep(10'000);
    EXPECT_TRUE(Contents(FileOf(2)) == own);
    EXPECT_THAT(group->GetFileStatus(FileOf(1), 0, 1000), HasSubstr("made for something else"));
}

TEST_F(GroupFiles, PlayAlsoWhereTheCommandCameFirst) {
    std::string played;
    // Plays only what is there and returns whether it could, so played lists the signs that had
    // the file when they were told.
    signs.Answer(signclient::lxssPlaySequence, [&](std::string_view sign, std::string_view file, int32_t, int32_t) {
        if (platform::Exists(file)) played += sign;
        return platform::Exists(file);
    });
    const GroupPointer group = StartGroup(2);
    FileOf(2);
    // If the file is sent first, Sign2 plays it after its return, in whatever order file and
    // command reach it. If the file comes some 10 seconds after the command, nobody plays it.
    for (const bool isSentFirst : {true, false}) {
        const std::string name = isSentFirst ? "First.SQX" : "Later.SQX";
        const auto send = [&] {
            EXPECT_EQ(platform::WriteWhole(FileOf(1, name), "new"), 0u);
            group->SendFiles(FileOf(1, name), 0);
            platform::Sleep(300);
        };
        network.Split({HostOf(2)});
        if (isSentFirst) send();
        group->PlaySequence(LX_PLAY_CONTINUOUS, 0, "News", name);
        platform::Sleep(500);
        network.Join();
        platform::Sleep(10'000);
        if (!isSentFirst) send();
        platform::Sleep(10'000);
        EXPECT_TRUE(platform::Exists(FileOf(2, name)));
        // exchange also empties played for the next round.
        EXPECT_EQ(std::exchange(played, ""), isSentFirst ? "Sign1Sign2" : "") << "nobody has told them since";
    }
}

TEST_F(GroupFiles, ReachMembersThatComeLateOrLoseTheirPower) {
    const GroupPointer group = StartWithFiles(4, 600'000);
    const std::string first = FileOf(1, "First.SQX");
    EXPECT_EQ(platform::WriteWhole(first, "first"), 0u);
    network.Split({HostOf(4)});
    platform::Sleep(10'000);
    // The small file comes first, so computer 2 loses its power during the second file of the same
    // sending.
    group->SendFiles(first + "\t" + FileOf(1), kSendAlways);
    AwaitTransferTo(2);
    LosePower(2);
    platform::Sleep(20'000);
    // Computer 4 was cut off before the sending and has to have both files too, so the network
    // must be whole again after LosePower.
    for (int i = 2; i <= 4; ++i) {
        EXPECT_TRUE(Contents(FileOf(i)) == content) << i;
        EXPECT_EQ(Contents(FileOf(i, "First.SQX")), "first") << i;
    }
    EXPECT_EQ(LogLines("3\t1\tSEND FILE\t").size(), 10u) << "nobody else is asked again";
}

TEST_F(GroupFiles, ReachAMemberThatIsAwayForSeconds) {
    const GroupPointer group = StartWithFiles(2, 100);
    // From a gap that may pass unnoticed to one of several seconds. In each case the file has to
    // arrive without being sent anew by the user.
    for (const int away : {50, 1000, 3000, 4500, 6000}) {
        EXPECT_EQ(platform::WriteWhole(FileOf(2), kOld), 0u);
        network.Split({HostOf(2)});
        group->SendFiles(FileOf(1), 0);
        platform::Sleep(away);
        network.Join();
        platform::Sleep(40'000);
        EXPECT_EQ(Contents(FileOf(2)), content) << away;
    }
}

TEST_F(GroupFiles, ReachAMemberThatIsAwaySinceBeforeTheSenderStarted) {
    // Keeps only the number, since the restart replaces the groups of computer 1 and the group has
    // to be fetched again.
    const int32_t id = StartWithFiles(2, 100)->GetGroupId();
    network.Split({HostOf(2)});
    // The group starts anew while computer 2 is away, so it has not heard from this member since
    // its start and still has to keep the file for it.
    Restart(1);
    const GroupPointer group = computers[0]->groups->AwaitServedGroup(id);
    ASSERT_TRUE(group);
    group->SendFiles(FileOf(1), 0);
    platform::Sleep(20'000);
    network.Join();
    platform::Sleep(20'000);
    EXPECT_EQ(Contents(FileOf(2)), content);
}

TEST_F(GroupFiles, ReplaceThoseOfTheirSizeThatAreOlderOrFromAWrongClock) {
    const GroupPointer group = StartWithFiles(2, 100);
    constexpr int64_t kCentury = platform::kTicksPerSecond * 3600 * 24 * 365 * 100;
    for (const auto& [time, isReplaced] :
         {std::pair(kOldTime, true), {kNewTime * 2 - kOldTime, false}, {kCentury + kNewTime, true}}) {
        // Of the same size as the new content, so that only the write time can decide.
        const std::string other(content.size(), 'x');
        EXPECT_EQ(platform::WriteWhole(FileOf(2), other), 0u);
        EXPECT_EQ(platform::SetWriteTime(FileOf(2), time), 0u);
        group->SendFiles(FileOf(1), 0);
        platform::Sleep(40'000);
        EXPECT_EQ(Contents(FileOf(2)), isReplaced ? content : other) << time;
        const std::string state = group->GetFileStatus(FileOf(1), 0, 1000);
        // The hint has to appear exactly where the copy was kept.
        EXPECT_EQ(state.find("( Only \"Unconditional Copy\" replaces it. )") == state.npos, isReplaced) << state;
    }
}

TEST_F(GroupFiles, ArriveUnlessAllWhoSendThemCancel) {
    const GroupPointer group = StartWithFiles(2, 300'000);
    for (const std::vector<int>& cancelled : {std::vector{0}, {1}, {0, 1}}) {
        EXPECT_EQ(platform::WriteWhole(FileOf(2), kOld), 0u);
        // Each sending of the same file takes a slot of its own, but the single temporary file
        // below shows that one transfer serves both.
        for (int slot : {0, 1}) EXPECT_EQ(group->SendFiles(FileOf(1), 0), slot);
        AwaitTransferTo(1);
        for (int slot : cancelled) group->CancelSendFiles(slot);
        platform::Sleep(40'000);
        // Cancelling slot 0 or slot 1 alone leaves the other sending in force, so the file
        // arrives. Only when both are cancelled does the old copy stay.
        EXPECT_TRUE(Contents(FileOf(2)) == (cancelled.size() == 2 ? kOld : content)) << cancelled[0];
        EXPECT_EQ(TemporaryFiles(), 0u);
    }
}

TEST_F(GroupFiles, StayAsTheLastOfSeveralGroupsSentThem) {
    const GroupPointer one = StartWithFiles(2, 300'000);
    const int32_t id = AddGroup(2, 2);
    ASSERT_TRUE(computers[0]->groups->GetControlStack()->StartGroup(id));
    // Same library and name, so for computer 2 this is the same target as the file of the first
    // group.
    const std::string newer = "C:\\Data\\News.Lib\\Intro.SQX";
    platform::MakeFolder("C:\\Data\\News.Lib");
    EXPECT_EQ(platform::WriteWhole(newer, "newer"), 0u);

    one->SendFiles(FileOf(1), 0);
    AwaitTransferTo(1);
    computers[0]->groups->FindServedGroupById(id)->SendFiles(newer, 0);
    platform::Sleep(200);
    // The power goes while the older and larger file is half sent. When the first group makes up
    // for the loss, it must not put its file over the younger one.
    LosePower(2);
    platform::Sleep(60'000);
    EXPECT_EQ(Contents(FileOf(2)), "newer");
    one->SendFiles(FileOf(1), 0);
    platform::Sleep(60'000);
    EXPECT_TRUE(Contents(FileOf(2)) == content) << "on purpose";
}

TEST_F(GroupFiles, GoOnWhileAMemberConnectsAGroupOfItsOwn) {
    const GroupPointer group = StartWithFiles(3, 600'000);
    group->SendFiles(FileOf(1), 0);
    AwaitTransferTo(2);
    network.SetFaults({.lost = 50});
    // Computer 2 becomes the server of another group while it is still receiving in this one,
    // which must not make it lose or repeat the transfer.
    EXPECT_TRUE(computers[1]->groups->GetControlStack()->StartGroup(AddGroup(3, 3)));
    platform::Sleep(10'000);
    EXPECT_TRUE(Contents(FileOf(2)) == content);
    EXPECT_EQ(LogLines("3\t1\tSEND FILE\t0\t0\tSUCCESS").size(), 2u);
    EXPECT_EQ(LogLines("3\t1\tSEND FILE\t1\t0\tSUCCESS").size(), 0u) << "nobody needs it again";
}

TEST_F(GroupFiles, AreNotMixedUpWhenTheirSenderCountsAnew) {
    IncomingFiles files;
    // One byte more than a piece, so each file takes two pieces and is complete with the second.
    const FileVersion version{kPieceSize + 1, kNewTime};
    const std::string first(kPieceSize, '1'), second(kPieceSize, '2');
    EXPECT_EQ(files.Begin({1, 0}, "C:\\First.SQX", version), 0u);
    EXPECT_EQ(files.Begin({1, 1}, "C:\\Second.SQX", version), 0u);
    files.Write({1, 0}, 0, first);
    files.Write({1, 1}, 0, second);
    // Transfer 0 is begun anew for another file, as after a restart of the sender. Its old piece
    // belonged to First.SQX and must be dropped, while the piece of Second.SQX that came as
    // transfer 1 is taken over.
    EXPECT_EQ(files.Begin({1, 0}, "C:\\Second.SQX", version), 0u);
    EXPECT_EQ(files.Write({1, 0}, 1, "2").path, "C:\\Second.SQX");
    // The single byte written after the new Begin completes the file, so the first piece must be
    // the one of 2s.
    EXPECT_TRUE(Contents("C:\\Second.SQX") == second + "2");
    EXPECT_FALSE(platform::Exists("C:\\First.SQX"));
    EXPECT_EQ(TemporaryFiles(), 0u);
}

TEST_F(GroupFiles, StayAsTheyWereWhenTheSenderDies) {
    const GroupPointer group = StartWithFiles(5, 300'000);
    group->SendFiles(FileOf(1), 0);
    AwaitTransferTo(4);
    network.Split({HostOf(1)});
    // After five and a half minutes without the sender, the receivers must have given up, removed
    // their temporary files and left the old copies alone.
    platform::Sleep(330'000);
    for (int i = 2; i <= 5; ++i) EXPECT_EQ(Contents(FileOf(i)), kOld) << i;
    EXPECT_EQ(TemporaryFiles(), 0u);
}

TEST_F(GroupFiles, AreSentWhereTheyAreNeeded) {
    const GroupPointer group = StartWithFiles(3, 10);
    // Computer 3 already has the same content and write time, so Intro.SQX is needed at computer 2
    // alone.
    EXPECT_EQ(platform::WriteWhole(FileOf(3), content), 0u);
    EXPECT_EQ(platform::SetWriteTime(FileOf(3), kNewTime), 0u);
    const std::string empty = FileOf(1, "Empty.SQX");
    EXPECT_EQ(platform::WriteWhole(empty, ""), 0u);
    for (int i : {2, 3}) FileOf(i);
    // The missing file in the middle must not keep the others from being sent. The empty one has
    // no pieces, yet it has to be created.
    group->SendFiles(FileOf(1) + "\tC:\\Missing.SQX\t" + empty, 0);
    platform::Sleep(20'000);
    EXPECT_EQ(Contents(FileOf(2)), content);
    EXPECT_THAT(LogLines("3\t1\tSEND FILE\t0\t10\tNO FILE TRANSMISSION IS REQUIRED  -- "), testing::SizeIs(2));
    EXPECT_TRUE(platform::Exists(FileOf(2, "Empty.SQX")));
    EXPECT_TRUE(platform::Exists(FileOf(3, "Empty.SQX")));
    // Exists would not notice a change of case on Windows, so the search returns the name as it is
    // stored.
    EXPECT_EQ(platform::Find(FileOf(3, "*ty.SQX")).at(0).name, "Empty.SQX") << "not in capitals";
}

TEST_F(GroupFiles, AreNamedWithTheReasonWhereTheyAreRefused) {
    const GroupPointer group = StartWithFiles(2, 10);
    platform::File held;
    // Others may read the file but not write or replace it, so the member has to refuse it and say
    // why until the file is closed.
    ASSERT_EQ(held.Open(FileOf(2), platform::Access::Read, platform::Share::Read), 0u);
    for (const bool isRefused : {true, false}) {
        group->SendFiles(FileOf(1), 0);
        platform::Sleep(1000);
        EXPECT_EQ(group->GetFileStatus(FileOf(1), 0, 1000).find("( The file is in use by another program. )") !=
                      std::string::npos,
                  isRefused);
        held.Close();
    }
    EXPECT_EQ(Contents(FileOf(2)), content);
}

TEST_F(GroupFiles, AreNotSentToTheirOwnPlace) {
    const GroupPointer group = StartWithFiles(2, 10);
    // The sender is a member as well, and its own copy is source and target in one. Even
    // kSendAlways must leave it as it is.
    group->SendFiles(FileOf(1), kSendAlways);
    platform::Sleep(10'000);
    EXPECT_EQ(Contents(FileOf(2)), content);
    EXPECT_EQ(group->GetFileStatus(FileOf(1), 0, 1000),
              "9\tComputer1\t10.0.0.1\tNews\tIntro.SQX\n9\tComputer2\t10.0.0.2\tNews\tIntro.SQX\n");
}

TEST_F(GroupFiles, StayAsTheyWereWhenSendingIsCancelled) {
    const GroupPointer group = StartWithFiles(3, 300'000);
    // The same file twice in one sending, so the cancelling has to reach both entries.
    const int32_t slot = group->SendFiles(FileOf(1) + "\t" + FileOf(1), 0);
    AwaitTransferTo(2);
    // No sending has slot 10, so there is nothing to cancel.
    EXPECT_FALSE(group->CancelSendFiles(10));
    EXPECT_TRUE(group->CancelSendFiles(slot));
    platform::Sleep(20'000);
    EXPECT_EQ(Contents(FileOf(2)), kOld);
    EXPECT_EQ(TemporaryFiles(), 0u);
    EXPECT_EQ(group->SendFiles(FileOf(1), 0), slot) << "the slot is free again";
    platform::Sleep(20'000);
    EXPECT_TRUE(Contents(FileOf(2)) == content);
}

// A server that announces whatever it likes.
class BadServer : public TransportUser {
public:
    explicit BadServer(SimulatedNetwork& network, uint16_t port)
        : m_network(network.AddComputer()),
          m_transport(m_network->Open(port, 0), *this, CGsTransport::WithAcknowledgements, m_count) {
        // Comes last, since the transport may call back into this object from now on.
        m_transport.Start("server");
    }
    uint32_t Host() const { return m_network->OwnHost(); }
    // Writes an offer by hand, past all checks on the side of a real sender. With the size 0 the
    // file is complete with the offer, with any other size the receiver waits for pieces that
    // never come.
    void Announce(uint32_t host, uint16_t transfer, std::string_view library, std::string_view file, uint32_t flags,
                  uint32_t size = 0) {
        platform::ByteWriter offer;
        offer.Write(transfer);
        for (uint32_t number : {size, 0x01D00000u, 0u, flags}) offer.Write(number);
        WriteTexts(offer, {library, file});
        m_transport.Send(CGsFramePacket{kSendFile, offer.Data()}.Write(), host, Receivers::One);
    }
    std::vector<uint32_t> statuses;

private:
    // Accepts whatever comes from any host, so that no answer is lost to the test.
    bool Knows(const CGsPacket&, uint32_t) override { return true; }
    bool HasRoom() override { return true; }
    void Receive(IncomingMessage message) override {
        const auto frame = CGsFramePacket::Read(message.bytes);
        platform::ByteReader payload(frame->payload);
        // The status is the 32-bit number after the first five bytes of the answer.
        payload.Skip(5);
        statuses.push_back(payload.Read<uint32_t>());
    }
    void Log(std::string_view) override {}
    void TellQueueCount(size_t) override {}

    // The order of the members counts: the transport is built from the network and the counter, so
    // it must come after them, and it is destroyed before them.
    std::unique_ptr<GroupNetwork> m_network;
    std::atomic<uint16_t> m_count = 0;
    CGsTransport m_transport;
};

TEST_F(GroupFiles, LeadNowhereElse) {
    constexpr uint16_t kPort = 7009;
    AddComputers(2);
    BadServer server(network, kPort);
    FileOf(2);
    // Makes computer 2 a client of this server, so its offers are looked at and not ignored as
    // those of a stranger.
    ASSERT_TRUE(computers[1]->groups->AddGroup(LX_GROUP_CLIENT, kPort, "Sign2",
                                               {.server = server.Host(), .multicast = 0xE1060708}));
    // Status 0 is accepted, 11 refused. Names must not lead out of their library, nor be the files
    // that SQLite reads along with a schedule. With kSendToSamePath the file is a full path that
    // has to lie under C:\Data: "C:\DataX" only begins alike, and ".." would lead out again.
    const struct {
        const char* library;
        const char* file;
        uint32_t flags;
        uint32_t status;
    } kOffers[] = {
        {"News", "Fine.SQX", 0, 0},
        {"News", "..\\x.SQX", 0, 11},
        {"..\\..\\ORVID", "x.SQX", 0, 11},
        {"News", "C:\\x.SQX", 0, 11},
        {"News", "Week.SDX-journal", 0, 11},
        {"News", "Week.SDX-WAL", 0, 11},
        {" ", "C:\\x.SQX", kSendToSamePath, 11},
        {" ", "C:\\Data\\..\\x.SQX", kSendToSamePath, 11},
        {" ", "C:\\DataX\\x.SQX", kSendToSamePath, 11},
        {" ", "Z:\\tmp\\x.SQX", kSendToSamePath, 11},
        {" ", "C:\\Data\\y.SQX", kSendToSamePath, 0},
        {" ", "C:\\Data\\LXGROUP.MDB", kSendToSamePath, 11},
        {" ", "C:\\Data\\News", kSendToSamePath, 11},
        {"New", "Fine.TXT", 0, 0},
    };
    uint16_t transfer = 0;
    for (const auto& offer : kOffers) {
        server.statuses.clear();
        // Each offer gets a new transfer number, so that it isn't taken for a repetition of the
        // one before.
        server.Announce(HostOf(2), transfer++, offer.library, offer.file, offer.flags);
        platform::Sleep(500);
        EXPECT_THAT(server.statuses, ElementsAre(offer.status)) << offer.library << " " << offer.file;
    }
    EXPECT_TRUE(platform::Exists(FileOf(2, "Fine.SQX")));
    EXPECT_TRUE(platform::Exists("C:\\Data\\2x80.Mono1.L.Sign\\New.Lib\\Fine.TXT")) << "in a library that it lacked";
    EXPECT_THAT(platform::Find("C:\\*.SQX"), IsEmpty());

    server.statuses.clear();
    // Announces 100 bytes that never follow. The refused offers after it go on for 160 * 2 = 320
    // seconds, and this traffic from the same server must not keep the dead transfer alive.
    server.Announce(HostOf(2), transfer++, "News", "Never.SQX", 0, 100);
    for (int i = 0; i < 160; ++i) {
        server.Announce(HostOf(2), transfer++, "News", "..\\x.SQX", 0);
        platform::Sleep(2000);
    }
    EXPECT_EQ(std::ranges::count(server.statuses, uint32_t{LX_GROUP_DATA_NOT_RECEIVED}), 1) << "nothing came of it";
    EXPECT_EQ(TemporaryFiles(), 0u);

    // Same port but another host than the server of the group, so there must be neither an answer
    // nor a file.
    BadServer stranger(network, kPort);
    stranger.Announce(HostOf(2), transfer, "News", "Other.SQX", 0);
    platform::Sleep(500);
    EXPECT_THAT(stranger.statuses, IsEmpty());
    EXPECT_FALSE(platform::Exists(FileOf(2, "Other.SQX")));
    EXPECT_THAT(platform::Find("C:\\ORVID\\*.SQX"), IsEmpty());
}

}  // namespace

}  // namespace groupservice
