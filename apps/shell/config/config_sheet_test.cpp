#include "apps/shell/config/config_sheet.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTest>
#include <filesystem>
#include <fstream>
#include <numeric>

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include "apps/shell/config/advanced_page.h"
#include "apps/shell/config/config_files.h"
#include "apps/shell/config/config_report.h"
#include "apps/shell/config/data_ports_pages.h"
#include "apps/shell/config/download_files.h"
#include "apps/shell/config/drive_conversions_page.h"
#include "apps/shell/config/drivers_page.h"
#include "apps/shell/config/file_paths_page.h"
#include "apps/shell/config/file_servers_page.h"
#include "apps/shell/config/grouping_page.h"
#include "apps/shell/config/languages_page.h"
#include "apps/shell/config/mirrors_page.h"
#include "apps/shell/config/output_page.h"
#include "apps/shell/config/phone_entry_dialog.h"
#include "apps/shell/config/port_dialogs.h"
#include "apps/shell/config/sensors_page.h"
#include "apps/shell/config/sign_page.h"
#include "apps/shell/config/sign_services_page.h"
#include "apps/shell/config/sign_sheet.h"
#include "apps/shell/config/signs_page.h"
#include "apps/shell/config/video_link_page.h"
#include "apps/shell/config/windows_page.h"
#include "apps/shell/text_report.h"
#include "libs/datafile/registry.h"
#include "libs/mirror/agreed_mirrors.h"
#include "platform/base/root.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/link/machines.h"
#include "platform/service/dial_up.h"
#include "platform/service/phone_book.h"
#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace shell {
namespace {

using namespace platform;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

constexpr char kKey[] = "Software\\Tavrion\\Orvid";

void Choose(const QWidget& window, int number, std::string_view text) {
    auto* choice = Control<QComboBox>(window, number);
    const int row = choice->findText(ToQt(text));
    ASSERT_GE(row, 0) << text;
    choice->setCurrentIndex(row);
}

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
        CLxRegistry::SetSignConfig("North", {.rows = 64,
                                             .columns = 256,
                                             .color = LX_RGB16M,
                                             .pixelTech = LX_LED,
                                             .device = "\\\\.\\Mavec_3",
                                             .epldFile = "RGBP24c.mav",
                                             .dodeType = 3});
        MakeFolder("C:\\Orvid");
        WriteWhole("C:\\Orvid\\RGBP24c.mav", "");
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
        drives[6] = "E:\\Removed";
        CLxRegistry::SetDriveConversions(drives);
    }

    TestRoot root;
    Answers answers;
};

TEST_F(Configuration, PagesThatAreOnlyLookedAtChangeNothing) {
    FillSettings();
    const auto before = ExportSettings(Hive::Machine, kKey);
    ConfigSheet sheet(nullptr);
    sheet.show();
    for (int page = 0; page < sheet.PageCount(); ++page) {
        EXPECT_TRUE(sheet.SetActive(page));
        SavePicture(sheet, "config_" + std::to_string(page));
    }
    Click(sheet, kOk.number);

    SignSheet sign("North", nullptr);
    sign.show();
    for (int page : {SignSheet::kSignPage, SignSheet::kFirstOutputPage, SignSheet::kVideoLinkPage,
                     SignSheet::kAdvancedPage, SignSheet::kWindowsPage}) {
        EXPECT_TRUE(sign.SetActive(page));
        SavePicture(sign, "sign_" + std::to_string(page));
    }
    Click(sign, kOk.number);
    EXPECT_FALSE(sign.isVisible());

    InputSettings input;
    CLxRegistry::GetInputParams(5, input);
    InNextDialog([](QDialog& dialog) {
        SavePicture(dialog, "input");
        Click(dialog, kOk.number);
    });
    EXPECT_TRUE(EditInput(5, input, nullptr));
    CLxRegistry::SetInputParams(5, input);

    EXPECT_EQ(ExportSettings(Hive::Machine, kKey), before);
    EXPECT_THAT(answers.Texts(), ElementsAre());
}

TEST_F(Configuration, ASignIsAddedWithItsCard) {
    ConfigSheet sheet(nullptr);
    sheet.show();
    const auto page = [&](int index) -> QWidget& {
        EXPECT_TRUE(sheet.SetActive(index));
        return *sheet.ActivePage();
    };
    InNextDialog([](QDialog& dialog) {
        Choose(dialog, DriversPage::kBoard, "3");
        SavePicture(dialog, "driver");
        Click(dialog, kOk.number);
    });
    Click(page(3), DriversPage::kAddMavec);

    InNextDialog([](QDialog& dialog) {
        Type(dialog, 1001, "  North ");
        InNextDialog([](QDialog& dialog) {
            auto& sign = dynamic_cast<SignSheet&>(dialog);
            QWidget& first = *sign.ActivePage();
            Type(first, SignPage::kRows, "60");
            Type(first, SignPage::kColumns, "256");
            Choose(first, SignPage::kColors, "RGB LED 16 Million Shades (DIB)");
            Choose(first, SignPage::kDevice, "\\\\.\\Mavec_0");
            sign.SetActive(SignSheet::kFirstOutputPage);
            InNextDialog([](QDialog& sizes) { Click(sizes, kOk.number); });
            Click(*sign.ActivePage(), OutputPage::kAutoSet);
            sign.SetActive(SignSheet::kAdvancedPage);
            Type(*sign.ActivePage(), AdvancedPage::kSignNumber, "7");
            Choose(*sign.ActivePage(), AdvancedPage::kPlayMode, "Continuous");
            sign.SetActive(SignSheet::kWindowsPage);
            Click(dialog, kOk.number);
        });
        Click(dialog, kOk.number);
    });
    Click(page(4), SignsPage::kAdd);
    EXPECT_TRUE(sheet.IsServiceOutdated());

    SignSettings sign;
    ASSERT_TRUE(CLxRegistry::GetSignConfig("North", sign));
    EXPECT_EQ(sign.rows, 64u);
    EXPECT_EQ(sign.columns, 256u);
    EXPECT_EQ(sign.color, LX_RGB16MB);
    EXPECT_EQ(sign.pixelTech, LX_LED);
    EXPECT_EQ(sign.device, "\\\\.\\Mavec_0");
    EXPECT_EQ(sign.epldFile, "RGBB24a.mav");
    EXPECT_EQ(sign.dodeType, 3u);
    SignOutputSettings output;
    CLxRegistry::GetSignOutput("North", 1, output);
    EXPECT_EQ(output.rowList[0], 48u);
    EXPECT_EQ(output.rowList[1], 16u);
    EXPECT_EQ(output.columnList[0], 256u);
    SignPlaySettings play;
    CLxRegistry::GetAdvSignConfig("North", play);
    EXPECT_EQ(play.signNumber, 7u);
    EXPECT_EQ(play.powerFailMode, LX_PLAY_CONTINUOUS);
    DriverSettings driver;
    CLxRegistry::GetDriverConfig("Mavec_0", driver);
    EXPECT_EQ(driver.board, 3);
    EXPECT_EQ(driver.dmaBufferSize, 64u * 256 * 3) << "a picture of the sign has to fit";

    Click(page(3), DriversPage::kDelete);
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("This driver is in use!")));
}

TEST_F(Configuration, ASignKeepsWhatWasPlayedWhileItWasSetUp) {
    CLxRegistry::SetSignConfig("Main", {});
    SignPlaySettings play{.defaultSequence = "C:\\Old.SQX", .powerFailSequence = "C:\\Old.SQX"};
    CLxRegistry::SetAdvSignConfig("Main", play);
    SignSheet sign("Main", nullptr);
    sign.show();
    sign.SetActive(SignSheet::kAdvancedPage);
    Type(*sign.ActivePage(), AdvancedPage::kSignNumber, "7");
    Type(*sign.ActivePage(), AdvancedPage::kDefaultSequence, "C:\\Chosen.SQX");
    play.defaultSequence = play.powerFailSequence = "C:\\New.SQX";
    play.powerFailMode = LX_PLAY_NUM_TIMES;
    CLxRegistry::SetAdvSignConfig("Main", play);
    Click(sign, kOk.number);
    CLxRegistry::GetAdvSignConfig("Main", play);
    EXPECT_EQ(play.signNumber, 7u);
    EXPECT_EQ(play.defaultSequence, "C:\\Chosen.SQX");
    EXPECT_EQ(play.powerFailSequence, "C:\\New.SQX");
    EXPECT_EQ(play.powerFailMode, LX_PLAY_NUM_TIMES);
}

// Two administrators have the same pages open.
TEST_F(Configuration, KeepsWhatOthersHaveStoredMeanwhile) {
    CLxRegistry::SetRegistryServers("C:\\Data\n");
    FileServersPage serversOfBoth[2];
    for (const int i : {0, 1}) {
        InNextDialog([i](QDialog& dialog) {
            Type(dialog, 1001, i ? "E:\\Second" : "D:\\First");
            Click(dialog, kOk.number);
        });
        Click(serversOfBoth[i], FileServersPage::kAdd);
    }
    std::vector<std::string> servers;
    CLxRegistry::GetRegistryServers(servers);
    EXPECT_THAT(servers, ElementsAre("C:\\Data", "D:\\First", "E:\\Second"));

    DriveConversionsPage drivesOfBoth[2];
    for (const int i : {0, 1}) {
        InNextDialog([i](QDialog& dialog) {
            Type(dialog, DriveConversionsPage::kLetter, i ? "Q" : "P");
            Choose(dialog, DriveConversionsPage::kServer, "C:\\Data");
            Click(dialog, kOk.number);
        });
        Click(drivesOfBoth[i], DriveConversionsPage::kAdd);
    }
    std::array<std::string, 26> drives;
    CLxRegistry::GetDriveConversions(drives);
    EXPECT_EQ(drives['P' - 'A'] + drives['Q' - 'A'], "C:\\DataC:\\Data");

    InputsPage inputs;
    CLxRegistry::SetInputParams(1, {.name = "Scores", .sourceType = 5});
    const auto rename = [&](const std::function<void()>& meanwhile) {
        InNextDialog([&](QDialog& dialog) {
            EXPECT_FALSE(Control<QLineEdit>(dialog, kPortName)->text().isEmpty()) << "it was stored after the page";
            Type(dialog, kPortName, "Clock");
            meanwhile();
            Click(dialog, kOk.number);
        });
        const Answers no({PromptAnswer::No});
        Click(inputs, InputsPage::kEdit);
        InputSettings input;
        CLxRegistry::GetInputParams(1, input);
        EXPECT_EQ(input.sourceType, 5);
        return input.name + (no.Texts().empty() ? "" : ", asked");
    };
    EXPECT_EQ(rename([] { CLxRegistry::SetInputParams(1, {.name = "Laps", .sourceType = 5}); }), "Laps, asked");
    EXPECT_EQ(rename([] {}), "Clock");
}

TEST_F(Configuration, ASignKeepsWhatOthersHaveSetUpMeanwhile) {
    CLxRegistry::SetSignConfig("Main", {.rows = 64, .columns = 128, .dodeType = 1});
    const auto edit = [](int page, int control, const char* typed, uint32_t meanwhile) {
        SignSheet sheet("Main", nullptr);
        sheet.show();
        sheet.SetActive(page);
        Type(*sheet.ActivePage(), control, typed);
        CLxRegistry::SetSignConfig("Main", {.rows = meanwhile, .columns = 128, .dodeType = 1});
        const Answers no({PromptAnswer::No});
        Click(sheet, kOk.number);
        EXPECT_EQ(sheet.isVisible(), !no.Texts().empty());
        SignSettings sign;
        CLxRegistry::GetSignConfig("Main", sign);
        EXPECT_EQ(sign.rows, meanwhile);
        return no.Texts().size();
    };
    EXPECT_EQ(edit(SignSheet::kAdvancedPage, AdvancedPage::kSignNumber, "7", 32), 0u);
    EXPECT_EQ(edit(SignSheet::kSignPage, SignPage::kColumns, "256", 16), 1u) << "it may replace the other sign";
    SignPlaySettings play;
    CLxRegistry::GetAdvSignConfig("Main", play);
    EXPECT_EQ(play.signNumber, 7u);

    for (const auto& [answer, stays] : {std::pair(PromptAnswer::No, 9u), {PromptAnswer::Yes, 8u}}) {
        CLxRegistry::SetAdvSignConfig("Main", {.signNumber = 7});
        SignSheet sheet("Main", nullptr);
        sheet.show();
        sheet.SetActive(SignSheet::kAdvancedPage);
        Type(*sheet.ActivePage(), AdvancedPage::kSignNumber, "8");
        CLxRegistry::SetAdvSignConfig("Main", {.signNumber = 9, .rtdInput = 3});
        const Answers answers({answer});
        Click(sheet, kOk.number);
        CLxRegistry::GetAdvSignConfig("Main", play);
        EXPECT_EQ(answers.Texts().size(), 1u);
        EXPECT_EQ(play.signNumber, stays);
        EXPECT_EQ(play.rtdInput, 3u) << "only one of them has changed it";
    }
}

TEST_F(Configuration, ASignThatWasStoppedStaysSoUntilASequenceIsChosen) {
    CLxRegistry::SetSignConfig("Main", {});
    CLxRegistry::SetAdvSignConfig("Main", {.powerFailMode = LX_PLAY_STOP});
    for (const char* const chosen : {"", "C:\\New.SQX"}) {
        SignSheet sign("Main", nullptr);
        sign.show();
        sign.SetActive(SignSheet::kAdvancedPage);
        Type(*sign.ActivePage(), AdvancedPage::kSequence, chosen);
        Click(sign, kOk.number);
        SignPlaySettings play;
        CLxRegistry::GetAdvSignConfig("Main", play);
        EXPECT_EQ(play.powerFailMode, *chosen ? LX_PLAY_CONTINUOUS : LX_PLAY_STOP);
    }
}

TEST_F(Configuration, ASignWithoutAColorIsMonochrome) {
    CLxRegistry::SetDriverConfig("Mavec_0", {.board = 1});
    SignSheet sheet("North", nullptr);
    sheet.show();
    Choose(*sheet.ActivePage(), SignPage::kDevice, "\\\\.\\Mavec_0");
    auto* file = Control<QComboBox>(*sheet.ActivePage(), SignPage::kDownloadFile);
    const QString proposed = file->currentText();
    file->setEditText({});
    EXPECT_THAT(FromQt(Control<QLabel>(*sheet.ActivePage(), SignPage::kDownloadFault)->text()), HasSubstr("dark"));
    file->setEditText(proposed);
    Click(sheet, kOk.number);
    SignSettings sign;
    ASSERT_TRUE(CLxRegistry::GetSignConfig("North", sign));
    EXPECT_EQ(sign.color, LX_MONO1);
    EXPECT_EQ(sign.epldFile, "C256P1a.mav");
    std::string programs;
    CLxRegistry::GetExePath(programs);
    EXPECT_TRUE(Exists(Join(programs, sign.epldFile)));
}

// Nobody has opened the pages of the outputs.
TEST_F(Configuration, EveryOutputGetsItsPartOfTheSign) {
    SignSettings settings{.rows = 64, .columns = 320, .color = LX_RGB16MB, .pixelTech = LX_LED};
    settings.device = "\\\\.\\Tolan0_0";
    settings.dodeType = 3;
    CLxRegistry::SetSignConfig("North", settings);
    CLxRegistry::SetSignOutput("North", 1, {{48, 16}, {256, 64}, {}});
    const auto sum = [](const auto& list) { return std::accumulate(list.begin(), list.end(), 0u); };
    const struct {
        const char* outputs;
        const char* orientation;
        std::vector<uint32_t> rows, columns;
    } steps[] = {
        {"2", "Vertical", {32, 32}, {320, 320}},
        {"2", "Horizontal", {64, 64}, {160, 160}},
        {"4", "Quad", {32, 32, 32, 32}, {160, 160, 160, 160}},
        {"3", "Vertical", {24, 24, 16}, {320, 320, 320}},
        {"1", "Vertical", {64}, {320}},
    };
    for (const auto& [outputs, orientation, rows, columns] : steps) {
        SCOPED_TRACE(std::string(outputs) + " " + orientation);
        SignSheet sheet("North", nullptr);
        sheet.show();
        Type(*sheet.ActivePage(), SignPage::kOutputs, outputs);
        Choose(*sheet.ActivePage(), SignPage::kOrientation, orientation);
        Click(sheet, kOk.number);
        for (size_t i = 0; i < rows.size(); ++i) {
            SignOutputSettings output;
            CLxRegistry::GetSignOutput("North", static_cast<int>(i) + 1, output);
            EXPECT_EQ(sum(output.rowList), rows[i]) << i;
            EXPECT_EQ(sum(output.columnList), columns[i]) << i;
        }
    }
}

TEST_F(Configuration, OnlyAdministratorsChangeIt) {
    chmod(root.Folder().c_str(), 02750);  // operators share it
    if (seteuid(12'345)) GTEST_SKIP() << "only the administrator can become others";
    SignsPage page;
    RestoreConfiguration("C:\\Orvid\\Data\\Lx_V5_10_Machine.reg");
    ASSERT_EQ(seteuid(0), 0);
    page.show();
    for (int number : {SignsPage::kSigns, SignsPage::kAdd}) {
        auto* control = page.Control<QWidget>(number);
        EXPECT_FALSE(control->isEnabled());
        const QPoint center = control->geometry().center();
        EXPECT_FALSE(page.childAt(center)) << "the click would not reach the page";
        QTest::mouseClick(&page, Qt::LeftButton, {}, center);
    }
    QTest::mouseClick(&page, Qt::LeftButton, {}, {1, 1});
    const char explanation[] = "You must have Administrator Rights to access these settings!";
    EXPECT_THAT(answers.Texts(), ElementsAre(explanation, explanation, explanation));
}

TEST_F(Configuration, ANewSignIsNotThereBeforeOk) {
    SignsPage page;
    for (const char* name : {"this", "", "A\\B", "The \"A\"", "_PREVIEW_North"}) {
        InNextDialog([=](QDialog& dialog) {
            Type(dialog, 1001, name);
            Click(dialog, kOk.number);
        });
        Click(page, SignsPage::kAdd);
    }
    InNextDialog([](QDialog& dialog) {
        Type(dialog, 1001, "North");
        InNextDialog([](QDialog& sign) { Click(sign, kCancel.number); });
        Click(dialog, kOk.number);
    });
    Click(page, SignsPage::kAdd);
    std::vector<std::string> signs;
    EXPECT_FALSE(CLxRegistry::GetLocalSignList(signs));
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("scripts"), HasSubstr("cannot contain"),
                                             HasSubstr("cannot contain"), HasSubstr("previews")));
}

TEST_F(Configuration, AServiceKeepsItsFileServersWhenItMoves) {
    FillSettings();
    SignServicesPage page;
    InNextDialog([this](QDialog& dialog) {
        Choose(dialog, SignServicesPage::kType, "Network");
        Type(dialog, SignServicesPage::kAddress, "10.0.0.7");
        Click(dialog, kOk.number);
        EXPECT_THAT(answers.Texts(), ElementsAre("The connection type is not valid for the specified service name."));
        Type(dialog, SignServicesPage::kServiceName, "West");
        Choose(dialog, SignServicesPage::kType, "Network");
        Type(dialog, SignServicesPage::kAddress, "10.0.0.7");
        Click(dialog, kOk.number);
    });
    Click(page, SignServicesPage::kEdit);
    std::vector<std::string> services, servers;
    CLxRegistry::GetRegistryServices(services);
    EXPECT_THAT(services, ElementsAre("West"));
    CLxRegistry::GetRegistryServers(servers, "West");
    EXPECT_THAT(servers, ElementsAre("C:\\Orvid\\Data", "D:\\Signs"));
    std::string type;
    CLxRegistry::GetRegistryServiceType(type, "West", "Local Network");
    EXPECT_EQ(type, "Network");
    EXPECT_EQ(answers.Texts().back(), "The previous service will be deleted");

    EXPECT_EQ(AddressOfMachine("West", 0)->host, "10.0.0.7");

    EXPECT_EQ(ServiceFault({"", "Local"}), "The service name cannot be blank.");
    EXPECT_EQ(ServiceFault({"Local", "Network"}), "The connection type is not valid for the specified service name.");
    EXPECT_EQ(ServiceFault({"East", "Dial-up"}), "Invalid Phone book name");
}

TEST_F(Configuration, AComputerGetsNoAddressOfAnother) {
    FillSettings();
    SetAddressOfMachine("Tower1", "10.0.0.1");
    SignServicesPage page;
    InNextDialog([](QDialog& dialog) {
        const auto* address = Control<QLineEdit>(dialog, SignServicesPage::kAddress);
        for (const auto& [typed, offered] : {std::pair("Tower1", "10.0.0.1"), {"Tower10", ""}}) {
            Type(dialog, SignServicesPage::kServiceName, typed);
            EXPECT_EQ(FromQt(address->text()), offered) << typed;
            EXPECT_TRUE(address->isEnabled()) << "another computer has one";
        }
        for (const char* typed : {"", "tower.example"}) {
            Type(dialog, SignServicesPage::kAddress, typed);
            Click(dialog, kOk.number);
            EXPECT_TRUE(dialog.isVisible()) << "calls find no such address";
        }
        Type(dialog, SignServicesPage::kAddress, "10.0.0.10");
        Click(dialog, kOk.number);
    });
    Click(page, SignServicesPage::kAdd);
    EXPECT_EQ(AddressOfMachine("Tower10", 0)->host, "10.0.0.10");
}

TEST_F(Configuration, ASiteIsReachedByANewEntryOfThePhoneBook) {
    KeepPhoneEntry({"Arena", {"Speed=3000"}});
    SignServicesPage page;
    InNextDialog([](QDialog& dialog) {
        SavePicture(dialog, "service");
        Type(dialog, SignServicesPage::kServiceName, "North");
        Choose(dialog, SignServicesPage::kType, "Dial-up");
        Type(dialog, SignServicesPage::kPhoneEntry, "Stadium");
        Click(dialog, kOk.number);
        EXPECT_TRUE(dialog.isVisible()) << "the phone book has no such entry yet";
        InNextDialog([](QDialog& entry) {
            Control<QPlainTextEdit>(entry, kEntryComputers)->setPlainText(ToQt("North"));
            Click(entry, kOk.number);
            Control<QPlainTextEdit>(entry, kEntryComputers)->setPlainText(ToQt("North 192.168.7.2\nSouth fd00::7"));
            Control<QPlainTextEdit>(entry, kEntryShares)->setPlainText(ToQt("\\\\North\\Data /mnt/stadium"));
            SavePicture(entry, "phone entry");
            Click(entry, kOk.number);
        });
        Click(dialog, SignServicesPage::kConfigureEntry);
        Click(dialog, kOk.number);
    });
    Click(page, SignServicesPage::kAdd);
    EXPECT_THAT(answers.Texts(), ElementsAre("Invalid Phone book name", HasSubstr("address in each line")));
    std::vector<std::string> services;
    CLxRegistry::GetRegistryServices(services, "Stadium");
    EXPECT_THAT(services, ElementsAre("North"));
    EXPECT_EQ(Dial("Stadium"), "");
    EXPECT_EQ(AddressOfMachine("South", 0)->host, "fd00::7");
    EXPECT_EQ(FindPhoneEntry("arena")->Get("Speed"), "3000") << "other entries stay";
}

TEST_F(Configuration, DeletingACardFreesItsNumberAlone) {
    for (const char* card : {"Sepra_0", "Sepra_1", "Sepra_2", "Tolan0_0"}) CLxRegistry::SetDriverConfig(card, {5});
    CLxRegistry::DeleteDriver("Sepra_1");
    EXPECT_EQ(NameOfNewCard(CardMake::Sepra), "Sepra_1");
    EXPECT_EQ(NameOfNewCard(CardMake::Tolan), "Tolan1_0");
    EXPECT_EQ(NameOfNewCard(CardMake::Mavec), "Mavec_0");
    CLxRegistry::SetSignConfig("North", {.device = "\\\\.\\Tolan0_1", .outputCount = 2, .firstOutput = 2});
    std::vector<std::string> names;
    for (const CardRow& card : ReadCards()) names.push_back(card.name + " " + card.sign);
    EXPECT_THAT(names, ElementsAre("Tolan0_0 ", "Tolan0_1 North", "Tolan0_3 ", "Sepra_0 ", "Sepra_2 "));
    EXPECT_THAT(FreeDevices("South"),
                ElementsAre("\\\\.\\Tolan0_0", "\\\\.\\Tolan0_3", "\\\\.\\Sepra_0", "\\\\.\\Sepra_2"));
}

TEST_F(Configuration, SourcesOfInputsAreChecked) {
    const struct {
        int kind;
        const char* source;
        bool isRight;
    } kCases[] = {{1, "com3", true},   {1, "COM0", false},   {1, "COM", false},   {1, "LPT1", false},
                  {2, "16383", false}, {2, "16384", true},   {2, "32768", false}, {6, "1023", false},
                  {6, "1024", true},   {3, "anything", true}};
    for (const auto& [kind, source, isRight] : kCases) {
        InputSettings input;
        InNextDialog([kind = kind, source = source](QDialog& dialog) {
            Control<QComboBox>(dialog, kPortKind)->setCurrentIndex(kind);
            Type(dialog, kPortSource, source);
            Click(dialog, kOk.number);
        });
        EXPECT_EQ(EditInput(1, input, nullptr), isRight) << source;
        EXPECT_EQ(input.source, isRight ? source : "");
    }
    EXPECT_THAT(answers.Texts(), Contains("The RTD source is not valid for this source type!"));
}

TEST_F(Configuration, LanguagesComeWithTheNamesOfTheSystem) {
    LanguagesPage page;
    InNextDialog([](QDialog& dialog) {
        auto* list = Control<QAbstractItemView>(dialog, LanguagesPage::kSystemLanguages);
        const auto found = list->model()->match(list->model()->index(0, 0), Qt::DisplayRole, ToQt("German (Germany)"));
        ASSERT_FALSE(found.isEmpty());
        list->setCurrentIndex(found[0]);
        Click(dialog, kOk.number);
    });
    Click(page, LanguagesPage::kAdd);
    DateLanguageSettings language;
    ASSERT_TRUE(CLxRegistry::GetDateLanguageConfig("German (Germany)", language));
    EXPECT_EQ(language.id, 0x407u);
    EXPECT_EQ(language.names.months[2], "M\xE4rz");
    EXPECT_EQ(language.names.weekdays[0], "Sonntag");
}

TEST_F(Configuration, ABackupGivesEverythingBack) {
    FillSettings();
    MakeFolder("C:\\Orvid");
    MakeFolder("C:\\Orvid\\Data");
    const auto before = ExportSettings(Hive::Machine, "");
    BackUpConfiguration();
    CLxRegistry::SetSignConfig("North", {.rows = 8});
    CLxRegistry::DeleteDriver("Mavec_0");
    CLxRegistry::DeleteRegistryKey(Hive::Machine, CLxRegistry::BuildRegistryKey("Sign Control"), "Services");
    const Answers yes({PromptAnswer::Yes});
    RestoreConfiguration("C:\\Orvid\\Data\\Lx_V5_10_Machine.reg");
    EXPECT_EQ(ExportSettings(Hive::Machine, ""), before);
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("Machine.reg")));
    EXPECT_THAT(yes.Texts(), ElementsAre(HasSubstr("Do you wish to continue?"), HasSubstr("has been restored")));
}

// A window or a drive that was added to what the backup holds would make it another thing.
TEST_F(Configuration, ABackupReplacesWhatItHolds) {
    FillSettings();
    CLxRegistry::SetActiveCRtdFiles(std::array{std::string("C:\\Scores.crt")});
    const std::string backup = *CLxRegistry::ExportConfiguration(Hive::Machine);
    CLxRegistry::SetSignWindow("North", 4, {"South", 1, 1, true});
    CLxRegistry::SetActiveCRtdFiles(std::array{std::string("C:\\Times.crt"), std::string("C:\\Scores.crt")});
    std::array<std::string, 26> drives;
    drives[7] = "E:\\Later";
    CLxRegistry::SetDriveConversions(drives);
    EXPECT_EQ(CLxRegistry::ImportConfiguration(backup), 0u);
    EXPECT_EQ(CLxRegistry::ExportConfiguration(Hive::Machine), backup);

    CLxRegistry::SetSignConfig("Later", {.rows = 8});
    CLxRegistry::SetSignConfig("North", {.rows = 8});
    const auto before = CLxRegistry::ExportConfiguration(Hive::Machine);
    for (size_t end = 0; end + 2 < backup.size(); end = backup.find('\n', end) + 1)  // it was copied only so far
        ASSERT_EQ(CLxRegistry::ImportConfiguration(backup.substr(0, end)), kErrorInvalidData) << end;
    EXPECT_EQ(CLxRegistry::ExportConfiguration(Hive::Machine), before);
    EXPECT_EQ(CLxRegistry::ImportConfiguration(backup), 0u);
    SignSettings sign;
    EXPECT_TRUE(CLxRegistry::GetSignConfig("Later", sign)) << "it was added since";
}

TEST_F(Configuration, DamagedSettingsReplaceNoBackup) {
    FillSettings();
    CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Data");
    MakeFolder("C:\\Data");
    BackUpConfiguration();
    const std::vector<std::string> files = {"C:\\Data\\Lx_V5_10_Machine.reg", "C:\\Data\\Lx_V5_10_User.reg"};
    for (const std::string& file : files) ASSERT_EQ(WriteWhole(file, "good"), 0u);
    ASSERT_TRUE(SettingsKey::Create(Hive::User, "Own"));
    ForgetRootFolder();
    std::filesystem::resize_file(RootFolder() / "users" / std::to_string(geteuid()) / "settings/settings.db", 100);
    BackUpConfiguration();
    for (const std::string& file : files) {
        std::string text;
        EXPECT_EQ(ReadWhole(file, text), 0u);
        EXPECT_EQ(text, "good") << file;
    }
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("has been saved"), HasSubstr("Nothing was saved.")));
}

TEST_F(Configuration, EveryEditorReadsTheLettersOfReports) {
    CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Data");
    MakeFolder("C:\\Data");
    const Answers answers({PromptAnswer::Ok});
    SendReport(nullptr, "Signs.Txt", "Signs", {"M\xFCnchen 21\xB0"}, ReportTo::File);
    std::string text;
    EXPECT_EQ(ReadWhole("C:\\Data\\Signs.Txt", text), 0u);
    EXPECT_EQ(text, "\xEF\xBB\xBFM\xC3\xBCnchen 21\xC2\xB0\r\n");
}

TEST_F(Configuration, SignsGoOnWithWhatTheyPlayAfterABackupIsBack) {
    const auto plays = [](const char* sign) {
        SignPlaySettings play;
        CLxRegistry::GetAdvSignConfig(sign, play);
        return play.powerFailSequence;
    };
    for (const char* sign : {"North", "South", "West"}) {
        CLxRegistry::SetSignConfig(sign, {.rows = 16});
        CLxRegistry::SetAdvSignConfig(sign, {.powerFailSequence = "C:\\Winter.SQX"});
    }
    const std::string backup = *CLxRegistry::ExportConfiguration(Hive::Machine);
    CLxRegistry::DeleteRegistryKey(Hive::Machine, CLxRegistry::BuildRegistryKey("Signs"), "South");
    CLxRegistry::SetAdvSignConfig("North", {.powerFailSequence = "C:\\Summer.SQX"});
    CLxRegistry::SetAdvSignConfig("West", {.powerFailMode = LX_PLAY_BLANK});
    ASSERT_EQ(CLxRegistry::ImportConfiguration(backup), 0u);
    EXPECT_EQ(plays("North"), "C:\\Summer.SQX");
    EXPECT_EQ(plays("South"), "C:\\Winter.SQX");
    EXPECT_EQ(plays("West"), "") << "it was made dark";
}

// A new computer gets the backup of the former one with the data folder.
TEST_F(Configuration, ABackupOfOtherSignsIsReplacedOnlyOnPurpose) {
    CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Data");
    MakeFolder("C:\\Data");
    const std::string path = "C:\\Data\\Lx_V5_10_Machine.reg";
    CLxRegistry::SetSignConfig("North", {.rows = 16});
    CLxRegistry::SetSignWindow("North", 1, {"South", 1, 1, true});
    BackUpConfiguration();
    CLxRegistry::SetSignWindow("North", 1, {});
    BackUpConfiguration();
    std::string backup, now;
    ASSERT_EQ(ReadWhole(path, backup), 0u);
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("has been saved"), HasSubstr("has been saved")));

    CLxRegistry::DeleteRegistryKey(Hive::Machine, CLxRegistry::BuildRegistryKey("Signs"), "North");
    for (const auto answer : {PromptAnswer::No, PromptAnswer::Yes}) {
        const Answers asked({answer});
        BackUpConfiguration();
        EXPECT_THAT(asked.Texts().front(), HasSubstr("doesn't have:\nNorth\n"));
        ASSERT_EQ(ReadWhole(path, now), 0u);
        EXPECT_EQ(now == backup, answer == PromptAnswer::No);
    }
}

TEST_F(Configuration, ABackupBringsItsSignsToAnotherComputer) {
    CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Data");
    MakeFolder("C:\\Data");
    SignSettings sign{.rows = 32, .columns = 128, .device = "\\\\.\\Mavec_0"};
    sign.epldFile = ProposeDownloadFile(sign).name;
    CLxRegistry::SetSignConfig("North", sign);
    BackUpConfiguration();
    EXPECT_FALSE(Exists("C:\\Orvid\\" + sign.epldFile));
    const Answers yes({PromptAnswer::Yes});
    RestoreConfiguration("C:\\Data\\Lx_V5_10_Machine.reg");
    EXPECT_EQ(DownloadFileFault(sign, "C:\\Orvid"), "");
    EXPECT_EQ(yes.Texts().back().find("data folder"), std::string::npos);
    ASSERT_EQ(Move("C:\\Data", "C:\\Copy"), 0u);
    const Answers again({PromptAnswer::Yes});
    RestoreConfiguration("C:\\Copy\\Lx_V5_10_Machine.reg");
    EXPECT_THAT(again.Texts().back(), HasSubstr("The data folder is missing. Copy it to\nC:\\Data\n"));
}

TEST_F(Configuration, ABackupTellsWhichSignsHaveTheSameCard) {
    CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Data");
    MakeFolder("C:\\Data");
    for (const char* card : {"Mavec_0", "Mavec_1"}) CLxRegistry::SetDriverConfig(card, {.board = 1});
    CLxRegistry::SetSignConfig("North", {.device = "\\\\.\\Mavec_0"});
    CLxRegistry::SetSignConfig("South", {.device = "\\\\.\\Mavec_1"});
    BackUpConfiguration();
    CLxRegistry::DeleteRegistryKey(Hive::Machine, CLxRegistry::BuildRegistryKey("Signs"), "North");
    CLxRegistry::SetSignConfig("Entrance", {.device = "\\\\.\\Mavec_0"});
    const Answers yes({PromptAnswer::Yes});
    RestoreConfiguration("C:\\Data\\Lx_V5_10_Machine.reg");
    EXPECT_THAT(yes.Texts(), ElementsAre(HasSubstr("continue?"), HasSubstr("gone:\nEntrance\nNorth")));
}

// Every operator can write a file that looks like a backup.
TEST_F(Configuration, ABackupHoldsNothingElse) {
    const std::string services = "SYSTEM\\CurrentControlSet\\Services\\";
    for (const std::string& key : {services + "LxSign", services + "Mavec", services + "Mavec\\Mavec_0",
                                   std::string("Software\\Tavrion\\Orvid\\V5.0x"), std::string("Other")}) {
        const std::string start = "REGEDIT4\r\n\r\n[HKEY_LOCAL_MACHINE\\";
        const std::string sound = start + std::string(kProductKey) + "]\r\n\"RTL_Purge_Time\"=dword:00000003\r\n";
        EXPECT_EQ(CLxRegistry::ImportConfiguration(sound + start.substr(start.find('[')) + key + "]\r\n"),
                  kErrorAccessDenied)
            << key;
        EXPECT_FALSE(ReadNumber(Hive::Machine, kProductKey, "RTL_Purge_Time")) << key;
        EXPECT_EQ(CLxRegistry::ImportConfiguration(sound), 0u);
        SettingsKey::Open(Hive::Machine, kProductKey)->DeleteTree();
    }
}

TEST_F(Configuration, AServiceIsDeletedWhereItStands) {
    FillSettings();
    CLxRegistry::SetRegistryServiceType("Network", "South", "Local Network");
    CLxRegistry::SetRegistryServiceType("", "South", "Stadium");  // as older settings have it
    SignServicesPage page;
    auto* list = page.Control<ListView>(SignServicesPage::kServices);
    ASSERT_EQ(list->RowCount(), 3);
    list->SelectRow(2);
    Click(page, SignServicesPage::kDelete);
    std::vector<std::string> services;
    CLxRegistry::GetRegistryServices(services);
    EXPECT_THAT(services, ElementsAre("Local", "South"));
    EXPECT_FALSE(CLxRegistry::GetRegistryServices(services, "Stadium"));
}

TEST_F(Configuration, TheReportNamesAllOfIt) {
    FillSettings();
    std::string report;
    for (const std::string& line : ConfigurationReport()) report += line + "\n";
    for (const char* text :
         {"Data Path:  C:\\Orvid\\Data\n", " 2:  D:\\Signs\n", "Mavec_0     1     Jumpers: W1=OFF, W2=OFF\n",
          "Sign Name:     North                      Row List:    48,16,0,0,0,0,0,0 ", "Rows x Cols:    64x256 ",
          "Epld File:   RGBP24c.mav", "   Ravex port: COM77\n", "   Window 3 : Enabled\n", "   No Windows Configured\n",
          "   2:     \\\\.\\Sepra_9      -19.0\xB0"
          "F -10.6\xB0"
          "C -95\n",
          "  5:  Scores                     COM           COM78                   Custom      14400  MARK 8  4096 ",
          "  2:                             IP            1024 ", "  G:     -->     E:\\Removed\n"})
        EXPECT_THAT(report, HasSubstr(text));
}

TEST_F(Configuration, TellsOfFoldersThatDoNotExist) {
    FillSettings();
    MakeFolder("C:\\Signs");
    const struct {
        int field;
        const char* folder;
        std::vector<PromptAnswer> answers;
        bool isTaken;
    } cases[] = {{FilePathsPage::kData, "C:\\Signs", {}, true},
                 {FilePathsPage::kData, "C:\\Gone", {PromptAnswer::No}, false},
                 {FilePathsPage::kData, "C:\\Gone", {PromptAnswer::Yes}, true},
                 {FilePathsPage::kPrograms, "C:\\Signs", {}, true},
                 {FilePathsPage::kPrograms, "C:\\Gone", {PromptAnswer::No}, false}};
    for (const auto& one : cases) {
        FilePathsPage page;
        page.Enter();
        Type(page, one.field, one.folder);
        const Answers asked(one.answers);
        EXPECT_EQ(page.Leave(), one.isTaken);
        EXPECT_TRUE(one.isTaken || !page.Leave()) << "it is still wrong";
        EXPECT_EQ(asked.Texts().empty(), one.answers.empty());
    }

    ConfigSheet sheet(nullptr);
    sheet.show();
    Type(*sheet.ActivePage(), FilePathsPage::kData, "C:\\Signs");
    Click(sheet, kOk.number);
    EXPECT_TRUE(sheet.IsServiceOutdated()) << "signs look into the former folder until then";
}

TEST_F(Configuration, GroupsMeetAtAnAddressThatManyCanListenTo) {
    GroupingPage page;
    page.Enter();
    for (const auto& [address, isTaken] : {std::pair("192.168.7.2", false), {"239.1.2.3", true}}) {
        Type(page, GroupingPage::kMulticastAddress, address);
        EXPECT_EQ(page.Leave(), isTaken);
        GroupingSettings stored;
        CLxRegistry::GetGrouping(stored);
        EXPECT_EQ(stored.multicastAddress == address, isTaken);
    }
}

// What was chosen starts without a question, and not what others have made of it since.
TEST_F(Configuration, AgreesToTheMirrorsThatAreChosen) {
    const QByteArray former = qgetenv("XDG_CONFIG_HOME");
    qputenv("XDG_CONFIG_HOME", root.Folder().c_str());
    chmod(root.Folder().c_str(), 02750);  // operators share it
    constexpr char path[] = "C:\\Night.mrx";
    mirror::Mirrors mirrors;
    mirrors.AddMirror("Disk", mirror::MirrorType::Disk)->source = "C:\\Signs";
    ASSERT_EQ(mirrors.SaveMirrors(path), 0u);
    const auto choose = [&] {
        MirrorsPage page;
        page.Enter();
        Type(page, MirrorsPage::kFile, path);
        Control<QCheckBox>(page, MirrorsPage::kAtStart)->setChecked(true);
        EXPECT_TRUE(page.Leave());
    };
    choose();
    ASSERT_EQ(mirrors.LoadMirrors(path), 0u);
    EXPECT_TRUE(mirror::MayStartByItself(path, mirrors));
    EXPECT_TRUE(answers.Texts().empty());
    mirrors.FindMirror("Disk")->source = "C:\\Private";
    ASSERT_EQ(mirrors.SaveMirrors(path), 0u);
    choose();  // only looks at the page
    const Answers no({PromptAnswer::No});
    EXPECT_FALSE(mirror::MayStartByItself(path, mirrors));
    former.isNull() ? qunsetenv("XDG_CONFIG_HOME") : qputenv("XDG_CONFIG_HOME", former);
}

TEST_F(Configuration, StartsMirrorsWithTheSession) {
    const QByteArray former = qgetenv("XDG_CONFIG_HOME");
    qputenv("XDG_CONFIG_HOME", root.Folder().c_str());
    const std::filesystem::path shortcut = root.Folder() / "autostart/LXMIRROR.desktop";
    {
        MirrorsPage page;
        page.Enter();
        Type(page, MirrorsPage::kFile, "C:\\Data\\100% \"Night\".mrx");
        Control<QCheckBox>(page, MirrorsPage::kAtStart)->setChecked(true);
        EXPECT_TRUE(page.Leave());
    }
    const auto read = [&] {
        std::ifstream file(shortcut);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    const std::string text = read();
    EXPECT_THAT(text, HasSubstr("\nName=LxMirror 100% \"NIGHT\".MRX\n"));
    EXPECT_THAT(text, HasSubstr(R"(LxMirror" "C:\\\\Data\\\\100%% \\"Night\\".mrx" /auto)"));
    MirrorsPage page;
    page.Enter();
    EXPECT_EQ(FromQt(Control<QLineEdit>(page, MirrorsPage::kFile)->text()), "C:\\Data\\100% \"Night\".mrx");
    EXPECT_TRUE(Control<QCheckBox>(page, MirrorsPage::kAtStart)->isChecked());

    std::ofstream(shortcut) << std::string(text).replace(text.find("Exec="), 5, "Exec=/where/it/was");
    EXPECT_TRUE(page.Leave());
    EXPECT_EQ(read(), text) << "starts the program that is there now";

    Type(page, MirrorsPage::kFile, "");
    EXPECT_TRUE(page.Leave());
    EXPECT_FALSE(std::filesystem::exists(shortcut));
    former.isNull() ? qunsetenv("XDG_CONFIG_HOME") : qputenv("XDG_CONFIG_HOME", former);
}

}  // namespace
}  // namespace shell
