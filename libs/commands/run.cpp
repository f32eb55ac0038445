/*
 * Carries out a parsed command by handing it to a Target. Most commands pass straight through,
 * while named positions and colors are looked up in the registry and broken into single commands,
 * and a configuration file is read and passed on as lines. The result is false as soon as anything
 * is missing or a part fails.
 */
#include "libs/commands/run.h"

#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/slow_folders.h"

namespace commands {

namespace {

// One of the commands that another stands for.
bool DoPart(const Command& whole, Id id, std::initializer_list<uint32_t> numbers, Target& target) {
    // The fault stays empty, so the part counts as valid, as Target::Do requires.
    Command part{.id = id, .server = whole.server, .sign = whole.sign};
    for (uint32_t number : numbers) part.arguments.push_back({std::to_string(number), static_cast<int32_t>(number)});
    return target.Do(part);
}

// All parts are done, also after one that failed.
bool SetNamedPosition(const Command& command, Target& target) {
    const std::string name = command.Text(0);
    RxViewableArea area;
    RxWindow window;
    // Both settings are fetched before anything is sent, so a name that has only one of them
    // changes nothing on the sign.
    if (!CLxRegistry::GetRxViewableArea(name, area) || !CLxRegistry::GetRxWindow(name, window)) return false;
    const bool hasArea = DoPart(command, Id::RxSetViewableArea, {area.top, area.left, area.height, area.width}, target);
    // For an area, the fields bottom and right are passed on as height and width.
    const Id setWindow = window.isArea ? Id::RxSetWindowArea : Id::RxSetWindow;
    // DoPart stands left of && so that the window is set even when the area failed.
    return DoPart(command, setWindow, {window.top, window.left, window.bottom, window.right}, target) && hasArea;
}

bool SetNamedColor(const Command& command, Target& target) {
    RxColorSettings colors;
    if (!CLxRegistry::GetRxColorSettings(command.Text(0), colors)) return false;
    bool result = DoPart(command, Id::RxSetContrast, {colors.contrast}, target);
    // Unlike &&, &= does not skip the call after an earlier failure.
    result &= DoPart(command, Id::RxSetBrightness, {colors.brightness}, target);
    result &= DoPart(command, Id::RxSetHue, {colors.hue}, target);
    result &= DoPart(command, Id::RxSetSaturation, {colors.saturation}, target);
    return result;
}

bool SendConfigFile(const Command& command, Target& target) {
    const auto read = [path = command.Text(0)] {
        platform::File file;
        std::string text;
        const bool isRead =
            file.Open(path, platform::Access::Read, platform::Share::Read) == 0 && platform::ReadWhole(file, text) == 0;
        return isRead ? text : "";
    };
    const std::string text = platform::ReadInTime(command.Text(0), read);
    // Covers a file that could not be opened or read as well as an empty one.
    if (text.empty()) return false;
    std::vector<std::string> lines;
    for (std::string_view line : platform::Split(text, "\r\n")) lines.push_back(std::string(line) + "\r\n");
    return target.SendToVideoUnit(command, lines);
}

}  // namespace

bool Run(const Command& command, Target& target) {
    if (!command.IsValid()) return false;
    switch (command.id) {
        case Id::RxSetNamedPosition:
            return SetNamedPosition(command, target);
        case Id::RxSetNamedColor:
            return SetNamedColor(command, target);
        case Id::RxSendConfigFile:
            return SendConfigFile(command, target);
        default:
            return target.Do(command);
    }
}

}  // namespace commands
