// Mirrors of disks and shares that are mounted late, lose their power, fill up or hang.
#include <atomic>
#include <filesystem>
#include <fstream>

#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/mount.h>
#include <sys/prctl.h>
#include <sys/syscall.h>

#include "libs/mirror/mirror_testing.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/with_mounts.h"

namespace mirror {

namespace {

using platform::Sleep;

// The age at which a leftover goes lies between the two looks: it has to stay after 23 hours and
// be gone after 23 + 3 = 26.
TEST(MirrorOfADisk, ClearsAwayWhatAPowerCutLeftHalfCopied) {
    const platform::TestRoot root;
    const platform::DrivenClock clock(platform::FileTimeNow());  // files have times by the real one
    for (const char* folder : {"C:\\From", "C:\\To"}) platform::MakeFolder(folder);
    const auto half = *platform::NativePath("C:\\To") / "film\u2192new";
    // The unnamed stream closes at the end of this statement, so the file is complete before the
    // mirror starts.
    std::ofstream(half) << "half";
    const auto mirror = CLxMirrorWorker::Make(MirrorOf("C:\\From", "C:\\To"), {.log = [](auto&, auto) {}});
    ASSERT_TRUE(mirror->Start());
    mirror->Run();
    Sleep(23 * 3'600'000);
    EXPECT_TRUE(std::filesystem::exists(half));
    Sleep(3 * 3'600'000);
    EXPECT_FALSE(std::filesystem::exists(half));
}

// Its place is a folder of another disk.
TEST(MirrorOfADisk, WaitsUntilItIsMounted) {
    // Each number returned from 1 to 6 names the step that failed, and 0 is success. Where the
    // small disks cannot be mounted, kNoSmallDisk is returned instead.
    platform::TestRoot root;
    platform::TestWithMounts([] {
        platform::DrivenClock clock;
        for (const char* folder : {"C:\\Disk", "C:\\Home", "C:\\To"}) platform::MakeFolder(folder);
        const auto disk = *platform::NativePath("C:\\Disk"), home = *platform::NativePath("C:\\Home");
        if (!platform::MountSmallDisk(disk, 1) || !platform::MountSmallDisk(home, 1)) return platform::kNoSmallDisk;
        platform::MakeFolder("C:\\Home\\From");
        const auto from = *platform::NativePath("C:\\Home\\From");
        // A bind mount shows the contents of "Disk" at "From" and hides what lies in "From"
        // itself, until it is unmounted. So one path leads to two different folders in the course
        // of the test.
        const auto mount = [&] { return ::mount(disk.c_str(), from.c_str(), nullptr, MS_BIND, nullptr) == 0; };
        const CLxMirrorDef definition = MirrorOf("C:\\Home\\From", "C:\\To");
        // Gives the worker to the caller, who decides how long it lives: with reset() the mirror
        // ends right after its start, while a kept one goes on following.
        const auto start = [&](bool isAutomatic) {
            auto worker = CLxMirrorWorker::Make(definition, {.log = [](auto&, auto) {}, .isAutomatic = isAutomatic});
            if (worker->Start()) worker->Run();
            return worker;
        };
        const auto write = [](const char* path) {  // an hour that is over
            platform::WriteWhole(path, "1");
            platform::SetWriteTime(path, 0x01D0000000000000);
        };
        write("C:\\Disk\\a");
        if (!mount()) return 1;
        // There is no Sleep before the check, so the copy has to be made by the time the worker is
        // gone.
        start(false).reset();
        if (!platform::Exists("C:\\To\\a")) return 2;

        // The computer starts again, and something lies where the disk is to be.
        umount2(from.c_str(), MNT_DETACH);
        // The disk is unmounted now, so this lands in the bare folder on the "Home" disk.
        write("C:\\Home\\From\\wrong");
        // Started automatically, the mirror may not take the bare folder for the source: otherwise
        // it would copy "wrong" and, having MIRROR_DELETE, remove "a". It is kept, as the steps
        // below need it to notice the mount.
        const auto late = start(true);
        Sleep(20'000);
        if (!platform::Exists("C:\\To\\a") || platform::Exists("C:\\To\\wrong")) return 3;
        write("C:\\Disk\\b");
        if (!mount()) return 1;
        // The mirror started above gets six seconds to see the disk come and to copy "b"; nobody
        // starts it again.
        Sleep(6'000);
        if (!platform::Exists("C:\\To\\b")) return 4;

        // It is pulled out, and a person wants the folder as it is.
        umount2(from.c_str(), MNT_DETACH);
        // "From" now shows only "wrong" again. For the running mirror that must not count as a
        // deletion of "b".
        Sleep(20'000);
        if (!platform::Exists("C:\\To\\b")) return 5;
        // The same folder, but not started automatically: now its contents count as they are, so
        // "wrong" is copied and "b" is deleted.
        start(false).reset();
        return platform::Exists("C:\\To\\wrong") && !platform::Exists("C:\\To\\b") ? 0 : 6;
    });
}

// With its power, a server loses what was written last.
TEST(MirrorOfAShare, DeletesOnlyWhatWasThereForAMinute) {
    // Three files with three fates: "a" is deleted 10 seconds after the start and its copy has to
    // stay, "b" is deleted after 10 + 300 = 310 seconds and its copy has to go, and "c" is not
    // touched.
    platform::TestRoot root;
    platform::TestWithMounts([&] {
        // Has to come before the mirror starts, as the last check looks for "b" in
        // home/Trash/files.
        setenv("XDG_DATA_HOME", (root.Folder() / "home").c_str(), 1);
        platform::DrivenClock clock;
        for (const char* folder : {"C:\\Behind", "C:\\Share", "C:\\To"}) platform::MakeFolder(folder);
        for (const char* file : {"C:\\Behind\\a", "C:\\Behind\\b", "C:\\Behind\\c"}) {
            platform::WriteWhole(file, "1");
            platform::SetWriteTime(file, 0x01D0000000000000);
        }
        const platform::QuietShare share(*platform::NativePath("C:\\Behind"), *platform::NativePath("C:\\Share"));
        if (!share.IsThere()) return platform::kNoSmallDisk;
        const CLxMirrorDef definition = MirrorOf("C:\\Share", "C:\\To", kAll | MIRROR_BIDIRECTIONAL);
        const auto mirror = CLxMirrorWorker::Make(definition, {.log = [](auto&, auto) {}});
        if (!mirror->Start()) return 1;
        mirror->Run();
        Sleep(10'000);
        // Deleted in the folder behind the share and not through it, as when the server itself
        // loses the file.
        platform::Delete("C:\\Behind\\a");
        Sleep(300'000);
        if (!platform::Exists("C:\\To\\a")) return 2;
        platform::Delete("C:\\Behind\\b");
        Sleep(300'000);
        // It is not enough that the copy of "b" is gone: it has to lie in the trash, where a
        // person can get it back.
        return !platform::Exists("C:\\To\\b") && platform::Exists("C:\\To\\c") &&
                       std::filesystem::exists(root.Folder() / "home/Trash/files/b")
                   ? 0
                   : 3;
    });
}

// Both sides change between two looks of the mirror: the share gets a newer "a" while the copy is
// deleted. As the mirror works both ways, the deletion could be carried to the share and take the
// saved text with it. The newer file has to win and be copied again.
TEST(MirrorOfAShare, DeletesNothingThatSomebodyHasJustSavedThere) {
    platform::TestRoot root;
    platform::TestWithMounts([] {
        platform::DrivenClock clock;
        for (const char* folder : {"C:\\Behind", "C:\\Share", "C:\\To"}) platform::MakeFolder(folder);
        platform::WriteWhole("C:\\Behind\\a", "1");
        platform::SetWriteTime("C:\\Behind\\a", 0x01D0000000000000);
        const platform::QuietShare share(*platform::NativePath("C:\\Behind"), *platform::NativePath("C:\\Share"), 60);
        if (!share.IsThere()) return platform::kNoSmallDisk;
        const auto mirror = CLxMirrorWorker::Make(MirrorOf("C:\\Share", "C:\\To", kAll | MIRROR_BIDIRECTIONAL),
                                                  {.log = [](auto&, auto) {}});
        if (!mirror->Start()) return 1;
        mirror->Run();
        Sleep(10'000);
        if (!platform::Exists("C:\\To\\a")) return 2;
        platform::WriteWhole("C:\\Behind\\a", "saved");
        // Later than the first time, so the file counts as changed since it was copied.
        platform::SetWriteTime("C:\\Behind\\a", 0x01D0000100000000);
        platform::Delete("C:\\To\\a");
        Sleep(10'000);
        std::string copy;
        // ReadWhole gives 0 when it succeeds, so a missing copy and one with the old text both end
        // in 3.
        return platform::ReadWhole("C:\\To\\a", copy) || copy != "saved" ? 3 : 0;
    });
}

// All files there belong to the account that the share was mounted for, and nobody else may date them.
TEST(MirrorOfAShare, CopiesFilesThatItMayNotDate) {
    // The ban on dating is made with a system call filter, so no real share is needed. The mirror
    // has to copy the first version, and then also notice the second one, though it could not give
    // its copy the date of the source.
    platform::TestRoot root;
    platform::TestWithMounts([] {
        platform::DrivenClock clock;
        for (const char* folder : {"C:\\From", "C:\\Share"}) platform::MakeFolder(folder);
        for (const char* version : {"C:\\From\\a", "C:\\next"}) {
            // Each file holds its own path as its text, which tells later which version was
            // copied. Both get the same date, so the date alone does not tell them apart.
            platform::WriteWhole(version, version);
            platform::SetWriteTime(version, 0x01D0000000000000);
        }
        // Loads the number of the system call. If it is utimensat, the jump goes 0 steps on, to
        // the refusal with EPERM; otherwise it skips 1 and reaches the line that allows the call.
        sock_filter refuse[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                                BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_utimensat, 0, 1),
                                BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EPERM),
                                BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)};
        const sock_fprog program = {std::size(refuse), refuse};
        // Without PR_SET_NO_NEW_PRIVS the kernel takes a filter only from a privileged process. A
        // filter cannot be removed and is inherited by threads made later, so it comes after the
        // files above are dated and before the mirror is made.
        if (prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) || prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program))
            return platform::kNoSmallDisk;
        const auto mirror = CLxMirrorWorker::Make(MirrorOf("C:\\From", "C:\\Share"), {.log = [](auto&, auto) {}});
        if (!mirror->Start()) return 1;
        mirror->Run();
        Sleep(10'000);
        if (platform::Replace("C:\\next", "C:\\From\\a")) return 2;
        Sleep(10'000);
        std::string copy;
        return platform::ReadWhole("C:\\Share\\a", copy) || copy != "C:\\next" ? 3 : 0;
    });
}

// The trash of the copy's disk would fill it for good.
TEST(MirrorOfADisk, HoldsTheLastOfManyFilms) {
    // Nine films of 6 MiB, 54 MiB together, pass one at a time over a small disk. If the deleted
    // copies stayed on that disk, there would soon be no room for the next film, and the test
    // would end with 2.
    platform::TestRoot root;
    platform::TestWithMounts([&] {
        // This puts the person's trash outside "To", the folder that the small disk is mounted on.
        setenv("XDG_DATA_HOME", (root.Folder() / "home").c_str(), 1);
        platform::DrivenClock clock;
        for (const char* folder : {"C:\\From", "C:\\To"}) platform::MakeFolder(folder);
        if (!platform::MountSmallDisk(*platform::NativePath("C:\\To"), 20)) return platform::kNoSmallDisk;
        const CLxMirrorDef definition = MirrorOf("C:\\From", "C:\\To");
        const auto mirror = CLxMirrorWorker::Make(definition, {.log = [](auto&, auto) {}});
        if (!mirror->Start()) return 1;
        mirror->Run();
        for (const char* film : {"1", "2", "3", "4", "5", "6", "7", "8", "9"}) {
            const std::string path = std::string("C:\\From\\") + film;
            // 6 << 20 bytes, each of them the digit that names the film.
            platform::WriteWhole(path, std::string(6 << 20, *film));
            platform::SetWriteTime(path, 0x01D0000000000000);
            Sleep(10'000);
            if (!platform::Exists(std::string("C:\\To\\") + film)) return 2;
            // Deleting the film has to make the mirror free the room of its copy before the next
            // one is written.
            platform::Delete(path);
            Sleep(10'000);
        }
        return 0;
    });
}

// In real time: a share that hangs knows no other.
TEST(Mirrors, RunBesideAShareThatHangs) {
    // One mirror reads a share that does not answer, the other an ordinary folder, and both copy
    // to the same place. The second has to work although the first is stuck, also after a new
    // start.
    platform::TestRoot root;
    platform::TestWithMounts([] {
        for (const char* folder : {"C:\\Behind", "C:\\Share", "C:\\From", "C:\\To"}) platform::MakeFolder(folder);
        platform::QuietShare share(*platform::NativePath("C:\\Behind"), *platform::NativePath("C:\\Share"));
        if (!share.IsThere()) return platform::kNoSmallDisk;
        const CLxMirrorDef definitions[] = {MirrorOf("C:\\Share", "C:\\To"), MirrorOf("C:\\From", "C:\\To")};
        // Hangs before any mirror exists, so that the first start already meets it.
        share.Hang();
        CLxMirrorWorkerList mirrors;
        int result = 0;
        // Atomic, as the mirrors may write their logs from different threads.
        std::atomic<int> started = 0;
        const MirrorHost host = {
            .log = [&](const std::string& text, auto) { started += text.starts_with("Starting"); }};
        mirrors.Reflect(definitions[0], host);
        for (const char* file : {"a", "b"}) {  // also when they are stopped and started again
            mirrors.StartAll(definitions, host);
            platform::WriteWhole(std::string("C:\\From\\") + file, "1");
            // Reflect starts one mirror and each StartAll two more, so "Starting" has been told 1
            // + 2 = 3 times in the first round and 5 times in the second.
            const auto isDone = [&, all = *file == 'a' ? 3 : 5] {
                return started == all && platform::Exists(std::string("C:\\To\\") + file);
            };
            // At most 200 times 50 milliseconds, which is 10 seconds for a round.
            for (int waited = 0; waited < 200 && !isDone(); ++waited) Sleep(50);
            // Only noted and not returned at once, so that the mirrors are stopped and the share
            // answers again in any case.
            if (!isDone()) result = 1;
        }
        // Comes before Answer(), so stopping is tried while the share still hangs.
        mirrors.StopAll();
        share.Answer();
        return result;
    });
}

}  // namespace

}  // namespace mirror
