/*
 * Runs the sign dialog against two call servers in the test itself, one for signs and one for
 * phone entries. The fixture writes the services into the registry, prepares the answers and
 * starts the servers; the test then waits for the rows of the tree, since they arrive while the
 * dialog is open.
 */
#include "libs/commondlg/select_sign_dialog.h"

#include <QTest>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/datafile/registry.h"
#include "libs/remoteclient/remoteclient.h"
#include "libs/signclient/signclient.h"
#include "platform/files/file.h"
#include "platform/link/call_server.h"
#include "platform/testing/test_root.h"
#include "platform/time/event.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"

namespace {

using platform::Control;
using platform::FromQt;
using platform::OutBytes;
using testing::ElementsAre;

// The same number as in the dialog's own source, where it is not visible from here; both must
// change together.
constexpr int kTree = 1068;

// A computer that knows three services: its own has two signs, "North" is away, and the one at the stadium is reached
// by dialling.
class SelectSign : public testing::Test {
protected:
    SelectSign() {
        for (const char* service : {"Local", "North"}) CLxRegistry::SetRegistryServers("C:\\Data\n", service);
        // The third argument is the phone entry, which makes this "Local" another service than the
        // one on this computer.
        CLxRegistry::SetRegistryServers("D:\\Data\n", "Local", "Stadium");
        m_signs.Answer(signclient::lxssPing, [] {});
        m_signs.Answer(signclient::lxssListSigns, [this](OutBytes& signs) {
            // Holds back the list of signs until the event is set, which the constructor does
            // last, after both servers have started.
            m_mayAnswer.Wait();
            return signs.AddLine("Main") && signs.AddLine("Annex");
        });
        m_signs.Answer(signclient::lxssGetConfig, [](std::string_view sign, OutBytes& config) {
            config.SetText("16\t80\t0\t3\t\t0\t0\t0\t0");
            // Only "Main" has a configuration, so its row shows a size of 16x80 and the row of
            // "Annex" just the name.
            return sign == "Main";
        });
        m_remote.Answer(remoteclient::lxrsPing, [] {});
        m_remote.Answer(remoteclient::lxrsListConnectedPhoneEntries, [](OutBytes& names) { names.AddLine("Stadium"); });
        EXPECT_EQ(m_signs.Start(), 0u);
        EXPECT_EQ(m_remote.Start(), 0u);
        m_mayAnswer.Set();
    }
    ~SelectSign() override {
        // Set again so that no answer is left waiting while the servers are taken down.
        m_mayAnswer.Set();
        // Work begun by the dialog ends here, while the servers and the test folder still exist.
        platform::FinishWork();
    }

    // Texts of the direct children only, in the first column; deeper rows are not included.
    static std::vector<std::string> RowsOf(const QTreeWidgetItem& row) {
        std::vector<std::string> texts;
        for (int i = 0; i < row.childCount(); ++i) texts.push_back(FromQt(row.child(i)->text(0)));
        return texts;
    }

    // Runs the dialog and presses OK as soon as the rows below the root, or below its first row, are these.
    template <class Dialog>
    static void ChooseAmong(Dialog& dialog, const std::vector<std::string>& rows, bool atRoot = false) {
        platform::InNextDialog([&](QDialog& window) {
            auto* tree = Control<QTreeWidget>(window, kTree);
            auto* row = atRoot ? tree->invisibleRootItem() : tree->topLevelItem(0);
            EXPECT_TRUE(QTest::qWaitFor([&] { return RowsOf(*row) == rows; })) << testing::PrintToString(RowsOf(*row));
            platform::Click(window, 1);
        });
        EXPECT_EQ(dialog.exec(), QDialog::Accepted);
    }

    platform::TestRoot m_root;
    // Declared before the servers and so destroyed after them, because an answer may still use it.
    platform::Event m_mayAnswer;
    platform::CallServer m_signs{signclient::kSignService};
    platform::CallServer m_remote{remoteclient::kRemoteService};
};

const std::vector<std::string> kSigns = {"Main   (16x80.Mono1.L)", "Annex"};

TEST_F(SelectSign, ListsServicesWithTheirSigns) {
    // The second argument turns on dial-up, without which the service at the stadium would not be
    // asked for.
    CLxCmnDlgSelectSign dialog(nullptr, true);
    dialog.m_strService = "Local";
    // Nothing is clicked in the tree below, so finding these names again after OK shows that
    // ShowData selected them and SaveData read them back.
    dialog.m_strSign = "Annex";
    platform::InNextDialog([&](QDialog& window) {
        auto* tree = Control<QTreeWidget>(window, kTree);
        const QTreeWidgetItem& root = *tree->invisibleRootItem();
        // The third root comes with the answer about phone entries, and the signs with another, so
        // both are waited for in one condition.
        EXPECT_TRUE(QTest::qWaitFor([&] { return root.childCount() == 3 && RowsOf(*root.child(0)) == kSigns; }));
        EXPECT_THAT(RowsOf(root), ElementsAre("Local", "North", "(Stadium)   Local"));
        root.child(1)->setExpanded(true);
        // No server answers for "North", so its only child is the text that its level has for an
        // empty list.
        EXPECT_TRUE(QTest::qWaitFor([&] { return RowsOf(*root.child(1)) == std::vector<std::string>{"No Signs"}; }));
        platform::SavePicture(window, "select_sign");
        platform::Click(window, 1);
    });
    EXPECT_EQ(dialog.exec(), QDialog::Accepted);
    EXPECT_EQ(dialog.m_strService, "Local");
    EXPECT_EQ(dialog.m_strSign, "Annex");
    EXPECT_FALSE(dialog.m_bServiceOnly);
}

}  // namespace
