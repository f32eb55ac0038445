// What signs did not do, and why. It comes up by itself, and the operator works on beside it.
#pragma once

#include "apps/display/operated_sign.h"
#include "platform/window/dialog.h"
#include "platform/window/lists.h"

namespace display {

class FailureWindow : public platform::Dialog {
public:
    static constexpr int kList = 1201;

    explicit FailureWindow(QWidget* parent);

    // Each stands there once; what failed last is selected.
    void Add(SignFailure failure);

protected:
    void hideEvent(QHideEvent* event) override;

private:
    platform::List<SignFailure>* m_list;
};

}  // namespace display
