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
        std::lock_guard guard(g_lock);
        hook = g_hook;
    }
    if (hook) return hook(prompt);
    std::fprintf(stderr, "%s: %s\n", ToUtf8(prompt.caption).c_str(), ToUtf8(prompt.text).c_str());
    return prompt.preset;
}

PromptHook SetPromptHook(PromptHook hook) {
    std::lock_guard guard(g_lock);
    return std::exchange(g_hook, std::move(hook));
}

}  // namespace platform
