/*
 * Turns a Prompt into a Qt message box and the button pressed back into a PromptAnswer.
 * ShowMessageBox waits for the answer, and passes the call on when it comes from a thread other
 * than that of the windows; MakeQuestion gives back a box at once and reports through a callback.
 * Both use Fill and AnswerOf, which read the table kButtons in opposite directions.
 */
#include "platform/window/prompts.h"

#include <QApplication>
#include <QMessageBox>
#include <QThread>
#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/focus_below.h"
#include "platform/window/posted_calls.h"
#include "platform/window/program.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

QMessageBox::Icon IconOf(PromptIcon icon) {
    switch (icon) {
        case PromptIcon::Information:
            return QMessageBox::Information;
        case PromptIcon::Warning:
            return QMessageBox::Warning;
        case PromptIcon::Question:
            return QMessageBox::Question;
        case PromptIcon::Error:
            return QMessageBox::Critical;
        case PromptIcon::None:
            break;
    }
    return QMessageBox::NoIcon;
}

struct ButtonOfAnswer {
    PromptAnswer answer;
    QMessageBox::StandardButton button;
};

constexpr ButtonOfAnswer kButtons[] = {
    {PromptAnswer::Ok, QMessageBox::Ok},         {PromptAnswer::Cancel, QMessageBox::Cancel},
    {PromptAnswer::Abort, QMessageBox::Abort},   {PromptAnswer::Retry, QMessageBox::Retry},
    {PromptAnswer::Ignore, QMessageBox::Ignore}, {PromptAnswer::Yes, QMessageBox::Yes},
    {PromptAnswer::No, QMessageBox::No},
};

QMessageBox::StandardButtons ButtonsOf(PromptButtons buttons) {
    switch (buttons) {
        case PromptButtons::Ok:
            break;
        case PromptButtons::OkCancel:
            return QMessageBox::Ok | QMessageBox::Cancel;
        case PromptButtons::YesNo:
            return QMessageBox::Yes | QMessageBox::No;
        case PromptButtons::YesNoCancel:
            return QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel;
        case PromptButtons::RetryCancel:
            return QMessageBox::Retry | QMessageBox::Cancel;
        case PromptButtons::AbortRetryIgnore:
            return QMessageBox::Abort | QMessageBox::Retry | QMessageBox::Ignore;
    }
    return QMessageBox::Ok;
}

void Fill(QMessageBox& box, const Prompt& prompt) {
    box.setIcon(IconOf(prompt.icon));
    box.setWindowTitle(ToQt(prompt.caption.empty() ? ProgramTitle() : prompt.caption));
    box.setText(ToQt(prompt.text));
    box.setStandardButtons(ButtonsOf(prompt.buttons));
    for (const auto& [answer, button] : kButtons) {
        // box.button() gives null for a button that the box lacks, so a preset of Yes on an Ok box
        // leaves Qt's own default.
        if (answer == prompt.preset && box.button(button)) box.setDefaultButton(button);
    }
}

PromptAnswer AnswerOf(int chosen) {
    for (const auto& [answer, button] : kButtons) {
        if (button == chosen) return answer;
    }
    // Anything not in the table, such as the 0 of a rejected dialog, counts as Cancel.
    return PromptAnswer::Cancel;
}

}  // namespace

QWidget* AskingWindow() {
    // A modal window blocks input to the others, so a message has to belong to it to be usable.
    if (QWidget* modal = QApplication::activeModalWidget()) return modal;
    const auto canAsk = [](const QWidget* window) {
        return window->isVisible() && window->testAttribute(Qt::WA_QuitOnClose);
    };
    if (QWidget* active = QApplication::activeWindow(); active && canAsk(active)) return active;
    for (QWidget* window : QApplication::topLevelWidgets())
        if (!window->parentWidget() && canAsk(window)) return window;
    return nullptr;
}

// Lines would end behind "C:".
static void KeepPathsWhole(QMessageBox& box) {
    // U+2060 is a word joiner: it takes no width and forbids a line break between the colon and
    // the backslash.
    constexpr char16_t kJoined[] = u":\u2060\\";
    box.setText(box.text().replace(QStringLiteral(":\\"), QString::fromUtf16(kJoined)));
}

// Somebody may have clicked several times before a service failed, or be away.
static bool IsOnScreen(const QMessageBox& message) {
    return std::ranges::any_of(QApplication::topLevelWidgets(), [&](const QWidget* window) {
        const auto* other = qobject_cast<const QMessageBox*>(window);
        return other && other->isVisible() && other->text() == message.text();
    });
}

PromptAnswer ShowMessageBox(const Prompt& prompt) {
    // Widgets belong to the thread of qApp. The call there writes the answer, and waiting for it
    // keeps the captured references valid.
    if (QThread::currentThread() != qApp->thread()) {
        PromptAnswer answer = prompt.preset;
        Post(qApp).AndWait([&] { answer = ShowMessageBox(prompt); });
        return answer;
    }
    QMessageBox box(AskingWindow());
    Fill(box, prompt);
    KeepPathsWhole(box);
    // Comes after KeepPathsWhole, since the text on the screen has its joiners too and the two are
    // compared as they stand. Prompts with a choice are shown regardless, as their answer cannot
    // be known.
    if (prompt.buttons == PromptButtons::Ok && IsOnScreen(box)) return PromptAnswer::Ok;
    const bool isBusy = QGuiApplication::overrideCursor();
    if (isBusy) QGuiApplication::setOverrideCursor(Qt::ArrowCursor);  // it is the program that waits now
    const int chosen = RunBeforeOthers(box, [&] { return box.exec(); });
    // The arrow was pushed on Qt's stack of cursors, so one restore brings back the busy one.
    if (isBusy) QGuiApplication::restoreOverrideCursor();
    return AnswerOf(chosen);
}

QDialog* MakeQuestion(QWidget* parent, const Prompt& prompt, std::function<void(PromptAnswer)> answered) {
    auto* box = new QMessageBox(parent);
    Fill(*box, prompt);
    box->setModal(false);
    box->setAttribute(Qt::WA_DeleteOnClose);
    // The box deletes itself once closed. As it is also the context of the connection, deleting it
    // earlier ends the connection, and the callback is not called then.
    QObject::connect(box, &QDialog::finished, box,
                     [answered = std::move(answered)](int chosen) { answered(AnswerOf(chosen)); });
    return box;
}

bool MayReplaceChanges(const std::string& path) {
    const std::string question = std::string(FileName(path)) +
                                 " was changed by somebody else since it was opened here.\n"
                                 "Do you want to replace it, and lose those changes?";
    // No is the preset, so pressing Enter at once keeps the other's changes.
    return SaysYes(question, "", PromptIcon::Warning, PromptAnswer::No);
}

}  // namespace platform
