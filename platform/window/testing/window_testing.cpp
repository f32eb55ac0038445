/*
 * Runs window tests in one Qt program and plays the part of the person in front of it. An event
 * filter on the application notices modal dialogs as they show and queues a prepared act for them,
 * while questions that come through the prompt hook are answered from a list. Click() and Type()
 * work the controls, and RunWindows() lets timers and queued calls happen. main() sets the
 * environment first, then makes the program, and then the dialog filter, which needs the
 * application to exist.
 */
#include "platform/window/testing/window_testing.h"

#include <QAbstractButton>
#include <QApplication>
#include <QDir>
#include <QEventLoop>
#include <QLineEdit>
#include <QMessageBox>
#include <QPointer>
#include <QTest>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <memory>
#include <utility>

#include <gtest/gtest.h>

#include "platform/window/dialog.h"
#include "platform/window/program.h"
#include "platform/window/progress.h"
#include "platform/window/window_timer.h"

namespace platform {
namespace {

bool TellsProgress(const QDialog* dialog) {
    const auto* own = dynamic_cast<const Dialog*>(dialog);
    return own && own->Number() == kProgressWindow;
}

// Else the test would wait for an answer until it is killed, and nobody would read the question.
void FailUnlessAnswered(QMessageBox& question) {
    // This function returns long before the timer rings, so the connection to destroyed() below
    // owns it; without that the timer would stop right here.
    auto patience = std::make_shared<WindowTimer>([&question] {
        ADD_FAILURE() << "Nobody answers \"" << FromQt(question.text()) << "\"";
        question.reject();
    });
    patience->StartOnce(10'000);
    QObject::connect(&question, &QObject::destroyed, [patience] {});  // keeps it until then
}

// Hears of every dialog of its kind that opens and gives the first of the acts to it, once its own loop runs.
class DialogActs : public QObject {
public:
    explicit DialogActs(bool forProgress) : m_forProgress(forProgress) { qApp->installEventFilter(this); }

    void Add(std::function<void(QDialog&)> act) { m_acts.push_back(std::move(act)); }

    bool eventFilter(QObject* object, QEvent* event) override {
        auto* dialog = event->type() == QEvent::Show ? qobject_cast<QDialog*>(object) : nullptr;
        if (!dialog || !dialog->isModal() || TellsProgress(dialog) != m_forProgress) return false;
        if (!m_acts.empty()) {
            // Taken out of the queue before it runs, so a dialog that opens from within the act
            // gets the act after it. The QPointer turns null if the dialog is destroyed during the
            // wait or by the act itself.
            auto run = [dialog = QPointer(dialog), act = std::move(m_acts.front())] {
                if (dialog && QTest::qWaitForWindowActive(dialog, 1000)) act(*dialog);
                if (dialog && dialog->isVisible()) dialog->reject();
            };
            m_acts.pop_front();
            QMetaObject::invokeMethod(dialog, std::move(run), Qt::QueuedConnection);
        } else if (auto* question = qobject_cast<QMessageBox*>(dialog)) {
            FailUnlessAnswered(*question);
        }
        return false;
    }

private:
    const bool m_forProgress;
    std::deque<std::function<void(QDialog&)>> m_acts;
};

DialogActs& ForDialogs() {
    static DialogActs acts(false);
    return acts;
}

}  // namespace

Answers::Answers(std::vector<PromptAnswer> answers) : m_answers(std::move(answers)) {
    m_former = SetPromptHook([this](const Prompt& prompt) {
        std::lock_guard guard(m_lock);
        m_texts.push_back(prompt.text);
        // Counts this question too: with two answers given, the third question makes 3 and gets
        // its preset.
        const size_t asked = m_texts.size();
        return asked <= m_answers.size() ? m_answers[asked - 1] : prompt.preset;
    });
}

Answers::~Answers() {
    // Puts back the hook that was there before, so nested objects must end in the reverse order of
    // their making.
    SetPromptHook(std::move(m_former));
}

std::vector<std::string> Answers::Texts() const {
    std::lock_guard guard(m_lock);
    return m_texts;
}

void InNextDialog(std::function<void(QDialog&)> act) {
    ForDialogs().Add(std::move(act));
}

void InNextProgress(std::function<void(QDialog&)> act) {
    // Made at the first call, with a queue apart from that of the other dialogs, so a progress
    // window doesn't use up an act meant for a question.
    static DialogActs acts(true);
    acts.Add(std::move(act));
}

void Click(const QWidget& window, int number) {
    auto* button = Control<QAbstractButton>(window, number);
    // Events are handled during the wait, so work that enables the button can finish.
    EXPECT_TRUE(QTest::qWaitFor([&] { return button->isEnabled(); })) << "Button " << number;
    button->click();
}

void Type(const QWidget& window, int number, std::string_view text) {
    auto* control = Control<QWidget>(window, number);
    auto* edit = qobject_cast<QLineEdit*>(control);
    if (!edit) edit = control->findChild<QLineEdit*>();  // of a spin or combo box
    ASSERT_TRUE(edit) << "Control " << number;
    EXPECT_TRUE(edit->isEnabled()) << "Control " << number;
    edit->selectAll();
    edit->insert(ToQt(text));
    // insert() doesn't emit this, as leaving the field or pressing Enter would.
    Q_EMIT edit->editingFinished();
}

void RunWindows(int milliseconds) {
    QEventLoop loop;
    WindowTimer end([&] { loop.quit(); });
    end.StartOnce(milliseconds);
    loop.exec();
}

void SavePicture(QWidget& window, std::string_view name) {
    const char* folder = std::getenv("ORVID_PICTURES");
    if (!folder) return;
    window.show();
    QApplication::processEvents();
    window.grab().save(QDir(QString::fromLocal8Bit(folder)).filePath(ToQt(name) + QStringLiteral(".png")));
}

}  // namespace platform

// Without the offscreen platform's notes on what it cannot do.
static void ShowMessage(QtMsgType, const QMessageLogContext&, const QString& message) {
    if (!message.contains(u"This plugin does not support")) std::fprintf(stderr, "%s\n", qUtf8Printable(message));
}

int main(int argc, char** argv) {
    // Qt reads its settings when the application is made, so they are set before that. The 0 keeps
    // a platform that the caller has chosen.
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    setenv("QT_NO_GLIB", "1", 1);           // its loop cannot be driven by the suite's clock
    setenv("CUPS_SERVER", "/dev/null", 1);  // the printers of this computer are not for tests
    qInstallMessageHandler(ShowMessage);
    // Takes its own flags out of argv before the program sees the rest.
    testing::InitGoogleTest(&argc, argv);
    platform::Program program(argc, argv, "Tests", "Tests");
    platform::ForDialogs();  // from the first one on
    return RUN_ALL_TESTS();
}
