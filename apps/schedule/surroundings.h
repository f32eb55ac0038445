// The commands of the schedule editor, and what its views ask of the window around them.
#pragma once

#include <functional>
#include <string>

#include "platform/window/commands.h"

namespace schedule {

enum Command {
    kEditItem = 32772,
    kVerifyTree = 32773,
    kPreferences = 32775,
    kAddItem = 32777,
    kInsertItem = 32778,
    kDelete = 32779,
    kHelpBar = 32782,
    kProperties = 32784,
    kFillDown = 32785,
    kFillUp = 32786,
    kSelectAll = 32789,
    kFindReplace = 32790,
};

class Surroundings {
public:
    virtual platform::Commands& GetCommands() = 0;
    virtual void Describe(const std::string& event) = 0;  // in the help bar

    // The properties of a sequence, in a sheet that stays open. Without one it closes.
    virtual bool ShowsProperties() const = 0;
    virtual void ShowProperties(const std::string& path) = 0;

    // The command that opens and closes the sheet, for a view that tells which sequence is selected.
    void HandleProperties(platform::CommandTarget& view, std::function<std::string()> selected);

protected:
    ~Surroundings() = default;
};

}  // namespace schedule
