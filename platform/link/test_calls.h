// A small interface with every kind of parameter, for tests, benchmarks and their peer process.
#pragma once

#include <string>
#include <utility>

#include <unistd.h>

#include "platform/base/text.h"
#include "platform/link/call_server.h"
#include "platform/link/calls.h"
#include "platform/time/clock.h"

namespace test_calls {

using namespace platform::parameters;

// Inline, so that all source files of a program that include this header share one object.
inline platform::Binding TestServiceBinding;
inline constexpr platform::Interface kTestService{"test service", 300, TestServiceBinding};
#define CALL(...) ORVID_CALL(kTestService, __VA_ARGS__)

CALL(0, Ping, ());
CALL(1, Describe, (Text text, Bytes bytes, Long number, Short small, Char letter, OutText description));
CALL(2, Count, (InOut<Long> number, Long& before, Short& half, Char& letter, InOut<std::string> text));
CALL(3, Fill, (Long size, OutBytes& bytes, OutBytes& text), 2);
CALL(4, List, (Long count, Texts& texts));
CALL(5, Rename, (Text thing, Text name, OutText former));
CALL(6, Wait, (Long milliseconds));
CALL(7, WhoCalls, (OutText caller));
CALL(8, Crash, ());
CALL(9, Fault, ());
// TestService registers no Answer for this one, so a caller meets a number that the server has no
// handler for.
CALL(20, Missing, ());

#undef CALL

struct Thing {
    std::string name = "Main";

    // The old name goes to former and the new one is stored before the result is known, so an
    // empty name is kept too, and false tells of it.
    bool Rename(Text to, OutText former) {
        former = std::exchange(name, std::string(to));
        return !name.empty();
    }
};

struct TestService : platform::CallServer {
    Thing thing;

    TestService() : CallServer(kTestService) {
        Answer(Ping, [] {});
        Answer(Describe, [](Text text, Bytes bytes, Long number, Short small, Char letter, OutText description) {
            description = std::string(text) + "/" + std::to_string(bytes.size()) + "/" + std::to_string(number) + "/" +
                          std::to_string(small) + "/" + letter;
        });
        // With 4 and "a", before becomes 4, number 5, half 2, letter 'e' and text "a!". Both half
        // and letter come from the value ahead of the increment.
        Answer(Count, [](InOut<Long> number, Long& before, Short& half, Char& letter, InOut<std::string> text) {
            before = (*number)++;
            half = static_cast<Short>(before / 2);
            letter = static_cast<Char>('a' + before);
            *text += "!";
        });
        Answer(Fill, [](Long size, OutBytes& bytes, OutBytes& text) {
            text.SetText("some text");
            return bytes.SetBytes(std::string(size, 'x'));
        });
        Answer(List, [](Long count, Texts& texts) {
            for (Long i = 0; i < count; ++i) texts.push_back(std::to_string(i));
        });
        // Rename has one parameter more than Thing::Rename: the first picks the object here, or
        // null for another name, and the other two go to the method. The lambda holds this, so the
        // service must stay in place while it can be called.
        auto findThing = [this](Text name) { return platform::EqualNoCase(name, thing.name) ? &thing : nullptr; };
        Answer(Rename, findThing, &Thing::Rename);
        Answer(Wait, [](Long milliseconds) { platform::Sleep(milliseconds); });
        Answer(WhoCalls, [](OutText caller) {
            const platform::Caller* by = platform::CurrentCaller();
            caller = by->isRemote ? by->address : std::to_string(by->user);
        });
        // Ends the process at once, without destructors or exit handlers.
        Answer(Crash, [] { _exit(1); });
        // An int is no std::exception, so a handler for those does not catch it.
        Answer(Fault, [] { throw 1; });
    }
};

}  // namespace test_calls
