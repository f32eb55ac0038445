#include <algorithm>
#include <fstream>
#include <functional>
#include <variant>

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

SettingsKey Make(std::string_view key, Hive hive = Hive::Machine) {
    return *SettingsKey::Create(hive, CLxRegistry::BuildRegistryKey(key));
}

template <class T>
std::string Show(const T& value) {
    if constexpr (std::is_same_v<T, std::string>)
        return value;
    else
        return platform::Format("%.15g", static_cast<double>(value));
}

// Reads one value and shows what its target, 0 or empty before, holds then.
using Read = std::function<bool(std::string& shown)>;

template <class T, class Get>
Read Into(Get get) {
    return [=](std::string& shown) {
        T value{};
        const bool isOk = get(value);
        shown = Show(value);
        return isOk;
    };
}

template <class Id, class Fields, class T>
Read Field(bool (*get)(Id, const Fields&), Id id, T* Fields::*field) {
    return Into<T>([=](T& value) {
        Fields fields;
        fields.*field = &value;
        return get(id, fields);
    });
}
template <class T>
Read Sign(T* SignConfigFields::*field) {
    return Field<std::string_view>(CLxRegistry::GetSignConfigEx, "North", field);
}
template <class T>
Read Adv(T* AdvSignConfigFields::*field) {
    return Field<std::string_view>(CLxRegistry::GetAdvSignConfig, "North", field);
}
template <class T>
Read Ravex(T* SignRavexFields::*field) {
    return Field<std::string_view>(CLxRegistry::GetSignRavexConfig, "North", field);
}
template <class T>
Read Input(T* InputFields::*field) {
    return Field(CLxRegistry::GetInputParams, 12, field);
}
template <class T>
Read Output(T* OutputFields::*field) {
    return Field(CLxRegistry::GetOutputParams, 8, field);
}
template <class T>
Read Sensor(T* TempSensorFields::*field) {
    return Field(CLxRegistry::GetTempSensorConfig, 4, field);
}
template <class T>
Read Date(T* DateLanguageFields::*field) {
    return Field<std::string_view>(CLxRegistry::GetDateLanguageConfig, "English", field);
}
template <class T>
Read Single(bool (*get)(T&)) {
    return Into<T>(get);
}

class Configuration : public testing::Test {
protected:
    platform::TestRoot m_root;
};

TEST_F(Configuration, EveryValueIsReadFromItsPlace) {
    using Stored = std::variant<uint32_t, const char*>;
    const struct {
        const char* key;
        const char* name;
        Read read;
        std::vector<std::pair<Stored, const char*>> cases;  // what is stored, what is read
    } values[] = {
        {"Signs\\North", "Rows", Sign(&SignConfigFields::rows), {{96u, "96"}}},
        {"Signs\\North", "Cols", Sign(&SignConfigFields::columns), {{160u, "160"}}},
        {"Signs\\North", "Color_Tech", Sign(&SignConfigFields::color), {{15u, "15"}, {16u, "0"}, {~0u, "0"}}},
        {"Signs\\North", "Pixel_Tech", Sign(&SignConfigFields::pixelTech), {{0u, "1"}, {3u, "3"}, {4u, "1"}}},
        {"Signs\\North", "Device", Sign(&SignConfigFields::device), {{"\\\\.\\Mavec_0", "\\\\.\\Mavec_0"}}},
        {"Signs\\North", "EpldFile", Sign(&SignConfigFields::epldFile), {{"a.rbf", "a.rbf"}}},
        {"Signs\\North", "DODE_TYPE", Sign(&SignConfigFields::dodeType), {{3u, "3"}}},
        {"Signs\\North", "Outputs", Sign(&SignConfigFields::outputs), {{4u, "4"}}},
        {"Signs\\North", "FirstOutput", Sign(&SignConfigFields::firstOutput), {{2u, "2"}}},
        {"Signs\\North", "Orientation", Sign(&SignConfigFields::orientation), {{2u, "2"}, {3u, "0"}}},

        {"Signs\\North", "Sign_Number", Adv(&AdvSignConfigFields::signNumber), {{24u, "24"}}},
        {"Signs\\North", "RTDInput", Adv(&AdvSignConfigFields::rtdInput), {{16u, "16"}}},
        {"Signs\\North", "Buffer_Frames", Adv(&AdvSignConfigFields::bufferFrames), {{100u, "100"}}},
        {"Signs\\North", "Default_Seq", Adv(&AdvSignConfigFields::defaultSequence), {{"a.SQX", "a.SQX"}}},
        {"Signs\\North", "Power_Fail_State", Adv(&AdvSignConfigFields::powerFailState), {{0u, "0"}, {5u, "1"}}},
        {"Signs\\North", "Power_Fail_Schedule", Adv(&AdvSignConfigFields::powerFailSchedule), {{"a.SDX", "a.SDX"}}},
        {"Signs\\North", "Power_Fail_Sequence", Adv(&AdvSignConfigFields::powerFailSequence), {{"", ""}, {"b", "b"}}},
        {"Signs\\North", "Power_Fail_Seq_Mode", Adv(&AdvSignConfigFields::powerFailMode), {{12u, "12"}, {13u, "1"}}},
        {"Signs\\North", "Power_Fail_Seq_Cnt", Adv(&AdvSignConfigFields::powerFailCount), {{3u, "3"}}},
        {"Signs\\North", "RAVEX_Port", Adv(&AdvSignConfigFields::ravexPort), {{"COM3", "COM3"}}},
        {"Signs\\North", "Run_Time_Logging", Adv(&AdvSignConfigFields::runTimeLogging), {{1u, "1"}}},
        {"Signs\\North", "Preview", Adv(&AdvSignConfigFields::preview), {{1u, "1"}}},

        {"Signs\\North", "RAVEX_Port", Ravex(&SignRavexFields::port), {{"COM3", "COM3"}}},
        {"Signs\\North", "DimmingGamma", Ravex(&SignRavexFields::dimmingGamma), {{7u, "1"}, {0u, "0"}}},
        {"Signs\\North", "DimmingGammaSunny", Ravex(&SignRavexFields::sunny), {{24u, "24"}, {~0u, "-1"}}},
        {"Signs\\North", "DimmingGammaCloudy", Ravex(&SignRavexFields::cloudy), {{25u, "25"}}},
        {"Signs\\North", "DimmingGammaDuskDawn", Ravex(&SignRavexFields::duskDawn), {{27u, "27"}}},
        {"Signs\\North", "DimmingGammaNight", Ravex(&SignRavexFields::night), {{28u, "28"}}},

        {"RTD\\Input12", "Name", Input(&InputFields::name), {{"Clock", "Clock"}}},
        {"RTD\\Input12", "Source_Type", Input(&InputFields::sourceType), {{1u, "1"}}},
        {"RTD\\Input12", "Source", Input(&InputFields::source), {{"COM2", "COM2"}}},
        {"RTD\\Input12", "Source_Protocol", Input(&InputFields::protocol), {{2u, "2"}}},
        {"RTD\\Input12", "Size", Input(&InputFields::size), {{31u, "32"}, {65536u, "65536"}, {65537u, "65536"}}},
        {"RTD\\Input12", "Baud_Rate", Input(&InputFields::baudRate), {{9600u, "9600"}}},
        {"RTD\\Input12", "Parity", Input(&InputFields::parity), {{"Even", "Even"}}},
        {"RTD\\Input12", "Data_Bits", Input(&InputFields::dataBits), {{7u, "7"}}},
        {"RTD\\Input12", "Default_Input_Tpl", Input(&InputFields::defaultTemplate), {{"a.itf", "a.itf"}}},

        {"TXD\\Output8", "Name", Output(&OutputFields::name), {{"Chime", "Chime"}}},
        {"TXD\\Output8", "Source_Type", Output(&OutputFields::sourceType), {{1u, "1"}}},
        {"TXD\\Output8", "Source", Output(&OutputFields::source), {{"COM4", "COM4"}}},
        {"TXD\\Output8", "Source_Protocol", Output(&OutputFields::protocol), {{1u, "1"}}},
        {"TXD\\Output8", "Baud_Rate", Output(&OutputFields::baudRate), {{300u, "300"}}},
        {"TXD\\Output8", "Parity", Output(&OutputFields::parity), {{"Odd", "Odd"}}},
        {"TXD\\Output8", "Data_Bits", Output(&OutputFields::dataBits), {{8u, "8"}}},

        {"Temp Sensor\\Sensor4", "OffsetFreq", Sensor(&TempSensorFields::offset), {{~9u, "-10"}}},
        {"Temp Sensor\\Sensor4", "OffsetFreq", Sensor(&TempSensorFields::fahrenheit), {{~9u, "-2"}}},
        {"Temp Sensor\\Sensor4", "OffsetFreq", Sensor(&TempSensorFields::celsius), {{~9u, "-1.11111111111111"}}},

        {"Date Names\\English", "Lang_ID", Date(&DateLanguageFields::languageId), {{0x409u, "1033"}}},

        {"File Locations", "DataPath", Single(CLxRegistry::GetDataPath), {{"C:\\A\\", "C:\\A"}, {"", ""}}},
        {"File Locations", "ExePath", Single(CLxRegistry::GetExePath), {{"C:\\A\\\\", "C:\\A\\"}, {"C:\\A", "C:\\A"}}},
        {"Grouping", "ControlPort", Single(CLxRegistry::GetGroupingControlPort), {{7000u, "7000"}}},
        {"Grouping", "MulticastAddr", Single(CLxRegistry::GetGroupingMulticastAddr), {{"225.6.7.8", "225.6.7.8"}}},
        {"Grouping", "Database", Single(CLxRegistry::GetGroupingDatabaseName), {{"a.mdb", "a.mdb"}}},
    };
    for (auto& value : values) {
        SCOPED_TRACE(std::string(value.key) + " " + value.name);
        std::string shown;
        const bool isNumber = value.cases[0].first.index() == 0;
        const char* untouched = isNumber ? "0" : "";
        EXPECT_FALSE(value.read(shown));
        EXPECT_EQ(shown, untouched);

        SettingsKey key = Make(value.key);
        if (std::string_view(value.key) == "File Locations") untouched = "C:\\ORVID";
        EXPECT_FALSE(value.read(shown));
        EXPECT_EQ(shown, untouched);
        isNumber ? key.SetText(value.name, "5") : key.SetNumber(value.name, 5);
        EXPECT_FALSE(value.read(shown));
        EXPECT_EQ(shown, untouched);

        for (auto& [stored, expected] : value.cases) {
            if (auto number = std::get_if<uint32_t>(&stored)) key.SetNumber(value.name, *number);
            if (auto text = std::get_if<const char*>(&stored)) key.SetText(value.name, *text);
            EXPECT_TRUE(value.read(shown));
            EXPECT_EQ(shown, expected);
        }
        key.DeleteTree();
    }
}

TEST_F(Configuration, SomeValuesMayBeMissing) {
    SettingsKey sign = Make("Signs\\North"), input = Make("RTD\\Input1");
    uint32_t rate = 30, size = 8;
    EXPECT_TRUE(CLxRegistry::GetAdvSignConfig("North", {.maxFrameRate = &rate}));
    EXPECT_EQ(rate, 30u);
    sign.SetNumber("MaxFrameRate", 60);
    EXPECT_TRUE(CLxRegistry::GetAdvSignConfig("North", {.maxFrameRate = &rate}));
    EXPECT_EQ(rate, 60u);

    bool isTextFile = true;
    EXPECT_TRUE(CLxRegistry::GetInputParams(1, {.textFile = &isTextFile, .lineSize = &size, .tabSize = &size}));
    EXPECT_FALSE(isTextFile);
    input.SetNumber("Text_File", 2);
    EXPECT_TRUE(CLxRegistry::GetInputParams(1, {.lineSize = &size}));
    EXPECT_FALSE(CLxRegistry::GetInputParams(1, {.textFile = &isTextFile, .lineSize = &size}));
    EXPECT_TRUE(isTextFile);
    EXPECT_EQ(size, 8u);
    input.SetNumber("Line_Size", 80);
    EXPECT_TRUE(CLxRegistry::GetInputParams(1, {.textFile = &isTextFile, .lineSize = &size}));
    EXPECT_EQ(size, 80u);

    // A sensor needs its offset.
    SettingsKey sensor = Make("Temp Sensor\\Sensor1");
    sensor.SetText("Device", "\\\\.\\Mavec_0");
    std::string device;
    EXPECT_FALSE(CLxRegistry::GetTempSensorConfig(1, {.device = &device}));
    EXPECT_EQ(device, "\\\\.\\Mavec_0");
    sensor.SetNumber("OffsetFreq", 0);
    EXPECT_TRUE(CLxRegistry::GetTempSensorConfig(1, {.device = &device}));

    // The rest is read beside a missing value.
    sign.SetNumber("Rows", 7);
    uint32_t rows = 0, columns = 16;
    EXPECT_FALSE(CLxRegistry::GetSignConfig("North", {.rows = &rows, .columns = &columns}));
    EXPECT_EQ(rows, 7u);
    EXPECT_EQ(columns, 16u);
}

TEST_F(Configuration, ListsOfRowsFitTheirReader) {
    SettingsKey sign = Make("Signs\\North");
    uint32_t rows[10], columns[3] = {9, 9, 9};
    sign.SetText("RowList", "1, 2,3 4,,5 6x y 8 9 10 11");
    EXPECT_FALSE(CLxRegistry::GetSignConfigEx("North", {.rowList = rows, .columnList = columns}));
    EXPECT_THAT(rows, ElementsAre(1, 2, 3, 4, 5, 6, 0, 8, 9, 10));
    EXPECT_THAT(columns, ElementsAre(9, 9, 9));

    sign.SetText("RowList", "16, 8");
    sign.SetText("ColList", "");
    EXPECT_TRUE(CLxRegistry::GetSignConfig("North", {.rowList = rows, .columnList = columns}));
    EXPECT_THAT(rows, ElementsAre(16, 8, 0, 0, 0, 0, 0, 0, 9, 10));
    EXPECT_THAT(columns, ElementsAre(9, 9, 9));
    EXPECT_TRUE(CLxRegistry::GetSignConfigEx("North", {.columnList = columns}));
    EXPECT_THAT(columns, ElementsAre(0, 0, 0));
}

TEST_F(Configuration, DimmingIsALetterALevelAndAnOffset) {
    const struct {
        const char* stored;
        int mode, level, offset;
    } cases[] = {{"D,0,0", 0, 0, 0}, {"b", 1, 255, 0},       {"photocell, 128 -12", 2, 128, -12},
                 {"R 1", 3, 1, 0},   {"S,,300,5", 4, 44, 5}, {"M", 5, 255, 0},
                 {"x,1", 0, 1, 0},   {"", 0, 255, 0}};
    tag_LX_SIGN_DIM_MODE mode = LX_DIM_SCHEDULED;
    uint8_t level = 3;
    int offset = 2;
    SettingsKey sign = Make("Signs\\North");
    EXPECT_FALSE(CLxRegistry::GetSignDimming("North", mode, level, offset));
    EXPECT_EQ(level, 3);
    for (auto& c : cases) {
        sign.SetText("DimmingData", c.stored);
        EXPECT_TRUE(CLxRegistry::GetSignDimming("North", mode, level, offset)) << c.stored;
        EXPECT_THAT((std::array<int, 3>{mode, level, offset}), ElementsAre(c.mode, c.level, c.offset)) << c.stored;
    }
}

TEST_F(Configuration, WindowsMayBeginOutsideTheirSign) {
    std::string shown;
    int row = 5, column = 5;
    bool isEnabled = false;
    SettingsKey window = Make("Signs\\North\\Window16");
    Make("Signs\\North\\Window17").SetText("Position", "1, 1");
    window.SetText("Sign", "Clock");
    window.SetNumber("Enabled", 1);
    EXPECT_FALSE(CLxRegistry::GetSignWindow("North", 16, shown, row, column, isEnabled));
    EXPECT_TRUE(isEnabled);
    EXPECT_EQ(row, 5);
    window.SetText("Position", "-7, 9");
    EXPECT_TRUE(CLxRegistry::GetSignWindow("North", 16, shown, row, column, isEnabled));
    EXPECT_EQ(shown, "Clock");
    EXPECT_EQ(row, -7);
    EXPECT_EQ(column, 9);
    for (int number : {0, 15, 17}) {
        EXPECT_FALSE(CLxRegistry::GetSignWindow("North", number, shown, row, column, isEnabled));
    }
}

TEST_F(Configuration, TheLocalServiceComesFirst) {
    std::vector<std::string> names = {"kept"};
    EXPECT_FALSE(CLxRegistry::GetRegistryServices(names));
    EXPECT_FALSE(CLxRegistry::GetRegistryServers(names));
    EXPECT_THAT(names, ElementsAre("kept"));

    for (const char* name : {"Arena", "local", "West"})
        Make(std::string("Sign Control\\Services\\Local Network\\") + name);
    Make("Sign Control\\Services\\Dial-up\\East");
    EXPECT_TRUE(CLxRegistry::GetRegistryServices(names, ""));
    EXPECT_THAT(names, ElementsAre("Local", "Arena", "West"));
    EXPECT_TRUE(CLxRegistry::GetRegistryServices(names, "Dial-up"));
    EXPECT_THAT(names, ElementsAre("East"));

    EXPECT_FALSE(CLxRegistry::GetRegistryServers(names));
    EXPECT_THAT(names, IsEmpty());
    EXPECT_TRUE(CLxRegistry::SetRegistryServers("C:\\Orvid\\Data\n\n\\\\north\\data"));
    EXPECT_TRUE(CLxRegistry::GetRegistryServers(names, "", ""));
    EXPECT_THAT(names, ElementsAre("C:\\Orvid\\Data", "\\\\north\\data"));
    EXPECT_TRUE(CLxRegistry::SetRegistryServers(names, "East", "Dial-up"));
    EXPECT_EQ(Make("Sign Control\\Services\\Dial-up\\East").GetText("Servers"), "C:\\Orvid\\Data\n\\\\north\\data\n");
}

TEST_F(Configuration, CardsAreFoundByTheirDriver) {
    const std::string drivers = "SYSTEM\\CurrentControlSet\\Services\\";
    auto card = [&](const char* path) { return *SettingsKey::Create(Hive::Machine, drivers + path + "\\Parameters"); };
    card("Mavec\\Mavec_0").SetNumber("SlotNumber", 0);
    SettingsKey sepra = card("Sepra\\Sepra_1");
    sepra.SetNumber("MemoryAddress", 0xCF000);
    card("Tolan\\Tolan0_0").SetNumber("SlotNumber", 0);
    SettingsKey::Create(Hive::Machine, drivers + "Mavec\\Enum");

    std::vector<std::string> cards;
    EXPECT_TRUE(CLxRegistry::GetDriverList("Mavec", cards));
    EXPECT_THAT(cards, ElementsAre("Mavec_0"));
    int index = 0;
    uint32_t address = 0;
    EXPECT_TRUE(CLxRegistry::GetDriverConfig("Mavec_0", index));
    EXPECT_EQ(index, 1);
    EXPECT_TRUE(CLxRegistry::GetDriverConfig("Sepra_1", index, &address));
    EXPECT_EQ(index, 5);
    EXPECT_EQ(address, 0xCF000u);
    for (uint32_t elsewhere : {0xD1000, 0}) {
        sepra.SetNumber("MemoryAddress", elsewhere);
        EXPECT_TRUE(CLxRegistry::GetDriverConfig("Sepra_1", index, &address));
        EXPECT_EQ(index, 5);
        EXPECT_EQ(address, elsewhere);
    }
    for (const char* name : {"Mavec_1", "Tolan0_0", "mavec_0"}) EXPECT_FALSE(CLxRegistry::GetDriverConfig(name, index));
}

TEST_F(Configuration, DatesHaveNamesInEachLanguage) {
    SettingsKey english = Make("Date Names\\English");
    Make("Date Names\\Deutsch");
    for (int i = 1; i <= 12; ++i) english.SetText(platform::Format("Month%d", i), platform::Format("month %d", i));
    english.SetText("Month_Abbr12", "Dec");
    english.SetText("DOW7", "Saturday");
    english.SetText("DOW_Abbr1", "Sun");
    std::vector<std::string> languages;
    EXPECT_TRUE(CLxRegistry::GetLanguageList(languages));
    EXPECT_THAT(languages, ElementsAre("Deutsch", "English"));

    std::array<std::string, 12> months, shortMonths = {"Jan"};
    std::array<std::string, 7> days, shortDays;
    EXPECT_TRUE(CLxRegistry::GetDateLanguageConfig("English", {.months = &months}));
    EXPECT_EQ(months[0], "month 1");
    EXPECT_EQ(months[11], "month 12");
    EXPECT_FALSE(CLxRegistry::GetDateLanguageConfig(
        "English", {.monthAbbreviations = &shortMonths, .weekdays = &days, .weekdayAbbreviations = &shortDays}));
    EXPECT_EQ(shortMonths[0] + shortMonths[11] + days[6] + shortDays[0], "JanDecSaturdaySun");
}

TEST_F(Configuration, PortsAreFreeUnlessAnInputAnOutputOrASignUsesThem) {
    std::vector<std::string> ofMachine;
    CLxRegistry::GetSystemCommPort(ofMachine);
    SettingsKey map = *SettingsKey::Create(Hive::Machine, "HARDWARE\\DEVICEMAP\\SERIALCOMM");
    for (const char* port : {"LPT1", "COM106", "COM102", "COM103", "COM104", "COM105", "COM99"}) {
        std::string device = m_root.Folder() / port;
        std::ofstream(device) << "a line";
        map.SetText(device, port);
    }
    const uint32_t inputTypes[] = {kSerialSource, 3};
    for (int i = 0; i < 2; ++i) {
        SettingsKey input = Make(platform::Format("RTD\\Input%d", 15 + i));
        input.SetNumber("Source_Type", inputTypes[i]);
        input.SetText("Source", i == 0 ? "COM103" : "COM102");
    }
    SettingsKey output = Make("TXD\\Output8");
    output.SetNumber("Source_Type", kSerialSource);
    output.SetText("Source", "COM104");
    Make("Signs\\North").SetText("RAVEX_Port", "");
    Make("Signs\\South").SetText("RAVEX_Port", "COM105");

    const struct {
        const char* kept;
        std::vector<std::string> ports;
    } cases[] = {{"", {"", "COM99", "COM102", "COM106", "LPT1"}},
                 {"com103", {"", "COM99", "COM102", "COM103", "COM106", "LPT1"}},
                 {"COM104", {"", "COM99", "COM102", "COM104", "COM106", "LPT1"}},
                 {"COM105", {"", "COM99", "COM102", "COM105", "COM106", "LPT1"}}};
    for (auto& c : cases) {
        std::vector<std::string> ports = {""};
        EXPECT_EQ(LxGetAvailableComPorts(ports, c.kept), c.ports.size() + ofMachine.size());
        std::erase_if(ports, [&](const std::string& port) { return std::ranges::count(ofMachine, port) > 0; });
        EXPECT_EQ(ports, c.ports);
    }
}

TEST_F(Configuration, OneProcessReadsWhatAnotherHasWritten) {
    std::array<platform::FontRecord, 16> fonts;
    for (int i = 0; i < 16; ++i) fonts[i].height = -i;
    const std::vector<std::string> files = {"C:\\b.CPX", "C:\\a.CPX"};
    Make("Drive_Mapping").SetText("C", "C:\\Old");
    Make("Drive_Mapping").SetText("D", "C:\\Stays");
    CLxRegistry::SetActiveCRtdFiles(std::vector<std::string>(5, "old"));
    CLxRegistry::SetPreviewOptions("old", "North", LX_PLAY_CONTINUOUS, 4);

    platform::OtherProcess writer([&] {
        std::string name = "Clock", source = "COM2", parity = "Even", inputTemplate = "a.itf";
        int type = kSerialSource, protocol = 2, baud = 9600, bits = 7;
        uint32_t size = 5, line = 80, tab = 4;
        bool isTextFile = true;
        return CLxRegistry::SetInputParams(1, {&name, &type, &source, &protocol, &size, &baud, &parity, &bits,
                                               &inputTemplate, &isTextFile, &line, &tab}) &&
               size == 32 && CLxRegistry::SetSignControlCurrent("Local", "North") &&
               CLxRegistry::SetPreviewOptions("new", {}, LX_PLAY_SEL_FRAME) &&
               CLxRegistry::SetRxViewableArea("wide", 1, 2, 3, 4) && CLxRegistry::SetRxWindow("wide", 5, 6, 7, 8) &&
               CLxRegistry::SetRxColorSettings("warm", 9, 10, 11, 12) && CLxRegistry::SetGroupingControlPort(7000) &&
               CLxRegistry::SetGroupingMulticastAddr("225.6.7.8") && CLxRegistry::SetGroupingDatabaseName("a.mdb") &&
               CLxRegistry::SetDefaultDataFonts(fonts) && CLxRegistry::SetActiveCRtdFiles(files) &&
               CLxRegistry::SetDriveConversions(std::vector<std::string>{"C:\\A", "", ""});
    });
    ASSERT_EQ(writer.Result(), 1);

    std::string name, source, parity, inputTemplate;
    int type, protocol, baud, bits;
    uint32_t size, line, tab;
    bool isTextFile;
    EXPECT_TRUE(CLxRegistry::GetInputParams(
        1, {&name, &type, &source, &protocol, &size, &baud, &parity, &bits, &inputTemplate, &isTextFile, &line, &tab}));
    EXPECT_EQ(name + source + parity + inputTemplate, "ClockCOM2Evena.itf");
    EXPECT_THAT((std::array<int, 8>{type, protocol, baud, bits, int(size), int(line), int(tab), isTextFile}),
                ElementsAre(1, 2, 9600, 7, 32, 80, 4, 1));

    std::string service, sign, file;
    EXPECT_TRUE(CLxRegistry::GetSignControlCurrent(service, sign));
    EXPECT_EQ(service + sign, "LocalNorth");
    tag_LX_PLAY_SEQ_MODE mode;
    uint32_t n[12];
    EXPECT_TRUE(CLxRegistry::GetPreviewOptions(file, {&sign, &mode, &n[0]}));
    EXPECT_EQ(file + sign, "newNorth");
    EXPECT_EQ(mode, LX_PLAY_SEL_FRAME);
    EXPECT_EQ(n[0], 4u);

    EXPECT_TRUE(CLxRegistry::GetRxViewableArea("wide", n[0], n[1], n[2], n[3]));
    EXPECT_TRUE(CLxRegistry::GetRxWindow("wide", n[4], n[5], n[6], n[7]));
    EXPECT_TRUE(CLxRegistry::GetRxColorSettings("warm", n[8], n[9], n[10], n[11]));
    EXPECT_THAT(n, ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12));
    EXPECT_FALSE(CLxRegistry::GetRxWindow("warm", n[4], n[5], n[6], n[7]));
    EXPECT_EQ(Make("LXRXR\\Window Settings\\wide", Hive::User).GetNumber("View Area Height"), 3u);
    EXPECT_EQ(Make("LXRXR\\Window Settings\\wide", Hive::User).GetNumber("Source Window Left"), 7u);

    std::array<platform::FontRecord, 16> readFonts;
    EXPECT_TRUE(CLxRegistry::GetDefaultDataFonts(readFonts));
    EXPECT_EQ(readFonts, fonts);
    std::vector<std::string> readFiles;
    EXPECT_TRUE(CLxRegistry::GetActiveCRtdFiles(readFiles));
    EXPECT_EQ(readFiles, files);
    std::array<std::string, 26> drives;
    EXPECT_TRUE(CLxRegistry::GetDriveConversions(drives));
    EXPECT_THAT(std::vector(drives.begin(), drives.begin() + 5), ElementsAre("C:\\A", "", "", "C:\\Stays", ""));
}

}  // namespace
