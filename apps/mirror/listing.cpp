/*
 * Turns the mirrors of a file into lines of text: the path first, then a block for each slot that
 * has a name. AddMirror writes the fields both types share, then those of a disk or a registry
 * mirror. The lines are only collected here, in the order of the slots.
 */
#include "apps/mirror/listing.h"

namespace mirror {

namespace {

void AddMirror(const CLxMirrorDef& mirror, std::vector<std::string>& lines) {
    // Labels are 20 characters wide with their colon and blanks, so that the texts stand in one
    // column.
    const auto add = [&](const char* label, const std::string& text) { lines.push_back(std::string(label) + text); };
    const auto flag = [&](const char* label, MirrorFlags one) { add(label, mirror.Has(one) ? "TRUE" : "FALSE"); };
    const bool isDisk = mirror.type == MirrorType::Disk;
    lines.insert(lines.end(), {std::string(125, '-'), ""});
    add("MIRROR NAME      :  ", mirror.name);
    add("MIRROR TYPE      :  ", isDisk ? "DISK" : "REGISTRY");
    flag("ENABLED          :  ", MIRROR_ENABLED);
    flag("RECURSIVE        :  ", MIRROR_RECURSIVE);
    if (isDisk) {
        flag("BIDIRECTIONAL    :  ", MIRROR_BIDIRECTIONAL);
        add("SOURCE           :  ", mirror.source);
        add("DESTINATION      :  ", mirror.destination);
        // An empty label with an empty text makes a blank line.
        add("", "");
        add("FILE EXTENSIONS  :  ", mirror.extensions);
        add("", "");
        flag("COPY TO DEST     :  ", MIRROR_COPY);
        flag("DELETE FROM DEST :  ", MIRROR_DELETE);
        flag("DELETE READ-ONLY :  ", MIRROR_DELETE_READONLY);
    } else {
        add("", "");
        add("SOURCE MACHINE   :  ", MachineName(mirror.sourceMachine));
        add("SOURCE ROOT KEY  :  ", RootKeyName(mirror.sourceRoot));
        add("SOURCE           :  ", mirror.source);
        add("", "");
        add("DEST MACHINE     :  ", MachineName(mirror.destinationMachine));
        add("DEST ROOT KEY    :  ", RootKeyName(mirror.destinationRoot));
        add("DESTINATION      :  ", mirror.destination);
        add("", "");
        flag("MIRROR STRINGS   :  ", MIRROR_REG_STRINGS);
        flag("MIRROR DWORDS    :  ", MIRROR_REG_DWORDS);
        flag("MIRROR BINARY    :  ", MIRROR_REG_BINARY);
        // Only the first name stands beside the label, later ones below it: names A and B give
        // "MIRROR VALUES    :  A" and then 20 blanks and "B".
        std::string label = "MIRROR VALUES    :  ";
        if (mirror.valueNames.empty()) lines.push_back(label + "(none)");
        for (const std::string& name : mirror.valueNames) {
            lines.push_back(label + name);
            label = std::string(20, ' ');
        }
    }
    // Sets the next mirror apart.
    lines.insert(lines.end(), 3, "");
}

}  // namespace

std::vector<std::string> Listing(const std::string& path, const Mirrors& mirrors) {
    std::vector<std::string> lines = {path, "", ""};
    for (const CLxMirrorDef& mirror : mirrors.Slots())
        if (!mirror.name.empty()) AddMirror(mirror, lines);
    return lines;
}

}  // namespace mirror
