/*
 * Saves the registry key of the program as a text file under a name that the person chooses, and
 * loads such a file back into the key. AskForName serves both ways, FileOf makes a path of the
 * name, and Tell shows how it went. Loading changes what is stored and not the settings that the
 * caller holds, so the caller has to read them again.
 */
#include "apps/calibration/named_settings.h"

#include <QComboBox>

#include "apps/calibration/commands.h"
#include "apps/calibration/settings.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"

namespace calibration {

using platform::EqualNoCase;
using platform::Hive;

namespace {

constexpr int kName = 1001;
constexpr std::string_view kPrefix = "LxCalEx_V5_10_", kExtension = ".reg";

// With "*" for a name this is the pattern by which AskForName finds the saved files.
std::string FileOf(const std::string& name) {
    return platform::Join(DataFolder(), std::string(kPrefix) + name + std::string(kExtension));
}

// Export, import and deletion all use this key, so a reset covers the same tree as a saved file.
std::string KeyPath() {
    return CLxRegistryKey::BuildRegistryKey("LxCalEx");
}

bool IsDefault(const std::string& name) {
    return EqualNoCase(name, kDefaultSettings) || EqualNoCase(name, "Default");
}

// `name` is what the box starts with and, through Bind, also what the person chose. The result is
// empty after Cancel.
std::string AskForName(QWidget* parent, const char* title, bool isSaving, std::string name) {
    CLxCmnDialog dialog(142, title, parent);
    auto* names = platform::Make<QComboBox>(kName);
    if (!isSaving) names->addItem(platform::ToQt(kDefaultSettings));
    for (const platform::FileInfo& file : platform::Find(FileOf("*"), platform::FindWhat::Files)) {
        // Cuts the name out from between prefix and extension: the 23 letters of
        // "LxCalEx_V5_10_Night.reg" less 14 and 4 leave the 5 of "Night".
        const std::string found =
            file.name.substr(kPrefix.size(), file.name.size() - kPrefix.size() - kExtension.size());
        // When loading, the list already has the default entry on top; when saving, the name is
        // reserved.
        if (!IsDefault(found)) names->addItem(platform::ToQt(found));
    }
    if (isSaving) platform::TakeTyped(*names);
    dialog.SetContents(platform::Column({platform::Form({{"&Name:", names}}), platform::Stretch()}));
    dialog.Check([&] {
        const std::string typed(platform::Trim(platform::FromQt(names->currentText())));
        if (typed.empty()) return dialog.Refuse(kName, "Must enter a valid setting name!");
        // Only a name to save becomes part of a new file name, so only that one has to pass the
        // checks below.
        if (!isSaving) return true;
        if (IsDefault(typed))
            return dialog.Refuse(kName,
                                 "The setting name \"Default\" is a reserved name.  Please enter a different "
                                 "setting name.");
        return platform::IsPlainFileName(typed) ||
               dialog.Refuse(kName, "A name cannot contain \\ / : * ? \" < > or |.");
    });
    dialog.Bind(kName, name);
    if (dialog.exec() != QDialog::Accepted) return {};
    return isSaving ? std::string(platform::Trim(name)) : name;
}

bool Tell(platform::Error error, const std::string& path, const char* done, const std::string& name) {
    if (error)
        platform::TellFailure(path, error);
    else
        platform::Ask({std::string("LxCalEx settings successfully ") + done + " \"" + name + "\".", "",
                       platform::PromptIcon::Information});
    return error == 0;
}

}  // namespace

std::string SaveNamedSettings(QWidget* parent) {
    const std::string name = AskForName(parent, "Save Settings", true, {}), path = FileOf(name);
    if (name.empty()) return {};
    // The export comes before the file is touched, so a refusal leaves an earlier file of that
    // name as it was.
    const auto settings = platform::ExportSettings(Hive::User, KeyPath());
    if (!settings) {
        platform::Ask(
            {platform::SettingsRefusal(Hive::User) + "\nNothing was saved.", "", platform::PromptIcon::Error});
        return {};
    }
    const platform::Error error = platform::WriteWhole(path, *settings);
    return Tell(error, path, "saved for", name) ? name : std::string();
}

// Whoever has no file with the default settings gets those that the program begins with.
std::string LoadNamedSettings(QWidget* parent, const std::string& current) {
    const std::string name = AskForName(parent, "Load Settings", false, current);
    if (name.empty()) return {};
    // "<Default>" has letters that a file name cannot have, so both spellings lead to the file of
    // "Default".
    const std::string path = FileOf(IsDefault(name) ? "Default" : name);
    std::string text;
    platform::Error error = platform::ReadWhole(path, text);
    if (error == 0) {
        error = platform::ImportSettings(Hive::User, KeyPath(), text);
    } else if (IsDefault(name) && platform::IsMissing(error)) {
        // Only a missing default file leads here; after another failure to read, the stored
        // settings stay and the person is told. Without a key there is nothing to delete, which
        // counts as success.
        auto key = platform::SettingsKey::Open(Hive::User, KeyPath());
        error = key ? key->DeleteTree() : 0;
        HotKeys keys("LxCalEx", kCommands);
        SupplyKeys(keys);
    }
    return Tell(error, path, "loaded from", name) ? name : std::string();
}

}  // namespace calibration
