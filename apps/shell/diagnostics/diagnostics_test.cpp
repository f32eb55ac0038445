/*
 * Drives the diagnostics sheet as a person would, with clicks, keys and answers to prompts,
 * against a sign service that runs within the test on virtual cards. Results are read from the
 * controls, from the cards' pictures and corrections, and from the registry and files. RunWindows
 * lets a given number of milliseconds pass, so the waits between steps are part of what is tested.
 * Balance adds hot keys and the intensity page, and BalancedFaces compares that page with a record
 * of its own over a run of random steps.
 */
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <QRadioButton>
#include <QTest>
#include <algorithm>
#include <map>
#include <random>

#include <gmock/gmock.h>

#include "apps/shell/diagnostics/diagnostics_sheet.h"
#include "apps/shell/diagnostics/intensity_page.h"
#include "apps/shell/diagnostics/lamp_test_page.h"
#include "apps/shell/diagnostics/live_data_page.h"
#include "apps/shell/diagnostics/photocell_page.h"
#include "apps/shell/diagnostics/pixel_locator_page.h"
#include "apps/shell/text_report.h"
#include "libs/datafile/registry.h"
#include "libs/datafile/sequence_file.h"
#include "libs/facades/sign_service.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/link/call_server.h"
#include "platform/window/loop.h"
#include "platform/window/prompts.h"
#include "platform/window/testing/window_testing.h"
#include "services/sign/data/rtd_messages.h"
#include "services/sign/schedule/schedule_testing.h"
#include "services/sign/sign_calls.h"
#include "services/sign/sign_testing.h"

namespace shell {
namespace {

using namespace platform;

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Signs on cards, with their service. "Main" has a dead lamp, and a module that was replaced: the others are weaker.
class Diagnostics : public testing::Test {
protected:
    // In the order in which DiagnosticsSheet adds its pages, since Open passes these numbers to
    // SetActive.
    enum { kServices, kPixelLocator, kLampTest, kLiveData, kPhotocell, kIntensity };

    Diagnostics() {
        m_computer.SetSign("Main", {.color = LX_RGB16MB, .hasCard = true});
        m_computer.SetSign("East", {.hasCard = true});
        // Counted from 0: the dead lamp is row 10, column 18 on the page, and the module covers
        // columns 9 to 16 of the first eight rows. Its 204 is four fifths of 255, which
        // ModulesBecomeAlikeAndStaySo makes up for with 64 steps of red.
        const WeakLamps weak[] = {
            {.row = 9, .column = 17},
            {.row = 0, .column = 8, .rows = 8, .columns = 8, .red = 204, .green = 204, .blue = 204}};
        SetWeakLamps(0, weak);
        CLxRegistry::SetRegistryServers("C:\\Orvid\n");  // of the service "Local"
        // Input 3 holds 60 bytes and is the one set up here; LiveDataIsChangedAndKeptInFiles
        // counts on both.
        CLxRegistry::SetInputParams(3, {.size = 60});
        signservice::StartInput(m_computer.Service(), 3);
        for (const char* sign : {"Main", "East"}) m_computer.StartSign(sign);
        m_computer.Resume();
        m_calls.emplace(signclient::kSignService);
        signservice::StartRpcServer(*m_calls, m_computer.Service());
        // The signs and the service get twenty seconds to start before the sheet first asks for
        // them.
        RunWindows(20'000);
        m_sheet.emplace(nullptr);
        m_sheet->show();
        m_sheet->activateWindow();
    }
    ~Diagnostics() override {
        // The sheet goes while the service can still answer it; the members are destroyed after
        // this body.
        m_sheet.reset();
        FinishWork();
    }

    template <class Page>
    Page& Open(int page) {
        EXPECT_TRUE(m_sheet->SetActive(page));
        RunWindows(1000);
        // A cast to a reference throws if another page is in front, so a test cannot go on with
        // the wrong one.
        return dynamic_cast<Page&>(*m_sheet->ActivePage());
    }
    void ChooseSign(SignTestPage& page, std::string_view sign) {
        auto* signs = page.Control<QComboBox>(SignTestPage::kSign);
        // Matched by its end, so an entry may have something before the sign's name.
        signs->setCurrentIndex(signs->findText(ToQt(sign), Qt::MatchEndsWith));
        RunWindows(3000);
    }
    void Press(int key, Qt::KeyboardModifiers held = {}) {
        // Keys go to whatever has the focus in the sheet, not to a chosen page, so the sheet must
        // be the active window.
        QTest::keyClick(m_sheet->focusWidget(), static_cast<Qt::Key>(key), held);
        RunWindows(300);
    }
    static std::string Text(const Page& page, int label) { return FromQt(page.Control<QLabel>(label)->text()); }

    // From 1, as the page counts.
    bool IsLit(int row, int column) {
        const SignPicture shown = m_computer.CardOf("Main")->Picture();
        SLxBulbValue value;
        // Laid out by the picture's own size and colour, so it holds for whatever the card shows.
        SLxBulbLayout(shown.rows, shown.columns, shown.colour)
            .GetBulbPixel(uint32_t(row - 1), uint32_t(column - 1), shown.bulbs.data(), value);
        return value.red || value.green || value.blue;
    }
    bool IsDark() {
        // Looks at the raw bytes, so one lit colour of one lamp anywhere makes it false.
        return std::ranges::all_of(m_computer.CardOf("Main")->Picture().bulbs,
                                   [](std::byte lamp) { return lamp == std::byte{0}; });
    }

    // Declared before the server and the sheet, which use it, and so destroyed after them.
    signservice::SignComputer m_computer{{.isDriven = true}};
    // Optional, so that a test can stop the service with reset() and bring it back with emplace().
    std::optional<CallServer> m_calls;
    std::optional<DiagnosticsSheet> m_sheet;
};

TEST_F(Diagnostics, DeadLampsAreLocatedAndListed) {
    auto& page = Open<PixelLocatorPage>(kPixelLocator);
    ChooseSign(page, "Main");
    EXPECT_EQ(Text(page, PixelLocatorPage::kSignType), "16x80 RGB16MB  LED");
    EXPECT_TRUE(IsDark());
    Click(page, PixelLocatorPage::kStart);
    // From row 1, column 1, Shift goes 16 columns right and then 8 rows down, and the plain key
    // one column more: row 9, column 18. The whole row and column of that lamp are lit, hence the
    // checks at (9, 1) and (1, 18).
    Press(Qt::Key_Right, Qt::ShiftModifier);
    Press(Qt::Key_Down, Qt::ShiftModifier);
    Press(Qt::Key_Right);
    EXPECT_TRUE(IsLit(9, 1) && IsLit(9, 18) && IsLit(1, 18) && !IsLit(1, 17));
    EXPECT_FALSE(IsLit(10, 18)) << "the dead one";
    Press(Qt::Key_Down);
    // Row 10 lies in the second group of 8 rows, and column 18 in the second group of 16 columns.
    EXPECT_EQ(Text(page, PixelLocatorPage::kDriver), "Down 2   Right 2");
    // Marks four lamps of row 10, from column 18 back to 15, with the two keys by turns. F6 comes
    // first, and the report below calls that lamp "Stuck-Off".
    for (int i = 0; i < 4; ++i) {
        Press(i % 2 ? Qt::Key_F5 : Qt::Key_F6);
        Press(Qt::Key_Left);
    }
    SavePicture(*m_sheet, "pixel_locator");

    // Must be set before the click that opens the dialog.
    InNextDialog([](QDialog& dialog) {
        SavePicture(dialog, "verify");
        auto& list = dynamic_cast<ListView&>(*Control<QWidget>(dialog, 1001));
        // Takes out the second and third marks, columns 17 and 16. Column 15 then moves up from
        // fourth to second, as the next lines check.
        list.SelectRows([](int row) { return row == 1 || row == 2; });
        Click(dialog, 1002);
        EXPECT_EQ(list.GetCellText(1, 0), "2");
        EXPECT_EQ(list.GetCellText(1, 1), "Row 10   Col 15  ");
    });
    // In order: delete the marks, accept the notice about the report, keep the list when another
    // sign is chosen, and let it go when the sheet closes.
    Answers answers({PromptAnswer::Yes, PromptAnswer::Ok, PromptAnswer::No, PromptAnswer::Yes});
    Click(page, PixelLocatorPage::kVerify);
    EXPECT_EQ(Text(page, PixelLocatorPage::kMarked), "2");

    InNextDialog([](QDialog& dialog) {
        Click(dialog, 1002);
        Click(dialog, kOk.number);
    });
    Click(*m_sheet, DiagnosticsSheet::kPrint);
    std::string report;
    ReadWhole(InDataFolder("LxDiagnostics.Txt"), report);
    EXPECT_THAT(report, HasSubstr("Main                         16x80             RGB16MB            LED    \r\n"));
    EXPECT_THAT(report, HasSubstr("  1        Row 10   Col 18       Down 2    Right 2        Down 2    Right 2         "
                                  "Stuck-Off\r\n"));

    ChooseSign(page, "East");
    EXPECT_EQ(page.SignName(), "Main") << "the person keeps the list";
    EXPECT_EQ(Text(page, PixelLocatorPage::kMarked), "2");
    m_sheet->reject();
    EXPECT_FALSE(m_sheet->isVisible());
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("delete the selected"), HasSubstr("LxDiagnostics.Txt"),
                                             HasSubstr("will be lost"), HasSubstr("will be lost")));
    RunWindows(3000);
    // Closing the sheet also takes the pattern off the sign.
    EXPECT_TRUE(IsDark());
}

TEST_F(Diagnostics, InvertedSignsAreDimmed) {
    auto& page = Open<PixelLocatorPage>(kPixelLocator);
    {
        const Answers answers;
        // With no service to answer, choosing a sign must end in a message.
        m_calls.reset();
        ChooseSign(page, "Main");
        EXPECT_THAT(answers.Texts(), ElementsAre("The sign could not be found!"));
        m_calls.emplace(signclient::kSignService);
        signservice::StartRpcServer(*m_calls, m_computer.Service());
    }
    // Chosen once more, because the first attempt found no sign.
    ChooseSign(page, "Main");
    Click(page, PixelLocatorPage::kInvert);
    RunWindows(1000);
    // The cross at row 1, column 1 is now dark on a lit sign: both ends of the first row are off,
    // and (2, 2), beside the cross, is on.
    EXPECT_TRUE(!IsLit(1, 1) && !IsLit(1, 80) && IsLit(2, 2));
    SignSetup setup;
    CLxCmnSS().GetSignConfig(".", "Main", setup);
    // So many lit lamps are held to a manual level of 127, about half of 255.
    EXPECT_EQ(setup.dimMode, LX_DIM_MANUAL_LEVEL);
    EXPECT_EQ(setup.dimLevel, 127);
}

TEST_F(Diagnostics, LampTestsRunAndBecomeSequences) {
    auto& page = Open<LampTestPage>(kLampTest);
    ChooseSign(page, "Main");
    page.Control<QRadioButton>(LampTestPage::kColumnTest)->setChecked(true);
    Click(page, LampTestPage::kStart);
    RunWindows(500);
    EXPECT_TRUE(IsLit(1, 1) && !IsLit(1, 2));
    // F5 goes on to the next picture at once, without waiting for its time.
    Press(Qt::Key_F5);
    EXPECT_TRUE(!IsLit(1, 1) && IsLit(1, 2));
    // The test still runs by itself after the key: ten seconds later the first column is back.
    RunWindows(10'000);
    EXPECT_TRUE(IsLit(1, 1) && !IsLit(1, 2));
    SavePicture(*m_sheet, "lamp_test");
    Click(page, LampTestPage::kStop);
    RunWindows(1000);
    EXPECT_TRUE(IsDark());

    page.Control<QRadioButton>(LampTestPage::kBrightDimTest)->setChecked(true);
    Click(page, LampTestPage::kStart);
    EXPECT_EQ(Text(page, LampTestPage::kSignStatus), "Bright/Dim--Level 8");
    // Long enough for one step down, from level 8 to 7, which reaches the sign as a dim level of
    // 217.
    RunWindows(2600);
    EXPECT_EQ(Text(page, LampTestPage::kSignStatus), "Bright/Dim--Level 7");
    SignSetup setup;
    CLxCmnSS().GetSignConfig(".", "Main", setup);
    EXPECT_EQ(setup.dimLevel, 217);
    Click(page, LampTestPage::kStop);
    RunWindows(1000);
    // The test changed the dimming of the sign itself, so stopping has to put the mode back.
    CLxCmnSS().GetSignConfig(".", "Main", setup);
    EXPECT_EQ(setup.dimMode, LX_DIM_MANUAL_DIM) << "as an operator wants it";
    // Leaving the page must not light the sign again.
    Open<PhotocellPage>(kPhotocell);
    EXPECT_TRUE(IsDark());

    // On the sign each picture stays as long as the sequence says.
    const SignSetup main{.rows = 16, .columns = 80, .color = LX_RGB16MB, .pixelTech = LX_LED};
    const LampTest columns(LampTest::Columns, main, kDriverSizes[0]);
    Progress progress;
    // Stored twice under one path, as the second time has to replace the file of the first.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(StoreLampTest(columns, main, "C:\\Columns.SQX", progress), "");
    CLxSequenceFile file;
    EXPECT_TRUE(file.Open("C:\\Columns.SQX", LxOpenRead));
    // Four pictures are enough for 80 columns, so a picture lights more than one of them.
    EXPECT_EQ(file.FrameCount(), 4);
    file.Close();
    SignSetup other = main;
    // The test was made for LX_RGB16MB, so storing it for a sign of another colour must fail.
    other.color = LX_MONO1;
    EXPECT_EQ(StoreLampTest(columns, other, "C:\\Columns.SQX", progress), "Error creating sequence C:\\Columns.SQX!");
    EXPECT_TRUE(CLxCmnSS().PlaySequence(".", "Main", "C:\\Columns.SQX", LX_PLAY_CONTINUOUS, 0));
    // After two seconds the first picture is still there; after seven the second has taken its
    // place.
    RunWindows(2000);
    EXPECT_TRUE(IsLit(1, 1) && !IsLit(1, 2));
    RunWindows(5000);
    EXPECT_TRUE(!IsLit(1, 1) && IsLit(1, 2));
}

TEST_F(Diagnostics, PhotocellsAreFollowed) {
    auto& page = Open<PhotocellPage>(kPhotocell);
    const auto& list = *page.Control<ListView>(PhotocellPage::kSigns);
    // East is the second row of the list, and its reading needs time to follow, hence the minute
    // below.
    m_computer.CardOf("East")->SetPhotocell(100);
    RunWindows(60'000);
    SavePicture(*m_sheet, "photocell");
    EXPECT_EQ(list.GetCellText(0, 0), "Main");
    EXPECT_GT(LeadingInt(list.GetCellText(1, 1)), 50);
    // Five seconds without the service are enough for the reading to be taken off the list.
    m_calls.reset();
    RunWindows(5000);
    EXPECT_EQ(list.GetCellText(1, 1), "") << "an old reading would pass for a live one";
    m_calls.emplace(signclient::kSignService);
    signservice::StartRpcServer(*m_calls, m_computer.Service());
    // The page finds the new service by itself, without being opened again.
    RunWindows(5000);
    EXPECT_GT(LeadingInt(list.GetCellText(1, 1)), 50);
}

TEST_F(Diagnostics, LiveDataIsChangedAndKeptInFiles) {
    auto& page = Open<LiveDataPage>(kLiveData);
    const auto lines = [&] {
        RunWindows(500);
        std::vector<std::string> texts;
        const auto& list = *page.Control<QListWidget>(LiveDataPage::kLines);
        for (int i = 0; i < list.count(); ++i) texts.push_back(FromQt(list.item(i)->text()));
        return texts;
    };
    Answers answers;
    // Nothing is chosen yet, so setting and importing are both refused; these give the first two
    // texts checked below.
    Click(page, LiveDataPage::kSetData);
    Click(page, LiveDataPage::kImportData);
    Type(page, LiveDataPage::kData, "Home");
    // Index 3 is input 4, which was not set up. Index 2 is input 3, with its 60 bytes.
    page.Control<QComboBox>(LiveDataPage::kInput)->setCurrentIndex(3);
    Click(page, LiveDataPage::kSetData);
    page.Control<QComboBox>(LiveDataPage::kInput)->setCurrentIndex(2);
    // A line shows 25 bytes, so 60 need three lines; the last is filled up with blanks.
    const std::string blanks(25, ' ');
    EXPECT_THAT(lines(), ElementsAre("  0001:  " + blanks, "  0026:  " + blanks, "  0051:  " + blanks));

    Type(page, LiveDataPage::kData, "Home");
    // Offsets count from 1. At 24 the "Ho" takes the last two places of the first line, 24 and 25,
    // and "me" begins the second at 26.
    Type(page, LiveDataPage::kOffset, "24");
    page.Control<QWidget>(LiveDataPage::kData)->setFocus();
    // Return in the data field does the same as the button.
    Press(Qt::Key_Return);
    EXPECT_THAT(lines(), ElementsAre("  0001:  " + std::string(23, ' ') + "Ho", "  0026:  me" + std::string(23, ' '),
                                     "  0051:  " + blanks));
    SavePicture(*m_sheet, "live_data");
    // Just outside both ends: the 60 bytes have offsets 1 to 60.
    for (const char* offset : {"0", "61"}) {
        Type(page, LiveDataPage::kOffset, offset);
        Click(page, LiveDataPage::kSetData);
    }
    // Answers both file questions, for export and import, with one path, so what was exported is
    // what comes back.
    const auto former = SetFileHook([](const FileQuestion&) { return std::string("C:\\Kept.rtd"); });
    Click(page, LiveDataPage::kExportData);
    RunWindows(500);
    Click(page, LiveDataPage::kClearData);
    EXPECT_THAT(lines(), Contains("  0001:  " + blanks));
    Click(page, LiveDataPage::kImportData);
    EXPECT_THAT(lines(), Contains(HasSubstr(":  me")));
    SetFileHook(former);
    EXPECT_THAT(answers.Texts(),
                ElementsAre("Invalid input # selection!", "No buffer available!",
                            "This input is not set up. Save it on \"RTD Inputs\" first.", "Invalid offset value!",
                            "Invalid offset value!", "Are you sure you wish to clear this RTD Input!"));

    m_calls.reset();
    Click(page, LiveDataPage::kRefresh);
    // The old lines must go as well, since they no longer come from a service.
    EXPECT_THAT(lines(), IsEmpty());
    EXPECT_EQ(answers.Texts().back(), "Error Getting RTD data!");

    // The next service hangs.
    const size_t told = answers.Texts().size();
    Event mayAnswer;
    m_calls.emplace(signclient::kSignService);
    signservice::AnswerSignCalls(*m_calls, m_computer.Service());
    // Set after AnswerSignCalls, so that the ping waits while the other calls keep their usual
    // answers.
    m_calls->Answer(signclient::lxssPing, [&] { mayAnswer.Wait(); });
    EXPECT_EQ(m_calls->Start(), 0u);
    Click(page, LiveDataPage::kRefresh);
    // Nothing is said after four seconds, and one message has come after six, so the page gives up
    // in between.
    RunWindows(4000);
    EXPECT_EQ(answers.Texts().size(), told);
    RunWindows(2000);
    EXPECT_EQ(answers.Texts().size(), told + 1);
    EXPECT_EQ(answers.Texts().back(), "Error Getting RTD data!");
    // Lets the waiting call end. This must happen before the event goes out of scope with the
    // test.
    mayAnswer.Set();
    // Once the service answers, the data is back with no second message.
    EXPECT_THAT(lines(), Contains(HasSubstr(":  me")));
    EXPECT_EQ(answers.Texts().size(), told + 1);
}

// Faces count from 0 here. The result is empty for a face that has no file, and a face beyond the
// list throws.
std::string FileOfFace(int face = 0) {
    SignCalibrationFiles files;
    CLxRegistry::GetSignCalibration("Main", files);
    return files.paths.at(static_cast<size_t>(face));
}

// Adds letter keys to the fixture and opens the intensity page for "Main".
class Balance : public Diagnostics {
protected:
    Balance() {
        // Saved before the page opens, so that it finds these keys.
        HotKeys keys(kIntensityKey, kIntensityCommands);
        keys.SetKey(kModuleRight, 'D');
        keys.SetKey(kModuleFarRight, 'E');
        keys.SetKey(kModuleLeft, 'A');
        keys.SetKey(kRedUp, 'Q');
        keys.SetKey(kFirstColor + 3, 'W');
        keys.SetKey(kToggleOutline, 'O');
        keys.SetKey(kToggleCross, 'C');
        keys.Save();
        m_page = &Open<IntensityPage>(kIntensity);
        ChooseSign(*m_page, "Main");
    }

    // One button starts and stops, so a second call ends the balancing.
    void Start() {
        Click(*m_page, IntensityPage::kStart);
        RunWindows(3000);
    }
    // Row and column count from 0. A lamp has three bytes with red last, and a row has 80 lamps:
    // for row 1, column 9 the index is (80 + 9) * 3 + 2 = 269.
    std::byte RedAt(int row, int column) {
        return m_computer.CardOf("Main")->Picture().bulbs.at(static_cast<size_t>((row * 80 + column) * 3 + 2));
    }

    IntensityPage* m_page;
};

TEST_F(Balance, ModulesBecomeAlikeAndStaySo) {
    Start();
    // Toggles the outline and the cross, then goes one module right, to the weak one.
    for (const int key : {Qt::Key_O, Qt::Key_C, Qt::Key_D}) Press(key);
    // One bit for each face: while balancing the sign shows the first alone, and 0xFF afterwards
    // means no restriction to one.
    EXPECT_EQ(m_computer.CardOf("Main")->Faces(), 1);
    // Column 9 lies in the weak module and column 1 in the one beside it, in the same row of
    // lamps.
    EXPECT_LT(RedAt(1, 9), RedAt(1, 1));
    // Pressed without letting time pass between, so they arrive as one burst.
    for (int i = 0; i < 64; ++i) QTest::keyClick(m_sheet->focusWidget(), Qt::Key_Q);
    EXPECT_EQ(Text(*m_page, IntensityPage::kRedText), "+64");
    // The lamps do not follow 1.8 seconds after the last key; the further six seconds are enough.
    RunWindows(1800);
    EXPECT_LT(RedAt(1, 9), RedAt(1, 1)) << "the person may not be done";
    RunWindows(6000);
    EXPECT_EQ(RedAt(1, 9), RedAt(1, 1));
    SavePicture(*m_sheet, "intensity");

    // Stopping writes the corrections to a file, names it in the registry and gives the sign back.
    Click(*m_page, IntensityPage::kStart);
    RunWindows(3000);
    EXPECT_TRUE(IsDark());
    EXPECT_EQ(m_computer.CardOf("Main")->Faces(), 0xFF);
    const std::string first = FileOfFace();
    FileInfo info;
    EXPECT_EQ(GetInfo(first, info), 0u) << first;
    EXPECT_TRUE(info.isReadOnly);

    // The next time goes on from there, into another file. Closing the sheet is as good as stopping.
    Start();
    // The +64 comes from the file of the first run, not from what the page remembers of a module.
    Press(Qt::Key_D);
    EXPECT_EQ(Text(*m_page, IntensityPage::kRedText), "+64");
    // To the module at the far right, columns 72 to 79, which gets a correction of 1.
    Press(Qt::Key_E);
    Press(Qt::Key_Q);
    Click(*m_sheet, kOk.number);
    // The second file gets the next number; the read-only first one is left as it was.
    EXPECT_THAT(FileOfFace(), HasSubstr(".FA.R02.CAX"));
    CLxCalDocument stored;
    EXPECT_TRUE(stored.Open(FileOfFace(), 16, 80));
    // The right and bottom edges lie outside the rectangle: 8 to 16 is the second module. The
    // first run's 64 must be in the new file beside the new 1.
    for (const auto& [module, red] : {std::pair(BulbRect{8, 0, 16, 8}, 64), {BulbRect{72, 0, 80, 8}, 1}}) {
        PixelCorrection value;
        EXPECT_TRUE(stored.GetAreaAverage(module, value));
        EXPECT_EQ(value.red, red);
    }
    RunWindows(10'000);
    EXPECT_TRUE(IsDark());
    EXPECT_EQ(m_computer.CardOf("Main")->Faces(), 0xFF);
}

TEST_F(Balance, ResettingReachesTheSign) {
    Start();
    // The face has no file yet, so this is the lamp without a correction.
    const std::byte former = RedAt(1, 9);
    Press(Qt::Key_D);
    for (int i = 0; i < 30; ++i) QTest::keyClick(m_sheet->focusWidget(), Qt::Key_Q);
    // Time for the corrections to reach the lamps, which do not follow the keys at once.
    RunWindows(8000);
    EXPECT_GT(RedAt(1, 9), former);
    const Answers answers;
    Click(*m_page, IntensityPage::kResetAll);
    RunWindows(8000);
    EXPECT_EQ(RedAt(1, 9), former);
}

TEST_F(Balance, CancelGivesFacesTheirFormerFiles) {
    // The first round starts without a file: stopping writes R01, and Yes to the question writes
    // R02. The second starts from R02, writes another file on stopping, and No brings R02 back. So
    // R02 is right at the end of both.
    for (const PromptAnswer keeps : {PromptAnswer::Yes, PromptAnswer::No}) {
        const std::string former = FileOfFace();
        Start();
        Press(Qt::Key_Q);
        // Saves a file in the middle of the visit. No at the end has to undo this one too, not
        // just the run in progress.
        Click(*m_page, IntensityPage::kStart);
        EXPECT_NE(FileOfFace(), former);
        Start();
        Press(Qt::Key_Q);
        Answers answers({keeps});
        Click(*m_sheet, kCancel.number);
        EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("Do you wish to save any changes")));
        EXPECT_FALSE(m_sheet->isVisible());
        EXPECT_EQ(FileOfFace() == former, keeps == PromptAnswer::No);
        EXPECT_THAT(FileOfFace(), HasSubstr(".R02."));
        RunWindows(10'000);
        EXPECT_TRUE(IsDark());
        EXPECT_EQ(m_computer.CardOf("Main")->Faces(), 0xFF);
        // Cancel hides the sheet without destroying it, so the next round goes on with the same
        // one.
        m_sheet->show();
        m_sheet->activateWindow();
        RunWindows(3000);
    }
}

TEST_F(Balance, ASignThatWasMadeLargerKeepsItsCorrections) {
    const std::string former = InDataFolder("Main.01Jan27.FA.R01.CAX");
    // Half as high as the sign, which has 16 rows.
    CLxFileCalibration file(8, 80);
    ASSERT_TRUE(file.Open(former, LxOpenCreate));
    file.SetFileData(std::vector(8 * 80 * 3, std::byte{9}));
    ASSERT_TRUE(file.WriteFile());
    file.Close();
    Answers answers;
    m_page->Control<QComboBox>(IntensityPage::kFile)->setEditText(ToQt(former));
    Click(*m_page, IntensityPage::kSend);
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("another size")));
    // The corrections go into a new file of the right size, and the old one stays as it was.
    EXPECT_NE(FileOfFace(), former);
    RunWindows(10'000);
    const auto sent = m_computer.CardOf("Main")->Calibration(0, 0xFF);
    // The upper 8 rows keep their 8 * 80 * 3 = 1920 bytes of 9, and the added rows get none.
    EXPECT_EQ(std::ranges::count(sent, std::byte{9}), 8 * 80 * 3);
}

// The sheet was left open over night.
TEST_F(Balance, WhatOthersSetMeanwhileStays) {
    // Writes straight to the registry, past the page, as another program would. The contents do
    // not matter here, since the test compares nothing but paths.
    const auto set = [](size_t face, const std::string& path) {
        EXPECT_EQ(WriteWhole(path, "x"), 0u);
        SignCalibrationFiles files;
        CLxRegistry::GetSignCalibration("Main", files);
        files.paths.at(face) = path;
        EXPECT_TRUE(CLxRegistry::SetSignCalibration("Main", files));
    };
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    const std::string first = Join(folder, "Main.01Jan27.FA.R01.CAX"), second = Join(folder, "Main.02Jan27.FA.R01.CAX");
    for (const auto& button : {kOk, kCancel}) {
        set(0, first);
        // Going to another page and back makes the intensity page read the registry again, so it
        // knows the first file before others replace it.
        Open<PhotocellPage>(kPhotocell);
        Open<IntensityPage>(kIntensity);
        RunWindows(3000);
        set(0, second);
        set(1, second);
        // For kCancel, No asks for the former files. That must not bring back the first file, as
        // this page was not what replaced it.
        Answers answers({PromptAnswer::No});
        Click(*m_sheet, button.number);
        EXPECT_EQ(FileOfFace(), second);
        m_sheet->show();
        m_sheet->activateWindow();
        RunWindows(3000);
    }
}

TEST_F(Balance, SchedulesGoOnAfterwards) {
    const LampTest columns(LampTest::Columns, m_page->Setup(), kDriverSizes[0]);
    Progress progress;
    EXPECT_EQ(StoreLampTest(columns, m_page->Setup(), "C:\\Columns.SQX", progress), "");
    // Runs through the whole day, so the test does not depend on the hour at which it starts.
    EXPECT_EQ(SaveSchedule("C:\\Day.SDX", signservice::Rows({"SQX C:\\Columns.SQX 0:00 23:59"})), 0u);
    EXPECT_TRUE(CLxCmnSS().PlaySchedule(".", "Main", "C:\\Day.SDX"));
    // Ends five seconds into the next minute: at 20 seconds past it waits 45, and on the full
    // minute 65.
    const auto awaitNextMinute = [] { RunWindows((65 - LocalTimeNow().tm_sec) * 1000); };
    awaitNextMinute();
    EXPECT_FALSE(IsDark());
    Start();
    // The pattern must outlast a change of minute, when the schedule would otherwise put its own
    // picture back.
    const auto picture = m_computer.CardOf("Main")->Picture().bulbs;
    awaitNextMinute();
    EXPECT_EQ(m_computer.CardOf("Main")->Picture().bulbs, picture);
    Click(*m_sheet, kOk.number);
    RunWindows(3000);
    // The schedule comes back within three seconds, without waiting for the next minute.
    EXPECT_FALSE(IsDark());
    EXPECT_NE(m_computer.CardOf("Main")->Picture().bulbs, picture);
}

TEST_F(Balance, WhatCannotBeReadOrWrittenChangesNothing) {
    Answers answers;
    // No file has this name, so starting must end in the message.
    m_page->Control<QComboBox>(IntensityPage::kFile)->setEditText(ToQt("Away.CAX"));
    Click(*m_page, IntensityPage::kStart);
    EXPECT_THAT(answers.Texts(), ElementsAre(HasSubstr("Away.CAX\ncannot be read")));
    // An empty name starts from no corrections.
    m_page->Control<QComboBox>(IntensityPage::kFile)->setEditText({});

    Start();
    Press(Qt::Key_Q);
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    // Sends the data to a folder that does not exist, so saving on stopping fails.
    CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Away");
    Click(*m_page, IntensityPage::kStart);
    EXPECT_THAT(answers.Texts().back(), HasSubstr("cannot be saved"));
    EXPECT_EQ(FileOfFace(), "");
    EXPECT_EQ(Text(*m_page, IntensityPage::kRedText), "+1") << "nothing is lost";
    CLxRegistry::SetFileLocations("C:\\Orvid", folder);
    // Stopping works once the folder is back. The number is still R01, as the failed attempt left
    // no file.
    Click(*m_page, IntensityPage::kStart);
    EXPECT_THAT(FileOfFace(), HasSubstr(".R01."));
}

// Somebody balances the faces of a sign, and changes his mind. Beside him a record of what he expects. Two faces share
// a file at first, and the one of the third lies in a folder of its own, beside another one of its name.
class BalancedFaces : public Balance {
protected:
    static constexpr int kFaces = 3, kModules = 3;
    using Reds = std::array<int, kModules>;  // of the modules at the upper left

    // The seed is fixed unless given, so a failing run can be repeated step for step.
    explicit BalancedFaces(uint32_t seed = 1) : m_random(seed) {
        MakeFolder("C:\\Measured");
        const std::string other = InDataFolder("Main.01Jan27.FA.R01.CAX");
        const std::string measured = "C:\\Measured\\Main.01Jan27.FA.R01.CAX", shared = InDataFolder("Main.All.CAX");
        // Each file has one value throughout, so a mix-up shows at once: 10 in the one nobody
        // uses, 20 in its namesake, 30 in the shared one.
        for (const auto& [path, red] : {std::pair(other, 10), {measured, 20}, {shared, 30}}) {
            CLxFileCalibration file(16, 80);
            EXPECT_TRUE(file.Open(path, LxOpenCreate));
            file.SetFileData(std::vector(16 * 80 * 3, std::byte(red)));
            EXPECT_TRUE(file.WriteFile());
            m_files[path] = {red, red, red};
        }
        SignCalibrationFiles files;
        // The assignment yields m_used, which is then copied over the first three paths; other
        // faces keep an empty one.
        std::ranges::copy(m_used = {measured, shared, shared}, files.paths.begin());
        CLxRegistry::SetSignCalibration("Main", files);
        Reopen();
        // Brings the sign level with the files, so that CheckLamps has a known state to start
        // from.
        CorrectAll();
    }

    // Does one random thing on the page and notes in the record what should come of it. A step
    // that is not possible now does nothing.
    void TakeStep() {
        // Drawn for each step, whether or not it leads to a question.
        const PromptAnswer answer = Pick(2) ? PromptAnswer::Yes : PromptAnswer::No;
        const Answers answers({answer});
        m_step = Pick(9);
        switch (m_step) {
            case 0:
                if (m_isRunning) break;
                // Adds 1 or 2 and wraps round, so the face does change: from 2 it goes to 0 or 1.
                m_face = (m_face + 1 + Pick(kFaces - 1)) % kFaces;
                m_page->Control<QComboBox>(IntensityPage::kFace)->setCurrentIndex(m_face);
                // The page turns to the file of the new face, and a choice not yet sent is
                // dropped.
                m_chosen = Used();
                break;
            case 1: {
                auto* files = m_page->Control<QComboBox>(IntensityPage::kFile);
                if (m_isRunning) break;
                files->setCurrentIndex(Pick(files->count()));
                // Choosing alone gives the face nothing; sending, starting and stopping, or
                // closing does.
                m_chosen = PathOf(FromQt(files->currentText()));
                break;
            }
            case 2:
            case 3:
                Start();
                // m_isRunning still has its value from before the click, so true means that the
                // click has stopped the run.
                m_isRunning ? NoteStopped() : NoteStarted();
                break;
            case 4:
            case 5:
                if (!m_isRunning) break;
                m_module = Pick(kModules);
                m_page->Control<QComboBox>(IntensityPage::kPattern)->setFocus();
                // At most two modules lie to the left, so three steps reach the first from
                // wherever the last correction was made. From there m_module steps lead to the one
                // picked.
                for (int i = 0; i < 3; ++i) Press(Qt::Key_A);
                for (int i = 0; i < m_module; ++i) Press(Qt::Key_D);
                Press(Qt::Key_Q);
                m_reds[static_cast<size_t>(m_module)] += 1;
                m_isChanged = true;
                break;
            case 6:
                if (m_isRunning || !m_page->Control<QWidget>(IntensityPage::kSend)->isEnabled()) break;
                Click(*m_page, IntensityPage::kSend);
                Used() = m_chosen;
                break;
            case 7: {
                const bool isCancelled = Pick(2);
                Click(*m_sheet, isCancelled ? kCancel.number : kOk.number);
                // Cancel with No returns the faces to what they had when the sheet was opened.
                // Otherwise closing counts as stopping, or, with nothing running, gives the face
                // the chosen file.
                if (isCancelled && answer == PromptAnswer::No)
                    m_used = m_usedBefore;
                else if (m_isRunning)
                    NoteStopped();
                else
                    Used() = m_chosen;
                m_isRunning = false;
                // One second may leave corrections on their way to the sign when the sheet opens
                // again; thirty gives them time to arrive.
                RunWindows(Pick(2) ? 1000 : 30'000);
                Reopen();
                break;
            }
            case 8:
                if (m_isRunning) break;
                // One dialog opens from the other, so the hook for the inner one is set while the
                // outer one is in front, ahead of the click that opens it.
                InNextDialog([&](QDialog& sheet) {
                    InNextDialog([&](QDialog& dialog) {
                        auto* files = Control<QComboBox>(dialog, 1424);
                        files->setCurrentIndex(Pick(files->count()));
                        const int face = Pick(kFaces);
                        Control<QListWidget>(dialog, 1423)->item(face)->setSelected(true);
                        // The shown text may be shortened; the data of the entry has the path that
                        // goes to the registry.
                        m_used.at(static_cast<size_t>(face)) = FromQt(files->currentData().toString());
                        Click(dialog, 3);
                        Click(dialog, kOk.number);
                    });
                    Click(sheet, 0x3031);
                });
                Click(*m_page, IntensityPage::kAdvanced);
                // The dialog may have given the current face another file.
                m_chosen = Used();
                break;
        }
    }

    // Compares the registry, the files and the page with the record. Files that no face uses any
    // more are read too, as none may be altered once written.
    void Check() {
        for (int face = 0; face < kFaces; ++face)
            EXPECT_EQ(FileOfFace(face), m_used[static_cast<size_t>(face)]) << face;
        for (const auto& [path, reds] : m_files) EXPECT_EQ(Stored(path), reds) << path;
        const auto* shown = m_page->Control<QComboBox>(IntensityPage::kFile);
        EXPECT_EQ(PathOf(FromQt(shown->currentText())), m_chosen);
    }

    // Waits until corrections have had time to arrive, then compares what the card holds. The face
    // being balanced must have the unsaved values, the others those of their files.
    void CheckLamps() {
        RunWindows(40'000);
        const VirtualCard& card = *m_computer.CardOf("Main");
        EXPECT_EQ(card.Faces(), m_isRunning ? 1 << m_face : 0xFF);
        for (int face = 0; face < kFaces; ++face) {
            EXPECT_EQ(RedsOf(card.Calibration(face, 0xFF)),
                      m_isRunning && face == m_face ? m_reds : m_files[m_used[static_cast<size_t>(face)]])
                << face;
        }
    }

    int m_step = 0;

private:
    // From 0 to below - 1; below must be more than 0.
    int Pick(int below) { return static_cast<int>(m_random() % static_cast<uint32_t>(below)); }
    std::string& Used() { return m_used[static_cast<size_t>(m_face)]; }
    // Names without a folder belong to the data folder, and others are full paths.
    static std::string PathOf(const std::string& name) {
        return name.find('\\') == name.npos ? InDataFolder(name) : name;
    }

    static Reds RedsOf(std::span<const std::byte> corrections) {
        Reds reds{};
        // Takes the red of the first lamp of each module in the top row, at bytes 2, 26 and 50.
        // The bytes are signed, and no corrections at all count as zeros.
        for (size_t i = 0; i < kModules && !corrections.empty(); ++i)
            reds[i] = static_cast<int8_t>(corrections[i * 8 * 3 + 2]);
        return reds;
    }
    static Reds Stored(const std::string& path) {
        CLxCalDocument document;
        EXPECT_TRUE(document.Open(path, 16, 80)) << path;
        return RedsOf(document.GetBytes());
    }

    void CorrectAll() {
        for (int face = 1; face <= kFaces; ++face) {
            // The service counts faces from 1, the record from 0.
            EXPECT_EQ(m_computer.Service().FindSign("Main")->SendCalibrationFile(static_cast<uint32_t>(face)), 0u);
            RunWindows(10'000);
        }
    }
    // Passes through another page so that the intensity page is entered anew. What the faces have
    // at this point is what a later Cancel goes back to.
    void Reopen() {
        m_sheet->show();
        m_sheet->activateWindow();
        Open<PhotocellPage>(kPhotocell);
        Open<IntensityPage>(kIntensity);
        RunWindows(3000);
        m_usedBefore = m_used;
        m_chosen = Used();
    }

    void NoteStarted() {
        // A run starts from the chosen file, which need not be the one the face uses.
        m_reds = m_files[m_chosen];
        m_isRunning = true;
        m_isChanged = false;
    }
    void NoteStopped() {
        m_isRunning = false;
        if (m_isChanged) {
            const std::string made = FileOfFace(m_face);
            // A changed run must have made a file under a new path. If the path were known
            // already, an older file would have been overwritten and emplace would fail.
            EXPECT_TRUE(m_files.emplace(made, m_reds).second) << made;
            m_chosen = made;
        }
        // Without changes no file is made, but the face still takes the chosen one.
        Used() = m_chosen;
    }

    std::mt19937 m_random;
    std::map<std::string, Reds> m_files;  // by path
    // What the faces use now, and what they used when the sheet was last opened.
    std::array<std::string, kFaces> m_used, m_usedBefore;
    std::string m_chosen;
    // Of the run in progress, saved or not; set when it starts and compared with the card while it
    // lasts.
    Reds m_reds{};
    bool m_isRunning = false, m_isChanged = false;
    int m_face = 0, m_module = 0;
};

TEST_F(BalancedFaces, HaveWhatTheirFilesSay) {
    // Ends at the first failure, since after it the record and the page no longer agree and later
    // steps would just repeat it.
    for (int step = 0; step < 60 && !HasFailure(); ++step) {
        TakeStep();
        SCOPED_TRACE(testing::Message() << "step " << step << ": " << m_step);
        Check();
        // Checked at every third step, as the lamps need forty seconds each time.
        if (step % 3 == 0) CheckLamps();
    }
}

}  // namespace
}  // namespace shell
