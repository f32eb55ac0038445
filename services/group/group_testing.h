// Computers with a group service each, on a network within the process. Computer 1 knows the group; every computer has
// one sign, "Sign1", "Sign2" and so on, and all signs do what they are told.
#pragma once

#include <algorithm>
#include <cstdlib>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include <gtest/gtest.h>

#include "common/group_log.h"
#include "libs/datafile/group_database.h"
#include "libs/datafile/registry.h"
#include "libs/signclient/signclient.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/link/call_server.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "services/group/group_computer.h"
#include "services/group/group_manager.h"
#include "services/group/wire/network_testing.h"

namespace groupservice {

// Notes what signs are told. Each is as many rows high as its number, so that each has a folder of its own.
class ScriptedSigns : public platform::CallServer {
public:
    ScriptedSigns() : CallServer(signclient::kSignService) {
        using namespace signclient;
        Answer(lxssPing, [] {});
        Answer(lxssListSigns, [](OutBytes& signs) { return signs.SetText("Sign1\nSign2"); });
        // "Sign3" gives 3 and 80: substr(4) leaves the number after "Sign". The test's FileOf
        // spells the same size into the folder 3x80.Mono1.L.Sign, so the two have to change
        // together.
        Answer(lxssGetConfig, [](Text sign, OutBytes& text) {
            return text.SetText(std::string(sign.substr(4)) + "\t80\t0\t3\t\t0\t0\t0\t0");
        });
        Answer(lxssBlankSign, [this](Text sign) { Note(sign, "blank", &Shown::picture); });
        Answer(lxssPlaySequence, [this](Text sign, Text file, Long mode, Long count) {
            Note(sign, platform::Format("play %s %d %d", std::string(file).c_str(), mode, count), &Shown::picture);
        });
        Answer(lxssSetDimming, [this](Text sign, Long mode, Long level) {
            Note(sign, platform::Format("dim %d %d", mode, level), &Shown::dimming);
        });
        Answer(lxssSetRealTimeDataEx, [this](Long input, Bytes data, Long offset, Long) {
            Note("", platform::Format("data %d %d %zu", input, offset, data.size()));
            lastData = data;
        });
        EXPECT_EQ(Start(), 0u);
    }

    // Hands over the notes since the last call and empties the list. They are sorted, so a test
    // can compare them whatever order the signs were told in; the order of arrival is lost.
    std::vector<std::string> Take() {
        platform::Guard guard(m_lock);
        std::ranges::sort(m_notes);
        return std::exchange(m_notes, {});
    }
    struct Shown {
        std::string picture;
        std::string dimming;
    };
    std::map<std::string, Shown, std::less<>> shown;  // as each sign was told last
    std::string lastData;

private:
    // A note is the sign, a space and what it was told, as in "Sign2 blank". With a part, that
    // half of what the sign shows is replaced as well; without one, as for the data, `shown` stays
    // as it is and the note begins with the space.
    void Note(std::string_view sign, const std::string& what, std::string Shown::*part = nullptr) {
        platform::Guard guard(m_lock);
        if (part) shown[std::string(sign)].*part = what;
        m_notes.push_back(std::string(sign) + " " + what);
    }

    platform::Lock m_lock;
    std::vector<std::string> m_notes;
};

class GroupNetworkTest : public testing::Test {
protected:
    struct Computer {
        // Without a disk the path stays empty, and Start then skips KeepIn.
        Computer(SimulatedNetwork& all, bool hasDisk) : network(all.AddComputer()) {
            if (hasDisk) disk = "C:\\" + network->HostName();
            platform::MakeFolder(disk);
            Start();
        }
        // Serves as a restart, too: settings and manager are made anew, while the place in the
        // network and the folder on the disk stay. The manager has to go first, as it was made
        // from the settings that emplace destroys.
        void Start() {
            groups.reset();
            settings.emplace(*network);
            settings->setClock = [](int64_t) { return true; };  // never that of the computer that runs the tests
            if (!disk.empty()) settings->KeepIn(disk);
            groups.emplace(*settings);
        }

        std::unique_ptr<SimulatedNetwork::Computer> network;
        std::string disk;
        std::optional<GroupComputer> settings;
        std::optional<CGsGroupManager> groups;
    };

    enum Time { Driven, Real };
    // With Real, `clock` stays null, so a test that drives the clock needs Driven.
    explicit GroupNetworkTest(Time time = Driven)
        : clock(time == Driven ? std::make_unique<platform::DrivenClock>() : nullptr) {
        platform::MakeFolder("C:\\ORVID");
        platform::MakeFolder("C:\\Data");
        CLxRegistry::SetRegistryServers("C:\\Data\n");
    }

    // Computer n is computers[n - 1]. Computer 1 alone has its log opened, here and in Restart,
    // and LogLines reads that log.
    void AddComputers(int count) {
        const bool haveDisks = count <= 20;  // writing takes its time
        for (int i = 0; i < count; ++i) computers.push_back(std::make_unique<Computer>(network, haveDisks));
        computers[0]->settings->log.Open();
    }

    // AddGroup(2, 4) joins Sign2, Sign3 and Sign4, each at the computer of its number.
    int32_t AddGroup(int first, int last) {
        std::vector<std::pair<int, std::string>> members;
        for (int i = first; i <= last; ++i) members.emplace_back(i, "Sign" + std::to_string(i));
        return AddGroup(members);
    }
    // Returns the id by which a group is started and found. The count in the name keeps the names
    // of groups apart.
    int32_t AddGroup(const std::vector<std::pair<int, std::string>>& members) {  // computers and their signs
        CLxFileGroup database(false);
        int32_t group = 0;
        EXPECT_TRUE(database.AddGroup({.name = "Group" + std::to_string(++m_groupCount)}, &group));
        for (const auto& [computer, name] : members) {
            int32_t sign = 0;
            // Groups may share signs. A sign is then added once more, and AddSign has to succeed
            // and fill in its id that time, too.
            EXPECT_TRUE(database.AddSign(
                {.name = name, .machine = "Computer" + std::to_string(computer), .address = HostText(HostOf(computer))},
                &sign));
            EXPECT_TRUE(database.AddMember(group, sign, LX_MEMBER_SIGN));
        }
        return group;
    }

    // Of computers 1 to `count`, all of which take part.
    GroupPointer StartGroup(int count) {
        // Adds the computers itself, so a test calls this instead of AddComputers, not after it.
        AddComputers(count);
        const int32_t id = AddGroup(1, count);
        EXPECT_TRUE(computers[0]->groups->GetControlStack()->StartGroup(id));
        GroupPointer group = computers[0]->groups->FindServedGroupById(id);
        EXPECT_EQ(group->Members().size(), static_cast<size_t>(count));
        return group;
    }

    void Restart(int computer) {
        computers[computer - 1]->Start();
        // Start has replaced the settings, and the open log went with the old ones.
        if (computer == 1) computers[0]->settings->log.Open();
    }
    void LosePower(int computer) {
        // Cut off before the restart, so that the old manager cannot reach the others while it
        // ends. Join names no computer: whoever else was split off is back with this one.
        network.Split({HostOf(computer)});
        Restart(computer);
        network.Join();
    }

    // Counts on computers being added in order: the third is kFirstHost + 2.
    static uint32_t HostOf(int computer) { return SimulatedNetwork::kFirstHost + computer - 1; }

    // In the library "News" of the computer's sign.
    static std::string FileOf(int computer, const std::string& name = "Intro.SQX") {
        // Makes the folders, so that a file can arrive there, but not the file itself.
        const std::string folder = platform::Format("C:\\Data\\%dx80.Mono1.L.Sign", computer);
        platform::MakeFolder(folder);
        platform::MakeFolder(folder + "\\News.Lib");
        return folder + "\\News.Lib\\" + name;
    }
    static std::string Contents(const std::string& path) {
        std::string bytes;
        platform::ReadWhole(path, bytes);
        return bytes;
    }

    static std::vector<std::string> LogLines(std::string_view start) {
        platform::SharedBlock block;
        EXPECT_EQ(block.Open(kGroupLogName, kGroupLogSize, false), 0u);
        std::vector<std::string> lines;
        // The block is read as text up to its first zero byte.
        for (std::string_view line : platform::SplitLines(reinterpret_cast<const char*>(block.Data())))
            if (line.starts_with(start)) lines.emplace_back(line);
        return lines;
    }

    // The order matters: members are destroyed from the last to the first, so the computers with
    // their managers end while the network, the signs, the clock and the root still stand.
    platform::TestRoot root;
    const std::unique_ptr<platform::DrivenClock> clock;
    ScriptedSigns signs;
    SimulatedNetwork network;
    std::vector<std::unique_ptr<Computer>> computers;

private:
    int m_groupCount = 0;
};

}  // namespace groupservice
