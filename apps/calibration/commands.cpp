#include "apps/calibration/commands.h"

namespace calibration {

bool ChangeArea(CLxCalTestFrame& frame, int command) {
    using Frame = CLxCalTestFrame;
    static constexpr struct {
        Command command;
        void (*run)(Frame& frame);
    } changes[] = {
        {kMoveLeft, [](Frame& frame) { frame.MoveArea(-1, 0); }},
        {kMoveRight, [](Frame& frame) { frame.MoveArea(1, 0); }},
        {kMoveUp, [](Frame& frame) { frame.MoveArea(0, -1); }},
        {kMoveDown, [](Frame& frame) { frame.MoveArea(0, 1); }},
        {kAlignLeft, [](Frame& frame) { frame.AlignAreaLeft(); }},
        {kAlignRight, [](Frame& frame) { frame.AlignAreaRight(); }},
        {kAlignTop, [](Frame& frame) { frame.AlignAreaTop(); }},
        {kAlignBottom, [](Frame& frame) { frame.AlignAreaBottom(); }},
        {kCenterHorz, [](Frame& frame) { frame.CenterAreaHorz(); }},
        {kCenterVert, [](Frame& frame) { frame.CenterAreaVert(); }},
        {kStretchLeft, [](Frame& frame) { frame.StretchArea(-1, 0); }},
        {kStretchRight, [](Frame& frame) { frame.StretchArea(1, 0); }},
        {kStretchUp, [](Frame& frame) { frame.StretchArea(0, -1); }},
        {kStretchDown, [](Frame& frame) { frame.StretchArea(0, 1); }},
        {kReverseLeft, [](Frame& frame) { frame.StretchAreaReverse(1, 0); }},
        {kReverseRight, [](Frame& frame) { frame.StretchAreaReverse(-1, 0); }},
        {kReverseUp, [](Frame& frame) { frame.StretchAreaReverse(0, 1); }},
        {kReverseDown, [](Frame& frame) { frame.StretchAreaReverse(0, -1); }},
        {kModeFree, [](Frame& frame) { frame.SetAreaMode(kFree); }},
        {kModeSingle, [](Frame& frame) { frame.SetAreaMode(kSingleModule); }},
        {kModeGroup, [](Frame& frame) { frame.SetAreaMode(kModuleGroup); }},
    };
    for (const auto& change : changes)
        if (change.command == command) return change.run(frame), true;
    return false;
}

}  // namespace calibration
