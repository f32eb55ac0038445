#include "apps/shell/config/config_files.h"

#include <QCheckBox>
#include <QRadioButton>

#include "apps/shell/config/config_report.h"
#include "common/version.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/window/printing.h"

namespace shell {

using namespace platform;

namespace {

// False after a message.
bool Write(const std::string& path, std::string_view text) {
    const Error error = WriteWhole(path, text);
    if (error) Ask({path + "\n" + ErrorText(error), "", PromptIcon::Error});
    return error == 0;
}

std::string InDataFolder(std::string_view name) {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    return Join(folder, name);
}

enum class Destination { Printer, File, View };

}  // namespace

void BackUpConfiguration() {
    const std::string key = CLxRegistry::BuildRegistryKey();
    std::string files;
    for (const auto& [hive, name] : {std::pair(Hive::Machine, "Machine"), std::pair(Hive::User, "User")}) {
        const std::string path = InDataFolder(Format("Lx_V%x_%x_%s.reg", kVersionMajor, kVersionMinor, name));
        if (!Write(path, ExportSettings(hive, key))) return;
        files += "\n" + path;
    }
    Ask({"The configuration has been saved to" + files, "", PromptIcon::Information});
}

void ReportConfiguration(QWidget* parent) {
    Destination destination = Destination::Printer;
    bool hasSystem = true;
    CLxCmnDialog dialog(139, "Orvid Configuration Report", parent);
    dialog.SetContents(Column({Group("Report Options:", Column({
                                                            Make<QRadioButton>(kToPrinter, "Send Report To &Printer"),
                                                            Make<QRadioButton>(kToFile, "Send Report To &File"),
                                                            Make<QRadioButton>(kToView, "&View Report"),
                                                        })),
                               Make<QCheckBox>(kWithSystem, "Include &System Diagnostics Report"), Stretch()}));
    dialog.BindChoice({kToPrinter, kToFile, kToView}, destination);
    dialog.Bind(kWithSystem, hasSystem);
    if (dialog.exec() != QDialog::Accepted) return;

    std::vector<std::string> lines = ConfigurationReport();
    if (hasSystem) {
        lines.insert(lines.end(), 2, "");
        for (std::string& line : SystemReport()) lines.push_back(std::move(line));
    }
    std::string text;
    for (const std::string& line : lines) text += line + "\r\n";
    const std::string path = InDataFolder("LxConfig.Txt");
    if (!Write(path, text)) return;
    switch (destination) {
        case Destination::Printer:
            Print(parent, TextPages("Orvid Configuration", std::move(lines)));
            break;
        case Destination::File:
            Ask({"Report has been sent to " + path, "", PromptIcon::Information});
            break;
        case Destination::View:
            ShowPrintPreview(parent, TextPages("Orvid Configuration", std::move(lines)));
            break;
    }
}

}  // namespace shell
