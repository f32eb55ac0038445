// Two folders in whose places disks come and go, persons who save and delete in both, and a mirror between them: what
// nobody has given up lies on some disk, or in a trash, whatever happens.
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <random>
#include <set>
#include <string>

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/mount.h>
#include <sys/stat.h>

#include "libs/mirror/worker.h"
#include "platform/base/file_time.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/testing/test_root.h"
#include "platform/testing/with_mounts.h"
#include "platform/time/clock.h"

namespace mirror {

namespace {

namespace fs = std::filesystem;
using platform::Format;
using platform::kTicksPerSecond;

constexpr int kPlaces = 3;  // the two folders, and one in the first of them
constexpr int kDisks = 5;   // two for each folder in turns, one for the third
// A pulled disk may lose what has been on it for no longer than this.
constexpr int64_t kUnwritten = 5 * kTicksPerSecond;

// Plays one random story: steps move disks, save, delete, restart the mirror or wait, and after
// each one FindLost looks for all contents that m_alive still holds. Files are known by their
// contents, since each save writes a number of its own, so a save that was copied or moved still
// counts. The mirror calls back through its log, where more may happen in the middle of its work.
class World {
public:
    World(uint32_t seed, const fs::path& root, bool hasOwnNames)
        : m_random(seed), m_root(root), m_hasOwnNames(hasOwnNames) {
        for (int disk = 0; disk < kDisks; ++disk) {
            fs::create_directories(Disk(disk));
            mount("disk", Disk(disk).c_str(), "tmpfs", 0, "size=4m");
        }
        for (const char* folder : {"C:\\From", "C:\\To"}) std::ignore = platform::MakeFolder(folder);
        // Places 0, 1 and 2 get disks 0, 2 and 4. The first folder must come before the third,
        // which lies in it.
        for (int place = 0; place < kPlaces; ++place) Put(place, place * 2);
        m_isOneWay = !hasOwnNames && Roll(4) == 0;
        Start(false);
    }
    // The mirror goes first, so that it does not see its folders vanish and take part. Films is
    // pulled before the folder it lies in, and the trees are removed once the disks are gone. The
    // next trial finds an empty "drive_c" again.
    ~World() {
        m_mirror.reset();
        for (const int place : {2, 0, 1}) Pull(place);
        for (int disk = 0; disk < kDisks; ++disk) umount2(Disk(disk).c_str(), MNT_DETACH);
        fs::remove_all(m_root / "home");
        fs::remove_all(m_root / "drive_c");
        fs::create_directory(m_root / "drive_c");
    }

    // What was lost, or empty.
    std::string Run(int steps) {
        // Looked at after each step, so that the story ends with the step that lost something.
        for (int i = 0; i < steps; ++i) {
            Step();
            if (std::string lost = FindLost(); !lost.empty()) return lost;
        }
        // From here on the mirror is left in peace, has a disk in every place, and gets time to
        // finish before the two sides are compared.
        m_isInterrupted = false;
        for (int place = 0; place < kPlaces; ++place) {
            Wait(1'500);
            if (m_mounted[place] < 0) Put(place, place * 2);
        }
        Wait(200'000);
        if (std::string lost = FindLost(); !lost.empty()) return lost;
        // Both ways, because each pass sees just the names that its first folder has. A mirror
        // that goes one way may leave the sides different.
        for (const auto& [one, other] : {std::pair(0, 1), std::pair(1, 0)})
            for (const auto& [name, contents] : Tree(m_places[one]))
                if (const auto there = Tree(m_places[other]); !there.contains(name) || there.at(name) != contents)
                    if (!m_isOneWay && HasOneKind()) return "differs: " + name + " in " + m_places[one].native();
        return {};
    }

    // "Sub" is a file on one side and a folder on the other where both were changed.
    bool HasOneKind() const { return fs::is_directory(m_places[0] / "Sub") == fs::is_directory(m_places[1] / "Sub"); }

    int Copies() const { return m_copies; }
    const std::string& Story() const { return m_story; }

private:
    // From 0 to sides - 1. One roll more or less shifts all later ones, so that a seed then tells
    // another story.
    int Roll(int sides) { return static_cast<int>(m_random() % sides); }
    fs::path Disk(int number) const { return m_root / ("disk" + std::to_string(number)); }
    void Tell(const std::string& what) {
        m_story += Format("%9.3f  ", static_cast<double>(platform::Ticks()) / kTicksPerSecond) + what + "\n";
    }

    void Step() {
        const int place = Roll(kPlaces);
        // Of twelve, one pulls a disk, two put one in, one swaps it, one starts the mirror anew,
        // one sets a clock, one deletes, three save and two wait.
        const int what = Roll(12);
        // Nobody moves two disks in a second.
        if (what < 4 && std::exchange(m_moved, place) != place) platform::Sleep(1'500);
        switch (what) {
            case 0:
                return Pull(place);
            case 1:
            case 2:
                // The third place has disk 4 alone. The first takes disk 0 or 1, the second 2 or
                // 3.
                if (m_mounted[place] < 0) Put(place, place == 2 ? 4 : place * 2 + Roll(2));
                return;
            case 3:  // within moments
                // No time passes between the two calls, and the disk that comes may be the same
                // one or its twin. With the first folder's disk Films goes, too, and stays away.
                if (place == 2 || m_mounted[place] < 0) return;
                Pull(place);
                return Put(place, place * 2 + Roll(2));
            case 4:
                return Start(Roll(4) > 0);
            case 5:
                // The clock of whoever saves on that side is up to 120 seconds slow or fast: a
                // roll of 0 gives -120, 240 gives 120.
                if (!m_hasOwnNames) m_clocks[Roll(2)] = (Roll(241) - 120) * kTicksPerSecond;
                return;
            case 6:
                if (!m_hasOwnNames) Delete(Roll(2));
                return;
            case 7:
            case 8:
            case 9:
                return Save(Roll(2));
            default:
                const int waits[] = {20, 150, 1'500, 7'000, 90'000};
                return Wait(waits[Roll(5)]);
        }
    }
    // While the mirror is at work.
    void Interrupt() {
        // Runs inside the log callback of the mirror. Nothing below may call Start, which would
        // destroy the mirror while it is still calling.
        const int place = m_moved;
        switch (Roll(5)) {
            case 0:
                return m_hasOwnNames ? Save(Roll(2)) : Delete(Roll(2));
            case 1:
                // Negative until a step has chosen a place. Films is left alone here.
                if (place < 0 || place == 2) return;
                return m_mounted[place] < 0 ? Put(place, place * 2 + Roll(2)) : Pull(place);
            default:
                return Save(Roll(2));
        }
    }
    void Wait(int milliseconds) {
        Tell(Format("wait %d", milliseconds));
        platform::Sleep(milliseconds);
    }

    void Start(bool isAutomatic) {
        Tell(isAutomatic ? "start" : "start by a person");
        // The former mirror goes before the next is made, so that two do not work on the same
        // folders.
        m_mirror.reset();
        CLxMirrorDef definition;
        definition.name = "Both";
        definition.flags = MIRROR_ENABLED | MIRROR_RECURSIVE | MIRROR_COPY | MIRROR_DELETE |
                           (m_isOneWay ? 0u : uint32_t{MIRROR_BIDIRECTIONAL});
        definition.source = "C:\\From";
        definition.destination = "C:\\To";
        definition.extensions = "*";
        const auto log = [this](const std::string& text, LogKind kind) {
            if (kind == LogKind::Copied) ++m_copies;
            // Told before the interruption, so that the story shows what the mirror had just done
            // when somebody cut in.
            Tell("    " + text);
            if (m_isInterrupted && Roll(3) == 0) Interrupt();
        };
        m_mirror = CLxMirrorWorker::Make(definition, {.log = log, .isAutomatic = isAutomatic});
        if (m_mirror->Start()) m_mirror->Run();
    }

    // The place must be empty. Films needs a disk in the first folder, since its mount point is a
    // folder on that disk, made here if it is missing.
    void Put(int place, int disk) {
        if (place == 2 && m_mounted[0] < 0) return;
        if (place == 2) fs::create_directory(m_places[2]);
        Tell(Format("disk %d at %s", disk, m_places[place].c_str()));
        // A bind mount shows the disk's own folder, so its files stay readable under Disk(disk)
        // after it is pulled. Contents and Note rely on this.
        if (mount(Disk(disk).c_str(), m_places[place].c_str(), nullptr, MS_BIND, nullptr) == 0) m_mounted[place] = disk;
    }

    // What was written last does not reach the disk.
    void Pull(int place) {
        if (m_mounted[place] < 0) return;
        // Films is mounted within the first folder, so it has to go before it.
        if (place == 0) Pull(2);
        const int disk = std::exchange(m_mounted[place], -1);
        Tell(Format("disk %d is pulled", disk));
        // Detached, so that files still open do not keep the disk in place.
        umount2(m_places[place].c_str(), MNT_DETACH);
        // Brings m_written up to date before it decides which files are young enough to be lost.
        Note();
        if (Roll(2)) {
            for (const auto& [file, one] : m_written) {
                if (!file.starts_with(Disk(disk).native() + "/") || platform::Ticks() - one.second > kUnwritten)
                    continue;
                Tell("    lost " + file);
                const auto time = fs::last_write_time(file);
                // One half of the young files vanish, the others stay with a size of 0.
                if (Roll(2)) {
                    fs::remove(file);
                } else {
                    fs::resize_file(file, 0);
                    // Cutting the file changed its write time. With the old one back, the size is
                    // what gives the loss away.
                    fs::last_write_time(file, time);
                }
            }
        }
        // The disk's loss is not the mirror's fault: contents that now lie nowhere are no longer
        // expected. If a copy is left on another disk or in a trash, the mirror still has to keep
        // it.
        const auto now = Contents(true);
        std::erase_if(m_alive, [&](const std::string& one) { return !now.contains(one); });
        Note();
    }

    // A time of its own for each save, by the clock of whoever saves.
    void Save(int place) {
        if (m_mounted[place] < 0) return;
        const fs::path file = Name(place);
        // "Sub" may be a file or a folder, so a name can be taken by a folder, or its parent by a
        // file. Such a save does not happen.
        if (fs::is_directory(file) || fs::is_regular_file(file.parent_path())) return;
        fs::create_directory(file.parent_path());
        // Whoever saves over a file gives up what it held, so this has to read it before the
        // stream empties it.
        GiveUp(file);
        // The number makes the contents unique. Up to two blanks let sizes differ at times and
        // agree at others: save 7 may be "7" or "7  ".
        const std::string contents = std::to_string(++m_saves) + std::string(Roll(3), ' ');
        Tell("save " + file.native() + " = " + contents);
        std::ofstream(file) << contents;
        // Each save adds a fiftieth of a second, so saves 8 and 9 made in the same moment by the
        // same clock are still 20 milliseconds apart.
        const int64_t time = platform::FileTimeNow() + m_clocks[place] + m_saves * kTicksPerSecond / 50;
        // The access time is left as it is. The write time goes from ticks of 100 nanoseconds to
        // seconds since 1970 and nanoseconds.
        const timespec times[2] = {{0, UTIME_OMIT},
                                   {time / kTicksPerSecond - platform::kSecondsTo1970, time % kTicksPerSecond * 100}};
        utimensat(AT_FDCWD, file.c_str(), times, 0);
        m_alive.insert(contents);
        // GiveUp sees just the file that is there now. The former save of this name may survive as
        // a copy elsewhere, and is given up here by name.
        if (m_hasOwnNames)
            m_alive.erase(
                std::exchange(m_last[file.lexically_relative(m_places[place])], contents));  // a disk may have lost it
    }

    void Delete(int place) {
        if (m_mounted[place] < 0) return;
        // One time in six the whole of "Sub" goes.
        const fs::path file = Roll(6) ? Name(place) : m_places[place] / "Sub";
        if (!fs::exists(file)) return;
        Tell("delete " + file.native());
        // What lies below is given up first, as it can no longer be read once it is removed.
        if (fs::is_directory(file))
            for (const auto& entry : fs::recursive_directory_iterator(file)) GiveUp(entry.path());
        GiveUp(file);
        fs::remove_all(file);
    }

    fs::path Name(int place) {
        const char* names[] = {"a", "b", "Sub/a", "Sub/b", "Films/a", "Films/b", "Sub"};
        // "Sub" itself, as a file, is left out where disks have names of their own.
        std::string name = names[Roll(m_hasOwnNames ? 6 : 7)];
        // Without a disk in Films nothing is saved below that name, on either side.
        if (name.starts_with("Films") && m_mounted[2] < 0) name = "a";
        // With disk 3 in place "a" becomes "a3", so disks that take turns do not get different
        // saves under one name.
        if (m_hasOwnNames) name += std::to_string(m_mounted[place]);
        return m_places[place] / name;
    }

    // Such files count neither as a place where contents survive nor as a difference between the
    // folders.
    static bool IsUnfinished(const fs::path& file) { return file.native().ends_with("\u2192new"); }
    static std::string Read(const fs::path& file) {
        std::ifstream stream(file);
        return {std::istreambuf_iterator<char>(stream), {}};
    }
    // Goes by contents, so copies on other disks need not survive either.
    void GiveUp(const fs::path& file) {
        if (fs::is_regular_file(file)) m_alive.erase(Read(file));
    }

    // Walks all of the root: the disks, in place or pulled, the folders, and the home with its
    // trash.
    std::set<std::string> Contents(bool withTrash) const {
        std::set<std::string> contents;
        for (const auto& entry : fs::recursive_directory_iterator(m_root)) {
            const bool isTrash = entry.path().native().find("Trash") != std::string::npos;
            if (entry.is_regular_file() && (withTrash || !isTrash) && !IsUnfinished(entry))
                contents.insert(Read(entry.path()));
        }
        return contents;
    }
    // Contents that are new get the time of the note before, the earliest moment at which they can
    // have been written. Their age may thus be taken as too high, but not as too low, and nothing
    // is lost that had time to reach the disk.
    void Note() {
        const auto former = std::exchange(m_written, {});
        const int64_t since = std::exchange(m_noted, platform::Ticks());
        for (int disk = 0; disk < kDisks; ++disk) {
            for (const auto& [name, contents] : Tree(Disk(disk))) {
                const std::string file = Disk(disk) / name;
                if (!fs::is_regular_file(file)) continue;
                const auto before = former.find(file);
                const bool isOld = before != former.end() && before->second.first == contents;
                m_written[file] = {contents, isOld ? before->second.second : since};
            }
        }
    }
    std::string FindLost() {
        Note();
        // With names of their own nobody deletes, so contents that are just in a trash count as
        // lost.
        const auto contents = Contents(!m_hasOwnNames);
        for (const std::string& one : m_alive)
            if (!contents.contains(one)) return one;
        return {};
    }
    // Folders are entries, too, with empty contents, so that one missing on the other side is
    // noticed.
    static std::map<std::string, std::string> Tree(const fs::path& folder) {
        std::map<std::string, std::string> tree;
        for (const auto& entry : fs::recursive_directory_iterator(folder))
            if (entry.path().native().find("/.Trash") == std::string::npos && !IsUnfinished(entry))
                tree[entry.path().lexically_relative(folder)] = entry.is_directory() ? "" : Read(entry.path());
        return tree;
    }

    std::mt19937 m_random;
    const fs::path m_root;
    const bool m_hasOwnNames;  // each disk: then nobody deletes anything, and no trash counts
    bool m_isOneWay = false;
    bool m_isInterrupted = true;
    const fs::path m_places[kPlaces] = {m_root / "drive_c/From", m_root / "drive_c/To", m_root / "drive_c/From/Films"};
    int m_mounted[kPlaces] = {-1, -1, -1};
    // The place that a step last chose for moving a disk, even if nothing came of it.
    int m_moved = -1;
    int64_t m_clocks[2] = {};
    int m_saves = 0;
    int m_copies = 0;
    // The contents that must still be found: saved, not given up by a person, and not lost with a
    // disk.
    std::set<std::string> m_alive;
    std::map<std::string, std::string> m_last;  // by the names that are the disk's own
    int64_t m_noted = platform::Ticks();
    std::map<std::string, std::pair<std::string, int64_t>> m_written;  // on each disk: contents, and since when
    std::string m_story;
    std::unique_ptr<CLxMirrorWorker> m_mirror;
};

int RunTrials() {
    const char *wanted = std::getenv("ORVID_SEED"), *count = std::getenv("ORVID_TRIALS");
    // Trial i uses seed + i, so the seed printed for a failure, given back as ORVID_SEED, has that
    // trial come first.
    const uint32_t seed = wanted ? static_cast<uint32_t>(std::strtoul(wanted, nullptr, 10)) : std::random_device()();
    const int trials = count ? std::atoi(count) : 6;
    platform::TestRoot root;
    // Puts the trash of the home inside the root, where Contents finds it and each World clears it
    // away.
    setenv("XDG_DATA_HOME", (root.Folder() / "home").c_str(), 1);
    if (!platform::MountSmallDisk(root.Folder(), 100)) return platform::kNoSmallDisk;
    fs::create_directory(root.Folder() / "drive_c");
    // Must be there before the first World, which reads the ticks while it is made.
    platform::DrivenClock clock;
    int copies = 0, failures = 0;
    for (int i = 0; i < trials; ++i) {
        World world(seed + i, root.Folder(), (seed + i) % 3 == 0);
        const std::string lost = world.Run(40);
        copies += world.Copies();
        if (lost.empty()) continue;
        if (++failures <= 3) printf("ORVID_SEED=%u: %s\n%s\n", seed + i, lost.c_str(), world.Story().c_str());
    }
    printf("%d copies in %d trials, %d failed\n", copies, trials, failures);
    // A mirror that does nothing loses nothing, so fewer than three copies a trial are a failure
    // of their own: six trials need 18.
    return failures ? 1 : copies < trials * 3 ? 2 : 0;
}

TEST(Mirrors, LoseNothing) {
    platform::TestWithMounts(RunTrials);
}

}  // namespace

}  // namespace mirror
