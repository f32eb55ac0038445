#include "libs/commondlg/pictures/picture_kinds.h"

#include <string>

std::vector<platform::FileQuestion::Filter> PictureFilters(std::vector<platform::FileQuestion::Filter> others) {
    std::string all;
    for (const auto& other : others) all += other.pattern + ";";
    all += "*.avi;*.bmp;*.cmp;*.dib;*.eps;*.jpg;*.mac;*.pcd;*.pct;*.pcx;*.png;*.psd;*.tga;*.tif;*.wpg";
    others.insert(others.begin(), {"(All Valid Files)", all});
    others.insert(others.end(), {
                                    {".AVI (Windows Audio Video)", "*.avi"},
                                    {".BMP (Bitmap Image)", "*.bmp"},
                                    {".CMP (Lead Compressed)", "*.cmp"},
                                    {".DIB (Device Independent Bitmap)", "*.dib"},
                                    {".EPS (Encapsulated PostScript)", "*.eps"},
                                    {".JPG (JPEG)", "*.jpg"},
                                    {".MAC (Macintosh)", "*.mac"},
                                    {".PCD (Photo CD)", "*.pcd"},
                                    {".PCT (Macintosh Picture)", "*.pct"},
                                    {".PCX (Raster Graphic)", "*.pcx"},
                                    {".PNG (Portable Network Graphics)", "*.png"},
                                    {".PSD (Photoshop)", "*.psd"},
                                    {".TGA (Targa)", "*.tga"},
                                    {".TIF (Tagged Image File)", "*.tif"},
                                    {".WPG (Word Perfect Graphics)", "*.wpg"},
                                });
    return others;
}
