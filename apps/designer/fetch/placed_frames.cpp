/*
 * Turns a list of frame numbers into pieces of work for a FrameBatch, one per call and an empty
 * one at the end. The source is held by reference and must outlive the returned function; numbers,
 * sign and place are copied.
 */
#include "apps/designer/fetch/placed_frames.h"

#include <memory>

#include "apps/designer/arrivals/source_frame.h"

namespace designer {

FrameBatch::Source PlacedFrames(CLxSequenceFile& source, const std::vector<int>& numbers, const SignSize& sign,
                                const PictureArea& place) {
    return [=, &source, next = size_t{0}]() mutable -> FrameBatch::Work {
        if (next == numbers.size()) return {};
        const int number = numbers[next++];
        const auto* frame = dynamic_cast<const CLxGphFrame*>(source.Frame(number));
        // A frame without a picture has nothing to place, so the first piece of work from a
        // one-frame copy source stands in for it.
        if (!frame) return CopiesOf(source, {number})();

        return [=, origin = std::make_shared<SourceFrame>(source, *frame, number)](LooseFrame& loose) {
            CLxGphFrame& made = origin->Begin(loose, sign, place.area);
            const ConstBulbView picture = origin->Picture();
            const SLxBulbLayout layout(sign);
            StretchBulbRect(picture, WholeOf(picture.layout), {layout, made.BulbData()}, place.area, place.how);
        };
    };
}

}  // namespace designer
