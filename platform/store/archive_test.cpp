/*
 * Pins the archive's format byte by byte, then reads it back, and makes sure that damaged data is
 * refused. The first tests compare the writer's output with bytes written out by hand, so that a
 * mistake made alike in writer and reader shows up. The last one feeds the reader alone, with data
 * cut short or altered.
 */
#include "platform/store/archive.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

using namespace std::string_literals;

TEST(Archive, HasTheseBytes) {
    ArchiveWriter out;
    out.Number<int32_t>(-2);
    out.Text("21\xB0");
    out.Count(3);
    out.BeginObject("CPort");  // class 1, object 2
    out.Number<uint8_t>(7);
    out.BeginObject("CSync", 5);  // class 3, object 4
    out.BeginObject("CPort");
    out.BeginObject("CSync");
    // The suffix s keeps the zero bytes, at which a plain literal would end. The pieces are split
    // before the names, as the C of CPort would count as a digit of \x00. Schema 5 shows up only
    // where CSync is named; its second object is just 8003.
    EXPECT_EQ(out.Data(),
              "\xFE\xFF\xFF\xFF"
              "\x03"
              "21\xB0"
              "\x03\x00"
              "\xFF\xFF\x01\x00\x05\x00"
              "CPort\x07"
              "\xFF\xFF\x05\x00\x05\x00"
              "CSync"
              "\x01\x80"
              "\x03\x80"s);
}

TEST(Archive, LengthsAndCountsGrowInSteps) {
    // Lengths on both sides of each step. 70000 is 11170 in hexadecimal, hence 70 11 01 00.
    const struct {
        uint32_t length;
        std::string start;
    } texts[] = {
        {254, "\xFE"},
        {255, "\xFF\xFF\x00"s},
        {0xFFFD, "\xFF\xFD\xFF"},
        {0xFFFE, "\xFF\xFF\xFF\xFE\xFF\x00\x00"s},
        {70000, "\xFF\xFF\xFF\x70\x11\x01\x00"s},
    };
    for (auto& c : texts) {
        ArchiveWriter out;
        std::string text(c.length, 'x');
        out.Text(text);
        EXPECT_EQ(out.Data(), c.start + text) << c.length;
        ArchiveReader in(out.Data());
        EXPECT_EQ(in.Text(), text);
        EXPECT_EQ(in.Left(), 0u);
    }
    const struct {
        uint32_t count;
        std::string bytes;
    } counts[] = {{0xFFFE, "\xFE\xFF"}, {0xFFFF, "\xFF\xFF\xFF\xFF\x00\x00"s}, {70000, "\xFF\xFF\x70\x11\x01\x00"s}};
    for (auto& c : counts) {
        ArchiveWriter out;
        out.Count(c.count);
        EXPECT_EQ(out.Data(), c.bytes);
        // No items follow the number, so at any size above 0 the check against what is left would
        // fail.
        EXPECT_EQ(ArchiveReader(c.bytes).Count(0), c.count);
    }
}

TEST(Archive, ObjectsAreFoundAgainBeyondTheSmallIndexes) {
    // COne is 1 and its objects are 2 to 8002, which puts the next class beyond what a short tag
    // can hold.
    constexpr int kObjects = 0x8001;
    ArchiveWriter out;
    for (int i = 0; i < kObjects; ++i) out.BeginObject("COne");
    out.BeginObject("CTwo");  // its index is 8003
    out.BeginObject("CTwo");
    out.BeginObject("COne");
    // CTwo's second object needs 7FFF and then 80008003, while COne still goes by the short 8001.
    EXPECT_TRUE(out.Data().ends_with("CTwo\xFF\x7F\x03\x80\x00\x80\x01\x80"s));

    ArchiveReader in(out.Data());
    // Stops at the first miss, since one wrong index would spoil thousands of reads after it.
    for (int i = 0; i < kObjects; ++i) ASSERT_EQ(in.BeginObject({"COne"}), "COne") << i;
    for (const char* name : {"CTwo", "CTwo", "COne"}) EXPECT_EQ(in.BeginObject({"COne", "CTwo"}), name);
    EXPECT_TRUE(in.Ok());
    EXPECT_EQ(in.Left(), 0u);
}

// Each is read as a list of objects that hold one text.
TEST(Archive, DamagedDataFailsForGood) {
    const std::string port = "\xFF\xFF\x01\x00\x05\x00"s + "CPort" + "\x01" + "a";
    auto read = [](const std::string& data) {
        ArchiveReader in(data);
        std::string texts;
        // An object takes at least the 2 bytes of its tag, even when it is none.
        for (uint32_t i = in.Count(2); i > 0; --i) {
            // Empty means none or a failure. Both go on, as the count is bounded and Ok() is asked
            // after the loop.
            if (in.BeginObject({"CPort"}).empty()) continue;
            texts += in.Text() + ";";
        }
        // A failed reader must stay harmless to callers that ask on without a check.
        if (!in.Ok()) {
            EXPECT_EQ(in.Number<uint32_t>(), 0u);
            EXPECT_EQ(in.Text(), "");
            EXPECT_EQ(in.Count(), 0u);
            EXPECT_EQ(in.BeginObject({"CPort"}), "");
        }
        return in.Ok() ? texts : "failed";
    };
    const std::string whole = "\x03\x00"s + port + "\x00\x00"s + "\x01\x80\x01" + "b";
    EXPECT_EQ(read(whole), "a;b;");
    // No shorter piece may pass, not even one that ends cleanly behind an object, because the
    // count still promises three.
    for (size_t length = 0; length < whole.size(); ++length)
        EXPECT_EQ(read(whole.substr(0, length)), "failed") << "cut to " << length;

    // Most cases start with a good object, which makes CPort class 1 and its object 2. So 8002
    // calls an object a class, and 0001 calls a class an object. A text read before the damage
    // must not save the result.
    const struct {
        const char* damage;
        std::string data;
    } cases[] = {
        {"more objects than bytes", "\x08\x00"s + port},
        {"a count that wraps around", "\xFF\xFF\x01\x00\x00\x80"s + port},
        {"class that is not allowed", "\x01\x00\xFF\xFF\x01\x00\x05\x00"s + "CFile" + "\x01" + "a"},
        {"class without a name", "\x01\x00\xFF\xFF\x01\x00\x00\x00\x01"s + "a"},
        {"class name that goes on", "\x01\x00\xFF\xFF\x01\x00\xFF\xFF"s + "CPort"},
        {"class named twice", "\x02\x00"s + port + port},
        {"class before it is named", "\x01\x00\x01\x80\x01"s + "a"},
        {"object's index as a class", "\x02\x00"s + port + "\x02\x80\x01" + "b"},
        {"unknown class", "\x02\x00"s + port + "\x09\x80\x01" + "b"},
        {"object that was there before", "\x02\x00"s + port + "\x02\x00\x01"s + "b"},
        {"class's index as an object", "\x02\x00"s + port + "\x01\x00\x01"s + "b"},
        {"large index of an object", "\x02\x00"s + port + "\xFF\x7F\x01\x00\x00\x00\x01"s + "b"},
        {"text longer than the data", "\x02\x00"s + port + "\x01\x80\xF0" + "b"},
        {"text of 4 GB", "\x02\x00"s + port + "\x01\x80\xFF\xFF\xFF\xFF\xFF\xFF\xFF" + "b"},
        {"text of 16-bit characters", "\x02\x00"s + port + "\x01\x80\xFF\xFE\xFF\x01" + "b\0"s},
    };
    for (auto& c : cases) EXPECT_EQ(read(c.data), "failed") << c.damage;
}

}  // namespace
}  // namespace platform
