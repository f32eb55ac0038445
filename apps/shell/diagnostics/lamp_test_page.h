// Shows pictures on a sign by which a person before it sees weak and dead lamps; or stores them as a sequence, which
// shows them without this program.
#pragma once

#include "apps/shell/diagnostics/lamp_tests.h"
#include "apps/shell/diagnostics/sign_test_page.h"
#include "platform/window/key_filter.h"
#include "platform/window/window_timer.h"

namespace shell {

class LampTestPage : public SignTestPage {
public:
    enum {
        kDriverTest = kOwnControls,  // this and the next four by LampTest::Kind
        kBrightDimTest,
        kColorTest,
        kColumnTest,
        kGradientTest,
        kSmallDrivers,
        kLargeDrivers,
        kStart,
        kStop,
        kCreateSequence,
        kSignStatus,
        kTestStatus
    };

    LampTestPage();

protected:
    void SignChanged() override;

private:
    LampTest Chosen() const;
    LampTest::Kind ChosenKind() const;
    void Start();
    void Stop();
    void ShowNext();
    void ShowState();
    void CreateSequence();
    bool TakeKey(const QKeyEvent& key);

    int m_next = 0;  // picture, or step of dimming
    platform::WindowTimer m_timer{[this] { ShowNext(); }};
    platform::KeyFilter m_keys;
};

}  // namespace shell
