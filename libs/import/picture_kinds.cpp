/*
 * Derives both the joined list of patterns and the test of a path from one table, so a new kind
 * needs just a line there. The ending of a name decides; no file is opened.
 */
#include "libs/import/picture_kinds.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/files/path.h"

std::span<const PictureKind> PictureKinds() {
    // Static, because the span that is returned points into it after the call.
    static constexpr PictureKind kKinds[] = {
        {".BMP (Bitmap Image)", "*.bmp"},
        {".CMP (Lead Compressed)", "*.cmp"},
        {".DIB (Device Independent Bitmap)", "*.dib"},
        {".EPS (Encapsulated PostScript)", "*.eps"},
        {".GIF (Graphics Interchange Format)", "*.gif"},
        {".JPG (JPEG)", "*.jpg;*.jpeg"},
        {".MAC (Macintosh)", "*.mac"},
        {".PCD (Photo CD)", "*.pcd"},
        {".PCT (Macintosh Picture)", "*.pct"},
        {".PCX (Raster Graphic)", "*.pcx"},
        {".PNG (Portable Network Graphics)", "*.png"},
        {".PSD (Photoshop)", "*.psd"},
        {".TGA (Targa)", "*.tga"},
        {".TIF (Tagged Image File)", "*.tif;*.tiff"},
        {".WPG (Word Perfect Graphics)", "*.wpg"},
    };
    return kKinds;
}

std::string PictureNames() {
    std::string all;
    for (const PictureKind& kind : PictureKinds()) all.append(all.empty() ? "" : ";").append(kind.names);
    return all;
}

bool IsPictureName(std::string_view path) {
    // Gives the ending the form of the table: "Photo.JPEG" becomes "*.JPEG", which equals the
    // second pattern of "*.jpg;*.jpeg", as case does not count.
    const std::string name = "*" + std::string(platform::ExtensionOf(path));
    return std::ranges::any_of(PictureKinds(), [&](const PictureKind& kind) {
        const auto names = platform::Split(kind.names, ";");
        return std::ranges::any_of(names, [&](const auto& each) { return platform::EqualNoCase(each, name); });
    });
}
