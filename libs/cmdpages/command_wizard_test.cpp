#include "libs/cmdpages/command_wizard.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTest>
#include <QTreeWidget>

#include <gmock/gmock.h>

#include "libs/cmdpages/field_form.h"
#include "libs/datafile/registry.h"
#include "libs/signclient/signclient.h"
#include "platform/link/call_server.h"
#include "platform/testing/test_root.h"
#include "platform/time/event.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"

namespace {

using commands::Dialect;
using testing::ElementsAre;

constexpr char kLine[] = "PlaySequence Local Main \"C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib\\Half Time.SQX\" N 3";

// The sign "Main" has 16 x 80 lamps, and its service answers when it may.
class CommandWizard : public testing::Test {
protected:
    explicit CommandWizard(bool isDriven = false) {
        if (isDriven) m_clock.emplace();
        m_signs.Answer(signclient::lxssPing, [] {});
        m_signs.Answer(signclient::lxssGetConfig, [this](std::string_view sign, platform::OutBytes& config) {
            m_mayAnswer.Wait();
            return sign == "Main" && config.SetText("16\t80\t0\t1\t\t0\t0\t0\t0");
        });
        EXPECT_EQ(m_signs.Start(), 0u);
    }
    ~CommandWizard() override { platform::FinishWork(); }

    // A person in front of the wizard, who has only a keyboard.
    struct Person {
        CLxCmnPSCmdWizard& wizard;

        void Press(Qt::Key key, int times = 1) const {
            for (; times > 0; --times) {
                QWidget* focused = wizard.focusWidget();
                QTest::keyClick(focused ? focused : &wizard, key);
            }
        }
        template <class Type>
        Type& Control(size_t field) const {
            return *wizard.ActivePage()->Control<Type>(FieldForm::NumberOf(field));
        }
        bool Sees(int page) const {
            return QTest::qWaitFor([&] { return wizard.ActiveIndex() == page; });
        }
    };

    // Gives the line, or nothing when the wizard was cancelled.
    static std::string Write(Dialect dialect, const char* edited, const std::function<void(Person)>& act) {
        CLxCmnPSCmdWizard wizard(107, "Command", CommandDraft(dialect, "Select Command", "Must select a command!"));
        wizard.Edit(Parse(dialect, edited));
        platform::InNextDialog([&](QDialog&) { act({wizard}); });
        return wizard.exec() == QDialog::Accepted ? wizard.GetCommand() : "";
    }

    platform::TestRoot m_root;
    std::optional<platform::DrivenClock> m_clock;
    platform::Event m_mayAnswer{platform::Event::Manual, true};
    platform::CallServer m_signs{signclient::kSignService};
};

TEST_F(CommandWizard, GoesOnAsSoonAsTheSignIsKnown) {
    m_mayAnswer.Reset();
    const std::string line = Write(Dialect::Script, kLine, [this](Person person) {
        person.Press(Qt::Key_Return, 3);
        EXPECT_EQ(person.wizard.ActiveIndex(), 2);
        EXPECT_FALSE(person.Control<QLineEdit>(0).isEnabled());
        m_mayAnswer.Set();
        EXPECT_TRUE(person.Sees(3));
        person.Press(Qt::Key_Return);
        EXPECT_EQ(platform::FromQt(person.Control<QPlainTextEdit>(0).toPlainText()), kLine);
        person.Press(Qt::Key_Return);
    });
    EXPECT_EQ(line, kLine);
}

class PatientCommandWizard : public CommandWizard {
protected:
    PatientCommandWizard() : CommandWizard(true) {}
};

TEST_F(PatientCommandWizard, GoesOnWithoutAServiceThatHangs) {
    m_mayAnswer.Reset();
    SignSettings main;
    main.rows = 16;
    main.columns = 80;
    main.color = LX_MONO1;
    main.pixelTech = LX_INCANDESCENT;
    CLxRegistry::SetSignConfig("Main", main);
    const std::string line = Write(Dialect::Script, kLine, [](Person person) {
        person.Press(Qt::Key_Return, 3);
        platform::RunWindows(5000);
        EXPECT_EQ(person.wizard.ActiveIndex(), 3);
        person.Press(Qt::Key_Return, 2);
    });
    EXPECT_EQ(line, kLine);
    m_mayAnswer.Set();
}

TEST_F(CommandWizard, KeepsNoFileOfAnotherSign) {
    platform::Answers answers;
    const char* line = "PlaySequence Local Main C:\\Orvid\\32x160.RGB16M.L.Sign\\Default.Lib\\Intro.SQX N 3";
    Write(Dialect::Script, line, [](Person person) {
        person.Press(Qt::Key_Return, 3);
        EXPECT_TRUE(QTest::qWaitFor([&] { return person.Control<QLineEdit>(0).isEnabled(); }));
        EXPECT_EQ(person.Control<QLineEdit>(0).text(), QString());
        EXPECT_EQ(person.wizard.ActiveIndex(), 2);
    });
    EXPECT_THAT(answers.Texts(), ElementsAre("Must select path."));
}

TEST_F(CommandWizard, OffersTheSignThatPlaysTheFrame) {
    const std::string line = Write(Dialect::Frame, "BlankSign Local Main", [](Person person) {
        person.Press(Qt::Key_Return);
        platform::InNextDialog([](QDialog& signs) {
            auto* tree = signs.findChild<QTreeWidget*>();
            const auto own = [&] {
                return tree->findItems(QStringLiteral("THIS"), Qt::MatchStartsWith | Qt::MatchRecursive);
            };
            ASSERT_TRUE(QTest::qWaitFor([&] { return !own().isEmpty(); }));
            tree->setCurrentItem(own()[0]);
            platform::Click(signs, 1);
        });
        platform::Click(*person.wizard.ActivePage(), FieldForm::NumberOf(2));
        person.Press(Qt::Key_Return, 2);
    });
    EXPECT_EQ(line, "BlankSign Local THIS");
}

TEST_F(CommandWizard, ShowsWhatEachChoiceAsksFor) {
    const std::string line = Write(Dialect::Capture, "OutputEnhancedRtd 2 1 5 0 3 C Lib Seq", [](Person person) {
        person.Press(Qt::Key_Return);
        EXPECT_EQ(platform::FromQt(person.Control<QLineEdit>(7).text()), "Seq");
        ASSERT_TRUE(person.Control<QComboBox>(0).hasFocus());
        person.Press(Qt::Key_Down);  // to "003 - Select Frame"
        ASSERT_TRUE(person.Control<QComboBox>(0).hasFocus());
        EXPECT_EQ(platform::FindControl(*person.wizard.ActivePage(), FieldForm::NumberOf(4)), nullptr);
        person.Control<QLineEdit>(2).setText(QStringLiteral("1"));
        person.Control<QLineEdit>(3).setText(QStringLiteral("28"));
        person.Press(Qt::Key_Return, 2);
    });
    EXPECT_EQ(line, "OutputEnhancedRtd 3 1 1 28");
}

TEST_F(CommandWizard, KeepsOptionsThatWereNotCancelled) {
    const std::string line = Write(Dialect::Capture, "SendRealTimeData 2 10 Local 1 0", [](Person person) {
        const auto setOdometer = [&](int button) {
            platform::InNextDialog([&](QDialog& options) {
                auto* seconds = platform::Control<QWidget>(options, FieldForm::NumberOf(1));
                EXPECT_FALSE(seconds->isEnabled());
                platform::Control<QCheckBox>(options, FieldForm::NumberOf(0))->click();
                EXPECT_TRUE(seconds->isEnabled());
                platform::Click(options, button);
            });
            platform::Click(*person.wizard.ActivePage(), FieldForm::NumberOf(5));
        };
        person.Press(Qt::Key_Return);
        person.Press(Qt::Key_7);
        setOdometer(2);
        setOdometer(1);
        person.Press(Qt::Key_Return, 2);
    });
    EXPECT_EQ(line, "SendRealTimeData 7 10 Local 1 0 1 3 0 2 10 15");
}

}  // namespace
