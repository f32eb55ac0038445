/*
 * Works the console the way an operator does, with keys, clicks and menu commands, and compares
 * what its labels, lists, cells and message boxes then show. The sign service answers in its own
 * time, so a test first waits with Await for a state and then checks details; where nothing may
 * happen, it lets the windows run for a fixed time and looks afterwards. Other consoles are played
 * by a second CLxCmnSS client, by page objects that write the same files, and by registry settings
 * changed behind the window's back. What the console must find at its start has to be stored
 * before Open. ConsoleInterface adds a serial line on which the test itself is the source of data.
 */
#include "apps/display/main_frame.h"

#include <QMenuBar>
#include <QMessageBox>
#include <QScrollBar>
#include <QTabWidget>
#include <csignal>

#include <gmock/gmock.h>
#include <sys/socket.h>

#include "apps/display/console_testing.h"
#include "libs/equipment/rtd_protocol.h"
#include "libs/remoteclient/remoteclient.h"
#include "platform/files/path.h"
#include "platform/link/call_server.h"
#include "platform/link/local_socket.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/virtual_line.h"
#include "platform/time/named.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/find_part.h"
#include "services/sign/schedule/schedule_testing.h"

namespace display {
namespace {

// Two windows one after the other: the first is closed with Weather selected, and the second has
// to come back to it with no Select call.
TEST_F(Console, PlaysWhatIsPickedAndKeepsIt) {
    Open();
    Select({"Local", "Main", "C:\\Orvid\\Data", "News"});
    auto* files = Control<ListView>(*m_window, FilesView::kFileList);
    Await("files", [&] { return files->RowCount() == 2; });
    files->SelectRow(1);
    Press(Qt::Key_P);
    Await("it plays", [&] { return Text(SignPanel::kCurrent) == "Weather"; });
    EXPECT_EQ(FromQt(m_window->windowTitle()), "Orvid Display Control - Local\\Main");
    SavePicture(*m_window, "console");

    // The choice can be read through the registry while the window is still open, so it is not put
    // off until closing.
    std::string service, sign;
    CLxRegistry::GetSignControlCurrent(service, sign);
    EXPECT_EQ(service + " " + sign, "Local Main");

    // Waiting for the dark sign first makes sure that the next name comes from the new frame. A
    // frame that is sent straight to the sign has no file to be named after, so the panel shows
    // "ShowFrame".
    Press(Qt::Key_B);
    Await("it is dark", [&] { return Text(SignPanel::kCurrent).empty(); });
    ASSERT_TRUE(CLxCmnSS().ShowFrame("Local", "Main", std::string(160, '\x11')));
    Await("somebody tests its lamps", [&] { return Text(SignPanel::kCurrent) == "ShowFrame"; });
    m_window->close();

    // The list is looked up anew, as the former pointer belongs to the window that was closed.
    Open();
    files = Control<ListView>(*m_window, FilesView::kFileList);
    Await("the file is selected again", [&] { return files->SelectedRow() == 1; });
    // Return goes to whatever has the focus after opening. That it plays Weather shows that the
    // focus came back to the files along with the selection.
    QTest::keyClick(m_window->focusWidget(), Qt::Key_Return);
    Await("it plays again", [&] { return Text(SignPanel::kCurrent) == "Weather"; });
}

TEST_F(Console, StepsThroughTheFramesOfASequence) {
    Open();
    Select({"Local", "Main", "C:\\Orvid\\Data", "News"});
    auto* files = Control<ListView>(*m_window, FilesView::kFileList);
    Await("files", [&] { return files->RowCount() == 2; });
    files->SelectRow(0);
    // No sequence waits for a frame yet, so the command has to be refused. It becomes available
    // once the sign is known to play in Sel Frame mode.
    EXPECT_FALSE(Do(kShowFrame));
    Control<QListWidget>(*m_window, SignPanel::kDisplayMode)->setCurrentRow(static_cast<int>(DisplayMode::SelFrame));
    Press(Qt::Key_P);
    Await("it waits for a frame", [&] { return m_window->GetCommands().State(kShowFrame).isEnabled; });
    auto* frame = Control<QSpinBox>(*m_window, SignPanel::kFrame);
    // That the command is enabled does not tell that the number of frames has arrived. Without
    // this second wait F12 could be pressed while the box still has another maximum.
    Await("its frames are known", [&] { return frame->maximum() == 3; });
    // The first press leads to frame 1, and the fourth stays at 3: stepping ends at the last frame
    // and does not begin again.
    for (int expected : {1, 2, 3, 3}) {
        Press(Qt::Key_F12);
        EXPECT_EQ(frame->value(), expected);
    }
    // A client of its own asks the service directly, so the check does not rest on what the
    // console believes.
    CLxCmnSS signs;
    SignFrameStatus shown;
    // The lambda that is returned outlives this call, so it has to hold a copy of number; a
    // reference would dangle. signs and shown live until the end of the test and may be referred
    // to.
    const auto shows = [&](int number) {
        return [=, &signs, &shown] { return signs.GetFrameStatus("Local", "Main", shown) && shown.frame == number; };
    };
    Await("the frame shows", shows(3));

    // The sign still shows frame 3 while the 2 stands in the box without Return. An update from
    // the sign in these 700 ms would put the 3 back if the box took it.
    frame->setFocus();
    frame->selectAll();
    QTest::keyClicks(frame, QStringLiteral("2"));
    RunWindows(700);
    EXPECT_EQ(frame->value(), 2) << "nobody takes away what is being typed";
    Press(Qt::Key_Return);
    Await("the frame that was typed shows", shows(2));
    // Return has ended the typing, so from here on the box has to follow the sign again, even when
    // somebody else moves it from 2 to 1.
    ASSERT_TRUE(signs.SelectFrame("Local", "Main", 1));
    Await("what another console selects", [&] { return frame->value() == 1; });
    // The default is changed by another client as well, and the console has to notice without
    // being asked to refresh.
    ASSERT_TRUE(
        signs.SetDefaultSequence("Local", "Main", kLibrary + std::string("\\Weather.SQX"), LX_PLAY_CONTINUOUS, 0));
    Await("the default that it sets",
          [&] { return Control<QPushButton>(*m_window, kSetDefault)->toolTip().contains(QStringLiteral("Weather")); });

    // The answer has to be arranged before P is pressed, because the question for the number of
    // times comes up while the key is handled. The sign must then still be in the Sel Frame mode
    // from above, and no message may have been shown.
    Answers answers;
    InNextDialog([](QDialog& dialog) { Click(dialog, 2); });
    Control<QListWidget>(*m_window, SignPanel::kDisplayMode)->setCurrentRow(static_cast<int>(DisplayMode::NumTimes));
    Press(Qt::Key_P);
    RunWindows(500);
    ASSERT_TRUE(signs.GetFrameStatus("Local", "Main", shown));
    EXPECT_EQ(shown.mode, LX_PLAY_SEL_FRAME) << "Cancel sends nothing";
    EXPECT_TRUE(answers.Texts().empty());
}

TEST_F(Console, TabLeadsFromTheTreeToTheFiles) {
    // The console starts with schedules and is then switched to sequences, so the order of Tab is
    // tried after the list has been exchanged and not just as it was first built.
    Selection last;
    last.fileType = FileType::Schedule;
    last.Save();
    Open();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&*m_window));
    auto* type = Control<QComboBox>(*m_window, CMainFrame::kFileType);
    type->setCurrentIndex(static_cast<int>(FileType::Sequence));
    // Qt emits activated for a choice by the user, not for setCurrentIndex, so the test has to
    // send it itself.
    Q_EMIT type->activated(type->currentIndex());
    Control<QWidget>(*m_window, FilesView::kTree)->setFocus();
    Press(Qt::Key_Tab);
    const QWidget* files = Control<QWidget>(*m_window, FilesView::kFileList)->parentWidget();  // as names, or in detail
    EXPECT_TRUE(files->isAncestorOf(m_window->focusWidget()));
}

// Until another sign is selected.
TEST_F(Console, KeepsTheDisplayModeThatWasChosen) {
    // Hall plays in Single Step before the console opens. That mode can get into the list from the
    // sign alone, as nobody chooses it in this test.
    ASSERT_TRUE(
        CLxCmnSS().PlaySequence("Local", "Hall", kLibrary + std::string("\\Intro.SQX"), LX_PLAY_SINGLE_STEP, 0));
    Open();
    auto* modes = Control<QListWidget>(*m_window, SignPanel::kDisplayMode);
    const auto choose = [&](DisplayMode mode) { modes->setCurrentRow(static_cast<int>(mode)); };
    // Next Frame is enabled once the status of a sign in Single Step has come, so it serves as the
    // sign that an answer is there.
    const auto isKnown = [&] { return m_window->GetCommands().State(kNextFrame).isEnabled; };
    Select({"Local", "Main"});
    RunWindows(500);
    Select({"Local", "Hall"});
    Await("the mode of the sign", [&] { return modes->currentRow() == static_cast<int>(DisplayMode::SingleStep); });
    // The operator's choice now differs from what Hall does. After Refresh the status reports
    // Single Step again, and One Time has to stand nevertheless, because the sign is still the
    // same one.
    choose(DisplayMode::OneTime);
    Do(kRefresh);
    Await("the sign", isKnown);
    EXPECT_EQ(modes->currentRow(), static_cast<int>(DisplayMode::OneTime));

    // This time the choice is made while no service runs. The first status after the start must
    // not bring a mode with it that replaces the choice.
    Select({"Local", "Main"});
    m_service.Stop();
    choose(DisplayMode::NumTimes);
    m_service.Start();
    Await("the files", [&] { return Text(SignPanel::kCurrent).empty(); });
    EXPECT_EQ(modes->currentRow(), static_cast<int>(DisplayMode::NumTimes));
}

TEST_F(Console, NamesWhatAScheduleHasOnShow) {
    // The entry runs from 0:00 to 23:59, so that it is due at practically whatever time of day the
    // test runs.
    SaveSchedule("C:\\Week.SDX", signservice::Rows({std::string("SQX ") + kLibrary + "\\Intro.SQX 0:00 23:59"}));
    Open();
    Select({"Local", "Main", "C:\\Orvid\\Data", "News"});
    ASSERT_TRUE(CLxCmnSS().PlaySchedule("Local", "Main", "C:\\Week.SDX"));
    std::vector<std::string> names;
    Await("the sequence", [&] {
        // Each change of the text is noted once. names.empty() has to be asked first, since back()
        // of an empty vector is undefined; the first call therefore stores a name in any case, and
        // the last line of the lambda can rely on one.
        if (const std::string name = Text(SignPanel::kCurrent); names.empty() || names.back() != name)
            names.push_back(name);
        return names.back() == "Intro";
    });
    // From nothing straight to "Intro": a passing "Week", the name of the schedule itself, would
    // stand between the two and fail here.
    EXPECT_EQ(names, (std::vector<std::string>{"", "Intro"}));
}

// Whoever says yes means the schedule that the question names.
TEST_F(Console, AsksNoMoreAboutAScheduleThatHasGivenWay) {
    for (const char* schedule : {"C:\\Week.SDX", "C:\\Gala.SDX"})
        SaveSchedule(schedule, signservice::Rows({std::string("SQX ") + kLibrary + "\\Intro.SQX 0:00 23:59"}));
    // The schedule runs before the console opens, so the console comes upon it when the sign is
    // selected, and asks.
    ASSERT_TRUE(CLxCmnSS().PlaySchedule("Local", "Main", "C:\\Week.SDX"));
    Open();
    Select({"Local", "Main", "C:\\Orvid\\Data", "News"});
    // The box is looked for anew each time and not kept, since it is to vanish during the test and
    // a kept pointer would dangle.
    const auto question = [&] { return m_window->findChild<QMessageBox*>(); };
    Await("the question", [&] { return question() && question()->isVisible(); });
    EXPECT_TRUE(question()->text().contains(QStringLiteral("Week")));
    // Gala takes the place of Week while the question about Week is open. Nobody answers it; the
    // console has to take it away by itself, or a Yes would end a schedule that the operator was
    // not asked about.
    ASSERT_TRUE(CLxCmnSS().PlaySchedule("Local", "Main", "C:\\Gala.SDX"));
    Await("it goes", [&] { return !question(); });
}

TEST_F(Console, KeepsWhatIsSelectedWhileItsServiceIsAway) {
    Open();
    Select({"Local", "Main", "C:\\Orvid\\Data", "News"});
    Await("files", [&] { return Control<ListView>(*m_window, FilesView::kFileList)->RowCount() == 2; });
    m_window->close();
    // The service goes while no window is open, so the second one knows the place from what was
    // saved and cannot check it. It must keep the selection until the service can confirm it.
    m_service.Stop();

    Open();
    const auto isMissed = [&] { return Text(SignPanel::kCurrent) == "Sign service unavailable."; };
    Await("the operator reads of it", isMissed);
    RunWindows(500);
    SavePicture(*m_window, "no service");
    m_service.Start();
    const auto files = [&] { return Control<ListView>(*m_window, FilesView::kFileList)->RowCount(); };
    Await("the files are there again", [&] { return files() == 2; });

    // The sign changes to 32 rows while nobody can tell the console. Once the service is back, the
    // console has to ask for the size again instead of relying on the one it knew, and the files
    // of the library no longer fit.
    m_service.Stop();
    m_computer.SetSign("Main", {.rows = 32});
    Await("the operator reads of it once more", isMissed);  // no service is back between two questions
    m_service.Start();
    Await("they are for signs of another size", [&] { return files() == 0; });
}

TEST_F(Console, FindsWhatIsSetUpWhileItIsOpen) {
    // What the tree shows is set up piece by piece while the window is open: first the service,
    // then a network service, then a folder of files, then a library in it. A call of Row whose
    // result is dropped is there for the row to be found.
    m_service.Stop();
    Open();
    Row({"Local", "Not available"});
    CLxRegistry::SetRegistryServiceType("Network", "North", "Local Network");
    Row({"North"});
    m_service.Start();
    // The server is registered before its folder exists and holds no library at first, so the tree
    // has to say "No Libraries" and to replace that later.
    CLxRegistry::SetRegistryServers("C:\\Disk\n");
    MakeFolder("C:\\Disk");
    Row({"Local", "Main", "C:\\Disk", "No Libraries"});
    // The outer folder has to come first, as the library lies within it. The tree shows the
    // library as "Late", without the ending of its folder.
    for (const char* folder : {"C:\\Disk\\16x80.Mono1.L.Sign", "C:\\Disk\\16x80.Mono1.L.Sign\\Late.Lib"})
        MakeFolder(folder);
    Select({"Local", "Main", "C:\\Disk", "Late"});
    // The file comes after the library has been selected and shown empty, so the list has to find
    // it with no further click.
    RunWindows(100);
    Copy(std::string(kLibrary) + "\\Intro.SQX", "C:\\Disk\\16x80.Mono1.L.Sign\\Late.Lib\\Intro.SQX");
    Await("its files", [&] { return Control<ListView>(*m_window, FilesView::kFileList)->RowCount() == 1; });
    m_service.Stop();
    // The state is appended to the name after three spaces. Comparing the end of the text leaves
    // the name out of it.
    const auto isAway = [&] { return Row({"Local", "Main"})->text(0).endsWith(QStringLiteral("   Not available")); };
    Await("the operator reads that it has gone", isAway);
    EXPECT_FALSE(Row({"Local", "Main"})->toolTip(0).isEmpty());
    m_service.Start();
    Await("and that it is back", [&] { return !isAway(); });
}

TEST_F(Console, ShowsServicesThatAreReachedByDialling) {
    // A folder is registered for a service that is reached through the phone entry "Stadium". As
    // long as the remote service does not say that this entry is connected, the tree must not show
    // it.
    CLxRegistry::SetRegistryServers("C:\\Stadium\n", "North", "Stadium");
    CallServer remote(remoteclient::kRemoteService);
    remote.Answer(remoteclient::lxrsPing, [] {});
    remote.Answer(remoteclient::lxrsListConnectedPhoneEntries,
                  [](OutBytes& entries) { return entries.AddLine("Stadium"); });
    Open();
    Row({"Local", "Main"});
    auto* tree = Control<QTreeWidget>(*m_window, FilesView::kTree);
    EXPECT_EQ(tree->topLevelItemCount(), 2);
    // The remote service starts after the tree has been built, so its two answers come too late
    // for the first look. Setting the event is what tells the console to ask again.
    ASSERT_EQ(remote.Start(), 0u);
    NamedEvent(remoteclient::kRemoteNotificationEvent).Set();
    Await("the service", [&] { return tree->topLevelItemCount() == 3; });
    // The new service takes place 1, between the two that were there, and carries the phone entry
    // in parentheses before its name.
    EXPECT_TRUE(tree->topLevelItem(1)->text(0).startsWith(QStringLiteral("(Stadium)   ")));
}

TEST_F(Console, ShowsWhatOtherProgramsHaveSaved) {
    Open();
    Select({"Local", "Main", "C:\\Orvid\\Data", "News"});
    auto* files = Control<ListView>(*m_window, FilesView::kFileList);
    Await("files", [&] { return files->RowCount() == 2; });
    files->SelectRow(1);
    // Another window takes the activation away, so that the console is activated again later. The
    // file is copied in between, as if a program in front had saved it.
    QWidget other;
    other.show();
    other.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&other));
    Copy(std::string(kLibrary) + "\\Intro.SQX", std::string(kLibrary) + "\\Late.SQX");
    m_window->activateWindow();
    RunWindows(100);
    EXPECT_EQ(files->GetCellText(1, 0), "Weather") << "it may be about to be clicked";
    Await("the new file", [&] { return files->RowCount() == 3; });
    // Late sorts between Intro and Weather, so Weather moves from row 1 to row 2. The selection
    // has to follow the file and not the row, or the next P would play Late.
    EXPECT_EQ(files->GetCellText(1, 0), "Late");
    EXPECT_EQ(files->GetCellText(files->SelectedRow(), 0), "Weather");
}

// Unless it is asked about them, closing the console would drop them.
TEST_F(Console, KeepsPropertiesThatWereChanged) {
    Open();
    Select({"Local", "Main", "C:\\Orvid\\Data", "News"});
    auto* files = Control<ListView>(*m_window, FilesView::kFileList);
    Await("files", [&] { return files->RowCount() == 2; });
    files->SelectRow(0);
    Do(kProperties);
    const auto sheet = [&] { return FindPart<CLxCmnDlgFileProp>(*m_window); };
    Await("properties", [&] { return sheet() && sheet()->isVisible(); });
    sheet()->findChild<QTabWidget*>()->setCurrentIndex(2);
    constexpr int kKeywords = 1259;
    Type(*sheet(), kKeywords, "Matinee");
    // The Yes has to be ready before close, which asks while it runs. Exactly one question is
    // expected: the open sheet is asked about its change once.
    Answers answers({PromptAnswer::Yes});
    m_window->close();
    EXPECT_EQ(answers.Texts().size(), 1u);
}

TEST_F(Console, SaysWhatIsMissing) {
    Open();
    // Each case names the place that is selected, the command and the one message expected. Blank
    // needs no more than a sign, while Play also needs a folder and a library and, once it has
    // those, a file.
    const struct {
        std::vector<std::string> place;
        int fileType, command;
        const char* text;
    } cases[] = {
        {{"Local"}, 0, kPlay, "Must select service, sign, server, and library."},
        {{"Local"}, 0, kBlank, "Must select service and sign."},
        {{"Local", "Main", "C:\\Orvid\\Data", "News"}, 0, kPlay, "Must select file to play."},
        {{"Local", "Main", "C:\\Orvid\\Data", "News"}, 0, kPreview, "Select file to preview"},
    };
    for (const auto& c : cases) {
        Select(c.place);
        // Made anew for each case and after the selection, so that just the messages of this
        // command are collected.
        Answers answers;
        Do(c.command);
        EXPECT_EQ(answers.Texts(), std::vector<std::string>{c.text});
    }

    // With "Local" alone selected, Blank would complain as in the second case above. That no
    // message comes shows that B did not reach the command while the menu bar had the focus.
    Select({"Local"});
    Answers answers;
    m_window->menuBar()->setFocus();
    Press(Qt::Key_B);
    EXPECT_TRUE(answers.Texts().empty()) << "after Alt, letters are for the menus";
}

TEST_F(ConsolePages, PlayAtAClick) {
    Open();
    OpenPage(1);
    EXPECT_EQ(Captions(), "Intro,Weather,Gone,,,,");
    EXPECT_EQ(FromQt(m_window->windowTitle()), "Orvid Display Control - Local\\Main");
    // Cells have their control numbers from 102 on, so 103 is Cell(1), "Weather", and 105 is
    // Cell(3).
    Click(*m_window, 103);
    const int64_t start = Ticks();
    Await("it plays", [&] { return Text(SignPanel::kCurrent) == "Weather"; });
    std::printf("a click shows after %d ms\n", static_cast<int>((Ticks() - start) / kTicksPerMillisecond));
    EXPECT_TRUE(FromQt(Cell(1).toolTip()).ends_with("[Played : 1]"));

    // Left leads from Weather to Intro, and Return asks for it while Weather plays, so it has to
    // wait in the queue and not cut in.
    Press(Qt::Key_Left);
    Press(Qt::Key_Return);
    // The last argument marks the key as repeating. Qt sends ShortcutOverride before the key
    // itself, so a held Return shows up here first; neither it nor the double click below may
    // queue Intro again.
    QKeyEvent held(QEvent::ShortcutOverride, Qt::Key_Return, Qt::NoModifier, QString(), true);
    QCoreApplication::sendEvent(m_window->focusWidget(), &held);
    QTest::mouseDClick(&Cell(0), Qt::LeftButton);  // the second half of it
    QTest::mouseRelease(&Cell(0), Qt::LeftButton);
    const auto* queue = Control<QListWidget>(*m_window, SignPanel::kQueue);
    Await("the next one waits", [&] { return queue->count() == 1; });
    Press(Qt::Key_N);
    Await("it plays", [&] { return Text(SignPanel::kCurrent) == "Intro"; });
    EXPECT_EQ(queue->count(), 0) << "once, however long the key is held, and with a double click, too";
    // Right leads back to Weather. Immediate plays it at once, though Intro is on show, and does
    // not put it in the queue.
    Press(Qt::Key_Right);
    EXPECT_TRUE(Do(kImmediate));
    Await("it plays", [&] { return Text(SignPanel::kCurrent) == "Weather"; });

    // The file of "Gone" does not exist, so Cell(2) is marked. Cell(5) is empty and still counts
    // as valid: there is nothing in it that could be missing.
    EXPECT_TRUE(Do(kVerifyPage));
    Await("the cell without a file is marked", [&] { return !Cell(2).IsValid(); });
    EXPECT_TRUE(Cell(0).IsValid() && Cell(5).IsValid());
    SavePicture(*m_window, "page");
}

TEST_F(ConsolePages, SayThatTheirSignIsGone) {
    // The name of the sign is stored in the page, so it can outlive the sign. The page is changed
    // before Open for the console to come upon it like that.
    CLxFileDCPage scores("Scores");
    scores.ReadPageData();
    scores.SetSignName("Deleted");
    EXPECT_TRUE(scores.WritePageData());
    Open();
    OpenPage(1);
    Await("the operator reads it", [&] { return Text(SignPanel::kCurrent) == "There is no sign \"Deleted\"."; });
}

TEST_F(ConsolePages, StayWhereTheyAreWhileTheSignChanges) {
    CLxFileDCPage scores("Scores");
    scores.ReadPageData();
    const std::string path = std::string(kLibrary) + "\\Weather.SQX";
    // Cell 3 plays in Sel Frame mode, which brings up the box for the frame; cell 4 has a file
    // name of 150 letters. Both ask for room and could push the controls around.
    Write(scores, 3, {"Play Sequence", "Frame", "", path, "Sel Frame", 0, 2});
    Write(scores, 4,
          {"Play Sequence", "Far", "", kLibrary + std::string("\\") + std::string(150, 'x') + ".SQX", "Continuous"});
    Open();
    OpenPage(1);
    const auto places = [&] {
        std::vector<QRect> rects;
        // The command numbers are turned into int because a braced list in a range-based for needs
        // one type for all its elements. Two cells and four buttons stand for the whole layout.
        for (int control : {102, 107, int{kNext}, int{kStop}, int{kClearQueue}, int{kBlank}}) {
            const QWidget* clicked = platform::Control<QWidget>(*m_window, control);
            // The place is taken relative to the window. Relative to its parent a control would
            // seem to stay even if the whole bar around it had moved.
            rects.emplace_back(clicked->mapTo(&*m_window, QPoint()), clicked->size());
        }
        return rects;
    };
    Await("the sign is known", [&] { return !Text(CMainFrame::kSelected).empty(); });
    // The layout has to be at rest before the places are noted, or the last of opening the page
    // would be taken for a shift.
    RunWindows(500);
    const std::vector<QRect> before = places();
    Click(*m_window, 105);
    Await("its frames can be selected", [&] { return Control<QSpinBox>(*m_window, SignPanel::kFrame)->isVisible(); });
    Cell(4).setFocus();
    RunWindows(100);
    EXPECT_EQ(places(), before);
    SavePicture(*m_window, "long path");
}

// Ctrl+C is for whoever thinks of the cell.
TEST_F(ConsolePages, KeepTheQueueWhenOtherKeysArePressed) {
    // The letter C clears the queue, with or without Alt. With Ctrl or Shift it must not, so an
    // entry has to wait in the queue first for the test to mean something.
    Open();
    OpenPage(1);
    Click(*m_window, 103);
    Await("it plays", [&] { return Text(SignPanel::kCurrent) == "Weather"; });
    Click(*m_window, 102);
    auto* queue = Control<QListWidget>(*m_window, SignPanel::kQueue);
    Await("the next one waits", [&] { return queue->count() == 1; });
    for (const auto held : {Qt::ControlModifier, Qt::ShiftModifier})
        QTest::keyClick(m_window->focusWidget(), Qt::Key_C, held);
    RunWindows(500);
    EXPECT_EQ(queue->count(), 1);
    // Alt+C does clear it, so the queue could have been cleared all the time and was kept because
    // of the modifiers.
    QTest::keyClick(m_window->focusWidget(), Qt::Key_C, Qt::AltModifier);
    Await("the queue is clear", [&] { return queue->count() == 0; });
}

TEST_F(ConsolePages, HaveNoKeysInTheirNames) {
    // Qt takes & in a caption for the mark of a shortcut: "AT&T" would be drawn without the & and
    // react to Alt+T.
    CLxFileDCPage page("Scores");
    Write(page, 0, {"Play Sequence", "AT&T", "", std::string(kLibrary) + "\\Intro.SQX", "Continuous"});
    CLxFileDCGroup group("Game");
    group.SetPageName("R&D");
    // The new page is put at place 0 of the group, so Scores, which is page 1 in other tests, is
    // page 2 here.
    EXPECT_TRUE(group.WritePage(0));
    Open();
    // In the text of a tab && stands for one & that is drawn, so the name has to be doubled there.
    EXPECT_EQ(FromQt(Control<QTabBar>(*m_window, CMainFrame::kPageTabs)->tabText(1)), "R&&D");
    OpenPage(2);
    EXPECT_EQ(Captions(), "AT&T,Weather,Gone,,,,");
    EXPECT_TRUE(Cell(0).shortcut().isEmpty()) << "Alt+T would play it";
}

TEST_F(ConsolePages, AreSharedWithOtherConsoles) {
    Selection last;
    last.page = 1;
    last.displayMode = DisplayMode::OneTime;
    last.Save();
    Open();
    EXPECT_EQ(Captions(), "Intro,Weather,Gone,,,,");
    // Another console writes cells 0 and 4 while this one still shows the page as it read it.
    CLxFileDCPage other("Scores");
    Write(other, 0, {"Play Sequence", "Theirs", "", "C:\\Theirs.SQX", "Continuous"});
    Write(other, 4, {"Play Sequence", "New", "", "C:\\New.SQX", "Continuous"});
    {
        Answers answers;
        // Shift moves cell 1 to cell 4, which looks empty here but holds "New" by now, so the move
        // is refused and Weather stays where it was. The question about cell 0 still says "Intro",
        // and after the Yes that is refused as well, since "Theirs" is stored there. Both cells
        // then show what is stored.
        Drag(1, 4, Qt::ShiftModifier);
        Cell(0).setFocus();
        Do(kClearCell);
        const auto isRefused = testing::HasSubstr("changed elsewhere");
        EXPECT_THAT(answers.Texts(), testing::ElementsAre(isRefused, "Clear cell \"Intro\"?", isRefused));
        EXPECT_EQ(Captions(), "Theirs,Weather,Gone,,New,,");
        EXPECT_TRUE(Do(kClearCell)) << "by now the operator knows what it is";
    }
    // Nothing is done to cell 5 here, so the change shows once the page is left and opened again.
    // Cell 0 is empty from the Clear above.
    Write(other, 5, {"Play Sequence", "Late", "", "C:\\Late.SQX", "Continuous"});
    OpenPage(2);
    OpenPage(1);
    EXPECT_EQ(Captions(), ",Weather,Gone,,New,Late,");

    // A page is put before the others, so Scores moves from tab 1 to tab 2. The dialog is
    // cancelled, yet the pages are read again after it, and the selection has to follow the page
    // and not its number.
    CLxFileDCGroup group("Game");
    group.SetPageName("Opening");
    EXPECT_TRUE(group.WritePage(0));
    InNextDialog([](QDialog& dialog) { dialog.reject(); });
    Do(kConfigurePages);
    EXPECT_EQ(Control<QTabBar>(*m_window, CMainFrame::kPageTabs)->currentIndex(), 2) << "another one stands before it";
    EXPECT_EQ(Captions(), ",Weather,Gone,,New,Late,");
}

TEST_F(ConsolePages, ComeWithTheirFolderAndStayWithoutIt) {
    QuietShare share;
    // Where the system does not allow a share to be mounted, the test is skipped and does not
    // count as failed.
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    for (const std::string file : {"Config.dc", "Game.dcg", "Scores.dcp", "Opening.dcp"})
        EXPECT_EQ(Copy("C:\\Orvid\\Data\\" + file, "B:\\" + file), 0u);
    CLxRegistry::SetFileLocations("C:\\Orvid", "S:\\");
    Selection last;
    last.page = 1;
    last.Save();
    // The folder of the pages does not answer when the console starts, so there is just the tab
    // without a page. The saved page 1 must not be forgotten over that.
    share.Fail();
    Open();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&*m_window));
    EXPECT_EQ(Control<QTabBar>(*m_window, CMainFrame::kPageTabs)->count(), 1);
    share.Answer();
    // The console looks for its pages when its activation changes. Sending the event directly
    // spares the test another window.
    QEvent isBack(QEvent::ActivationChange);
    QCoreApplication::sendEvent(&*m_window, &isBack);
    EXPECT_EQ(Captions(), "Intro,Weather,Gone,,,,") << "where the operator was";
    // Now the share fails after the pages have been read. Neither Refresh nor leaving the page and
    // coming back may throw away what is known of them.
    share.Fail();
    OpenPage(0);
    Do(kRefresh);
    OpenPage(1);
    EXPECT_EQ(Captions(), "Intro,Weather,Gone,,,,");
}

TEST_F(ConsolePages, HaveAHundredCellsAtMost) {
    CLxFileDCPage scores("Scores");
    scores.ReadPageData();
    // 20 times 10 would be 200 cells. With numbers from 102 on, the hundredth is 201, and 202 must
    // not exist.
    scores.SetGridRows(20);
    scores.SetGridCols(10);
    EXPECT_TRUE(scores.WritePageData());
    Open();
    OpenPage(1);
    EXPECT_TRUE(FindControl(*m_window, 102 + 99));
    EXPECT_FALSE(FindControl(*m_window, 102 + 100));
}

TEST_F(ConsolePages, TellInOneWindowWhatFailed) {
    Open();
    OpenPage(1);
    Click(*m_window, 103);
    Await("it plays", [&] { return Text(SignPanel::kCurrent) == "Weather"; });
    Click(*m_window, 102);
    auto* queue = Control<QListWidget>(*m_window, SignPanel::kQueue);
    Await("the next one waits", [&] { return queue->count() == 1; });
    // Intro still waits in the queue when the service goes, so there is an entry left that can no
    // longer be played.
    m_service.Stop();
    const auto failures = [&] { return FindPart<FailureWindow>(*m_window); };
    // Four orders fail, but Intro is among them twice and has one row: the list grows to three, in
    // the order in which each first failed. A box for each failure would stop the operator from
    // clicking on.
    for (int cell : {102, 103, 102}) Click(*m_window, cell);
    Press(Qt::Key_B);
    Await("the reasons",
          [&] { return failures() && Control<ListView>(*failures(), FailureWindow::kList)->RowCount() == 3; });
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
    const auto* list = Control<ListView>(*failures(), FailureWindow::kList);
    for (const auto& [row, what] : {std::pair(0, "Intro"), std::pair(1, "Weather"), std::pair(2, "Blank")}) {
        EXPECT_EQ(list->GetCellText(row, 0), "Local\\Main");
        EXPECT_EQ(list->GetCellText(row, 1), what);
        EXPECT_EQ(list->GetCellText(row, 2), "Sign service unavailable.");
    }
    SavePicture(*failures(), "failures");
    Await("what nobody will play has gone", [&] { return queue->count() == 0; });
}

TEST_F(ConsolePages, AreArrangedByDragging) {
    Open();
    OpenPage(1);
    // Ctrl copies, so Intro stands in both places afterwards; Shift moves, so cell 1 is empty.
    Drag(0, 5, Qt::ControlModifier);
    EXPECT_EQ(Captions(), "Intro,Weather,Gone,,,Intro,");
    Drag(1, 4, Qt::ShiftModifier);
    EXPECT_EQ(Captions(), "Intro,,Gone,,Weather,Intro,");
    // After the drag the focus is on cell 4, where Weather was dropped, and Cut empties that one.
    // Up then leads to cell 2, "Gone", since the page is two cells wide.
    EXPECT_TRUE(Do(kCutCell));
    Press(Qt::Key_Up);
    // The first paste is answered with No and changes nothing; the second with Yes. That it still
    // pastes Weather shows that the No did not use up what had been cut.
    Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    for (const char* captions : {"Intro,,Gone,,,Intro,", "Intro,,Weather,,,Intro,"}) {
        EXPECT_TRUE(Do(kPasteCell));
        EXPECT_EQ(Captions(), captions);
    }
    EXPECT_THAT(answers.Texts(), testing::ElementsAre("Replace cell \"Gone\"?", "Replace cell \"Gone\"?"));
    // The cell is read from the stored page through another object, so the move has reached the
    // file and not just the window.
    CLxFileDCPage stored("Scores");
    stored.ReadCell(2);
    EXPECT_EQ(stored.GetCellName(), "Weather");
}

// Ctrl is held for the copy, and Tab turns the page then.
TEST_F(ConsolePages, KeepTheirCellsWhenTheyAreTurnedWhileOneIsDragged) {
    CLxFileDCPage opening("Opening");
    opening.ReadPageData();
    // Six cells, so that the page which appears during the drag has a cell 3 to drop on.
    opening.SetGridRows(3);
    opening.SetGridCols(2);
    EXPECT_TRUE(opening.WritePageData());
    Open();
    OpenPage(1);
    // The page is turned in the middle of the drag. The drop then falls on cell 3 of a page that
    // the dragged cell does not come from, and must change nothing there.
    Drag(0, 3, Qt::ControlModifier, [this] { OpenPage(2); });
    EXPECT_EQ(Captions(), "Blank all,,,,,,");
}

// Only pages of sequences have a sign.
TEST_F(ConsolePages, DoWhatTheirCellsSayWhereverThoseArePasted) {
    Open();
    // First a script goes from page 2 to a page of sequences. Clicking it has to run the script,
    // not to play something, because what counts is the kind of the cell and not that of the page.
    OpenPage(2);
    EXPECT_TRUE(Do(kCopyCell));
    OpenPage(1);
    Cell(3).setFocus();
    EXPECT_TRUE(Do(kPasteCell));
    Click(*m_window, 105);
    const auto question = [&] { return m_window->findChild<QMessageBox*>(); };
    Await("the script asks whether to go on", [&] { return question() && question()->isVisible(); });
    // Then the other way round: Weather is pasted into the page of scripts, which has no sign of
    // its own, so the click can only say that one has to be selected.
    Cell(1).setFocus();
    EXPECT_TRUE(Do(kCopyCell));
    OpenPage(2);
    Cell(3).setFocus();
    EXPECT_TRUE(Do(kPasteCell));
    Answers answers;
    Click(*m_window, 105);
    EXPECT_EQ(answers.Texts(), std::vector<std::string>{"Must select service and sign."});
}

TEST_F(ConsolePages, StayWhereTheyAreWhenTheyCannotBeStored) {
    Open();
    OpenPage(1);
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    // The page is opened with Share::None after the console has read it, so that writing it fails.
    // The file has to stay open to the end of the test; closed any earlier, it would let the move
    // succeed.
    File page;
    ASSERT_EQ(page.Open(Join(folder, "Scores.dcp"), Access::ReadWrite, Share::None), 0u);
    Answers answers;
    Drag(0, 5, Qt::ShiftModifier);
    EXPECT_EQ(answers.Texts(), std::vector<std::string>{"Error writing button data"});
    // A move changes two cells, and neither may show it: Intro must not have left cell 0 nor have
    // come to cell 5.
    EXPECT_EQ(Captions(), "Intro,Weather,Gone,,,,");
}

// Whichever cell of the former page had the focus, and whether there is one at its place.
TEST_F(ConsolePages, BeginWithTheirFirstCell) {
    Open();
    OpenPage(2);
    ASSERT_TRUE(QTest::qWaitForWindowActive(&*m_window));
    // From cell 20 of page 2 to page 1, and from cell 3 of that to page 2. The focus is made sure
    // of before each turn, or the test could pass with the first cell having had it all along.
    for (const auto& [cell, nextPage] : {std::pair(20, 1), std::pair(3, 2)}) {
        Cell(cell).setFocus();
        ASSERT_TRUE(Cell(cell).hasFocus());
        OpenPage(nextPage);
        EXPECT_EQ(m_window->focusWidget(), &Cell(0));
    }
    const auto* tabs = Control<QTabBar>(*m_window, CMainFrame::kPageTabs);
    // Ctrl+Tab goes on from page 2, the last one, so the first press has to lead round to tab 0.
    for (int page : {0, 1, 2}) {
        QTest::keyClick(m_window->focusWidget(), Qt::Key_Tab, Qt::ControlModifier);
        EXPECT_EQ(tabs->currentIndex(), page);
    }
}

TEST_F(ConsolePages, RunScripts) {
    // Pause stops the script between its two BlankSign lines, until somebody confirms. The sign
    // with 200 letters does not exist, which gives a line that fails and is also too long for the
    // list.
    WriteWhole("C:\\Blank.SCX", "BlankSign Local Main\r\nPause\r\nBlankSign Local " + std::string(200, 'x'));
    Open();
    OpenPage(2);
    auto* lines = Control<QListWidget>(*m_window, ScriptList::kNumber);
    // There is nothing to end yet, and the list has to say so.
    Do(kEndScript);
    EXPECT_EQ(lines->item(0)->text(), QStringLiteral("No script started."));
    Press(Qt::Key_Return);
    const auto question = [&] { return m_window->findChild<QMessageBox*>(); };
    Await("the script asks whether to go on", [&] { return question() && question()->isVisible(); });
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr) << "the operator works on";
    SavePicture(*question(), "script question");
    {
        // Closing asks first, because the script is still held at its Pause. After No the window
        // must still be there, and the script with it.
        Answers answers({PromptAnswer::No});
        m_window->close();
        EXPECT_TRUE(m_window->isVisible()) << "the script would end with it";
    }
    OpenPage(0);
    EXPECT_TRUE(m_window->GetCommands().Action(kEndScript)->isVisible()) << "it runs on beside the other pages";
    OpenPage(2);
    question()->button(QMessageBox::Ok)->click();
    Await("the script ends",
          [&] { return lines->item(lines->count() - 1)->text() == QStringLiteral("Script has ended."); });
    EXPECT_TRUE(lines->item(1)->text().startsWith(QStringLiteral("OK:")));
    EXPECT_TRUE(lines->item(3)->text().startsWith(QStringLiteral("Failed:")));
    EXPECT_GT(lines->horizontalScrollBar()->maximum(), 0) << "the long line can be read to its end";
    SavePicture(*m_window, "script page");
}

TEST_F(ConsolePages, TellOfScriptsWhoseLinesAreHidden) {
    Open();
    OpenPage(2);
    // With the lines of the script hidden, a failure could not be read there, so it has to go to
    // the failure window: the sign in the first column, the line of the script in the second, and
    // a reason in the third.
    Do(kStatusBar);
    Press(Qt::Key_Return);
    const auto question = [&] { return m_window->findChild<QMessageBox*>(); };
    Await("the script asks whether to go on", [&] { return question() && question()->isVisible(); });
    EXPECT_GT(question()->y(), m_window->y() + m_window->height() / 2) << "it covers what the operator clicks";
    question()->button(QMessageBox::Ok)->click();
    const auto failures = [&] { return FindPart<FailureWindow>(*m_window); };
    Await("what failed", [&] { return failures() && failures()->isVisible(); });
    const auto* list = Control<ListView>(*failures(), FailureWindow::kList);
    EXPECT_EQ(list->GetCellText(0, 0) + ": " + list->GetCellText(0, 1), "Local\\Nowhere: BlankSign Local Nowhere");
    EXPECT_FALSE(list->GetCellText(0, 2).empty());
}

// A scoreboard's source of data stands behind a port of the service.
class ConsoleInterface : public ConsolePages {
protected:
    // The service is stopped while its port is set up, so that it starts with the new settings.
    // m_source is a member and thus constructed before this body runs: the line COM2 exists by the
    // time the service starts.
    ConsoleInterface() {
        m_service.Stop();
        CLxRegistry::SetInputParams(1, {.name = "Scores",
                                        .sourceType = InputSettings::Serial,
                                        .source = "COM2",
                                        .protocol = InputSettings::Framed});
        m_service.Start();
        CLxFileDCPage page("Scores");
        page.SetPageType("Interface");
        page.SetServiceName("Local");
        page.SetInterfaceName("Baseball");
        page.SetRequestPort(0);
        page.SetGridRows(2);
        page.SetGridCols(2);
        EXPECT_TRUE(page.WritePageData());
        Write(page, 0, {"Scripting", "Player", "Sponsors", "C:\\Player.SCX", ""});
        // Both %Select leave a field to the operator, and WaitForRTD then holds the script until
        // the source has sent its answer. The Score script below has its first field given as
        // Lions and leaves just the second.
        WriteWhole("C:\\Player.SCX",
                   "SelectStats Player FALSE 0 FALSE 1 C 0 C x x 0 %Select %Select\r\nWaitForRTD\r\n");
        WriteWhole("C:\\Score.SCX", "SelectStats Score FALSE 0 FALSE 1 C 0 C x x 0 Lions %Select\r\n");
        Write(page, 1, {"Scripting", "Score", "", "C:\\Score.SCX", ""});
    }

    // The request, whatever else the service has to say.
    bool Hears(const std::string& request) {
        const int64_t end = Ticks() + 10 * kTicksPerSecond;
        while (m_heard.find(request) == m_heard.npos && Ticks() < end) {
            // The console has to run for its request to get out at all, so the wait is cut into
            // pieces of 20 ms. The event below is set from the start, so that receiving does not
            // wait on its own.
            RunWindows(20);
            Event now(Event::Manual, true);
            m_heard += m_source.ReceiveSome(now);
        }
        return m_heard.find(request) != m_heard.npos;
    }
    void Send(RtdRequest request) { m_source.Send(BuildRtdRequest(request, 0)); }

    VirtualLine m_source{"COM2"};
    std::string m_heard;
};

TEST_F(ConsoleInterface, AsksForDataAndShowsThem) {
    Open();
    OpenPage(1);
    // Opening the page is enough for the console to ask the source for its lists.
    EXPECT_TRUE(Hears(BuildListRequest("Baseball")));
    Send({.type = kRtdStoreInterface,
          .interface = "Baseball",
          .data = "[Configuration]\r\nComboBoxField=Team\r\n[Formats]\r\nCount=2\r\nFormat1=Player Team Number\r\n"
                  "Format2=Score Team (Inning)\r\n"
                  "[FieldParams]\r\nCount=2\r\nField1=Number,4,Shirt:,2\r\nField2=Team,90\r\n"});
    // The first line holds the headings, so three lines make two rows. Tabs part the columns, and
    // the blanks around a heading do not belong to it.
    Send({.type = kRtdStoreList,
          .interface = "Baseball",
          .list = "Lions",
          .data = " Number \tName\r\n7\tSmith\r\n12\tJones\r\n"});
    auto* files = Control<QComboBox>(*m_window, InterfaceBar::kFirstFiles);
    Await("the list of a team", [&] { return files->currentText() == QStringLiteral("Lions"); });
    Await("its players", [&] { return Control<ListView>(*m_window, InterfaceBar::kFirstRows)->RowCount() == 2; });

    // Nobody chooses another player because the list has changed just then.
    auto& players = *Control<ListView>(*m_window, InterfaceBar::kFirstRows);
    const auto first = [&] { return players.GetCellText(0, 1); };
    // While the pointer is over the list, a change is held back, for a click already on its way
    // would hit another player. After 700 ms Smith is still first; then Adams comes though the
    // pointer has not moved, so the delay has an end.
    QCursor::setPos(players.viewport()->mapToGlobal(QPoint(9, 9)));
    QTest::mouseMove(players.viewport(), QPoint(9, 9));
    Send({.type = kRtdStoreList,
          .interface = "Baseball",
          .list = "Lions",
          .data = " Number \tName\r\n3\tAdams\r\n7\tSmith\r\n12\tJones\r\n"});
    RunWindows(700);
    EXPECT_EQ(first(), "Smith");
    Await("the changed list", [&] { return first() == "Adams"; });
    Send({.type = kRtdStoreList,
          .interface = "Baseball",
          .list = "Lions",
          .data = " Number \tName\r\n7\tSmith\r\n1204\tJones\r\n"});
    Await("the former list", [&] { return first() == "Smith"; });

    Click(*m_window, 102);
    auto& fields = *Control<CLxDsplyFieldCtrl>(*m_window, CLxDsplyFieldCtrl::kNumber);
    // Cell 3 is the last of the two by two cells, so it would show a shift caused by the fields
    // that appear.
    const auto place = [&] { return std::pair(Cell(3).mapTo(&*m_window, QPoint()), Cell(3).size()); };
    const auto before = place();
    Await("fields", [&] { return fields.HasFields(); });
    RunWindows(100);
    EXPECT_EQ(place(), before) << "cells stay where they are";
    // Row 1 is Jones. The team comes from the box above the list and the number from the row, so
    // one click fills both fields.
    Control<ListView>(*m_window, InterfaceBar::kFirstRows)->SelectRow(1);
    EXPECT_EQ(Control<QLineEdit>(fields, CLxDsplyFieldCtrl::kFirstEdit)->text(), QStringLiteral("Lions"));
    auto* number = Control<QLineEdit>(fields, CLxDsplyFieldCtrl::kFirstEdit + 1);
    EXPECT_EQ(number->text(), QStringLiteral("1204")) << "more than may be typed";
    // From the last field Tab leads back to the first and not out to the cells, so the operator
    // can go round until the fields are accepted.
    number->setFocus();
    QTest::keyClick(number, Qt::Key_Tab);
    EXPECT_EQ(fields.window()->focusWidget(), Control<QLineEdit>(fields, CLxDsplyFieldCtrl::kFirstEdit));
    SavePicture(*m_window, "interface page");
    Click(*m_window, InterfaceBar::kFirstNames);
    EXPECT_FALSE(Control<ListView>(*m_window, InterfaceBar::kFirstRows)->isVisible());
    EXPECT_TRUE(Control<ListView>(*m_window, InterfaceBar::kFirstRows + 1)->isVisible());
    // Number has no parentheses in its format and must not be empty, so Accept is refused and the
    // fields stay.
    number->clear();
    EXPECT_FALSE(Do(kAcceptFields));
    number->setFocus();
    QTest::keyClicks(number, QStringLiteral("7"));
    QTest::keyClick(number, Qt::Key_Return);
    EXPECT_FALSE(fields.HasFields());
    // The request begins with \x02 and ends with \x04, with a tab between the fields. A hex escape
    // in C++ takes in as many hex digits as follow: "Lions" is fine after it, but a team such as
    // "Bears" would need the literal to be split.
    EXPECT_TRUE(Hears("\x02Lions\t7\x04"));

    auto* lines = Control<QListWidget>(*m_window, ScriptList::kNumber);
    const auto hasEnded = [&] {
        return lines->item(lines->count() - 1)->text() == QStringLiteral("Script has ended.");
    };
    RunWindows(300);
    EXPECT_FALSE(Do(kAcceptFields));  // which would have the script go on without the answer
    EXPECT_FALSE(hasEnded());
    // This is the answer that WaitForRTD has been waiting for. Until it comes the script must go
    // on neither by itself nor by another Accept.
    Send({.type = kRtdWriteData, .signals = 1, .data = "Smith 7"});
    Await("the script has seen the answer", hasEnded);

    // Team is given in the script, and Inning stands in parentheses in Format2, so it may be
    // empty. Nothing is left to ask, and the request goes out at once with an empty second field.
    Click(*m_window, 103);
    EXPECT_TRUE(Hears("\x02Lions\t\x04")) << "nobody is asked for what may be empty";

    // The same in a preview first, and then on the signs.
    EXPECT_FALSE(Do(kDisplayLive));
    EXPECT_TRUE(Do(kEnablePreview));
    Click(*m_window, 102);
    Await("fields", [&] { return fields.HasFields(); });
    // Accepted with nothing typed. As an empty number is refused, this shows that the fields come
    // up filled in.
    EXPECT_TRUE(Do(kAcceptFields));
    Await("the preview can be shown", [&] { return Control<QWidget>(*m_window, kDisplayLive)->isVisible(); });
    SavePicture(*m_window, "interface preview");
    Do(kEndScript);
    EXPECT_TRUE(Do(kDisplayLive));
    Await("the signs have it",
          [&] { return lines->item(1)->text() == QStringLiteral("OK:           ***CopyPreviewedStats***"); });
    // The preview is for the page with the interface. A script of page 2 runs its BlankSign line
    // as written, and afterwards there is no preview left that could be shown live.
    OpenPage(2);
    Press(Qt::Key_Return);
    Await("scripts of other pages do what they say",
          [&] { return lines->item(1)->text() == QStringLiteral("OK:           BlankSign Local Main"); });
    OpenPage(1);
    EXPECT_FALSE(Do(kDisplayLive)) << "their data has made way";
}

// The same question may mean something else to the source of another page.
TEST_F(ConsoleInterface, AsksOnThePageOfTheScriptAlone) {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    MakeFolder(Join(folder, "Stats Interface"));
    // Both interfaces know a "Player" format, but with its fields in opposite order, and a team
    // Lions with other numbers: 7 in one and 71 in the other. Mixing up the two would show in the
    // request.
    for (const auto& [name, format] : {std::pair("Baseball", "Player Team Number"), {"Hockey", "Player Number Team"}}) {
        const std::string files = Join(folder, std::string("Stats Interface\\") + name);
        MakeFolder(files);
        WriteWhole(files + "\\Interface.ini", std::string("[Formats]\nCount=1\nFormat1=") + format);
        WriteWhole(files + "\\Lions.lci", std::string("Number\n") + (*name == 'H' ? "71" : "7"));
    }
    CLxFileDCPage other("Opening");
    other.SetPageType("Interface");
    other.SetServiceName("Local");
    other.SetInterfaceName("Hockey");
    other.SetRequestPort(1);
    EXPECT_TRUE(other.WritePageData());
    // The 400 before the question gives the test time to turn the page, so that the question comes
    // up while another page is shown.
    WriteWhole("C:\\Late.SCX", "Wait 400\r\nSelectStats Player FALSE 0 FALSE 1 C 0 C x x 0 %Select %Select\r\n");
    CLxFileDCPage page("Scores");
    Write(page, 2, {"Scripting", "Late", "", "C:\\Late.SCX", ""});

    Open();
    OpenPage(1);
    auto& fields = *Control<CLxDsplyFieldCtrl>(*m_window, CLxDsplyFieldCtrl::kNumber);
    const auto field = [&](int number) { return Control<QLineEdit>(fields, CLxDsplyFieldCtrl::kFirstEdit + number); };
    Click(*m_window, 102);
    Await("fields", [&] { return fields.isVisible() && fields.HasFields(); });
    field(0)->setText(QStringLiteral("Lions"));
    field(1)->setText(QStringLiteral("12"));
    // The half-finished question belongs to page 1. On page 2 it is hidden, a row selected in that
    // page's list must not get into its fields, and Accept has nothing to accept. Back on page 1
    // it goes on with Lions and 12 as typed.
    OpenPage(2);
    EXPECT_FALSE(fields.isVisible());
    Control<ListView>(*m_window, InterfaceBar::kFirstRows)->SelectRow(0);
    EXPECT_FALSE(Do(kAcceptFields));
    OpenPage(1);
    EXPECT_TRUE(fields.isVisible());
    EXPECT_TRUE(Do(kAcceptFields));
    EXPECT_TRUE(Hears("\x02Lions\t12\x04"));

    // 104 is cell 2, "Late". Its question finds page 2 on show, where the fields would mean
    // something else, so the script ends without asking.
    Click(*m_window, 104);
    OpenPage(2);
    auto* lines = Control<QListWidget>(*m_window, ScriptList::kNumber);
    Await("it ends without an answer", [&] {
        return lines->item(lines->count() - 1)->text() == QStringLiteral("Script has ended.") &&
               lines->item(1)->text().contains(QStringLiteral("Wait 400"));
    });
    EXPECT_FALSE(fields.HasFields());
}

// A service that was stopped in the middle of everything.
TEST_F(Console, IsNotHeldUpByAServiceThatHangs) {
    Open();
    Select({"Local", "Main", "C:\\Orvid\\Data", "News"});
    Await("the sign is known", [&] { return Control<ListView>(*m_window, FilesView::kFileList)->RowCount() == 2; });
    // The test needs the process of the service. A connection to its socket tells the number of
    // the process at the other end, through SO_PEERCRED.
    OwnedFd socket;
    ASSERT_EQ(ConnectLocal(signclient::kSignService.endpoint, socket), 0u);
    ucred service{};
    socklen_t size = sizeof service;
    getsockopt(*socket, SOL_SOCKET, SO_PEERCRED, &service, &size);
    // This has to hold before the signals below: kill with 0 goes to the whole process group, so
    // the test would stop itself.
    ASSERT_GT(service.pid, 0);
    // A stopped process keeps its sockets open, so calls are not refused but get no answer. That
    // is another case than a service that is not running, and the operator reads another text for
    // it.
    kill(service.pid, SIGSTOP);
    const int64_t start = Ticks();
    Press(Qt::Key_B);
    Do(kRefresh);
    // Neither command may wait for the service in the thread of the window. EXPECT and not ASSERT,
    // since ASSERT would leave the test here and the service would stay stopped without its
    // SIGCONT.
    EXPECT_LT(Ticks() - start, 2 * kTicksPerSecond);
    Await("the operator reads of it", [&] { return Text(SignPanel::kCurrent) == "The sign service does not answer."; });
    Await("the tree says so, too", [&] {
        return Row({"Local", "Main"})->text(0) == QStringLiteral("Main   Not available");
    });
    SavePicture(*m_window, "silent service");
    kill(service.pid, SIGCONT);
    Await("it goes on", [&] { return Text(SignPanel::kCurrent).empty(); });
}

}  // namespace
}  // namespace display
