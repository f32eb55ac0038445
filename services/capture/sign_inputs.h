// Live data on its way to the inputs of sign services, and why it does not arrive.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "libs/facades/sign_service.h"
#include "platform/time/lock.h"

namespace captureservice {

// For several threads, each with a facade of its own. Inputs count from 0.
class SignInputs {
public:
    bool Set(CLxCmnSS& signs, const std::string& server, int32_t input, std::string_view text, int32_t offset);

    std::vector<std::string> Troubles() const;  // of places to which the last text did not get

private:
    mutable platform::Lock m_lock;
    std::map<std::pair<std::string, int32_t>, std::map<int32_t, std::string>> m_troubles;  // by input and offset
};

}  // namespace captureservice
