// Ask what is to be done to a picture on its way to a sign, for every program that has these effects in a menu:
//
//     if (AskForEffect(this, Effect::Posterize, m_settings.effects)) ShowPreview();
#pragma once

#include "libs/import/picture_effects.h"

class QWidget;

// An effect without questions is switched on or off. False when the person cancelled, and nothing is changed.
bool AskForEffect(QWidget* parent, Effect effect, PictureEffects& effects);
bool AskForColors(QWidget* parent, ColorResolution& colors);
