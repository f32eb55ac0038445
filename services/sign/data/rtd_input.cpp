/*
 * Keeps the texts of one input behind one lock and decides for each write which of them it
 * changes. Equipment, programs and the previewer write through SetDisplayData, which goes by the
 * preview switch and by the time windows that SendToPort opens when it sends a request for data. A
 * third text collects what signs are to show once the preview ends, and SwitchPreview puts it in
 * place. Changes are signalled only after the lock is released, since SignalChange takes it again.
 */
#include "services/sign/data/rtd_input.h"

#include <algorithm>
#include <utility>

#include "libs/datafile/registry.h"
#include "libs/equipment/rtd_protocol.h"
#include "platform/base/text.h"
#include "platform/service/console.h"
#include "platform/time/blocking.h"
#include "platform/time/clock.h"
#include "platform/time/lock.h"
#include "services/sign/data/rtd_transport.h"

namespace signservice {

using platform::Guard;

namespace {

constexpr int kConsoleRow = 25;  // of the input before the first
// Milliseconds until an answer begins, and from then on until it is whole.
constexpr int kTimeToAnswer = 30'000;
constexpr int kLongestAnswer = 5'000;
// The same where a preview has to wait for what signs get.
constexpr int kTimeToAnswerSigns = 2'000;
constexpr int kLongestForSigns = 300;

// An empty text refuses even a length of 0, so an input that is not started refuses every range.
// Nothing is added that could wrap: with size 32 and offset 30, a length of 4294967295 is compared
// with 2.
bool IsWithin(size_t size, uint32_t offset, size_t length) {
    return size > 0 && offset <= size && length <= size - offset;
}

// The part of a field of that width for which there is room.
std::string AlignedField(std::string_view text, uint32_t width, bool isRight, size_t room) {
    text = text.substr(0, width);
    std::string field(std::min<size_t>(width, room), ' ');
    const size_t start = isRight ? width - text.size() : 0;
    // Text aligned right may lie wholly behind the room: BB in a width of 4 starts at 2, so with a
    // room of 2 the field stays blank.
    if (start < field.size()) text.copy(&field[start], field.size() - start);
    return field;
}

}  // namespace

struct CRtdInput::State {
    size_t Size() {  // of both texts; 0 while the input is not started
        Guard guard(lock);
        return display.size();
    }

    // False when nothing changes.
    static bool Write(std::string& text, uint32_t offset, std::string_view data) {
        // The caller holds the lock and has made sure that the data fits, as substr throws when
        // the offset is beyond the end.
        if (std::string_view(text).substr(offset, data.size()) == data) return false;
        data.copy(&text[offset], data.size());
        return true;
    }

    int index = 0;

    platform::Lock lock;  // for all that follows
    std::string display;
    std::string capture;
    std::string afterPreview;  // what is displayed then
    bool isPreviewing = false;
    int64_t answerEnd = 0;      // until then what comes is what the previewer has asked for,
    uint32_t answerOffset = 0;  // when it reaches this place
    int64_t signsWaitEnd = 0;   // until then it may be what others have asked for, for signs
    std::string previewer;
    std::function<bool()> hasPreviewerEnded;  // none once it has shown what it prepared
    uint32_t changeBits = 0;                  // a sign's is that of its number, counted on from 32 to 0
    uint32_t changeCount = 0;
    std::shared_ptr<RtdTransport> transport;
};

CRtdInput::CRtdInput() : m_state(std::make_unique<State>()) {}

CRtdInput::~CRtdInput() {
    Stop();
}

// Also restarts a running input. The preview switch, the previewer and the awaited answer are left
// as they were, so a preview goes on with blank texts of the new size.
bool CRtdInput::Start(int index, SignEventLog& log, const RtdHandlers& handlers) {
    Stop();
    m_state->index = index;
    InputSettings settings;
    if (!CLxRegistry::GetInputParams(index, settings)) return false;
    ShowStatus(0, platform::Format("Input%d", index));

    std::string blank(settings.size, ' ');
    blank.back() = '\0';
    {
        Guard guard(m_state->lock);
        m_state->display = m_state->capture = m_state->afterPreview = std::move(blank);
        m_state->changeBits = m_state->changeCount = 0;
    }
    // The texts stand before the transport starts, because its handlers may write at once. The
    // lock is free meanwhile, as they take it themselves.
    auto transport = StartTransport(log, *this, settings, handlers);
    Guard guard(m_state->lock);
    m_state->transport = std::move(transport);
    return true;
}

void CRtdInput::Stop() {
    std::shared_ptr<RtdTransport> transport;
    {
        Guard guard(m_state->lock);
        transport = std::move(m_state->transport);
    }
    // Outside the lock, which a handler that is still writing may need. The texts are cleared
    // afterwards, so nothing written until then remains.
    if (transport) transport->Stop();
    Guard guard(m_state->lock);
    m_state->display.clear();
    m_state->capture.clear();
    m_state->afterPreview.clear();
    m_state->changeBits = m_state->changeCount = 0;
}

bool CRtdInput::IsStarted() const {
    return m_state->Size() > 0;
}

int CRtdInput::Index() const {
    return m_state->index;
}

void CRtdInput::ShowStatus(int column, std::string_view text) const {
    platform::ConsoleStatus(column, kConsoleRow + m_state->index, text);
}

bool CRtdInput::SetDisplayData(uint32_t offset, std::string_view data, bool signal, RtdWriter writer) {
    {
        Guard guard(m_state->lock);
        if (data.empty() || offset >= m_state->display.size()) return false;
        data = data.substr(0, m_state->display.size() - offset);
        // A write counts as the answer when it ends behind the awaited place, even if it begins
        // before it: for place 10, three characters at 8 end at 11 and count, while one at 5 ends
        // at 6 and does not.
        const bool mayAnswer = writer == RtdWriter::Equipment && offset + data.size() > m_state->answerOffset;
        const bool isAnswer = mayAnswer && platform::Ticks() < m_state->answerEnd;
        if (mayAnswer) m_state->signsWaitEnd = std::min(m_state->signsWaitEnd, platform::After(kLongestForSigns));
        std::string& text = m_state->isPreviewing || isAnswer ? m_state->capture : m_state->display;
        // The first part cuts what is left of 30 seconds to 5. Later parts cannot extend that, as
        // the earlier end wins.
        if (isAnswer) m_state->answerEnd = std::min(m_state->answerEnd, platform::After(kLongestAnswer));
        // An answer is for the previewer alone, so it stays out of the text that signs get after
        // the preview, as do his own drafts.
        if (!isAnswer && writer != RtdWriter::Previewer) State::Write(m_state->afterPreview, offset, data);
        if (!State::Write(text, offset, data)) return true;
    }
    if (signal) SignalChange();
    return true;
}

bool CRtdInput::SetCaptureData(uint32_t offset, std::string_view data, bool signal) {
    {
        Guard guard(m_state->lock);
        if (!IsWithin(m_state->capture.size(), offset, data.size())) return false;
        if (!State::Write(m_state->capture, offset, data)) return true;
    }
    if (signal) SignalChange();
    return true;
}

bool CRtdInput::GetDisplayData(uint32_t offset, uint32_t length, std::string& data, bool followPreview) const {
    Guard guard(m_state->lock);
    const std::string& text = followPreview && m_state->isPreviewing ? m_state->capture : m_state->display;
    if (!IsWithin(text.size(), offset, length)) return false;
    data.assign(text, offset, length);
    return true;
}

bool CRtdInput::GetCaptureData(uint32_t offset, uint32_t length, std::string& data) const {
    Guard guard(m_state->lock);
    if (!IsWithin(m_state->capture.size(), offset, length)) return false;
    data.assign(m_state->capture, offset, length);
    return true;
}

bool CRtdInput::BlankDisplayData(uint32_t offset, uint32_t length, bool signal, RtdWriter writer) {
    if (!IsWithin(m_state->Size(), offset, length)) return false;
    // SetDisplayData refuses empty data, so a length of 0 is answered here.
    return length == 0 || SetDisplayData(offset, std::string(length, ' '), signal, writer);
}

bool CRtdInput::BlankCaptureData(uint32_t offset, uint32_t length, bool signal) {
    return IsWithin(m_state->Size(), offset, length) && SetCaptureData(offset, std::string(length, ' '), signal);
}

int32_t CRtdInput::SetFieldData(uint32_t offset, std::string_view data, int32_t target, bool signal, char leftSeparator,
                                char rightSeparator, uint32_t width, RtdWriter writer) {
    const size_t size = m_state->Size();
    int32_t result = -1;
    // The code of a failure is above 0, so a later success does not replace it. If no field is
    // ended by a separator, the result stays -1.
    auto note = [&result](bool isWritten) { result = isWritten ? std::max(result, 0) : kRtdWriteFailed; };
    size_t start = 0;
    // In 64 bits, as widths may add up beyond 32. A position behind the end becomes the end
    // itself, which leaves a room of 0 and an empty field that SetDisplayData refuses.
    uint64_t position = offset;
    for (size_t i = 0; i < data.size(); ++i) {
        if (data[i] != leftSeparator && data[i] != rightSeparator) continue;
        if (start < i) {
            const auto at = static_cast<uint32_t>(std::min<uint64_t>(position, size));
            const size_t room = size - at;
            const bool isRight = data[i] != leftSeparator;
            const std::string field = AlignedField(data.substr(start, i - start), width, isRight, room);
            if (target == 0 || target == 2) note(SetDisplayData(at, field, signal, writer));
            // AlignedField has already cut the field, so SetCaptureData would accept a part. The
            // capture text takes whole fields only.
            if (target == 1 || target == 2) note(width <= room && SetCaptureData(at, field, signal));
            if (target < 0 || target > 2) result = kRtdWrongTarget;
        }
        start = i + 1;
        position += width;
    }
    return result;
}

bool CRtdInput::SendToPort(std::string_view data, RtdWriter writer) {
    std::shared_ptr<RtdTransport> transport;
    {
        Guard guard(m_state->lock);
        const std::optional<uint32_t> answer = AnswerOffset(data);
        if (answer && writer != RtdWriter::Equipment && !m_state->isPreviewing) {
            m_state->answerOffset = *answer;
            // Data now asked for belongs to signs, so an earlier request of a previewer no longer
            // diverts it to the capture text.
            m_state->answerEnd = 0;
            m_state->signsWaitEnd = platform::After(kTimeToAnswerSigns);
        }
        if (answer && writer == RtdWriter::Previewer && m_state->isPreviewing) {
            const bool awaitsOther = platform::Ticks() < m_state->answerEnd;
            // With several answers on their way the lowest place counts: after requests for 20 and
            // 10 it is 10.
            m_state->answerOffset = awaitsOther ? std::min(m_state->answerOffset, *answer) : *answer;
            m_state->answerEnd = platform::After(kTimeToAnswer);
        }
        transport = m_state->transport;
    }
    return !data.empty() && transport && transport->Send(data);
}

void CRtdInput::SignalChange() {
    std::string start;
    {
        Guard guard(m_state->lock);
        ++m_state->changeCount;
        m_state->changeBits = ~0u;
        start = m_state->display.substr(0, 60);
    }
    ShowStatus(10, "ffffffff");
    ShowStatus(20, start);
}

bool CRtdInput::TestAndClearChange(uint32_t sign) {
    // Signs whose numbers differ by 32 share a bit: 1 and 33 both clear bit 1, which leaves
    // fffffffd of ffffffff.
    const uint32_t bit = 1u << (sign % 32);
    uint32_t left;
    {
        Guard guard(m_state->lock);
        if (!(m_state->changeBits & bit)) return false;
        left = m_state->changeBits &= ~bit;
    }
    ShowStatus(10, platform::Format("%08x", left));
    return true;
}

uint32_t CRtdInput::GetChangeCount() const {
    Guard guard(m_state->lock);
    return m_state->changeCount;
}

bool CRtdInput::SwitchPreview(bool on) {
    Guard guard(m_state->lock);
    const bool was = std::exchange(m_state->isPreviewing, on);
    // An answer that is still on its way reaches no sign, either. For one that has begun nobody waits.
    const int64_t longest = platform::After(kLongestAnswer);
    // An answer that has begun has at most 5 seconds left, so more than that means that it is
    // still to come. With 28 seconds left it is taken in for 5 more; with 3 left, the wait ends at
    // once.
    if (was && !on) m_state->answerEnd = m_state->answerEnd > longest ? longest : 0;
    if (on && !was) m_state->capture = m_state->afterPreview = m_state->display;
    if (!on && was) m_state->display = m_state->afterPreview;
    return was;
}

bool CRtdInput::GetPreviewMode() const {
    Guard guard(m_state->lock);
    return m_state->isPreviewing;
}

void CRtdInput::SetPreviewer(std::string_view program, std::function<bool()> hasEnded) {
    Guard guard(m_state->lock);
    m_state->previewer = program;
    m_state->hasPreviewerEnded = std::move(hasEnded);
}

std::string CRtdInput::Previewer() const {
    Guard guard(m_state->lock);
    return m_state->previewer;
}

bool CRtdInput::IsPreparing() const {
    Guard guard(m_state->lock);
    return m_state->isPreviewing && m_state->hasPreviewerEnded;
}

bool CRtdInput::IsLeftPreviewing() const {
    Guard guard(m_state->lock);
    // The function is called with the lock held, so it must not use this input.
    return m_state->isPreviewing && m_state->hasPreviewerEnded && m_state->hasPreviewerEnded();
}

bool CRtdInput::AwaitsAnswer() const {
    Guard guard(m_state->lock);
    return platform::Ticks() < m_state->answerEnd;
}

void CRtdInput::AwaitAnswerForSigns() const {
    constexpr int kMoment = 20;  // milliseconds
    // Read anew in each round, with the lock free during the sleep: a write may bring the end
    // nearer, a further request may put it off.
    const auto end = [this] {
        Guard guard(m_state->lock);
        return m_state->signsWaitEnd;
    };
    const int64_t latest = platform::After(kTimeToAnswerSigns);  // others may go on to ask
    while (platform::Ticks() < std::min(end(), latest)) platform::Sleep(kMoment);
}

bool CRtdInput::ShowCaptured() {
    Guard guard(m_state->lock);
    if (m_state->display.empty() || !m_state->isPreviewing) return false;
    m_state->hasPreviewerEnded = nullptr;
    m_state->answerEnd = 0;
    // The preview stays on with all three texts alike, so leaving it without further writes
    // changes nothing on signs.
    m_state->display = m_state->afterPreview = m_state->capture;
    return true;
}

}  // namespace signservice
