/*
 * Runs SaveVideoSound on files in memory and looks at the bytes of the WAV file that results. Clip
 * builds the films with a chosen sound and format, and MemoryFile provides the descriptors for
 * both sides. The tests cover sound that is copied unchanged, sound that has to be decoded, the
 * ways in which the work can end early, and damaged films.
 */
#include "platform/picture/video_sound.h"

#include <cstdlib>
#include <string>

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/picture/picture_testing.h"
#include "platform/picture/video_testing.h"

namespace platform {
namespace {

// A file that lies in memory.
struct MemoryFile {
    explicit MemoryFile(const std::string& bytes = {}) : descriptor(memfd_create("test", MFD_CLOEXEC)) {
        EXPECT_EQ(write(*descriptor, bytes.data(), bytes.size()), static_cast<ssize_t>(bytes.size()));
    }
    std::string Bytes() const {
        // Size and contents are read without regard to the current position, which stands wherever
        // the last writer left it.
        std::string bytes(static_cast<size_t>(lseek(*descriptor, 0, SEEK_END)), '\0');
        EXPECT_EQ(pread(*descriptor, bytes.data(), bytes.size(), 0), static_cast<ssize_t>(bytes.size()));
        return bytes;
    }
    OwnedFd descriptor;
};

Clip WithSound(const std::string& sound) {
    Clip clip;
    clip.sound = sound;
    for (int i = 0; i < 10; ++i) clip.pictures.push_back(Clip::Raw(Gradient(32, 16)));
    return clip;
}

std::string Counting(size_t size) {
    std::string sound(size, '\0');
    // Neighbors differ by 7 or 8, as in 0, 7, 15, 23, 31, so bytes that are lost, doubled or moved
    // show up in the comparison.
    for (size_t i = 0; i < size; ++i) sound[i] = static_cast<char>(i * 31 >> 2);
    return sound;
}

bool GoOn(int) {
    return true;
}

TEST(VideoSound, BecomesAWaveFile) {
    const std::string sound = Counting(5000);
    // 4096 bytes are 16 whole blocks of the packed format, so no block is left incomplete at the
    // end.
    Clip plain = WithSound(sound), packed = WithSound(sound.substr(0, 4096));
    // A format that goes on with 32 bytes of its own: blocks of 256 bytes with 500 samples.
    packed.soundFormat = std::string(
        "\2\0\1\0\x40\x1F\0\0\0\x10\0\0\0\1\4\0\x20\0\xF4\1\7\0\0\1\0\0\0\2\0\xFF\0\0\0\0\xC0"
        "\0\x40\0\xF0\0\0\0\xCC\1\x30\xFF\x88\1\x18\xFF",
        50);
    for (const Clip& clip : {plain, packed}) {
        const MemoryFile video(clip.File()), wave;
        int last = -1;
        const auto goOn = [&](int percent) {
            // Strictly greater, because the same percentage must not be reported twice.
            EXPECT_GT(percent, last);
            last = percent;
            return true;
        };
        ASSERT_EQ(SaveVideoSound(*video.descriptor, *wave.descriptor, goOn), SoundResult::Saved);
        // Progress is taken at the packets and the index lies behind the last of them, so 100 is
        // not expected.
        EXPECT_GT(last, 80);
        const std::string file = wave.Bytes();
        // Leaves out the 4 bytes at offset 4, which hold the size of the file less the first 8
        // bytes and are checked next.
        EXPECT_EQ(file.substr(0, 4) + file.substr(8, 8), "RIFFWAVEfmt ");
        EXPECT_EQ(Load32(&file[4]), file.size() - 8);
        // The format begins at 20, behind the 12 bytes of the file's head and the 8 of its own
        // chunk, and has to come through unchanged.
        EXPECT_EQ(file.substr(20, clip.soundFormat.size()), clip.soundFormat);
        const size_t data = file.find("data");
        ASSERT_NE(data, file.npos);
        EXPECT_EQ(Load32(&file[data + 4]), clip.sound.size());
        EXPECT_EQ(file.substr(data + 8, clip.sound.size()), clip.sound);
    }
}

// As the sound of a disc: layer 2, 44100 samples a second in pieces of 1152.
TEST(VideoSound, BecomesSamplesWhereFewPlayersKnowItsCoding) {
    Clip clip = WithSound({});
    clip.soundFormat = std::string("\x50\0\1\0\x44\xAC\0\0\x80\x3E\0\0\1\0\0\0", 16);
    const int kPieces = 20;
    for (int i = 0; i < kPieces; ++i) {
        // A piece of 1152 samples takes 144 * 128000 / 44100 = 417.9 bytes, cut to whole ones.
        std::string piece(417, '\0');  // silence, 128000 bits a second
        piece.replace(0, 4, "\xFF\xFD\x80\xC0");
        clip.sound += piece;
    }
    const MemoryFile video(clip.File()), wave;
    ASSERT_EQ(SaveVideoSound(*video.descriptor, *wave.descriptor, GoOn), SoundResult::Saved);
    const std::string file = wave.Bytes();
    EXPECT_EQ(Load16(&file[20]), 1);   // samples
    EXPECT_EQ(Load16(&file[34]), 16);  // bits of each
    // One channel with 2 bytes a sample makes 20 * 1152 * 2 = 46080 bytes. Two pieces, 4608 bytes,
    // are allowed for the header and for what the decoder holds back or drops.
    EXPECT_NEAR(double(file.size()), kPieces * 1152 * 2, 1152 * 2 * 2);
}

TEST(VideoSound, TellsWhyItEnded) {
    const MemoryFile video(WithSound(Counting(100000)).File()), silent(WithSound({}).File()), none("no video"), wave;
    EXPECT_EQ(SaveVideoSound(*silent.descriptor, *wave.descriptor, GoOn), SoundResult::NoSound);
    EXPECT_EQ(SaveVideoSound(*none.descriptor, *wave.descriptor, GoOn), SoundResult::CannotRead);
    // The film is long enough to be read in many steps, so the answer turns to false on the way.
    EXPECT_EQ(SaveVideoSound(*video.descriptor, *wave.descriptor, [](int percent) { return percent < 50; }),
              SoundResult::Cancelled);
    // On this device writing fails for lack of space, while opening it works.
    const OwnedFd full(open("/dev/full", O_WRONLY | O_CLOEXEC));
    EXPECT_EQ(SaveVideoSound(*video.descriptor, *full, GoOn), SoundResult::CannotWrite);
}

TEST(VideoSound, DamagedFilesAreHarmless) {
    // The result does not matter here, as damage may hit the pictures, the sound or the headers;
    // the call only has to come back.
    Damage(WithSound(Counting(3000)).File(), 200, [](const std::string& bad) {
        const MemoryFile video(bad), wave;
        SaveVideoSound(*video.descriptor, *wave.descriptor, GoOn);
    });
}

}  // namespace
}  // namespace platform
