#include "services/remote/updater.h"

#include <filesystem>
#include <fstream>
#include <optional>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/datafile/registry.h"
#include "libs/remoteclient/remoteclient.h"
#include "libs/signclient/signclient.h"
#include "platform/files/file.h"
#include "platform/service/dial_up.h"
#include "platform/testing/test_root.h"
#include "services/remote/calls.h"

namespace remoteservice {

namespace {

using namespace remoteclient;
using platform::Sleep;
using testing::ElementsAre;
using testing::IsEmpty;

int64_t At(int hour, int minute, int second) {
    std::tm time = {};
    time.tm_year = 101, time.tm_mon = 2, time.tm_mday = 3;
    time.tm_hour = hour, time.tm_min = minute, time.tm_sec = second;
    time.tm_isdst = -1;
    return platform::FileTimeOf(time);
}

constexpr Long TimeKey(int hour, int minute) {
    return hour * 64 + minute;
}
constexpr Long DateKey(int year, int month, int day) {
    return (year * 16 + month) * 32 + day;
}
constexpr Long kToday = DateKey(2001, 3, 3);

// A remote service at 14:04:00 on 3 March 2001, and a sign service of the same computer that writes down its calls.
class UpdaterTest : public testing::Test {
protected:
    UpdaterTest() {
        std::filesystem::create_directory(m_root.Folder() / "site");
        std::ofstream(m_root.Folder() / "phonebook")
            << "[Stadium]\nSpeed=1000\nFolder=\\\\North\\Data " << (m_root.Folder() / "site").string() << '\n';
        CLxRegistry::SetRegistryServiceType("Dial-up", "North", "Stadium");
        for (const char* folder : {"C:\\Data", "C:\\Data\\Main.Sign", "C:\\Data\\Main.Sign\\News.Lib"})
            platform::MakeFolder(folder);
        platform::WriteWhole("C:\\Data\\Main.Sign\\News.Lib\\Week.SDX", std::string(100'000, 'x'));

        m_signs.Answer(signclient::lxssPing, [] {});
        m_signs.Answer(signclient::lxssVerifySchedule,
                       [this](Text sign, Text schedule, Long& faults, OutBytes&, Long&) {
                           m_calls.push_back("check " + std::string(sign) + " " + std::string(schedule));
                           faults = m_faults;
                       });
        m_signs.Answer(signclient::lxssRunSchedule, [this](Text sign, Text schedule, Long) {
            m_calls.push_back("run " + std::string(sign) + " " + std::string(schedule));
        });
        m_signs.Start();
        Start();
        AnswerRemoteCalls(m_server, *m_updater);
        m_server.Start();
        lxrsConnect(".");
    }
    ~UpdaterTest() override { lxrsDisconnect(); }

    void Start() {
        m_updater.emplace(
            [this](const std::string& list, const std::string& why) { m_reports.push_back(list + ": " + why); });
        m_updater->StartUpdater();
    }

    static void WriteList(const char* path, const DownloadList& list) {
        EXPECT_EQ(platform::WriteWhole(path, WriteDownloadList(list)), 0u);
    }
    static std::string Lines(const auto& procedure, size_t room = 1000) {
        OutBytes text(room);
        const Error error = procedure(text);
        return error ? "error " + std::to_string(error) : std::string(text.Text());
    }

    platform::TestRoot m_root;
    platform::DrivenClock m_clock{At(14, 4, 0)};
    std::vector<std::string> m_calls, m_reports;
    Long m_faults = 0;
    platform::CallServer m_signs{signclient::kSignService};
    std::optional<CLxRsUpdater> m_updater;
    platform::CallServer m_server{kRemoteService};
};

const DownloadList kStart = {
    "Local", "Local Network", {{true, "Main", "C:\\Data\\Main.Sign\\News.Lib\\Week.SDX", "D:\\Data", "CHECK"}}};

TEST_F(UpdaterTest, BringsASiteUpToDateAtItsMinute) {
    WriteList("C:\\Site.DLX",
              {"North", "Stadium", {{.path = "C:\\Data", .server = "\\\\North\\Data", .option = "NEWER"}}});
    EXPECT_EQ(lxrsAddDownLoadEvent("C:\\Site.DLX", TimeKey(14, 5), kToday), 0u);
    Sleep(59'000);
    EXPECT_EQ(Lines(lxrsListConnectedPhoneEntries), "");
    Sleep(3'000);
    Long before = 0, after = 0;
    lxrsGetChangeFlag(before);
    EXPECT_EQ(Lines(lxrsListConnectedPhoneEntries), "Stadium");
    EXPECT_EQ(Lines(lxrsListServices), "North");
    EXPECT_EQ(Lines(lxrsListServices, 1), "");
    EXPECT_EQ(Lines(lxrsListServices, 0), "error 87");
    Sleep(90'000);
    EXPECT_EQ(Lines(lxrsListServices), "North") << "a hundred seconds for 100,000 bytes";
    Sleep(15'000);
    lxrsGetChangeFlag(after);
    EXPECT_EQ(Lines(lxrsListServices), "");
    EXPECT_EQ(after, before + 1);
    EXPECT_EQ(std::filesystem::file_size(m_root.Folder() / "site/Main.Sign/News.Lib/Week.SDX"), 100'000u);
    EXPECT_THAT(m_reports, IsEmpty());
}

TEST_F(UpdaterTest, StartsSchedulesThatAreSound) {
    const std::string schedule = "Main D:\\Data\\MAIN.Sign\\News.Lib\\Week.SDX";
    const auto carryOut = [this](const DownloadList& list) {
        m_calls.clear();
        WriteList("C:\\Start.DLX", list);
        lxrsAddDownLoadEvent("C:\\Start.DLX", 0, 0);
        Sleep(2'000);
        return m_calls;
    };
    EXPECT_THAT(carryOut(kStart), ElementsAre("check " + schedule, "run " + schedule));
    m_faults = 2;
    EXPECT_THAT(carryOut(kStart), ElementsAre("check " + schedule));
    DownloadList list = kStart;
    list.commands[0].option = "DON'T CHECK";
    EXPECT_THAT(carryOut(list), ElementsAre("run " + schedule));
    list.phoneEntry = "Stadium";
    EXPECT_THAT(carryOut(list), IsEmpty()) << "\"Local\" is no computer of another site";
    EXPECT_THAT(m_reports, ElementsAre("C:\\Start.DLX: D:\\Data\\MAIN.Sign\\News.Lib\\Week.SDX: It has 2 faults.",
                                       "C:\\Start.DLX: \"Local\" names no computer of \"Stadium\"."));
}

TEST_F(UpdaterTest, StartsAScheduleThoughItsServiceStartsAnewMeanwhile) {
    m_signs.Stop(0);
    WriteList("C:\\Start.DLX", kStart);
    lxrsAddDownLoadEvent("C:\\Start.DLX", 0, 0);
    Sleep(20'000);
    m_signs.Start();
    Sleep(2'000);
    EXPECT_EQ(m_calls.size(), 2u);
    EXPECT_THAT(m_reports, IsEmpty());
}

TEST_F(UpdaterTest, WaitsUntilTimeAndDateHaveCome) {
    WriteList("C:\\Start.DLX", kStart);
    lxrsAddDownLoadEvent("C:\\Start.DLX", TimeKey(23, 30), DateKey(2001, 3, 2));
    lxrsAddDownLoadEvent("C:\\Start.DLX", TimeKey(2, 0), DateKey(2001, 3, 4));
    // The first one takes until after midnight.
    WriteList("C:\\Site.DLX",
              {"north", "stadium", {{.path = "C:\\Data", .server = "\\\\North\\Data", .option = "NEWER"}}});
    for (const char* list : {"C:\\Site.DLX", "C:\\Start.DLX"}) lxrsAddDownLoadEvent(list, TimeKey(23, 59), kToday);
    Sleep(9 * 3600 * 1000);
    EXPECT_EQ(m_calls.size(), 0u) << "23:30 of yesterday comes again at 23:30";
    Sleep(30 * 60 * 1000);
    EXPECT_EQ(m_calls.size(), 2u);
    Sleep(2 * 3600 * 1000);
    EXPECT_EQ(m_calls.size(), 4u) << "that of 23:59 had to wait for another";
    Sleep(30 * 60 * 1000);
    EXPECT_EQ(m_calls.size(), 6u);
}

TEST_F(UpdaterTest, RemembersWhatWaitsWhenItIsRestarted) {
    platform::MakeFolder("C:\\Disk");
    for (const char* list : {"C:\\A list.DLX", "C:\\Taken back.DLX", "C:\\Done.DLX", "C:\\Disk\\Late.DLX"}) {
        WriteList(list, kStart);
        const bool isDue = std::string_view(list) == "C:\\Done.DLX";
        EXPECT_EQ(lxrsAddDownLoadEvent(list, isDue ? 0 : TimeKey(15, 0), kToday), 0u);
    }
    Sleep(2'000);
    EXPECT_EQ(m_calls.size(), 2u);
    for (const char* list : {"C:\\Taken back.DLX", "C:\\Disk\\Late.DLX"}) platform::Delete(list);
    Start();
    for (const char* list : {"C:\\Taken back.DLX", "C:\\Disk\\Late.DLX"}) WriteList(list, kStart);
    Sleep(55 * 60 * 1000);
    EXPECT_EQ(m_calls.size(), 2u);
    Sleep(60 * 1000);
    EXPECT_EQ(m_calls.size(), 6u) << "that of a disk that came after the start, too";
    Start();
    Sleep(60 * 1000);
    EXPECT_EQ(m_calls.size(), 6u);

    std::filesystem::remove(m_root.Folder() / "waiting.lists");
    std::filesystem::create_directory(m_root.Folder() / "waiting.lists");
    EXPECT_EQ(lxrsAddDownLoadEvent("C:\\A list.DLX", 0, 0), 87u) << "it can't be remembered";
}

TEST_F(UpdaterTest, HasPlaceForAHundredLists) {
    for (int i = 0; i < 99; ++i) EXPECT_EQ(lxrsAddDownLoadEvent("C:\\Later.DLX", 0, 0), 0u) << i;
    EXPECT_EQ(lxrsAddDownLoadEvent("C:\\Later.DLX", 0, 0), 87u) << "one place is for the list of trials";
    platform::File held;
    held.Open("C:\\Later.DLX", platform::Access::ReadWrite, platform::Share::None, platform::Disposition::CreateNew);
    held.Write("no list", 7);
    Sleep(5'000);
    EXPECT_THAT(m_reports, IsEmpty());
    held.Close();
    Sleep(2'000);
    EXPECT_EQ(m_reports.size(), 99u);
    platform::MakeFolder("C:\\Folder.DLX");
    lxrsAddDownLoadEvent("C:\\Folder.DLX", 0, 0);
    Sleep(5'000);
    EXPECT_EQ(m_reports.size(), 100u) << "one that nobody can open is told once";
    EXPECT_EQ(lxrsAddDownLoadEvent("C:\\Later.DLX", 0, 0), 0u);
    OutBytes reply;
    EXPECT_EQ(lxrsGenericCommand(1, "", reply), 0u);
    EXPECT_EQ(lxrsGenericCommand(2, "", reply), 87u);
}

TEST_F(UpdaterTest, ASiteThatHangsHoldsUpNoOther) {
    platform::Event isBack;
    m_signs.Answer(signclient::lxssVerifySchedule, [&](Text, Text, Long&, OutBytes&, Long&) {
        m_calls.push_back("check");
        isBack.Wait();
    });
    WriteList("C:\\Lost.DLX", kStart);
    platform::MakeFolder("C:\\Site");
    WriteList("C:\\Site.DLX",
              {"Local", "Local Network", {{.path = "C:\\Data", .server = "C:\\Site", .option = "NEWER"}}});
    lxrsAddDownLoadEvent("C:\\Lost.DLX", 0, 0);
    lxrsAddDownLoadEvent("C:\\Site.DLX", 0, 0);
    Sleep(200'000);
    EXPECT_TRUE(platform::Exists("C:\\Site\\Main.Sign\\News.Lib\\Week.SDX"));
    EXPECT_THAT(m_reports, ElementsAre(testing::StartsWith("C:\\Lost.DLX: The other site does not answer")));
    Sleep(3600'000);
    EXPECT_THAT(m_calls, ElementsAre("check")) << "it still hangs";
    isBack.Set();
    Sleep(2'000);
    EXPECT_THAT(m_calls, ElementsAre("check", "run Main D:\\Data\\MAIN.Sign\\News.Lib\\Week.SDX"));
}

TEST_F(UpdaterTest, ShowsAnOpenLineOnceItsServiceIsKnown) {
    ASSERT_TRUE(CLxRegistry::DeleteRegistryService("North", "Stadium"));
    platform::Dial("Stadium");
    Sleep(2'000);
    EXPECT_EQ(Lines(lxrsListConnectedPhoneEntries), "");
    CLxRegistry::SetRegistryServiceType("Dial-up", "North", "Stadium");
    platform::Dial("Stadium");
    Sleep(2'000);
    EXPECT_EQ(Lines(lxrsListConnectedPhoneEntries), "Stadium");
}

TEST_F(UpdaterTest, HangsUpWhenItIsStopped) {
    WriteList("C:\\Site.DLX",
              {"North", "Stadium", {{.path = "C:\\Data", .server = "\\\\North\\Data", .option = "NEWER"}}});
    lxrsAddDownLoadEvent("C:\\Site.DLX", 0, 0);
    Sleep(20'000);
    EXPECT_THAT(platform::ConnectedPhoneEntries(), ElementsAre("Stadium"));
    EXPECT_TRUE(m_updater->Stop(100));
    EXPECT_THAT(platform::ConnectedPhoneEntries(), IsEmpty());
    EXPECT_FALSE(std::filesystem::exists(m_root.Folder() / "site/Main.Sign/News.Lib/Week.SDX"));
    EXPECT_EQ(m_reports.size(), 1u);
    Start();
    Sleep(120'000);
    EXPECT_TRUE(std::filesystem::exists(m_root.Folder() / "site/Main.Sign/News.Lib/Week.SDX"));
}

}  // namespace

}  // namespace remoteservice
