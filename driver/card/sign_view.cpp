#include "driver/card/sign_view.h"

#include <algorithm>
#include <atomic>
#include <string>

#include "platform/time/clock.h"

namespace {

constexpr size_t kMostBytes = 0x60000;  // of the largest picture that a driver takes
constexpr int kPatience = 100;          // milliseconds for a card that is about to show a picture

}  // namespace

struct SignView::Shared {
    std::atomic<uint64_t> changes;  // odd while the card writes
    uint32_t rows, columns, bitsPerBulb;
    tag_LX_SIGN_COLOR colour;
    int64_t since;
    uint64_t number;
    size_t size;
    std::byte bulbs[kMostBytes];
};

SignView::SignView(std::string_view device) {
    std::ignore = m_block.Open("Sign of " + std::string(device), sizeof(Shared));
}

SignView::Shared* SignView::Memory() const {
    return reinterpret_cast<Shared*>(m_block.Data());
}

void SignView::Show(const SignPicture& picture) {
    Shared* shared = Memory();
    if (!shared || picture.bulbs.size() > kMostBytes) return;
    const uint64_t writing = shared->changes.load(std::memory_order_relaxed) | 1;  // odd where a card was killed
    shared->changes.exchange(writing, std::memory_order_acq_rel);                  // comes before all that follows
    shared->rows = picture.rows;
    shared->columns = picture.columns;
    shared->bitsPerBulb = picture.bitsPerBulb;
    shared->colour = picture.colour;
    shared->since = picture.since;
    shared->number = picture.number;
    shared->size = picture.bulbs.size();
    std::copy_n(picture.bulbs.data(), picture.bulbs.size(), shared->bulbs);
    shared->changes.store(writing + 1, std::memory_order_release);
}

std::optional<SignPicture> SignView::Look() const {
    Shared* shared = Memory();
    for (int i = 0; shared && i < kPatience; ++i) {
        const uint64_t before = shared->changes.load(std::memory_order_acquire);
        if (before == 0) break;
        SignPicture picture{.rows = shared->rows,
                            .columns = shared->columns,
                            .bitsPerBulb = shared->bitsPerBulb,
                            .colour = shared->colour,
                            .since = shared->since,
                            .number = shared->number};
        picture.bulbs.assign(shared->bulbs, shared->bulbs + std::min(shared->size, kMostBytes));
        // Adding nothing comes after all that was read; a mere look could come before.
        if (before % 2 == 0 && shared->changes.fetch_add(0, std::memory_order_acq_rel) == before) return picture;
        platform::Sleep(1);
    }
    return std::nullopt;
}
