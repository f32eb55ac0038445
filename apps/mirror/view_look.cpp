#include "apps/mirror/view_look.h"

#include <QApplication>

#include "platform/base/text.h"
#include "platform/window/program.h"
#include "platform/window/qt_text.h"
#include "platform/window/stored_color.h"

namespace mirror {

using platform::Profile;

namespace {

constexpr char kSettings[] = "Settings";
constexpr int kPresetHeight = -11;

}  // namespace

bool ViewLook::IsPreset() const {
    return platform::EqualNoCase(face, "<Default>");
}

QFont ViewLook::Font() const {
    QFont font = QApplication::font();
    if (IsPreset()) return font;
    font.setFamily(platform::ToQt(face));
    font.setPointSizeF(std::abs(height) * 72.0 / 96);
    font.setBold(isBold);
    font.setItalic(isItalic);
    return font;
}

void ViewLook::Load() {
    const auto number = [this](const char* name, int preset) {
        return Profile().GetNumber(kSettings, std::string(prefix) + name, preset);
    };
    face = Profile().GetText(kSettings, std::string(prefix) + "_FONT_NAME", "<Default>");
    height = number("_FONT_SIZE", kPresetHeight);
    isBold = number("_FONT_BOLD", 0) > 0;
    isItalic = number("_FONT_ITALIC", 0) != 0;
    background = number("_BG_COLOR", 0xFFFFFF);
    foreground = number("_FG_COLOR", 0);
}

void ViewLook::Save() const {
    const auto set = [this](const char* name, int value) {
        Profile().SetNumber(kSettings, std::string(prefix) + name, value);
    };
    Profile().SetText(kSettings, std::string(prefix) + "_FONT_NAME", face);
    set("_FONT_SIZE", IsPreset() ? kPresetHeight : height);
    set("_FONT_BOLD", isBold && !IsPreset());
    set("_BG_COLOR", background);
    set("_FG_COLOR", foreground);
}

void ViewLook::ApplyTo(QWidget& view) const {
    view.setFont(Font());
    QPalette palette = QApplication::palette(&view);
    if (background != 0xFFFFFF || foreground != 0) {  // black on white is whatever the desktop has for texts
        palette.setColor(QPalette::Base, platform::FromStoredColor(static_cast<uint32_t>(background)));
        palette.setColor(QPalette::Text, platform::FromStoredColor(static_cast<uint32_t>(foreground)));
    }
    view.setPalette(palette);
}

}  // namespace mirror
