#include "libs/commondlg/signs/switch_service.h"

#include <string>

#include "platform/service/service_manager.h"
#include "platform/window/progress.h"

bool SwitchService(QWidget* window, std::string_view name, bool (*change)(std::string_view name)) {
    const std::string title = platform::ServiceManager::DisplayName(name);
    const auto work = [title, change, service = std::string(name)](platform::Progress& progress) {
        progress.Report(0, 0, title);
        return change(service);
    };
    return platform::RunWithProgress(window, title, work).value_or(false);
}
