// The raw bulbs of pictures that lie packed in a file: those that windows have looked at last.
#pragma once

#include <algorithm>
#include <list>
#include <vector>

#include "libs/datafile/bulb_data.h"

namespace designer {

class UnpackedPictures {
public:
    // Good until several others were asked for. Null when it is too damaged to be unpacked.
    const std::byte* Of(const CLxBulbData& picture) {
        if (picture.GetCompressMethod() == LX_BULB_RAW) return picture.BulbData();
        const auto known = std::ranges::find(m_pictures, picture.BulbData(), &Unpacked::stored);
        if (known == m_pictures.end()) {
            m_pictures.push_front(
                {picture.BulbData(), picture.CanUnpack() ? picture.Picture() : std::vector<std::byte>()});
            if (m_pictures.size() > kMost) m_pictures.pop_back();
        } else {
            m_pictures.splice(m_pictures.begin(), m_pictures, known);
        }
        const std::vector<std::byte>& bulbs = m_pictures.front().bulbs;
        return bulbs.empty() ? nullptr : bulbs.data();
    }

    void Clear() { m_pictures.clear(); }  // when frames have changed, moved or gone

private:
    static constexpr size_t kMost = 8;

    struct Unpacked {
        const std::byte* stored;
        std::vector<std::byte> bulbs;
    };
    std::list<Unpacked> m_pictures;  // the last one first
};

}  // namespace designer
