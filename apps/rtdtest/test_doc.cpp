#include "apps/rtdtest/test_doc.h"

#include "platform/base/prompt.h"
#include "platform/files/file.h"

namespace rtdtest {

using platform::Ask;

bool CLxRtdTestDoc::Open(const std::string& path) {
    std::string bytes;
    if (const platform::Error error = platform::ReadWhole(path, bytes)) {
        platform::TellFailure(path, error);
        return false;
    }
    ReadDocument(bytes, settings);
    return true;
}

bool CLxRtdTestDoc::Save(const std::string& path) {
    if (!takeValues()) return false;
    const platform::Error error = platform::WriteWhole(path, WriteDocument(settings));
    if (error) platform::TellFailure(path, error);
    return error == 0;
}

}  // namespace rtdtest
