#include "apps/designer/areas/bulb_clip.h"

#include <QClipboard>
#include <QGuiApplication>
#include <algorithm>
#include <string>
#include <string_view>

#include "common/bulb_layout.h"
#include "platform/base/bytes.h"
#include "platform/window/formats.h"

namespace designer {
namespace {

using platform::Load32;

constexpr std::string_view kInfo = "CF_LXINFO", kData = "CF_LXDATA";

//     0   SLxBulbLayout of the frame, whose bulbs are the other format: rows at 12, columns at 16, colours at 28
//     32  left, top, right and bottom of the area
struct ClipInfo {
    SLxBulbLayout layout;
    BulbRect area;
};
static_assert(sizeof(ClipInfo) == 48);

constexpr int kPictureStep = 16;  // the width of pictures for other programs is a multiple of it

}  // namespace

std::unique_ptr<QMimeData> MakeClip(const ConstBulbView& frame, const BulbRect& area, const QImage& shown) {
    const ClipInfo info{frame.layout, area};
    auto data = std::make_unique<QMimeData>();
    platform::AddFormat(*data, kInfo, {reinterpret_cast<const char*>(&info), sizeof info});
    platform::AddFormat(*data, kData, {static_cast<const char*>(frame.bulbs), frame.layout.size});
    const int width = (area.Width() + kPictureStep - 1) / kPictureStep * kPictureStep;
    data->setImageData(shown.copy(area.left, area.top, width, area.Height()));
    return data;
}

bool HasClip(const QMimeData* data) {
    return platform::HasFormat(data, kInfo) && platform::HasFormat(data, kData);
}

// Any program may have put it there: sizes are counted anew, and only bulbs that came are taken.
std::optional<BulbClip> ReadClip(const QMimeData* data) {
    const std::optional<std::string> info = platform::ReadFormat(data, kInfo);
    if (!info || info->size() < sizeof(ClipInfo)) return {};
    const uint32_t rows = Load32(&(*info)[12]), columns = Load32(&(*info)[16]), format = Load32(&(*info)[28]);
    const tag_LX_SIGN_COLOR color = ToSignColor(format);
    if (format >= LX_NO_COLOR || CalcBulbDIBSize(rows, columns, color).bytes == 0) return {};
    const auto side = [&](size_t at) { return static_cast<int32_t>(Load32(&(*info)[at])); };
    const BulbRect whole{0, 0, static_cast<int>(columns), static_cast<int>(rows)};
    const BulbRect area = Common({side(32), side(36), side(40), side(44)}, whole);
    const std::optional<std::string> bulbs = platform::ReadFormat(data, kData);
    if (area.IsEmpty() || !bulbs || bulbs->size() < BulbBytes(rows, columns, color)) return {};
    BulbClip clip{BulbPicture(rows, columns, color), area};
    std::copy_n(bulbs->begin(), clip.frame.bulbs.size(), clip.frame.bulbs.begin());
    return clip;
}

// Commands ask many times a second.
bool CanPaste() {
    static bool canPaste = false, isWatching = false;
    if (!isWatching) {
        isWatching = true;
        const QClipboard* clipboard = QGuiApplication::clipboard();
        const auto look = [clipboard] { canPaste = HasClip(clipboard->mimeData()); };
        QObject::connect(clipboard, &QClipboard::dataChanged, clipboard, look);
        look();
    }
    return canPaste;
}

}  // namespace designer
