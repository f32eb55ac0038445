/*
 * Behaves as a ring without room or content: puts and takes return false, a peek gives an empty
 * span and the count stays 0, whatever was called before.
 */
#include "services/sign/frame_ring.h"

void FrameRing::SetSize(size_t) {}
void FrameRing::Reset() {}
bool FrameRing::HasRingRoom(size_t) const {
    return false;
}
bool FrameRing::PutRingFrame(std::span<const std::byte>) {
    return false;
}
void FrameRing::SetFullyLoaded() {}
bool FrameRing::IsFullyLoaded() const {
    return false;
}
bool FrameRing::HasWrapped() const {
    return false;
}
std::span<const std::byte> FrameRing::PeekRingFrame(int) const {
    return {};
}
bool FrameRing::GetRingFrame() {
    return false;
}
uint32_t FrameRing::Count() const {
    return 0;
}
