/*
 * Keeps the paths in numbered settings, File1 being the newest, and reads them anew at each use,
 * so the copies held by the menu's functions are never out of date. The menu is filled each time
 * it is about to open.
 */
#include "platform/window/recent_files.h"

#include "platform/base/text.h"
#include "platform/window/program.h"
#include "platform/window/qt_text.h"
#include "platform/window/standard_commands.h"

namespace platform {
namespace {

constexpr std::string_view kSection = "Recent File List";

}  // namespace

std::vector<std::string> RecentFiles::List() const {
    std::vector<std::string> files;
    for (int i = 1; i <= m_most; ++i) {
        std::string file = Profile().GetText(kSection, Format("File%d", i));
        if (!file.empty()) files.push_back(std::move(file));
    }
    return files;
}

void RecentFiles::Remember(const std::string& path) {
    std::vector<std::string> files = List();
    // A path that differs only in case counts as the same file and moves to the front.
    std::erase_if(files, [&](const std::string& file) { return EqualNoCase(file, path); });
    files.insert(files.begin(), path);
    // Cuts the list or fills it with empty texts. With room for 4 and 2 files, File3 and File4 are
    // written empty, and List() skips them.
    files.resize(static_cast<size_t>(m_most));
    for (int i = 1; const std::string& file : files) Profile().SetText(kSection, Format("File%d", i++), file);
}

void RecentFiles::AddTo(Commands& commands, std::function<void(const std::string& path)> open) const {
    const auto isAny = EnabledIf([files = *this] { return !files.List().empty(); });
    commands.Add({{.number = kRecentFiles, .run = [] {}, .update = isAny}});
    QMenu* menu = commands.MakeMenu(kRecentFiles);
    QObject::connect(menu, &QMenu::aboutToShow, menu, [files = *this, menu, open = std::move(open)] {
        menu->clear();
        for (int i = 1; const std::string& file : files.List()) {
            const QString text = ToQt(Format("&%d ", i++)) + CaptionOf(file);
            QObject::connect(menu->addAction(text), &QAction::triggered, menu, [open, file] { open(file); });
        }
    });
}

}  // namespace platform
