// What a person can do with files, libraries and sign folders in the dialog that chooses files.
#pragma once

#include <QPointer>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/commondlg/files/file_clip.h"
#include "libs/commondlg/files/file_place.h"
#include "libs/commondlg/sequences/properties_sheet.h"
#include "platform/service/other_program.h"
#include "platform/window/commands.h"

enum FileCommand {
    kFileProperties = 1079,
    kCreateLibrary = 30000,
    kFileCut = 32772,
    kFileCopy = 32773,
    kFilePaste = 32774,
    kFileRename = 32775,
    kFileDelete = 32776,
    kRemoveLibrary = 32778,
    kCreateSignFolder = 32779,
    kFilePrint = 32780,
    kFileListPrint = 32781,
    kFilePreview = 32800,
};

// With all questions and messages.
void DeleteFiles(QWidget* parent, const std::vector<std::string>& paths);

// What the commands are about, and how the window shows what they have done.
class FileWindow {
public:
    virtual ~FileWindow() = default;

    virtual FilePlace Place() const = 0;                         // the folder, and the extension of its files
    virtual std::vector<std::string> SelectedFiles() const = 0;  // names without extension
    virtual std::vector<std::string> AllFiles() const = 0;
    virtual void EditName() = 0;
    virtual void ShowName(std::string_view name) = 0;      // as that of the chosen file
    virtual void ShowFilesList() = 0;                      // the files have changed
    virtual void ShowFolders(const FilePlace& place) = 0;  // the folders have, too
};

class FileCommands {
public:
    FileCommands(QWidget& dialog, FileWindow& window, platform::Commands& commands);

    void AddTo(QWidget& menu);

    void SelectionChanged();  // open properties follow it
    bool Rename(const std::string& from, const std::string& to);
    void Close();  // asks what is to become of changed properties

private:
    std::string Path(const std::string& name) const;
    std::vector<std::string> SelectedPaths() const;
    bool HasOne(std::string_view extension) const;

    void Copy(bool isCut);
    void PasteHere();
    void Delete();
    void CreateLibrary();
    void RemoveLibrary();
    void CreateSignFolder();
    void PrintList();
    void Preview();
    void ShowProperties();

    QWidget& m_dialog;
    FileWindow& m_window;
    platform::Commands& m_commands;
    FileClip m_clip;
    platform::OtherProgram m_previewer;
    QPointer<CLxCmnDlgFileProp> m_properties;
};
