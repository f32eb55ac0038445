/*
 * Tests keys that another process serves under the name of North. The fixture gives each side a
 * root folder of its own, and a forked child changes to its folder before it touches any settings.
 * One test lets a mirror catch up with a North that comes on late; the other one compares a caller
 * that has the same key file with one that has not.
 */
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <mutex>

#include <gtest/gtest.h>

#include "libs/mirror/keys.h"
#include "libs/mirror/worker.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_address.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"

namespace mirror {

namespace {

using platform::Hive;
using platform::SettingsKey;

const std::string kOwnHost = platform::TestAddress(1);

// This computer and a second one, "North", that has the same key.
class RemoteKeysTest : public testing::Test {
protected:
    // The order decides who has what. The stranger's folder is copied before the key file exists,
    // so it knows the network but not the key; North's is copied after it and has both. From\Sub
    // is made later still and is only here, as To is only on North.
    RemoteKeysTest() {
        const std::string network = std::string(platform::kProductKey) + "\\Network";
        auto key = SettingsKey::Create(Hive::Machine, network);
        key->SetText("Address", kOwnHost);
        SettingsKey::Create(Hive::Machine, network + "\\Machines")->SetText("North", kOwnHost);
        std::filesystem::copy(m_root.Folder(), m_stranger, std::filesystem::copy_options::recursive);
        WriteKeyFile(m_root.Folder(), 'a');
        std::filesystem::copy(m_root.Folder(), m_other, std::filesystem::copy_options::recursive);
        SettingsKey::Create(Hive::Machine, "From\\Sub");
        OnNorth([] { return SettingsKey::Create(Hive::Machine, "To") ? 0 : 1; });
    }
    ~RemoteKeysTest() override {
        std::filesystem::remove_all(m_other);
        std::filesystem::remove_all(m_stranger);
    }

    // Once for each folder: the file is left read-only, and an ordinary user could not open it for
    // writing again. The stream is a temporary, closed before the permissions change.
    static void WriteKeyFile(const std::filesystem::path& root, char digit) {
        std::ofstream(root / "calls.key") << std::string(64, digit) << '\n';
        std::filesystem::permissions(root / "calls.key", std::filesystem::perms::owner_read);
    }
    int OnNorth(const std::function<int()>& body) const {
        return platform::OtherProcess([&] {
                   Go(m_other);
                   return body();
               })
            .Result();
    }
    // Before anything here has threads: forked while one of them holds a lock, North would wait for it for ever.
    std::unique_ptr<platform::OtherProcess> StartNorth(bool isOn = true) const {
        return std::make_unique<platform::OtherProcess>([this, isOn] {
            Go(m_other);
            // Stands before the wait, because the test makes the switch file only after StartNorth
            // has returned.
            if (!isOn) platform::OtherProcess::LetGoOn();
            while (!isOn && !std::filesystem::exists(m_switch)) platform::Sleep(10);
            platform::SettingsServer server;
            if (server.Start()) return 1;
            platform::OtherProcess::Rest();
        });
    }
    // Changes the whole process, so it is called in children only. The remembered folder is
    // dropped after the variable is set, or the old one could stay in use.
    static void Go(const std::filesystem::path& root) {
        setenv("ORVID_ROOT", root.c_str(), 1);
        platform::ForgetRootFolder();
    }

    // Stays first: the folders below are named after it. They lie beside it, not in it, so copying
    // it does not copy them.
    platform::TestRoot m_root;
    const std::filesystem::path m_other = m_root.Folder().string() + "-north";
    const std::filesystem::path m_stranger = m_root.Folder().string() + "-stranger";
    const std::filesystem::path m_switch = m_other / "on";  // a file that turns on a North that was off
};

TEST_F(RemoteKeysTest, AreEqualOnceTheChangesEnd) {
    constexpr uint32_t kChanges = 300;
    CLxMirrorDef keys;
    keys.name = "Keys";
    keys.type = MirrorType::Registry;
    keys.flags = MIRROR_RECURSIVE | MIRROR_REG_DWORDS;
    keys.source = "From";
    keys.destination = "To";
    keys.destinationMachine = "North";
    const auto north = StartNorth(false);
    std::mutex lock;
    std::string log;
    // The mirror may log from a thread of its own, hence the lock. Both lock and text are declared
    // before the mirror and so outlive it.
    const auto mirror = CLxMirrorWorker::Make(keys, {.log = [&](const std::string& text, LogKind) {
                                                  std::lock_guard guard(lock);
                                                  log += text + "\n";
                                              }});
    ASSERT_TRUE(mirror->Start()) << log;
    mirror->Run();
    std::ofstream(m_switch).close();
    auto key = SettingsKey::Open(Hive::Machine, "From\\Sub");
    // Ten names are written thirty times each. The last round counts: Value 1 ends at 291, Value 9
    // at 299 and Value 0 at 300.
    for (uint32_t i = 1; i <= kChanges; ++i) key->SetNumber(platform::Format("Value %u", i % 10), i);

    const Key copy{"North", RootKey::LocalMachine, "To\\Sub"};
    platform::KeyContents contents;
    const auto byName = [](std::vector<platform::Setting> values) {
        std::ranges::sort(values, {}, &platform::Setting::name);
        return values;
    };
    // At most 200 pauses of 50 ms, ten seconds besides the reading. A read that fails is just
    // tried again in the next round.
    for (int i = 0; i < 200 && byName(contents.values) != byName(key->Values()); ++i) {
        platform::Sleep(50);
        ReadKey(copy, contents);
    }
    EXPECT_EQ(contents.values.size(), 10u);
    EXPECT_EQ(byName(contents.values), byName(key->Values()));
    std::lock_guard guard(lock);
    EXPECT_NE(log.find("On machine  North  and key location  HKEY_LOCAL_MACHINE\\To\\Sub"), log.npos) << log;
}

TEST_F(RemoteKeysTest, AreGivenToWhoHasTheKeyOnly) {
    const auto north = StartNorth();
    const Key key{"North", RootKey::LocalMachine, "To"};
    platform::KeyContents contents;
    EXPECT_EQ(ReadKey(key, contents), 0u);
    EXPECT_EQ(ReadKey(key.Below("None"), contents), platform::kErrorFileNotFound);
    // Gives 0 only if both calls fail; had the read succeeded, the write would not even be tried.
    platform::OtherProcess stranger([&] {
        WriteKeyFile(m_stranger, 'b');
        Go(m_stranger);
        return ReadKey(key, contents) && WriteKey(key, std::vector{platform::Setting::Number("Level", 1)}) ? 0 : 1;
    });
    EXPECT_EQ(stranger.Result(), 0);
    // Looks into North's own settings, since an error told to the caller does not prove that
    // nothing was written. Any number there counts, even 0.
    EXPECT_EQ(OnNorth([] { return SettingsKey::Open(Hive::Machine, "To")->GetNumber("Level") ? 1 : 0; }), 0);
}

}  // namespace

}  // namespace mirror
