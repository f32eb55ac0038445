/*
 * Drives the configuration pages as an operator would, by typing and clicking, and then reads the
 * settings back through CLxRegistry. Dialogs block the click that opens them, so a test first
 * hands InNextDialog what to do in the dialog and only then clicks; for a dialog inside a dialog
 * these calls are nested. Questions and messages go to the answers of the fixture, or to a local
 * Answers object that must exist before the question comes up, and their texts are checked too.
 */
#include "apps/shell/config/config_sheet.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTest>
#include <filesystem>
#include <fstream>

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include "apps/shell/config/advanced_page.h"
#include "apps/shell/config/config_files.h"
#include "apps/shell/config/config_testing.h"
#include "apps/shell/config/data_ports_pages.h"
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
#include "apps/shell/config/sign_page.h"
#include "apps/shell/config/sign_services_page.h"
#include "apps/shell/config/sign_sheet.h"
#include "apps/shell/config/signs_page.h"
#include "apps/shell/config/video_link_page.h"
#include "apps/shell/config/windows_page.h"
#include "libs/mirror/agreed_mirrors.h"
#include "platform/link/machines.h"
#include "platform/service/dial_up.h"
#include "platform/service/phone_book.h"

namespace shell {
namespace {

using namespace platform;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

constexpr char kKey[] = "Software\\Tavrion\\Orvid";

// Compares a full export of the settings before and after every page was shown and confirmed with
// OK. A page that writes a default or rounds a value when it is left shows up as a difference.
TEST_F(Configuration, PagesThatAreOnlyLookedAtChangeNothing) {
    FillSettings();
    const auto before = ExportSettings(Hive::Machine, kKey);
    ConfigSheet sheet(nullptr);
    sheet.show();
    // Each page is made active in turn, so that each has filled its controls before OK is clicked.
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
    // The sheet has closed, so no page refused the settings it was given.
    EXPECT_FALSE(sign.isVisible());

    InputSettings input;
    CLxRegistry::GetInputParams(5, input);
    // Has to be set up before EditInput, which returns only when its dialog is done.
    InNextDialog([](QDialog& dialog) {
        SavePicture(dialog, "input");
        Click(dialog, kOk.number);
    });
    EXPECT_TRUE(EditInput(5, input, nullptr));
    // EditInput only changes the structure it is given. Storing that makes any difference from the
    // dialog visible in the export below.
    CLxRegistry::SetInputParams(5, input);

    EXPECT_EQ(ExportSettings(Hive::Machine, kKey), before);
    EXPECT_THAT(answers.Texts(), ElementsAre());
}

// Follows the whole way from an empty configuration to a working sign: a card, a sign on that
// card, its outputs and its playing, and at the end the refusal to delete the card.
TEST_F(Configuration, ASignIsAddedWithItsCard) {
    ConfigSheet sheet(nullptr);
    sheet.show();
    // Takes the place of a page in the table of the sheet: 3 is Drivers, 4 is Signs.
    const auto page = [&](int index) -> QWidget& {
        EXPECT_TRUE(sheet.SetActive(index));
        return *sheet.ActivePage();
    };
    InNextDialog([](QDialog& dialog) {
        Choose(dialog, DriversPage::kBoard, "3");
        SavePicture(dialog, "driver");
        Click(dialog, kOk.number);
    });
    // The card comes before the sign, because the sign chooses the device Mavec_0 that this click
    // creates.
    Click(page(3), DriversPage::kAddMavec);

    InNextDialog([](QDialog& dialog) {
        // The blanks around the name must not be stored: the sign is looked up as "North" below.
        Type(dialog, 1001, "  North ");
        // Set up inside the dialog for the name, since the sheet of the new sign opens while that
        // dialog handles OK.
        InNextDialog([](QDialog& dialog) {
            auto& sign = dynamic_cast<SignSheet&>(dialog);
            QWidget& first = *sign.ActivePage();
            Type(first, SignPage::kRows, "60");
            Type(first, SignPage::kColumns, "256");
            Choose(first, SignPage::kColors, "RGB LED 16 Million Shades (DIB)");
            Choose(first, SignPage::kDevice, "\\\\.\\Mavec_0");
            sign.SetActive(SignSheet::kFirstOutputPage);
            // The automatic setting asks for sizes in a dialog of its own; its proposals are
            // accepted as they stand.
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
    // 60 rows were typed and 64 are stored, which is the sum of the two entries 48 and 16 in the
    // row list below.
    EXPECT_EQ(sign.rows, 64u);
    EXPECT_EQ(sign.columns, 256u);
    EXPECT_EQ(sign.color, LX_RGB16MB);
    EXPECT_EQ(sign.pixelTech, LX_LED);
    EXPECT_EQ(sign.device, "\\\\.\\Mavec_0");
    // Neither this file nor the type below was entered; both follow from the choices made on the
    // pages.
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
    // The buffer of the card grew with the sign: 64 * 256 * 3 is 49152. It goes by the 64 stored
    // rows; the 60 typed ones would give 46080.
    EXPECT_EQ(driver.dmaBufferSize, 64u * 256 * 3) << "a picture of the sign has to fit";

    Click(page(3), DriversPage::kDelete);
    // The list holds this one message, so nothing before it asked or complained either.
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("This driver is in use!")));
}

// Two administrators have the same pages open.
TEST_F(Configuration, KeepsWhatOthersHaveStoredMeanwhile) {
    CLxRegistry::SetRegistryServers("C:\\Data\n");
    // Neither D:\First nor E:\Second exists, so each addition asks once whether to use the folder.
    const Answers useFoldersThatAreNotThere({PromptAnswer::Yes, PromptAnswer::Yes});
    // Both pages exist before either adds anything, so the second one still has the list without
    // D:\First. It has to add to what is stored now and not write back its own copy.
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
    // Joined so that one comparison covers both drives: if either addition had been lost, the text
    // would be shorter.
    EXPECT_EQ(drives['P' - 'A'] + drives['Q' - 'A'], "C:\\DataC:\\Data");

    // The page is made before the input is stored, so what it read at first is out of date. The
    // dialog must show the stored input all the same.
    InputsPage inputs;
    CLxRegistry::SetInputParams(1, {.name = "Scores", .sourceType = 5});
    // Renames input 1 to "Clock" and runs the given function while the dialog is open, after the
    // typing and before OK. The result is the name that is stored in the end, with ", asked" added
    // if a question came up. That question is answered with No.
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
        // The type survives in both cases, whichever name wins.
        EXPECT_EQ(input.sourceType, 5);
        return input.name + (no.Texts().empty() ? "" : ", asked");
    };
    // Somebody stored "Laps" while the dialog was open, so the page asks before it overwrites
    // that, and No keeps "Laps".
    EXPECT_EQ(rename([] { CLxRegistry::SetInputParams(1, {.name = "Laps", .sourceType = 5}); }), "Laps, asked");
    // With no change in between there is nothing to ask, and the new name is stored.
    EXPECT_EQ(rename([] {}), "Clock");

    DriversPage drivers;
    InNextDialog([](QDialog& dialog) {
        Choose(dialog, DriversPage::kBoard, "3");
        // Another administrator takes the name Mavec_0 while this dialog is still open with board
        // 3.
        CLxRegistry::SetDriverConfig("Mavec_0", {.board = 2});
        Click(dialog, kOk.number);
    });
    const Answers no({PromptAnswer::No});
    Click(drivers, DriversPage::kAddMavec);
    DriverSettings driver;
    CLxRegistry::GetDriverConfig("Mavec_0", driver);
    // No was the answer, so the card of the other administrator keeps its board 2.
    EXPECT_EQ(driver.board, 2);

    // Stored before the page is made, so that the page has a language to edit.
    CLxRegistry::SetDateLanguageConfig("German", {});
    LanguagesPage languages;
    InNextDialog([](QDialog& dialog) {
        Type(dialog, LanguagesPage::kFirstName, "Jaenner");
        DateLanguageSettings theirs;
        theirs.names.months[0] = "Januar";
        CLxRegistry::SetDateLanguageConfig("German", theirs);
        Click(dialog, kOk.number);
    });
    const Answers noAgain({PromptAnswer::No});
    Click(languages, LanguagesPage::kEdit);
    DateLanguageSettings language;
    CLxRegistry::GetDateLanguageConfig("German", language);
    // The same rule for languages: "Jaenner" was typed, but the month stored meanwhile stays after
    // No.
    EXPECT_EQ(language.names.months[0], "Januar");
}

TEST_F(Configuration, OnlyAdministratorsChangeIt) {
    // Mode 2750 lets the group read and enter the folder but not write to it, and new files take
    // over its group.
    chmod(root.Folder().c_str(), 02750);  // operators share it
    // Only the effective user changes, so the test can become root again below. Without root
    // rights the call fails and the test is skipped.
    if (seteuid(12'345)) GTEST_SKIP() << "only the administrator can become others";
    // Made while the user has no rights. The page is shown only after root is back and is still
    // locked, so the rights are those found when it was constructed.
    SignsPage page;
    RestoreConfiguration("C:\\Orvid\\Data\\Lx_V5_10_Machine.reg");
    ASSERT_EQ(seteuid(0), 0);
    page.show();
    for (int number : {SignsPage::kSigns, SignsPage::kAdd}) {
        auto* control = page.Control<QWidget>(number);
        EXPECT_FALSE(control->isEnabled());
        const QPoint center = control->geometry().center();
        // A disabled control must let the mouse through. If childAt found one here, a real click
        // would end there and the page could not explain anything, though the click sent straight
        // to the page below would still work.
        EXPECT_FALSE(page.childAt(center)) << "the click would not reach the page";
        QTest::mouseClick(&page, Qt::LeftButton, {}, center);
    }
    QTest::mouseClick(&page, Qt::LeftButton, {}, {1, 1});
    const char explanation[] = "You must have Administrator Rights to access these settings!";
    EXPECT_THAT(answers.Texts(), ElementsAre(explanation, explanation, explanation));
}

TEST_F(Configuration, ANewSignIsNotThereBeforeOk) {
    SignsPage page;
    // Five names are refused with four messages: the empty one adds no text, while a backslash and
    // a quotation mark give the same one.
    for (const char* name : {"this", "", "A\\B", "The \"A\"", "_PREVIEW_North"}) {
        InNextDialog([=](QDialog& dialog) {
            Type(dialog, 1001, name);
            Click(dialog, kOk.number);
        });
        Click(page, SignsPage::kAdd);
    }
    InNextDialog([](QDialog& dialog) {
        Type(dialog, 1001, "North");
        // The name is right, but the sheet of the sign is cancelled, so nothing may be stored
        // under it.
        InNextDialog([](QDialog& sign) { Click(sign, kCancel.number); });
        Click(dialog, kOk.number);
    });
    Click(page, SignsPage::kAdd);
    std::vector<std::string> signs;
    // The result is false when the list has no signs.
    EXPECT_FALSE(CLxRegistry::GetLocalSignList(signs));
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("scripts"), HasSubstr("cannot contain"),
                                             HasSubstr("cannot contain"), HasSubstr("previews")));
}

// Renames a service and changes its connection in one step. What belongs to the service, such as
// its file servers, has to follow it to the new name.
TEST_F(Configuration, AServiceKeepsItsFileServersWhenItMoves) {
    FillSettings();
    SignServicesPage page;
    InNextDialog([this](QDialog& dialog) {
        Choose(dialog, SignServicesPage::kType, "Network");
        Type(dialog, SignServicesPage::kAddress, "10.0.0.7");
        Click(dialog, kOk.number);
        // The name is still the one for this computer, which cannot be reached over a network. The
        // dialog stays open after the message, and the typing goes on in it.
        EXPECT_THAT(answers.Texts(), ElementsAre("The connection type is not valid for the specified service name."));
        Type(dialog, SignServicesPage::kServiceName, "West");
        // Type and address are set again after the name, because a new name can replace the
        // address with the one known for it.
        Choose(dialog, SignServicesPage::kType, "Network");
        Type(dialog, SignServicesPage::kAddress, "10.0.0.7");
        Click(dialog, kOk.number);
    });
    Click(page, SignServicesPage::kEdit);
    std::vector<std::string> services, servers;
    CLxRegistry::GetRegistryServices(services);
    EXPECT_THAT(services, ElementsAre("West"));
    CLxRegistry::GetRegistryServers(servers, "West");
    // Read under the new name, these are the servers that the service had before.
    EXPECT_THAT(servers, ElementsAre("C:\\Orvid\\Data", "D:\\Signs"));
    std::string type;
    CLxRegistry::GetRegistryServiceType(type, "West", "Local Network");
    EXPECT_EQ(type, "Network");
    EXPECT_EQ(answers.Texts().back(), "The previous service will be deleted");

    EXPECT_EQ(AddressOfMachine("West", 0)->host, "10.0.0.7");

    // The same rules without a dialog. The last case names no phone book entry, which a dial-up
    // service needs.
    EXPECT_EQ(ServiceFault({"", "Local"}), "The service name cannot be blank.");
    EXPECT_EQ(ServiceFault({"Local", "Network"}), "The connection type is not valid for the specified service name.");
    EXPECT_EQ(ServiceFault({"East", "Dial-up"}), "Invalid Phone book name");
}

TEST_F(Configuration, AComputerGetsNoAddressOfAnother) {
    FillSettings();
    // Tower1 has an address before the dialog opens; it is offered for that name and must not be
    // for Tower10, which merely begins the same way.
    SetAddressOfMachine("Tower1", "10.0.0.1");
    SignServicesPage page;
    InNextDialog([](QDialog& dialog) {
        const auto* address = Control<QLineEdit>(dialog, SignServicesPage::kAddress);
        // The order matters: the address offered for Tower1 has to disappear again when the name
        // becomes Tower10.
        for (const auto& [typed, offered] : {std::pair("Tower1", "10.0.0.1"), {"Tower10", ""}}) {
            Type(dialog, SignServicesPage::kServiceName, typed);
            EXPECT_EQ(FromQt(address->text()), offered) << typed;
            EXPECT_TRUE(address->isEnabled()) << "another computer has one";
        }
        // A blank address and a host name are both refused; the numeric address below is accepted.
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
    // An entry that is there already, to show at the end that saving a new one leaves it as it
    // was.
    KeepPhoneEntry({"Arena", {"Speed=3000"}});
    SignServicesPage page;
    InNextDialog([](QDialog& dialog) {
        SavePicture(dialog, "service");
        Type(dialog, SignServicesPage::kServiceName, "North");
        Choose(dialog, SignServicesPage::kType, "Dial-up");
        Type(dialog, SignServicesPage::kPhoneEntry, "Stadium");
        Click(dialog, kOk.number);
        // The service names the entry "Stadium" before it exists, so OK is refused. The entry is
        // then made from this same dialog, which keeps what was typed.
        EXPECT_TRUE(dialog.isVisible()) << "the phone book has no such entry yet";
        InNextDialog([](QDialog& entry) {
            // A computer without an address is refused with a message and the entry dialog stays
            // open, so the full text can be entered next.
            Control<QPlainTextEdit>(entry, kEntryComputers)->setPlainText(ToQt("North"));
            Click(entry, kOk.number);
            Control<QPlainTextEdit>(entry, kEntryComputers)->setPlainText(ToQt("North 192.168.7.2\nSouth 192.168.7.3"));
            Control<QPlainTextEdit>(entry, kEntryShares)->setPlainText(ToQt("\\\\North\\Data /mnt/stadium"));
            SavePicture(entry, "phone entry");
            Click(entry, kOk.number);
        });
        // Runs the entry dialog to its end; the OK after it then finds "Stadium" in the phone
        // book.
        Click(dialog, SignServicesPage::kConfigureEntry);
        Click(dialog, kOk.number);
    });
    Click(page, SignServicesPage::kAdd);
    EXPECT_THAT(answers.Texts(), ElementsAre("Invalid Phone book name", HasSubstr("address in each line")));
    std::vector<std::string> services;
    CLxRegistry::GetRegistryServices(services, "Stadium");
    EXPECT_THAT(services, ElementsAre("North"));
    EXPECT_EQ(Dial("Stadium"), "");
    // South was never added as a service. Its address comes from the lines of the phone book
    // entry.
    EXPECT_EQ(AddressOfMachine("South", 0)->host, "192.168.7.3");
    // Looked up as "arena" though it was kept as "Arena": case does not matter in the names of
    // entries.
    EXPECT_EQ(FindPhoneEntry("arena")->Get("Speed"), "3000") << "other entries stay";
}

TEST_F(Configuration, DeletingACardFreesItsNumberAlone) {
    for (const char* card : {"Sepra_0", "Sepra_1", "Sepra_2", "Tolan0_0"}) CLxRegistry::SetDriverConfig(card, {5});
    CLxRegistry::DeleteDriver("Sepra_1");
    // A new card takes the lowest free number: 0 and 2 are in use, so it gets 1 and not 3.
    EXPECT_EQ(NameOfNewCard(CardMake::Sepra), "Sepra_1");
    // Here the first number counts the cards. Tolan0 is taken, so the next card is Tolan1,
    // beginning with its output 0.
    EXPECT_EQ(NameOfNewCard(CardMake::Tolan), "Tolan1_0");
    EXPECT_EQ(NameOfNewCard(CardMake::Mavec), "Mavec_0");
    // The sign starts at Tolan0_1 and has two outputs, so it covers Tolan0_2 as well.
    CLxRegistry::SetSignConfig("North", {.device = "\\\\.\\Tolan0_1", .outputCount = 2, .firstOutput = 2});
    std::vector<std::string> names;
    for (const CardRow& card : ReadCards()) names.push_back(card.name + " " + card.sign);
    // One stored Tolan card gives rows for its outputs. Tolan0_2 has none because it belongs to
    // the sign on Tolan0_1. The blank at the end of a name means that no sign uses the card.
    EXPECT_THAT(names, ElementsAre("Tolan0_0 ", "Tolan0_1 North", "Tolan0_3 ", "Sepra_0 ", "Sepra_2 "));
    EXPECT_THAT(FreeDevices("South"),
                ElementsAre("\\\\.\\Tolan0_0", "\\\\.\\Tolan0_3", "\\\\.\\Sepra_0", "\\\\.\\Sepra_2"));
}

TEST_F(Configuration, SourcesOfInputsAreChecked) {
    // Cases at the edges of what each kind takes. Kind 1 wants COM and a number from 1, in either
    // case; kind 2 takes 16384 but neither 16383 nor 32768; kind 6 takes 1024 but not 1023; kind 3
    // takes any text given here. The kind is the row in the combo box.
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
        // A refused source must not reach the structure of the caller, so it stays empty as it was
        // made.
        EXPECT_EQ(input.source, isRight ? source : "");
    }
    EXPECT_THAT(answers.Texts(), Contains("The RTD source is not valid for this source type!"));
}

TEST_F(Configuration, LanguagesComeWithTheNamesOfTheSystem) {
    LanguagesPage page;
    InNextDialog([](QDialog& dialog) {
        auto* list = Control<QAbstractItemView>(dialog, LanguagesPage::kSystemLanguages);
        // Finds the row by the text it shows, so the test does not depend on the order of the
        // system's list.
        const auto found = list->model()->match(list->model()->index(0, 0), Qt::DisplayRole, ToQt("German (Germany)"));
        // A fatal assertion leaves only this function and not the test, so the checks after the
        // click run even then.
        ASSERT_FALSE(found.isEmpty());
        list->setCurrentIndex(found[0]);
        Click(dialog, kOk.number);
    });
    Click(page, LanguagesPage::kAdd);
    DateLanguageSettings language;
    ASSERT_TRUE(CLxRegistry::GetDateLanguageConfig("German (Germany)", language));
    // 0x407 is the Windows language number of German as used in Germany.
    EXPECT_EQ(language.id, 0x407u);
    // One byte for the umlaut, so the names are stored in a single-byte character set and not in
    // UTF-8.
    EXPECT_EQ(language.names.months[2], "M\xE4rz");
    // Weekdays count from Sunday, as place 0.
    EXPECT_EQ(language.names.weekdays[0], "Sonntag");
}

TEST_F(Configuration, AServiceIsDeletedWhereItStands) {
    FillSettings();
    CLxRegistry::SetRegistryServiceType("Network", "South", "Local Network");
    // The same name now stands in two networks, so the name alone does not tell which service is
    // meant.
    CLxRegistry::SetRegistryServiceType("", "South", "Stadium");  // as older settings have it
    SignServicesPage page;
    auto* list = page.Control<ListView>(SignServicesPage::kServices);
    ASSERT_EQ(list->RowCount(), 3);
    // The third row is South in Stadium; the first two are Local and the other South.
    list->SelectRow(2);
    Click(page, SignServicesPage::kDelete);
    std::vector<std::string> services;
    CLxRegistry::GetRegistryServices(services);
    // The South of the local network stays. Deleting by name alone would have taken the wrong one
    // or both.
    EXPECT_THAT(services, ElementsAre("Local", "South"));
    EXPECT_FALSE(CLxRegistry::GetRegistryServices(services, "Stadium"));
}

TEST_F(Configuration, TellsOfFoldersThatDoNotExist) {
    FillSettings();
    MakeFolder("C:\\Signs");
    // An existing folder is taken without a question. A missing one is taken after Yes and refused
    // after No. The answers given here are also the number of questions expected: none or one.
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
        // A new page for each case, so that no earlier refusal or agreement carries over.
        FilePathsPage page;
        page.Enter();
        Type(page, one.field, one.folder);
        const Answers asked(one.answers);
        EXPECT_EQ(page.Leave(), one.isTaken);
        // The page must not let the same folder pass at a second try merely because it has asked
        // before.
        EXPECT_TRUE(one.isTaken || !page.Leave()) << "it is still wrong";
        EXPECT_EQ(asked.Texts().empty(), one.answers.empty());
    }

    ConfigSheet sheet(nullptr);
    sheet.show();
    // File Paths is the first page and is active as soon as the sheet is shown. C:\Signs exists,
    // so no question gets in the way of OK.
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
        // Equal to the typed address exactly when the page took it, so a refused address is not
        // stored either.
        EXPECT_EQ(stored.multicastAddress == address, isTaken);
    }
}

// What was chosen starts without a question, and not what others have made of it since.
TEST_F(Configuration, AgreesToTheMirrorsThatAreChosen) {
    // Kept to be put back at the end, because the environment is shared by all tests in this
    // process.
    const QByteArray former = qgetenv("XDG_CONFIG_HOME");
    qputenv("XDG_CONFIG_HOME", root.Folder().c_str());
    chmod(root.Folder().c_str(), 02750);  // operators share it
    constexpr char path[] = "C:\\Night.mrx";
    mirror::Mirrors mirrors;
    mirrors.AddMirror("Disk", mirror::MirrorType::Disk)->source = "C:\\Signs";
    ASSERT_EQ(mirrors.SaveMirrors(path), 0u);
    // Chooses the same file and the same check mark each time. The first call changes the
    // settings; the second finds them already as they are.
    const auto choose = [&] {
        MirrorsPage page;
        page.Enter();
        Type(page, MirrorsPage::kFile, path);
        Control<QCheckBox>(page, MirrorsPage::kAtStart)->setChecked(true);
        EXPECT_TRUE(page.Leave());
    };
    choose();
    // Loaded from the file again, so the agreement is checked against what is stored there.
    ASSERT_EQ(mirrors.LoadMirrors(path), 0u);
    EXPECT_TRUE(mirror::MayStartByItself(path, mirrors));
    EXPECT_TRUE(answers.Texts().empty());
    // The file changes under the same path after it was agreed to, so the agreement must not cover
    // it any more.
    mirrors.FindMirror("Disk")->source = "C:\\Private";
    ASSERT_EQ(mirrors.SaveMirrors(path), 0u);
    // Confirming a page on which nothing changed must not count as agreement to the new contents.
    choose();  // only looks at the page
    const Answers no({PromptAnswer::No});
    // Now the question does come up, and No keeps the mirrors from starting.
    EXPECT_FALSE(mirror::MayStartByItself(path, mirrors));
    // A null value means that the variable was not set at all, which differs from being set to an
    // empty text.
    former.isNull() ? qunsetenv("XDG_CONFIG_HOME") : qputenv("XDG_CONFIG_HOME", former);
}

TEST_F(Configuration, StartsMirrorsWithTheSession) {
    const QByteArray former = qgetenv("XDG_CONFIG_HOME");
    qputenv("XDG_CONFIG_HOME", root.Folder().c_str());
    const std::filesystem::path shortcut = root.Folder() / "autostart/LXMIRROR.desktop";
    {
        MirrorsPage page;
        page.Enter();
        // A path with a backslash, a percent sign, blanks and quotation marks, each of which needs
        // care in a desktop entry.
        Type(page, MirrorsPage::kFile, "C:\\Data\\100% \"Night\".mrx");
        Control<QCheckBox>(page, MirrorsPage::kAtStart)->setChecked(true);
        EXPECT_TRUE(page.Leave());
    }
    const auto read = [&] {
        std::ifstream file(shortcut);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    const std::string text = read();
    // The name is plain text, so the percent sign stands single here.
    EXPECT_THAT(text, HasSubstr("\nName=LxMirror 100% \"NIGHT\".MRX\n"));
    // The command is escaped twice, once as a quoted argument and once as a value of the file. A
    // backslash becomes two and then four, and a quotation mark gets two backslashes before it.
    // The percent sign is doubled because a single one begins a field code.
    EXPECT_THAT(text, HasSubstr(R"(LxMirror" "C:\\\\Data\\\\100%% \\"Night\\".mrx" /auto)"));
    MirrorsPage page;
    page.Enter();
    // A new page reads the path back from what is stored, and all the escaping has to be undone on
    // the way.
    EXPECT_EQ(FromQt(Control<QLineEdit>(page, MirrorsPage::kFile)->text()), "C:\\Data\\100% \"Night\".mrx");
    EXPECT_TRUE(Control<QCheckBox>(page, MirrorsPage::kAtStart)->isChecked());

    // Puts another program path into the command. The stream is a temporary, so the file is
    // written and closed before the next line.
    std::ofstream(shortcut) << std::string(text).replace(text.find("Exec="), 5, "Exec=/where/it/was");
    EXPECT_TRUE(page.Leave());
    // Nothing was changed on the page, yet leaving it writes the shortcut anew with the present
    // path of the program.
    EXPECT_EQ(read(), text) << "starts the program that is there now";

    // Line breaks are allowed in file names, but in the shortcut one would end the value and begin
    // a second Exec line.
    Type(page, MirrorsPage::kFile, "C:\\Data\\Signs\nExec=Another\n.mrx");  // as some operator has called it
    EXPECT_TRUE(page.Leave());
    EXPECT_THAT(read(), Not(HasSubstr("\nExec=Another")));

    Type(page, MirrorsPage::kFile, "");
    EXPECT_TRUE(page.Leave());
    // Without a file there is nothing to start, so the shortcut is removed and not left with an
    // empty path.
    EXPECT_FALSE(std::filesystem::exists(shortcut));
    former.isNull() ? qunsetenv("XDG_CONFIG_HOME") : qputenv("XDG_CONFIG_HOME", former);
}

}  // namespace
}  // namespace shell
