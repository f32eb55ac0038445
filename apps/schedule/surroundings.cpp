/*
 * Gives a view one command that opens the property sheet for its selected sequence and, while the
 * sheet is open, closes it.
 */
#include "apps/schedule/surroundings.h"

#include "libs/commondlg/warn.h"

namespace schedule {

using namespace platform;

void Surroundings::HandleProperties(CommandTarget& view, std::function<std::string()> selected) {
    const auto run = [this, selected] {
        const std::string path = selected();
        if (path.empty()) {
            Warn("Must select a sequence file (.SQX) to show properties for!");
        } else {
            // An empty path closes the sheet.
            ShowProperties(ShowsProperties() ? "" : path);
        }
    };
    view.Handle(kProperties, run, CheckedIf([this] { return ShowsProperties(); }));
}

}  // namespace schedule
