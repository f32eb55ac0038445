#include "apps/shell/config/config_files.h"

#include <QCheckBox>
#include <QRadioButton>

#include "apps/shell/config/config_report.h"
#include "apps/shell/text_report.h"
#include "common/version.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"

namespace shell {

using namespace platform;

void BackUpConfiguration() {
    const std::string key = CLxRegistry::BuildRegistryKey();
    std::string files;
    for (const auto& [hive, name] : {std::pair(Hive::Machine, "Machine"), std::pair(Hive::User, "User")}) {
        const std::string path = InDataFolder(Format("Lx_V%x_%x_%s.reg", kVersionMajor, kVersionMinor, name));
        if (!WriteText(path, ExportSettings(hive, key))) return;
        files += "\n" + path;
    }
    Ask({"The configuration has been saved to" + files, "", PromptIcon::Information});
}

void ReportConfiguration(QWidget* parent) {
    ReportTo destination = ReportTo::Printer;
    bool hasSystem = true;
    CLxCmnDialog dialog(139, "Orvid Configuration Report", parent);
    dialog.SetContents(Column({Group("Report Options:", Column({
                                                            Make<QRadioButton>(kToPrinter, "Send Report To Printer"),
                                                            Make<QRadioButton>(kToFile, "Send Report To File"),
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
    SendReport(parent, "LxConfig.Txt", "Orvid Configuration", std::move(lines), destination);
}

}  // namespace shell
