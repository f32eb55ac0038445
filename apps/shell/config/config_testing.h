// What the tests of the System Configuration have in common: a computer of their own, and settings to fill it with.
#pragma once

#include <QComboBox>
#include <array>
#include <string>
#include <string_view>

#include <gtest/gtest.h>

#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace shell {

// Finds the row by its text, since the order of rows may change. QComboBox::findText gives -1 for
// a text that is not there; the assertion then leaves this helper before the box is changed.
// ASSERT_GE returns from the helper alone, which must therefore be void, and the calling test runs
// on.
inline void Choose(const QWidget& window, int number, std::string_view text) {
    auto* choice = platform::Control<QComboBox>(window, number);
    const int row = choice->findText(platform::ToQt(text));
    ASSERT_GE(row, 0) << text;
    choice->setCurrentIndex(row);
}

// GoogleTest makes a new fixture for each test, so what one test stores in these members does not
// reach the next. FillSettings is not part of the set-up: a test that wants the settings calls it
// first. The members are protected because the classes that TEST_F makes derive from this one.
class Configuration : public testing::Test {
protected:
    // Something of everything, with values that no page offers any more.
    void FillSettings() {
        CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Orvid\\Data");
        CLxRegistry::SetRegistryServiceType("Local", "Local", "Local Network");
        CLxRegistry::SetRegistryServiceType("Dial-up", "South", "Stadium");
        CLxRegistry::SetRegistryServers("C:\\Orvid\\Data\nD:\\Signs\n");
        CLxRegistry::SetDriverConfig("Mavec_0", {.board = 1, .dmaBufferSize = 98304});
        CLxRegistry::SetSignConfig("South", {.rows = 32, .columns = 80});
        // Designated initialisers must follow the order in which the struct declares its members;
        // those left out, as for South, keep their defaults.
        CLxRegistry::SetSignConfig("North", {.rows = 64,
                                             .columns = 256,
                                             .color = LX_RGB16M,
                                             .pixelTech = LX_LED,
                                             .device = "\\\\.\\Mavec_3",
                                             .epldFile = "RGBP24c.mav",
                                             .dodeType = 3});
        platform::MakeFolder("C:\\Orvid");
        // Comes after MakeFolder because the file lies in that folder. An empty file is enough for
        // DownloadFileFault, which asks whether it exists and not what it holds. Its name ends in
        // c while ProposeDownloadFile gives names in a, so ComesWithCard is false and
        // InstallDownloadFile leaves it alone.
        platform::WriteWhole("C:\\Orvid\\RGBP24c.mav", "");
        CLxRegistry::SetSignOutput("North", 1, {{48, 16}, {256}, {{256}}});
        CLxRegistry::SetSignWindow("North", 3, {"Removed", 1, 9, true});
        CLxRegistry::SetAdvSignConfig("North", {.maxFrameRate = 25, .powerFailMode = LX_PLAY_VIDEO});
        CLxRegistry::SetSignRavexConfig("North", {"COM77", true, {24, 25, 9, 28}});
        CLxRegistry::SetInputParams(5, {.name = "Scores",
                                        .sourceType = 1,
                                        .source = "COM78",
                                        .protocol = 2,
                                        .baudRate = 14400,
                                        .parity = "MARK",
                                        .defaultTemplate = "Removed.itf"});
        CLxRegistry::SetOutputParams(2, {.sourceType = 4, .source = "1024"});
        CLxRegistry::SetTempSensorConfig(2, {"\\\\.\\Sepra_9", -95});
        CLxRegistry::SetGrouping({7001, "239.1.2.3", "LxGroup.mdb"});
        std::array<std::string, 26> drives;
        // Index 6 is the letter G, counted from 'A' at 0. The other 25 stay empty, which means no
        // conversion.
        drives[6] = "E:\\Removed";
        CLxRegistry::SetDriveConversions(drives);
    }

    // Declared before answers, so it is built first and destroyed last.
    platform::TestRoot root;
    platform::Answers answers;
};

}  // namespace shell
