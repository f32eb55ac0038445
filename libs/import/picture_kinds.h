// Which files are offered as pictures, by how their names end. What a file holds decides whether it is one.
#pragma once

#include <span>
#include <string>
#include <string_view>

struct PictureKind {
    const char* title;       // ".JPG (JPEG)"
    std::string_view names;  // "*.jpg;*.jpeg"
};
std::span<const PictureKind> PictureKinds();

std::string PictureNames();  // of all kinds: "*.bmp;*.cmp;…"
bool IsPictureName(std::string_view path);
