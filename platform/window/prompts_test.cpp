/*
 * Tries the program's questions against real Qt dialogs. ShowMessageBox and AskForFile hold the
 * test until they are closed, so a test that calls them first queues a timer or an InNextDialog
 * callback, which plays the person from within the dialog's own event loop. Answers replies to
 * messages in the person's place and keeps their texts. The last group of tests does the same with
 * a share that can be made to hang.
 */
#include "platform/window/prompts.h"

#include <QApplication>
#include <QDir>
#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QSettings>
#include <QTest>
#include <QTimer>
#include <QTreeView>

#include <gmock/gmock.h>

#include "platform/base/root.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

// Whatever belongs to such a window would be deleted with it.
TEST(AskingWindow, IsNoneThatClosedBeforeItGotTheFocus) {
    QWidget main;
    main.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&main));
    QDialog sheet(&main);
    sheet.show();
    sheet.activateWindow();
    // The loop has not run since activateWindow(), so the sheet may still be reported active after
    // it has closed; AskingWindow has to pass over it as it is hidden.
    sheet.close();
    RunWindows(20);
    EXPECT_EQ(AskingWindow(), &main);
}

TEST(MessageBoxes, TellNothingTwiceAtATime) {
    int shown = 0;
    const auto fail = [] { ShowMessageBox({"The service is gone."}); };
    QTimer person;
    person.callOnTimeout([&] {
        QWidget* message = QApplication::activeModalWidget();
        if (!message) return;
        // While the first message is up, the same text again returns at once, so shown is still 1
        // when it closes. The limit ends the nesting should the repeats open boxes after all.
        if (++shown < 3) fail();
        message->close();
    });
    person.start(1);
    fail();
    EXPECT_EQ(shown, 1);
    fail();
    EXPECT_EQ(shown, 2) << "it has failed once more";
}

TEST(AskForFile, TakesPathsTypedAsTheyAreShown) {
    const TestRoot root;
    const Answers answers({PromptAnswer::Ok, PromptAnswer::Ok});
    QTimer::singleShot(0, qApp, [] {
        // Held as a QDialog, since accept() is public there and protected in QFileDialog.
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        dynamic_cast<QFileDialog*>(dialog)->setDirectory(QString());  // the list of all disks
        dialog->accept();
        dynamic_cast<QFileDialog*>(dialog)->setDirectory(QDir::rootPath());
        // The first two are refused with a message and leave the dialog open, hence two answers
        // above; the third is taken and ends the call.
        for (const char* typed : {"C:\\missing\\a", "\u0416", "C:\\a"}) {
            dialog->findChild<QLineEdit*>()->setText(QString::fromUtf8(typed));
            dialog->accept();
        }
    });
    EXPECT_EQ(AskForFile({.kind = FileQuestion::Save, .title = "Save As", .extension = "MRX"}), "C:\\a.MRX");
    // The letter U+0416 appears as ? in the message, behind the / of the folder set above and
    // before the added ending.
    EXPECT_THAT(answers.Texts(), testing::ElementsAre("C:\\missing\\a\nThis path could not be found.",
                                                      testing::HasSubstr("/?.MRX\nThis path has letters")));
}

TEST(AskForFile, GivesNamesWithADotTheirEnding) {
    const TestRoot root;
    ASSERT_EQ(WriteWhole("C:\\Old.1998", ""), 0u);
    const auto choose = [](const char* typed) {
        QTimer::singleShot(0, qApp, [=] {
            auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            dialog->findChild<QLineEdit*>()->setText(QString::fromUtf8(typed));
            dialog->accept();
        });
        return AskForFile({.kind = FileQuestion::OpenOrNew,
                           .path = "C:\\",
                           .extension = ".cpx",
                           .filters = {{"Captures", "*.cpx;*.cpy"}, {"All Files", "*.*"}}})
            .value_or("");
    };
    // An ending counts when a filter names it, in either case: .5 is named by none, so .cpx is
    // added, while .CPX and .cpy stay. That *.* would match .5 changes nothing.
    EXPECT_EQ(choose("Board 2.5"), "C:\\Board 2.5.cpx");
    EXPECT_EQ(choose("Board 2.5.CPX"), "C:\\Board 2.5.CPX");
    EXPECT_EQ(choose("Board.cpy"), "C:\\Board.cpy");
    EXPECT_EQ(choose("Old.1998"), "C:\\Old.1998") << "it is there";
}

TEST(AskForFile, TakesNamesInAnyLetters) {
    const TestRoot root;
    ASSERT_EQ(WriteWhole("C:\\Board.itf", ""), 0u);
    ASSERT_EQ(WriteWhole("C:\\Board 2.5.itf", ""), 0u);
    ASSERT_EQ(WriteWhole("C:\\Blank .itf", ""), 0u);
    bool isAsked = false;
    const auto choose = [&](FileQuestion::Kind kind, const char* typed) {
        isAsked = false;
        QTimer::singleShot(0, qApp, [&isAsked, typed] {
            auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            // Queued before accept(), which may open a question and wait in it. If none opens, the
            // timer finds no message box and isAsked stays false.
            QTimer::singleShot(0, qApp, [&isAsked] {
                auto* question = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
                isAsked = question && question->button(QMessageBox::Yes);
                if (question) isAsked ? question->button(QMessageBox::Yes)->click() : question->reject();
            });
            dialog->findChild<QLineEdit*>()->setText(ToQt(typed));
            dialog->accept();
            // Still open means that the name was refused; without this AskForFile would not
            // return.
            if (dialog->isVisible()) dialog->reject();
        });
        return AskForFile({.kind = kind, .path = "C:\\", .extension = "itf"}).value_or("");
    };
    // Letter case and outer blanks are ignored, and the path comes back as the file is spelled: "
    // board " gives Board.itf. The blank before the dot in "Blank .itf" is part of the name and
    // stays.
    const struct {
        const char* typed;
        const char* path;
        bool isThere;
    } cases[] = {
        {"board", "C:\\Board.itf", true},       {"BOARD.ITF", "C:\\Board.itf", true},
        {"c:\\board", "C:\\Board.itf", true},   {" board ", "C:\\Board.itf", true},
        {"Blank .itf", "C:\\Blank .itf", true}, {"Other ", "C:\\Other.itf", false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(choose(FileQuestion::Save, c.typed), c.path);
        // Replacing is asked about just when the file exists; opening one that is missing gives
        // nothing.
        EXPECT_EQ(isAsked, c.isThere) << c.typed;
        EXPECT_EQ(choose(FileQuestion::Open, c.typed), c.isThere ? c.path : "") << c.typed;
    }
}

TEST(AskForFile, EntersFoldersThatAreTyped) {
    const TestRoot root;
    std::filesystem::create_directories(*NativePath("C:\\Boards"));
    ASSERT_EQ(WriteWhole("C:\\Boards\\a.itf", ""), 0u);
    for (const auto kind : {FileQuestion::Open, FileQuestion::OpenOrNew}) {
        for (const char* folder : {"Boards", "boards", "C:\\Boards"}) {
            InNextDialog([folder](QDialog& dialog) {
                auto& field = *dialog.findChild<QLineEdit*>();
                for (const char* typed : {folder, "a"}) {
                    // Empty at first, and again once the folder was entered, so that "a" then
                    // means the file in Boards.
                    EXPECT_EQ(field.text(), u"");
                    field.setText(ToQt(typed));
                    dialog.accept();
                }
            });
            EXPECT_EQ(AskForFile({.kind = kind, .path = "C:\\", .extension = "itf"}), "C:\\Boards\\a.itf") << folder;
        }
    }
}

TEST(AskForFile, DeletesNothing) {
    const TestRoot root;
    ASSERT_EQ(WriteWhole("C:\\Board.itf", ""), 0u);
    bool isAsked = false;
    InNextDialog([&](QDialog& dialog) {
        auto& files = *dialog.findChild<QAbstractItemView*>(QStringLiteral("treeView"));
        // Qt's model reads the folder in the background, so the row may come later.
        ASSERT_TRUE(QTest::qWaitFor([&] { return files.model()->rowCount(files.rootIndex()) == 1; }));
        files.setCurrentIndex(files.model()->index(0, 0, files.rootIndex()));
        files.setFocus();
        // Runs either in a question that the Delete key has opened or, without one, in the file
        // dialog itself; the active modal widget tells which, and it is rejected in both cases.
        QTimer::singleShot(0, &dialog, [&] {
            auto* question = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            isAsked = question != &dialog;
            question->reject();
        });
        QTest::keyClick(&files, Qt::Key_Delete);
        QTest::qWaitFor([&] { return !dialog.isVisible(); });
        dialog.reject();
    });
    AskForFile({.kind = FileQuestion::Save, .path = "C:\\", .extension = "itf"});
    EXPECT_FALSE(isAsked);
}

class FileDialogOnAShare : public testing::Test {
protected:
    // m_root is built before this body, so the folders lie in the test's own root. The share has
    // its files in "behind" and appears in top/share, which is S:\share to the program.
    FileDialogOnAShare() {
        const auto behind = RootFolder() / "behind", top = RootFolder() / "top";
        for (const auto& folder : {behind, top / "share"}) std::filesystem::create_directories(folder);
        MapDrive("S:", top);
        m_share.emplace(behind, top / "share");
    }
    void SetUp() override {
        if (!m_share->IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    }

    // Declared first, so it is destroyed last, after the share that lies in it.
    const TestRoot m_root;
    std::optional<QuietShare> m_share;
    const Answers m_answers{{PromptAnswer::Ok}};
};

TEST_F(FileDialogOnAShare, DoesNotEnterItWhileItHangs) {
    InNextDialog([&](QDialog& dialog) {
        auto* files = dialog.findChild<QTreeView*>();
        const auto row = [files] { return files->model()->index(0, 0, files->rootIndex()); };
        ASSERT_TRUE(QTest::qWaitFor([&] { return row().isValid(); }));
        m_share->Hang();
        files->activated(row());
    });
    EXPECT_EQ(AskForFile({.path = "S:\\"}), std::nullopt);
    EXPECT_THAT(m_answers.Texts(), testing::ElementsAre(testing::EndsWith("share\nThe folder does not answer.")));
    InNextDialog([](QDialog&) { RunWindows(100); });  // its files never come
    EXPECT_EQ(AskForFile({.path = "S:\\"}), std::nullopt);
    InNextDialog([](QDialog& dialog) {
        dialog.findChild<QLineEdit*>()->setText(QStringLiteral("a.itf"));
        dialog.accept();
    });
    EXPECT_EQ(AskForFile({.kind = FileQuestion::Save, .path = "C:\\"}), "C:\\a.itf") << "it lies elsewhere";
}

TEST_F(FileDialogOnAShare, GoesOnElsewhereWhenItHangs) {
    for (const bool isKey : {true, false}) {
        // Hides m_answers, so that the second round counts its own message alone.
        const Answers answers({PromptAnswer::Ok});
        InNextDialog([&](QDialog& dialog) {
            m_share->Hang();
            const int64_t start = Ticks();
            if (isKey)
                QTest::keyClicks(dialog.findChild<QLineEdit*>(), QStringLiteral("ab"));
            else
                QTest::mouseClick(dialog.findChild<QWidget*>(QStringLiteral("lookInCombo")), Qt::LeftButton);
            // The time is taken within the dialog: the key or click itself must return in under 8
            // seconds, though the share is silent.
            EXPECT_LT(Ticks() - start, 8 * kTicksPerSecond);
        });
        EXPECT_EQ(AskForFile({.path = "S:\\share"}), std::nullopt);
        EXPECT_THAT(answers.Texts(), testing::ElementsAre(testing::EndsWith("share\nThe folder does not answer.")));
        // The next round opens S:\share again and needs it to answer until it is hung anew.
        m_share->Answer();
        RunWindows(100);
    }
}

TEST_F(FileDialogOnAShare, DoesNotGoBackThereWhileItHangs) {
    InNextDialog([&](QDialog& dialog) {
        const auto click = [&](const char* name) {
            QTest::mouseClick(dialog.findChild<QAbstractButton*>(QLatin1String(name)), Qt::LeftButton);
        };
        // Going up while the share still answers puts it in the history, which gives the back
        // button somewhere to lead.
        click("toParentButton");
        m_share->Hang();
        const int64_t start = Ticks();
        click("backButton");
        EXPECT_LT(Ticks() - start, 8 * kTicksPerSecond);
    });
    EXPECT_EQ(AskForFile({.path = "S:\\share"}), std::nullopt);
    EXPECT_EQ(m_answers.Texts().size(), 1u);
}

// Qt would look there again before it shows anything.
TEST_F(FileDialogOnAShare, OpensElsewhereWhileThatOfTheLastOneHangs) {
    // Keeps the settings that Qt writes for its file dialogs within the test, away from the
    // person's own. It holds for QSettings objects made after it.
    QSettings::setPath(QSettings::NativeFormat, QSettings::UserScope, QString::fromStdString(m_root.Folder().string()));
    InNextDialog([](QDialog&) {});
    EXPECT_EQ(AskForFile({.path = "S:\\share"}), std::nullopt);
    std::filesystem::current_path(m_root.Folder() / "top" / "share");  // where a file manager starts a program
    m_share->Hang();
    // Qt's file dialog keeps the places of its side bar under this name and key; the share is put
    // there by its native path.
    QSettings last(QSettings::UserScope, QStringLiteral("QtProject"));
    const QString key = QStringLiteral("FileDialog/shortcuts");
    const QStringList places = {QStringLiteral("file://%1/top/share").arg(QString::fromStdString(m_root.Folder()))};
    last.setValue(key, places);
    const int64_t start = Ticks();
    InNextDialog([](QDialog& dialog) {
        QTest::mouseClick(dialog.findChild<QWidget*>(QStringLiteral("lookInCombo")), Qt::LeftButton);
        dialog.findChild<QLineEdit*>()->setText(QStringLiteral("a.itf"));
        dialog.accept();
    });
    EXPECT_EQ(AskForFile({.kind = FileQuestion::Save, .path = "C:\\"}), "C:\\a.itf");
    EXPECT_LT(Ticks() - start, 8 * kTicksPerSecond);
    EXPECT_THAT(m_answers.Texts(), testing::IsEmpty());
    RunWindows(50);
    EXPECT_TRUE(last.value(key) == places) << "it is there again when it answers";
}

}  // namespace
}  // namespace platform
