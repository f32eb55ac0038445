/*
 * Converts pixels in place from the colours of an embedded profile to sRGB, with Little CMS.
 */
#include "platform/picture/color_profile.h"

#include <memory>

#include <lcms2.h>

namespace platform {
namespace {

struct Free {
    void operator()(void* profile) const { cmsCloseProfile(profile); }
};
using Profile = std::unique_ptr<void, Free>;

struct FreeTransform {
    void operator()(void* transform) const { cmsDeleteTransform(transform); }
};
using Transform = std::unique_ptr<void, FreeTransform>;

}  // namespace

void MixByProfile(const Pixels& pixels, std::span<const unsigned char> profile) {
    const Profile from(cmsOpenProfileFromMem(profile.data(), static_cast<cmsUInt32Number>(profile.size())));
    // The transform below reads three channels as blue, green and red, so a profile for any other
    // colour space cannot be used with it.
    if (!from || cmsGetColorSpace(from.get()) != cmsSigRgbData) return;
    const Profile to(cmsCreate_sRGBProfile());
    // What is dark stays dark.
    const Transform mix(cmsCreateTransform(from.get(), TYPE_BGR_8, to.get(), TYPE_BGR_8, INTENT_RELATIVE_COLORIMETRIC,
                                           cmsFLAGS_BLACKPOINTCOMPENSATION));
    if (!mix) return;
    // Source and target may be the same row because both formats take three bytes a pixel.
    for (int y = 0; y < pixels.height; ++y)
        cmsDoTransform(mix.get(), pixels.Row(y), pixels.Row(y), static_cast<cmsUInt32Number>(pixels.width));
}

}  // namespace platform
