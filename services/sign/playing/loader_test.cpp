/*
 * Drives whole signs through their public calls, or through a request written straight into their
 * state, and checks what the loader makes of them. A test saves sequences, starts a sign, lets
 * time pass and then compares the state, the ring, the told faults or the bulbs that a virtual
 * card has lit. Files are deleted, cut, damaged or replaced between the steps, since much of the
 * loader's work is to cope with files that change or are late. The waits are part of the tests:
 * they are chosen against hold times, the length of a round and the two minutes that the ring can
 * hold.
 */
#include "services/sign/playing/loader.h"

#include <bit>
#include <filesystem>
#include <fstream>
#include <numeric>
#include <sstream>

#include "libs/datafile/frames_testing.h"
#include "platform/base/bytes.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/picture/video_testing.h"
#include "platform/service/event_log.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

// Holds one computer and the sign under test. StartSign comes first in tests that use the
// ready-made sequences; tests with a preview start their two signs themselves, because partners
// must be set before the threads are resumed.
class LoaderTest : public testing::Test {
protected:
    // Calls SetSign again, so whatever a test has configured for "Main" before is replaced by
    // `how`. Sequences meant for another size must therefore be saved before this call.
    void StartSign(const TestSign& how = {}) {
        computer.SetSign("Main", how);
        // Each of the three has two frames of ten seconds, so a round takes twenty seconds. Tests
        // that wait for the end of a sequence count on that.
        for (const char* path : {"C:\\A.SQX", "C:\\B.SQX", "C:\\C.SQX"})
            SaveSequence(path, computer.ConfigOf("Main"), 2,
                         [](int, CLxGphFrame& frame) { frame.GphHdr()->holdTime = 10 * kFrameTicksPerSecond; });
        sign = &computer.StartSign("Main");
        computer.Resume();
        platform::Sleep(60'000);  // the card has all that it needs
        // A sign without a card has nothing to watch, and `lit` stays empty. The watch begins
        // after the long wait, so that pictures from the start of the sign are not counted.
        if (VirtualCard* card = computer.CardOf("Main")) {
            card->Watch([this](const SignPicture& picture) {
                lit.push_back(0);
                // Adds up the set bits of all bytes: a picture with the bytes 0xFF and 0x07 is
                // recorded as 11.
                for (std::byte byte : picture.bulbs) lit.back() += std::popcount(static_cast<uint8_t>(byte));
            });
        }
    }

    // Goes around the checks of the sign's own calls, so that requests reach the loader which
    // those might refuse. The wake comes last, when the request and its data are both in place.
    void Ask(const PlayRequest& request, std::vector<std::byte> supplied = {}) {
        sign->State()->request = request;
        sign->State()->suppliedData = std::move(supplied);
        sign->State().loaderWake.Set();
    }

    // Mode and sequence, once the loader has seen what it is asked for.
    std::string Playing() {
        // Gives the loader time to take the request; one that is still there afterwards fails the
        // test. A continuous A.SQX gives "1C:\\A.SQX", and a dark sign gives "6", as it has no
        // file.
        platform::Sleep(10);
        EXPECT_EQ(sign->State()->request.code, kNoRequest);
        return std::to_string(sign->State()->current.code) + sign->State()->current.file;
    }

    // What is in the fully loaded ring, from the start record to the end record.
    std::vector<std::vector<std::byte>> Loaded() {
        // Without a fully loaded ring there may be no end record to stop at, and the loop below
        // relies on one.
        EXPECT_TRUE(sign->Ring().IsFullyLoaded());
        std::vector<std::vector<std::byte>> chunks;
        // Peeking begins wherever the sign is just now, perhaps in the middle of a round. Records
        // are passed over until a start record is found, including the end of the round that is
        // under way, and then collected up to the next end. Two frames thus give four chunks.
        for (int i = 0; chunks.empty() || !IsEnd(chunks.back()); ++i) {
            const std::span<const std::byte> chunk = sign->Ring().PeekRingFrame(i);
            if (!chunks.empty() || platform::Load32(chunk.data()) == FourCC("sos "))
                chunks.emplace_back(chunk.begin(), chunk.end());
        }
        return chunks;
    }
    static bool IsEnd(const std::vector<std::byte>& chunk) { return platform::Load32(chunk.data()) == FourCC("end "); }

    // Grows for as long as the card shows pictures and is not cleared, so tests look at its end or
    // count from its beginning.
    std::vector<int> lit;  // bulbs in each picture that the card has shown
    SignComputer computer{{.isDriven = true}};
    CSign* sign = nullptr;
};

// Copies header and bulbs out of a ring chunk, so that they outlast the frame object that reads
// them. A chunk that is no frame leaves the header zero and the bulbs empty, which the comparisons
// then show.
struct SuppliedPicture {
    tag_LX_GRP_HDR header{};
    std::vector<std::byte> bulbs;

    explicit SuppliedPicture(std::vector<std::byte>& chunk) {
        CLxGphFrame frame;
        if (!frame.AttachToFile(chunk)) return;
        header = *frame.GphHdr();
        bulbs.assign(frame.BulbData(), frame.BulbData() + frame.GetBulbObj()->GetSize());
    }
};

TEST_F(LoaderTest, PlaysWhatItIsAskedFor) {
    StartSign();
    EXPECT_EQ(Playing(), "6");
    EXPECT_TRUE(sign->PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    EXPECT_EQ(Playing(), "1C:\\A.SQX");
    EXPECT_EQ(Loaded().size(), 4u);

    EXPECT_TRUE(sign->PlaySequence("C:\\B.SQX", LX_PLAY_SEL_FRAME, 2, Store::No));
    EXPECT_EQ(Playing(), "3C:\\B.SQX");
    // Only the selected one of the two frames is in the ring, between the start and the end
    // record.
    EXPECT_EQ(Loaded().size(), 3u);
    EXPECT_TRUE(sign->SelectFrame(1, Store::No));
    EXPECT_EQ(Playing(), "3C:\\B.SQX");
    EXPECT_EQ(sign->State()->current.value, 1u);

    // A new default sequence does not interrupt what was asked for; it begins when that is
    // stopped. Where the default sequence itself is playing, the new one takes its place at once,
    // as the next step shows.
    EXPECT_TRUE(sign->SetDefaultSequence("C:\\C.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    sign->StopSequence(Store::No);
    EXPECT_EQ(Playing(), "1C:\\C.SQX");
    EXPECT_TRUE(sign->GetDefaultSeqFlag());
    EXPECT_TRUE(sign->SetDefaultSequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    EXPECT_EQ(Playing(), "1C:\\A.SQX");
    EXPECT_TRUE(sign->GetDefaultSeqFlag());
    // Unlike a stop, this leaves the sign dark although there is a default sequence, and it
    // empties the ring.
    sign->BlankSign(Store::No);
    EXPECT_EQ(Playing(), "6");
    EXPECT_EQ(sign->Ring().Count(), 0u);
}

TEST_F(LoaderTest, GoesToTheNextOfTheQueueThatCanBePlayed) {
    StartSign();
    sign->PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    EXPECT_EQ(Playing(), "1C:\\A.SQX");
    sign->QueueWindowEnable(3, 1);
    sign->QueueSequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    sign->QueueSequence("C:\\C.SQX", LX_PLAY_NUM_TIMES, 5, Store::No);
    sign->QueueSequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    // Deleted only after it was queued, so that it is the loader that finds it missing when its
    // turn comes.
    platform::Delete("C:\\B.SQX");
    sign->NextItem(Store::No);
    EXPECT_EQ(Playing(), "4C:\\C.SQX");
    EXPECT_EQ(computer.Service().FaultsOf("Main"),
              "The sequence \"C:\\B.SQX\" could not be read. The file was not found.");
    // B was passed over and C taken, which leaves A. Window 3 of the call above is windows[2]
    // here, and it must outlast the skipped entry.
    EXPECT_EQ(sign->State()->queue.size(), 1u);
    EXPECT_TRUE(sign->State()->windows[2].isEnabled);
}

// Whoever has queued them would have to do it again.
TEST_F(LoaderTest, TheQueueWaitsForAFolderThatDoesNotAnswer) {
    StartSign();
    ASSERT_EQ(platform::MakeFolder("C:\\Late"), 0u);
    for (const char* path : {"C:\\Late\\A.SQX", "C:\\Late\\B.SQX"}) ASSERT_EQ(platform::Copy("C:\\A.SQX", path), 0u);
    // Lets A play out, which takes twenty of the thirty seconds, while the folder of the next
    // entry is held up by a task that waits for the event. The caller gets the event to let the
    // folder answer again. It is shared because the task still uses it after this function has
    // returned.
    const auto queueAndHang = [&] {
        sign->PlaySequence("C:\\A.SQX", LX_PLAY_NUM_TIMES, 1, Store::No);
        EXPECT_EQ(Playing(), "4C:\\A.SQX");
        sign->QueueSequence("C:\\Late\\A.SQX", LX_PLAY_NUM_TIMES, 1, Store::No);
        sign->QueueSequence("C:\\Late\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
        const auto answer = std::make_shared<platform::Event>();
        EXPECT_FALSE(platform::DoInFolder("C:\\Late\\C.SQX", [answer] { answer->Wait(); }));
        platform::Sleep(30'000);
        EXPECT_EQ(Playing(), "6");
        EXPECT_EQ(computer.Service().FaultsOf("Main"), "The sequence \"C:\\Late\\A.SQX\" cannot be read yet.");
        return answer;
    };
    queueAndHang()->Set();
    platform::Sleep(10'000);
    EXPECT_EQ(Playing(), "4C:\\Late\\A.SQX");
    // Together with the ten seconds before, this is longer than the twenty that the late A takes,
    // however soon it began, so B has followed it.
    platform::Sleep(20'000);
    EXPECT_EQ(Playing(), "1C:\\Late\\B.SQX");

    const auto answer = queueAndHang();
    // Clearing the queue must also drop the entry that is being waited for, and its fault with it;
    // otherwise it would begin once the folder answers.
    sign->ClearQueue();
    EXPECT_EQ(Playing(), "6");
    EXPECT_EQ(computer.Service().FaultsOf("Main"), "");
    answer->Set();
}

TEST_F(LoaderTest, DropsWhatCannotBeDone) {
    StartSign();
    sign->PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
    EXPECT_EQ(Playing(), "1C:\\A.SQX");
    const uint32_t changes = sign->GetChangeFlag();
    // Requests with these codes are taken and dropped: the sequence goes on and the change flag
    // stays as it was. So do a missing file and a single step while a sequence plays continuously.
    for (uint32_t code : {7u, 8u, 10u, 13u, 1000u}) {
        Ask({.code = code, .file = "C:\\B.SQX"});
        EXPECT_EQ(Playing(), "1C:\\A.SQX") << code;
    }
    Ask({.code = LX_PLAY_CONTINUOUS, .file = "C:\\Gone.SQX"});
    EXPECT_EQ(Playing(), "1C:\\A.SQX");
    Ask({.code = LX_PLAY_SINGLE_STEP});
    EXPECT_EQ(Playing(), "1C:\\A.SQX");
    EXPECT_EQ(sign->GetChangeFlag(), changes);
}

TEST_F(LoaderTest, PlaysWhatIsLateAsSoonAsItCanBeRead) {
    SuiteKey("Signs\\Main").SetNumber("Power_Fail_State", 1);
    SuiteKey("Signs\\Main").SetText("Power_Fail_Sequence", "C:\\Late.SQX");
    SuiteKey("Signs\\Main").SetText("Default_Seq", "C:\\Later.SQX");
    StartSign();
    // Six seconds must be enough for the loader to try again after the file has come.
    const auto appears = [](const char* path) {
        EXPECT_EQ(platform::Copy("C:\\A.SQX", path), 0u);
        platform::Sleep(6000);
    };
    EXPECT_EQ(Playing(), "6");
    appears("C:\\Late.SQX");
    EXPECT_EQ(Playing(), "1C:\\Late.SQX");
    // Stopping ends the sequence from before the power failure and turns to the default one, which
    // is missing as yet, so the sign waits in the dark.
    sign->StopSequence(Store::No);
    EXPECT_EQ(Playing(), "6");
    appears("C:\\Later.SQX");
    EXPECT_EQ(Playing(), "1C:\\Later.SQX");
    EXPECT_TRUE(sign->GetDefaultSeqFlag());

    // While the missing file is awaited, the sign keeps on playing what it has. Going dark counts
    // as a new wish and ends the wait, so the file changes nothing when it comes.
    Ask({.code = LX_PLAY_CONTINUOUS, .file = "C:\\Last.SQX"});
    EXPECT_EQ(Playing(), "1C:\\Later.SQX");
    sign->BlankSign(Store::No);
    EXPECT_EQ(Playing(), "6");
    appears("C:\\Last.SQX");
    EXPECT_EQ(Playing(), "6") << "something else was asked for since";
}

TEST_F(LoaderTest, TheDefaultSequencePlaysWhereTheLastOneNoLongerFitsTheSign) {
    SuiteKey("Signs\\Main").SetNumber("Power_Fail_State", 1);
    SuiteKey("Signs\\Main").SetText("Power_Fail_Sequence", "C:\\Last.SQX");
    SuiteKey("Signs\\Main").SetNumber("Power_Fail_Seq_Mode", LX_PLAY_NUM_TIMES);
    SuiteKey("Signs\\Main").SetNumber("Power_Fail_Seq_Cnt", 100);
    SuiteKey("Signs\\Main").SetText("Default_Seq", "C:\\C.SQX");
    // Saved for 32 rows; StartSign then gives the sign its usual size, and the sequence no longer
    // fits.
    computer.SetSign("Main", {.rows = 32});
    SaveSequence("C:\\Last.SQX", computer.ConfigOf("Main"), 1);
    StartSign();
    EXPECT_EQ(Playing(), "1C:\\C.SQX");
    EXPECT_TRUE(sign->GetDefaultSeqFlag());
    EXPECT_EQ(computer.Service().FaultsOf("Main"),
              "The sequence \"C:\\Last.SQX\" is for a sign of another size or with other colours.");
    // The default sequence playing does not end the wait for the last one: the fault follows the
    // state of the file, first of the wrong size, then missing.
    platform::Delete("C:\\Last.SQX");
    platform::Sleep(6000);
    EXPECT_EQ(computer.Service().FaultsOf("Main"),
              "The sequence \"C:\\Last.SQX\" cannot be read yet. The file was not found.");
    EXPECT_EQ(platform::Copy("C:\\A.SQX", "C:\\Last.SQX"), 0u);
    platform::Sleep(6000);
    // The 4 is the mode from Power_Fail_Seq_Mode, so the awaited request comes back with its own
    // mode and displaces the default sequence.
    EXPECT_EQ(Playing(), "4C:\\Last.SQX");
    EXPECT_EQ(computer.Service().FaultsOf("Main"), "");
}

TEST_F(LoaderTest, TheDefaultSequencePlaysAsSoonAsItCanBeReadWhereTheLastOneIsGone) {
    SuiteKey("Signs\\Main").SetNumber("Power_Fail_State", 1);
    SuiteKey("Signs\\Main").SetText("Power_Fail_Sequence", "C:\\Gone.SQX");
    SuiteKey("Signs\\Main").SetText("Default_Seq", "C:\\Late.SQX");
    StartSign();
    EXPECT_EQ(Playing(), "6");
    EXPECT_EQ(platform::Copy("C:\\A.SQX", "C:\\Late.SQX"), 0u);
    platform::Sleep(6000);
    EXPECT_EQ(Playing(), "1C:\\Late.SQX");
    // Five frames with start and end make seven chunks. The copy of A takes twenty seconds a
    // round, so the new file has been read after thirty, while the loader goes on waiting for the
    // other one.
    SaveSequence("C:\\Late.SQX", sign->Config(), 5);
    platform::Sleep(30'000);
    EXPECT_EQ(Loaded().size(), 7u) << "it was corrected";
    EXPECT_EQ(computer.Service().FaultsOf("Main"),
              "The sequence \"C:\\Gone.SQX\" cannot be read yet. The file was not found.");
    EXPECT_EQ(platform::Copy("C:\\A.SQX", "C:\\Gone.SQX"), 0u);
    platform::Sleep(6000);
    EXPECT_EQ(Playing(), "1C:\\Gone.SQX");

    platform::Delete("C:\\Gone.SQX");
    platform::Delete("C:\\Late.SQX");
    sign->SignalStop();
    EXPECT_TRUE(sign->WaitForThreads(10'000));
    // The sign is started anew with both files gone. `sign` has to point to the new one, since the
    // helpers work through it.
    sign = &computer.StartSign("Main");
    sign->Resume();
    platform::Sleep(20'000);
    EXPECT_EQ(Playing(), "6");
    EXPECT_TRUE(sign->SetDefaultSequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(6000);
    EXPECT_EQ(Playing(), "1C:\\B.SQX");
}

TEST_F(LoaderTest, ADefaultSequenceThatIsChosenOnAStoppedSignBegins) {
    SuiteKey("Signs\\Main").SetText("Default_Seq", "C:\\Late.SQX");
    StartSign();
    // A stop makes the sign wait for its default sequence, which a newly chosen one can then
    // replace. A darkened sign does not wait, as the end of the test shows.
    sign->StopSequence(Store::No);
    EXPECT_EQ(Playing(), "6");
    EXPECT_FALSE(sign->GetDefaultSeqFlag());
    EXPECT_TRUE(sign->SetDefaultSequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    EXPECT_EQ(Playing(), "1C:\\B.SQX");
    EXPECT_EQ(platform::Copy("C:\\A.SQX", "C:\\Late.SQX"), 0u);
    platform::Sleep(6000);
    EXPECT_EQ(Playing(), "1C:\\B.SQX") << "the other one is no longer the default sequence";

    sign->BlankSign(Store::No);
    EXPECT_TRUE(sign->SetDefaultSequence("C:\\C.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    EXPECT_EQ(Playing(), "6") << "it was darkened";
}

// A sign with nothing else is dark meanwhile.
TEST_F(LoaderTest, TellsWhichSequencesItLeavesOut) {
    StartSign();
    SaveSequence("C:\\All.SQX", sign->Config(), 1);
    CLxSequenceFile all;
    ASSERT_TRUE(all.Open("C:\\All.SQX", LxOpenEdit));
    AddIncludes(all, {"C:\\Late.SQX"});
    ASSERT_TRUE(all.Update());
    ASSERT_TRUE(sign->PlaySequence("C:\\All.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(1000);
    // The sequence that includes the missing one goes on playing; the fault names the included
    // file and goes away at a later reading.
    EXPECT_EQ(computer.Service().FaultsOf("Main"),
              "The sequence \"C:\\Late.SQX\" cannot be read yet. The file was not found.");
    EXPECT_EQ(platform::Copy("C:\\A.SQX", "C:\\Late.SQX"), 0u);
    platform::Sleep(60'000);
    EXPECT_EQ(computer.Service().FaultsOf("Main"), "");
}

// All that was read ahead is shown first.
TEST_F(LoaderTest, WhatIsLostWhileItPlaysGivesWay) {
    StartSign({.hasCard = true});
    const char* const path = "C:\\Long.SQX";
    const auto save = [&] {
        // At 4 ticks each, 30 to a second, 5000 frames last about 167 seconds. That is more than
        // the ring holds, so the loader has to go back to the file while it plays.
        SaveSequence(path, sign->Config(), 5000, [](int, CLxGphFrame& frame) { frame.GphHdr()->holdTime = 4; });
    };
    const auto cut = [&] {
        const auto file = *platform::NativePath(path);
        std::filesystem::resize_file(file, std::filesystem::file_size(file) / 2);
    };
    const auto faults = [&] { return computer.Service().FaultsOf("Main"); };
    // Searches the whole log, which only grows. The check that nothing was put right must
    // therefore come before the one that expects it.
    const auto isPutRight = [&] {
        std::ostringstream log;
        log << std::ifstream(platform::EventLogFile()).rdbuf();
        return log.str().find("Put right: The sequence") != std::string::npos;
    };
    ASSERT_TRUE(sign->SetDefaultSequence("C:\\C.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));

    save();
    ASSERT_TRUE(sign->PlaySequence(path, LX_PLAY_NUM_TIMES, 1, Store::No));
    ASSERT_TRUE(sign->QueueSequence("C:\\B.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(1000);
    cut();
    platform::Sleep(1000);
    EXPECT_EQ(Playing(), std::string("4") + path);
    platform::Sleep(150'000);  // the ring holds two minutes of it
    EXPECT_EQ(Playing(), "1C:\\B.SQX");
    // With a queue behind it the sequence is given up for good, hence "could not". Below, where
    // the default sequence steps in, it stays awaited and the text says "cannot be read yet".
    EXPECT_EQ(faults(), "The sequence \"C:\\Long.SQX\" could not be read.");

    save();
    ASSERT_TRUE(sign->PlaySequence(path, LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(1000);
    EXPECT_EQ(faults(), "");
    platform::Delete(path);
    platform::Sleep(150'000);
    EXPECT_EQ(Playing(), "1C:\\C.SQX");
    EXPECT_TRUE(sign->GetDefaultSeqFlag());
    EXPECT_EQ(faults(), "The sequence \"C:\\Long.SQX\" cannot be read yet. The file was not found.");
    ASSERT_TRUE(sign->PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(1000);
    EXPECT_EQ(faults(), "");
    // Playing something else takes the fault away but repairs nothing, so the log must not say so.
    // Only the return of the file, at the end of the test, counts as that.
    EXPECT_FALSE(isPutRight());

    save();
    ASSERT_TRUE(sign->PlaySequence(path, LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(1000);
    platform::Delete(path);
    platform::Sleep(150'000);
    save();
    platform::Sleep(6000);
    EXPECT_EQ(Playing(), std::string("1") + path);
    EXPECT_EQ(faults(), "");
    EXPECT_TRUE(isPutRight());
}

TEST_F(LoaderTest, LeavesOutADamagedPictureAndTellsOfIt) {
    StartSign({.rows = 16, .columns = 32, .color = LX_RGB16MB});
    SaveSequence("C:\\Damaged.SQX", sign->Config(), 3);
    CLxSequenceFile file;
    ASSERT_TRUE(file.Open("C:\\Damaged.SQX", LxOpenEdit));
    file.RiffHdr()->compression = LX_COMPRESS_LOSSY;
    ASSERT_TRUE(file.Update());
    file.Close();
    std::string bytes;
    ASSERT_EQ(platform::ReadWhole("C:\\Damaged.SQX", bytes), 0u);
    constexpr size_t kHeaderFromCodec = 24;  // of a bitmap; the codec's frame follows it
    // The second "cvid" belongs to the second picture. Twenty bytes are replaced by twenty others,
    // so that lengths and positions in the file stay right and only this picture is damaged.
    bytes.replace(bytes.find("cvid", bytes.find("cvid") + 1) + kHeaderFromCodec, 20, 20, '\xA5');
    ASSERT_EQ(platform::WriteWhole("C:\\Damaged.SQX", bytes), 0u);

    ASSERT_TRUE(sign->PlaySequence("C:\\Damaged.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(1000);
    EXPECT_EQ(Loaded().size(), 4u) << "start, two frames, end";
    EXPECT_EQ(computer.Service().FaultsOf("Main"),
              "Frame 2 of \"C:\\Damaged.SQX\" is left out because its picture is damaged.");
    ASSERT_TRUE(sign->PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(1000);
    EXPECT_EQ(computer.Service().FaultsOf("Main"), "");
}

TEST_F(LoaderTest, PlaysADamagedSequenceUpToTheDamageAndTellsOfIt) {
    StartSign();
    SaveSequence("C:\\Damaged.SQX", sign->Config(), 5);
    std::string bytes;
    ASSERT_EQ(platform::ReadWhole("C:\\Damaged.SQX", bytes), 0u);
    size_t third = 0;
    // Each search starts one byte behind the last find, so after three rounds this is the position
    // of the third frame's tag. The zeros begin eight bytes before it and leave two whole frames.
    for (int frame = 1; frame <= 3; ++frame) third = bytes.find("grp ", third + 1);
    std::fill(bytes.begin() + static_cast<ptrdiff_t>(third) - 8, bytes.end(), '\0');
    ASSERT_EQ(platform::WriteWhole("C:\\Damaged.SQX", bytes), 0u);

    ASSERT_TRUE(sign->PlaySequence("C:\\Damaged.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(1000);
    EXPECT_EQ(Loaded().size(), 4u) << "start, two frames, end";
    EXPECT_EQ(computer.Service().FaultsOf("Main"),
              "Frame 3 of \"C:\\Damaged.SQX\" and all behind it are left out because the file is damaged.");
    // The corrected file is taken up without a new request, and the fault goes with it.
    SaveSequence("C:\\Damaged.SQX", sign->Config(), 5);
    platform::Sleep(10'000);
    EXPECT_EQ(Loaded().size(), 7u);
    EXPECT_EQ(computer.Service().FaultsOf("Main"), "");
}

TEST_F(LoaderTest, TheSignFollowsItsPreviewToADefaultSequenceThatIsLate) {
    computer.SetSign("Main");
    SaveSequence("C:\\A.SQX", computer.ConfigOf("Main"), 2);
    SuiteKey("Signs\\Main").SetText("Default_Seq", "C:\\Late.SQX");
    sign = &computer.StartSign("Main");
    CSign& preview = computer.StartSign("_PREVIEW_Main");
    sign->SetPartner(&preview);
    preview.SetPartner(sign);
    computer.Resume();
    platform::Sleep(60'000);
    // Only the preview is stopped, so only the preview waits for the default sequence and begins
    // it. The sign stays dark until it is told to follow.
    preview.StopSequence(Store::No);
    platform::Sleep(10);
    EXPECT_EQ(platform::Copy("C:\\A.SQX", "C:\\Late.SQX"), 0u);
    platform::Sleep(6000);
    EXPECT_TRUE(preview.GetDefaultSeqFlag());
    EXPECT_EQ(Playing(), "6");
    sign->ApplyPreviewCommand();
    EXPECT_EQ(Playing(), "1C:\\Late.SQX");
}

TEST_F(LoaderTest, ShowsAPictureThatIsHandedOver) {
    StartSign({.rows = 16, .columns = 32, .color = LX_RGB32KB});
    const std::string bulbs(sign->Config().FrameBytes(), 'x');
    EXPECT_TRUE(sign->ShowFrame(bulbs));
    EXPECT_EQ(Playing(), "1ShowFrame");
    std::vector<std::vector<std::byte>> chunks = Loaded();
    ASSERT_EQ(chunks.size(), 3u);
    const SuppliedPicture picture(chunks[1]);
    // Ten seconds: further down, 100 rounds of three frames with 4 ticks each, also 1200 ticks,
    // take as long.
    EXPECT_EQ(picture.header.holdTime, 1200u);
    EXPECT_EQ(picture.bulbs, std::vector<std::byte>(bulbs.size(), std::byte('x')));
    EXPECT_EQ(platform::Load16(&chunks[2][8]), 2);
}

TEST_F(LoaderTest, ThePreviewBeginsWithThePictureThatItsSignWasHanded) {
    computer.SetSign("Main");
    sign = &computer.StartSign("Main");
    CSign& preview = computer.StartSign("_PREVIEW_Main");
    preview.SetPartner(sign);
    computer.Resume();
    platform::Sleep(60'000);
    const std::string bulbs(sign->Config().FrameBytes(), 'x');
    EXPECT_TRUE(sign->ShowFrame(bulbs));
    platform::Sleep(1000);
    // The picture is in no file that the preview could read, so its bulbs have to come along with
    // the partner's state.
    EXPECT_TRUE(preview.CopyPartnerPlayState());
    platform::Sleep(1000);
    platform::OutBytes shown;
    EXPECT_TRUE(preview.GetBulb(shown, nullptr));
    EXPECT_EQ(shown.All(), bulbs);
}

// Sets the first `count` bits, lowest bit of each byte first: 11 gives 0xFF and 0x07. It only adds
// bits, so the picture must be dark before, and it must have room for that many.
void LightBulbs(std::byte* bulbs, int count) {
    for (int i = 0; i < count; ++i) bulbs[i / 8] |= std::byte(1 << i % 8);
}

TEST_F(LoaderTest, LongSequencesPlayWithoutAGapWhileTheyAreSaved) {
    constexpr int kFrames = 5000, kNumbers = 1000;
    StartSign({.hasCard = true});
    auto save = [&] {
        SaveSequence("C:\\Long.SQX", sign->Config(), kFrames, [](int number, CLxGphFrame& frame) {
            // Makes each picture tell its place. 5000 is a multiple of 1000, so the count runs on
            // without a break from the last frame, with 0 bulbs, to the first, with 1.
            LightBulbs(frame.BulbData(), number % kNumbers);
            frame.GphHdr()->holdTime = 4;
        });
    };
    save();
    ASSERT_TRUE(sign->PlaySequence("C:\\Long.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    for (int i = 0; i < 4; ++i) {
        platform::Sleep(100'000);
        save();
    }
    EXPECT_FALSE(sign->Ring().IsFullyLoaded());
    // 400 seconds at 30 pictures a second are some 12,000, so the sign is in its third round. A
    // picture left out or shown twice would put all later ones off in the check below.
    EXPECT_GT(lit.size(), size_t{2 * kFrames});
    for (size_t i = 0; i < lit.size(); ++i) ASSERT_EQ(lit[i], static_cast<int>(i + 1) % kNumbers) << i;
    EXPECT_EQ(sign->Counters()->framesLate, 0u);
}

TEST_F(LoaderTest, WhatWasCorrectedIsSeenAtTheNextRound) {
    StartSign({.hasCard = true});
    const auto save = [&](int first) {
        SaveSequence("C:\\Short.SQX", sign->Config(), 3, [&](int number, CLxGphFrame& frame) {
            LightBulbs(frame.BulbData(), first + number);
            frame.GphHdr()->holdTime = 4;
        });
    };
    save(0);
    ASSERT_TRUE(sign->PlaySequence("C:\\Short.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(5000);
    EXPECT_EQ(lit.back() % 10, lit.back());
    save(10);
    platform::Sleep(1500);
    ASSERT_GT(lit.size(), 6u);
    const std::vector<int> last(lit.end() - 3, lit.end());
    // The last three pictures are one round, but it may begin with any of them, for example 12,
    // 13, 11. The sum is 36 in each case, and an old picture among them would spoil it.
    EXPECT_EQ(std::accumulate(last.begin(), last.end(), 0), 11 + 12 + 13);
    EXPECT_EQ(sign->Ring().IsFullyLoaded(), true);

    ASSERT_TRUE(sign->PlaySequence("C:\\Short.SQX", LX_PLAY_NUM_TIMES, 100, Store::No));  // ten seconds
    platform::Sleep(5000);
    save(20);
    // Nine of the ten seconds are over and the correction is visible. Two seconds later the sign
    // is dark, so reading the file anew has not started the count of rounds again.
    platform::Sleep(4000);
    EXPECT_EQ(lit.back() / 10, 2);
    platform::Sleep(2000);
    EXPECT_EQ(lit.back(), 0);
}

TEST_F(LoaderTest, WhatWasCorrectedIsSeenSoonWhereItsPictureStays) {
    StartSign({.hasCard = true});
    const struct {
        uint32_t mode;
        int frames;
        uint32_t seconds;
    } cases[] = {{LX_PLAY_CONTINUOUS, 1, 100}, {LX_PLAY_SEL_FRAME, 2, 100}, {LX_PLAY_CONTINUOUS, 2, 10'000}};
    for (const auto& [mode, frames, seconds] : cases) {
        for (const int bulbs : {1, 2}) {
            SaveSequence("C:\\Notice.SQX", sign->Config(), frames, [&](int number, CLxGphFrame& frame) {
                LightBulbs(frame.BulbData(), 10 * number + bulbs);
                frame.GphHdr()->holdTime = seconds * kFrameTicksPerSecond;
            });
            // Asked for once per case; the second version has to be noticed without a request. The
            // first frame lights 11 and then 12 bulbs, a second one would light 21 or 22.
            if (bulbs == 1) {
                ASSERT_TRUE(sign->PlaySequence("C:\\Notice.SQX", mode, 1, Store::No));
            }
            platform::Sleep(5000);
            EXPECT_EQ(lit.back(), 10 + bulbs) << seconds;
        }
    }
}

// Each order would leave one more thread there, for as long as the folder doesn't answer.
TEST_F(LoaderTest, LooksForNothingInAFolderThatHoldsOthersUp) {
    StartSign({.hasCard = true});
    ASSERT_EQ(platform::MakeFolder("C:\\Late"), 0u);
    const auto save = [&](int bulbs) {
        SaveSequence("C:\\Late\\A.SQX", sign->Config(), 1, [&](int, CLxGphFrame& frame) {
            LightBulbs(frame.BulbData(), bulbs);
            frame.GphHdr()->holdTime = 4;
        });
    };
    save(1);
    ASSERT_TRUE(sign->PlaySequence("C:\\Late\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    const auto answer = std::make_shared<platform::Event>();
    // Returns false because the task is still waiting. It is about another file, but the whole
    // folder counts as held up, so the change to A.SQX is not looked for until the event is set.
    EXPECT_FALSE(platform::DoInFolder("C:\\Late\\B.SQX", [answer] { answer->Wait(); }));
    save(2);
    platform::Sleep(10'000);
    EXPECT_EQ(lit.back(), 1);
    answer->Set();
    platform::Sleep(1500);
    EXPECT_EQ(lit.back(), 2);
}

// Else the ring would fill with it many times over, and show each as it was then.
TEST_F(LoaderTest, WhatTookThePlaceOfALongerSequenceIsCorrectedAsSoon) {
    StartSign({.hasCard = true});
    const auto save = [&](int frames, int bulbs) {
        SaveSequence("C:\\Film.SQX", sign->Config(), frames, [&](int, CLxGphFrame& frame) {
            LightBulbs(frame.BulbData(), bulbs);
            frame.GphHdr()->holdTime = 4;
        });
    };
    save(5000, 1);
    ASSERT_TRUE(sign->PlaySequence("C:\\Film.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(150'000);  // the ring holds two minutes of it
    save(3, 2);
    // Lets all that was read ahead of the long version be shown before the short one is expected.
    platform::Sleep(150'000);
    EXPECT_EQ(lit.back(), 2);
    save(3, 3);
    // This is soon enough only if the ring holds the three frames once and not two minutes of
    // repeated rounds.
    platform::Sleep(1500);
    EXPECT_EQ(lit.back(), 3);
}

TEST_F(LoaderTest, ShowsVideos) {
    StartSign({.hasCard = true});
    platform::Clip clip;
    for (int number : {1, 2, 3, 4}) {
        platform::Bitmap picture(clip.width, clip.height, 24);
        for (int x = 0; x < number; ++x) platform::SetPixel(picture, x, 0, 0xFFFFFF);
        clip.pictures.push_back(platform::Clip::Raw(picture));
    }
    ASSERT_EQ(platform::WriteWhole("C:\\Clip.avi", clip.File()), 0u);
    ASSERT_TRUE(sign->PlaySequence("C:\\Clip.avi", LX_PLAY_CONTINUOUS, 0, Store::No));
    // Six pictures of 33 milliseconds: the four of the clip, then the first two again.
    platform::Sleep(6 * 33);
    EXPECT_EQ(lit, (std::vector{1, 2, 3, 4, 1, 2}));
}

// Programs do not wait for the loader between the two, and it takes its time to open a long sequence.
TEST(LoaderInRealTime, WhatIsQueuedWaitsForWhatWasJustAskedFor) {
    SignComputer computer;
    computer.SetSign("Main");
    SaveSequence("C:\\Long.SQX", computer.ConfigOf("Main"), 5000);
    SaveSequence("C:\\Short.SQX", computer.ConfigOf("Main"), 1);
    CSign& sign = computer.StartSign("Main");
    computer.Resume();
    // The request is checked as well, because `current` may still be the darkness of the round
    // before while a new request waits.
    const auto isDark = [&] { return !sign.State()->HasRequest() && sign.State()->current.code == LX_PLAY_BLANK; };
    for (int i = 0; i < 100; ++i) {
        sign.PlaySequence("C:\\Long.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
        sign.QueueSequence("C:\\Short.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
        // The request just made has to count as playing although the loader may not have taken it;
        // otherwise the queued sequence could begin at once. Darkening the sign empties the queue
        // too, or the next round would find two entries. Repeating it gives the threads many
        // chances to meet at different moments.
        ASSERT_EQ(sign.State()->queue.size(), 1u) << i;
        sign.BlankSign(Store::No);
        while (!isDark()) platform::Sleep(1);
    }
}

}  // namespace

}  // namespace signservice
