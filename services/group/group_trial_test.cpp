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

// Computer 1 serves up to three groups, which share signs. The others are away for moments or hours, lose their power,
// and the sign services stop.
class GroupTrial : public GroupNetworkTest {
public:
    explicit GroupTrial(uint32_t seed) : m_random(seed) {
        AddComputers(kComputers);
        for (int i = Draw(1, 3); i > 0; --i) {
            Group group{.first = Draw(1, kComputers)};
            group.last = Draw(group.first, kComputers);
            group.id = AddGroup(group.first, group.last);
            EXPECT_TRUE(computers[0]->groups->GetControlStack()->StartGroup(group.id));
            m_groups.push_back(group);
        }
        if (Draw(0, 1)) network.SetFaults({.lost = 10, .repeated = 10, .late = 10});
    }

    void Run() {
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
        platform::Sleep(60'000);
        for (int sign = 1; sign <= kComputers; ++sign) Check(sign, false);
        if (HasFailure()) std::fputs(m_log.c_str(), stderr);
    }

private:
    void TestBody() override {}

    struct Group {
        int32_t id = 0;
        int first = 0, last = 0;  // signs
    };
    // What the sign is to show, as its service hears it
    struct Sign {
        std::string picture;
        std::string dimming;
        bool hasEnd = false;
        int64_t told = 0;
        int64_t troubled = 0;  // the last moment when it may have missed something; kNever while it lasts
    };

    int Draw(int from, int to) { return std::uniform_int_distribution(from, to)(m_random); }
    int Pause() {
        return static_cast<int>(50 * std::pow(10.0, Draw(0, 9) ? Draw(0, 250) / 100.0 : Draw(0, 450) / 100.0));
    }

    void Log(const std::string& what) {
        const double seconds = static_cast<double>(platform::Ticks() - m_start) / platform::kTicksPerSecond;
        m_log += platform::Format("%10.3f  %s\n", seconds, what.c_str());
    }

    void Happen() {
        const int computer = Draw(2, kComputers);
        switch (Draw(0, 11)) {
            case 0:
            case 1:
                Log("away: " + std::to_string(computer));
                Return();
                network.Split({HostOf(computer)});
                m_signs[computer].troubled = platform::kNever;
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
                m_signs[computer].troubled = platform::Ticks();
                break;
            case 5:
                m_isServiceAway = !m_isServiceAway;
                Log(m_isServiceAway ? "sign services stop" : "sign services start");
                if (m_isServiceAway)
                    signs.Stop(100);
                else
                    signs.Start();
                for (Sign& sign : m_signs) sign.troubled = std::max(sign.troubled, platform::Ticks());
                break;
            default:
                Tell(m_groups[Draw(0, static_cast<int>(m_groups.size()) - 1)]);
        }
    }
    void Return() {
        for (Sign& sign : m_signs) sign.troubled = std::min(sign.troubled, platform::Ticks());
    }

    void Tell(const Group& to) {
        const GroupPointer group = computers[0]->groups->FindServedGroupById(to.id);
        ASSERT_TRUE(group);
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
                told.picture = platform::Format("SQX %d %d", mode, number);
        }
        Log(told.picture + told.dimming + " on " + std::to_string(to.first) + " to " + std::to_string(to.last));
        for (int i = to.first; i <= to.last; ++i) {
            Sign& sign = m_signs[i];
            if (!told.dimming.empty()) {
                sign.dimming = told.dimming;
            } else {
                sign.picture = told.picture;
                sign.hasEnd = told.hasEnd;
                sign.told = platform::Ticks();
            }
        }
    }

    // What has an end is not played later by who was away. Nobody plays it twice.
    void Check(int number, bool wasThere) {
        const Sign& sign = m_signs[number];
        const std::string name = "Sign" + std::to_string(number);
        if (m_isServiceAway) return;
        const ScriptedSigns::Shown& shown = signs.shown[name];
        EXPECT_EQ(shown.dimming, sign.dimming) << name;
        if (!sign.hasEnd || (wasThere && sign.told > sign.troubled + kTimeToRecover)) {
            EXPECT_TRUE(shown.picture.ends_with(sign.picture))
                << name << ": " << shown.picture << ", not " << sign.picture;
        }
        for (const std::string& note : signs.Take())
            if (note.find("SQX 4 ") != note.npos) {
                EXPECT_TRUE(m_played.insert(note).second) << note << " again";
            }
    }

    static constexpr int kComputers = 4;
    static constexpr int64_t kTimeToRecover = 30 * platform::kTicksPerSecond;
    std::mt19937 m_random;
    std::vector<Group> m_groups;
    std::array<Sign, kComputers + 1> m_signs;
    std::set<std::string> m_played;
    bool m_isServiceAway = false;
    std::string m_log;
    int m_told = 0;
    const int64_t m_start = platform::Ticks();
};

TEST(GroupTrials, LeaveEverySignWithWhatItWasToldLast) {
    const char* wanted = std::getenv("ORVID_SEED");
    const uint32_t seed = wanted ? static_cast<uint32_t>(std::strtoul(wanted, nullptr, 10)) : std::random_device()();
    const char* count = std::getenv("ORVID_TRIALS");
    for (int i = 0; i < (count ? std::atoi(count) : 10) && !testing::Test::HasFailure(); ++i) {
        SCOPED_TRACE("ORVID_SEED=" + std::to_string(seed + i));
        GroupTrial(seed + i).Run();
    }
}

}  // namespace

}  // namespace groupservice
