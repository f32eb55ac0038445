/*
 * Runs a loader against files in a test folder and a ring that the test itself empties. Save
 * writes a sequence, Play empties the ring and begins, Load drives LoadFrames until there is a
 * time to wait, and TakeAll turns what is in the ring into text to compare. So a test shows both
 * what was loaded and how long the loader would wait next.
 */
#include "services/sign/playing/sequence_loader.h"

#include <filesystem>

#include <gmock/gmock.h>

#include "libs/datafile/frames_testing.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

class SequenceLoaderTest : public testing::Test {
protected:
    // The short sequences fit into this ring whole. SetRing is a function of its own because
    // ASSERT_TRUE returns, which a constructor does not allow.
    SequenceLoaderTest() { SetRing(1 << 20); }

    void SetRing(size_t bytes) { ASSERT_TRUE(ring.SetSize(bytes, 0)); }

    // A file whose frames are pictures, and for each of `includes` a frame that names these files.
    void Save(const char* path, int pictures, const std::vector<std::vector<std::string>>& includes = {}) {
        CLxSequenceFile file;
        ASSERT_TRUE(file.OpenCreate(path, 64, 128, LX_MONO1, LX_LED));
        for (int i = 0; i < pictures; ++i) ASSERT_GT(file.AddFrame(FourCC("grp "), -1), 0);
        for (const auto& names : includes) {
            CLxIncFrame& frame = AddIncludes(file, names);
            // The file is named but its field is switched off, so it must not play even though it
            // exists.
            for (size_t i = 0; i < names.size(); ++i) {
                if (names[i] == "Off.SQX") frame.EnableField(static_cast<int>(i), false);
            }
        }
        ASSERT_TRUE(file.Update());
    }

    void Play(const char* path, std::optional<uint32_t> only = {}) {
        // The loader begins with the ring as it is, so chunks of an earlier case would otherwise
        // stay in front.
        ring.ResetRing();
        ASSERT_TRUE(loader.Play(path, only));
    }

    int LoadOne() {
        const int wait = loader.LoadFrames();
        // LoadFrames gives kForever both after it started a read and when all is done; IsReading
        // tells them apart. While the worker is busy this waits for it and gives 0, to go on. That
        // holds for closing the file at a full ring, too: the 50 then comes from the next call.
        return loader.HasRead().Wait(loader.IsReading() ? platform::kForever : 0) ? 0 : wait;
    }

    // Loads until there is something to wait for, and gives that time.
    int Load() {
        int wait;
        do wait = LoadOne();
        while (wait == 0);
        return wait;
    }

    // Takes what is in the ring: "sos", numbers of pictures, names of included files, "end" with its number.
    std::string TakeAll() {
        std::string all;
        // Counted beforehand, since a ring that holds the whole sequence gives its chunks again
        // and would never run empty.
        for (uint32_t left = ring.Count(); left > 0; --left) {
            std::span<const std::byte> chunk = ring.PeekRingFrame();
            std::vector<std::byte> copy(chunk.begin(), chunk.end());
            CLxIncludeFld include;
            CLxGphFrame picture;
            CLxEosFrame end;
            if (include.AttachToFile(copy))
                all += std::string(include.GetPtrToString()) + ": ";
            else if (picture.AttachToFile(copy))
                all += std::to_string(picture.GetFrameNumber()) + " ";
            else if (end.AttachToFile(copy))
                all += "end" + std::to_string(end.GetFrameNumber()) + " ";
            else
                all += "sos ";
            EXPECT_TRUE(ring.GetRingFrame());
        }
        return all;
    }

    // The order matters: the ring is built from the members above it, and the loader, as the last
    // one, is destroyed first, while ring and files are still there.
    platform::TestRoot root;
    const SignConfig sign;
    platform::Event filled;
    PerfSlot* counters = nullptr;
    FrameRing ring{filled, counters};
    const size_t longest = MaxChunkBytes(sign);
    SequenceLoader loader{sign, 30, ring};
};

TEST_F(SequenceLoaderTest, WhatFitsIsReadOnce) {
    Save("C:\\A.SQX", 3);
    Play("C:\\A.SQX");
    EXPECT_EQ(loader.LastFrame(), 3u);
    EXPECT_EQ(Load(), platform::kForever);
    EXPECT_TRUE(ring.IsFullyLoaded());
    // With the file gone, the second round can come from nowhere but the ring. The end has the
    // number after the last picture, so 4 for three pictures.
    EXPECT_EQ(platform::Delete("C:\\A.SQX"), 0u);
    EXPECT_EQ(TakeAll(), "sos 1 2 3 end4 ");
    EXPECT_EQ(TakeAll(), "sos 1 2 3 end4 ");
}

// The pictures take about four of the longest chunks and the ring has three, so no pass fits. Load
// therefore stops with 50, the time for a full ring, and by then the file is closed, so that Save
// can write it.
TEST_F(SequenceLoaderTest, LongSequencesAreReadAgainAsFastAsTheyPlay) {
    SetRing(3 * longest);
    const int count = static_cast<int>(4 * longest / sign.FrameBytes());
    Save("C:\\A.SQX", count);
    Play("C:\\A.SQX");
    std::string once = "sos ";
    for (int i = 1; i <= count; ++i) once += std::to_string(i) + " ";
    once += "end" + std::to_string(count + 1) + " ";

    std::string all;
    while (all.size() < 3 * once.size()) {
        EXPECT_EQ(Load(), 50);
        // An operator saves while it plays.
        Save("C:\\A.SQX", count);
        all += TakeAll();
    }
    EXPECT_EQ(all.substr(0, 3 * once.size()), once + once + once);

    ASSERT_EQ(platform::SetWriteTime("C:\\A.SQX", platform::FileTimeNow() + platform::kTicksPerSecond), 0u);
    // This may read the file again, but NoteFiles keeps the first write time, so the new one still
    // counts as a change.
    Load();
    EXPECT_TRUE(loader.IsOutdated()()) << "the ring may keep frames from before";
}

// Gone.SQX and Off.SQX leave nothing in the ring. C.SQX is found beside B.SQX, which names it, not
// beside A.SQX. A.SQX ends with 4: one picture and two frames with includes come before.
TEST_F(SequenceLoaderTest, IncludesPlayInOrder) {
    Save("C:\\A.SQX", 1, {{"Sub\\B.SQX", "Gone.SQX", "Off.SQX", "D.SQX"}, {"D.SQX"}});
    Save("C:\\D.SQX", 1);
    Save("C:\\Off.SQX", 1);
    platform::MakeFolder("C:\\Sub");
    Save("C:\\Sub\\B.SQX", 0, {{"C.SQX"}});
    Save("C:\\Sub\\C.SQX", 2);
    Play("C:\\A.SQX");
    EXPECT_EQ(Load(), platform::kForever);
    EXPECT_EQ(TakeAll(),
              "sos 1 Sub\\B.SQX: sos C.SQX: sos 1 2 end3 end2 D.SQX: sos 1 end2 "
              "D.SQX: sos 1 end2 end4 ");
}

// A file that includes itself must not go on for ever: it is opened eight times, and the include
// in the eighth is passed over.
TEST_F(SequenceLoaderTest, IncludesEndAtTheLastLevel) {
    Save("C:\\A.SQX", 0, {{"A.SQX"}});
    Play("C:\\A.SQX");
    EXPECT_EQ(Load(), platform::kForever);
    std::string all;
    for (int i = 0; i < 7; ++i) all += "sos A.SQX: ";
    all += "sos ";
    for (int i = 0; i < 8; ++i) all += "end2 ";
    EXPECT_EQ(TakeAll(), all);
}

// A selection without a picture, such as 0 or 9 of five, still gives kForever and not the 1000 of
// an empty sequence, because EndPass returns that only while the ring is not fully loaded.
TEST_F(SequenceLoaderTest, OneSelectedFrameStaysAlone) {
    Save("C:\\A.SQX", 5);
    const struct {
        uint32_t frame;
        const char* loaded;
    } cases[] = {
        {3, "sos 3 end4 "}, {5, "sos 5 end6 "}, {0, "sos end1 "}, {9, "sos end9 "}, {UINT32_MAX, "sos end65535 "}};
    for (const auto& [frame, loaded] : cases) {
        Play("C:\\A.SQX", frame);
        EXPECT_EQ(Load(), platform::kForever);
        EXPECT_EQ(TakeAll(), loaded);
    }
}

// Something happens to the file of a long sequence, then its next frames are due.
TEST_F(SequenceLoaderTest, FilesThatGoOrChangeWhileTheyPlay) {
    SetRing(3 * longest);
    const int count = static_cast<int>(4 * longest / sign.FrameBytes());
    SignConfig otherSign;
    otherSign.rows = 16;
    // The same file as C:\A.SQX, by the path that std::filesystem needs to cut it.
    const std::filesystem::path file = root.Folder() / "drive_c" / "A.SQX";
    const struct {
        const char* what;
        std::function<void()> happen;
        int wait;  // after the ring has run empty
    } cases[] = {
        {"deleted", [&] { platform::Delete("C:\\A.SQX"); }, 100},
        {"for another sign", [&] { SaveSequence("C:\\A.SQX", otherSign, 1); }, 100},
        {"not a sequence", [&] { platform::WriteWhole("C:\\A.SQX", "text"); }, 100},
        {"empty", [&] { platform::WriteWhole("C:\\A.SQX", ""); }, 100},
        {"cut", [&] { std::filesystem::resize_file(file, std::filesystem::file_size(file) / 2); }, 100},
        {"without frames", [&] { Save("C:\\A.SQX", 0); }, 1000},
    };
    for (const auto& [what, happen, wait] : cases) {
        SCOPED_TRACE(what);
        Save("C:\\A.SQX", count);
        Play("C:\\A.SQX");
        int last = 0;
        // The change comes after the second round. The other four use up what was read ahead, so
        // that the last wait is that of the changed file: 100 to try again, or 1000 after a pass
        // without pictures.
        for (int i = 0; i < 6; ++i) {
            last = Load();
            TakeAll();
            if (i == 1) happen();
        }
        EXPECT_EQ(last, wait);
    }
}

TEST_F(SequenceLoaderTest, EndsWhereOthersCutTheFile) {
    Save("C:\\A.SQX", 100);
    Play("C:\\A.SQX");
    // Begin has read the start and pictures 1 and 2. The first call puts these and reads 3, the
    // fourth puts 5 and reads 6, so the file is cut in the middle of a pass.
    for (int i = 0; i < 4; ++i) EXPECT_EQ(LoadOne(), 0);
    std::filesystem::resize_file(root.Folder() / "drive_c" / "A.SQX", 4096);
    // A failed read would give 100; kForever means that the pass came to its end. How many
    // pictures follow the third is left open.
    EXPECT_EQ(Load(), platform::kForever);
    EXPECT_THAT(TakeAll(), testing::StartsWith("sos 1 2 3 "));
}

}  // namespace

}  // namespace signservice
