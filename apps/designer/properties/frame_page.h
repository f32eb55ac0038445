// The base of the pages in the properties sheet. A page is made for one frame. It writes into the records of that frame
// in Accept, or at once after each change, and then says Changed; Cancel of the sheet takes all of it back by itself.
#pragma once

#include <cstring>

#include "apps/designer/view/frame_view.h"
#include "platform/window/pages.h"

namespace designer {

class FramePage : public platform::Page {
public:
    FramePage(int number, CLxeditView& view, CLxFrame& frame) : Page(number), m_view(view), m_frame(frame) {}

    // Whether there is something that Cancel has to ask about.
    virtual bool HasChanges() const { return true; }

    // Brings what was typed since the last time into the frame, as OK does; false when some of it won't do.
    bool TakeTyped();

protected:
    // What was typed so far counts as if the person had gone on to another control. Buttons, keys and clicks into other
    // windows may come while the focus stays where it is.
    void FinishTyping();

    // Something was typed that the frame gets with OK. From now on nobody can close the sequence without a question.
    void DataChanged() override;

    CLxeditView& View() const { return m_view; }
    CLxeditDoc& Sequence() const { return m_view.Sequence(); }

    // Frames that were inserted or deleted elsewhere may have given it another one.
    int FrameNumber() const { return Sequence().NumberOf(&m_frame); }

    void Changed() { Sequence().Changed(FrameNumber()); }  // shows the frame anew

    // The frame's record, with what the page has to say.
    template <class Record>
    void Store(Record& stored, const Record& wanted) {
        if (std::memcmp(&stored, &wanted, sizeof wanted) == 0) return;
        stored = wanted;
        Changed();
    }

    // What all controls hold at the moment, to tell later whether a person has changed something.
    std::vector<QString> Contents() const;

private:
    CLxeditView& m_view;
    CLxFrame& m_frame;
    bool m_hasTyped = false;
};

}  // namespace designer
