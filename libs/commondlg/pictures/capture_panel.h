// The fields for what is chosen: the area of the picture in numbers, and the levels.
#pragma once

#include <QWidget>

#include "libs/commondlg/pictures/capture_choice.h"

class LevelSliders;

class CapturePanel : public QWidget {
public:
    enum Number {
        kSizeMode = 1008,
        kKeepAspect = 1009,
        kDropImage = 1014,
        kHeight = 1053,
        kWidth = 1054,
        kLeft = 1055,
        kTop = 1056,
        kAutoCenter = 2721,
        kConstrain = 2805,
    };

    explicit CapturePanel(CaptureChoice& choice, QWidget* parent = nullptr);

private:
    void AddHandlers();
    void ShowChoice();

    CaptureChoice& m_choice;
    LevelSliders* m_levels;
};
