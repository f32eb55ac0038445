#include "services/capture/output_record.h"

namespace captureservice {

namespace {

// The parameters of a command, one after another.
class Parameters {
public:
    explicit Parameters(const commands::Command& command) : m_arguments(command.arguments) {}

    uint32_t Number(int digits) {
        int32_t most = 1;
        for (int i = 0; i < digits; ++i) most *= 10;
        const int32_t number = m_next < m_arguments.size() ? m_arguments[m_next].number : 0;
        ++m_next;
        m_fit = m_fit && number >= 0 && number < most;
        return static_cast<uint32_t>(number);
    }
    std::string_view Text() {
        const size_t at = m_next++;
        return at < m_arguments.size() ? std::string_view(m_arguments[at].text) : std::string_view();
    }
    RtdFile File() {
        const std::string_view drive = Text(), library = Text();
        return {drive.empty() ? ' ' : drive[0], library, Text()};
    }
    void Skip(size_t count) { m_next += count; }

    bool Fit() const { return m_fit; }

private:
    const std::vector<commands::Command::Value>& m_arguments;
    size_t m_next = 0;
    bool m_fit = true;
};

}  // namespace

std::optional<RtdRequest> RequestOf(const commands::Command& command) {
    constexpr size_t kLeast[] = {3, 4, 8, 4, 6, 12, 6, 3, 4, 8, 6, 12};  // parameters, by type
    Parameters next(command);
    RtdRequest request{.type = next.Number(2)};
    next.Skip(1);  // the output
    if (!next.Fit() || request.type >= std::size(kLeast) || command.arguments.size() < kLeast[request.type]) return {};
    switch (request.type) {
        case kRtdWriteData:
            next.Skip(2);  // where the data lies
            request.target = next.Number(1);
            request.signals = next.Number(1);
            request.offset = next.Number(5);
            break;
        case kRtdBlankRanges:
            request.target = next.Number(1);
            request.signals = next.Number(1);
            for (RtdRange& range : request.ranges) {
                range.offset = next.Number(5);
                range.length = next.Number(5);
            }
            break;
        default:
            request.sign = next.Number(2);
    }
    switch (request.type) {
        case kRtdDimSign:
            request.dimming = next.Number(2);
            break;
        case kRtdPlaySequence:
        case kRtdPlaySequenceLong:
            request.playMode = next.Number(1);
            request.count = next.Number(5);
            request.file = next.File();
            break;
        case kRtdSelectFrame:
            request.frame = next.Number(4);
            break;
        case kRtdCaptureFrame:
        case kRtdCaptureFrameLong:
            request.file = next.File();
            request.frame = next.Number(4);
            request.isAlone = next.Number(1);
            request.targetFile = next.File();
            request.targetFrame = next.Number(4);
            break;
        case kRtdRunSchedule:
        case kRtdRunScheduleLong:
            request.file = next.File();
            break;
    }
    return next.Fit() ? std::optional(request) : std::nullopt;
}

}  // namespace captureservice
