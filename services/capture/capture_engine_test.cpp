/*
 * Runs the capture engine from end to end: a test saves a capture file, feeds in bytes as
 * equipment would and looks at what reaches signs, lines and statuses. Start builds the engine on
 * the saved path, so reading the file is part of what is tried. The fixture answers the sign
 * service's calls and keeps them as text in m_calls, which TakeCalls empties, so that a later look
 * sees only what is new. Tests that need a slow or refusing service replace an answer before the
 * first byte is sent. What is expected depends on the milliseconds slept until then.
 */
#include "services/capture/capture_engine.h"

#include <fstream>
#include <random>

#include <gmock/gmock.h>

#include "libs/equipment/rtd_protocol.h"
#include "libs/signclient/signclient.h"
#include "platform/base/text.h"
#include "platform/link/call_server.h"
#include "platform/link/calls.h"
#include "platform/link/machines.h"
#include "platform/link/remote.h"
#include "platform/service/event_log.h"
#include "platform/testing/test_address.h"
#include "platform/testing/test_root.h"
#include "platform/testing/virtual_line.h"
#include "services/capture/capture_testing.h"

namespace captureservice {

namespace {

using platform::Sleep;
using platform::VirtualLine;
using testing::ElementsAre;

constexpr int kSerial = CLxFileCRtdPort::kSerial, kNetwork = CLxFileCRtdPort::kIpxSocket;

// Time stands still while anybody is at work, so that all is done after any sleep.
class Capture : public testing::Test {
protected:
    // The answers are set before m_signs starts, so that no call of these kinds can come in
    // without one.
    Capture() {
        using namespace signclient;
        m_signs.Answer(lxssPing, [] {});
        // Run time counts from m_started. A test that sets m_started to the present makes the run
        // time drop, and from this the engine must notice that the service has started anew.
        m_signs.Answer(lxssGetRunTime, [this](Long& milliseconds) {
            milliseconds = static_cast<Long>((platform::Ticks() - m_started) / platform::kTicksPerMillisecond);
        });
        // Kept as input, offset, target and then the bytes. Inputs arrive one lower than the file
        // has them: "SendRealTimeData 1 3 Local 5 20" on ABC becomes "4 20 0 ABC".
        m_signs.Answer(lxssSetRealTimeDataEx, [this](Long input, Bytes data, Long offset, Long target) {
            m_calls.push_back(platform::Format("%d %d %d ", input, offset, target) + std::string(data));
        });
        m_signs.Answer(lxssSelectFrame, [this](Text sign, Long frame) {
            m_calls.push_back(platform::Format("%s %d", std::string(sign).c_str(), frame));
        });
        EXPECT_EQ(m_signs.Start(), 0u);
    }

    // Saves to the same path at each call. Two engines in one test can still differ, because a
    // file that was read once stays as it is for its engine.
    std::unique_ptr<CLxCRtdCommThread> Start(const TestCapture& capture) {
        return std::make_unique<CLxCRtdCommThread>(capture.Save("C:\\Scores.cpx"), platform::Priority::Normal);
    }
    std::vector<std::string> TakeCalls() { return std::exchange(m_calls, {}); }

    platform::TestRoot m_root;
    platform::DrivenClock m_clock;
    platform::CallServer m_signs{signclient::kSignService};
    std::vector<std::string> m_calls;
    int64_t m_started = platform::Ticks();  // the sign service
};

// Positions count from the first byte after the start mark: 1 3 takes all of ABC, and 4 9 begins
// past its end, so no call comes of it. The output of type kNone has no status and takes no
// number. Output 1 is therefore COM2 and output 2 is COM1, the input itself.
TEST_F(Capture, DoesWhatTheFileSaysForATransmission) {
    VirtualLine in("COM1"), out("COM2");
    const auto capture = Start({
        .input = Port(kSerial, 1),
        .outputs = {Port(CLxFileCRtdPort::kNone, 0), Port(kSerial, 2), Port(kSerial, 1)},
        .transmissions = {Framed({"SendRealTimeData 1 3 Local 5 20", "SendRealTimeData 4 9 Local 5 0",
                                  "SelectFrame Local Main 7", "Wait 500", "SelectFrame Local Main N",
                                  "OutputStandardRtd 2 2 1 123", "OutputStandardRtd 1 1 2 0",
                                  "OutputStandardRtd 1 1 3"})},
    });
    EXPECT_EQ(capture->InputStatus(), "COM1,9600,8,N");
    EXPECT_THAT(capture->OutputStatuses(), ElementsAre("COM2,9600,8,N", "COM1,9600,8,N"));
    // The literal is in two pieces because A is a hexadecimal digit and would otherwise become
    // part of the escape before it. Where an X follows, one piece will do.
    in.Send(
        "\x02"
        "ABC\x03");
    // Wait 500 lies between the two looks. After 400 ms only what stands before it is done, after
    // 600 ms also the rest. N picks the frame after the last one: 7 + 1 = 8.
    Sleep(400);
    EXPECT_THAT(TakeCalls(), ElementsAre("4 20 0 ABC", "Main 7"));
    Sleep(200);
    EXPECT_THAT(TakeCalls(), ElementsAre("Main 8"));
    // The address 123 goes out as its last two digits, a 2 and its hundreds: 23, 2, 1. Address 0
    // gives 00, 2, 0.
    EXPECT_EQ(out.Receive(10), "\r22321  BC");
    EXPECT_EQ(in.Receive(9), "\r20020  A");
}

TEST_F(Capture, WritesRecordsOfTheFramedProtocol) {
    // The first number of a command is the record's type, the second the output. Fields have fixed
    // widths: Introduction is cut to the eight characters of type 2 and filled up to the 32 of
    // type 9, and 42 becomes 0042. An empty body means that nothing may be sent: 10000 needs more
    // than four digits, the next command lacks its last value, and the last one begins at
    // character 3 of the two in AB.
    const std::pair<const char*, std::string> cases[] = {
        {"OutputEnhancedRtd 0 1 5", "05"},
        {"OutputEnhancedRtd 1 1 5 1", "0501"},
        {"OutputEnhancedRtd 2 1 5 0 3 C Default Introduction", "05000003CDefault Introduc"},
        {"OutputEnhancedRtd 9 1 5 0 3 C Default Introduction",
         "05000003CDefault" + std::string(25, ' ') + "Introduction" + std::string(20, ' ')},
        {"OutputEnhancedRtd 3 1 5 42", "050042"},
        {"OutputEnhancedRtd 4 1 1 2 2 1 30",
         "2100030\x02"
         "AB"},
        {"OutputEnhancedRtd 5 1 5 C Lib1 Seq1 7 1 D Lib2 Seq2 8", "05CLib1    Seq1    0007DLib2    Seq2    00081"},
        {"OutputEnhancedRtd 6 1 5 C Default Week", "05CDefault Week    "},
        {"OutputEnhancedRtd 7 1 5", "05"},
        {"OutputEnhancedRtd 8 1 2 1 10 3 20", "210001000003" + std::string("00020") + std::string(17 * 5, '0')},
        {"OutputEnhancedRtd 3 1 5 10000", ""},
        {"OutputEnhancedRtd 1 1 5", ""},
        {"OutputEnhancedRtd 4 1 3 4 2 1 30", ""},
    };
    for (const auto& [command, body] : cases) {
        VirtualLine in("COM1"), out("COM2");
        const auto capture = Start({
            .input = Port(kSerial, 1),
            .outputs = {Port(kSerial, 2)},
            .transmissions = {Framed({command, "OutputStandardRtd 1 1 1 0"})},
        });
        in.Send(
            "\x02"
            "AB\x03");
        // "OutputEnhancedRtd " has 18 characters with its space, so LeadingInt reads the type
        // behind it. The standard record follows in every case. Where no body is expected it must
        // be the first on the line, which shows that nothing went before it.
        const std::string record = body.empty() ? "" : BuildRtdMessage(platform::LeadingInt(command + 18), body, 0);
        EXPECT_EQ(out.Receive(record.size() + 9), record + "\r20020  A") << command;
    }
}

TEST_F(Capture, GoesOnWhenACableIsBack) {
    // Held by a pointer, because destroying the line pulls the cable and making it again puts it
    // back.
    auto in = std::make_unique<VirtualLine>("COM1");
    const auto capture =
        Start({.input = Port(kSerial, 1), .transmissions = {Framed({"SendRealTimeData 1 1 Local 1 0"})}});
    // A is complete, while B has only its start when the line goes away.
    in->Send(
        "\x02"
        "A\x03\x02"
        "B");
    Sleep(100);
    in.reset();
    Sleep(100);
    EXPECT_EQ(capture->InputStatus(), "Error: COM1 Failed to open");
    in = std::make_unique<VirtualLine>("COM1");
    // Long enough for the port to be tried again; nothing else tells the engine that the line is
    // back.
    Sleep(1500);
    EXPECT_EQ(capture->InputStatus(), "COM1,9600,8,N");
    // The end mark after the noise must not complete the B from before the break. Only the next
    // start mark begins a text, so C follows A.
    in->Send(
        "noise\x03\x02"
        "C\x03");
    Sleep(100);
    EXPECT_THAT(TakeCalls(), ElementsAre("0 0 0 A", "0 0 0 C"));
}

TEST_F(Capture, JoinsNoTransmissionsWhenBytesBetweenAreLost) {
    VirtualLine in("COM1");
    const auto capture = Start({
        .input = Port(kSerial, 1),
        .transmissions = {Framed({"SendRealTimeData 1 1 Local 1 0", "Wait 500"})},
        .longest = 1 << 22,
    });
    in.Send(
        "\x02"
        "A\x03");
    Sleep(100);
    // Comes during Wait 500, when the engine takes nothing from its queue. The 2 MiB are half of
    // what longest allows, so the limit on the length of a transmission is not what drops them.
    in.Send("\x02" + std::string(1 << 21, 'B'));  // more than waits while the service is busy
    Sleep(1000);
    // If the loss went unnoticed, this end mark would complete the long transmission and a B would
    // be shown.
    in.Send("C\x03");
    Sleep(1000);
    EXPECT_THAT(TakeCalls(), ElementsAre("0 0 0 A"));
}

TEST_F(Capture, HearsOthersAtItsPortButNotItself) {
    platform::DatagramSocket other;
    ASSERT_EQ(other.Open(0), 0u);
    const uint16_t port = other.Port();  // a free one
    other.Close();
    ASSERT_EQ(other.Open(port), 0u);
    // The record that goes out begins with a carriage return and has nine bytes, just like the one
    // that comes in. An engine that heard itself would take its own record for a new one and
    // answer it again and again.
    const auto capture = Start({
        .input = Port(kNetwork, port),
        .outputs = {Port(kNetwork, port)},
        .transmissions = {Transmission(
            {Rule(CLxFileCRtdSync::kStart, '\r', '\r'), Rule(CLxFileCRtdSync::kEnd, 1, 0, 9)},
            {"SendRealTimeData 8 1 Local 1 0", "OutputStandardRtd 8 1 1 0"})},
    });
    EXPECT_EQ(capture->InputStatus(), platform::Format("IPX Socket %d", port));
    platform::DatagramSocket equipment;
    ASSERT_EQ(equipment.Open(0), 0u);
    // One record in two datagrams, of five and four bytes. The engine has to join them, as
    // datagrams do not mark where a transmission ends.
    for (std::string_view half : {"\r1002", "0  X"})
        ASSERT_EQ(equipment.Send(half.data(), half.size(), {platform::kBroadcast, port}), 0u);
    std::string heard;
    // Two halves and the engine's answer, which is sent to all who listen at the port. The bars
    // keep the datagrams apart in the comparison.
    for (int i = 0; i < 3; ++i) {
        char data[100];
        size_t size = 0;
        platform::DatagramAddress from;
        ASSERT_EQ(other.Receive(data, sizeof data, size, from, nullptr, 5000), 0u);
        heard.append(data, size) += '|';
    }
    EXPECT_EQ(heard, "\r1002|0  X|\r20020  X|");
    // Time for the engine to hear its own answer, if it did. A second call would then stand beside
    // this one.
    Sleep(1000);
    EXPECT_THAT(TakeCalls(), ElementsAre("0 0 0 X"));
}

TEST_F(Capture, FilesWithOnePortAllHearWhatIsSentToThisComputer) {
    platform::DatagramSocket equipment;
    ASSERT_EQ(equipment.Open(0), 0u);
    const uint16_t port = equipment.Port();  // a free one
    ASSERT_EQ(equipment.Open(0), 0u);
    const auto first =
        Start({.input = Port(kNetwork, port), .transmissions = {Framed({"SendRealTimeData 1 1 Local 1 0"})}});
    const auto second =
        Start({.input = Port(kNetwork, port), .transmissions = {Framed({"SendRealTimeData 1 1 Local 2 0"})}});
    // Sent to the loopback address and not to everybody, so both engines must get a copy of a
    // datagram meant for one computer. The order of their calls is open, since each has a thread
    // of its own.
    ASSERT_EQ(equipment.Send("\x02X\x03", 3, {0x7F000001, port}), 0u);
    Sleep(100);
    EXPECT_THAT(TakeCalls(), testing::UnorderedElementsAre("0 0 0 X", "1 0 0 X"));
}

TEST_F(Capture, TellsWhatSignsRefuse) {
    // All three calls refuse until this is set, reading the input included, so that the engine can
    // tell an input that is not set up.
    bool isSetUp = false;
    m_signs.Answer(signclient::lxssSetRealTimeDataEx,
                   [&](signclient::Long, signclient::Bytes, signclient::Long, signclient::Long) { return isSetUp; });
    m_signs.Answer(signclient::lxssGetRealTimeDataEx, [&](signclient::Long, signclient::OutBytes&, signclient::Long,
                                                          signclient::Long) { return isSetUp; });
    m_signs.Answer(signclient::lxssSelectFrame, [&](signclient::Text, signclient::Long) { return isSetUp; });
    VirtualLine in("COM1");
    const auto capture =
        Start({.input = Port(kSerial, 1),
               .transmissions = {Framed({"SendRealTimeData 1 1 Local 3 0", "SelectFrame Local \"Main Sign\" 7"})}});
    const auto statusAfterScore = [&] {
        in.Send("\x02X\x03");
        Sleep(100);
        return capture->OutputStatuses();
    };
    const std::string why = "Input3 is not set up on \"Local\".";
    const std::string failure = "Not done: SelectFrame Local \"Main Sign\" 7. Could not show";
    // The same failures twice: the statuses show them each time, but the event log may get each
    // text only once, which find and rfind check by meeting at one place.
    for (int i = 0; i < 2; ++i)
        EXPECT_THAT(statusAfterScore(),
                    ElementsAre(testing::StartsWith("Error: " + why), testing::StartsWith("Error: " + failure)));
    std::string events;
    // With NUL as the delimiter, getline takes the whole log with its line ends, not just the
    // first line.
    std::getline(std::ifstream(platform::EventLogFile()), events, '\0');
    for (const std::string& text : {why, failure}) {
        EXPECT_NE(events.find(text), events.npos);
        EXPECT_EQ(events.find(text), events.rfind(text)) << "told once";
    }
    // From here on the service accepts. The score must be tried again without a new transmission,
    // which removes its error. The frame is not selected late, so its error stays until the next
    // transmission succeeds.
    isSetUp = true;
    Sleep(5000);
    EXPECT_THAT(capture->OutputStatuses(), ElementsAre(testing::StartsWith("Error: " + failure)))
        << "the score arrives later, commands are only for their moment";
    EXPECT_THAT(statusAfterScore(), ElementsAre());
}

TEST_F(Capture, ShowsNoFormerTextLater) {
    int asked = 0;
    std::string shown;
    m_signs.Answer(signclient::lxssSetRealTimeDataEx,
                   [&](signclient::Long, signclient::Bytes data, signclient::Long, signclient::Long) {
                       // The first two calls are refused and the later ones accepted. shown keeps
                       // the last accepted text, so a late repetition of A after B would be seen
                       // as A.
                       if (++asked > 2) shown = data;
                       return asked > 2;
                   });
    VirtualLine in("COM1");
    const auto capture = Start(
        {.input = Port(kSerial, 1),
         .transmissions = {Framed({"SendRealTimeData 1 1 Local 1 0", "Wait 100", "SendRealTimeData 2 1 Local 1 0"})}});
    in.Send(
        "\x02"
        "AB\x03");
    Sleep(5000);
    EXPECT_EQ(shown, "B");
}

TEST_F(Capture, ShowsWhatCameLastAgainWhenTheSignServiceHasStartedAnew) {
    VirtualLine in("COM1");
    const auto capture = Start({.input = Port(kSerial, 1),
                                .transmissions = {Framed({"SendRealTimeData 1 1 Local 1 0", "SelectFrame Local Main 7",
                                                          "SetRealTimeData Local 1 open 5"})}});
    in.Send("\x02X\x03");
    Sleep(20'000);
    // Two texts and one frame, each once: while the run time goes on growing, nothing is repeated
    // in 20 seconds. Taking the calls also clears them for the second look.
    EXPECT_EQ(TakeCalls().size(), 3u);
    // The run time falls from about 20000 ms to 0. Both texts must come again, the open at offset
    // 5 too, but not the frame.
    m_started = platform::Ticks();
    Sleep(20'000);
    EXPECT_THAT(TakeCalls(), ElementsAre("0 0 0 X", "0 5 0 open"));
}

TEST_F(Capture, ReachesOtherSignsWhileAComputerIsSilent) {
    std::ofstream(m_root.Folder() / platform::kCallKeyFile) << std::string(64, '5');
    platform::SetAddressOfMachine("North", platform::TestAddress(1));
    // Listens, but nobody answers there, so a call to North stays pending. It has to live through
    // the test: without a listener the call could fail at once and put an error in the statuses.
    const platform::OwnedFd silent =
        platform::ListenRemote(*platform::AddressOfMachine("North", signclient::kSignService.number));
    platform::Event isShown;
    m_signs.Answer(signclient::lxssSetRealTimeDataEx,
                   [&](signclient::Long, signclient::Bytes, signclient::Long, signclient::Long) { isShown.Set(); });
    VirtualLine in("COM1");
    auto capture =
        Start({.input = Port(kSerial, 1),
               .transmissions = {Framed({"SendRealTimeData 1 1 North 1 0", "SendRealTimeData 1 1 Local 1 0"})}});
    in.Send("\x02X\x03");
    // Has no time limit: if the call to North held up the one to Local, the test would stand here.
    isShown.Wait();
    EXPECT_THAT(capture->OutputStatuses(), ElementsAre()) << "the other one is still awaited";
    const platform::EndOfCalls nobodyWaits;
    capture.reset();
}

TEST_F(Capture, ShowsTheLatestWhereEquipmentIsFasterThanSignsAndLines) {
    m_signs.Answer(signclient::lxssSetRealTimeDataEx,
                   [this](signclient::Long, signclient::Bytes data, signclient::Long offset, signclient::Long) {
                       // A text takes 300 ms to show while a score comes each 100 ms, so two texts
                       // per score cannot keep up.
                       Sleep(300);
                       m_calls.push_back(platform::Format("%d ", offset) + std::string(data));
                   });
    VirtualLine in("COM1"), out("COM2");
    const auto capture =
        Start({.input = Port(kSerial, 1),
               .outputs = {Port(kSerial, 2)},
               .transmissions = {Framed({"SendRealTimeData 1 4 Local 1 0", "SelectFrame Local Main 7",
                                         "SendRealTimeData 1 4 Local 1 8", "OutputStandardRtd 1 104 1 1"})}});
    // With the four digits this makes the 104 characters that the output command takes. Eight more
    // go before them, so a record has 112 bytes.
    const std::string rest(100, '-');
    for (int score = 1000; score < 3000; ++score) {
        in.Send("\x02" + std::to_string(score) + rest + '\x03');
        Sleep(100);
    }
    Sleep(2000);
    const std::vector<std::string> calls = TakeCalls();
    // One frame for each score from 1000 to 2999. Only texts and records may be skipped, and the
    // last score must still arrive at both.
    EXPECT_EQ(std::ranges::count(calls, "Main 7"), 2000) << "commands are all done";
    EXPECT_THAT(std::vector(calls.end() - 2, calls.end()), ElementsAre("Main 7", "8 2999"));
    const std::string sent = out.Receive(1 << 20);
    EXPECT_TRUE(sent.ends_with("2999" + rest));
    // All 2000 records would be 2000 * 112 = 224000 bytes, so fewer than half of them may have
    // been sent.
    EXPECT_LT(sent.size(), 100'000u) << "what waited for hours is of no use";
}

TEST_F(Capture, CountsNumbersOnSignsAndOutputs) {
    VirtualLine in("COM1"), out("COM2");
    const auto capture = Start({
        .input = Port(kSerial, 1),
        .outputs = {Port(kSerial, 2)},
        .transmissions = {Framed({"SendRealTimeData 1 2 Local 3 10 1 3 1 4 10"})},
    });
    in.Send(
        "\x02"
        "40\x03");
    Sleep(10'000);
    const std::vector<std::string> calls = TakeCalls();
    // The number must be seen to run, but with few enough calls for a service: between 11 and 59
    // in ten seconds.
    ASSERT_GT(calls.size(), 10u);
    EXPECT_LT(calls.size(), 60u);
    // A digit that counts has 20 character codes, beginning at '0'. For 40 the end is 48 + 4 * 20
    // = 128, which is 0x80, and 48 + 0 = 0x30.
    EXPECT_EQ(calls.back(), "2 10 0 \x80\x30");
}

TEST_F(Capture, CountsEachNumberAtItsPlaceUntilSomethingElseIsWrittenThere) {
    VirtualLine in("COM1"), out("COM2");
    const auto message = [](char start, const std::vector<std::string_view>& commands) {
        return Transmission({Rule(CLxFileCRtdSync::kStart, start, start), Rule(CLxFileCRtdSync::kEnd, 3, 3)}, commands);
    };
    const auto capture = Start({
        .input = Port(kSerial, 1),
        .outputs = {Port(kSerial, 2)},
        .transmissions =
            {message('S', {"SendRealTimeData 1 2 Local 3 10 1 3 1 4 10", "SendRealTimeData 3 2 Local 3 12 1 3 1 4 10",
                           "OutputStandardRtd 1 2 1 7 1 3 1 4 10", "OutputStandardRtd 3 2 1 8 1 3 1 4 10"}),
             message('R', {"SendRealTimeData 1 2 Local 3 10"}), message('D', {"SetRealTimeData Local 3 \"00\" 12"})},
    });
    // Lays the calls since the last look over four blanks: offset 10 fills the first two places,
    // 12 the others. In "2 10 0 xy" the offset is at index 2 and the text at 7. Blanks that remain
    // mean that nothing was written there meanwhile.
    const auto shown = [this] {
        std::string text(4, ' ');
        for (const std::string& call : TakeCalls())
            text.replace(call[2] == '1' && call[3] == '0' ? 0 : 2, 2, call, 7, 2);
        return text;
    };
    in.Send("S4050\x03");
    Sleep(10'000);
    EXPECT_EQ(shown(), "\x80\x30\x94\x30");
    const std::string records = out.Receive(3000);
    EXPECT_THAT(records, testing::HasSubstr("0720  \x80\x30"));
    EXPECT_THAT(records, testing::HasSubstr("0820  \x94\x30"));
    in.Send("R00\x03");
    Sleep(10'000);
    // The plain 00 has ended the number at offset 10. The one at 12 is still being written, though
    // nothing new came for it.
    EXPECT_EQ(shown(), "00\x94\x30");
    in.Send("D\x03");
    Sleep(10'000);
    EXPECT_EQ(shown(), "  00");
    Sleep(10'000);
    // Both numbers have been replaced by now, and a plain text is written once, so the line to the
    // sign is quiet.
    EXPECT_EQ(shown(), "    ");
}

// Numbers and texts for the same six characters, in any order and at any time, also where the sign's service only takes
// some: what came last at each place stays.
TEST_F(Capture, LeavesWhatCameLastAtEachPlace) {
    // Each start letter picks one way to write. The places overlap on purpose: e covers those of
    // b, c and d, and f those of a, b and d, so a text can replace a number wholly or in part.
    const struct {
        char start;
        const char* command;
        size_t at, length;
        bool counts;
    } ways[] = {
        {'a', "SendRealTimeData 1 2 Local 3 0 1 3 1 4 10", 0, 2, true},
        {'b', "SendRealTimeData 1 2 Local 3 2 1 3 1 9 10", 2, 2, true},
        {'c', "SendRealTimeData 1 2 Local 3 4 1 3 1 4 20", 4, 2, true},
        {'d', "SendRealTimeData 1 2 Local 3 2", 2, 2, false},
        {'e', "SendRealTimeData 1 4 Local 3 2", 2, 4, false},
        {'f', "SendRealTimeData 1 4 Local 3 0 1 3 1 4 10", 0, 4, true},
    };
    std::vector<CLxFileCRtdTrans> transmissions;
    for (const auto& way : ways)
        transmissions.push_back(Transmission(
            {Rule(CLxFileCRtdSync::kStart, way.start, way.start), Rule(CLxFileCRtdSync::kEnd, 3, 3)}, {way.command}));
    VirtualLine in("COM1");
    const auto capture = Start({.input = Port(kSerial, 1), .transmissions = transmissions});

    // A new seed for each run; the trace prints it with a failure, so that the same sequence can
    // be had again.
    const uint32_t seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    const auto some = [&](int first, int last) { return std::uniform_int_distribution(first, last)(random); };
    std::string shown(6, '-'), wanted = shown;
    // Apart from random, so that the number of calls to the service does not change which
    // transmissions are sent.
    std::mt19937 luck(seed);
    m_signs.Answer(signclient::lxssSetRealTimeDataEx,
                   [&](signclient::Long, signclient::Bytes data, signclient::Long offset, signclient::Long) {
                       // About half of the calls are refused and leave shown as it was, so the
                       // engine has to repeat them.
                       if (luck() % 2) return false;
                       shown.replace(static_cast<size_t>(offset), data.size(), data);
                       return true;
                   });
    for (int run = 0; run < 50 && wanted == shown; ++run) {
        std::string done;
        for (int count = some(1, 8); count > 0; --count) {
            const auto& way = ways[some(0, int(std::size(ways)) - 1)];
            const std::string digits = platform::Format("%04d", some(1000, 9999));
            done += way.start + digits + ' ';
            in.Send(way.start + digits + '\x03');
            // What the place must show in the end. With "4071" and the way a, these are '0' + 80
            // and '0' + 0; the ways that do not count show the digits themselves.
            for (size_t i = 0; i < way.length; ++i)
                wanted[way.at + i] = way.counts ? char('0' + 20 * (digits[i] - '0')) : digits[i];
            // Half of the pauses are at most 500 ms, so that the next text meets a number still
            // running; the others may let it finish.
            Sleep(some(0, 1) ? some(1, 500) : some(1, 15'000));
            if (some(0, 5)) continue;
            done += "starts anew ";
            // About one time in six the service loses all it showed. wanted stays as it is, so the
            // engine must bring back each place by itself.
            shown.assign(6, '-');
            m_started = platform::Ticks();
        }
        // Time for numbers to finish and refused calls to be repeated before the two are compared.
        Sleep(60'000);
        EXPECT_EQ(shown, wanted) << done;
    }
}

TEST_F(Capture, TellsWhyAFileIsNotCarriedOutAndTriesItAgain) {
    EXPECT_EQ(platform::WriteWhole("C:\\Damaged.cpx", "\x05\x01"), 0u);
    // A folder with the name of the file, which exists but cannot be read as one.
    EXPECT_EQ(platform::MakeFolder("C:\\Closed.cpx"), 0u);
    for (const auto& [file, status] :
         {std::pair("C:\\None.cpx", "Error: The file was not found."),
          {"C:\\Closed.cpx", "Error: Access is denied."},
          {"C:\\Damaged.cpx", "Error: The file is damaged, or no capture file of this version."}}) {
        CLxCRtdCommThread capture(file, platform::Priority::Normal);
        EXPECT_EQ(capture.InputStatus(), status);
        EXPECT_THAT(capture.OutputStatuses(), ElementsAre());

        // Only the folder has to go before a file can be saved under its name. For the other two
        // the result does not matter.
        std::ignore = platform::RemoveFolder(file);
        TestCapture{.input = Port(kSerial, 60)}.Save(file);
        Sleep(20'000);
        // The error now names the port instead of the file, which shows that the new file was
        // read.
        EXPECT_EQ(capture.InputStatus(), "Error: COM60 Failed to open") << "it may come later";
    }
}

}  // namespace

}  // namespace captureservice
