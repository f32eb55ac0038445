// A document of the test program (RCG): how it reaches an input, and the live data that it sends.
#pragma once

#include <functional>

#include "apps/rtdtest/test_values.h"
#include "platform/window/document.h"

namespace rtdtest {

class CLxRtdTestDoc : public platform::Document {
public:
    bool Open(const std::string& path) override;
    bool Save(const std::string& path) override;

    TestSettings settings;
    std::function<bool()> takeValues = [] { return true; };  // out of the form, before they are saved
};

}  // namespace rtdtest
