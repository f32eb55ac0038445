#include "platform/window/prompts.h"

#include <QApplication>
#include <QLineEdit>
#include <QTimer>

#include <gmock/gmock.h>

#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

TEST(AskForFile, TakesPathsTypedAsTheyAreShown) {
    const TestRoot root;
    const Answers answers({PromptAnswer::Ok, PromptAnswer::Ok});
    QTimer::singleShot(0, qApp, [] {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        for (const char* typed : {"C:\\missing\\a", "\u0416", "C:\\a"}) {
            dialog->findChild<QLineEdit*>()->setText(QString::fromUtf8(typed));
            dialog->accept();
        }
    });
    EXPECT_EQ(AskForFile({.kind = FileQuestion::Save, .title = "Save As", .extension = "MRX"}), "C:\\a.MRX");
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
    EXPECT_EQ(choose("Board 2.5"), "C:\\Board 2.5.cpx");
    EXPECT_EQ(choose("Board 2.5.CPX"), "C:\\Board 2.5.CPX");
    EXPECT_EQ(choose("Board.cpy"), "C:\\Board.cpy");
    EXPECT_EQ(choose("Old.1998"), "C:\\Old.1998") << "it is there";
}

}  // namespace
}  // namespace platform
