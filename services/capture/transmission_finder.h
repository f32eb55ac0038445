// Finds transmissions among the bytes that arrive, by the rules of a capture file.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "libs/datafile/capture_file.h"

namespace captureservice {

class TransmissionFinder {
public:
    explicit TransmissionFinder(const CLxFileCRtd& file) : m_file(file) {}  // which outlives it

    // A byte may end several transmissions at once. `found` is called with the index of each, in their order, while
    // Captured has its bytes.
    void ProcessByte(char byte, const std::function<void(int transmission)>& found);

    void Forget() { m_captured.clear(); }  // what is only half there

    // What came since the last start, at most as long as the file allows.
    std::string_view Captured() const { return m_captured; }

private:
    // Every transmission collects and ends what is collected, also a disabled one; then others don't find it.
    template <class Test>
    bool Any(Test test) const;
    bool IsStart(const CLxFileCRtdTrans& transmission, char byte) const;
    bool IsEnd(const CLxFileCRtdTrans& transmission) const;
    bool FitsWithin(const CLxFileCRtdTrans& transmission) const;

    const CLxFileCRtd& m_file;
    std::string m_captured;
};

}  // namespace captureservice
