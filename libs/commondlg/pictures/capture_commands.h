// The menus "Image Settings", "Image", "Effects", "Spatial Filters" and "Color" of windows in which pictures become
// frames.
#pragma once

#include <QMenuBar>

#include "libs/commondlg/pictures/capture_choice.h"
#include "platform/window/commands.h"

enum CaptureCommand {
    kLoadImageSettings = 33070,
    kSaveImageSettings = 33071,
    kResetImageSettings = 33072,
    kAutoSaveImageSettings = 33073,  // left to the program: whether the first two come by themselves

    kFlipVertical = 32771,
    kFlipHorizontal = 32772,
    kTurnQuarter = 32776,
    kTurnHalf = 32816,
    kTurnThreeQuarters = 32817,
    kTurnByAngle = 32818,

    kPosterize = 32780,
    kMosaic = 32827,
    kAverage = 32833,
    kMedian = 32834,
    kSharpen = 32784,
    kAddNoise = 32835,
    kEmboss = 32787,
    kEdgeEnhance = 32837,

    kGradient = 32838,
    kLaplacian = 32791,
    kSobel = 32792,
    kPrewitt = 32839,
    kShiftAndDifference = 32840,
    kLineSegment = 32841,

    kHalftone = 32831,
    kGrayScale = 32842,
    kInvertColors = 32845,
    kColorResolution = 32844,
    kEqualize = 33067,
    kHistoContrast = 32825,
    kStretchIntensity = 32808,
    kGammaCorrect = 33069,
    kDither = 33068,
};

// With their handlers. A program that has something else in mind adds the command once more, with its own.
void AddCaptureCommands(platform::Commands& commands, CaptureChoice& choice, QWidget& window);

// For the layout of a dialog or a main window, which may add menus of its own.
QMenuBar* MakeCaptureMenus(platform::Commands& commands);
