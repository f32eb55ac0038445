// When the pictures of a preview are due.
#pragma once

#include <cstdint>
#include <optional>

class PreviewPace {
public:
    explicit PreviewPace(bool skipsPictures = false);  // the first picture is due now

    // A picture was made that stays for `time`. Gives the milliseconds until the next one is to be made. Nothing when
    // that is late already and pictures may be skipped: the next one is made at once and this one never seen. It goes
    // so ten times in a row at most.
    std::optional<int> Next(int64_t time);

private:
    bool m_skipsPictures;
    int m_skipped = 0;  // in a row
    int64_t m_due;
};
