/*
 * Types each text key by key, so that the validator sees every step as it would from a person, and
 * compares the address that comes out.
 */
#include "platform/window/address_box.h"

#include <QTest>

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(AddressBox, MakesAnAddressOfWhatIsTyped) {
    // In "10..x.7" the x is refused as it is typed, which leaves "10...7" with two empty numbers.
    const struct {
        const char* typed;
        const char* address;
    } cases[] = {
        {"192.168.1.10", "192.168.1.10"},
        {"255255255255", "255.255.255.255"},  // the points come by themselves
        {"10.1", "10.1.0.0"},
        {"10..x.7", "10.0.0.7"},
        {"300", "30.0.0.0"},
        {"", ""},
    };
    for (const auto& one : cases) {
        AddressBox box;
        QTest::keyClicks(&box, QString::fromLatin1(one.typed));
        EXPECT_EQ(box.Address(), one.address) << one.typed;
    }
}

}  // namespace
}  // namespace platform
