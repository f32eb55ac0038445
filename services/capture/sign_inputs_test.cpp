#include "services/capture/sign_inputs.h"

#include <algorithm>

#include <gmock/gmock.h>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/link/call_server.h"
#include "platform/service/event_log.h"
#include "platform/testing/test_root.h"

namespace captureservice {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Equipment sends many texts a second, and a rule may have a place for each that its input lacks.
TEST(SignInputs, TellEachTroubleOnceWhateverElseArrives) {
    platform::TestRoot root;
    platform::CallServer service(signclient::kSignService);
    bool isSetUp = true;
    service.Answer(signclient::lxssPing, [] {});
    service.Answer(signclient::lxssSetRealTimeDataEx,
                   [&](int32_t, platform::Bytes, int32_t offset, int32_t) { return isSetUp && offset < 10; });
    service.Answer(signclient::lxssGetRealTimeDataEx,
                   [&](int32_t, platform::OutBytes&, int32_t, int32_t) { return isSetUp; });
    ASSERT_EQ(service.Start(), 0u);

    CLxCmnSS signs;
    SignInputs inputs;
    const auto send = [&] {
        for (int i = 0; i < 5; ++i)
            for (int32_t offset : {0, 20, 5, 30}) inputs.Set(signs, "Local", 1, "3:0", offset);
        return inputs.Troubles();
    };
    const auto ends = [](int offset) { return HasSubstr(platform::Format("ends before offset %d.", offset)); };
    EXPECT_THAT(send(), ElementsAre(ends(21), ends(31)));
    isSetUp = false;
    EXPECT_THAT(send(), ElementsAre(HasSubstr("is not set up")));
    isSetUp = true;
    EXPECT_THAT(send(), ElementsAre(ends(21), ends(31)));

    std::string log;
    ASSERT_EQ(platform::ReadWhole(*platform::StoredPath(platform::EventLogFile()), log), 0u);
    EXPECT_EQ(std::ranges::count(log, '\n'), 5) << log;
}

}  // namespace

}  // namespace captureservice
