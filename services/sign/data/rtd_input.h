// Text that outside equipment sends while sequences play: scoreboards, timers, other programs. Data fields of frames
// show ranges of it.
//
// An input keeps two texts of one length: the display text, which signs show, and the capture text, in which an
// operator prepares the next one and sees it on preview signs first.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "platform/time/guarded.h"

namespace signservice {

class SignEventLog;
struct RtdHandlers;

// Who writes: equipment at the input's own port, from where a previewer gets the answers to his requests, too, another
// program, or the previewer. What the others send while he previews counts whatever becomes of that.
enum class RtdWriter { Equipment, Program, Previewer };

class CRtdInput {
public:
    CRtdInput();
    ~CRtdInput();

    // By the settings of that input, 1 to 16. False, and every operation refuses, when they lack something. See
    // StartInput for what the messages then do.
    bool Start(int index, SignEventLog& log, const RtdHandlers& handlers);
    void Stop();
    bool IsStarted() const;
    int Index() const;
    void ShowStatus(int column, std::string_view text) const;  // in its row of the console

    // Data is cut at the end of the text. False when it begins beyond it.
    bool SetDisplayData(uint32_t offset, std::string_view data, bool signal = true,
                        RtdWriter writer = RtdWriter::Equipment);

    // These refuse a range that is not wholly within the text.
    bool SetCaptureData(uint32_t offset, std::string_view data, bool signal = true);
    bool GetDisplayData(uint32_t offset, uint32_t length, std::string& data, bool followPreview) const;
    bool GetCaptureData(uint32_t offset, uint32_t length, std::string& data) const;
    bool BlankDisplayData(uint32_t offset, uint32_t length, bool signal = true,
                          RtdWriter writer = RtdWriter::Equipment);
    bool BlankCaptureData(uint32_t offset, uint32_t length, bool signal = true);

    // Writes fields of that width, each ended by the one or the other separator: aligned left or right. 0 or an error.
    int32_t SetFieldData(uint32_t offset, std::string_view data, int32_t target, bool signal, char leftSeparator,
                         char rightSeparator, uint32_t width, RtdWriter writer = RtdWriter::Equipment);

    // Out through the input's own line or socket. What comes after a previewer's request is taken for its answer.
    [[nodiscard]] bool SendToPort(std::string_view data, RtdWriter writer = RtdWriter::Equipment);

    void SignalChange();                     // signs draw the data anew, though it may be the same
    bool TestAndClearChange(uint32_t sign);  // whether data came since the sign of that number asked last
    uint32_t GetChangeCount() const;

    // While on, what is written for display goes to the capture text, and only preview signs follow it; see
    // rtd_preview.h for what becomes of the signs. Gives whether it was on before.
    bool SwitchPreview(bool on);
    bool GetPreviewMode() const;
    void SetPreviewer(std::string_view program, std::function<bool()> hasEnded);  // that switched it on
    std::string Previewer() const;
    bool IsPreparing() const;       // the previewer has shown nothing of it on all signs
    bool IsLeftPreviewing() const;  // by a program that has ended and showed nothing of it
    bool ShowCaptured();            // on all signs; false when nothing is previewed

    bool AwaitsAnswer() const;         // to a previewer's request, which no sign gets, also if he gives the preview up
    void AwaitAnswerForSigns() const;  // to a request outside a preview, which that would take

    // Frames that equipment has selected while it previewed, by the number of the signs that are to show them then.
    static constexpr uint32_t kFedSigns = UINT32_MAX;  // in place of a number, for all that it feeds
    platform::Guarded<std::map<uint32_t, uint32_t>> missedFrames;

private:
    struct State;
    std::unique_ptr<State> m_state;
};

}  // namespace signservice
