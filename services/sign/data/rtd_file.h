// An input whose data is the content of a file that another program writes, at once whenever it changes.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "platform/base/error.h"
#include "services/sign/data/rtd_transport.h"

namespace signservice {

class FileTransport : public RtdTransport {
public:
    using RtdTransport::RtdTransport;

private:
    enum Seen { Missing, Emptied, Same, Changed };
    struct Content;

    void Run() override;
    Seen Look();  // and take over what changed
    void TellWhyMissing();

    platform::Error m_error;  // of the last look
    platform::Error m_toldError;

    // Of what was taken over last.
    uint64_t m_size = 0;
    int64_t m_writeTime = 0;
    std::string m_text;
    int64_t m_emptiedAt = 0;  // by the clock's counter; 0 while it is not
};

// The lines of a text, each cut and filled up with blanks to `lineSize`, with tabs at every `tabSize` columns (0 drops
// them). A last line feed begins another line. Gives at most `room` bytes.
std::string LayOutLines(std::string_view text, size_t lineSize, size_t tabSize, size_t room);

}  // namespace signservice
