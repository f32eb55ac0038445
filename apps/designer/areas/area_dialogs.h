// Dialogs that stay open beside a frame and change it, or many frames, each time the person says so.
#pragma once

#include <functional>

#include "apps/designer/drawing/edit_object.h"
#include "libs/commondlg/cmn_dialog.h"

namespace designer {

struct ShadowChoice {
    int direction = 0;  // libs/bulbdraw/outline.h
    int outline = 2;    // in bulbs
    int isRange = 0;    // 1 for the frames from `first` to `last`, 0 for the one on show
    int first = 1;
    int last = 1;
};

class CDlgShadow : public CLxCmnDialog {
public:
    CDlgShadow(QWidget* parent, int frame, int frameCount, const ShadowChoice& choice,
               std::function<void(const ShadowChoice&)> apply);

    void SetFrameCount(int count);
    void accept() override;  // applies the choice, and stays

private:
    bool IsRight();

    int m_count;
    ShadowChoice m_choice;
    const std::function<void(const ShadowChoice&)> m_apply;
};

class CDlgArbitraryRotate : public CLxCmnDialog {
public:
    // Hears of the angle, anticlockwise.
    CDlgArbitraryRotate(QWidget* parent, std::function<void(int degrees)> apply);

    void accept() override;

private:
    int m_angle = 0;
    int m_isAnticlockwise = 0;
    const std::function<void(int)> m_apply;
};

}  // namespace designer
