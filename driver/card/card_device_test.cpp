/*
 * The device is used from outside, through handles and requests, with a virtual card in place of
 * the hardware. The card calls back with its pictures, and m_shown keeps the millisecond and first
 * byte of each, which is enough because Frame fills a whole picture with one mark. Prepare comes
 * before frames can be shown: it loads a program, then a size, and sets the moment from which Now
 * and At count. Tests then queue requests, let the driven clock run by sleeping, and compare what
 * appeared and how each request ended. One test leaves that clock out and lets threads meet in
 * real time.
 */
#include "driver/card/card_device.h"

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/bulb_layout.h"
#include "driver/card/virtual_card.h"
#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/link/device.h"
#include "platform/time/clock.h"
#include "platform/time/thread.h"

namespace {

using platform::Device;
using platform::DeviceRequest;
using platform::Error;
using platform::kTicksPerMillisecond;
using platform::Share;
using platform::Ticks;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

using Bytes = std::vector<std::byte>;

constexpr const char* kName = R"(\\.\Mavec_0)";
constexpr Error kPending = platform::kErrorIoPending;
constexpr Error kCancelled = platform::kErrorOperationAborted;

// A size below that of the value cuts it off, for calls that bring too few bytes.
template <class T>
Bytes BytesOf(const T& value, size_t size = sizeof(T)) {
    Bytes bytes(size);
    std::memcpy(bytes.data(), &value, std::min(size, sizeof value));
    return bytes;
}

// The text goes behind four fixed bytes, which count for the length but not for the sum. "abcd"
// gives a length of 8 and 97 + 98 + 99 + 100 = 394, of which the low byte, 138, is kept.
// SetProgram takes only lengths that are multiples of 4, so the text must be one, too.
Bytes Program(std::string_view text = "abcd") {
    EPLD_IMAGE image{static_cast<uint32_t>(text.size() + 4), 0, {0x11, 0x22, 0x33, 0x44}};
    for (size_t i = 0; i < text.size(); ++i) image.Checksum += image.Image[4 + i] = static_cast<uint8_t>(text[i]);
    image.Checksum &= 0xFF;
    return BytesOf(image);
}

// 16 rows of 32 bulbs with one bit each: 4 bytes a row and 64 in all, or 80 with the header of a
// frame.
constexpr size_t kBulbs = 16 * 4;
const SIZE_BLOCK kSign{.Rows = 16, .Cols = 32, .Planes = 1, .RowList = {16}, .ColList = {32}, .DODE_TYPE = 3};

// A frame full of one byte, by which the sign's picture tells it.
Bytes Frame(const FRAME_HEADER& header, uint8_t mark, size_t headerSize = sizeof(FRAME_HEADER)) {
    // A calibration has a longer header, and its bytes behind the FRAME_HEADER get the mark, too.
    // So byte 16 is the mark unless a test changes it.
    Bytes frame(headerSize + kBulbs, std::byte{mark});
    platform::Store(frame.data(), header);
    return frame;
}

class CardDeviceTest : public testing::Test {
protected:
    CardDeviceTest() {
        m_card.Watch([this](const SignPicture& picture) {
            m_shown.emplace_back(Now(), picture.bulbs.empty() ? 0 : uint8_t(picture.bulbs[0]));
        });
        // The device was named with a capital M: case does not matter in these names.
        EXPECT_EQ(m_handle.Open("\\\\.\\mavec_0", Share::Read), 0u);
    }

    void Prepare(const SIZE_BLOCK& sign = kSign) {
        EXPECT_EQ(Control(kCardSetEPLD, Program()), 0u);
        EXPECT_EQ(Control(kCardSetSize, BytesOf(sign)), 0u);
        m_start = Ticks();
    }

    // How it ended, with its count and reply in m_request.
    Error Control(uint32_t code, const Bytes& data = {}, size_t replySize = 0) {
        const Error error = m_handle.Control(code, data, replySize, m_request);
        if (error != kPending) return error;
        // Longer than the 33 s after which the device gives up a card, so that even then the
        // request ends before the wait does.
        EXPECT_TRUE(m_request.Done().Wait(60'000));
        return m_request.Result();
    }

    int64_t Now() const { return (Ticks() - m_start) / kTicksPerMillisecond; }
    // For frames of mode 0, whose time is a moment of the clock's counter and not a number of
    // milliseconds.
    uint64_t At(int64_t milliseconds) const { return m_start + milliseconds * kTicksPerMillisecond; }

    // The order of the members matters. The clock comes first because m_start asks it for the
    // time. The card comes before the device, which is given a reference to it, and the handle
    // after both, so that it goes first.
    platform::DrivenClock m_clock;
    int64_t m_start = Ticks();
    VirtualCard m_card;
    CardDevice m_device{kName, m_card, {}};
    Device m_handle;
    DeviceRequest m_request;
    std::vector<std::pair<int64_t, int>> m_shown;  // milliseconds and marks
};

// One control and what it must give. Results are the numbers of Windows: 1 for an unknown
// function, 21 for not ready, 31 for a general failure, 87 for a wrong parameter. The count stays
// 0 for whatever is refused.
struct ControlCase {
    uint32_t code;
    Bytes data;
    size_t replySize;
    Error result;
    uint32_t count = 0;
};

TEST_F(CardDeviceTest, ACardWithoutProgramKnowsLittle) {
    // The order of the checks shows here: without a program a size gives 21 whether it is well
    // formed or not, while a program is judged by its length first. The last image passes all
    // checks of lengths, but its text adds up to 1 + 2 + 3 = 6 and not to the 7 it claims, so it
    // fails in the download with 31.
    const ControlCase cases[] = {
        {kCardReset, {}, 0, 0},
        {kCardGetCurrentSequence, {}, 4, 0, 4},
        {kCardGetCurrentSequence, {}, 3, 87},
        {kCardSetSize, BytesOf(kSign), 0, 21},
        {kCardSetSize, {}, 0, 21},
        {kCardGetSize, {}, 472, 21},
        {kCardFlushFrames, {}, 0, 0},
        {kCardSetDimming, BytesOf(0), 0, 21},
        {kCardGetPhotocell, {}, 1, 21},
        {kCardGetTemperature, {}, 8, 21},
        {kCardGetLastError, {}, 4, 0, 4},
        {kCardGetLastError, {}, 3, 87},
        {kCardWriteOpReg, Bytes(11), 0, 87},
        {kCardWriteOpReg, BytesOf(OPREG_WRITE{16, 0, 0}), 0, 87},
        {kCardWriteOpReg, BytesOf(OPREG_WRITE{0, 0x82, 1}), 0, 0},
        {kCardReadOpReg, {}, 63, 87},
        {kCardReadOpReg, {}, 64, 0, 64},
        {kCardGetStatusReg, {}, 15, 87},
        {kCardGetStatusReg, {}, 16, 0, 16},
        {kCardEnableFace, BytesOf(uint8_t{1}), 0, 21},
        {kCardSetCalibration, Bytes(24), 0, 21},
        {0x8003283C, Bytes(28), 0, 1},
        {0x80032840, {}, 28, 1},
        {0x80032850, {}, 0, 1},
        {kCardSetEPLD, {}, 0, 87},
        {kCardSetEPLD, Bytes(32777), 0, 87},
        {kCardSetEPLD, BytesOf(EPLD_IMAGE{6, 0, {}}), 0, 87},
        {kCardSetEPLD, BytesOf(EPLD_IMAGE{32772, 0, {}}), 0, 87},
        {kCardSetEPLD, BytesOf(EPLD_IMAGE{8, 0, {}}, 15), 0, 87},
        {kCardSetEPLD, BytesOf(EPLD_IMAGE{8, 7, {0x11, 0x22, 0x33, 0x44, 1, 2, 3}}), 0, 31},  // wrong sum
    };
    for (auto& c : cases) {
        EXPECT_EQ(Control(c.code, c.data, c.replySize), c.result) << std::hex << c.code << ' ' << c.data.size();
        EXPECT_EQ(m_request.Count(), c.count) << std::hex << c.code;
    }
    EXPECT_EQ(m_handle.Write(Bytes(16), m_request), 21u);

    EXPECT_EQ(Control(kCardSetEPLD, Program()), 0u);
    EXPECT_EQ(m_handle.Write(Bytes(17), m_request), 87u) << "a sign without a size has no bulbs";
    // A refused download does not bring the former program back: the card is not ready afterwards,
    // and a write gives 21 again.
    m_card.SetRefusesPrograms(true);
    EXPECT_EQ(Control(kCardSetEPLD, Program()), 31u);
    EXPECT_EQ(m_handle.Write(Bytes(16), m_request), 21u);
}

TEST_F(CardDeviceTest, ACardWithProgramAndSizeAnswersEverything) {
    Prepare();
    // Only the last slot has a level from 0 to 10. The level 10 that is sent before has put 0x01
    // into all four, so 11, 12 and -1 leave that, and 9 puts 0x3F into the last.
    const DIMMING_BLOCK dimming{{{11, 1}, {12, 0}, {-1, 0}, {9, 0}}};
    // These rows build on each other. The last one asks for the size once more, after three sizes
    // that were refused.
    const ControlCase cases[] = {
        {kCardGetSize, {}, 300, 0, 280},
        {kCardGetSize, {}, 271, 87},
        {kCardSetDimming, BytesOf(0), 0, 0, 0},
        {kCardSetDimming, BytesOf(10), 0, 0, 0},
        {kCardSetDimming, BytesOf(11), 0, 87},
        {kCardSetDimming, BytesOf(-1), 0, 87},
        {kCardSetDimming, Bytes(8), 0, 87},
        {kCardSetDimming, BytesOf(dimming), 0, 0, 0},
        {kCardGetPhotocell, {}, 1, 0, 1},
        {kCardGetPhotocell, {}, 0, 87},
        {kCardGetTemperature, {}, 8, 0, 8},
        {kCardGetTemperature, {}, 7, 87},
        {kCardEnableFace, Bytes(3, std::byte{15}), 0, 0, 3},
        {kCardEnableFace, {}, 0, 87},
        {kCardSetCalibration, Bytes(kBulbs + 23), 0, 87},
        {kCardSetCalibration, Bytes(kBulbs + 24), 0, 0, kBulbs + 24},
        {kCardSetCalibration, Bytes(kBulbs + 25), 0, 87},
        {kCardSetSize, Bytes(1916), 0, 87},
        {kCardSetSize, BytesOf(SIZE_BLOCK{.Rows = 16, .Cols = 32, .Planes = 0}), 0, 87},
        {kCardSetSize, BytesOf(SIZE_BLOCK{.Rows = 16, .Cols = 32, .Planes = 25}), 0, 87},
        {kCardGetSize, {}, 472, 0, 472},
    };
    for (auto& c : cases) {
        EXPECT_EQ(Control(c.code, c.data, c.replySize), c.result) << std::hex << c.code << ' ' << c.data.size();
        EXPECT_EQ(m_request.Count(), c.count) << std::hex << c.code;
    }
    EXPECT_EQ(platform::Load<SIZE_BLOCK>(m_request.Reply().data()).Cols, 32u) << "a refused size leaves the former";
    EXPECT_THAT(m_card.Dimming(), ElementsAre(1, 1, 1, 0x3F)) << "slots with other levels stay";
    // Taken from the first of the three bytes, although the count covered them all.
    EXPECT_EQ(m_card.Faces(), 15);

    // The right size is 80 bytes; 79 and 81 are both refused.
    for (size_t size : {kBulbs + 15, kBulbs + 17}) EXPECT_EQ(m_handle.Write(Bytes(size), m_request), 87u);
    const Bytes frame = Frame({}, 1);
    EXPECT_EQ(m_handle.Write(frame, m_request), kPending);
    EXPECT_EQ(m_request.Result(), platform::kErrorIoIncomplete);
    EXPECT_TRUE(m_request.Done().Wait(1));
    EXPECT_EQ(m_request.Result(), 0u);
    // The count includes the header: 16 + 64 = 80.
    EXPECT_EQ(m_request.Count(), frame.size());
}

TEST_F(CardDeviceTest, SensorsOfTheCardAreRead) {
    Prepare();
    m_card.SetPhotocell(99);
    EXPECT_EQ(Control(kCardGetPhotocell, {}, 1), 0u);
    EXPECT_EQ(m_request.Reply()[0], std::byte{99});
    // The first number is 9 for each degree above -273, so 0 degrees give 9 * 273 = 2457 and -40
    // give 2097. The second is the same at every temperature.
    for (int celsius : {-40, -5, 0, 5, 50}) {
        m_card.SetTemperature(celsius);
        EXPECT_EQ(Control(kCardGetTemperature, {}, 8), 0u);
        EXPECT_EQ(platform::Load32(&m_request.Reply()[0]), 9u * (celsius + 273));
        EXPECT_EQ(platform::Load32(&m_request.Reply()[4]), 1000u);
    }
    // A reading of 15 gives the 2457 of 0 degrees, and each step above adds 4.5, so 25 gives 2502.
    // From 128 on readings count as negative: 246 is -10 and gives 2457 - 45 = 2412.
    const std::pair<uint8_t, uint32_t> readings[] = {{0, 2452},   {14, 2452},  {15, 2457},  {25, 2502},
                                                     {127, 2961}, {128, 1881}, {246, 2412}, {255, 2453}};
    for (auto [reading, pulses] : readings) EXPECT_EQ(OrvidGetTemperature(reading), pulses) << int{reading};
}

TEST_F(CardDeviceTest, SharesTheCardOnlyWithWhoeverWantsToShare) {
    Device second, third;
    EXPECT_EQ(second.Open("\\\\.\\Mavec_1", Share::Read), 2u);
    EXPECT_EQ(second.Open(kName, Share::None), 32u);
    EXPECT_EQ(second.Open(kName, Share::ReadWrite), 0u);
    // Both handles have to go before anybody can have the card alone.
    m_handle.Close();
    second.Close();
    EXPECT_EQ(second.Open(kName, Share::None), 0u);
    EXPECT_EQ(third.Open(kName, Share::ReadWrite), 32u);
    // Both stand for one open now, so closing the second closes the third as well: its control
    // gives 6, and the card can be opened again.
    third = second;
    second.Close();
    EXPECT_EQ(third.Control(kCardReset, {}, 0, m_request), 6u);
    EXPECT_EQ(third.Open(kName, Share::ReadWrite), 0u);
}

// What the queue does with frames that are written at once, 0 ms: when each of them appears and how it ends.
TEST_F(CardDeviceTest, EveryFrameAppearsAtItsTime) {
    Prepare();
    // In mode 0 the time is given here in milliseconds from the start, in mode 1 from the frame
    // before. A frame that is refused keeps -1 for its appearance.
    struct Sent {
        uint8_t mode;
        uint32_t sequence;
        int64_t time;
        Error result;
        int64_t appears = -1;
    };
    // Waits end a millisecond early, but this does not add up: two waits of 100 ms end at 99 and
    // 199. In the second row the frame for 20 ms stands behind one shown at 59 and follows it at
    // once. In the third row 3 and 4 do not continue 0 and 1, so they end with 87, while 0 begins
    // a new count and is taken.
    const std::vector<Sent> cases[] = {
        {{1, 0, 0, 0, 0}, {1, 1, 100, 0, 99}, {1, 2, 100, 0, 199}},
        {{0, 0, 50, 0, 49}, {0, 1, 60, 0, 59}, {0, 2, 20, 0, 59}, {0, 3, 61, 0, 60}},
        {{0, 0, -500, 0, 0}, {0, 1, 10, 0, 9}, {0, 3, 20, 87}, {0, 4, 30, 87}, {0, 0, 40, 0, 39}},
    };
    for (auto& frames : cases) {
        m_start = Ticks();
        m_shown.clear();
        std::vector<Bytes> data;
        std::vector<DeviceRequest> requests(frames.size());
        std::vector<std::pair<int64_t, int>> expected;
        for (auto& frame : frames) {
            const int mark = static_cast<int>(data.size()) + 1;
            // The device takes the time of mode 0 as a moment and that of mode 1 as a distance, so
            // only the first is converted.
            const uint64_t time = frame.mode ? frame.time : At(frame.time);
            data.push_back(Frame({.Mode = frame.mode, .Sequence = frame.sequence, .Time = time}, mark));
            if (frame.appears >= 0) expected.emplace_back(frame.appears, mark);
        }
        // Each write is accepted at first, even one with a wrong sequence, which is found when its
        // turn comes. The data are complete before the first write, because the device reads them
        // later.
        for (size_t i = 0; i < frames.size(); ++i) EXPECT_EQ(m_handle.Write(data[i], requests[i]), kPending);
        platform::Sleep(1000);
        EXPECT_EQ(m_shown, expected);
        for (size_t i = 0; i < frames.size(); ++i) EXPECT_EQ(requests[i].Result(), frames[i].result) << i;
    }
}

TEST_F(CardDeviceTest, EverythingQueuedTakesEffectInOrder) {
    Prepare();
    std::vector<std::string> log;
    m_card.Watch([&](const SignPicture& picture) {
        log.push_back(platform::Format("%d: %d", int(Now()), int(picture.bulbs[0])));
    });
    const Bytes first = Frame({.Time = At(20)}, 1);
    const Bytes second = Frame({.Sequence = 2, .Time = At(60)}, 3);
    DeviceRequest requests[5];
    EXPECT_EQ(m_handle.Write(first, requests[0]), kPending);
    EXPECT_EQ(m_handle.Control(kCardSetDimming, BytesOf(9), 0, requests[1]), kPending);
    EXPECT_EQ(m_handle.Control(kCardEnableFace, BytesOf(uint8_t{2}), 0, requests[2]), kPending);
    {
        // These bytes are gone long before the calibration is due at 40 ms. A control goes on
        // without them, while the bytes of a write must stay until it ends.
        Bytes calibration = Frame({.Sequence = 1, .Time = At(40)}, 2, kCalibrationHeaderSize);
        calibration[16] = std::byte{0xF8};
        EXPECT_EQ(m_handle.Control(kCardSetCalibration, calibration, 0, requests[3]), kPending);
    }
    EXPECT_EQ(m_handle.Write(second, requests[4]), kPending);

    platform::Sleep(15);
    // At 15 ms the frame for 20 ms still waits, and the dimming behind it with it, though that has
    // no time of its own.
    EXPECT_EQ(m_card.Dimming()[0], 0xFF);
    platform::Sleep(10);
    // The frame went at 19 ms and let dimming and faces through. The calibration is the current
    // request now and waits for its own time.
    EXPECT_EQ(m_card.Dimming()[0], 0x3F);
    EXPECT_EQ(m_card.Faces(), 2);
    EXPECT_THAT(m_card.Calibration(1, 0xF8), IsEmpty());
    platform::Sleep(20);
    // The faces were set to 2, which is bit 1, so the correction went to face 1 and not to face 0.
    EXPECT_EQ(m_card.Calibration(1, 0xF8), Bytes(kBulbs, std::byte{2}));
    EXPECT_THAT(m_card.Calibration(0, 0xF8), IsEmpty());
    platform::Sleep(20);
    // The calibration took number 1 in the count of sequences, which is why the frame behind it
    // has 2. It is no picture and leaves no entry here.
    EXPECT_THAT(log, ElementsAre("19: 1", "59: 3"));
}

TEST_F(CardDeviceTest, ACardThatAnswersLateGetsOnePictureAfterTheOther) {
    Prepare();
    m_card.SetAnswerTime(5);
    const Bytes frames[] = {Frame({.Time = At(10)}, 1), Frame({.Sequence = 1, .Time = At(11)}, 2),
                            Frame({.Sequence = 2, .Time = At(50)}, 3)};
    DeviceRequest requests[3];
    for (int i = 0; i < 3; ++i) EXPECT_EQ(m_handle.Write(frames[i], requests[i]), kPending);
    platform::Sleep(100);
    // The second frame is due at 10 ms, but the card is busy from 9 to 14. The tries at 10 and 12
    // ms fail, and the one at 14 gets through. The third has time enough and is not delayed.
    EXPECT_THAT(m_shown, ElementsAre(Pair(9, 1), Pair(14, 2), Pair(49, 3)));
}

TEST_F(CardDeviceTest, ADeadCardIsGivenUpAfter33Seconds) {
    Prepare();
    m_card.SetAnswerTime(platform::kForever);
    DeviceRequest requests[4];
    const Bytes frames[] = {Frame({}, 1), Frame({.Sequence = 1}, 2), Frame({.Sequence = 2}, 3), Frame({}, 4)};
    const auto send = [&](int i) { EXPECT_EQ(m_handle.Write(frames[i], requests[i]), kPending); };
    for (int i : {0, 1, 2}) send(i);
    // The second frame is tried from 0 ms on, every 2 ms, and given up at 33000. The two looks at
    // its result lie just before and just after that.
    platform::Sleep(32'999);
    EXPECT_EQ(requests[0].Result(), 0u) << "the card has the frame, if nothing else";
    EXPECT_EQ(requests[1].Result(), platform::kErrorIoIncomplete);
    platform::Sleep(2);
    EXPECT_EQ(requests[1].Result(), platform::kErrorGeneralFailure);
    EXPECT_EQ(requests[2].Result(), platform::kErrorGeneralFailure) << "at once";
    EXPECT_EQ(Control(kCardGetLastError, {}, 4), 0u);
    EXPECT_EQ(platform::Load<int32_t>(m_request.Reply().data()), -2);

    m_card.SetAnswerTime(0);
    // The last handle to close makes the device forget the answer it waits for and count the 33 s
    // from zero again.
    m_handle.Close();
    EXPECT_EQ(m_handle.Open(kName, Share::Read), 0u);
    send(3);
    platform::Sleep(1);
    EXPECT_THAT(m_shown, ElementsAre(Pair(33'001, 4)));
}

TEST_F(CardDeviceTest, ACardThatWasSilentIsDimmedAsBefore) {
    Prepare();
    m_card.SetAnswerTime(platform::kForever);
    // Fails for want of an answer. No handle is closed afterwards, so the device has to get over
    // this without a fresh start when the dimming comes.
    EXPECT_NE(Control(kCardSetSize, BytesOf(kSign)), 0u);
    m_card.SetAnswerTime(0);
    EXPECT_EQ(Control(kCardSetDimming, BytesOf(10)), 0u);
    EXPECT_EQ(m_card.Dimming()[0], 0x01);
}

TEST_F(CardDeviceTest, AControlGoesOnWithoutItsCallerAndAWriteDoesNot) {
    Prepare();
    {
        // Declared before the request, so that the bytes are still there when the end of the
        // request cancels the write.
        const Bytes frame = Frame({.Time = At(20)}, 1);
        DeviceRequest request;
        EXPECT_EQ(m_handle.Write(frame, request), kPending);
    }
    {
        DeviceRequest request;
        EXPECT_EQ(m_handle.Control(kCardSetCalibration, Frame({.Time = At(20)}, 2, kCalibrationHeaderSize), 0, request),
                  kPending);
        // The request is used again while its calibration waits until 19 ms. The calibration stays
        // in the queue, and the faces line up behind it, so nothing is done within the first 10
        // ms.
        EXPECT_EQ(m_handle.Control(kCardEnableFace, BytesOf(uint8_t{1}), 0, request), kPending);
        EXPECT_FALSE(request.Done().Wait(10)) << "the first one's end is nobody's business any more";
    }
    platform::Sleep(20);
    EXPECT_THAT(m_shown, IsEmpty());
    // Byte 16 was left at the mark, so the correction is filed under 2 as well as filled with it.
    EXPECT_EQ(m_card.Calibration(0, 2), Bytes(kBulbs, std::byte{2}));
    EXPECT_EQ(m_card.Faces(), 1);
}

// Ends a busy queue at each millisecond in every way. Nothing may be left of it: no request under way and no look at
// the memory that was lent, which is soiled at once.
TEST_F(CardDeviceTest, WhateverEndsTheQueueGivesEverythingBack) {
    using Requests = std::vector<DeviceRequest>;
    // A size or program without data is refused with 87, but only after the queue has been
    // emptied, so it ends everything as a flush does. Cancelling from the first makes each request
    // current before its own turn to be cancelled; from the last, requests go while they still
    // wait.
    const std::pair<const char*, std::function<void(Requests&)>> ends[] = {
        {"flush", [&](auto&) { EXPECT_EQ(Control(kCardFlushFrames), 0u); }},
        {"close", [&](auto&) { m_handle.Close(); }},
        {"size", [&](auto&) { EXPECT_EQ(Control(kCardSetSize), 87u); }},
        {"program", [&](auto&) { EXPECT_EQ(Control(kCardSetEPLD), 87u); }},
        {"cancel",
         [](auto& requests) {
             for (auto& request : requests) request.Cancel();
         }},
        {"cancel from the last",
         [](auto& requests) {
             for (size_t i = requests.size(); i--;) requests[i].Cancel();
         }},
    };
    Prepare();
    // With 3 ms for an answer, the dimming behind the last frame finds the card busy, so that some
    // of the moments fall among its retries.
    m_card.SetAnswerTime(3);
    for (auto& [name, end] : ends)
        for (int moment = 0; moment < 40; ++moment) {
            SCOPED_TRACE(platform::Format("%s after %d ms", name, moment));
            // The round before may have closed the handle.
            m_handle.Open(kName, Share::Read);
            m_start = Ticks();
            m_shown.clear();
            std::vector<Bytes> frames;
            // They appear at about 0, 9, 19 and 29 ms, so the 40 moments lie before, between and
            // behind them.
            for (uint32_t i = 0; i < 4; ++i) frames.push_back(Frame({.Sequence = i, .Time = At(10 * i)}, 1));
            Requests requests(frames.size() + 1);
            for (size_t i = 0; i < frames.size(); ++i) m_handle.Write(frames[i], requests[i]);
            m_handle.Control(kCardSetDimming, BytesOf(1), 0, requests.back());

            platform::Sleep(moment);
            end(requests);
            const size_t shown = m_shown.size();
            for (size_t i = 0; i < requests.size(); ++i) {
                const Error result = requests[i].Result();
                // Frames that have appeared must have succeeded, and the others must be cancelled.
                // The last request is the dimming, which shows no picture, so both ends are right
                // for it.
                EXPECT_EQ(result, i < shown || (i == frames.size() && result == 0) ? 0 : kCancelled) << i;
            }
            for (auto& frame : frames) std::ranges::fill(frame, std::byte{0xEE});
            // Time enough for all that was queued to come due, if anything of it were left.
            platform::Sleep(100);
            EXPECT_EQ(m_shown.size(), shown);
        }
}

TEST_F(CardDeviceTest, CancellingOneFrameLeavesTheOthersAlone) {
    Prepare();
    // Two frames have sequence 0 and two have 1. One of each pair is cancelled below, and the two
    // that stay still count 0, 1.
    const Bytes frames[] = {Frame({.Time = At(500)}, 1), Frame({.Time = At(20)}, 2),
                            Frame({.Sequence = 1, .Time = At(30)}, 3), Frame({.Sequence = 1, .Time = At(40)}, 4)};
    DeviceRequest requests[4];
    for (int i = 0; i < 4; ++i) EXPECT_EQ(m_handle.Write(frames[i], requests[i]), kPending);
    platform::Sleep(1);
    // Taken out of the middle of the queue, while the frame for 500 ms is still the current
    // request.
    requests[2].Cancel();
    requests[0].Cancel();  // the others waited behind it
    EXPECT_EQ(requests[2].Result(), kCancelled);

    Device sensor;  // whoever else closes the card takes only its own requests along
    EXPECT_EQ(sensor.Open(kName, Share::Read), 0u);
    sensor.Close();
    platform::Sleep(100);
    EXPECT_THAT(m_shown, ElementsAre(Pair(19, 2), Pair(39, 4)));
}

TEST_F(CardDeviceTest, AFrameIsNotSentOnTheAnswerToAnotherCommand) {
    Prepare();
    m_card.SetAnswerTime(5);
    const Bytes frame = Frame({}, 1);
    EXPECT_EQ(m_handle.Write(frame, m_request), kPending);
    platform::Sleep(1);
    DeviceRequest status, next;
    // Answered at once, past the queue, at 1 ms, when the card still owes the answer to the frame.
    EXPECT_EQ(m_handle.Control(kCardGetStatusReg, {}, 16, status), 0u);
    // The first write after that ends with 87, although the same bytes were taken before, and the
    // second one goes through. Each gets 10 ms, more than the 5 the card needs to answer.
    for (Error result : {platform::kErrorInvalidParameter, Error()}) {
        EXPECT_EQ(m_handle.Write(frame, next), kPending);
        platform::Sleep(10);
        EXPECT_EQ(next.Result(), result);
    }
}

// The sizes of signs as their service sends them, and what the card makes of them.
TEST_F(CardDeviceTest, SignsOfEveryKindGetTheirPictures) {
    struct {
        uint32_t rows, columns, protocol;
        tag_LX_SIGN_COLOR colour;
        uint8_t options;
    } signs[] = {
        {7, 96, 1, LX_MONO1, 4},     {7, 96, 3, LX_MONO1, 4},      {16, 80, 0, LX_QUAD16, 4},
        {32, 128, 0, LX_MONO16, 0},  {40, 80, 2, LX_TRI256, 0},    {64, 512, 3, LX_RGB16M, 4},
        {32, 64, 3, LX_RGB64, 4},    {7, 128, 3, LX_RGB32KB, 4},   {48, 256, 3, LX_RGB16MB, 4},
        {16, 4096, 3, LX_MONO4, 4},  {16, 2048, 3, LX_MONO1, 4},   {16, 2048, 1, LX_MONO1, 4},
        {2048, 16, 3, LX_RGB16M, 4}, {2048, 16, 3, LX_RGB32KB, 4},
    };
    for (auto& sign : signs) {
        SCOPED_TRACE(platform::Format("%ux%u %s", sign.rows, sign.columns, kSignColorNames[sign.colour]));
        VirtualCard card(0, sign.options);
        CardDevice device("card", card, {});
        Device handle;
        EXPECT_EQ(handle.Open("card", Share::Read), 0u);
        // Both of these are told to the card as LX_RGB16M, and yet the picture must come back with
        // the sign's own colour. Of the fields below only Planes and Packed can tell them apart.
        const auto toldAs = sign.colour == LX_RGB64 || sign.colour == LX_RGB16MB ? LX_RGB16M : sign.colour;
        const SIZE_BLOCK size{.Rows = sign.rows,
                              .Cols = sign.columns,
                              .Planes = PlanesOf(sign.colour),
                              .RowList = {sign.rows},
                              .ColList = {sign.columns},
                              .Color_Tech = static_cast<uint32_t>(toldAs),
                              .Packed = IsPacked(sign.colour),
                              .DODE_TYPE = sign.protocol,
                              .Section = {sign.columns}};
        EXPECT_EQ(handle.Control(kCardSetEPLD, Program(), 0, m_request), 0u);
        EXPECT_EQ(handle.Control(kCardSetSize, BytesOf(size), 0, m_request), 0u);

        Bytes frame(sizeof(FRAME_HEADER) + BulbBytes(sign.rows, sign.columns, sign.colour), std::byte{0x5A});
        platform::Store(frame.data(), FRAME_HEADER{});
        EXPECT_EQ(handle.Write(frame, m_request), kPending);
        EXPECT_TRUE(m_request.Done().Wait(1000));
        const SignPicture picture = card.Picture();
        EXPECT_EQ(picture.rows, sign.rows);
        EXPECT_EQ(picture.columns, sign.columns);
        EXPECT_EQ(picture.bitsPerBulb, size.Planes);
        // Protocols 1 and 2 leave the picture without a colour, as do cards whose options are 0;
        // with 0 or 3 and options the colour is known.
        EXPECT_EQ(picture.colour, sign.protocol % 3 || !sign.options ? LX_NO_COLOR : sign.colour);
        EXPECT_EQ(picture.bulbs, Bytes(frame.begin() + sizeof(FRAME_HEADER), frame.end()));

        // Cards without a command for dimming see it in the picture, which stays as it is.
        for (auto [level, brightness] : {std::pair{2, 0x80}, {8, 0x5F}, {9, 0x3F}}) {
            EXPECT_EQ(handle.Control(kCardSetDimming, BytesOf(level), 0, m_request), kPending);
            EXPECT_TRUE(m_request.Done().Wait(1000));
            EXPECT_EQ(card.Dimming()[0], brightness) << level;
            // One frame was written, and the three dimming commands must not count as further
            // pictures.
            EXPECT_EQ(card.Picture().number, 1u);
        }
    }
}

TEST_F(CardDeviceTest, SectionsCanStandSideBySide) {
    // Eight characters, so that the length of the program stays a multiple of 4.
    EXPECT_EQ(Control(kCardSetEPLD, Program("abreast.")), 0u);
    const SIZE_BLOCK sign{
        .Rows = 24, .Cols = 320, .Planes = 1, .RowList = {24}, .ColList = {128, 128, 64}, .DODE_TYPE = 1};
    EXPECT_EQ(Control(kCardSetSize, BytesOf(sign)), 0u);
    EXPECT_EQ(m_card.Picture().rows, 24u);
    // The widths of the sections add up, 128 + 128 + 64 = 320, while the height stays that of one.
    EXPECT_EQ(m_card.Picture().columns, 320u);
}

// In real time: whoever meets whom, nothing is left under way and no memory is looked at that was given back.
TEST(CardDeviceThreads, WritingFlushingAndClosingMeet) {
    VirtualCard card;
    bool isSoiled = false;
    card.Watch([&](const SignPicture& picture) {
        // The frames are full of 1 while their memory is lent and get 0xEE once it is taken back.
        // To see that value in a picture means that the device read a frame after its request had
        // ended.
        isSoiled = isSoiled || std::ranges::find(picture.bulbs, std::byte{0xEE}) != picture.bulbs.end();
    });
    CardDevice device(kName, card, {});
    Device sign;
    DeviceRequest request;
    sign.Open(kName, Share::Read);
    sign.Control(kCardSetEPLD, Program(), 0, request);
    sign.Control(kCardSetSize, BytesOf(kSign), 0, request);

    platform::Event over;
    std::vector<platform::Thread> threads;
    for (int writer = 0; writer < 2; ++writer)
        threads.emplace_back("writer", [&] {
            while (!over.IsSet()) {
                Device own;
                own.Open(kName, Share::Read);
                DeviceRequest requests[4];
                Bytes frames[4];
                for (uint32_t i = 0; i < 4; ++i) {
                    // Sequence 0 is taken at any time, so the two writers need not agree on a
                    // common count. The times are distances of 0 or 1 ms, which keeps the queue
                    // moving.
                    frames[i] = Frame({.Mode = 1, .Time = i % 2}, 1);
                    own.Write(frames[i], requests[i]);
                }
                // Gives the first frame a chance to reach the card before everything is taken
                // back.
                requests[0].Done().Wait(1);
                requests[3].Cancel();
                // Soiled as soon as Cancel returns, while the other three may still wait or be on
                // their way. Their bytes follow when the handle is closed.
                std::ranges::fill(frames[3], std::byte{0xEE});
                own.Close();
                for (auto& frame : frames) std::ranges::fill(frame, std::byte{0xEE});
                // The other threads may flush or finish a request at any moment, so each result is
                // right except that of a request still under way.
                for (auto& each : requests) EXPECT_NE(each.Result(), platform::kErrorIoIncomplete);
            }
        });
    threads.emplace_back("controls", [&] {
        // One request serves for all controls, whether the one before has ended or not.
        DeviceRequest control;
        while (!over.IsSet())
            for (uint32_t code : {kCardFlushFrames, kCardEnableFace, kCardGetPhotocell, kCardSetDimming, kCardGetSize})
                sign.Control(code, Bytes(4), 472, control);
    });
    platform::Sleep(200);
    // Closed while the thread above still sends controls through this handle.
    sign.Close();
    platform::Sleep(1);
    over.Set();
    threads.clear();
    EXPECT_FALSE(isSoiled);
    // Shows that frames did get through; if all had been cancelled, the check before would prove
    // nothing.
    EXPECT_GT(card.Picture().number, 10u);
}

// What was sent for a face is seen on that face alone, at once and in all that follows.
TEST_F(CardDeviceTest, LampsFollowTheCorrectionsOfTheirFace) {
    const SIZE_BLOCK sign{.Rows = 16,
                          .Cols = 32,
                          .Planes = 24,
                          .RowList = {16},
                          .ColList = {32},
                          .Color_Tech = LX_RGB16MB,
                          .Packed = 1,
                          .DODE_TYPE = 3};
    Prepare(sign);
    std::vector<int> shown;
    m_card.Watch([&](const SignPicture& picture) { shown.push_back(int(picture.bulbs[0])); });
    // Frame makes 64 bytes of bulbs, for the small sign; this one has 16 * 32 * 3 = 1536, and the
    // rest is filled with the same level. Frames and calibrations share one count of sequences.
    const auto send = [&](uint32_t sequence, int level, size_t header) {
        Bytes frame = Frame({.Sequence = sequence, .Time = At(0)}, level, header);
        frame.resize(header + 16 * 32 * 3, std::byte(level));
        if (header == kCalibrationHeaderSize) frame[sizeof(FRAME_HEADER)] = std::byte{0xFF};
        DeviceRequest request;
        EXPECT_EQ(header == sizeof(FRAME_HEADER) ? m_handle.Write(frame, request)
                                                 : m_handle.Control(kCardSetCalibration, frame, 0, request),
                  kPending);
        // The request and its bytes end with this function, so the card must have them before.
        platform::Sleep(10);
    };
    // 204 of 255 is 0.8, so a level of 100 is seen as 80 until it is corrected.
    const WeakLamps weak[] = {{.rows = 16, .columns = 32, .red = 204, .green = 204, .blue = 204}};
    m_card.SetWeakLamps(weak);
    send(0, 100, sizeof(FRAME_HEADER));
    EXPECT_EQ(m_handle.Control(kCardEnableFace, BytesOf(uint8_t{2}), 0, m_request), kPending);
    platform::Sleep(10);
    send(1, 64, kCalibrationHeaderSize);
    send(2, 200, sizeof(FRAME_HEADER));
    EXPECT_EQ(m_handle.Control(kCardEnableFace, BytesOf(uint8_t{0xFF}), 0, m_request), kPending);
    platform::Sleep(10);
    send(3, 200, sizeof(FRAME_HEADER));
    // The first frame is seen as 100 * 0.8 = 80. The correction went to face 1 alone; it makes up
    // for the weak lamps, so the same picture appears again as 100 and the next one as 200. With
    // all faces on, a face without correction is seen, and 200 gives 160.
    EXPECT_THAT(shown, ElementsAre(80, 100, 200, 160));
}

}  // namespace
