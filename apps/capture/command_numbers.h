// What the capture-file editor can be told to do, beside the standard commands.
#pragma once

namespace captureeditor {

enum Command {
    kEditTransmission = 32775,
    kAddTransmission,
    kInsertTransmission,
    kSelectAll,
    kFileDescription = 32781,
    kDeleteTransmission,
    kPorts = 32787,
    kStartService = 32789,
    kStopService,
    kAddActiveFile,
    kRemoveActiveFile,
    kCutRules,
    kCopyRules,
    kPasteRules,
    kCutCommands,
    kCopyCommands,
    kPasteCommands,
    kPrintToClipboard,
    kRefresh,
};

}  // namespace captureeditor
