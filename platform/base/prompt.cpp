/*
 * Hands a question to the installed hook, or prints it and answers with its preset. SaysYes and
 * TellFailure only build a Prompt and go through Ask, while a mutex keeps SetPromptHook from
 * swapping the hook during a copy.
 */
#include "platform/base/prompt.h"

#include <cstdio>
#include <mutex>
#include <utility>

#include "platform/base/text.h"

namespace platform {
namespace {

std::mutex g_lock;
PromptHook g_hook;

}  // namespace

PromptAnswer Ask(const Prompt& prompt) {
    PromptHook hook;
    {
        // Only the copying is locked: a hook may wait long, ask again or replace itself without a
        // deadlock. A hook already replaced may therefore still be running.
        std::lock_guard guard(g_lock);
        hook = g_hook;
    }
    if (hook) return hook(prompt);
    const std::string caption = prompt.caption.empty() ? "" : prompt.caption + ": ";
    std::fprintf(stderr, "%s\n", ToUtf8(caption + prompt.text).c_str());
    return prompt.preset;
}

bool SaysYes(std::string_view question, std::string_view caption, PromptIcon icon, PromptAnswer preset) {
    // Any answer other than Yes, Cancel included, counts as no.
    return Ask({std::string(question), std::string(caption), icon, PromptButtons::YesNo, preset}) == PromptAnswer::Yes;
}

void TellFailure(const std::string& path, Error error, PromptIcon icon) {
    Ask({path + "\n" + ErrorText(error), "", icon});
}

PromptHook SetPromptHook(PromptHook hook) {
    std::lock_guard guard(g_lock);
    return std::exchange(g_hook, std::move(hook));
}

}  // namespace platform
