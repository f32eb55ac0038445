// The commands that change an area of a frame at once: what is selected, or all of it. Some go through many frames.
#pragma once

#include <QMenu>
#include <QPointer>
#include <functional>
#include <memory>
#include <span>

#include "apps/designer/areas/area_dialogs.h"
#include "apps/designer/colors/find_color_dialog.h"
#include "apps/designer/command_rows.h"
#include "apps/designer/view/view_part.h"
#include "libs/bulbdraw/bulb_picture.h"

namespace designer {

// Each value must stay unlike the others, as handlers and rows are tied to a command by its
// number.
enum AreaCommand {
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
};

// One part of a view, with its work going through that view. Between commands it keeps only what a
// later one needs: the last shadow direction, the zoom to return to and the dialogs that are open.
class AreaCommands : public ViewPart {
public:
    explicit AreaCommands(CLxeditView& view);

    static std::span<const CommandRow> Rows();
    static void FillMenu(QMenu& menu, platform::Commands& commands);

    void FrameShown() override;
    bool Key(const QKeyEvent& event) override;

private:
    bool BeginChange();
    template <class Edit>
    void Transform();
    void Fill(const BulbPattern& color);
    void SetLevels(bool fills);
    void Rotate(int degrees);
    // Keeps the rotation live for the dialog, where Rotate finishes it at once.
    void Turn(int degrees);
    void ShowShadowDialog();
    void Shadow(const ShadowChoice& choice);
    void ShowRotateDialog();
    void ChangeFrames(int first, int last, const BulbRect& area,
                      const std::function<std::unique_ptr<CLxEditObj>()>& make);
    void ShowColorDialog();
    void ChangeColor(const ColorSearch& search);
    void ZoomToArea();

    int m_shadowDirection = 0;
    int m_formerZoom = 0;  // while the area fills the window
    // Not owned here: the view is the parent of the dialogs, and each pointer turns null when its
    // dialog is deleted.
    QPointer<CDlgShadow> m_shadowDialog;
    QPointer<CDlgArbitraryRotate> m_rotateDialog;
    QPointer<CDlgFindChangeColor> m_colorDialog;
};

}  // namespace designer
