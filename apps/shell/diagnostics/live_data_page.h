// The text that signs have from each input of live data: to be looked at, changed, and kept in files.
#pragma once

#include <string>

#include "platform/window/key_filter.h"
#include "platform/window/pages.h"
#include "platform/window/posted_calls.h"

namespace shell {

class LiveDataPage : public platform::Page {
public:
    enum { kInput = 1001, kOffset, kData, kLines, kRefresh, kSetData, kClearData, kExportData, kImportData };

    LiveDataPage();

    bool Leave() override { return true; }  // what was typed and not sent matters to nobody else

private:
    void ChooseInput();
    void Refresh();
    void ShowLines();
    void SetData();
    void ClearData();
    void ExportData();
    void ImportData();
    void Send(const std::string& data, int offset, const char* failure);
    bool HasInput();   // false after a message
    bool HasBuffer();  // the same
    std::string DefaultPath() const;

    int m_input = -1;      // from 0
    size_t m_size = 0;     // of the input's buffer
    std::string m_buffer;  // as it was read last; empty until then
    platform::Topic m_choice{this};
    platform::KeyFilter m_keys;
};

}  // namespace shell
