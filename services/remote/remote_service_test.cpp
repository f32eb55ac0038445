/*
 * Plays two computers on one machine, each with its own root folder, and sends a site over a slow
 * line from one to the other. The service runs as a separate program, so that it can be killed in
 * the middle of a copy; a second run must then close the old line and finish the work. GoTo
 * decides which computer the test acts for, so each step depends on the last call of it.
 */
#include "services/remote/remote_service.h"

#include <cstdio>
#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>
#include <unistd.h>

#include "libs/datafile/download_list.h"
#include "libs/facades/sign_calls.h"
#include "libs/remoteclient/remoteclient.h"
#include "platform/base/root.h"
#include "platform/files/path.h"
#include "platform/service/dial_up.h"
#include "platform/service/event_log.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_address.h"
#include "services/sign/card/program_testing.h"
#include "services/sign/schedule/schedule_testing.h"
#include "services/sign/sign_testing.h"

namespace remoteservice {

namespace {

namespace fs = std::filesystem;
using namespace remoteclient;

const std::string kHere = platform::TestAddress(1), kNorth = platform::TestAddress(2);
constexpr char kLibrary[] = "16x80.Mono1.L.Sign\\News.Lib";

// The test goes on at that computer.
void GoTo(const fs::path& root) {
    // The root is remembered, so the new value counts only once the old one is forgotten.
    setenv("ORVID_ROOT", root.c_str(), 1);
    platform::ForgetRootFolder();
}

void ConnectToNetwork(const std::string& address) {
    signservice::SuiteKey("Network").SetText("Address", address);
    const fs::path key = platform::RootFolder() / "calls.key";
    // The stream is a temporary and closes with this statement, so the key is written before its
    // rights shrink to reading. Both computers get the same key.
    std::ofstream(key) << std::string(64, '7');
    fs::permissions(key, fs::perms::owner_read);
}

template <class Condition>
bool Await(const Condition& condition) {
    const int64_t until = platform::Ticks() + 30 * platform::kTicksPerSecond;
    while (!condition() && platform::Ticks() < until) platform::Sleep(10);
    // Asked once more, so that what came true right at the deadline still counts.
    return condition();
}

// The service as a program of its own; it can be killed at any moment.
class RemoteProgram {
public:
    // m_process is made before this body runs, so the wait is for a program that was already
    // launched. ServiceStart takes calls only after it has closed old lines, so a connection also
    // means that those are closed.
    RemoteProgram() {
        EXPECT_TRUE(Await([] { return lxrsConnect(".") == 0; }));
    }
    ~RemoteProgram() { lxrsDisconnect(); }
    void Kill() { m_process.Kill(); }

private:
    platform::OtherProcess m_process{[] {
        // Lxrs is looked for in the folder of the test program itself.
        const std::string program = fs::read_symlink("/proc/self/exe").parent_path() / "Lxrs";
        return std::freopen("/dev/null", "w", stdout) ? execl(program.c_str(), "Lxrs", "-debug", nullptr) : 1;
    }};
};

// Two computers: "North" with a sign at the other end of a slow line, and this one with what is to be shown there.
TEST(RemoteServiceProgram, BringsASiteUpToDateThoughItIsKilledOnce) {
    signservice::SignComputer here;
    const fs::path hereRoot = platform::RootFolder();
    signservice::SignComputer north;
    const fs::path northRoot = platform::RootFolder(), site = northRoot / "site";
    fs::create_directory(site);
    north.SetSign("Main");
    const signservice::SignConfig sign = north.ConfigOf("Main");
    platform::MapDrive("\\\\North\\Data", site);
    ConnectToNetwork(kNorth);
    signservice::SignServiceProgram signs;
    signs.Start();
    // Declared after signs, so its destructor runs first, and signs ends with the root of North in
    // place, even when an ASSERT leaves the test early.
    const struct Return {
        const fs::path& root;
        ~Return() { GoTo(root); }
    } toNorth{northRoot};  // where its service is to be stopped

    GoTo(hereRoot);
    ConnectToNetwork(kHere);
    // Replaces the whole phone book. Each call comes before the start of the program that is to
    // dial at that speed.
    const auto setSpeed = [&](int speed) {
        std::ofstream(hereRoot / "phonebook") << "[Stadium]\nMachine=North " << kNorth << "\nFolder=\\\\North\\Data "
                                              << site.string() << "\nSpeed=" << speed << "\n";
    };
    CLxRegistry::SetRegistryServiceType("Dial-up", "North", "Stadium");
    const std::string library = std::string("C:\\Data\\") + kLibrary;
    fs::create_directories(hereRoot / "drive_c/Data/16x80.Mono1.L.Sign/News.Lib");
    signservice::SaveSequence(library + "\\Intro.SQX", sign, 100);
    ASSERT_EQ(SaveSchedule(library + "\\Week.SDX", signservice::Rows({"SQX Intro.SQX 0:00 23:59"})), 0u);
    // The first item brings the folder, the second names the schedule for the sign; the status
    // asked for at the end rests on both.
    const DownloadList list{"North",
                            "Stadium",
                            {{.path = "C:\\Data", .server = "\\\\North\\Data", .option = "NEWER"},
                             {true, "Main", library + "\\Week.SDX", "\\\\North\\Data", "CHECK"}}};
    ASSERT_EQ(platform::WriteWhole("C:\\Site.DLX", WriteDownloadList(list)), 0u);
    const fs::path sent = site / "16x80.Mono1.L.Sign/News.Lib";
    const auto isIdle = [] { return platform::ConnectedPhoneEntries().empty(); };

    {
        setSpeed(3000);  // the copy takes far longer than anybody needs to cut it off
        RemoteProgram remote;
        ASSERT_EQ(lxrsAddDownLoadEvent("C:\\Site.DLX", 0, 0), 0u);
        // The kill has to fall into the copy, so the test waits until something lies in the
        // folder, under whatever name.
        ASSERT_TRUE(Await([&] { return fs::exists(sent) && !fs::is_empty(sent); }));
        remote.Kill();
        // A killed program closes nothing, so its line is still open here.
        EXPECT_FALSE(isIdle());
        EXPECT_FALSE(fs::exists(sent / "Intro.SQX")) << "a copy that was cut off";
    }
    setSpeed(50'000);
    RemoteProgram remote;
    EXPECT_TRUE(isIdle()) << "the line of the killed one costs no more";
    ASSERT_EQ(lxrsAddDownLoadEvent("C:\\Site.DLX", 0, 0), 0u);
    ASSERT_TRUE(Await([&] { return fs::exists(sent / "Intro.SQX"); }));
    ASSERT_TRUE(Await(isIdle));
    // A list that failed would have left an event, so the log has to be empty.
    std::ifstream log(platform::EventLogFile());
    EXPECT_EQ((std::string{std::istreambuf_iterator<char>(log), {}}), "");
    EXPECT_EQ(fs::file_size(sent / "Intro.SQX"),
              fs::file_size(hereRoot / "drive_c/Data/16x80.Mono1.L.Sign/News.Lib/Intro.SQX"));

    GoTo(northRoot);
    platform::Binding service;
    service.Bind(".", signclient::kSignService);
    SignPlayStatus status;
    EXPECT_EQ(signclient::GetStatus(service, "Main", status), 0u);
    // The sign's name is in capitals because ParseUpdatePath makes it so, while the ending and the
    // library keep their spelling.
    EXPECT_EQ(status.schedule, "\\\\North\\Data\\16X80.MONO1.L.Sign\\News.Lib\\Week.SDX");
}

}  // namespace

}  // namespace remoteservice
