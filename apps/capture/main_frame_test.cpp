/*
 * Drives the whole editor window as a person would, inside a test root, and checks both the files
 * it writes and the questions it asks. The fixture answers file dialogs with m_path. InNextDialog
 * has to be set up before the command or click that opens the dialog, and nests where one dialog
 * opens another; Answers collects the texts of prompts and gives its listed replies in order.
 * Tests of the service use a call server or a service record of their own in place of a running
 * one. The last test needs no window and checks the texts directly.
 */
#include "apps/capture/main_frame.h"

#include <QComboBox>
#include <QDockWidget>
#include <QLabel>
#include <QTest>

#include <gmock/gmock.h>

#include "apps/capture/capture_texts.h"
#include "apps/capture/capture_view.h"
#include "apps/capture/command_numbers.h"
#include "apps/capture/ports_dialogs.h"
#include "apps/capture/sync_dialog.h"
#include "apps/capture/transmission_sheet.h"
#include "libs/captureclient/captureclient.h"
#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/link/call_server.h"
#include "platform/service/service_record.h"
#include "platform/testing/test_root.h"
#include "platform/window/prompts.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/printed_texts.h"
#include "platform/window/testing/window_testing.h"

namespace captureeditor {

namespace {

using namespace platform;
using testing::ElementsAre;

constexpr int kOkButton = 1;

class CaptureEditor : public testing::Test {
protected:
    CaptureEditor() {
        // The hook holds `this`, so the destructor has to put the former one back before the
        // fixture is gone.
        m_former = SetFileHook([this](const FileQuestion&) { return std::optional(m_path); });
    }
    ~CaptureEditor() override { SetFileHook(m_former); }

    CLxFileCRtd& File() { return static_cast<CLxCRtdDoc*>(m_window->ActiveDocument())->file; }
    bool Run(int command) { return m_window->GetCommands().Run(command); }

    TestRoot m_root;
    std::string m_path = "C:\\Scores.cpx";
    FileHook m_former;
    // Declared after m_root, so it is built inside the test root and gone before it; optional, so
    // a test can replace it with a new window.
    std::optional<CMainFrame> m_window{std::in_place};
};

// A page of the sheet in front, with what a person does there.
void OnPage(QDialog& dialog, int page, const std::function<void(Page&)>& act) {
    // The cast throws if the dialog is no property sheet. The page must be in front before
    // ActivePage gives it.
    auto& sheet = dynamic_cast<PropertySheet&>(dialog);
    ASSERT_TRUE(sheet.SetActive(page));
    act(*sheet.ActivePage());
}

// Both ends get the same byte, which makes a range of one character. `type` is the number of the
// control that picks the kind of rule.
void AddRule(Page& page, int type, const char* byte) {
    InNextDialog([&](QDialog& rule) {
        Click(rule, type);
        Type(rule, CLxCRtdDlgSync::kRangeFirst, byte);
        Type(rule, CLxCRtdDlgSync::kRangeLast, byte);
        SavePicture(rule, "capture_rule");
        Click(rule, kOkButton);
    });
    Click(page, CLxCRtdPPTransCapture::kAdd);
}

TEST_F(CaptureEditor, WritesAFileFromNothing) {
    m_window->show();
    EXPECT_EQ(m_window->Documents().size(), 0u);
    ASSERT_TRUE(Run(kFileNew));

    InNextDialog([](QDialog& ports) {
        Click(ports, kOkButton);
        EXPECT_FALSE(ports.isVisible());
    });
    ASSERT_TRUE(Run(kPorts));
    InNextDialog([](QDialog& ports) {
        InNextDialog([](QDialog& port) {
            Answers answers;
            Control<QComboBox>(port, CLxCRtdDlgPort::kType)->setCurrentIndex(0);
            // Both get the same refusal, 65 being above 64 and 17003 being no COM port. The dialog
            // stays open after each, so the next try is typed into the same field.
            for (const char* wrong : {"COM65", "17003"}) {
                Type(port, CLxCRtdDlgPort::kPort, wrong);
                Click(port, kOkButton);
            }
            Type(port, CLxCRtdDlgPort::kPort, "COM3");
            Type(port, CLxCRtdDlgPort::kBaud, "COM3");
            Click(port, kOkButton);
            Type(port, CLxCRtdDlgPort::kBaud, "9600");
            constexpr char kWrongPort[] = "COM Port number must be from 1 to 64";
            EXPECT_THAT(answers.Texts(),
                        ElementsAre(kWrongPort, kWrongPort, "The baud rate must be a whole number above 0."));
            Type(port, CLxCRtdDlgPort::kName, "Clock");
            SavePicture(port, "capture_port");
            Click(port, kOkButton);
        });
        Click(ports, CLxCRtdDlgPorts::kEditInput);
        Type(ports, CLxCRtdDlgPorts::kLongest, "80");
        SavePicture(ports, "capture_ports");
        Click(ports, kOkButton);
    });
    ASSERT_TRUE(Run(kPorts));

    InNextDialog([](QDialog& sheet) {
        OnPage(sheet, 0, [](Page& page) { Type(page, CLxCRtdPPTransGeneral::kDescription, "Time"); });
        OnPage(sheet, 1, [](Page& page) {
            // The end rule goes in before the start rule, yet the file is expected to have the
            // start at 0 and the end at 1.
            AddRule(page, CLxCRtdDlgSync::kEnd, "3");
            AddRule(page, CLxCRtdDlgSync::kStart, "2");
        });
        SavePicture(sheet, "capture_rules");
        OnPage(sheet, 2, [](Page& page) {
            InNextDialog([](QDialog& wizard) {
                // The focus moves as the wizard goes on, so focusWidget is asked again for each
                // step. The stored command must read "Wait 500".
                for (const char* text : {"Wait", "500", ""}) {
                    QTest::keyClicks(wizard.focusWidget(), ToQt(text));
                    QTest::keyClick(wizard.focusWidget(), Qt::Key_Return);
                }
            });
            Click(page, CLxCRtdPPTransCmd::kAdd);
        });
        Click(sheet, kOkButton);
    });
    ASSERT_TRUE(Run(kAddTransmission));
    SavePicture(*m_window, "capture_editor");
    ASSERT_TRUE(Run(kFileSave));

    CLxFileCRtd file;
    ASSERT_TRUE(file.ReadFile(m_path));
    EXPECT_EQ(file.GetInputPtr()->GetDescription(), "Clock - COM3,9600,8,None");
    EXPECT_EQ(file.GetMaxTransLength(), 80);
    ASSERT_EQ(file.GetTransCount(), 1);
    const CLxFileCRtdTrans& transmission = *file.GetTransPtr(0);
    EXPECT_EQ(transmission.GetDescription(), "Time");
    ASSERT_EQ(transmission.GetSyncCount(), 2);
    EXPECT_EQ(transmission.GetSyncPtr(0)->GetType(), CLxFileCRtdSync::kStart);
    EXPECT_EQ(transmission.GetSyncPtr(1)->GetRangeLast(), 3);
    ASSERT_EQ(transmission.GetCmdCount(), 1);
    EXPECT_EQ(CommandText(*transmission.GetCmdPtr(0)), "Wait 500");
}

TEST_F(CaptureEditor, KeepsLinesWithTheirTransmissions) {
    ASSERT_TRUE(Run(kFileNew));
    auto* view = Control<CLxCRtdView>(*m_window, CLxCRtdView::kNumber);
    for (const char* name : {"A", "B", "C"}) {
        CLxFileCRtdTrans transmission;
        transmission.SetDescription(name);
        view->Add(transmission);
    }
    File().GetInputPtr()->SetCTSTrans(1);
    File().GetInputPtr()->SetRINGTrans(2);
    const auto descriptions = [this] {
        std::string all;
        for (int i = 0; i < File().GetTransCount(); ++i) all += File().GetTransPtr(i)->GetDescription();
        return all;
    };
    view->SelectRow(2);
    ASSERT_TRUE(Run(kEditCopy));
    // CTS is on B at 1 and RING on C at 2. The copy of C goes above row 0, so B moves to 2 and the
    // original C to 3, and their lines with them.
    view->SelectRow(0);
    ASSERT_TRUE(Run(kEditPaste));
    EXPECT_EQ(descriptions(), "CABC");
    EXPECT_EQ(view->GetCellText(3, 0), "Trans  4");
    EXPECT_EQ(File().GetInputPtr()->GetCTSTrans(), 2);
    view->SelectRow(3);
    // Cutting the original C at 3 sets RING to -1, though a copy of C is still at 0. CTS stays at
    // 2, as B stands before the cut row.
    ASSERT_TRUE(Run(kEditCut));
    EXPECT_EQ(descriptions(), "CAB");
    EXPECT_EQ(File().GetInputPtr()->GetRINGTrans(), -1);

    view->SelectRow(1);
    // The first delete is cancelled and the second goes through: A at index 1 is named as 2, and B
    // falls back from 2 to 1.
    Answers answers({PromptAnswer::Cancel, PromptAnswer::Ok});
    ASSERT_TRUE(Run(kDeleteTransmission));
    ASSERT_TRUE(Run(kDeleteTransmission));
    EXPECT_EQ(answers.Texts()[0], "Delete transmission 2: A");
    EXPECT_EQ(descriptions(), "CB");
    EXPECT_EQ(File().GetInputPtr()->GetCTSTrans(), 1);
    m_window->ActiveDocument()->SetModified(false);
}

TEST_F(CaptureEditor, RefusesASecondStartOfATransmission) {
    CLxFileCRtdTrans transmission;
    for (int type : {CLxFileCRtdSync::kOffset, CLxFileCRtdSync::kOffset, CLxFileCRtdSync::kStart}) {
        CLxFileCRtdSync rule;
        rule.SetType(type);
        // Gives offsets 5, 4 and 3 in turn. The list shows the rules in another order, with the
        // start rule first and offset 4 before 5.
        rule.SetOffset(5 - transmission.GetSyncCount());
        transmission.AddSync(-1, rule);
    }
    CLxCRtdPSTransSetup sheet(transmission);
    Answers answers;
    InNextDialog([&](QDialog& dialog) {
        OnPage(dialog, 1, [](Page& page) {
            auto* rules = Control<ItemList<CLxFileCRtdSync>>(page, CLxCRtdPPTransCapture::kRules);
            EXPECT_EQ(rules->GetCellText(1, 0), "Sync Offset 4");
            // Copies the start rule and the one with offset 4. On pasting, the start is refused
            // with a message while the offset joins, which makes 3 + 1 = 4 rules.
            rules->SelectRows([](int row) { return row < 2; });
            rules->Copy();
            rules->PasteItems();
        });
        Click(dialog, kOkButton);
    });
    ASSERT_EQ(sheet.exec(), QDialog::Accepted);
    EXPECT_THAT(answers.Texts(), ElementsAre("Cannot duplicate start or end sync objects.\nNot pasted"));
    EXPECT_EQ(sheet.Transmission().GetSyncCount(), 4);
}

TEST_F(CaptureEditor, ShowsHowThePortsOfActiveFilesStand) {
    using namespace captureclient;
    CallServer service(kCaptureService);
    service.Answer(lxcrtdPing, [] {});
    // The return value says whether there is a status; for other files it is false, and the tree
    // shows an error in its place.
    service.Answer(lxcrtdGetInputStatus, [](Text file, OutText status) {
        status = "COM1,9600,8,N";
        return file == "C:\\Scores.cpx";
    });
    service.Answer(lxcrtdGetOutputStatus, [](Text file, Texts& statuses) {
        statuses = {"IPX Socket 17000", "Error: COM2 Failed to open"};
        return file == "C:\\Scores.cpx";
    });
    ASSERT_EQ(service.Start(), 0u);
    auto* tree = Control<CLxCRtdStatusTree>(*m_window, CLxCRtdStatusTree::kNumber);
    const auto statuses = [&] {
        std::string all;
        for (int i = 0; i < tree->topLevelItemCount(); ++i) {
            all += FromQt(tree->topLevelItem(i)->text(0));
            for (int j = 0; j < tree->topLevelItem(i)->childCount(); ++j)
                all += "|" + FromQt(tree->topLevelItem(i)->child(j)->text(0));
            all += '\n';
        }
        return all;
    };
    EXPECT_EQ(statuses(), "No Active Files\n");
    EXPECT_FALSE(Run(kRemoveActiveFile));

    Answers answers;
    ASSERT_EQ(WriteWhole("C:\\Scores.cpx", ""), 0u);
    // Makes the network folder and drive C the same place, so the second path below names the
    // first file again and is refused.
    ASSERT_TRUE(MapDrive("\\\\north\\data", m_root.Folder() / "drive_c"));
    for (const char* path : {"C:\\Scores.cpx", "\\\\north\\data\\SCORES.CPX", "C:\\Other.cpx"}) {
        m_path = path;
        ASSERT_TRUE(Run(kAddActiveFile));
    }
    EXPECT_THAT(answers.Texts(), ElementsAre("\\\\north\\data\\SCORES.CPX is already active."));
    // The tree may fill after the commands return, so this waits until the second file has its two
    // lines.
    EXPECT_TRUE(QTest::qWaitFor([&] { return tree->topLevelItem(1) && tree->topLevelItem(1)->childCount() == 2; }));
    EXPECT_EQ(statuses(),
              "C:\\Scores.cpx|COM1,9600,8,N|IPX Socket 17000|Error: COM2 Failed to open\n"
              "C:\\Other.cpx|Error: Could not get input status|Error: Could not get output status\n");
    SavePicture(*m_window, "capture_status");

    tree->setCurrentItem(tree->topLevelItem(0)->child(0));
    EXPECT_FALSE(Run(kRemoveActiveFile)) << "that is a port";
    tree->setCurrentItem(tree->topLevelItem(0));
    ASSERT_TRUE(Run(kRemoveActiveFile));
    std::vector<std::string> files;
    CLxRegistry::GetActiveCRtdFiles(files);
    EXPECT_THAT(files, ElementsAre("C:\\Other.cpx"));
    EndOfCalls end;
}

TEST_F(CaptureEditor, OffersToRestartTheServiceAndAsksAboutEachFile) {
    // No real service runs: it is only on record, and the record says Running, as WantsRestart
    // asks only about a state above Stopped.
    ASSERT_EQ(ServiceManager::Install({"LxCRtdS", "Custom RTD", "/bin/false", {}}), 0u);
    std::optional<ServiceRun> service = ServiceRun::Begin("LxCRtdS");
    service->Write({.state = ServiceState::Running});
    m_window->show();
    const auto change = [&](const char* path) {
        Document* file = m_window->OpenDocument(path);
        static_cast<CLxCRtdDoc*>(file)->file.SetFileDescription("changed");
        file->SetModified();
    };
    ArchiveWriter empty;
    CLxFileCRtd().Serialize(empty);
    for (const char* path : {"C:\\A.cpx", "C:\\B.cpx"}) {
        ASSERT_EQ(WriteWhole(path, empty.Data()), 0u);
        change(path);
    }
    {
        // Saving B, the file in front, brings the offer. Yes leads to the question about A, and
        // Cancel there ends the restart with A still changed.
        const Answers answers({PromptAnswer::Yes, PromptAnswer::Cancel});
        ASSERT_TRUE(Run(kFileSave));
        RunWindows(10);
        EXPECT_THAT(answers.Texts(), ElementsAre("Restart Custom RTD Service?", "Save changes to A.cpx?"));
        EXPECT_TRUE(m_window->Documents()[0]->IsModified());
    }
    change("C:\\B.cpx");
    // A is saved on closing and B is not, and the save of A leads to one restart question after
    // both. The events that run afterwards must not bring a second.
    const Answers answers({PromptAnswer::Yes, PromptAnswer::No, PromptAnswer::No});
    EXPECT_TRUE(m_window->close());
    RunWindows(10);
    EXPECT_THAT(answers.Texts(),
                ElementsAre("Save changes to A.cpx?", "Save changes to B.cpx?", "Restart Custom RTD Service?"));
    service->End();
}

TEST_F(CaptureEditor, RefusesWhatItWouldWipe) {
    // Zeros are no capture file: opening must fail with one message, rather than show an empty
    // document that a save would put in its place.
    ASSERT_EQ(WriteWhole(m_path, std::string(200, '\0')), 0u);
    const Answers answers;
    EXPECT_FALSE(m_window->OpenDocument(m_path));
    EXPECT_EQ(answers.Texts().size(), 1u);
}

TEST_F(CaptureEditor, WorksOnWhileItsPanelIsAWindowOfItsOwn) {
    m_window->show();
    const auto panel = [this] { return m_window->findChild<QDockWidget*>(QStringLiteral("135")); };
    panel()->setFloating(true);
    // The panel is now a window of its own, and ShowState must still find the label in it.
    ASSERT_TRUE(Run(kRefresh));
    const auto* state = Control<QLabel>(*m_window, CMainFrame::kState);
    EXPECT_TRUE(QTest::qWaitFor([&] { return state->text() == QStringLiteral("Not Installed"); }));
    panel()->hide();  // as earlier versions let people do, without a way back
    m_window->close();
    m_window.emplace();
    m_window->show();
    EXPECT_TRUE(panel()->isVisible());
}

TEST_F(CaptureEditor, PrintsEachLineOnWhateverPaper) {
    ASSERT_TRUE(Run(kFileNew));
    // Added to the file and not to the list, as Pages reads the file. Each empty transmission
    // takes 9 lines, so 20 of them make 180 and fill more than two pages of at most 68.
    for (int i = 0; i < 20; ++i) File().AddTrans(-1, {});
    const CLxCRtdView& view = *Control<CLxCRtdView>(*m_window, CLxCRtdView::kNumber);
    for (const auto orientation : {QPageLayout::Portrait, QPageLayout::Landscape}) {
        const std::vector<std::string> texts = PrintedTexts(view.Pages(), QPageSize::Letter, orientation);
        for (int i = 1; i <= 20; ++i) EXPECT_THAT(texts, testing::Contains(Format("Trans %d", i))) << orientation;
        // Exactly 20 shows that none of these lines is lost or printed twice where pages break.
        EXPECT_EQ(std::ranges::count(texts, "Output Commands"), 20) << orientation;
    }
}

TEST(CaptureTexts, SayWhatAFileDoes) {
    CLxFileCRtd file;
    file.GetInputPtr()->SetType(CLxFileCRtdPort::kIpxSocket);
    file.GetInputPtr()->SetPort(17000);
    file.GetInputPtr()->SetCTSTrans(0);
    CLxFileCRtdTrans transmission;
    CLxFileCRtdSync rule;
    rule.SetType(CLxFileCRtdSync::kEnd);
    rule.SetRangeFirst(2);
    rule.SetRangeLast(65);
    rule.m_indivBytes = {13, 0, 66};
    transmission.AddSync(-1, rule);
    transmission.AddCmd(-1);
    file.AddTrans(-1, transmission);
    const std::vector<std::string> lines = PrintedLines(file);
    EXPECT_THAT(lines, testing::Contains(" - IPX Socket - 17000  CTS:1"));
    EXPECT_THAT(lines, testing::Contains("    End Char             2(STX) to  65(A)    13(CR )  66(B)   "));
    EXPECT_THAT(lines, testing::Contains("    *** Invalid command ***"));
    EXPECT_EQ(RangeText(rule), "  2 (STX)  to   65 (A)");
    // One end at 0 is enough to have no range.
    rule.SetRangeFirst(0);
    EXPECT_EQ(RangeText(rule), "");
}

}  // namespace

}  // namespace captureeditor
