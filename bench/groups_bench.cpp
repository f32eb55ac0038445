// How long it takes until the last sign of a group has acted, with more and more computers: each has a network, a group
// service and a sign service of its own. A bare multicast that everybody answers, in the same networks, is the
// yardstick. Then the same once all computers have a key, with which they seal what they say; and that, with a file for
// everybody, on a network that loses every hundredth packet and repeats and delays every tenth. Needs the rights to
// make networks, and iproute2.
//
//     bench_groups [COMPUTERS…]    2 5 10 20 without numbers
//
// The program starts itself in the networks, to ask and to answer.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include <unistd.h>

#include "bench/bad_network.h"
#include "common/group_log.h"
#include "libs/datafile/group_database.h"
#include "libs/datafile/registry.h"
#include "libs/groupclient/groupclient.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/link/datagram.h"
#include "platform/link/machines.h"
#include "platform/service/other_program.h"
#include "platform/testing/test_root.h"
#include "platform/time/named.h"

namespace {

namespace fs = std::filesystem;
using platform::Format;
using platform::kTicksPerMillisecond;
using platform::Ticks;

constexpr int kRounds = 50;
constexpr int kPause = 20;  // milliseconds between them: what is said without a pause waits for its turn
constexpr uint32_t kMulticast = 0xE1060709;
constexpr uint16_t kPort = 6999;

// The same file as Computer::File names in the native folders. Both must change together, or
// HasFile looks in the wrong place.
constexpr char kFile[] = "C:\\Data\\16x80.Mono1.I.Sign\\News.Lib\\INTRO.SQX";
constexpr size_t kFileSize = 300'000;
// In thousandths: 10 is every hundredth packet, 100 every tenth.
constexpr NetworkFaults kFaults = {.lost = 10, .repeated = 100, .late = 100};

double MillisecondsSince(int64_t start) {
    return static_cast<double>(Ticks() - start) / kTicksPerMillisecond;
}

// Takes a copy, since it sorts. Of 50 times it returns the 26th smallest; the list must not be
// empty.
double Median(std::vector<double> times) {
    std::ranges::sort(times);
    return times[times.size() / 2];
}

// A step of the network setup that fails ends the whole program with status 1, after the command
// has been printed.
void Run(const std::string& command) {
    if (std::system(command.c_str()) != 0) std::exit((std::fprintf(stderr, "Failed: %s\n", command.c_str()), 1));
}

// ---- The yardstick

int Answer() {
    // Runs in each computer's network as a process of its own. It joins the multicast address and
    // sends each packet back to whoever sent it, until receiving fails or the process is ended.
    platform::DatagramSocket socket;
    if (socket.Open(kPort) || socket.Join(kMulticast)) return 1;
    char data[512];
    size_t size = 0;
    for (platform::DatagramAddress from; !socket.Receive(data, sizeof data, size, from, nullptr);)
        socket.Send(data, size, from);
    return 1;
}

// Sends one question to all and waits for as many answers as there are computers, so a round lasts
// until the slowest has answered. The computer that asks is counted too, as an answering process
// runs there as well.
int Ask(int computers) {
    platform::DatagramSocket socket;
    if (socket.Open(0)) return 1;
    std::vector<double> times;
    for (int round = 0; round < kRounds; ++round) {
        platform::Sleep(kPause);
        const int64_t start = Ticks();
        socket.Send("question", 8, {kMulticast, kPort});
        char data[512];
        size_t size = 0;
        platform::DatagramAddress from;
        // Each wait is limited to 1000 milliseconds, so that a missing answer lengthens the round
        // but doesn't hold up the program.
        for (int i = 0; i < computers; ++i) socket.Receive(data, sizeof data, size, from, nullptr, 1000);
        times.push_back(MillisecondsSince(start));
    }
    // Printed without a line end, because Measure reads this output and puts it in the middle of
    // its own line.
    std::printf("%.2f", Median(times));
    return 0;
}

// ---- Computers

class Computer {
public:
    // Builds a network namespace joined to the bridge by a pair of linked devices, then fills a
    // root folder and starts the services in it. The bridge must exist already. The process number
    // in the names keeps two runs apart, and its remainder keeps device names within the 15
    // characters Linux allows.
    explicit Computer(int number, const fs::path& folder, const fs::path& programs)
        : m_network(Format("orvid%d-%d", getpid(), number)),
          m_device(Format("ov%d-%d", getpid() % 100000, number)),
          m_root(folder / std::to_string(number)) {
        Run("ip netns add " + m_network + " && ip link add " + m_device + " type veth peer name eth0 netns " +
            m_network + " && ip link set " + m_device + " master " + Bridge() + " up && ip -n " + m_network +
            " addr add " + AddressOf(number) + "/16 dev eth0 && ip -n " + m_network + " link set lo up && ip -n " +
            m_network + " link set eth0 up");
        fs::create_directories(m_root);
        // The registry calls below write to the root that is current, and the programs started
        // here inherit it through the environment. Both need this computer's root, so it is
        // entered before them.
        Enter();
        CLxRegistry::SetSignConfig("Sign", {.rows = 16, .columns = 80});
        CLxRegistry::SetRegistryServers("C:\\Data\n");
        platform::MakeFolder("C:\\ORVID");
        fs::create_directories(File().parent_path());
        Start(programs / "LXSS", {"-debug"});
        Start(programs / "LXGS", {"-debug"});
        Start("/proc/self/exe", {"answer"});
    }
    // All are asked to end before the first is waited for, so they shut down side by side. The
    // network goes last, when nobody uses it any more.
    ~Computer() {
        for (const auto& program : m_programs) program->AskToEnd();
        for (const auto& program : m_programs) program->Result();
        Run("ip link del " + m_device + " && ip netns del " + m_network);  // else the next one may find it still there
    }

    // Changes the root for the whole process, not just for this object: the computer entered last
    // is the one that later calls work on. The remembered folder has to be forgotten, or the new
    // variable would have no effect.
    void Enter() const {
        setenv("ORVID_ROOT", m_root.c_str(), 1);
        platform::ForgetRootFolder();
    }
    const std::string& Network() const { return m_network; }
    const std::string& Device() const { return m_device; }  // the other end of its line
    void GiveKey() const {
        std::ofstream(m_root / platform::kCallKeyFile) << std::string(64, '1');
        // The stream above is a temporary and closed by now, so the key is complete when the
        // rights are narrowed to the owner.
        fs::permissions(m_root / platform::kCallKeyFile, fs::perms::owner_read | fs::perms::owner_write);
    }
    // The size must match exactly, so a file that has arrived in part doesn't count.
    bool HasFile() const { return fs::exists(File()) && fs::file_size(File()) == kFileSize; }

    // Number 249 ends in 0.250 and number 250 in 1.1, so the last part stays between 1 and 250.
    // The mask of 16 bits puts them all in one network.
    static std::string AddressOf(int number) { return Format("10.77.%d.%d", number / 250, number % 250 + 1); }
    static std::string Bridge() { return Format("ovbr%d", getpid() % 100000); }

private:
    fs::path File() const { return m_root / "drive_c/Data/16x80.Mono1.I.Sign/News.Lib/INTRO.SQX"; }
    void Start(const fs::path& program, std::vector<std::string> arguments) {
        // Resolves the link now: in the new process /proc/self/exe would mean the ip program and
        // not this one.
        const std::string native = fs::canonical(program);
        arguments.insert(arguments.begin(), {"netns", "exec", m_network, native});
        m_programs.push_back(std::make_unique<platform::OtherProgram>());
        if (m_programs.back()->StartNative("/usr/sbin/ip", arguments)) std::exit(1);
    }

    std::string m_network;
    std::string m_device;
    fs::path m_root;
    std::vector<std::unique_ptr<platform::OtherProgram>> m_programs;
};

// Writes the group to the root that is current, so the first computer has to be entered before.
// Sign i gets the address that Computer number i has.
int32_t MakeGroup(int computers) {
    CLxFileGroup database(false);
    int32_t group = 0;
    database.AddGroup({"All", 16, 80, LX_MONO1}, &group);
    for (int i = 1; i <= computers; ++i) {
        int32_t sign = 0;
        database.AddSign({"Sign", std::to_string(i), Computer::AddressOf(i), 16, 80, LX_MONO1}, &sign);
        database.AddMember(group, sign, LX_MEMBER_SIGN);
    }
    return group;
}

// Answers that say so stand in the log.
int SignsThatActed(const platform::SharedBlock& log) {
    // The log is read as text up to its terminating zero, and counted from the beginning at each
    // call. Moving on by one after a find keeps the search from finding the same place again.
    const std::string_view text = reinterpret_cast<const char*>(log.Data());
    int count = 0;
    for (size_t at = 0; (at = text.find("BLANK SIGN\t0\t0\tSUCCESS", at)) != text.npos; ++at) ++count;
    return count;
}

std::string OutputOf(const std::string& command) {
    std::string text(100, '\0');
    FILE* output = popen(command.c_str(), "r");
    // Keeps 100 bytes at most, and none if the command could not be started.
    text.resize(output ? std::fread(text.data(), 1, text.size(), output) : 0);
    if (output) pclose(output);
    return text;
}

using Computers = std::vector<std::unique_ptr<Computer>>;

std::string TimeOfCommands(int32_t group, int count) {
    platform::SharedBlock log;
    log.Open(kGroupLogName, kGroupLogSize, false);
    std::vector<double> times;
    for (int round = 0; round < kRounds; ++round) {
        platform::Sleep(kPause);
        // Emptied before the clock starts, or the answers of the round before would count for this
        // one.
        groupclient::lxgsClearGroupLogMMF();
        const int64_t start = Ticks();
        groupclient::lxgsBlankSign(group);
        while (SignsThatActed(log) < count && MillisecondsSince(start) < 10'000) platform::Sleep(0);
        // The loop ends by success or after ten seconds; counting again tells which. If signs are
        // missing, the log itself becomes the result, to show who answered.
        if (SignsThatActed(log) < count)
            return Format("not all signs acted:\n%s", reinterpret_cast<const char*>(log.Data()));
        times.push_back(MillisecondsSince(start));
    }
    return Format("last sign after %.2f ms (at most %.2f)", Median(times), std::ranges::max(times));
}

std::string TimeOfFile(int32_t group, const Computers& computers) {
    // Goes to the root of the first computer, which therefore has the file from the start. The
    // time is what the others need to receive it.
    platform::WriteWhole(kFile, std::string(kFileSize, 'x'));
    const int64_t start = Ticks();
    platform::parameters::Long slot = -1;
    groupclient::lxgsSendFile(group, std::string(kFile) + "\t", 0, slot);
    const auto hasFile = [](const auto& computer) { return computer->HasFile(); };
    while (!std::ranges::all_of(computers, hasFile) && MillisecondsSince(start) < 300'000) platform::Sleep(10);
    // Reached with a remainder only when 300 seconds have passed; the message then tells how many
    // are still waiting.
    if (const auto without = computers.size() - std::ranges::count_if(computers, hasFile))
        return Format("%zu computers without the file", without);
    return Format("%zu kB with everybody after %.1f s", kFileSize / 1000, MillisecondsSince(start) / 1000);
}

std::string Measure(int count, const fs::path& folder, const fs::path& programs) {
    using namespace groupclient;
    Computers computers;
    for (int i = 1; i <= count; ++i) computers.push_back(std::make_unique<Computer>(i, folder, programs));
    // Each constructor left its own root current. From here on this process acts as a client on
    // the first computer.
    computers[0]->Enter();
    const int32_t group = MakeGroup(count);
    // The services need a while to start, so connecting is tried up to 100 times, a tenth of a
    // second apart, until it returns no error.
    for (int i = 0; i < 100 && lxgsConnect("."); ++i) platform::Sleep(100);
    // More computers get more time to find each other: 20 of them get 4 seconds.
    platform::Sleep(2000 + 100 * count);
    const int64_t start = Ticks();
    if (const platform::Error error = lxgsConnectGroup(group)) return Format("Not connected: %u\n", uint32_t{error});
    std::string results = Format("%4d computers: connected in %.0f ms, ", count, MillisecondsSince(start));
    // The yardstick is asked from the first computer's network, and the answering processes have
    // been running since the computers were made.
    results += TimeOfCommands(group, count) + ", bare multicast " +
               OutputOf("ip netns exec " + computers[0]->Network() + " " + fs::canonical("/proc/self/exe").string() +
                        " ask " + std::to_string(count)) +
               " ms\n";
    for (const auto& computer : computers) computer->GiveKey();
    platform::Sleep(5000);  // by then all have heard each other again
    results += "      with a key: " + TimeOfCommands(group, count) + "\n";

    std::vector<std::string> devices;
    for (const auto& computer : computers) {
        // Takes each line off the bridge, so that packets between the computers have to pass
        // through BadNetwork.
        Run("ip link set " + computer->Device() + " nomaster");
        devices.push_back(computer->Device());
    }
    {
        // The block limits how long the bad network lives. The group is disconnected inside it,
        // while packets still get through.
        const BadNetwork network(devices, kFaults);
        results += "      on a bad network: " + TimeOfCommands(group, count);
        results += ", " + TimeOfFile(group, computers) + "\n";
        lxgsDisconnectGroup(group);
    }
    lxgsDisconnect();
    return results;
}

}  // namespace

int main(int argc, char** argv) {
    const std::string_view mode = argc > 1 ? argv[1] : "";
    // The program's own helpers come through here. They must leave before the part below, which
    // would make another bridge and root.
    if (mode == "answer") return Answer();
    if (mode == "ask") return Ask(std::atoi(argv[2]));

    std::vector<int> counts;
    for (int i = 1; i < argc; ++i) counts.push_back(std::atoi(argv[i]));
    if (counts.empty()) counts = {2, 5, 10, 20};
    const platform::TestRoot root;
    // The services are expected in the folder of this program.
    const fs::path programs = fs::canonical("/proc/self/exe").parent_path();
    Run("ip link add " + Computer::Bridge() + " type bridge && ip link set " + Computer::Bridge() + " up");
    std::string results;  // the services print, too
    // A folder for each count, so that computers with the same number in a later measurement don't
    // find the files of an earlier one.
    for (int count : counts) results += Measure(count, root.Folder() / std::to_string(count), programs);
    Run("ip link del " + Computer::Bridge());
    std::printf("%s", results.c_str());
}
