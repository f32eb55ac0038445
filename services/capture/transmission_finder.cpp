#include "services/capture/transmission_finder.h"

#include <algorithm>

namespace captureservice {

namespace {

// The range has signed bytes, 0x80 to 0xFF are -128 to -1. The single ones are unsigned, and the editor stores ten of
// them: those that a person left empty are 0, and a byte of 0 is one of them.
bool Fits(const CLxFileCRtdSync& rule, char byte) {
    const int value = static_cast<signed char>(byte);
    if (rule.GetRangeFirst() <= value && value <= rule.GetRangeLast()) return true;
    return std::ranges::find(rule.m_indivBytes, value) != rule.m_indivBytes.end();
}

template <class Test>
bool AnyRule(const CLxFileCRtdTrans& transmission, Test test) {
    for (int i = 0; i < transmission.GetSyncCount(); ++i)
        if (test(*transmission.GetSyncPtr(i))) return true;
    return false;
}

}  // namespace

template <class Test>
bool TransmissionFinder::Any(Test test) const {
    for (int i = 0; i < m_file.GetTransCount(); ++i)
        if (test(*m_file.GetTransPtr(i))) return true;
    return false;
}

// Only its first such rule counts.
bool TransmissionFinder::IsStart(const CLxFileCRtdTrans& transmission, char byte) const {
    for (int i = 0; i < transmission.GetSyncCount(); ++i) {
        const CLxFileCRtdSync& rule = *transmission.GetSyncPtr(i);
        if (rule.GetType() == CLxFileCRtdSync::kStart) return Fits(rule, byte);
    }
    return false;
}

bool TransmissionFinder::IsEnd(const CLxFileCRtdTrans& transmission) const {
    const int length = static_cast<int>(m_captured.size());
    return AnyRule(transmission,
                   [&](const CLxFileCRtdSync& rule) {
                       return rule.GetType() == CLxFileCRtdSync::kEnd &&
                              (Fits(rule, m_captured.back()) || rule.GetEndLength() == length);
                   }) &&
           IsStart(transmission, m_captured.front());
}

bool TransmissionFinder::FitsWithin(const CLxFileCRtdTrans& transmission) const {
    return !AnyRule(transmission, [&](const CLxFileCRtdSync& rule) {
        if (rule.GetType() == CLxFileCRtdSync::kStart || rule.GetType() == CLxFileCRtdSync::kEnd) return false;
        const int offset = rule.GetOffset();
        return offset < 0 || offset >= static_cast<int>(m_captured.size()) || !Fits(rule, m_captured[offset]);
    });
}

void TransmissionFinder::ProcessByte(char byte, const std::function<void(int)>& found) {
    const bool isStart = Any([&](const CLxFileCRtdTrans& transmission) { return IsStart(transmission, byte); });
    if (isStart || static_cast<int>(m_captured.size()) >= m_file.GetMaxTransLength()) m_captured.clear();
    if (m_captured.empty() && !isStart) return;
    m_captured += byte;
    if (!Any([&](const CLxFileCRtdTrans& transmission) { return IsEnd(transmission); })) return;
    for (int i = 0; i < m_file.GetTransCount(); ++i) {
        const CLxFileCRtdTrans& transmission = *m_file.GetTransPtr(i);
        if (transmission.GetEnabled() && IsEnd(transmission) && FitsWithin(transmission)) found(i);
    }
    m_captured.clear();
}

}  // namespace captureservice
