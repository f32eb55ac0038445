#include "platform/window/prompts.h"

#include <QApplication>
#include <QLineEdit>
#include <QTimer>

#include <gmock/gmock.h>

#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

TEST(AskForFile, TakesPathsTypedAsTheyAreShown) {
    const TestRoot root;
    const Answers answers({PromptAnswer::Ok});
    QTimer::singleShot(0, qApp, [] {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        for (const char* typed : {"C:\\missing\\a", "C:\\a"}) {
            dialog->findChild<QLineEdit*>()->setText(QString::fromUtf8(typed));
            dialog->accept();
        }
    });
    EXPECT_EQ(AskForFile({.kind = FileQuestion::Save, .title = "Save As", .extension = "MRX"}), "C:\\a.MRX");
    EXPECT_THAT(answers.Texts(), testing::ElementsAre("C:\\missing\\a\nThis path could not be found."));
}

}  // namespace
}  // namespace platform
