// Feeds bytes to what reads capture files, and to what uses them then.
#include <cstdint>
#include <cstdlib>

#include "libs/datafile/capture_file.h"

namespace {

// Comparing the port with itself runs the operator on whatever was read; either result will do.
size_t Use(const CLxFileCRtdPort& port) {
    return port.GetDescription().size() + (port == port);
}

size_t Use(const CLxFileCRtdTrans& transmission) {
    size_t sum = transmission.GetDescription().size();
    for (int i = 0; i < transmission.GetSyncCount(); ++i) {
        const CLxFileCRtdSync& rule = *transmission.GetSyncPtr(i);
        sum += rule.GetDescription().size();
        // Goes one past the last value on purpose, so that the answer for a missing one is asked
        // for too. The loop over the parameters does the same.
        for (int byte = 0; byte <= rule.GetIndivByteCount(); ++byte) sum += rule.GetIndivByte(byte);
    }
    for (int i = 0; i < transmission.GetCmdCount(); ++i) {
        const CLxFileCRtdCmd& command = *transmission.GetCmdPtr(i);
        for (int param = 0; param <= command.GetParamsCount(); ++param) sum += command.GetParam(param).size();
    }
    return sum;
}

std::string BytesOf(const CLxFileCRtd& file) {
    platform::ArchiveWriter archive;
    file.Serialize(archive);
    return archive.Data();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    platform::ArchiveReader archive({reinterpret_cast<const char*>(data), size});
    CLxFileCRtd file;
    if (!file.Serialize(archive)) return 0;

    // Being volatile, the sum has to be stored, so the compiler cannot drop the calls that feed
    // it.
    static volatile size_t sum;
    sum = Use(*file.GetInputPtr());
    for (int i = 0; i < file.GetOutputCount(); ++i) sum = sum + Use(*file.GetOutputPtr(i));
    for (int i = 0; i < file.GetTransCount(); ++i) sum = sum + Use(*file.GetTransPtr(i));

    // What was read is written so that it reads the same.
    const std::string written = BytesOf(file);
    platform::ArchiveReader again(written);
    CLxFileCRtd copy;
    // The comparison is with the first writing and not with data, which may have bytes left over
    // behind the file. The copy has to use up all that was written.
    if (!copy.Serialize(again) || again.Left() > 0 || BytesOf(copy) != written) std::abort();
    return 0;
}
