// A capture file while it is edited.
#pragma once

#include <functional>

#include "libs/datafile/capture_file.h"
#include "platform/window/document.h"

namespace captureeditor {

class CLxCRtdDoc : public platform::Document {
public:
    explicit CLxCRtdDoc(std::function<void()> saved) : m_saved(std::move(saved)) {}

    bool Open(const std::string& path) override;
    bool Save(const std::string& path) override;

    // The lines of the input port that have a transmission carried out, which stay with it while others come and go.
    void TransmissionsInserted(int first, int count);
    void TransmissionsRemoved(int first, int count);

    CLxFileCRtd file;

private:
    void MoveLineTransmissions(const std::function<int(int)>& place);

    std::function<void()> m_saved;
};

}  // namespace captureeditor
