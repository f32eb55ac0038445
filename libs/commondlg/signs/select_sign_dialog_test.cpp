/*
 * Opens both dialogs against simulated services and checks the rows shown and the strings left
 * after OK. The fixture fills the registry and starts the services; Choose waits for the expected
 * rows, lets the test act on the tree and presses OK. With m_mayAnswer a test can hold back the
 * list of signs, and m_isAsked tells whether that list was asked for.
 */
#include "libs/commondlg/signs/select_sign_dialog.h"

#include <QTest>

#include <gmock/gmock.h>

#include "libs/commondlg/files/servers_testing.h"
#include "libs/remoteclient/remoteclient.h"
#include "libs/signclient/signclient.h"
#include "platform/link/call_server.h"
#include "platform/time/event.h"
#include "platform/window/testing/window_testing.h"

namespace {

using platform::Control;
using testing::ElementsAre;

// Has to equal the number that the dialog gives its tree, since Control finds the tree by it.
constexpr int kTree = 1068;
using Rows = std::vector<std::string>;

// Of three services, that of this computer has two signs, "North" is away, and the one at the stadium is reached by
// dialling.
class SelectSign : public ServersTest {
protected:
    SelectSign() {
        // Stands only in this computer's settings, while the service names "Main" and "Annex". So
        // the rows tell which of the two sources a dialog used.
        AddSign("Scoreboard", 16, 80);
        CLxRegistry::SetRegistryServers("C:\\North\n", "North");
        CLxRegistry::SetRegistryServers("", ".", "Stadium");
        m_signs.Answer(signclient::lxssPing, [] {});
        m_signs.Answer(signclient::lxssListSigns, [this](platform::OutBytes& signs) {
            m_isAsked.Set();
            m_mayAnswer.Wait();
            return signs.AddLine("Main") && signs.AddLine("Annex");
        });
        // "Annex" gets no configuration, so its row has no type in parentheses; "Main" shows its
        // 16 and 80 there.
        m_signs.Answer(signclient::lxssGetConfig, [](std::string_view sign, platform::OutBytes& config) {
            return sign == "Main" && config.SetText("16\t80\t0\t1\t\t0\t0\t0\t0");
        });
        m_remote.Answer(remoteclient::lxrsPing, [] {});
        m_remote.Answer(remoteclient::lxrsListConnectedPhoneEntries,
                        [](platform::OutBytes& entries) { return entries.AddLine("Stadium"); });
        EXPECT_EQ(m_signs.Start(), 0u);
        EXPECT_EQ(m_remote.Start(), 0u);
    }

    // Waits for these rows, opens or selects some of them, and presses OK.
    using Act = std::function<void(QTreeWidget&)>;
    static void Choose(
        CLxCmnDlgSelectSign& dialog, const Rows& rows, Act act = [](QTreeWidget&) {}) {
        // Has to be arranged before exec, which returns only when the dialog has closed.
        platform::InNextDialog([&](QDialog& window) {
            auto* tree = Control<QTreeWidget>(window, kTree);
            SeesRows(*tree, rows);
            act(*tree);
            // The act may have closed the dialog itself, by a double click for instance; then
            // there is no OK to press.
            if (window.isVisible()) platform::Click(window, 1);
        });
        EXPECT_EQ(dialog.exec(), QDialog::Accepted);
    }

    platform::Event m_isAsked;
    // Set from the start, so the service answers at once unless a test resets it.
    platform::Event m_mayAnswer{platform::Event::Manual, true};
    platform::CallServer m_signs{signclient::kSignService};
    platform::CallServer m_remote{remoteclient::kRemoteService};
};

TEST_F(SelectSign, OffersTheSignsOfAllServices) {
    CLxCmnDlgSelectSign dialog(nullptr, true);
    Choose(dialog, {"Local", "  Main   (16x80.Mono1.I)", "  Annex", "North", "(Stadium)   Local"},
           [](QTreeWidget& tree) {
               // "North" has no service that answers, so opening it brings up the placeholder row.
               tree.topLevelItem(1)->setExpanded(true);
               SeesRows(tree,
                        {"Local", "  Main   (16x80.Mono1.I)", "  Annex", "North", "  No Signs", "(Stadium)   Local"});
               platform::SavePicture(*tree.window(), "select_sign");
               tree.setCurrentItem(tree.topLevelItem(2));
           });
    // The string is the key with its line feed, not the title "(Stadium)   Local" that the row
    // shows.
    EXPECT_EQ(dialog.m_strService, "Local\nStadium");
    EXPECT_EQ(dialog.m_strSign, "");
    EXPECT_TRUE(dialog.m_bServiceOnly);
}

TEST_F(SelectSign, TellsWhyThereIsNothingToSelect) {
    // Replaces the fixture's handler: this service can be reached but has no signs to name, unlike
    // "North", which is silent.
    m_signs.Answer(signclient::lxssListSigns, [](platform::OutBytes&) { return false; });
    CLxCmnDlgSelectSign dialog;
    Choose(dialog, {"Local", "  No Signs", "North"}, [](QTreeWidget& tree) {
        tree.topLevelItem(1)->setExpanded(true);
        SeesRows(tree, {"Local", "  No Signs", "North", "  No Signs"});
        // Both services show the same "No Signs", so only the tooltip on that row tells the two
        // reasons apart.
        const auto why = [&](int service) { return tree.topLevelItem(service)->child(0)->toolTip(0).toStdString(); };
        EXPECT_THAT(why(0), testing::HasSubstr("no sign yet"));
        EXPECT_THAT(why(1), testing::Not(testing::AnyOf("", why(0)))) << "it doesn't answer";
    });
}

TEST_F(SelectSign, StartsAtTheFormerChoice) {
    const struct {
        std::string service, sign;        // before
        std::string newService, newSign;  // when the person only presses OK
        // Holds for cases that name no rows of their own. With "North" as the former service, that
        // one is opened instead and "Local" stays closed.
        std::vector<std::string> rows = {"Local", "  Main   (16x80.Mono1.I)", "  Annex", "North"};
    } cases[] = {
        {"Local", "Annex", "Local", "Annex"},
        {"Local", "Sold", "Local", ""},
        {"Local", "", "Local", ""},
        {"North", "Main", "North", "", {"Local", "North", "  No Signs"}},
        {"South", "Main", "", ""},
        {"", "", "", ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.service + "," + c.sign);
        CLxCmnDlgSelectSign dialog;
        dialog.m_strService = c.service;
        dialog.m_strSign = c.sign;
        Choose(dialog, c.rows);
        EXPECT_EQ(dialog.m_strService, c.newService);
        EXPECT_EQ(dialog.m_strSign, c.newSign);
        // False as well when nothing at all was chosen, as with "South".
        EXPECT_EQ(dialog.m_bServiceOnly, !c.newService.empty() && c.newSign.empty());
    }
}

TEST_F(SelectSign, NeverWaitsForAService) {
    // Keeps the list of signs from arriving while the dialog is open. "Main" is then there only as
    // the former choice, without its type, and OK must still return it.
    m_mayAnswer.Reset();
    CLxCmnDlgSelectSign dialog;
    dialog.m_strService = "Local";
    dialog.m_strSign = "Main";
    // Makes sure that OK is pressed while the question is open, not before it was put.
    Choose(dialog, {"Local", "  Main", "North"}, [this](QTreeWidget&) { m_isAsked.Wait(); });
    EXPECT_EQ(dialog.m_strSign, "Main");
    // The handler is still waiting for this and could not end without it.
    m_mayAnswer.Set();
}

TEST_F(SelectSign, KnowsTheSignsOfThisComputerWithoutItsService) {
    CLxCmnDlgSelectSign dialog(nullptr, true, false);
    Choose(dialog, {"Local", "  Scoreboard   (16x80.Mono1.I)", "(Stadium)   Local"}, [](QTreeWidget& tree) {
        const QPoint sign = tree.visualItemRect(tree.topLevelItem(0)->child(0)).center();
        // Goes through real mouse events, so the tree's own double-click signal has to close the
        // dialog; Choose then skips OK.
        QTest::mouseClick(tree.viewport(), Qt::LeftButton, {}, sign);
        QTest::mouseDClick(tree.viewport(), Qt::LeftButton, {}, sign);
        EXPECT_FALSE(tree.window()->isVisible());
    });
    EXPECT_EQ(dialog.m_strService, "Local");
    EXPECT_EQ(dialog.m_strSign, "Scoreboard");
    // Shows that the signs came from the settings: the running service was never asked for its
    // list.
    EXPECT_FALSE(m_isAsked.IsSet());
}

TEST_F(SelectSign, LeadsOnToTheFoldersOfASign) {
    CLxCmnDlgSelectSignFolder dialog;
    dialog.m_strService = "Local";
    dialog.m_strSign = "Main";
    Choose(dialog, {"Local", "  Main   (16x80.Mono1.I)", "  Annex", "North"}, [](QTreeWidget& tree) {
        QTreeWidgetItem* main = tree.topLevelItem(0)->child(0);
        // Rows below a sign are read only once it is opened and come later, hence the wait for
        // both servers.
        for (int i : {0, 1}) {
            tree.topLevelItem(0)->child(i)->setExpanded(true);
            EXPECT_TRUE(QTest::qWaitFor([&] { return tree.topLevelItem(0)->child(i)->childCount() == 2; }));
        }
        main->child(0)->setExpanded(true);
        tree.topLevelItem(0)->child(1)->child(0)->setExpanded(true);
        // Libraries depend on the sign's type. The same folder has two for "Main" and none for
        // "Annex", whose type is unknown.
        SeesRows(tree, {"Local", "  Main   (16x80.Mono1.I)", "    C:\\Orvid", "      Default", "      Games",
                        "    C:\\North", "  Annex", "    C:\\Orvid", "      No Libraries", "    C:\\North", "North"});
        platform::SavePicture(*tree.window(), "select_sign_folder");
        tree.setCurrentItem(main->child(0)->child(1));
    });
    EXPECT_THAT((Rows{dialog.m_strService, dialog.m_strSign, dialog.m_strServer, dialog.m_strLibrary}),
                ElementsAre("Local", "Main", "C:\\Orvid", "Games"));
}

}  // namespace
