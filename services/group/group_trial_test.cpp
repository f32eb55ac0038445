// Random days of groups with common signs, beside what a person expects of them. ORVID_SEED repeats one, and
// ORVID_TRIALS makes as many.
#include <cmath>
#include <cstdlib>
#include <random>

#include <gtest/gtest.h>

#include "platform/time/blocking.h"
#include "services/group/group_testing.h"

namespace groupservice {

namespace {

// Computers 1 and 2 serve up to three groups, which share signs. Computers are away for moments or hours.
class Trial : public GroupNetworkTest {
public:
    explicit Trial(uint32_t seed) : m_random(seed) {
        AddComputers(kComputers);
        // Groups may overlap: 1 to 3 and 2 to 4 share signs 2 and 3, perhaps under different
        // servers. The braces make the draws run from left to right, which a seed needs to give
        // the same groups again.
        for (int i = Draw(1, 3); i > 0; --i) {
            Group group{.server = Draw(1, kServers), .first = Draw(1, kComputers)};
            group.last = Draw(group.first, kComputers);
            group.id = AddGroup(group.first, group.last);
            EXPECT_TRUE(computers[group.server - 1]->groups->GetControlStack()->StartGroup(group.id));
            m_groups.push_back(group);
        }
        // Set only now, so that the groups are started on a network without faults.
        if (m_losesPackets) network.SetFaults({.lost = 10, .repeated = 10, .late = 10});
    }

protected:
    // Repeat makes trials by hand and calls Run, but testing::Test leaves TestBody abstract, so it
    // needs a body.
    void TestBody() override {}

    struct Group {
        int32_t id = 0;
        int server = 0;
        int first = 0, last = 0;  // signs
    };
    // Looked up for each use, since a server that lost its power has a new manager, and a pointer
    // from before would belong to the old one.
    GroupPointer Served(const Group& group) { return computers[group.server - 1]->groups->AwaitServedGroup(group.id); }
    const Group& AnyGroup() { return m_groups[Draw(0, static_cast<int>(m_groups.size()) - 1)]; }

    // Both ends are included. Each draw moves the generator on, so one more or less anywhere
    // changes all that a seed gives afterwards. Standard libraries may differ in what they draw
    // from the same seed.
    int Draw(int from, int to) { return std::uniform_int_distribution(from, to)(m_random); }

    // Collected in silence; Run prints it only when the trial has failed.
    void Log(const std::string& what) {
        const double seconds = static_cast<double>(platform::Ticks() - m_start) / platform::kTicksPerSecond;
        m_log += platform::Format("%10.3f  %s\n", seconds, what.c_str());
    }

    static constexpr int kComputers = 4, kServers = 2;
    std::mt19937 m_random;
    // The first draw of all, so it has to stay below m_random, which is initialized before it.
    const bool m_losesPackets = Draw(0, 1);
    std::vector<Group> m_groups;
    const int64_t m_start = platform::Ticks();
    std::string m_log;
};

// They lose their power, too, and the sign services stop.
class CommandTrial : public Trial {
public:
    using Trial::Trial;

    void Run() {
        // After a pause of 7 seconds or more, the signs whose last trouble is over 30 seconds old
        // are checked on the way. A sign troubled 25 seconds ago is passed over, as it may still
        // be catching up.
        for (int i = Draw(5, 30); i > 0 && !HasFailure(); --i) {
            Happen();
            const int pause = Pause();
            platform::Sleep(pause);
            for (int sign = 1; sign <= kComputers; ++sign)
                if (pause >= 7000 && platform::Ticks() - m_signs[sign].troubled > kTimeToRecover) Check(sign, true);
        }
        Log("all is well");
        network.Join();
        if (m_isServiceAway) signs.Start();
        // Twice kTimeToRecover, so that whoever came back only now has had time to catch up.
        platform::Sleep(60'000);
        for (int sign = 1; sign <= kComputers; ++sign) Check(sign, false);
        if (HasFailure()) std::fputs(m_log.c_str(), stderr);
    }

private:
    // What the sign is to show, as its service hears it
    struct Sign {
        std::string picture;
        std::string dimming;
        // Whether the picture plays a number of times and then stops, rather than on and on.
        bool hasEnd = false;
        // When the picture was told; dimming leaves it alone.
        int64_t told = 0;
        int64_t troubled = 0;  // the last moment when it may have missed something; kNever while it lasts
    };

    // The moments of commands are told in tenths of a second.
    int Pause() {
        // Nine of ten pauses last from 200 milliseconds to 200 * 10^2.5, about 63 seconds; the
        // tenth may reach 200 * 10^4.5, about 105 minutes. Drawing the exponent makes short pauses
        // as common as long ones. At least 200 milliseconds keep two commands out of the same
        // tenth.
        return static_cast<int>(200 * std::pow(10.0, Draw(0, 9) ? Draw(0, 250) / 100.0 : Draw(0, 450) / 100.0));
    }

    void Happen() {
        const int computer = Draw(1, kComputers);
        // Half of the twelve cases tell a group something.
        switch (Draw(0, 11)) {
            case 0:
            case 1:
                Log("away: " + std::to_string(computer));
                // Only one computer is away at a time. Return has to come before Trouble, or it
                // would turn the new kNever into the present moment.
                Return();
                network.Split({HostOf(computer)});
                Trouble(computer, platform::kNever);
                break;
            case 2:
            case 3:
                Log("back");
                network.Join();
                Return();
                break;
            case 4:
                Log("without power: " + std::to_string(computer));
                Return();
                LosePower(computer);
                Trouble(computer, platform::Ticks());
                break;
            case 5:
                m_isServiceAway = !m_isServiceAway;
                Log(m_isServiceAway ? "sign services stop" : "sign services start");
                if (m_isServiceAway)
                    signs.Stop(100);
                else
                    signs.Start();
                // Both stopping and starting count as trouble for every sign. The maximum leaves
                // kNever with those who are still away.
                for (Sign& sign : m_signs) sign.troubled = std::max(sign.troubled, platform::Ticks());
                break;
            default:
                Tell(AnyGroup());
        }
    }
    // Computers 1 and 2 serve the groups, so trouble with one of them may reach every sign;
    // trouble with computer 3 reaches Sign3 only.
    void Trouble(int computer, int64_t until) {
        for (int sign = 1; sign <= kComputers; ++sign)
            if (sign == computer || computer <= kServers) m_signs[sign].troubled = until;
    }
    // Ends the trouble of those who were away as of now. Earlier moments stay, since the minimum
    // keeps them.
    void Return() {
        for (Sign& sign : m_signs) sign.troubled = std::min(sign.troubled, platform::Ticks());
    }

    void Tell(const Group& to) {
        const GroupPointer group = Served(to);
        ASSERT_TRUE(group);
        // Goes into each dimming and each sequence, so that no two of them are alike and Check can
        // tell a repeat from a new command. With at most 30 events, it stays at 30 or below.
        const int number = ++m_told;
        Sign told;
        switch (Draw(0, 5)) {
            case 0:
            case 1:
                group->DimSign(LX_DIM_MANUAL_LEVEL, number);
                told.dimming = "dim 5 " + std::to_string(number);
                break;
            case 2:
                group->BlankSign();
                told.picture = "blank";
                break;
            default:
                told.hasEnd = Draw(0, 1);
                const int mode = told.hasEnd ? LX_PLAY_NUM_TIMES : LX_PLAY_CONTINUOUS;
                group->PlaySequence(mode, number, "News", "Intro.SQX");
                // Only the end of the note, as the folder before it differs from sign to sign;
                // Check compares with ends_with.
                told.picture = platform::Format("SQX %d %d", mode, number);
        }
        Log(told.picture + told.dimming + " on " + std::to_string(to.first) + " to " + std::to_string(to.last));
        for (int i = to.first; i <= to.last; ++i) {
            Sign& sign = m_signs[i];
            // Picture and dimming are expected apart, as neither command undoes the other. The
            // last command to reach a shared sign counts, whichever group or server it came from.
            if (!told.dimming.empty()) {
                sign.dimming = told.dimming;
            } else {
                sign.picture = told.picture;
                sign.hasEnd = told.hasEnd;
                sign.told = platform::Ticks();
            }
        }
    }

    // What has an end is not played later by who was away, and nobody plays it twice. Who missed nothing is told
    // nothing again.
    void Check(int number, bool wasThere) {
        const Sign& sign = m_signs[number];
        const std::string name = "Sign" + std::to_string(number);
        if (m_isServiceAway) return;
        const ScriptedSigns::Shown& shown = signs.shown[name];
        EXPECT_EQ(shown.dimming, sign.dimming) << name;
        // A picture with an end is demanded only from a sign that was well when told. If its
        // trouble ended at 100 seconds, one told at 120 is not looked at, one told at 131 is. A
        // sign without any picture yet passes, as every text ends with an empty one.
        if (!sign.hasEnd || (wasThere && sign.told > sign.troubled + kTimeToRecover)) {
            EXPECT_TRUE(shown.picture.ends_with(sign.picture))
                << name << ": " << shown.picture << ", not " << sign.picture;
        }
        // Take empties the notes of all signs, so the first Check of a round goes through them for
        // everybody.
        for (const std::string& note : signs.Take()) {
            // The fifth character is the sign's number, as in "Sign3 dim 5 7", which works for a
            // single digit only.
            const bool wasAlwaysThere = m_signs[note[4] - '0'].troubled == 0 && !m_losesPackets;
            // Blanks carry no number and may rightly come twice. What has no end may be told again
            // to a sign that could have missed it; a sequence with an end may not.
            if (note.ends_with("blank") || (note.find("SQX 4 ") == note.npos && !wasAlwaysThere)) continue;
            EXPECT_TRUE(m_done.insert(note).second) << note << " again";
        }
    }

    static constexpr int64_t kTimeToRecover = 30 * platform::kTicksPerSecond;
    std::array<Sign, kComputers + 1> m_signs;
    std::set<std::string> m_done;
    bool m_isServiceAway = false;
    int m_told = 0;
};

// Files of one name in several versions, which differ in length and time. Those who are away for less than six seconds
// miss none of them.
class FileTrial : public Trial {
public:
    using Trial::Trial;

    void Run() {
        for (int i = 1; i <= kComputers; ++i) FileOf(i);
        for (int i = Draw(3, 12); i > 0; --i) {
            Happen();
            // From 10 milliseconds to 10^4.3, about 20 seconds.
            platform::Sleep(static_cast<int>(std::pow(10.0, Draw(100, 430) / 100.0)));
        }
        Log("all is well");
        Return();
        platform::Sleep(200'000);
        for (int i = 1; i <= kComputers; ++i) Check(i);
        // Nothing half received may be left behind once all is done.
        EXPECT_EQ(platform::Find(platform::TempFolder() + "*").size(), 0u);
        if (HasFailure()) std::fputs(m_log.c_str(), stderr);
    }

private:
    struct Version {
        std::string path;
        std::string contents;
    };

    void Happen() {
        // Servers never leave here, so a file's sender is always within reach of its network.
        const int computer = Draw(kServers + 1, kComputers);
        switch (Draw(0, 7)) {
            case 0:
                Log("away: " + std::to_string(computer));
                Leave(computer);
                break;
            case 1:
                Log("without power: " + std::to_string(computer));
                Return();
                // Expectations stay as they are: a computer that restarts in the middle of a
                // transfer must still end up with the file.
                LosePower(computer);
                break;
            case 2:
                Log("back");
                Return();
                break;
            case 3:
                Log("away for a moment: " + std::to_string(computer));
                Leave(computer);
                platform::Sleep(Draw(0, 2000));
                // At most 2000 milliseconds before, 200 within Send and 3500 after make 5.7
                // seconds, below the six at which Return gives up its expectation.
                Send(AnyGroup(), NewVersion());
                platform::Sleep(Draw(0, 3500));
                Log("back");
                Return();
                break;
            case 4: {
                const Group& group = AnyGroup();
                const int version = NewVersion();
                Send(group, version);
                const int32_t slot = Send(group, version);
                platform::Sleep(Draw(0, 1000));
                Log("cancelled: the second");
                // The first sending of the same version goes on, so cancelling the second must not
                // change what is expected.
                Served(group)->CancelSendFiles(slot);
                break;
            }
            default:
                // One time in three an old version is sent again and has to replace newer ones.
                Send(AnyGroup(), m_versions.empty() || Draw(0, 2) ? NewVersion()
                                                                  : Draw(0, static_cast<int>(m_versions.size()) - 1));
        }
    }

    // Whoever is back for moments only may have been away all the time.
    void Leave(int computer) {
        Return();
        m_away = computer;
        // Absences with 7 seconds or less between them count as one. Away at 100, back at 104,
        // away at 109 and back at 110 makes 10 seconds, not 1, and so nothing certain is expected.
        if (platform::Ticks() - m_back[computer] > 7 * platform::kTicksPerSecond) m_left[computer] = platform::Ticks();
        network.Split({HostOf(computer)});
    }
    void Return() {
        network.Join();
        m_back[m_away] = platform::Ticks();
        // -1 stands for no certain version. With nobody away this writes to element 0, which
        // belongs to no computer.
        if (platform::Ticks() - m_left[m_away] > 6 * platform::kTicksPerSecond) m_expected[m_away] = -1;
        m_away = 0;
    }

    int NewVersion() {
        const int number = static_cast<int>(m_versions.size());
        const std::string folder = platform::Format("C:\\Data\\Source%d.Sign", number);
        platform::MakeFolder(folder);
        platform::MakeFolder(folder + "\\News.Lib");
        // Version 3 with a draw of 25 is 2503 times the letter D. At most twelve events keep the
        // number below 100, so the last two digits tell versions apart. Version 0 may be empty.
        const int length = (Draw(0, 3) ? Draw(0, 4000) : Draw(0, 3)) * 100 + number;  // no other version has that
        Version version{folder + "\\News.Lib\\Intro.SQX", std::string(length, static_cast<char>('A' + number))};
        EXPECT_EQ(platform::WriteWhole(version.path, version.contents), 0u);
        // The time is drawn apart from the number, so a later version may look older than the one
        // it has to replace.
        EXPECT_EQ(platform::SetWriteTime(version.path, 0x01C0E2B6BA116000 + Draw(0, 1000) * platform::kTicksPerSecond),
                  0u);
        m_versions.push_back(version);
        return number;
    }

    // Moments are told in tenths of a second: what two servers do within one has no order.
    int32_t Send(const Group& to, int version) {
        if (std::exchange(m_server, to.server) != to.server) platform::Sleep(200);
        Log(platform::Format("version %d of %zu bytes to %d to %d by %d", version, m_versions[version].contents.size(),
                             to.first, to.last, to.server));
        const int32_t slot = Served(to)->SendFiles(m_versions[version].path, Draw(0, 3) ? 0u : uint32_t{kSendAlways});
        // A negative slot means that nothing was sent, and the expectation stays.
        for (int i = to.first; i <= to.last && slot >= 0; ++i) m_expected[i] = version;
        return slot;
    }

    void Check(int number) {
        const std::string contents = Contents(FileOf(number));
        if (m_expected[number] >= 0) {
            EXPECT_TRUE(contents == m_versions[m_expected[number]].contents)
                << number << " has " << contents[0] - 'A' << " not " << m_expected[number];
        } else {
            // Whoever was away too long may have no file or any whole version, but not a part or a
            // mixture.
            EXPECT_TRUE(contents.empty() || std::ranges::count(m_versions, contents, &Version::contents)) << number;
        }
    }

    std::vector<Version> m_versions;
    std::array<int, kComputers + 1> m_expected = {-1, -1, -1, -1, -1};
    int m_away = 0;    // a computer
    int m_server = 0;  // that has sent something last
    std::array<int64_t, kComputers + 1> m_left{}, m_back{};
};

// Trials take seeds that follow each other, and the first failure ends them. If the third from
// seed 100 fails, the trace says ORVID_SEED=102, and with that it comes first. Each trial is
// destroyed before the next begins, so they share no network, clock or files.
template <class Each>
void Repeat(int times) {
    const char* wanted = std::getenv("ORVID_SEED");
    const uint32_t seed = wanted ? static_cast<uint32_t>(std::strtoul(wanted, nullptr, 10)) : std::random_device()();
    const char* count = std::getenv("ORVID_TRIALS");
    for (int i = 0; i < (count ? std::atoi(count) : times) && !testing::Test::HasFailure(); ++i) {
        SCOPED_TRACE("ORVID_SEED=" + std::to_string(seed + i));
        Each(seed + i).Run();
    }
}

TEST(GroupTrials, LeaveEverySignWithWhatItWasToldLast) {
    Repeat<CommandTrial>(5);
}

TEST(GroupTrials, LeaveEverybodyWithTheFilesThatWereSentLast) {
    Repeat<FileTrial>(5);
}

}  // namespace

}  // namespace groupservice
