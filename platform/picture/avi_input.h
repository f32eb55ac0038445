// An AVI file for the video library, which sees its bytes and never a name.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/picture/codec.h"

namespace platform::codec {

class AviInput {
public:
    explicit AviInput(std::string bytes);
    explicit AviInput(int descriptor);  // is read at places of its own and may be closed afterwards
    ~AviInput();

    bool Open();  // also takes an open one back to its beginning
    AVFormatContext* Format() const { return m_format.get(); }
    int64_t Size() const;

    // The pictures of a stream that the file really has. Its headers promise others when a recording was not finished,
    // or a copy was cut off.
    struct Pictures {
        int64_t count = 0;
        bool isCutOff = false;
    };
    Pictures CountPictures(AVStream& stream) const;

    bool HasVanished() const;  // what was there at first can no longer be read

private:
    int64_t CountInIndex(int64_t at, int stream) const;

    class Source;
    struct FreeIo {
        void operator()(AVIOContext* io) const;
    };

    std::unique_ptr<Source> m_source;
    std::unique_ptr<AVIOContext, FreeIo> m_io;
    Owned<AVFormatContext> m_format;
};

}  // namespace platform::codec
