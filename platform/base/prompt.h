// Every question to a person goes through one replaceable hook: programs show a window, services log, tests answer.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/base/error.h"

namespace platform {

enum class PromptIcon { None, Information, Warning, Question, Error };
enum class PromptButtons { Ok, OkCancel, YesNo, YesNoCancel, RetryCancel, AbortRetryIgnore };
enum class PromptAnswer { Ok = 1, Cancel = 2, Abort = 3, Retry = 4, Ignore = 5, Yes = 6, No = 7 };

struct Prompt {
    std::string text;
    std::string caption = {};  // the program's title when empty
    PromptIcon icon = PromptIcon::None;
    PromptButtons buttons = PromptButtons::Ok;
    PromptAnswer preset = PromptAnswer::Ok;  // the button that Enter presses
};

using PromptHook = std::function<PromptAnswer(const Prompt&)>;

// Without a hook the text goes to standard error and the answer is the preset one: a service never blocks on it.
PromptAnswer Ask(const Prompt& prompt);

// A question with Yes and No.
bool SaysYes(std::string_view question, std::string_view caption = {}, PromptIcon icon = PromptIcon::Question,
             PromptAnswer preset = PromptAnswer::Yes);

// What went wrong with a file.
void TellFailure(const std::string& path, Error error, PromptIcon icon = PromptIcon::Warning);

// Replaces the hook and gives back the former one.
PromptHook SetPromptHook(PromptHook hook);

}  // namespace platform
