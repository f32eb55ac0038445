/*
 * Works the group editor with keys, clicks, the clipboard and drags, on three groups in a test
 * root and a scripted network. Lobby has two members and is of the same kind as Tower, which is
 * empty; Small is empty too and of another kind. A test usually opens the dialog, selects a group,
 * acts, and then lets Sees wait until a list shows the expected names. Dialogs and prompts that an
 * action brings up need their answers prepared before it.
 */
#include "libs/commondlg/groups/group_edit_dialog.h"

#include <QComboBox>
#include <QRadioButton>
#include <QTest>

#include <gmock/gmock.h>

#include "libs/commondlg/groups/groups_testing.h"
#include "libs/datafile/registry.h"
#include "platform/testing/test_root.h"
#include "platform/window/loop.h"
#include "platform/window/spin_box.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::ElementsAre;

constexpr int kGroups = 1035, kMembers = 1037, kAvailable = 1039, kAddAll = 1317, kRemoveSelected = 1316;

class GroupEditDialog : public testing::Test {
protected:
    // A line for each computer: address, name, then its signs. Gate has East and West, Roof has
    // none.
    GroupEditDialog() { groups.computers = "10.0.0.9\tGate\tEast\tWest\n10.0.0.8\tRoof"; }
    ~GroupEditDialog() override {
        dialog.reset();
        FinishWork();
    }

    void Open() {
        dialog.emplace();
        dialog->show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&*dialog));
    }
    MemberList& Members() { return *Control<MemberList>(*dialog, kMembers); }
    GroupTree& Groups() { return *Control<GroupTree>(*dialog, kGroups); }

    // In the end: the dialog shows changes in the next turn of its loop.
    void Sees(const std::vector<std::string>& expected, int list = kMembers) {
        const auto* rows = Control<ListView>(*dialog, list);
        std::vector<std::string> names;
        // Names are gathered anew at each try, and the last ones stay for the message when the
        // wait fails.
        const auto isShown = [&] {
            names.clear();
            for (int row = 0; row < rows->RowCount(); ++row) names.push_back(rows->GetCellText(row, 0));
            return names == expected;
        };
        EXPECT_TRUE(QTest::qWaitFor(isShown)) << testing::PrintToString(names);
    }
    void Press(QWidget& pane, Qt::Key key, Qt::KeyboardModifiers held = Qt::NoModifier) {
        pane.setFocus();
        QTest::keyClick(&pane, key, held);
    }

    // The order counts: the root is there before the groups are added, and the dialog, declared
    // last, is filled by Open() when all else stands.
    TestRoot root;
    const int32_t lobby = AddTestGroup("Lobby", 2), tower = AddTestGroup("Tower", 0),
                  small = AddTestGroup("Small", 0, 8);
    ScriptedGroups groups;
    std::optional<CLxCmnDlgGroupEdit> dialog;
};

TEST_F(GroupEditDialog, AddsSignsThatTheNetworkHas) {
    Open();
    Sees({"Sign1", "Sign2"});
    Sees({"East", "West"}, kAvailable);
    Click(*dialog, kAddAll);
    Sees({"East", "Sign1", "Sign2", "West"});
    // Members are listed by name, so the two new signs stand at rows 0 and 3, and they are left
    // selected.
    EXPECT_THAT(Members().SelectedRows(), ElementsAre(0, 3));
    SavePicture(*dialog, "group editor");

    Groups().SelectGroup(small);
    Answers answers;
    // The list shows this as a row, yet there is no sign to add, hence the prompt.
    Sees({"No available signs"}, kAvailable);
    Click(*dialog, kAddAll);
    EXPECT_THAT(answers.Texts(), ElementsAre("Must select sign(s) to add!"));
    Sees({});
}

TEST_F(GroupEditDialog, LeadsToAGroupThatIsNew) {
    CLxRegistry::SetSignConfig("Office", {.rows = 32, .columns = 96, .color = LX_RGB16M});
    Open();
    // Set up before AddGroup(), which doesn't return until its dialog is closed.
    InNextDialog([](QDialog& add) {
        Type(add, 1042, "Arena");
        // The dialog starts from Office's 32 rows, and one step makes 40.
        Control<SpinBox>(add, 1281)->stepUp();
        Click(add, 1);
    });
    Groups().AddGroup();
    EXPECT_EQ(Groups().currentItem()->text(0), QStringLiteral("Arena   40x96  RGB16M"))
        << "like the computer's own sign, and one size higher";
    Sees({});
}

TEST_F(GroupEditDialog, TellsSignsOfOneNameApart) {
    groups.computers = "10.0.0.9\tGate\tMain\n10.0.0.8\tRoof\tMain\n10.0.0.7\tTicket\tMain";
    Open();
    Groups().SelectGroup(tower);
    Sees({"Main", "Main", "Main"}, kAvailable);
    Click(*dialog, kAddAll);
    Sees({"Main", "Main", "Main"});
    Members().SelectRow(1);
    // All rows read Main, so only the id can tell whether F5 has kept the selection on the same
    // member.
    const int32_t chosen = Members().Selected()->id;
    Press(Members(), Qt::Key_F5);
    ASSERT_TRUE(Members().Selected());
    EXPECT_EQ(Members().Selected()->id, chosen);
    Answers answers({PromptAnswer::Yes});
    Press(Members(), Qt::Key_Delete);
    EXPECT_THAT(answers.Texts(), ElementsAre("Are you sure you want to delete Main?"));
    Sees({"Main", "Main"});
    // With nothing selected, a second Delete can't hit a neighbour of the same name.
    EXPECT_TRUE(Members().SelectedRows().empty());
}

TEST_F(GroupEditDialog, MovesMembersByClipboardAndDragging) {
    Open();
    Members().SelectRow(0);
    Press(Members(), Qt::Key_X, Qt::ControlModifier);
    Sees({"Sign2"});
    Groups().SelectGroup(tower);
    Press(Members(), Qt::Key_V, Qt::ControlModifier);
    Sees({"Sign1"});

    // Onto its own group first, then onto another one: only that takes it.
    for (const auto& [group, isTaken] : {std::pair(tower, false), std::pair(lobby, true)}) {
        Members().SelectRow(0);
        // mimeData() leaves its result to the caller, hence the unique_ptr.
        const std::unique_ptr<QMimeData> data(Members().Model().mimeData({Members().Model().index(0, 0)}));
        QAbstractItemModel& tree = *Groups().model();
        QModelIndex row;
        for (int i = 0; i < tree.rowCount(); ++i)
            if (tree.index(i, 0).data().toString().startsWith(ToQt(group == lobby ? "Lobby" : "Tower")))
                row = tree.index(i, 0);
        // Does by hand what a view does around a drag. EndDrag hears of a move only if the drop
        // was taken, and then the member leaves Tower.
        Members().Model().BeginDrag({0});
        const bool moves = tree.dropMimeData(data.get(), Qt::MoveAction, -1, -1, row);
        EXPECT_EQ(moves, isTaken);
        Members().Model().EndDrag(moves ? Qt::MoveAction : Qt::IgnoreAction);
    }
    Sees({});
    Groups().SelectGroup(lobby);
    Sees({"Sign1", "Sign2"});
}

TEST_F(GroupEditDialog, PutsGroupsIntoGroups) {
    Open();
    Groups().SelectGroup(tower);
    InNextDialog([](QDialog& add) {
        Control<QRadioButton>(add, 1305)->setChecked(true);
        Answers answers;
        // No group is chosen yet: the dialog says so and stays open for the second click.
        Click(add, 1);
        EXPECT_THAT(answers.Texts(), ElementsAre("A valid group must be selected!"));
        auto* names = Control<QComboBox>(add, 1019);
        EXPECT_EQ(names->count(), 2) << "those of another kind don't fit";
        names->setCurrentIndex(0);
        Click(add, 1);
    });
    Members().AddMember();
    Sees({"Lobby"});
    Members().SelectRow(0);
    // The add dialog was the active window, and keys need the editor to be active again.
    dialog->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&*dialog));
    // Return on a member that is a group opens it in the tree, as a row below Tower.
    Press(Members(), Qt::Key_Return);
    Sees({"Sign1", "Sign2"});
    EXPECT_EQ(Groups().currentItem()->parent()->text(0), QStringLiteral("Tower   16x80  Mono1"));

    Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    Press(Groups(), Qt::Key_Delete);
    Press(Groups(), Qt::Key_Delete);
    EXPECT_THAT(answers.Texts(),
                ElementsAre("Are you sure you want to delete Lobby?", "Are you sure you want to delete Lobby?"));
    // Tower is root 2, after Lobby and Small.
    EXPECT_TRUE(QTest::qWaitFor([&] { return !Groups().topLevelItem(2)->childCount(); }));
    EXPECT_EQ(Groups().topLevelItemCount(), 3) << "it has only left the other group";
}

}  // namespace
