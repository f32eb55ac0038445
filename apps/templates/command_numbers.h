// What the template editor can be told to do, beside the standard commands.
#pragma once

namespace templates {

enum Command {
    kCopyTable = 32771,
    kEditField,
    kAddField,
    kInsertField,
    kInsertTemplate,
    kInsertFieldFile,
    kDelete = 32780,
    kFileDescription,
    kSelectAll,
    kInsertFile = 32784,  // the menu of both
};

}  // namespace templates
