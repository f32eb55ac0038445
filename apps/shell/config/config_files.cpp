/*
 * Saves the settings of the machine and of the user as two registry texts in the data folder,
 * takes such a text in again, and sends out a report of the configuration. A backup exports both
 * hives before it writes, and asks first when the former machine file holds signs that the new
 * text lacks. A restore checks rights, reads, asks and imports, in that order. What follows the
 * import, download files and the hints about the data folder and the cards, reads the settings
 * that were just taken in, so it can't move ahead of it.
 */
#include "apps/shell/config/config_files.h"

#include <QCheckBox>
#include <QRadioButton>
#include <algorithm>

#include "apps/shell/config/cards.h"
#include "apps/shell/config/config_page.h"
#include "apps/shell/config/config_report.h"
#include "apps/shell/config/config_sheet.h"
#include "apps/shell/config/download_files.h"
#include "apps/shell/text_report.h"
#include "common/version.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"

namespace shell {

using namespace platform;

namespace {

// A new computer lacks the signs whose backup came with the data folder.
std::string SignsThatWouldBeLost(const std::string& path, std::string_view text) {
    std::string former, signs;
    // A former backup that can't be read, or isn't there yet, has nothing to lose: the empty
    // result lets the caller write without a question.
    if (ReadWhole(path, former)) return signs;
    const std::string start = "[HKEY_LOCAL_MACHINE\\" + CLxRegistry::BuildRegistryKey("Signs", "");
    for (const std::string_view line : SplitLines(former)) {
        // Whole key headers are compared, brackets included, so North doesn't count as present
        // because of a sign North2.
        if (!line.starts_with(start) || !line.ends_with(']') || text.find(line) != text.npos) continue;
        const std::string_view name = line.substr(start.size(), line.size() - start.size() - 1);
        if (name.find('\\') == name.npos) signs.append("\n").append(name);
    }
    return signs;
}

// A computer that takes the place of another one has the settings of its cards, but not yet what they load.
void InstallDownloadFiles() {
    std::string programs;
    CLxRegistry::GetExePath(programs);
    for (const LocalSign& sign : LocalSigns()) InstallDownloadFile(sign.settings, programs);
}

// One that was added since the backup may have got the card of a sign that is back.
std::string SignsWithoutOwnCard() {
    std::string signs;
    for (const auto& [name, settings] : LocalSigns()) {
        const std::vector<std::string> free = FreeDevices(name);
        const auto isOthers = [&](const std::string& device) { return std::ranges::find(free, device) == free.end(); };
        // When Entrance and North both have \\.\Mavec_0, that card is missing from the free
        // devices of either, so both are named and the person decides which one is to go.
        if (std::ranges::any_of(DevicesOf(settings), isOthers)) signs += "\n" + name;
    }
    return signs.empty() ? signs : "\n\nThese signs have no card of their own. Delete those that are gone:" + signs;
}

// Schedules and signs name their files by the paths that these had on the former computer.
std::string MissingDataFolder() {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    return Exists(folder) ? "" : "\n\nThe data folder is missing. Copy it to\n" + folder;
}

}  // namespace

void BackUpConfiguration() {
    if (!DataFolderAnswers()) return;
    std::vector<std::pair<std::string, std::string>> files;
    // Both hives are exported before the first file is written. If the second export fails,
    // neither backup has been touched.
    for (const auto& [hive, name] : {std::pair(Hive::Machine, "Machine"), std::pair(Hive::User, "User")}) {
        const auto text = CLxRegistry::ExportConfiguration(hive);
        if (!text) {
            Ask({SettingsRefusal(hive) + "\nNothing was saved.", "", PromptIcon::Error});
            return;
        }
        // The version goes into the name in hexadecimal: 5 and 16 give Lx_V5_10_Machine.reg.
        files.emplace_back(InDataFolder(Format("Lx_V%x_%x_%s.reg", kVersionMajor, kVersionMinor, name)), *text);
    }
    // The machine comes first in the loop above, and signs are kept in its hive, so the front
    // entry is the one to compare with its former file.
    const auto& [machine, settings] = files.front();
    if (const std::string signs = SignsThatWouldBeLost(machine, settings);
        !signs.empty() &&
        !SaysYes(machine + " holds signs that this computer doesn't have:" + signs +
                     "\n\nA double click on that file, in a file manager, brings them back.\nReplace it without them?",
                 "Backup", PromptIcon::Warning, PromptAnswer::No))
        return;
    std::string saved;
    for (const auto& [path, text] : files) {
        if (!WriteText(path, text)) return;
        saved += "\n" + path;
    }
    Ask({"The configuration has been saved to" + saved, "", PromptIcon::Information});
}

void RestoreConfiguration(const std::string& path) {
    constexpr char kTitle[] = "Restore Configuration";
    if (!IsAdministrator()) return TellRights();
    std::string text;
    if (const Error error = ReadWhole(path, text)) {
        TellFailure(path, error, PromptIcon::Warning);
        return;
    }
    if (!SaysYes(
            "The settings in " + path + " will replace those that this computer has now.\nDo you wish to continue?",
            kTitle, PromptIcon::Question, PromptAnswer::No))
        return;
    const Error error = CLxRegistry::ImportConfiguration(text);
    switch (uint32_t{error}) {
        // The signs that were imported name the download files to install, so this waits until the
        // import has succeeded.
        case 0:
            InstallDownloadFiles();
            // Both additions are empty when there is nothing to tell, and otherwise begin with a
            // blank line of their own, so they can simply be appended.
            Ask({"The configuration has been restored from " + path + MissingDataFolder() + SignsWithoutOwnCard(),
                 kTitle, PromptIcon::Information});
            return OfferRestart(nullptr);
        case kErrorInvalidData:
            Ask({path + " is damaged, or holds no settings. Nothing was changed.", kTitle, PromptIcon::Warning});
            return;
        case kErrorAccessDenied:
            Ask({path + " holds more than settings of the suite. Nothing was changed.", kTitle, PromptIcon::Warning});
            return;
        default:
            TellFailure(path, error, PromptIcon::Warning);
    }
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

    // The reports are collected after the dialog was accepted, so cancelling costs no work, and
    // the bound variables hold the person's choice by now.
    std::vector<std::string> lines = ConfigurationReport();
    if (hasSystem) {
        lines.insert(lines.end(), 2, "");
        for (std::string& line : SystemReport()) lines.push_back(std::move(line));
    }
    SendReport(parent, "LxConfig.Txt", "Orvid Configuration", std::move(lines), destination);
}

}  // namespace shell
