// A sign service for tests, in the process of the test.
#pragma once

#include <string>
#include <vector>

#include "common/schedule_event.h"
#include "libs/signclient/signclient.h"
#include "platform/link/call_server.h"
#include "platform/time/event.h"

namespace monitor {

// A sign service with the signs "Main" and "Hall", 8 rows of 16 white lamps each.
struct TestService {
    // One bit for each lamp: 8 * 16 = 128 lamps take 16 bytes. A test that changes size must fit
    // this to it.
    std::string bulbs = std::string(16, '\0');
    std::string dark;  // a sign that has no pictures
    int32_t millisecondsLeft = 40;
    // When off, the list of signs and the answers that check has() fail, while the ping still
    // works.
    bool hasSigns = true;
    std::string size = "8\t16";
    std::vector<ScheduleEvent> events = {};
    // Must change along with events, as a ScheduleDialog that knows the counter does not fetch
    // them again by itself.
    int32_t scheduleChanges = 1;
    int asked = 0;                     // for bulbs
    platform::Event* holds = nullptr;  // keeps whoever asks how a frame stands, or which signs there are

    // Declared after the data that the answers use, so it is destroyed before them. The answers
    // hold the this pointer, so a TestService must stay where it was made.
    platform::CallServer server{signclient::kSignService};

    TestService() {
        using namespace signclient;
        // Most answers return its result, so another sign name fails there, though the texts were
        // already filled in.
        const auto has = [this](Text sign) { return hasSigns && (sign == "Main" || sign == "Hall"); };
        server.Answer(lxssPing, [] {});
        server.Answer(lxssListSigns, [this](OutBytes& signs) {
            if (holds) holds->Wait();
            signs.SetText("Main\tHall");
            return hasSigns;
        });
        server.Answer(lxssGetConfig, [=, this](Text sign, OutBytes& text) {
            text.SetText(size + "\t0\t3\t\t5\t5\t200\t0");
            return has(sign);
        });
        server.Answer(lxssGetStatus, [=](Text sign, OutBytes& text) {
            text.SetText("Week.SDX\t" + std::string(sign) + ".SQX\t2\t4\t3\t0");
            return has(sign);
        });
        server.Answer(lxssGetFrameStatus,
                      [=, this](Text sign, OutBytes& sequence, Long& frame, Long&, Long&, Long& frameCount, Long&) {
                          if (holds) holds->Wait();
                          sequence.SetText("Intro.SQX");
                          frame = 2;
                          frameCount = 5;
                          return has(sign);
                      });
        server.Answer(lxssGetSchedChangeFlag, [=, this](Text sign, Long& changes) {
            changes = scheduleChanges;
            return has(sign);
        });
        server.Answer(lxssGetSchedSeqStatus, [=](Text sign, OutBytes& schedule, OutBytes&, InOut<Long>) {
            schedule.SetText("Week.SDX");
            return has(sign);
        });
        server.Answer(lxssGetSchedule, [=, this](Text sign, OutBytes& to, Long& count) {
            count = static_cast<Long>(events.size());
            // The records go out as raw bytes, which ScheduleDialog takes apart again with
            // GetRecords<ScheduleEvent>.
            to.SetBytes({events.data(), events.size() * sizeof(ScheduleEvent)});
            return has(sign);
        });
        // Returns nothing, so it has no failure to report, even for an unknown sign.
        server.Answer(lxssGetSignFaults,
                      [this](Text sign, OutBytes& texts) { texts.SetText(sign == dark ? "There is no card." : ""); });
        // The comma sets the phase first and then returns has(sign).
        server.Answer(lxssGetEffectStatus, [=](Text sign, Long& phase, OutBytes&) { return phase = 2, has(sign); });
        server.Answer(lxssGetBulbEx, [=, this](Text sign, OutBytes& to, Long& left) {
            // Counted before the check, so failed questions count as well.
            ++asked;
            to.SetBytes(bulbs);
            left = millisecondsLeft;
            return has(sign) && sign != dark;
        });
    }
};

}  // namespace monitor
