/*
 * Tests the way from a key or click to a popup or an opened topic, the reading of a page, and the
 * help window next to waiting dialogs. The first test puts a hook in place of the window and
 * records which dialogs are asked about. The others read pages or drive a HelpWindow directly,
 * mostly with the small page in kPage.
 */
#include "platform/window/help.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>
#include <QTextBrowser>
#include <QWhatsThis>
#include <vector>

#include <gmock/gmock.h>

#include "platform/testing/test_root.h"
#include "platform/window/dialog.h"
#include "platform/window/help_page.h"
#include "platform/window/help_window.h"
#include "platform/window/prompts.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

using testing::ElementsAre;

// Has one control of each kind: the field 1001 has no tip, so asking about it opens the help,
// while the box 1002 has one that differs from its label and is shown.
class VolumeDialog : public Dialog {
public:
    VolumeDialog() : Dialog(181, "Volume") {
        auto* number = new QLabel(QStringLiteral("Number"));
        SetContents(Column({Group("Sound", Column({number, Make<QLineEdit>(1001)})), Make<QCheckBox>(1002, "&Silent")}),
                    {kOk, kCancel, kHelp});
        Control<QWidget>(1002)->setToolTip(QStringLiteral("Nobody hears it"));
        EnableRightClickHelp(true);
    }
};

bool IsExplained() {  // in a small window over the dialog
    // Looked up before the popup is hidden. Hiding it and handling the events lets the next check
    // start without one.
    const bool isExplained = QApplication::activePopupWidget();
    QWhatsThis::hideText();
    QApplication::processEvents();
    return isExplained;
}

TEST(Help, ExplainsAControlOrOpensAtTheDialog) {
    TestRoot root;
    std::vector<int> opened;
    // The hook refers to a local vector, so the former one has to be back before the test ends.
    const HelpHook former = SetHelpHook([&](const HelpTopic& topic) { opened.push_back(topic.dialog); });
    VolumeDialog dialog;
    dialog.show();
    // The keys below go to the focus widget, which needs an active window.
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));

    dialog.Control<QWidget>(1001)->setFocus();
    QTest::keyClick(dialog.focusWidget(), Qt::Key_F1);
    EXPECT_FALSE(IsExplained());
    EXPECT_THAT(opened, ElementsAre(181)) << "F1 without a tip";

    dialog.Control<QWidget>(1002)->setFocus();
    QTest::keyClick(dialog.focusWidget(), Qt::Key_F1);
    EXPECT_TRUE(IsExplained()) << "F1";

    QTest::keyClick(dialog.focusWidget(), Qt::Key_F1, Qt::ShiftModifier);
    QTest::mouseClick(dialog.Control<QWidget>(1002), Qt::LeftButton);
    EXPECT_TRUE(IsExplained()) << "Shift+F1 and a click";
    // The click was used up by the What's This mode and didn't reach the box.
    EXPECT_FALSE(dialog.Control<QCheckBox>(1002)->isChecked());
    EXPECT_FALSE(QWhatsThis::inWhatsThisMode());

    const QPoint place = dialog.Control<QWidget>(1002)->geometry().center();
    // Goes to the dialog with a place inside it, not to the box, so the dialog has to find the
    // control there.
    QContextMenuEvent click(QContextMenuEvent::Mouse, place, dialog.mapToGlobal(place));
    QApplication::sendEvent(&dialog, &click);
    EXPECT_TRUE(IsExplained()) << "the right button";

    // Still only the first F1: the three popups since then opened no page.
    EXPECT_EQ(opened.size(), 1u);
    Click(dialog, 9);
    EXPECT_THAT(opened, ElementsAre(181, 181)) << "Help";
    SetHelpHook(former);
}

// Holds the cases that are easy to break: a sign in a title, two dialogs for one section, two
// labels in one entry, an entry over two lines, a link and bold text in a sentence, and a last
// section without text.
constexpr char kPage[] =
    "# Signs\n\nText.\n\n"
    "## Its size & form <!-- 12 130 -->\n\nThe **Sign** has one.\n\n"
    "- **&Rows, Columns:** lamps from top to bottom,\n  and from [left](#later) to **right**.\n"
    "- **Name...:** yours.\n\n"
    "### Later\n";

TEST(Help, ReadsPages) {
    const HelpPage page = ReadHelpPage(QString::fromLatin1(kPage));
    ASSERT_EQ(page.sections.size(), 3u);
    EXPECT_FALSE(page.text.contains(QStringLiteral("130")));
    EXPECT_EQ(page.About(7), nullptr);
    const HelpSection* size = page.About(130);
    // Compares addresses, as About has to give the section in the page and not a copy.
    ASSERT_EQ(size, &page.sections[1]);
    EXPECT_EQ(size->anchor.toStdString(), "its-size--form");
    EXPECT_EQ(size->controls.at(PlainLabel(QStringLiteral("Co&lumns:"))).toStdString(),
              "lamps from top to bottom, and from left to right.");
    EXPECT_EQ(size->controls.at(QStringLiteral("name")).toStdString(), "yours.");
    // "left" is missing, being a link and not bold. The others stand in the order of the text,
    // with "Rows, Columns" split in two.
    EXPECT_EQ(size->terms.join(u'|').toStdString(), "Sign|&Rows|Columns|right|Name...");
}

TEST(Help, CanBeReadToTheEndWhereverItOpens) {
    TestRoot root;
    const QString name = QStringLiteral("Dialogs");
    HelpWindow help(ReadHelpPages(HelpFolder()), HelpFolder(), name);
    // The window lies on the stack here and must not delete itself when closed.
    help.setAttribute(Qt::WA_DeleteOnClose, false);
    help.Open(name, 104);
    QTextDocument& text = *help.findChild<QTextBrowser*>()->document();
    const QSizeF size = text.size();
    // Makes Qt lay out the whole text again. An equal size shows that the first layout had left
    // nothing out.
    text.markContentsDirty(0, text.characterCount());
    EXPECT_EQ(size, text.size()) << "laid out anew";
    // The revision grows with each change to the document, so an equal one shows that the page was
    // neither loaded nor formatted again.
    const int revision = text.revision();
    help.Open(name, 132);
    EXPECT_EQ(text.revision(), revision) << "read again for another section";
}

TEST(Help, CanBeReadWhileADialogWaits) {
    TestRoot root;
    const QString name = QStringLiteral("Signs");
    // The folder needn't exist, since the text comes from the map.
    HelpWindow help({{name, ReadHelpPage(QString::fromLatin1(kPage))}}, QStringLiteral("/nowhere"), name);
    help.setAttribute(Qt::WA_DeleteOnClose, false);
    help.Open(name, 130);
    auto* text = help.findChild<QTextBrowser*>();
    EXPECT_EQ(text->source().fragment().toStdString(), "its-size--form");
    // The second dialog opens from within the first, so the help has to pass from one to the other
    // and back.
    InNextDialog([&](QDialog&) {
        InNextDialog([&](QDialog&) {
            // StayReadable is queued when the windows change, so the events have to be handled
            // before its effect can be seen.
            QApplication::processEvents();
            help.Open(name, 0);
            EXPECT_FALSE(text->source().hasFragment());
        });
        VolumeDialog().exec();
        QApplication::processEvents();
        // Sent to the native window and not to a widget, since a window blocked by a dialog
        // wouldn't get the key.
        QTest::keyClick(help.windowHandle(), Qt::Key_Escape);
        EXPECT_FALSE(help.isVisible());
    });
    VolumeDialog().exec();
}

TEST(Help, OwnsNoMessageThatComesWhileItIsRead) {
    TestRoot root;
    QWidget main;
    main.show();
    const QString name = QStringLiteral("Signs");
    HelpWindow help({{name, ReadHelpPage(QString::fromLatin1(kPage))}}, QStringLiteral("/nowhere"), name);
    help.setAttribute(Qt::WA_DeleteOnClose, false);
    help.Open(name, 0);
    // The help has to be active, or the message would have no reason to choose it as owner.
    ASSERT_TRUE(QTest::qWaitForWindowActive(&help));
    const QWidget* owner = nullptr;
    InNextDialog([&](QDialog& message) { owner = message.parentWidget(); });
    ShowMessageBox({"The sign is dark."});
    EXPECT_EQ(owner, &main);
}

}  // namespace
}  // namespace platform
