/*
 * Checks three things: that mirror definitions come back from a file as they were saved, that the
 * table of mirrors keeps to its ten slots and unique names, and that the log numbers, shortens and
 * rolls over its entries. The fixture answers prompts itself and keeps their text in m_told, so a
 * refused AddMirror can be checked by what the person would have read. Most tests work on files
 * under C: and read them back raw, because line ends and padding matter too.
 */
#include "libs/mirror/mirror_file.h"

#include <csignal>

#include <gtest/gtest.h>
#include <sys/resource.h>

#include "libs/mirror/log_file.h"
#include "platform/base/prompt.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "platform/time/thread.h"

namespace mirror {

namespace {

class MirrorFileTest : public testing::Test {
protected:
    MirrorFileTest()
        : m_former(platform::SetPromptHook([this](const platform::Prompt& prompt) {
              m_told = prompt.text;
              // The preset answer lets the call under test go on without a person.
              return prompt.preset;
          })) {}
    ~MirrorFileTest() override { platform::SetPromptHook(m_former); }

    static std::string Read(const char* path) {
        std::string text;
        platform::ReadWhole(path, text);
        return text;
    }

    platform::TestRoot m_root;
    std::string m_told;
    // Declared after m_told, so the string exists before the hook that writes to it is set.
    platform::PromptHook m_former;
};

TEST_F(MirrorFileTest, KeepsMirrorsInAFile) {
    // One character longer than the 30 that a mirror's name can have, so saving must keep this
    // section, while Gone fits and must go.
    const std::string foreign = "[" + std::string(31, 'x') + "]\r\nA=1\r\n";
    platform::WriteWhole("C:\\Main.MRX", foreign + "[Gone]\r\nFLAGS=1\r\n");
    Mirrors mirrors;
    CLxMirrorDef& disk = *mirrors.AddMirror("Disk", MirrorType::Disk);
    EXPECT_EQ(disk.flags, 393u);
    disk.source = "C:\\From";
    disk.extensions = "txt;log";
    CLxMirrorDef& keys = *mirrors.AddMirror("Keys", MirrorType::Registry);
    keys.sourceRoot = RootKey::CurrentUser;
    keys.destinationMachine = "North";
    keys.valueNames = {"a", "b"};
    ASSERT_EQ(mirrors.SaveMirrors("C:\\Main.MRX"), 0u);
    const std::string text = Read("C:\\Main.MRX");
    EXPECT_TRUE(text.starts_with(foreign)) << text;
    EXPECT_EQ(text.find("Gone"), text.npos);
    Mirrors loaded;
    loaded.LoadMirrors("C:\\Main.MRX");
    EXPECT_EQ(loaded.Slots(), mirrors.Slots());

    // Bare line feeds and a root key in small letters are accepted, and an unknown root becomes
    // None. Values end at the first gap: 3 is missing, so 4 is not read.
    platform::WriteWhole("C:\\Main.MRX",
                         "[A]\nMIRROR_TYPE=1\nSOURCE_ROOT=hkey_users\nDEST_ROOT=?\nREG_VALUE_1=x\nREG_VALUE_2=y\n"
                         "REG_VALUE_4=z\n");
    loaded.LoadMirrors("C:\\Main.MRX");
    const CLxMirrorDef& read = loaded.Slots()[0];
    // A section without FLAGS reads as 0, not as the 393 that a new disk mirror gets.
    EXPECT_EQ(read.flags, 0u);
    EXPECT_EQ(read.sourceRoot, RootKey::Users);
    EXPECT_EQ(read.destinationRoot, RootKey::None);
    EXPECT_EQ(read.valueNames, (std::vector<std::string>{"x", "y"}));
    // Keys was in this slot after the first load, so loading replaces what was there.
    EXPECT_EQ(loaded.Slots()[1].name, "");
}

// Saving would delete all mirrors that could not be read.
TEST_F(MirrorFileTest, IsNotTakenForAnEmptyOneWhileSomebodyHoldsIt) {
    platform::WriteWhole("C:\\Main.MRX", "[A]\r\nFLAGS=1\r\n");
    Mirrors mirrors;
    ASSERT_EQ(mirrors.LoadMirrors("C:\\Main.MRX"), 0u);
    platform::File held;
    ASSERT_EQ(held.Open("C:\\Main.MRX", platform::Access::Read, platform::Share::None), 0u);
    EXPECT_EQ(mirrors.LoadMirrors("C:\\Main.MRX"), platform::kErrorSharingViolation);
    EXPECT_EQ(mirrors.Slots()[0].name, "A");
    // The file comes free after 300 ms, so LoadMirrors has to keep trying at least that long
    // before it gives up.
    platform::Thread other("release", [&] {
        platform::Sleep(300);
        held.Close();
    });
    Mirrors again;
    EXPECT_EQ(again.LoadMirrors("C:\\Main.MRX"), 0u);
    EXPECT_EQ(again.Slots()[0].name, "A");
}

TEST_F(MirrorFileTest, HasTenSlots) {
    Mirrors mirrors;
    for (int i = 0; i < 10; ++i) EXPECT_TRUE(mirrors.AddMirror("M" + std::to_string(i), MirrorType::Disk));
    // The table is full as well, but the taken name is what gets reported.
    EXPECT_FALSE(mirrors.AddMirror("m3", MirrorType::Disk));
    EXPECT_EQ(m_told, "Error adding new mirror m3.  The specified mirror name already exists!");
    EXPECT_FALSE(mirrors.AddMirror("New", MirrorType::Disk));
    EXPECT_EQ(m_told, "Error adding new mirror New.  Maximum number of mirrors for this file as been reached!");
    mirrors.DeleteMirror("M0");
    EXPECT_EQ(mirrors.Slots()[0].name + mirrors.Slots()[8].name + mirrors.Slots()[9].name, "M1M9");

    // Blanks and the old number are dropped before counting starts at 2. Once copy(2) exists, in
    // whatever case, the next is 3.
    EXPECT_EQ(mirrors.MakeUniqueName(" Copy(3) "), "Copy(2)");
    mirrors.AddMirror("copy(2)", MirrorType::Disk);
    EXPECT_EQ(mirrors.MakeUniqueName("Copy(3)"), "Copy(3)");
    EXPECT_EQ(mirrors.MakeUniqueName(std::string(30, 'x')), std::string(27, 'x') + "(2)") << "as long as files take";
}

TEST_F(MirrorFileTest, WritesALog) {
    EXPECT_EQ(LogFile::PathFor("C:\\Sets.old\\Main"), "C:\\Sets.old\\Main.log");
    LogFile log;
    // Leaves no trace and uses up no number: the first entry below is still 00000.
    log.WriteLogText("not open");
    log.OpenLogFile("C:\\Main.MRX");
    log.WriteLogText("A\nB\n");
    log.WriteLogText(std::string(300, 'x'));
    const std::string blanks(22, ' ');
    // Further lines of an entry are indented by 22 blanks, even the empty one after the last line
    // feed. A long line is cut to fill 256 bytes: 8 for the number, 246 of text, 2 for the line
    // end.
    EXPECT_EQ(Read("C:\\Main.log"),
              "00000   A\r\n" + blanks + "B\r\n" + blanks + "\r\n00001   " + std::string(246, 'x') + "\r\n");
    // 5000 entries of 256 bytes are 1,280,000, more than the 1,048,576 a log may hold, so it rolls
    // over once. Numbers run on across the two files.
    for (int i = 0; i < 5'000; ++i) log.WriteLogText(std::string(300, 'x'));
    const std::string former = Read("C:\\Main.old.log"), now = Read("C:\\Main.log");
    EXPECT_TRUE(former.starts_with("00000   A\r\n"));
    EXPECT_LE(former.size(), 1u << 20);
    EXPECT_TRUE(now.substr(now.size() - 256).starts_with("05001   x"));

    rlimit most;
    getrlimit(RLIMIT_FSIZE, &most);
    const rlimit full{1, most.rlim_max};
    // Without this the signal for passing the size limit would end the process instead of letting
    // the write fail.
    signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_EQ(log.WriteLogText("lost"), "Could not write to file C:\\Main.log!\nERROR CODE : 112");
    EXPECT_EQ(log.WriteLogText("lost"), "") << "it is told once";
    setrlimit(RLIMIT_FSIZE, &most);
    log.WriteLogText("The disk has room again.");
    EXPECT_TRUE(Read("C:\\Main.log").ends_with("The disk has room again.\r\n"));

    EXPECT_EQ(log.OpenLogFile("C:\\None\\Main.MRX"), "Could not open the log file C:\\None\\Main.log!\nERROR CODE : 3");
    EXPECT_FALSE(log.IsOpen());
}

}  // namespace

}  // namespace mirror
