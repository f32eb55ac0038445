// The designer's own commands; standard_commands.h has the others.
#pragma once

namespace designer {

enum CommandNumber {
    kFileInfo = 33005,

    kFirstFrame = 32785,
    kPreviousFrame = 32777,
    kNextFrame = 32778,
    kLastFrame = 32786,
    kGoToFrame = 6207,
    kAddFrame = 32826,
    kCopyFrame = 32824,
    kDuplicateFrame = 6204,
    kDeleteFrame = 6203,
    kAddGraphicFrame = 6208,
    kAddDataFrame = 33011,
    kAddIncludeFrame = 6209,
    kAddTransmitFrame = 6212,
    kAddCommandFrame = 33074,
    kAddSoundFrame = 33113,
    kFrameProperties = 6213,
    kSetDefaultTransitions = 6215,
    kAutoTransitions = 6200,

    kPreview = 6106,
    kPreviewRange = 33032,
    kStopPreview = 32807,
    kPausePreview = 32809,

    kGrid = 33045,
    kSnapToImage = 32783,

    kMoveTool = 32800,
    kBlockTool = 32796,
    kPencilTool = 32793,
    kEraseTool = 32795,
    kLineTool = 32794,
    kBezierTool = 33081,
    kBrushTool = 32798,
    kFillTool = 32799,
    kEllipseTool = 33012,
    kRectangleTool = 32797,
    kTextTool = 32815,
    kGetColorTool = 32830,

    kClearArea = 6400,
    kFillArea = 6401,
    kClearColor = 33056,
    kFillColor = 33057,
    kInvert = 6402,
    kMirror = 6403,
    kUpsideDown = 6410,
    kRotateHalf = 6404,
    kRotateClockwise = 6407,
    kRotateAnticlockwise = 6406,
    kRotateByAngle = 6405,
    kShadow = 6409,
    kFindChangeColor = 33051,
    kQuadMode = 33060,
    kAreaZoom = 33066,

    kSwapColors = 2613,
    kPickColor = 2592,
    kLoadCustomPalette = 33064,
    kPreferences = 6105,
    kLoadBars = 33054,
    kSaveBars = 33053,

    kDrawBar = 32801,
    kPaletteBar = 33013,
    kCustomColorBar = 32829,
    kColorInfoBar = 33029,
    kSelectFrameBar = 32828,
    kFrameBar = 32802,
    kTransitionsBar = 32814,
    kFrameNumberBar = 33020,
};

}  // namespace designer
