/*
 * Checks that a capture file is written and read back byte for byte in its stored layout, that
 * damaged bytes are refused, and that lists, ports and rules behave at their edges. The constants
 * build one expected archive by hand from small pieces, and Fill makes the same contents through
 * the setters, so that the two can be compared. The fixture's Read and Written share one path and
 * one file object. WriteFile uses the path that ReadFile kept, so a test reads before it writes,
 * even when that read fails.
 */
#include "libs/datafile/capture_file.h"

#include <gmock/gmock.h>

#include "libs/datafile/sequence_testing.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"

namespace {

constexpr char kPath[] = "C:\\Scores.CPX";

// The length goes into one byte, which is enough for the short texts used here.
std::string Text(std::string_view text) {
    return Number(text.size(), 1) + std::string(text);
}
std::string Numbers(std::initializer_list<int32_t> values) {
    std::string bytes;
    for (int32_t value : values) bytes += Number(static_cast<uint32_t>(value), 4);
    return bytes;
}
std::string Count(int count) {
    return Number(count, 2);
}
// 0xFFFF announces a class that appears for the first time, and its name follows after a two-byte
// length. Later objects of the class use OneMoreOf instead.
std::string NewClass(std::string_view name) {
    return "\xFF\xFF" + Number(1, 2) + Number(name.size(), 2) + std::string(name);
}
// The high bit marks a class that was named before, so 3 becomes 0x8003.
std::string OneMoreOf(int classIndex) {
    return Number(0x8000 | classIndex, 2);
}

// Each object begins with its version. Classes and objects are counted together.
const std::string kStart = NewClass("CLxFileCRtdSync") + Numbers({1, 0, 0, 1, 2, 3}) + Count(0);
// The count runs: 1 the class of transmissions, 2 the first transmission, 3 the class of rules, 4
// the start rule. So 3 means another rule here, and 1 in kNothing another transmission. The single
// values take two bytes each, so 0x1FF is kept whole.
const std::string kEnd = OneMoreOf(3) + Numbers({1, 1, 12, 1, 0, 0}) + Count(2) + Number(0x0D, 2) + Number(0x1FF, 2);
const std::string kCommand = NewClass("CLxFileCRtdCmd") + Numbers({1, 7}) + Count(2) + Text("North") + Text("");
// These strings are built at start-up in the order in which they stand, so the parts have to be
// defined above what joins them.
const std::string kHome =
    NewClass("CLxFileCRtdTrans") + Numbers({1, 1}) + Text("Home") + Count(2) + kStart + kEnd + Count(1) + kCommand;
const std::string kNothing = OneMoreOf(1) + Numbers({1, 0}) + Text("") + Count(0) + Count(0);
const std::string kOutput = NewClass("CLxFileCRtdPort") + Numbers({1}) + Text("Out") + Numbers({1, 869, 0, 8}) +
                            Text("N") + Numbers({-1, -1, -1, -1});
// The input is a member of the file and not an element of a list, so no class tag stands before
// its version.
const std::string kInput =
    Numbers({1}) + Text("In") + Numbers({0, 2, 9600, 7}) + Text("Even") + Numbers({-1, 1, -1, 0});
const std::string kStored =
    Numbers({1}) + Text("Scores") + Count(2) + kHome + kNothing + Count(1) + kOutput + kInput + Numbers({500});

void Fill(CLxFileCRtd& file) {
    CLxFileCRtdTrans home;
    home.SetDescription("Home");
    CLxFileCRtdSync* start = home.GetSyncPtr(home.AddSync(-1));
    start->SetType(CLxFileCRtdSync::kStart);
    start->SetRangeFirst(2);
    start->SetRangeLast(3);
    // Adding a rule can move the items of the vector, so start is not used after this.
    CLxFileCRtdSync* end = home.GetSyncPtr(home.AddSync(-1));
    end->SetType(CLxFileCRtdSync::kEnd);
    end->SetEndLength(12);
    end->m_indivBytes = {0x0D, 0x1FF};
    CLxFileCRtdCmd* command = home.GetCmdPtr(home.AddCmd(-1));
    command->SetCommand(7);
    command->m_params = {"North", ""};

    file.SetFileDescription("Scores");
    // The disabled transmission goes in first but ends up second, because home is then added
    // before index 0. That gives the order of kHome and kNothing in kStored.
    file.GetTransPtr(file.AddTrans(-1))->SetEnabled(false);
    file.AddTrans(0, home);
    CLxFileCRtdPort* output = file.GetOutputPtr(file.AddOutput(-1));
    output->SetName("Out");
    output->SetType(CLxFileCRtdPort::kIpxSocket);
    output->SetPort(869);
    CLxFileCRtdPort* input = file.GetInputPtr();
    input->SetName("In");
    input->SetType(CLxFileCRtdPort::kSerial);
    input->SetPort(2);
    input->SetBaud(9600);
    input->SetDatabits(7);
    input->SetParity("Even");
    input->SetDSRTrans(1);
    input->SetRINGTrans(0);
    file.SetMaxTransLength(500);
}

class CaptureFiles : public testing::Test {
protected:
    // Reads into the same m_file each time, so a test can see what becomes of earlier contents.
    bool Read(const std::string& bytes) {
        EXPECT_EQ(platform::WriteWhole(kPath, bytes), 0u);
        return m_file.ReadFile(kPath);
    }
    std::string Written() {
        std::string bytes;
        EXPECT_TRUE(m_file.WriteFile());
        EXPECT_EQ(platform::ReadWhole(kPath, bytes), 0u);
        return bytes;
    }

    platform::TestRoot m_root;
    CLxFileCRtd m_file;
};

TEST_F(CaptureFiles, HaveTheirLayout) {
    // Nothing is written yet, so the read fails, but it leaves the path that WriteFile needs.
    EXPECT_FALSE(m_file.ReadFile(kPath));
    const std::string newInput =
        Numbers({1}) + Text("") + Numbers({-1, 0, 0, 8}) + Text("N") + Numbers({-1, -1, -1, -1});
    EXPECT_EQ(Written(), Numbers({1}) + Text("") + Count(0) + Count(0) + newInput + Numbers({0}));

    Fill(m_file);
    EXPECT_EQ(Written(), kStored);

    // A new object has neither contents nor a path, so what is written next can only come from the
    // file.
    m_file = {};
    EXPECT_TRUE(m_file.ReadFile(kPath));
    EXPECT_EQ(Written(), kStored);
    EXPECT_EQ(m_file.GetTransPtr(0)->GetSyncPtr(1)->GetIndivByte(1), 0x1FF);
    EXPECT_EQ(m_file.GetInputPtr()->GetRINGTrans(), 0);
    EXPECT_TRUE(m_file.ReadFile(kPath));  // takes the place of what was there
    EXPECT_EQ(m_file.GetTransCount(), 2);
}

TEST_F(CaptureFiles, AreRefusedWhenDamaged) {
    // Cuts the archive at each length from nothing to all but the last byte; none of these
    // beginnings may pass for a whole file.
    for (size_t size = 0; size < kStored.size(); ++size) {
        platform::ArchiveReader archive(std::string_view(kStored).substr(0, size));
        EXPECT_FALSE(CLxFileCRtd().Serialize(archive)) << size;
    }

    // Dropping 4 bytes removes the version of the file, so that 2 can take its place. The zeros
    // give version 0.
    std::vector<std::string> damaged = {"", kStored.substr(0, kStored.size() - 1), Numbers({2}) + kStored.substr(4),
                                        std::string(kStored.size(), '\0')};
    // Changes the first occurrence. The part has to occur in kStored, or replace throws
    // std::out_of_range.
    auto replace = [&](const std::string& part, const std::string& by) {
        damaged.push_back(kStored);
        damaged.back().replace(kStored.find(part), part.size(), by);
    };
    // Both names are equally long, so the length before the name still fits and only the name is
    // wrong.
    replace("FileCRtdCmd", "FileCRtdBmp");                // no such class
    replace(kOutput, OneMoreOf(1) + kNothing.substr(2));  // a transmission among the outputs
    replace(kNothing, Number(0, 2));                      // no object
    // The class of transmissions took number 1, so its first object has number 2.
    replace(kNothing, Number(2, 2));                      // the first transmission once more
    // A count of 0xFFFF says that the real one follows in four bytes; here it promises far more
    // outputs than the single one there.
    replace(Count(1) + kOutput, Number(0xFFFF, 2) + Number(0xFFFFFFF0, 4) + kOutput);
    replace(kInput, Numbers({2}) + kInput.substr(4));  // an object of another version

    for (const std::string& bytes : damaged) {
        // A good file comes first, so that the refused one finds contents to delete.
        ASSERT_TRUE(Read(kStored));
        EXPECT_FALSE(Read(bytes)) << testing::PrintToString(bytes);
        EXPECT_EQ(m_file.GetPath(), kPath);
        EXPECT_EQ(m_file.GetTransCount() + m_file.GetOutputCount(), 0);
        EXPECT_EQ(m_file.GetFileDescription(), "");
        // Deleting the contents leaves the input alone, so it still has its baud rate.
        EXPECT_EQ(m_file.GetInputPtr()->GetBaud(), 9600);
    }
}

TEST_F(CaptureFiles, TellWhenTheyCannotBeWritten) {
    // This read is there only to set the path, so its result is not looked at.
    m_file.ReadFile("C:\\Nowhere\\Scores.CPX");
    EXPECT_FALSE(m_file.WriteFile());
}

TEST(CaptureLists, AddBeforeAnItemOrAtTheEnd) {
    CLxFileCRtdTrans transmission;
    auto add = [&](int index, int command) {
        CLxFileCRtdCmd source;
        source.SetCommand(command);
        return transmission.AddCmd(index, source);
    };
    // Index 0 names no item while the list is empty, so only a negative index can add the first
    // one.
    EXPECT_EQ(add(0, 1), -1);
    EXPECT_EQ(add(-1, 1), 0);
    EXPECT_EQ(add(-1, 2), 1);
    EXPECT_EQ(add(0, 3), 0);
    EXPECT_EQ(add(3, 4), -1);
    // The commands are 3, 1, 2 by now. Removing index 1 leaves 3, 2 in the original, while the
    // copy has items of its own and keeps all three.
    const CLxFileCRtdTrans copy = transmission;
    EXPECT_FALSE(transmission.RemoveCmd(3));
    EXPECT_FALSE(transmission.RemoveCmd(-1));
    EXPECT_TRUE(transmission.RemoveCmd(1));
    EXPECT_EQ(transmission.GetCmdCount(), 2);
    EXPECT_EQ(transmission.GetCmdPtr(1)->GetCommand(), 2);
    EXPECT_EQ(transmission.GetCmdPtr(2), nullptr);
    EXPECT_EQ(transmission.GetCmdPtr(-1), nullptr);
    transmission.RemoveAllCmds();
    ASSERT_EQ(copy.GetCmdCount(), 3);
    EXPECT_EQ(copy.GetCmdPtr(1)->GetCommand(), 1);

    EXPECT_EQ(copy.GetCmdPtr(0)->GetParam(0), "");
    EXPECT_EQ(CLxFileCRtdSync().GetIndivByte(0), 0xFFFF);
    EXPECT_EQ(CLxFileCRtdSync().GetIndivByte(-1), 0xFFFF);
}

TEST(CapturePorts, AreEqualWhenTheyOpenTheSame) {
    auto port = [](int type, int number, int baud, const char* parity) {
        CLxFileCRtdPort made;
        // The name follows the baud rate, so ports that differ in one differ in the other.
        made.SetName(std::to_string(baud));
        made.SetType(type);
        made.SetPort(number);
        made.SetBaud(baud);
        made.SetParity(parity);
        return made;
    };
    const CLxFileCRtdPort serial = port(CLxFileCRtdPort::kSerial, 1, 9600, "N");
    EXPECT_TRUE(serial == port(CLxFileCRtdPort::kSerial, 1, 9600, "None"));
    EXPECT_FALSE(serial == port(CLxFileCRtdPort::kSerial, 1, 9600, ""));
    EXPECT_FALSE(serial == port(CLxFileCRtdPort::kSerial, 1, 1200, "N"));
    EXPECT_FALSE(serial == port(CLxFileCRtdPort::kSerial, 2, 9600, "N"));
    const CLxFileCRtdPort socket = port(CLxFileCRtdPort::kIpxSocket, 1, 9600, "N");
    EXPECT_FALSE(serial == socket);
    // For two sockets the number decides; name, baud rate and parity are all different here.
    EXPECT_TRUE(socket == port(CLxFileCRtdPort::kIpxSocket, 1, 0, "E"));
    EXPECT_FALSE(CLxFileCRtdPort() == CLxFileCRtdPort());

    EXPECT_EQ(serial.GetDescription(), "9600 - COM1,9600,8,N");
    EXPECT_EQ(socket.GetDescription(), "9600 - IPX Socket - 1");
    EXPECT_EQ(CLxFileCRtdPort().GetDescription(), "");
}

TEST(CaptureRules, DescribeThemselves) {
    CLxFileCRtdSync rule;
    EXPECT_EQ(rule.GetDescription(), "Sync Offset 1");
    rule.SetType(CLxFileCRtdSync::kStart);
    EXPECT_EQ(rule.GetDescription(), "Start Char");
    rule.SetType(CLxFileCRtdSync::kEnd);
    EXPECT_EQ(rule.GetDescription(), "End Char");
    // The length was 0 until here, and so it was left out of the text.
    rule.SetEndLength(12);
    EXPECT_EQ(rule.GetDescription(), "End Char  Len: 12");
}

}  // namespace
