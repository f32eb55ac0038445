// Lays the frames of one sequence over those of another and shows what comes of it. Each press of a button makes a
// frame, or a run of them.
#pragma once

#include <QMenu>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/combine/combination.h"
#include "apps/designer/combine/layer_preview.h"
#include "libs/commondlg/cmn_dialog.h"

namespace designer {

class CDlgCombineFrames : public CLxCmnDialog {
public:
    enum Number {
        kMode = 2673,
        kOutline = 2674,
        kRepeat = 2677,
        kCount = 2681,
        kCombine = 2688,
        kAdvanced = 2819,
        kWarn = 2848,
        kCloseMenu = 2861,
        kZoomIn = 2862,
        kZoomOut = 2863,
        kMade = 2864,
    };
    struct Layer {  // the controls of one
        const char* name;
        int path, browse, frame, count;
        std::vector<int> movements;
        int x, y, xIncrement, yIncrement;
        int red, green, blue, white;
    };
    static const Layer kBackground, kForeground;

    // The frames go into `made`, for the sign of the document. With a snapshot of that both layers begin with it.
    CDlgCombineFrames(QWidget* parent, const CLxeditDoc& document, CLxTempSequence& made,
                      std::shared_ptr<CLxSequenceFile> snapshot = {});

    const std::string& NewSequence() const { return m_newSequence; }  // where they were saved; empty for the document

    void reject() override;  // keeps what was made

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void DataChanged() override;

private:
    // What is typed beyond its range is told, and taken back.
    struct Rule {
        int control;
        std::function<std::pair<int, int>()> range;
        std::string text;  // with both ends where it has room for them
        int preset = 0;
    };

    QWidget* MakeLayer(const Layer& layer, LayerPreview& preview);
    QWidget* MakeCombined();
    void BindLayer(const Layer& layer, CombinedLayer& its);
    void AddRule(Rule rule);
    bool IsKept(const Rule& rule);

    void Browse(const Layer& layer, CombinedLayer& its);
    void Take(const Layer& layer, CombinedLayer& its, std::shared_ptr<CLxSequenceFile> file, const std::string& path);
    void Move(std::initializer_list<CombinedLayer*> layers, QPoint step);
    void Zoom(int step);
    void ShowState();
    void ShowPictures();
    void Combine();
    QMenu* MakeCloseMenu();
    void End() { done(m_made.FrameCount() > 0 ? Accepted : Rejected); }
    void SaveAsNew();

    const CLxeditDoc& m_document;
    CLxTempSequence& m_made;
    Combination m_combination;
    std::vector<Rule> m_rules;
    bool m_repeats = false;
    int m_count = 1;  // of frames in a run
    bool m_warns = false;
    bool m_mayRun = true;  // false after the person was told of the last frame
    std::string m_newSequence;
    LayerPreview *m_under, *m_above, *m_combined;
    std::vector<QWidget*> m_details;  // seen in the advanced view
    std::string m_lastPath;
};

}  // namespace designer
