// For tests of windows: they run in a program whose windows nobody sees, each on a computer of its own.
#pragma once

#include <QDialog>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/prompt.h"
#include "platform/window/controls.h"

namespace platform {

// Answers questions while it exists, in the order given; those beyond the list get their preset answer.
class Answers {
public:
    explicit Answers(std::vector<PromptAnswer> answers = {});
    ~Answers();
    Answers(const Answers&) = delete;
    Answers& operator=(const Answers&) = delete;

    std::vector<std::string> Texts() const;  // of the questions so far, from whatever thread

private:
    mutable std::mutex m_lock;
    std::vector<PromptAnswer> m_answers;
    std::vector<std::string> m_texts;
    PromptHook m_former;
};

// For the next modal dialog: what a person would do in it. One that is open still when the function returns is
// cancelled. Windows that tell how far work is come when it takes long, and are a matter of their own.
void InNextDialog(std::function<void(QDialog&)> act);
void InNextProgress(std::function<void(QDialog&)> act);

void Click(const QWidget& window, int number);                        // fails the test when the control stays disabled
void Type(const QWidget& window, int number, std::string_view text);  // in place of what the control holds

// What windows, timers and calls of other threads do in that time.
void RunWindows(int milliseconds);

// The picture of a window as a file in the folder that ORVID_PICTURES names; without it nothing.
void SavePicture(QWidget& window, std::string_view name);

}  // namespace platform
