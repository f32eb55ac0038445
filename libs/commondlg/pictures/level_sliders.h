// The eight levels of a picture side by side: a slider for the hand and a field for the number.
#pragma once

#include <QWidget>
#include <functional>

#include "libs/import/frame_maker.h"

class LevelSliders : public QWidget {
public:
    // Levels run from 0 to `most`. `changed` hears of each that the person has changed.
    LevelSliders(int most, std::function<void(const PictureLevels&)> changed);

    void Set(const PictureLevels& levels);

private:
    const std::function<void(const PictureLevels&)> m_changed;
    PictureLevels m_levels;
};
