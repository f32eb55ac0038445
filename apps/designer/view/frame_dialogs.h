// Small dialogs about the frames of a sequence.
#pragma once

#include <functional>

#include "apps/designer/document/sequence_doc.h"
#include "libs/commondlg/cmn_dialog.h"

namespace designer {

// Stays open while the person goes through the frames.
class CDlgDeleteFrame : public CLxCmnDialog {
public:
    CDlgDeleteFrame(QWidget* parent, std::function<void(int first, int last)> remove, std::function<void()> skip);

    // To be called after creation and whenever the frame on show or the count changes; it also
    // replaces a range that was typed.
    void SetRange(int currentFrame, int frameCount);

private:
    void DeleteRange();

    std::function<void(int, int)> m_remove;
    int m_current = 1, m_count = 1;
    int m_first = 1, m_last = 1;
};

// Collects the numbers for a duplication and leaves the work to the caller.
class CDlgDuplicateFrame : public CLxCmnDialog {
public:
    static constexpr int kMostTimes = 100;

    CDlgDuplicateFrame(QWidget* parent, int currentFrame, int frameCount);

    // Holds checked numbers once exec() has returned Accepted.
    const Duplication& Wanted() const { return m_wanted; }

private:
    void Finish(bool onlyCurrent);

    const int m_current, m_count;
    Duplication m_wanted;
};

class CDlgGoToFrame : public CLxCmnDialog {
public:
    CDlgGoToFrame(QWidget* parent, int currentFrame, int frameCount);

    int Frame() const { return m_frame; }

private:
    // Starts as the current frame, so an unchanged number means no move.
    int m_frame;
};

// Blocks until the dialog is closed.
void ShowFileInfo(const CLxeditDoc& document, QWidget* parent);

}  // namespace designer
