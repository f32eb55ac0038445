// The fonts and colours of the list and of the log, which the person chooses.
#pragma once

#include <QAbstractItemView>

namespace mirror {

struct ViewLook {
    const char* prefix;  // of its entries in the settings: "MIRROR_FONT_NAME"

    std::string face = "<Default>";
    int height = -11;  // in pixels at 96 to the inch
    bool isBold = false;
    bool isItalic = false;
    int background = 0xFFFFFF;  // as in platform/window/stored_color.h
    int foreground = 0;

    bool IsPreset() const;  // then it is the desktop's
    QFont Font() const;
    void Load();
    void Save() const;
    void ApplyTo(QWidget& view) const;
};

inline constexpr char kListLook[] = "MIRROR";
inline constexpr char kLogLook[] = "OUTPUT";

}  // namespace mirror
