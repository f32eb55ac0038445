/*
 * Drives a real window against a service that the test holds as an object and can change at will.
 * A test sets up the service, the registry or the profile, opens the window, changes something and
 * lets RunWindows pass the time in which the window notices. Then it reads the controls by number.
 * The registry names the sign that the display program has selected, so writing it moves a window
 * that is tracking.
 */
#include "apps/viewers/monitor/main_frame.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QMenuBar>
#include <QMouseEvent>
#include <QStatusBar>

#include <gtest/gtest.h>

#include "apps/viewers/monitor/preferences_dialog.h"
#include "apps/viewers/monitor/schedule_dialog.h"
#include "apps/viewers/monitor/service_testing.h"
#include "libs/datafile/registry.h"
#include "platform/testing/test_root.h"
#include "platform/window/loop.h"
#include "platform/window/program.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"

namespace monitor {

namespace {

using namespace platform;

// Declares the window last, and the destructor resets it first, so that its outstanding work
// finishes while service and clock still exist.
class MainFrameTest : public testing::Test {
protected:
    MainFrameTest() {
        EXPECT_EQ(service.server.Start(), 0u);
        CLxRegistry::SetRegistryServers("C:\\Orvid\n");  // of the service "Local"
        CLxRegistry::SetSignControlCurrent("Local", "Main");
        // The length is given because the text contains zeros; without it the string would end
        // after ten bytes.
        service.bulbs = std::string("\x3C\x7E\xFF\xFF\xFF\xFF\x7E\x3C\xC3\x81\0\0\0\0\x81\xC3", 16);
    }

    ~MainFrameTest() override {
        window.reset();
        FinishWork();
    }

    std::string Text(int number) { return FromQt(Control<QLineEdit>(*window, number)->text()); }
    std::string Cell(const QWidget& in, int list, int row, int column) {
        return Control<ListView>(in, list)->GetCellText(row, column);
    }
    bool Do(int command) { return window->GetCommands().Run(command); }
    // Not part of the constructor, so a test can first prepare what the window reads while it is
    // being built.
    void Open() {
        window.emplace();
        window->show();
        RunWindows(300);
    }

    TestRoot root;
    DrivenClock clock;
    TestService service;
    std::optional<CMainFrame> window;
};

TEST_F(MainFrameTest, ShowsTheCurrentSignAndWhatItPlays) {
    Open();
    SavePicture(*window, "sign");
    EXPECT_EQ(Text(CMainFrame::kService), "Local");
    EXPECT_EQ(Text(CMainFrame::kSequence), "Main.SQX,  Num Times = 3");
    EXPECT_EQ(Text(CMainFrame::kScheduleFile), "Week.SDX");
    auto* view = Control<BulbView>(*window, CMainFrame::kSignView);
    // QSize has the width first, the service's size the rows: "7\t16" below becomes QSize(16, 7).
    EXPECT_EQ(view->Picture().size(), QSize(16, 8));
    EXPECT_NE(view->Picture().pixel(4, 0), qRgb(0, 0, 0));

    service.size = "7\t16";  // and the service was started anew before anybody asked again
    RunWindows(300);
    EXPECT_EQ(view->Picture().size(), QSize(16, 7));
    // The bulbs are the same as before, so this holds only if a new size alone makes the window
    // draw them again.
    EXPECT_NE(view->Picture().pixel(4, 0), qRgb(0, 0, 0));
    service.size = "8\t16";
    RunWindows(300);

    // The zoom starts at 2, so 14 steps lead to 16. There the command is disabled and Run returns
    // false.
    for (int zoom = 2; zoom < 16; ++zoom) EXPECT_TRUE(Do(platform::kZoomIn));
    EXPECT_FALSE(Do(platform::kZoomIn));
    // 16 columns and 8 rows at zoom 16: 16 * 16 = 256 and 8 * 16 = 128.
    EXPECT_EQ(view->PictureSize(), QSize(256, 128));
    CLxRegistry::SetSignControlCurrent("Local", "Hall");
    RunWindows(300);
    // Nothing is stored for Hall, so it gets the preset; Main comes back with its own 16 below.
    EXPECT_EQ(view->Zoom(), 2);
    EXPECT_EQ(window->windowTitle(), QStringLiteral("Hall"));
    CLxRegistry::SetSignControlCurrent("Local", "Main");
    RunWindows(300);
    EXPECT_EQ(view->Zoom(), 16);

    EXPECT_TRUE(Do(CMainFrame::kMenuBar) && Do(CMainFrame::kFrameStatus));
    EXPECT_TRUE(window->menuBar()->isHidden() && window->statusBar()->isHidden());
    SavePicture(*window, "sign without bars");
    // The command has to work while the menus are hidden, or nobody could bring them back.
    EXPECT_TRUE(Do(CMainFrame::kMenuBar));
    EXPECT_FALSE(window->menuBar()->isHidden());
}

TEST_F(MainFrameTest, ShowsAllSignsOfAService) {
    Open();
    // A service without a sign stands for all of its signs.
    CLxRegistry::SetSignControlCurrent("Local", "");
    RunWindows(600);
    SavePicture(*window, "service");
    EXPECT_EQ(Cell(*window, CMainFrame::kSigns, 1, 1), "Hall.SQX");
    EXPECT_EQ(Cell(*window, CMainFrame::kSigns, 1, 4), "Manual, D=200");
    // Refused, since the command needs a single sign.
    EXPECT_FALSE(Do(CMainFrame::kSignInfo));
    // The least width for a report; the columns need no more here.
    EXPECT_EQ(window->width(), 560);
    QMouseEvent doubleClick(QEvent::MouseButtonDblClick, {5, 5}, {5, 5}, Qt::LeftButton, Qt::LeftButton, {});
    // Goes to the viewport, where the window has its event filter.
    QCoreApplication::sendEvent(Control<ListView>(*window, CMainFrame::kSigns)->viewport(), &doubleClick);
    EXPECT_TRUE(window->menuBar()->isHidden());
    // A size chosen by hand, to see that the first report after the silence does not resize the
    // window again.
    window->resize(700, 400);
    service.server.Stop(kForever);
    RunWindows(600);
    SavePicture(*window, "silent service");
    EXPECT_FALSE(Control<ListView>(*window, CMainFrame::kSigns)->isVisible());
    EXPECT_EQ(service.server.Start(), 0u);
    RunWindows(40'000);  // a silent service is asked again after half a minute
    EXPECT_TRUE(Control<ListView>(*window, CMainFrame::kSigns)->isVisible());
    EXPECT_EQ(window->size(), QSize(700, 400));
}

TEST_F(MainFrameTest, FitsTheWindowToTheSign) {
    // Set before Open, because the window loads its preferences in its constructor.
    Profile().SetNumber("Preferences", "VDim", 100);
    service.dark = "Hall";
    Open();
    auto* view = Control<BulbView>(*window, CMainFrame::kSignView);
    for (int zoom = 2; zoom < 16; ++zoom) Do(platform::kZoomIn);
    // Zooming does not snap here, so the window stays too small for the 8 * 16 = 128 pixels of the
    // picture.
    EXPECT_LT(view->height(), 128);
    EXPECT_TRUE(Do(CMainFrame::kSnapToImage));
    EXPECT_EQ(view->height(), 128);
    for (int bar : {CMainFrame::kMenuBar, CMainFrame::kFileStatus, CMainFrame::kFrameStatus}) {
        // Once to hide the bar and once to show it; the window takes up the difference both times.
        for (int i = 0; i < 2; ++i) {
            EXPECT_TRUE(Do(bar));
            EXPECT_EQ(view->height(), 128) << bar;
        }
    }
    const auto* faults = Control<QLabel>(*window, CMainFrame::kFaults);
    for (const char* sign : {"Hall", "Main"}) {
        CLxRegistry::SetSignControlCurrent("Local", sign);
        RunWindows(1000);
        // Compares the texts, as dark is a string: the label comes with Hall and goes with Main.
        EXPECT_EQ(faults->isVisible(), sign == service.dark);
    }
    EXPECT_EQ(view->height(), 128);
    service.server.Stop(kForever);
    RunWindows(1000);
    // A silent service is a fault as well, and its label must not take room from the sign either.
    EXPECT_TRUE(faults->isVisible());
    EXPECT_EQ(view->height(), 128);
}

TEST_F(MainFrameTest, ASignWithoutPicturesStaysDarkAndTellsWhy) {
    service.dark = "Hall";
    Open();
    CLxRegistry::SetSignControlCurrent("Local", "Hall");
    RunWindows(300);
    EXPECT_EQ(window->windowTitle(), QStringLiteral("Hall"));
    // Accepting the preferences draws the bulbs again, which must not bring back the picture of
    // Main.
    InNextDialog([](QDialog& dialog) { Click(dialog, 1); });
    EXPECT_TRUE(Do(CMainFrame::kPreferences));
    EXPECT_EQ(Control<BulbView>(*window, CMainFrame::kSignView)->Picture().pixel(4, 0), qRgb(0, 0, 0));
    // The reason arrives later than the sign's name, so this takes more time.
    RunWindows(1000);
    EXPECT_EQ(FromQt(Control<QLabel>(*window, CMainFrame::kFaults)->text()), "There is no card.");
}

TEST_F(MainFrameTest, KeepsPreferencesForTheNextTime) {
    Open();
    InNextDialog([](QDialog& dialog) {
        SavePicture(dialog, "preferences");
        // Catches the message that the dialog gives, so that it doesn't wait for a user.
        Answers answers;
        Type(dialog, kPrefWidth, "99");
        Click(dialog, 1);
        // A width of 99 is refused with one message, and the dialog stays open for the next try.
        EXPECT_EQ(answers.Texts().size(), 1u);
        Type(dialog, kPrefWidth, "300");
        // The same 99 is accepted as a height, as the kept size of 300 by 99 shows.
        Type(dialog, kPrefHeight, "99");
        Click(dialog, kPrefGrid);
        Control<QComboBox>(dialog, kPrefMonoColor)->setCurrentIndex(1);
        Click(dialog, 1);
    });
    EXPECT_TRUE(Do(CMainFrame::kPreferences));
    EXPECT_EQ(Control<BulbView>(*window, CMainFrame::kSignView)->Picture().pixel(4, 0), qRgb(255, 0, 0));
    // Closing is what writes the preferences to the profile, from where they are loaded next.
    window->close();

    MonitorPreferences kept;
    kept.Load();
    EXPECT_TRUE(kept.hasGrid);
    EXPECT_FALSE(kept.snapsOnZoom);
    EXPECT_EQ(kept.smallestImage, QSize(300, 99));
    EXPECT_EQ(kept.background, QColor(Qt::white));
    // Black would be stored as 0, which reads as white, so it has to survive the way there and
    // back.
    kept.background = Qt::black;
    kept.Save();
    kept.Load();
    EXPECT_EQ(kept.background, QColor(Qt::black));
    Profile().SetNumber("Preferences", "BkColor", 0);
    kept.Load();
    EXPECT_EQ(kept.background, QColor(Qt::white));
}

TEST_F(MainFrameTest, TellsAboutTheSignAndItsSchedule) {
    Open();
    InNextDialog([](QDialog& dialog) { SavePicture(dialog, "sign information"); });
    EXPECT_TRUE(Do(CMainFrame::kSignInfo));

    // Runs while the dialog is open, so the service can change under it.
    InNextDialog([&](QDialog& dialog) {
        RunWindows(300);
        EXPECT_EQ(dialog.windowTitle(), QStringLiteral("Schedule: Week.SDX"));
        // With no events, the first row carries this message instead.
        EXPECT_EQ(Cell(dialog, ScheduleDialog::kEvents, 0, 3), "No schedule is currently active.");
        SavePicture(dialog, "no schedule");
        for (const char* file : {"Morning.SQX", "Evening news from the hall.SQX"}) {
            ScheduleEvent event;
            SetFieldText(event.eventType, "SQX");
            SetFieldText(event.event, file);
            // The list is empty for the first event and not for the second: they start at 6:30 and
            // 18:30, and only the second is applied.
            event.start = ScheduleTime(service.events.empty() ? 6 : 18, 30);
            event.stop = ScheduleTime(23, 59);
            event.firstDate = ScheduleDate(2001, 1, 1);
            event.lastDate = ScheduleDate(2001, 12, 31);
            event.days = 0x3E;
            event.applied = !service.events.empty();
            service.events.push_back(event);
        }
        // Raised after both events are in, so whoever sees the new count finds the whole list.
        ++service.scheduleChanges;
        RunWindows(1200);
        // Row 1 is the second event, the applied one.
        EXPECT_EQ(Cell(dialog, ScheduleDialog::kEvents, 1, 1), "A");
        SavePicture(dialog, "schedule");
    });
    EXPECT_TRUE(Do(CMainFrame::kSchedule));
}

TEST_F(MainFrameTest, WatchesWhatIsChosenFromTheList) {
    Open();
    auto* list = Control<QComboBox>(*window, CMainFrame::kSignList);
    list->showPopup();
    RunWindows(300);
    SavePicture(*list->view()->window(), "list");
    ASSERT_EQ(list->itemText(4), QStringLiteral("    Hall"));
    // While the window is tracking, the first entry is the current one, not the sign it has found.
    EXPECT_EQ(list->currentIndex(), 0);
    list->hidePopup();
    // Qt emits this only when a user chooses; setting the index from code would not reach the
    // window.
    Q_EMIT list->activated(4);
    RunWindows(300);
    EXPECT_EQ(window->windowTitle(), QStringLiteral("Hall"));
    // A choice from the list ends the tracking.
    EXPECT_FALSE(window->GetCommands().State(CMainFrame::kTrack).isChecked);
    InNextDialog([](QDialog& dialog) {
        RunWindows(500);
        SavePicture(dialog, "select sign");
    });
    EXPECT_TRUE(Do(CMainFrame::kSelectSign));
    EXPECT_TRUE(Do(CMainFrame::kTrack));
    RunWindows(300);
    // The registry still names Main, so tracking leads back to it.
    EXPECT_EQ(window->windowTitle(), QStringLiteral("Main"));
}

}  // namespace

}  // namespace monitor
