// Frames of another sequence, or of the same one, become frames of this one: one by one or many, forwards or backwards,
// with their pictures placed and stretched as the person sees them.
#pragma once

#include <vector>

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/fetch/fetch_placement.h"
#include "apps/designer/fetch/fetch_preview.h"
#include "apps/designer/fetch/fetch_source.h"
#include "libs/bulbdraw/copy_bulbs.h"
#include "libs/commondlg/cmn_dialog.h"

namespace designer {

class CDlgFetchControl : public CLxCmnDialog {
public:
    enum Number {
        kBrowse = 113,
        kFrom = 1022,
        kTo = 1023,
        kFrameCount = 1024,
        kHeight = 1053,
        kWidth = 1054,
        kLeft = 1055,
        kTop = 1056,
        kPath = 2505,
        kFetchRange = 2616,
        kFrame = 2670,
        kFetch = 2671,
        kReverseFetch = 2672,
        kStretch = 2721,
        kConvertQuad = 2722,
        kFetched = 2734,
        kWarnLast = 2848,
        kKeepAspect = 2851,
    };

    // The frames go into `made`.
    CDlgFetchControl(QWidget* parent, CLxTempSequence& made, FetchSource source);

    void reject() override;  // asks whether to keep what was fetched, and accepts then

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    QLayout* MakeContents();
    void AddHandlers();
    void Take(FetchSource source);
    void Browse();
    void ShowFrame();
    void ShowPlacement();
    void ShowPicture();
    void Fetch(bool isForward);
    void FetchOne(bool isForward);
    int Add(const char* title, std::vector<int> numbers);
    BulbCopy How() const;
    int Value(int number) const;
    bool IsOn(int number) const;

    CLxTempSequence& m_made;
    const SignSize m_sign;
    FetchSource m_source;
    FetchPlacement m_placement;
    CFetchPreviewWnd* m_preview;
    std::vector<std::byte> m_picture;  // of the frame on show, for the sign of its sequence; empty without one
    bool m_mayRepeat = true;           // the last frame in the direction in which they are fetched
};

}  // namespace designer
