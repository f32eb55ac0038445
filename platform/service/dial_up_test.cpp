/*
 * Tests how lines of the phone book are opened and closed, by an operator through Dial and HangUp
 * or by a task through PhoneLine. The fixture writes a phone book into the test's root; the tests
 * then judge a line by its effects: the list of connected entries, a file seen through
 * \\North\Data, and the addresses of North and South. A derived fixture puts a script in the place
 * of the modem program, notes the commands it gets and sets the results it gives. Some tests kill
 * a process that holds a line, or alter the records of open lines, to see what is cleared up
 * afterwards.
 */
#include "platform/service/dial_up.h"

#include <cstdlib>
#include <fstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include "platform/base/root.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/link/machines.h"
#include "platform/service/phone_book.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;

// Stadium brings two machines and a folder, Arena brings nothing, so Arena's line can be seen in
// the list of connected entries alone.
class DialUp : public testing::Test {
protected:
    DialUp() {
        fs::create_directory(m_site);
        std::ofstream(m_site / "Intro.SQX") << "pictures";
    }
    // "more" lands between Stadium's last line and [Arena]. Plain settings such as "Speed=1000"
    // therefore belong to Stadium, while text that begins with "[Spare]" makes an entry of its
    // own.
    void WritePhoneBook(const std::string& more = {}) {
        std::ofstream(m_root.Folder() / "phonebook")
            << "[Stadium]\nMachine = North 192.168.7.2\nMachine=South 192.168.7.3\nFolder=\\\\North\\Data "
            << m_site.string() << '\n'
            << more << "\n[Arena]\n";
    }
    // An unknown machine gives an empty text, so two of these joined and compared with "" tell
    // that neither has an address.
    static std::string AddressOf(const char* machine) {
        const auto address = AddressOfMachine(machine, 0);
        return address ? address->host : "";
    }

    TestRoot m_root;
    // Must stay below m_root, from which it is initialised.
    const fs::path m_site = m_root.Folder() / "site";
};

TEST_F(DialUp, ANewEntryLeavesTheOthersAsTheyAre) {
    // Holds a comment, foreign letters and CR LF line ends, all of which must come back byte for
    // byte.
    const std::string others = "; of the city\r\n[\u0141\u00F3d\u017A]\r\nModem=\u0141\u00F3d\u017A\r\n";
    std::ofstream(PhoneBook()) << others << "[Caf\u00E9]\r\nSpeed=1\r\n";
    // The name is given in capitals and in a one-byte code, the file has it in small letters and
    // UTF-8. It must be found all the same, and the heading keeps the spelling of the file.
    EXPECT_EQ(KeepPhoneEntry({"CAF\xC9", {"Speed=2"}}), 0u);
    std::string text;
    ReadWhole(*StoredPath(PhoneBook()), text);
    EXPECT_EQ(text, others + "[Caf\u00E9]\r\nSpeed=2\r\n");
}

TEST_F(DialUp, LeadsToMachinesAndFoldersWhileTheLineIsOpen) {
    WritePhoneBook();
    EXPECT_EQ(Dial("Harbour"), "The phone book has no entry \"Harbour\".");
    EXPECT_FALSE(Exists("\\\\North\\Data\\Intro.SQX"));

    // Small letters find the entry, but the list below names it as the phone book does.
    EXPECT_EQ(Dial("stadium"), "");
    EXPECT_EQ(Dial("Arena"), "");
    EXPECT_THAT(ConnectedPhoneEntries(), ElementsAre("Arena", "Stadium"));
    EXPECT_TRUE(Exists("\\\\north\\data\\Intro.SQX"));
    EXPECT_EQ(AddressOf("North") + " " + AddressOf("South"), "192.168.7.2 192.168.7.3");

    fs::remove(m_root.Folder() / "phonebook");  // lines are closed as they were opened
    EXPECT_EQ(HangUp("Stadium"), "");
    // Hanging up a line that is closed already is no failure.
    EXPECT_EQ(HangUp("Stadium"), "");
    EXPECT_THAT(ConnectedPhoneEntries(), ElementsAre("Arena"));
    EXPECT_FALSE(Exists("\\\\North\\Data\\Intro.SQX"));
    EXPECT_EQ(AddressOf("North") + AddressOf("South"), "");
}

TEST_F(DialUp, ClosesTheLineOfATaskWithIt) {
    // The setting joins Stadium's entry, as Arena begins after it.
    WritePhoneBook("Speed=1000");
    Event stop;
    {
        PhoneLine line(stop);
        EXPECT_EQ(line.Open("Stadium"), "");
        EXPECT_THAT(ConnectedPhoneEntries(), ElementsAre("Stadium"));
        const int64_t start = Ticks();
        // At Speed=1000 a load of 50 has to take 50 milliseconds or more, one for each unit.
        EXPECT_TRUE(line.Carry(50));
        EXPECT_GE(Ticks() - start, 50 * kTicksPerMillisecond);
        stop.Set();
        // At that speed the load would take 1000 seconds, so the test ends soon only if Carry
        // heeds the event.
        EXPECT_FALSE(line.Carry(1'000'000));
    }
    EXPECT_THAT(ConnectedPhoneEntries(), IsEmpty());

    // The operator's line is there first. A task that joins it and goes away must not close it.
    Dial("Stadium");
    { PhoneLine(stop).Open("Stadium"); }
    EXPECT_THAT(ConnectedPhoneEntries(), ElementsAre("Stadium")) << "an operator has opened it";
    HangUp("Stadium");
    {
        PhoneLine line(stop);
        line.Open("Stadium");
        // Here the task opened the line and the operator dials while it is held. From then on the
        // end of the task must leave it open.
        Dial("Stadium");
    }
    EXPECT_THAT(ConnectedPhoneEntries(), ElementsAre("Stadium")) << "an operator goes on with it";
}

TEST_F(DialUp, APlaceIsReachedUntilTheLastLineThereIsClosed) {
    // Leads to the same machine and folder as Stadium, with another address and another spelling
    // of the folder.
    WritePhoneBook("[Spare]\nMachine=North 10.9.0.2\nFolder=\\\\north\\data " + m_site.string());
    SetAddressOfMachine("North", "10.0.0.7");
    // Both orders are tried, since closing either line first must leave the place to the other.
    for (const auto& [first, second] : {std::pair("Stadium", "Spare"), std::pair("Spare", "Stadium")}) {
        Dial(first);
        Dial(second);
        // Taken while both lines are open: closing the earlier one must not change it.
        const std::string address = AddressOf("North");
        HangUp(first);
        EXPECT_TRUE(Exists("\\\\North\\Data\\Intro.SQX"));
        EXPECT_EQ(AddressOf("North"), address);
        HangUp(second);
        EXPECT_FALSE(Exists("\\\\North\\Data\\Intro.SQX"));
        EXPECT_EQ(AddressOf("North"), "10.0.0.7") << "in the local network";
    }
}

TEST_F(DialUp, NobodyWaitsForAPipeInThePlaceOfALine) {
    WritePhoneBook();
    Dial("Stadium");
    // Opening a pipe for reading blocks until somebody writes to it, so a list that simply opened
    // each file in the folder would hang here.
    mkfifo((OpenLinesFolder() / "arena").c_str(), 0666);
    EXPECT_THAT(ConnectedPhoneEntries(), ElementsAre("Stadium"));
}

TEST_F(DialUp, ClosesWhatKilledTasksAndALostComputerLeft) {
    WritePhoneBook();
    Dial("Arena");
    // The task is killed while it holds the line. A killed process runs no destructors, so
    // PhoneLine cannot close it and its record stays behind.
    OtherProcess task([]() -> int {
        Event stop;
        PhoneLine line(stop);
        line.Open("Stadium");
        OtherProcess::Rest();
    });
    task.Kill();
    EXPECT_THAT(ConnectedPhoneEntries(), ElementsAre("Arena", "Stadium"));
    // Closes the line of the dead task but not Arena, which an operator dialled and which belongs
    // to no task.
    PhoneLine::CloseLeft();
    EXPECT_THAT(ConnectedPhoneEntries(), ElementsAre("Arena"));

    Dial("Stadium");
    // Overwrites the eight characters after "Boot=" in each record, so that the lines seem to come
    // from an earlier start of the computer. "formerly" has eight letters too, and the rest of the
    // text stays where it was.
    for (const fs::directory_entry& line : fs::directory_iterator(OpenLinesFolder())) {
        std::ifstream in(line.path());
        std::string text{std::istreambuf_iterator<char>(in), {}};
        text.replace(text.find("Boot=") + 5, 8, "formerly");
        std::ofstream(line.path()) << text;
    }
    // Records of another start do not count as connected even before CloseLeft, which then has to
    // take away the way to the folder as well.
    EXPECT_THAT(ConnectedPhoneEntries(), IsEmpty());
    PhoneLine::CloseLeft();
    EXPECT_FALSE(Exists("\\\\North\\Data\\Intro.SQX"));
}

// NetworkManager's program is a script here, which tells what it got and ends as it is told.
class Modem : public DialUp {
protected:
    // The script adds its arguments as one line to "told", then runs "result" within its own
    // shell, so that "exit 4" there becomes its own exit code. The root comes first in PATH to be
    // found before a real nmcli; the former folders follow, because the script may need tools such
    // as "sleep".
    Modem() {
        const fs::path program = m_root.Folder() / "nmcli";
        std::ofstream(program) << "#!/bin/sh\ncd " << m_root.Folder() << "\necho \"$*\" >> told\n. ./result\n";
        fs::permissions(program, fs::perms::owner_all);
        setenv("PATH", (m_root.Folder().string() + ":" + m_path).c_str(), 1);
        SetResult(0);
    }
    // The environment belongs to the whole process, and later tests need the former PATH.
    ~Modem() override { setenv("PATH", m_path.c_str(), 1); }

    void SetResult(int result) { std::ofstream(m_root.Folder() / "result") << "exit " << result; }
    // One line for each call so far, with the arguments joined by blanks; empty before the first
    // call.
    std::string Told() {
        std::ifstream told(m_root.Folder() / "told");
        return {std::istreambuf_iterator<char>(told), {}};
    }

    // Initialised before the constructor's body changes PATH, so it holds the former value.
    const std::string m_path = std::getenv("PATH");
};

TEST_F(Modem, IsDialledWithPasswordsThatOnlyTheServiceReads) {
    const fs::path passwords = m_root.Folder() / "secret";
    std::ofstream(passwords) << "ppp.password:rosebud\n";
    // Mode 0440: the right of the group alone is enough for a refusal.
    fs::permissions(passwords, fs::perms::owner_read | fs::perms::group_read);
    WritePhoneBook("Modem=-x Line 1\nPasswords=" + passwords.string());
    EXPECT_EQ(Dial("Stadium"), "Others may read the passwords of \"Stadium\".");
    fs::permissions(passwords, fs::perms::owner_read);
    EXPECT_EQ(Dial("Stadium"), "");
    EXPECT_EQ(HangUp("Stadium"), "");
    // Just two commands: the refused attempt never reached the program, and the passwords go with
    // "up" but not with "down". The name that begins with a dash follows "id".
    EXPECT_EQ(Told(),
              "connection up id -x Line 1 passwd-file " + passwords.string() + "\nconnection down id -x Line 1\n");
}

TEST_F(Modem, SaysWhyItFails) {
    WritePhoneBook("Modem=Line 1");
    // Exit codes of the script, with what the operator gets to read.
    const std::pair<int, const char*> kReasons[] = {
        {4, "\"Stadium\" does not answer."},
        {8, "This computer cannot dial: NetworkManager does not run."},
        {10, "NetworkManager does not know the modem of \"Stadium\"."},
    };
    for (const auto& [result, reason] : kReasons) {
        SetResult(result);
        EXPECT_EQ(Dial("Stadium"), reason);
        EXPECT_THAT(ConnectedPhoneEntries(), IsEmpty());
    }
    // Three attempts make four commands. Result 4 is followed by a "down", while 8 and 10 are not,
    // as then no dialling is under way.
    EXPECT_EQ(Told(),
              "connection up id Line 1\nconnection down id Line 1\nconnection up id Line 1\nconnection up id Line 1\n")
        << "one that does not answer must not be dialled on";
    SetResult(0);
    EXPECT_EQ(Dial("Stadium"), "");
    // DialModem and HangUpModem have no case for 6, so the line counts as open still and stays in
    // the list. With 10, further down, it counts as closed.
    SetResult(6);
    EXPECT_EQ(HangUp("Stadium"), "The line to \"Stadium\" could not be closed.");
    EXPECT_THAT(ConnectedPhoneEntries(), ElementsAre("Stadium")) << "it still costs";
    SetResult(10);
    EXPECT_EQ(HangUp("Stadium"), "") << "the other side has closed it";
    EXPECT_THAT(ConnectedPhoneEntries(), IsEmpty());
}

TEST_F(Modem, IsDialledAgainWhenItsLineHasDropped) {
    WritePhoneBook("Modem=Line 1");
    // A question for the state has --get-values as its first argument and gets the given word. For
    // other commands the test succeeds and the script ends with 0. An empty word prints a bare
    // line end, which is read as a line that is down.
    const auto answer = [this](const char* state) {
        std::ofstream(m_root.Folder() / "result") << "test $1 != --get-values || echo " << state << "\n";
    };
    // Removes the notes of former calls first, so the answer is about this call alone. It searches
    // the text because questions for the state may be noted there too.
    const auto dialled = [this](const auto& dial) {
        fs::remove(m_root.Folder() / "told");
        EXPECT_EQ(dial(), "");
        return Told().find("connection up id Line 1") != std::string::npos;
    };
    Event stop;
    // The PhoneLine is a temporary and is destroyed before the lambda returns, which closes the
    // line if it belongs to the task.
    const auto byTask = [&] { return PhoneLine(stop).Open("Stadium"); };
    const auto byOperator = [] { return Dial("Stadium"); };

    answer("activated");
    EXPECT_TRUE(dialled(byOperator));
    EXPECT_FALSE(dialled(byOperator));
    EXPECT_FALSE(dialled(byTask));
    // The modem still says "activated", so nothing is forgotten.
    ForgetDroppedLines();
    EXPECT_THAT(ConnectedPhoneEntries(), ElementsAre("Stadium"));
    answer("");
    EXPECT_TRUE(dialled(byOperator));
    // The operator's line counts as dropped, so the task dials anew. The new line is its own and
    // is closed with it.
    EXPECT_TRUE(dialled(byTask));
    EXPECT_THAT(ConnectedPhoneEntries(), IsEmpty()) << "it was the task's";
    EXPECT_TRUE(dialled(byOperator));
    // Nobody dials or hangs up here: the record and the way to the folder must go just because the
    // modem is down.
    ForgetDroppedLines();
    EXPECT_THAT(ConnectedPhoneEntries(), IsEmpty());
    EXPECT_FALSE(Exists("\\\\North\\Data\\Intro.SQX"));
}

TEST_F(Modem, IsHungUpThoughItsTaskWasKilledWhileItDialled) {
    WritePhoneBook("Modem=Line 1");
    // Keeps "up" busy for a second, so that the kill comes in the midst of dialling.
    std::ofstream(m_root.Folder() / "result") << "sleep 1";
    OtherProcess task([]() -> int {
        // Comes before Open, which does not return while the script sleeps; the parent has to go
        // on meanwhile and watch "told".
        OtherProcess::LetGoOn();
        Event stop;
        PhoneLine line(stop);
        line.Open("Stadium");
        OtherProcess::Rest();
    });
    while (Told().empty()) Sleep(1);
    task.Kill();
    // A line that is still being dialled is not connected, yet CloseLeft must find it and tell the
    // modem "down".
    EXPECT_THAT(ConnectedPhoneEntries(), IsEmpty());
    SetResult(0);
    PhoneLine::CloseLeft();
    EXPECT_EQ(Told(), "connection up id Line 1\nconnection down id Line 1\n");
}

}  // namespace
}  // namespace platform
