/*
 * Checks through the real settings store that CLxRegistry writes each struct under fixed names and
 * types and reads it back. Most tests either write with a setter and look at the raw values, or
 * put raw values there and look at what a getter makes of them. Make and Stored give that raw
 * access, and IsStored runs the full round trip for one struct. The expected names and number
 * formats are what is already stored on computers, so a changed expectation means that existing
 * settings are no longer understood.
 */
#include <algorithm>
#include <fstream>
#include <functional>

#include <gmock/gmock.h>

#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace {

using platform::Hive;
using platform::SettingsKey;
using testing::ElementsAre;
using testing::IsEmpty;

// Creates the key if it is missing and opens it otherwise. Looking at a key through this therefore
// leaves an empty one behind when there was none.
SettingsKey Make(std::string_view key, Hive hive = Hive::Machine) {
    return *SettingsKey::Create(hive, CLxRegistry::BuildRegistryKey(key));
}

// The values of a key as `Rows=16 Device="\\.\Mavec_0"`.
std::string Stored(std::string_view key, Hive hive = Hive::Machine) {
    // Values appear in the order in which the key lists them, so the expected texts also depend on
    // the order in which a struct's values are written.
    std::string text;
    for (const platform::Setting& value : Make(key, hive).Values()) {
        // Numbers are shown bare and texts in quotes, so that a value stored with the wrong type
        // shows up as a difference. What is neither appears as a question mark.
        const auto number = value.ToNumber();
        const std::string shown = number ? std::to_string(*number) : '"' + value.ToText().value_or("?") + '"';
        text.append(text.empty() ? "" : " ").append(value.name).append("=") += shown;
    }
    return text;
}

// googletest makes a new fixture for each test, and with it a new m_root. Several tests count on
// finding nothing stored when they begin.
class Configuration : public testing::Test {
protected:
    // What is written and read again is written alike.
    template <class Id, class Thing>
    void IsStored(bool (*set)(Id, const Thing&), bool (*get)(Id, Thing&), Id id, const Thing& thing, const char* key,
                  const std::string& expected, Hive hive = Hive::Machine) {
        // Names the key in each failure, since many structs pass through these same lines.
        SCOPED_TRACE(key);
        // Begins with no key, so that nothing written earlier can appear in the comparison.
        Make(key, hive).DeleteTree();
        EXPECT_TRUE(set(id, thing));
        EXPECT_EQ(Stored(key, hive), expected);
        // What was read is checked by writing it again and comparing the stored text. This also
        // works for structs that have no comparison of their own, such as SignPlaySettings.
        Thing read;
        EXPECT_TRUE(get(id, read));
        Make(key, hive).DeleteTree();
        EXPECT_TRUE(set(id, read));
        EXPECT_EQ(Stored(key, hive), expected);
        // With the key gone the read has to fail and leave the struct untouched, which the last
        // write shows: it gives the same text once more.
        Make(key, hive).DeleteTree();
        EXPECT_FALSE(get(id, read));
        EXPECT_TRUE(set(id, read));
        EXPECT_EQ(Stored(key, hive), expected);  // nothing was there, nothing has changed
    }

    // Held for the length of a test; its folder also takes the files that stand for serial devices
    // in the test of the ports.
    platform::TestRoot m_root;
};

TEST_F(Configuration, EachThingHasItsNamesAndTypes) {
    using R = CLxRegistry;
    // A string_view variable and not a literal, because IsStored deduces Id from this argument as
    // well as from both functions, and the types have to agree.
    const std::string_view north = "North";
    // The initial values follow the order of the fields in the struct, which need not be the order
    // of the stored names. A field added in the middle shifts those behind it.
    IsStored(R::SetSignConfig, R::GetSignConfig, north,
             {96, 160, LX_RGB16M, LX_LED, "\\\\.\\Mavec_0", "a.mav", 3, 4, 2, LX_OUTPUTS_QUAD}, "Signs\\North",
             "Rows=96 Cols=160 Color_Tech=11 Pixel_Tech=3 Device=\"\\\\.\\Mavec_0\" EpldFile=\"a.mav\" DODE_TYPE=3 "
             "Outputs=4 FirstOutput=2 Orientation=2");
    // Here the two orders differ: the frame rate of 60 is the sixth field, but is stored last as
    // MaxFrameRate.
    IsStored(R::SetAdvSignConfig, R::GetAdvSignConfig, north,
             {24, 16, 200, true, true, 60, "a.SQX", true, "b.SDX", "c.SQX", LX_PLAY_SEL_FRAME, 5}, "Signs\\North",
             "Sign_Number=24 RTDInput=16 Buffer_Frames=200 Run_Time_Logging=1 Preview=1 Default_Seq=\"a.SQX\" "
             "Power_Fail_State=1 Power_Fail_Schedule=\"b.SDX\" Power_Fail_Sequence=\"c.SQX\" Power_Fail_Seq_Mode=3 "
             "Power_Fail_Seq_Cnt=5 MaxFrameRate=60");
    IsStored(R::SetSignRavexConfig, R::GetSignRavexConfig, north, {"COM3", true, {10, 11, 12, 34}}, "Signs\\North",
             "RAVEX_Port=\"COM3\" DimmingGamma=1 DimmingGammaSunny=10 DimmingGammaCloudy=11 DimmingGammaDuskDawn=12 "
             "DimmingGammaNight=34");
    // A calibration is refused for a sign that does not exist.
    EXPECT_FALSE(R::SetSignCalibration("Nobody", {})) << "no sign comes into being";
    // A lambda is not deduced as a function pointer, so the template arguments are spelled out. As
    // it captures nothing, it then converts to one.
    IsStored<std::string_view, SignCalibrationFiles>(
        [](std::string_view sign, const SignCalibrationFiles& files) {
            // IsStored deletes the key before each write, so the sign has to be made again here or
            // the calibration would be refused.
            Make("Signs\\North");
            return R::SetSignCalibration(sign, files);
        },
        R::GetSignCalibration, north, {{"a.CAX", "", "", "", "", "", "", "h.CAX"}}, "Signs\\North",
        "Calibration_File_FA=\"a.CAX\" Calibration_File_FB=\"\" Calibration_File_FC=\"\" Calibration_File_FD=\"\" "
        "Calibration_File_FE=\"\" Calibration_File_FF=\"\" Calibration_File_FG=\"\" Calibration_File_FH=\"h.CAX\"");
    IsStored(R::SetInputParams, R::GetInputParams, 12,
             {"Clock", 1, "COM2", 1, 4096, 300, "ODD", 7, "a.itf", true, 100, 4}, "RTD\\Input12",
             "Name=\"Clock\" Source_Type=1 Source=\"COM2\" Source_Protocol=1 Baud_Rate=300 Parity=\"ODD\" Data_Bits=7 "
             "Size=4096 Default_Input_Tpl=\"a.itf\" Text_File=1 Line_Size=100 Tab_Size=4");
    // Type 4 is UDP for an output; for an input the same number is a pipe, and UDP is 6.
    IsStored(
        R::SetOutputParams, R::GetOutputParams, 8, {"Chime", 4, "22000", 1, 300, "ODD", 7}, "TXD\\Output8",
        "Name=\"Chime\" Source_Type=4 Source=\"22000\" Source_Protocol=1 Baud_Rate=300 Parity=\"ODD\" Data_Bits=7");
    // The negative offset is stored as 2 to the power of 32 less 10, which is 4294967286.
    IsStored(R::SetTempSensorConfig, R::GetTempSensorConfig, 4, {"\\\\.\\Mavec_0", -10}, "Temp Sensor\\Sensor4",
             "Device=\"\\\\.\\Mavec_0\" OffsetFreq=4294967286");

    const std::string_view wide = "wide";
    IsStored(R::SetRxViewableArea, R::GetRxViewableArea, wide, {1, 2, 3, 4}, "LXRXR\\Window Settings\\wide",
             "View Area Top=1 View Area Left=2 View Area Height=3 View Area Width=4");
    // This goes into the same key as the viewable area above. The expected text shows the window
    // alone because IsStored deletes the key first.
    IsStored(R::SetRxWindow, R::GetRxWindow, wide, {1, 2, 3, 4, true}, "LXRXR\\Window Settings\\wide",
             "Source Window Top=1 Source Window Bottom=2 Source Window Left=3 Source Window Right=4 "
             "Source Window Is Area=1");
    IsStored(R::SetRxColorSettings, R::GetRxColorSettings, wide, {1, 2, 3, 4}, "LXRXR\\Color Settings\\wide",
             "Contrast=1 Brightness=2 Hue=3 Saturation=4");

    // The settings from here on have no name or number to find them by, so IsStored does not fit
    // and the written values are compared directly.
    EXPECT_TRUE(R::SetGrouping({7001, "225.1.2.3", "a.mdb"}));
    EXPECT_EQ(Stored("Grouping"), "ControlPort=7001 MulticastAddr=\"225.1.2.3\" Database=\"a.mdb\"");
    EXPECT_TRUE(R::SetPreviewOptions({"a.SQX", "North", LX_PLAY_SEL_FRAME, 4}));
    EXPECT_EQ(Stored("LxPrevu\\Settings", Hive::User), "OpenFile=\"a.SQX\" SignName=\"North\" PlayMode=3 SelFrame=4");
    EXPECT_TRUE(R::SetSignControlCurrent("Local", "North"));
    EXPECT_EQ(Stored("Sign Control\\Current Sign", Hive::User), "Service=\"Local\" Sign=\"North\"");
    EXPECT_TRUE(R::SetFileLocations("C:\\A", "C:\\A\\Data"));
    EXPECT_EQ(Stored("File Locations"), "ExePath=\"C:\\A\" DataPath=\"C:\\A\\Data\"");
}

// Stores numbers at and beyond the end of each range and checks what the getters turn them into.
// The last valid number has to pass unchanged, and the next one falls back to a preset or, for a
// size, to the nearest limit.
TEST_F(Configuration, NumbersThatMakeNoSenseReadAsOnesThatDo) {
    SignSettings sign;
    SignPlaySettings play;
    InputSettings input;
    const struct {
        const char* key;
        const char* name;
        // The functions read the variables above by reference, so they see what the latest read
        // put there.
        std::function<int64_t()> read;
        std::vector<std::pair<uint32_t, int64_t>> cases;  // what is stored, what is read
    } values[] = {
        {"Signs\\North", "Color_Tech", [&] { return sign.color; }, {{15, 15}, {16, 0}, {~0u, 0}}},
        {"Signs\\North", "Pixel_Tech", [&] { return sign.pixelTech; }, {{0, 1}, {3, 3}, {4, 1}}},
        {"Signs\\North", "Orientation", [&] { return sign.orientation; }, {{2, 2}, {3, 0}}},
        {"Signs\\North", "Power_Fail_State", [&] { return play.playsAfterPowerFailure; }, {{0, 0}, {5, 1}}},
        {"Signs\\North", "Power_Fail_Seq_Mode", [&] { return play.powerFailMode; }, {{12, 12}, {13, 1}}},
        {"RTD\\Input1", "Size", [&] { return input.size; }, {{31, 32}, {65536, 65536}, {65537, 65536}}},
        {"RTD\\Input1", "Source_Type", [&] { return input.sourceType; }, {{6, 6}, {7, 0}}},
    };
    for (auto& value : values) {
        for (auto& [stored, expected] : value.cases) {
            Make(value.key).SetNumber(value.name, stored);
            // The results are not checked: most of the needed values are missing, so the reads are
            // incomplete, but what is stored is read all the same.
            CLxRegistry::GetSignConfig("North", sign);
            CLxRegistry::GetAdvSignConfig("North", play);
            CLxRegistry::GetInputParams(1, input);
            EXPECT_EQ(value.read(), expected) << value.name << " " << stored;
        }
    }
    // The limits hold for writing too, so a size of 5 is stored as 32.
    CLxRegistry::SetInputParams(1, {.size = 5});
    EXPECT_EQ(Make("RTD\\Input1").GetNumber("Size"), 32u);
}

TEST_F(Configuration, WhatIsMissingKeepsItsPreset) {
    // A sign is known by its size and its lamps, an input needs all that is not about text files.
    SettingsKey sign = Make("Signs\\North"), input = Make("RTD\\Input1");
    SignSettings settings{.rows = 7, .dodeType = 2};
    // Each round expects the sign to be incomplete and then adds one needed value. Rows comes
    // last, so the preset of 7 has to survive all four reads.
    for (const char* name : {"Cols", "Color_Tech", "Pixel_Tech", "Rows"}) {
        EXPECT_FALSE(CLxRegistry::GetSignConfig("North", settings)) << name;
        EXPECT_EQ(settings.rows, 7u);
        sign.SetNumber(name, 3);
    }
    // A text where a number is expected counts as missing. As this value may be missing, the read
    // still succeeds and the preset of 2 stays.
    sign.SetText("DODE_TYPE", "3");  // of another type
    EXPECT_TRUE(CLxRegistry::GetSignConfig("North", settings));
    EXPECT_EQ(settings.rows, 3u);
    EXPECT_EQ(settings.dodeType, 2u);

    CLxRegistry::SetInputParams(1, {});
    // Without the flag the input is no text file, so it is complete without the two sizes.
    for (const char* name : {"Text_File", "Line_Size", "Tab_Size"}) input.DeleteValue(name);
    InputSettings read;
    EXPECT_TRUE(CLxRegistry::GetInputParams(1, read));
    // Now it is a text file and needs both sizes. The failed read leaves the line size at its
    // preset of 80.
    input.SetNumber("Text_File", 1);
    EXPECT_FALSE(CLxRegistry::GetInputParams(1, read));
    EXPECT_EQ(read.lineSize, 80u);
    input.SetNumber("Line_Size", 1);
    input.SetNumber("Tab_Size", 1);
    EXPECT_TRUE(CLxRegistry::GetInputParams(1, read));
    // Parity does not depend on the flag, so an input without it is incomplete in either case.
    input.DeleteValue("Parity");
    EXPECT_FALSE(CLxRegistry::GetInputParams(1, read));

    GroupingSettings grouping;
    // The two texts are stored, but empty, and so the presets have to come back in their place.
    CLxRegistry::SetGrouping({7001, "", ""});
    CLxRegistry::GetGrouping(grouping);
    EXPECT_EQ(grouping.multicastAddress + " " + grouping.databaseName, "225.6.7.8 LxGroup.mdb");
}

// One backslash at the end is taken away and no more, so a folder stored with two keeps one. A
// stored empty text is read as empty and does not bring the preset.
TEST_F(Configuration, FoldersHaveNoEndAndAPreset) {
    const struct {
        const char *stored, *read;
    } cases[] = {{"C:\\A\\", "C:\\A"}, {"C:\\A\\\\", "C:\\A\\"}, {"C:\\A", "C:\\A"}, {"", ""}};
    for (const auto get : {CLxRegistry::GetExePath, CLxRegistry::GetDataPath}) {
        Make("File Locations").DeleteTree();
        // A former content shows that the preset replaces it even though the result is false.
        std::string folder = "former";
        EXPECT_FALSE(get(folder));
        EXPECT_EQ(folder, "C:\\ORVID");
        for (auto& c : cases) {
            CLxRegistry::SetFileLocations(c.stored, c.stored);
            EXPECT_TRUE(get(folder));
            EXPECT_EQ(folder, c.read);
        }
    }
}

TEST_F(Configuration, EachOutputHasListsOfItsOwn) {
    // The zero among the columns ends that list, so the 16 behind it is not stored. The first
    // output has no sections and the second has no columns, to tell a missing list from an empty
    // one.
    SignOutputSettings first{{16, 8}, {80, 0, 16}, {}}, second{{32}, {}, {{304, 16}}};
    EXPECT_TRUE(CLxRegistry::SetSignOutput("North", 1, first));
    EXPECT_TRUE(CLxRegistry::SetSignOutput("North", 2, second));
    // The first output's values have no number in their names, the second's end in 2. Missing
    // sections store no value at all, while empty columns store an empty text.
    EXPECT_EQ(Stored("Signs\\North"),
              "RowList=\"16, 8\" ColList=\"80\" RowList2=\"32\" ColList2=\"\" Section2=\"304, 16\"");
    SignOutputSettings read;
    EXPECT_TRUE(CLxRegistry::GetSignOutput("North", 1, read));
    // The columns of the first output are not compared, since the 16 behind the zero is lost on
    // purpose.
    EXPECT_EQ(read.rowList, first.rowList);
    EXPECT_FALSE(read.sections);
    EXPECT_TRUE(CLxRegistry::GetSignOutput("North", 2, read));
    EXPECT_EQ(read.sections, second.sections);
    EXPECT_EQ(read.columnList, second.columnList);

    // Commas and blanks separate alike, and several in a row count as one. 6x is read as 6, y as 0
    // and -9 as its unsigned 32-bit value, 4294967287. The 17 finds no place among the 16.
    Make("Signs\\North").SetText("Section2", "1, 2,3 4,,5 6x y 8 -9 10 11 12 13 14 15 16 17");
    CLxRegistry::GetSignOutput("North", 2, read);
    EXPECT_THAT(*read.sections, ElementsAre(1, 2, 3, 4, 5, 6, 0, 8, ~0u - 8, 10, 11, 12, 13, 14, 15, 16));
}

TEST_F(Configuration, DimmingIsALetterALevelAndAnOffset) {
    // The first letter alone gives the mode, in either case, so photocell counts as P. An unknown
    // letter or an empty text gives mode 0.
    const struct {
        const char* stored;
        // A level that is missing stays at 255 and an offset at 0. The level has 8 bits, so 300 is
        // read as 300 less 256, which is 44.
        int mode, level, offset;
    } cases[] = {{"D,0,0", 0, 0, 0}, {"b", 1, 255, 0},       {"photocell, 128 -12", 2, 128, -12},
                 {"R 1", 3, 1, 0},   {"S,,300,5", 4, 44, 5}, {"M", 5, 255, 0},
                 {"x,1", 0, 1, 0},   {"", 0, 255, 0}};
    for (auto& c : cases) {
        Make("Signs\\North").SetText("DimmingData", c.stored);
        SignDimming dimming;
        EXPECT_TRUE(CLxRegistry::GetSignDimming("North", dimming)) << c.stored;
        EXPECT_THAT((std::array<int, 3>{dimming.mode, dimming.level, dimming.offset}),
                    ElementsAre(c.mode, c.level, c.offset))
            << c.stored;
    }
}

TEST_F(Configuration, AWindowLastsAsLongAsItShowsASign) {
    // 16 is the highest window number that is read, and the negative row shows that a window may
    // begin outside the sign.
    EXPECT_TRUE(CLxRegistry::SetSignWindow("North", 16, {"Clock", -7, 9, true}));
    EXPECT_EQ(Stored("Signs\\North\\Window16"), "Sign=\"Clock\" Position=\"-7, 9\" Enabled=1");
    SignWindowSettings window;
    EXPECT_TRUE(CLxRegistry::GetSignWindow("North", 16, window));
    EXPECT_EQ(window.sign, "Clock");
    EXPECT_EQ(window.row, -7);
    EXPECT_EQ(window.column, 9);
    EXPECT_TRUE(window.isEnabled);
    // Window 17 is stored with a sign and still has to be refused, whereas windows 0 and 15 are
    // simply not there.
    Make("Signs\\North\\Window17").SetText("Sign", "Clock");
    for (int number : {0, 15, 17}) EXPECT_FALSE(CLxRegistry::GetSignWindow("North", number, window));
    // A window without a sign is deleted with its key, and the neighbouring window 17 stays.
    EXPECT_TRUE(CLxRegistry::SetSignWindow("North", 16, {}));
    EXPECT_THAT(Make("Signs\\North").SubKeys(), ElementsAre("Window17"));

    // A sensor follows the same rule. Deleting succeeds even before the parent key exists.
    EXPECT_TRUE(CLxRegistry::SetTempSensorConfig(1, {})) << "there was none yet";
    EXPECT_TRUE(CLxRegistry::SetTempSensorConfig(1, {"\\\\.\\Mavec_0", 5}));
    EXPECT_TRUE(CLxRegistry::SetTempSensorConfig(1, {}));  // nor does a sensor stay without its card
    EXPECT_THAT(Make("Temp Sensor").SubKeys(), IsEmpty());
}

TEST_F(Configuration, TheLocalServiceComesFirst) {
    // The former content shows that both reads leave the list alone as long as their keys are
    // missing.
    std::vector<std::string> names = {"kept"};
    EXPECT_FALSE(CLxRegistry::GetRegistryServices(names));
    EXPECT_FALSE(CLxRegistry::GetRegistryServers(names));
    EXPECT_THAT(names, ElementsAre("kept"));

    // The local service is written in small letters and between two others, so that both its
    // spelling and its place have to change.
    for (const char* name : {"Arena", "local", "West"})
        Make(std::string("Sign Control\\Services\\Local Network\\") + name);
    Make("Sign Control\\Services\\Dial-up\\East");
    // An empty network stands for the local one, so the service of the Dial-up network must not
    // appear here.
    EXPECT_TRUE(CLxRegistry::GetRegistryServices(names, ""));
    EXPECT_THAT(names, ElementsAre("Local", "Arena", "West"));
    EXPECT_TRUE(CLxRegistry::GetRegistryServices(names, "Dial-up"));
    EXPECT_THAT(names, ElementsAre("East"));

    // The key of the local service exists by now but has no Servers value, so the read fails and
    // empties the list, unlike the one at the beginning.
    EXPECT_FALSE(CLxRegistry::GetRegistryServers(names));
    EXPECT_THAT(names, IsEmpty());
    // The empty line between the two servers must not come back as a server.
    EXPECT_TRUE(CLxRegistry::SetRegistryServers("C:\\Orvid\\Data\n\n\\\\north\\data"));
    EXPECT_TRUE(CLxRegistry::GetRegistryServers(names, "", ""));
    EXPECT_THAT(names, ElementsAre("C:\\Orvid\\Data", "\\\\north\\data"));
    EXPECT_TRUE(CLxRegistry::SetRegistryServers(names, "East", "Dial-up"));
    // Written from a list, each server ends with a line break, the last one too.
    EXPECT_EQ(Make("Sign Control\\Services\\Dial-up\\East").GetText("Servers"), "C:\\Orvid\\Data\n\\\\north\\data\n");
}

TEST_F(Configuration, ANetworkLastsAsLongAsItsServices) {
    for (const char* name : {"East", "West"})
        EXPECT_TRUE(CLxRegistry::SetRegistryServiceType("Dial-up", name, "Stadium"));
    std::string type;
    EXPECT_TRUE(CLxRegistry::GetRegistryServiceType(type, "East", "Stadium"));
    EXPECT_EQ(type, "Dial-up");
    // West is still there, so the network has to stay; deleting West next takes the network with
    // it.
    EXPECT_TRUE(CLxRegistry::DeleteRegistryService("East", "Stadium"));
    EXPECT_THAT(Make("Sign Control\\Services").SubKeys(), ElementsAre("Stadium"));
    EXPECT_TRUE(CLxRegistry::DeleteRegistryService("West", "Stadium"));
    EXPECT_THAT(Make("Sign Control\\Services").SubKeys(), IsEmpty());
}

TEST_F(Configuration, CardsAreFoundByTheirSwitches) {
    const std::string drivers = "SYSTEM\\CurrentControlSet\\Services\\";
    // The slot is stored as the board less 1, so board 4 becomes slot 3. A Sepra card has no slot:
    // its board 5 is stored as a memory and a port address.
    const struct {
        const char* driver;
        const char* device;
        int board;
        std::vector<std::pair<const char*, uint32_t>> stored;
    } cases[] = {{"Mavec", "Mavec_0", 1, {{"SlotNumber", 0}, {"DmaBufferSize", 98304}}},
                 {"Tolan", "Tolan1_0", 4, {{"SlotNumber", 3}, {"DmaBufferSize", 98304}}},
                 {"Sepra", "Sepra_1", 5, {{"MemoryAddress", 0xCF000}, {"PortAddress", 0x2300}}}};
    for (auto& c : cases) {
        SCOPED_TRACE(c.device);
        // The driver's key has an Enum key beside those of its cards, and the list of cards must
        // not contain it.
        SettingsKey::Create(Hive::Machine, drivers + c.driver + "\\Enum");
        DriverSettings settings;
        EXPECT_FALSE(CLxRegistry::GetDriverConfig(c.device, settings));
        EXPECT_TRUE(CLxRegistry::SetDriverConfig(c.device, {c.board, 98304}));
        std::vector<std::string> cards;
        EXPECT_TRUE(CLxRegistry::GetDriverList(c.driver, cards));
        EXPECT_THAT(cards, ElementsAre(c.device));
        SettingsKey parameters =
            *SettingsKey::Open(Hive::Machine, drivers + c.driver + "\\" + c.device + "\\Parameters");
        for (auto& [name, value] : c.stored) EXPECT_EQ(parameters.GetNumber(name), value) << name;
        EXPECT_TRUE(CLxRegistry::GetDriverConfig(c.device, settings));
        EXPECT_EQ(settings.board, c.board);

        // Sepra cards may have an address that no switches give.
        parameters.SetNumber("MemoryAddress", 0xD1000);
        // Cleared so that the board of the read before cannot pass for a new result.
        settings = {};
        EXPECT_TRUE(CLxRegistry::GetDriverConfig(c.device, settings));
        // The address belongs to no board, so the Sepra card reads as 0. The others go by their
        // slot and are not affected.
        EXPECT_EQ(settings.board, c.board == 5 ? 0 : c.board);
    }
    DriverSettings settings;
    // The case of a device name matters, since Mavec_0 is stored by now. A name that belongs to
    // none of the known drivers cannot be written either.
    EXPECT_FALSE(CLxRegistry::GetDriverConfig("mavec_0", settings));
    EXPECT_FALSE(CLxRegistry::SetDriverConfig("Other_0", settings));
}

TEST_F(Configuration, DatesHaveNamesInEachLanguage) {
    // The empty braces replace the English preset with empty names, so of the names only the four
    // set below have a text.
    DateLanguageSettings german{0x407, {}};
    german.names.months[11] = "Dezember";
    german.names.monthAbbreviations[0] = "Jan";
    german.names.weekdays[6] = "Samstag";
    german.names.weekdayAbbreviations[0] = "So";
    EXPECT_TRUE(CLxRegistry::SetDateLanguageConfig("Deutsch", german));
    SettingsKey key = Make("Date Names\\Deutsch");
    EXPECT_EQ(key.GetNumber("Lang_ID"), 0x407u);
    // Array indexes count from 0 and stored names from 1. The week begins with Sunday, which makes
    // Saturday number 7.
    const std::pair<const char*, const char*> cases[] = {
        {"Month12", "Dezember"}, {"Month_Abbr1", "Jan"}, {"DOW7", "Samstag"}, {"DOW_Abbr1", "So"}};
    for (auto& [name, text] : cases) EXPECT_EQ(key.GetText(name), text);
    // Names that are empty are stored as well: one language number, 24 names of months and 14 of
    // weekdays make 39.
    EXPECT_EQ(key.Values().size(), 39u);

    std::vector<std::string> languages;
    EXPECT_TRUE(CLxRegistry::GetLanguageList(languages));
    EXPECT_THAT(languages, ElementsAre("Deutsch"));
    key.DeleteValue("DOW7");
    DateLanguageSettings read;
    EXPECT_FALSE(CLxRegistry::GetDateLanguageConfig("Deutsch", read));
    // The stored month is read although the language is incomplete, and the deleted weekday keeps
    // its English preset.
    EXPECT_EQ(read.names.months[11] + read.names.weekdays[6], "DezemberSaturday");
}

TEST_F(Configuration, PortsAreFreeUnlessAnInputAnOutputOrASignUsesThem) {
    // Remembers what the computer itself has, so that the test gives the same result on one with
    // real ports.
    std::vector<std::string> ofMachine;
    CLxRegistry::GetSystemCommPort(ofMachine);
    SettingsKey map = *SettingsKey::Create(Hive::Machine, "HARDWARE\\DEVICEMAP\\SERIALCOMM");
    // Entered out of order to show that the list comes back sorted by number, with COM99 ahead of
    // COM102.
    for (const char* port : {"LPT1", "COM106", "COM102", "COM103", "COM104", "COM105", "COM99"}) {
        std::string device = m_root.Folder() / port;
        std::ofstream(device) << "a line";
        map.SetText(device, port);
    }
    // Written in small letters, yet it has to take COM103 out of the list. Inputs 15 and 16 and
    // output 8 lie at the end of the numbers that are looked at.
    CLxRegistry::SetInputParams(15, {.sourceType = InputSettings::Serial, .source = "com103"});
    // The source looks like a port but the type is a file, so COM102 stays free.
    CLxRegistry::SetInputParams(16, {.sourceType = InputSettings::File, .source = "COM102"});
    CLxRegistry::SetOutputParams(8, {.sourceType = OutputSettings::Serial, .source = "COM104"});
    // A sign without a video link has an empty port, which must not remove the empty entry from
    // the list.
    CLxRegistry::SetSignRavexConfig("North", {});
    CLxRegistry::SetSignRavexConfig("South", {.videoLinkPort = "Com105"});

    const struct {
        const char* kept;
        std::vector<std::string> ports;
    } cases[] = {{"", {"", "COM99", "COM102", "COM106", "LPT1"}},
                 {"com103", {"", "COM99", "COM102", "COM103", "COM106", "LPT1"}},
                 {"COM104", {"", "COM99", "COM102", "COM104", "COM106", "LPT1"}},
                 {"COM105", {"", "COM99", "COM102", "COM105", "COM106", "LPT1"}}};
    for (auto& c : cases) {
        std::vector<std::string> ports = {""};
        // The count covers the whole list, with the empty entry that was there before and the
        // computer's own ports.
        EXPECT_EQ(LxGetAvailableComPorts(ports, c.kept), c.ports.size() + ofMachine.size());
        std::erase_if(ports, [&](const std::string& port) { return std::ranges::count(ofMachine, port) > 0; });
        EXPECT_EQ(ports, c.ports);
    }
}

TEST_F(Configuration, ListsHoldWhatWasWrittenLast) {
    std::array<platform::FontRecord, 16> fonts, readFonts;
    for (int i = 0; i < 16; ++i) fonts[i].height = -i;
    EXPECT_TRUE(CLxRegistry::SetDefaultDataFonts(fonts));
    EXPECT_TRUE(CLxRegistry::GetDefaultDataFonts(readFonts));
    EXPECT_EQ(readFonts, fonts);

    const std::vector<std::string> files = {"C:\\b.CPX", "C:\\a.CPX"};
    // Five old files come first, so that a write that did not replace the whole list would leave
    // three of them behind.
    EXPECT_TRUE(CLxRegistry::SetActiveCRtdFiles(std::vector<std::string>(5, "old")));
    EXPECT_TRUE(CLxRegistry::SetActiveCRtdFiles(files));
    EXPECT_EQ(Stored("Custom RTD\\Active Files"), R"(ActiveFiles00001="C:\b.CPX" ActiveFiles00002="C:\a.CPX")");
    std::vector<std::string> readFiles;
    EXPECT_TRUE(CLxRegistry::GetActiveCRtdFiles(readFiles));
    EXPECT_EQ(readFiles, files);

    std::array<std::string, 26> drives{"C:\\A", "C:\\B"}, readDrives;
    EXPECT_TRUE(CLxRegistry::SetDriveConversions(drives));
    // B loses its folder and Z gains one; the key must then hold A and Z and no trace of B.
    drives[1] = "";
    drives[25] = "C:\\Z";
    EXPECT_TRUE(CLxRegistry::SetDriveConversions(drives));
    EXPECT_EQ(Stored("Drive_Mapping"), R"(A="C:\A" Z="C:\Z")");
    EXPECT_TRUE(CLxRegistry::GetDriveConversions(readDrives));
    EXPECT_EQ(readDrives, drives);
}

// Nobody ever sees a sign of which one part is new.
TEST_F(Configuration, AThingChangesInOneStep) {
    // Stored before the other process starts, so that the first read already finds a complete
    // sign.
    CLxRegistry::SetSignConfig("North", {.rows = 1, .columns = 1, .device = "1", .dodeType = 1});
    // Writes 298 versions of the sign from another process, each with the same number in all four
    // fields, while this one keeps reading. A read that met a half-written sign would find fields
    // that disagree.
    platform::OtherProcess writer([] {
        for (uint32_t i = 2; i < 300; ++i)
            if (!CLxRegistry::SetSignConfig("North",
                                            {.rows = i, .columns = i, .device = std::to_string(i), .dodeType = i}))
                return false;
        return true;
    });
    SignSettings sign;
    // Ends with 299, the last number written.
    do {
        ASSERT_TRUE(CLxRegistry::GetSignConfig("North", sign));
        ASSERT_EQ(sign.columns, sign.rows);
        ASSERT_EQ(sign.device, std::to_string(sign.rows));
        ASSERT_EQ(sign.dodeType, sign.rows);
    } while (sign.rows < 299);
    // The other process hands back 1 for true, which means that each of its writes succeeded.
    EXPECT_EQ(writer.Result(), 1);
}

}  // namespace
