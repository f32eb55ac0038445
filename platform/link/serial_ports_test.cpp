/*
 * Checks that serial lines keep the names in the map and that devices without one get the lowest
 * free number.
 */
#include <fstream>

#include <gmock/gmock.h>

#include "platform/link/serial.h"
#include "platform/store/settings.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

TEST(SerialPorts, LinesKeepTheNameThatTheyWereGiven) {
    TestRoot root;
    const std::vector<std::string> ofMachine = SerialPorts();
    for (size_t i = 0; i < ofMachine.size(); ++i) EXPECT_EQ(ofMachine[i], "COM" + std::to_string(i + 1));

    // Three lines of our own, one of them unplugged; the machine's are found again beside them.
    SettingsKey map = *SettingsKey::Open(Hive::Machine, "HARDWARE\\DEVICEMAP\\SERIALCOMM");
    // With the old entries gone, the machine's own lines have to be named afresh beside the three
    // below.
    map.DeleteTree();
    map = *SettingsKey::Create(Hive::Machine, map.Path());
    for (const char* port : {"COM10", "COM2", "COM1"}) {
        std::string device = root.Folder() / port;
        map.SetText(device, port);
        if (std::string_view(port) != "COM1") std::ofstream(device) << "a line";
    }
    std::vector<std::string> expected = {"COM2", "COM10"};
    // COM1 stays taken though unplugged, so i = 0 to 6 give COM3 to COM9, and i = 7 skips COM10
    // and gives COM11.
    for (size_t i = 0; i < ofMachine.size(); ++i) expected.push_back("COM" + std::to_string(i < 7 ? i + 3 : i + 4));
    EXPECT_THAT(SerialPorts(), testing::UnorderedElementsAreArray(expected));
    EXPECT_EQ(SerialPorts()[0], "COM2");
}

}  // namespace
}  // namespace platform
