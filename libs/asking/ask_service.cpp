/*
 * Puts a failure before the person, but opens no prompt for an empty text, as comes from a facade
 * without a reason.
 */
#include "libs/asking/ask_service.h"

#include "platform/base/prompt.h"

void ShowFailure(const std::string& failure) {
    if (!failure.empty()) platform::Ask({failure});
}
