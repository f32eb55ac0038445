#include <atomic>
#include <csignal>
#include <fstream>
#include <sstream>
#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include "platform/service/event_log.h"
#include "platform/service/service_manager.h"
#include "platform/service/service_record.h"
#include "platform/service/switch_services.h"
#include "platform/service/system_files.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using enum ServiceState;

std::string Contents(const std::filesystem::path& file) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

// Services are programs of their own; each test ends those that it started.
class Service : public testing::Test {
protected:
    ~Service() override {
        for (int process : Processes("")) kill(process, SIGKILL);
    }

    // Services run the test program under their own name in the root, which tells them from those of other tests.
    std::string Program(const std::string& name) const { return m_root.Folder() / name; }
    void Install(const std::string& name, const std::vector<std::string>& dependsOn = {}) {
        auto testee = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "platform_service_testee";
        std::filesystem::copy_file(testee, Program(name), std::filesystem::copy_options::skip_existing);
        ASSERT_EQ(ServiceManager::Install({name, "Orvid " + name, Program(name), dependsOn, false}), 0u);
    }

    // Those whose name begins like this.
    std::vector<int> Processes(const std::string& name) const {
        std::vector<int> found;
        for (const auto& file : std::filesystem::directory_iterator("/proc"))
            if (int process = std::atoi(file.path().filename().c_str()); process > 0)
                if (Contents(file.path() / "cmdline").starts_with(Program(name))) found.push_back(process);
        return found;
    }

    static ServiceState Leave(std::string_view name, ServiceState state) {
        const int64_t until = Ticks() + 20 * kTicksPerSecond;
        while (ServiceManager::State(name) == state && Ticks() < until) Sleep(1);
        return ServiceManager::State(name);
    }
    static void StartAndWait(std::string_view name, const std::vector<std::string>& arguments = {}) {
        ASSERT_EQ(ServiceManager::Start(name, arguments), 0u);
        ASSERT_EQ(Leave(name, StartPending), Running);
    }

    // What the program prints when somebody runs it by hand.
    std::string Run(const std::string& name, const std::string& arguments) const {
        const std::string output = m_root.Folder() / "output";
        EXPECT_NE(std::system((Program(name) + " " + arguments + " > " + output).c_str()), -1);
        return Contents(output);
    }

    TestRoot m_root;
};

TEST_F(Service, IsStartedAskedAndStopped) {
    EXPECT_EQ(ServiceManager::State("Base"), NotInstalled);
    EXPECT_EQ(ServiceManager::Start("Base"), kErrorServiceDoesNotExist);
    Install("Base");
    EXPECT_EQ(ServiceManager::State("base"), Stopped);
    EXPECT_EQ(ServiceManager::DisplayName("Base"), "Orvid Base");
    EXPECT_EQ(ServiceManager::Stop("Base"), kErrorServiceNotActive);

    for (int i = 0; i < 3; ++i) {  // whoever reads "stopped" can start it again at once
        StartAndWait("Base", {"a word"});
        EXPECT_EQ(ServiceManager::Start("Base"), kErrorServiceAlreadyRunning);
        EXPECT_EQ(ServiceManager::Stop("Base"), 0u);
        EXPECT_EQ(Leave("Base", StopPending), Stopped);
        EXPECT_EQ(ServiceManager::Status("Base").exitCode, 0u);
    }
    EXPECT_THAT(Contents(EventLogFile()),
                HasSubstr("\tinformation\tBase\t40000101\tThe service is started with \"a word\"."));
    EXPECT_EQ(ServiceManager::Remove("Base"), 0u);
    EXPECT_EQ(ServiceManager::State("Base"), NotInstalled);
}

TEST_F(Service, EndsInOneWayOrAnother) {
    Install("Base");
    ASSERT_EQ(ServiceManager::Start("Base", {"fails"}), 0u);
    EXPECT_EQ(Leave("Base", StartPending), Stopped);
    EXPECT_EQ(ServiceManager::Status("Base").exitCode, kErrorNotReady);
    EXPECT_THAT(Contents(EventLogFile()), HasSubstr("\terror\tBase\t00000000\tBase error: 21 There is no card."));
    EXPECT_EQ(WhyServiceEnded("Base"), "There is no card.");

    ASSERT_EQ(ServiceManager::Start("Base", {"dies"}), 0u);
    EXPECT_EQ(Leave("Base", StartPending), Stopped);
    EXPECT_EQ(ServiceManager::Status("Base").exitCode, kErrorProcessAborted);

    ASSERT_EQ(ServiceManager::Start("Base", {"starts"}), 0u);
    EXPECT_EQ(ServiceManager::Stop("Base"), kErrorServiceCannotAcceptControl);
    EXPECT_EQ(ServiceManager::State("Base"), StartPending);

    std::filesystem::remove(Program("Base"));
    Install("Other");
    std::filesystem::remove(Program("Other"));
    EXPECT_EQ(ServiceManager::Start("Other"), kErrorFileNotFound);
    EXPECT_EQ(ServiceManager::State("Other"), Stopped);
    EXPECT_EQ(WhyServiceEnded("Other"), ErrorSentence(kErrorFileNotFound));
}

TEST_F(Service, IsStartedByTheSystemAloneWhereOperatorsShareTheRoot) {
    Install("LxBase");
    ASSERT_EQ(chmod(m_root.Folder().c_str(), 02750), 0);
    EXPECT_EQ(ServiceManager::Start("LxBase"), kErrorServiceDoesNotExist) << "it has no unit";
    EXPECT_EQ(Processes("LxBase").size(), 0u);
    const char refusal[] = "Only the administrator installs and removes services on this computer.\n";
    for (const char* command : {"-install", "-remove"}) EXPECT_EQ(Run("LxBase", command), refusal);
    if (geteuid() != 0) return;
    EXPECT_THAT(Run("LxBase", "-debug"), HasSubstr("runuser -u orvid")) << "operators tell it what to read";
}

// On an empty computer it would stay idle, and nobody would look.
TEST_F(Service, FailsWithoutItsSettings) {
    Install("Base");
    const std::filesystem::path file = m_root.Folder() / "settings/settings.db";
    ASSERT_EQ(ServiceManager::Start("Base", {"starts"}), 0u);
    std::filesystem::resize_file(file, 100);
    EXPECT_THAT(Run("Base", "-debug"), HasSubstr(m_root.Folder() / "settings"));
}

TEST_F(Service, IsStoppedAtOnceWhenItIsKilled) {
    Install("Base");
    StartAndWait("Base");
    const std::vector<int> processes = Processes("Base");
    ASSERT_EQ(processes.size(), 1u);
    kill(processes[0], SIGKILL);
    EXPECT_EQ(Leave("Base", Running), Stopped);
    EXPECT_EQ(ServiceManager::Status("Base").exitCode, kErrorProcessAborted);
    StartAndWait("Base");
}

TEST_F(Service, RunsOnceHoweverManyStartIt) {
    Install("Base");
    std::atomic<int> started = 0, refused = 0;
    {
        std::vector<std::jthread> threads;
        for (int i = 0; i < 8; ++i)
            threads.emplace_back([&] {
                const Error error = ServiceManager::Start("Base");
                started += error == 0;
                refused += error == kErrorServiceAlreadyRunning;
            });
    }
    EXPECT_EQ(started, 1);
    EXPECT_EQ(refused, 7);
    EXPECT_EQ(Leave("Base", StartPending), Running);
    EXPECT_EQ(Processes("Base").size(), 1u);
}

TEST_F(Service, ComesAfterThoseItNeeds) {
    Install("Base");
    Install("Middle", {"Base"});
    Install("Top", {"Middle", "Base"});
    StartAndWait("Top");
    EXPECT_EQ(ServiceManager::State("Base"), Running);
    EXPECT_EQ(ServiceManager::Stop("Base"), kErrorDependentServicesRunning);
    EXPECT_EQ(Run("Base", "-remove"),
              "Orvid Base was not removed, since others that run need it: Orvid Top, Orvid Middle.\n");
    std::vector<std::string> names;
    for (const ServiceEntry& entry : ServiceManager::ActiveDependents("Base")) names.push_back(entry.name);
    EXPECT_THAT(names, ElementsAre("Top", "Middle"));
    Install("Middle", {"Base", "Middle", "Top"});
    EXPECT_EQ(ServiceManager::ActiveDependents("Base").size(), 2u) << "a circle has an end";
    Install("Middle", {"Base"});
    for (const char* name : {"Top", "Middle", "Base"}) {
        EXPECT_EQ(ServiceManager::Stop(name), 0u) << name;
        EXPECT_EQ(Leave(name, StopPending), Stopped);
    }

    Install("Lonely", {"Missing"});
    EXPECT_EQ(ServiceManager::Start("Lonely"), kErrorServiceDependencyFailed);
    EXPECT_EQ(ServiceManager::State("Lonely"), Stopped);
}

// Operators write the settings: what these say must not keep the services of an installed computer from starting.
TEST_F(Service, NeedsWhatItsProgramSaysWhereTheSystemStartsIt) {
    Install("Base", {"Missing"});
    const std::string start =
        std::string(kServiceRecordVariable) + "=" + kRecordOfSystem + " " + Program("Base") + " &";
    ASSERT_EQ(std::system(start.c_str()), 0);
    Leave("Base", Stopped);
    EXPECT_EQ(Leave("Base", StartPending), Running);
    EXPECT_EQ(ServiceManager::Stop("Base"), 0u);
    EXPECT_EQ(Leave("Base", StopPending), Stopped);
}

TEST(SystemFiles, EachServiceBringsAllUnitsThatItWasInstalledWith) {
    const std::vector<SystemFile> files = SystemFilesOf({"LxSign", "Orvid Sign", "/usr/bin/LXSS", {"LxOther"}, true});
    const auto own = std::ranges::find(files, UnitFile("LxSign"), &SystemFile::path);
    ASSERT_NE(own, files.end());
    const size_t wants = own->text.find("\nWants=");
    ASSERT_NE(wants, std::string::npos);
    const std::string wanted = own->text.substr(wants, own->text.find('\n', wants + 1) - wants);
    for (const char* name : {kShareService, kAwakeService, "LxOther"}) EXPECT_THAT(wanted, HasSubstr(UnitOf(name)));
}

TEST_F(Service, InstallsAndRemovesItself) {
    Install("Base");
    EXPECT_EQ(ServiceManager::Remove("Base"), 0u);
    EXPECT_THAT(Run("Base", "-INSTALL"),
                HasSubstr("\nOrvid Base installed.\nIt starts with the computer only when root"));
    StartAndWait("Base");
    const std::vector<int> former = Processes("Base");
    EXPECT_THAT(Run("Base", "/install"), HasSubstr("\nOrvid Base installed.\nOrvid Base restarted.\n"));
    EXPECT_NE(Processes("Base"), former);
    EXPECT_EQ(ServiceManager::State("Base"), Running);
    EXPECT_EQ(ServiceManager::Stop("Base"), 0u);
    EXPECT_EQ(Leave("Base", StopPending), Stopped);
    EXPECT_THAT(Run("Base", "-x"), HasSubstr("TESTEE -install          to install the service\n"));
    EXPECT_THAT(Contents(EventLogFile()), HasSubstr("Base error: 1063 StartServiceCtrlDispatcher failed."));

    EXPECT_EQ(Run("Base", "-remove"), "Orvid Base removed.\n");
    EXPECT_THAT(Run("Base", "-remove"), HasSubstr("OpenService failed - "));
}

TEST_F(Service, IsNotWaitedForWithoutEndWhenItsStopHangs) {
    Install("Base");
    StartAndWait("Base", {"hangs"});
    EXPECT_EQ(Run("Base", "-remove"), "\rStopping Orvid Base.\nOrvid Base failed to stop.\nOrvid Base removed.\n");
    EXPECT_EQ(Processes("Base").size(), 1u);
}

TEST_F(Service, RunsInTheForegroundUntilASignal) {
#ifdef __SANITIZE_THREAD__
    GTEST_SKIP() << "the thread sanitizer holds signals back as long as the thread waits";
#endif
    Install("Base");
    std::string printed;
    std::jthread console([&] { printed = Run("Base", "-debug"); });
    std::string log;
    while ((log = Contents(EventLogFile())).empty()) Sleep(1);
    EXPECT_EQ(ServiceManager::State("Base"), Stopped);  // nobody else's business
    EXPECT_EQ(Run("Base", "-debug"), "Debugging Orvid Base.\n") << "a second one ends at once";
    for (int process : Processes("Base")) kill(process, SIGTERM);
    console.join();
    EXPECT_EQ(printed, "Debugging Orvid Base.\n\rStopping Orvid Base.\n\rOrvid Base stopped.\n");
    EXPECT_EQ(Contents(EventLogFile()), log);
}

}  // namespace
}  // namespace platform
