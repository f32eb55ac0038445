/*
 * Calls a service in another process through signclient and checks that parameters and results
 * survive the way there and back. Serve gives the answers, many of them computed from what was
 * asked, so that a lost or swapped parameter shows in the result. The tests start it as an
 * OtherProcess, connect and compare. The connection belongs to the whole process, so the fixture
 * releases it after each test.
 */
#include "libs/signclient/signclient.h"

#include <optional>

#include <gtest/gtest.h>

#include "platform/link/call_server.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace signclient {
namespace {

// A service that tells in its answers what it was asked.
int Serve() {
    platform::CallServer server(kSignService);
    server.Answer(lxssPing, [] {});
    // Mode 4 and count 7 give 407; 1 means that a text arrived wrong.
    server.Answer(lxssPlaySequence, [](Text sign, Text file, Long mode, Long count) -> Error {
        return sign == "Main" && file == "C:\\Orvid\\A.SQX" ? mode * 100 + count : 1;
    });
    // A false becomes the error that the call is declared with: 2 for lxssCheckSequence, and 87
    // for lxssSelectFrame, which names none.
    server.Answer(lxssCheckSequence, [](Text, Text) { return false; });
    server.Answer(lxssSelectFrame, [](Text, Long) { return false; });
    server.Answer(lxssListSigns, [](OutBytes& signs) { return signs.AddLine("Main") && signs.AddLine("North"); });
    // Gives no result of its own, so the call succeeds even when a text does not fit.
    server.Answer(lxssGetSchedSeqStatus, [](Text sign, OutBytes& schedule, OutBytes& sequence, InOut<Long> lastFrame) {
        schedule.SetText(sign);
        sequence.SetText("longer than its buffer");
        *lastFrame += 1;
    });
    server.Answer(lxssGetFrameStatus, [](Text, OutBytes& sequence, Long& frame, Long& mode, Long& position,
                                         Long& frameCount, Long& chunkKind) {
        sequence.SetText("A.SQX");
        frame = 1, mode = 2, position = 3, frameCount = 4, chunkKind = 5;
    });
    server.Answer(lxssVerifySchedule, [](Text, Text schedule, Long& faults, OutBytes& texts, Long& needed) {
        texts.SetText(schedule);
        faults = -1, needed = 9;
    });
    // Fills the buffer to its end, so the answer also shows that its size was sent along. Input 1,
    // offset 2 and source 0 give 'A' + 3, a D.
    server.Answer(lxssGetRealTimeDataEx, [](Long input, OutBytes& data, Long offset, Long source) {
        return data.SetBytes(std::string(data.Room(), static_cast<char>('A' + input + offset + source)));
    });
    // The zero inside the data shows that its length is carried, not looked for.
    server.Answer(lxssSetRealTimeDataEx, [](Long input, Bytes data, Long offset, Long target) -> Error {
        return data == std::string_view("a\0b", 3) ? input * 100 + offset * 10 + target : 1;
    });
    // Puts the numbers side by side as digits: input 1, offset 2, target 0, signal 1 and width 4
    // give 12014.
    server.Answer(lxssSetTSDRealTimeData,
                  [](Long input, Bytes fields, Long offset, Long target, Long signal, Char left, Char right,
                     Long width) -> Error {
                      bool isRight = fields == "x\ty\v" && left == '\t' && right == '\v';
                      return isRight ? (((input * 10 + offset) * 10 + target) * 10 + signal) * 10 + width : 1;
                  });
    server.Answer(lxssGenericCommandIn2, [](Long code, Bytes data, OutBytes& reply, Bytes data2) {
        return reply.SetBytes(std::string(data) + std::to_string(code) + std::string(data2));
    });
    server.Answer(lxssRxSendCommand, [](Text sign, Text command, OutBytes& reply, Text expected) {
        return reply.SetText(std::string(sign).append(command).append(expected));
    });
    server.Answer(lxssRxSendTimeConstMode, [](Text, Char mode) -> Error { return mode; });
    server.Answer(lxssRxReadTimeConstMode, [](Text, Char& mode) { mode = 'V'; });
    if (server.Start()) return 1;
    platform::OtherProcess::Rest();
}

class SignClient : public testing::Test {
protected:
    // Without this the next test would begin connected, while the first ping below expects no
    // binding.
    ~SignClient() override { lxssDisconnectSign(); }

    platform::TestRoot m_root;
};

TEST_F(SignClient, KnowsWhereItIsConnected) {
    EXPECT_EQ(lxssPing(), platform::kRpcInvalidBinding);
    // Now there is a binding but no service. The failure takes the local binding away again, so
    // lxssIsServer says no.
    EXPECT_EQ(lxssConnectSign("."), platform::kRpcServerUnavailable);
    EXPECT_FALSE(lxssIsServer("."));

    platform::OtherProcess service(Serve);
    EXPECT_EQ(lxssConnectSign("."), 0u);
    EXPECT_TRUE(lxssIsServer("."));
    EXPECT_FALSE(lxssIsServer("North"));

    // Another computer may answer later.
    EXPECT_EQ(lxssConnectSignAsUser("North", "operator", "secret", ""), platform::kRpcServerUnavailable);
    EXPECT_TRUE(lxssIsServer("NORTH"));
    EXPECT_FALSE(lxssIsServer("."));
    // The service of this computer still runs, but calls go to North and don't fall back to it.
    EXPECT_EQ(lxssPing(), platform::kRpcServerUnavailable);

    lxssDisconnectSign();
    EXPECT_FALSE(lxssIsServer("North"));
    EXPECT_FALSE(lxssIsServer(""));
}

TEST_F(SignClient, CarriesParametersOfEveryShape) {
    platform::OtherProcess service(Serve);
    ASSERT_EQ(lxssConnectSign("."), 0u);

    EXPECT_EQ(lxssPlaySequence("Main", "C:\\Orvid\\A.SQX", 4, 7), 407u);
    EXPECT_EQ(lxssCheckSequence("Main", "A.SQX"), 2u);
    EXPECT_EQ(lxssSelectFrame("Main", 1), 87u);

    // Main, a line feed, North and the closing zero take 11 bytes. With 10 the second line fails
    // as a whole, and the first stays.
    OutBytes text(11), small(10);
    EXPECT_EQ(lxssListSigns(text), 0u);
    EXPECT_EQ(text.All(), std::string_view("Main\nNorth", 11));
    EXPECT_EQ(lxssListSigns(small), 87u);
    EXPECT_EQ(small.All(), std::string_view("Main", 5));

    Long a = 41, b = 0, c = 0, d = 0, e = 0;
    EXPECT_EQ(lxssGetSchedSeqStatus("Main", text, small, a), 0u);
    EXPECT_EQ(text.Text(), "Main");
    // A text that doesn't fit leaves just the closing zero.
    EXPECT_EQ(small.All(), std::string_view("", 1));
    EXPECT_EQ(a, 42);
    EXPECT_EQ(lxssGetFrameStatus("Main", text, a, b, c, d, e), 0u);
    EXPECT_EQ(text.Text(), "A.SQX");
    EXPECT_EQ((std::array{a, b, c, d, e}), (std::array{1, 2, 3, 4, 5}));
    EXPECT_EQ(lxssVerifySchedule("Main", "B.SDX", a, text, b), 0u);
    EXPECT_EQ(text.Text(), "B.SDX");
    EXPECT_EQ(a, -1);
    EXPECT_EQ(b, 9);

    OutBytes data(3);
    EXPECT_EQ(lxssGetRealTimeData(1, data, 2), 0u);
    EXPECT_EQ(data.All(), "DDD");
    EXPECT_EQ(lxssGetRealTimeDataEx(1, data, 2, 2), 0u);
    EXPECT_EQ(data.All(), "FFF");
    EXPECT_EQ(lxssSetRealTimeData(3, Bytes("a\0b", 3), 2), 320u);
    EXPECT_EQ(lxssSetRealTimeDataEx(3, Bytes("a\0b", 3), 2, 1), 321u);
    EXPECT_EQ(lxssSetTSDRealTimeData(1, "x\ty\v", 2, 0, 1, '\t', '\v', 4), 12014u);
    EXPECT_EQ(lxssGenericCommandIn2(7, "x", data, "y"), 0u);
    EXPECT_EQ(data.All(), "x7y");

    Char mode = 0;
    EXPECT_EQ(lxssRxSendCommand("Main", "GS", text, "OK"), 0u);
    EXPECT_EQ(text.Text(), "MainGSOK");
    EXPECT_EQ(lxssRxSendTimeConstMode("Main", 'T'), Error{'T'});
    EXPECT_EQ(lxssRxReadTimeConstMode("Main", mode), 0u);
    EXPECT_EQ(mode, 'V');
}

}  // namespace
}  // namespace signclient
