// The window of LXCONVRT: a folder whose files a person marks, the folder of the sign that they are for, and how they
// will look there.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "apps/converter/adjust_dialog.h"
#include "apps/converter/engine/convert_engine.h"
#include "apps/converter/engine/source_files.h"
#include "apps/converter/source_preview.h"
#include "platform/window/lists.h"

namespace converter {

class CConvertDialog : public CLxCmnDialog {
public:
    enum Number {
        kConvert = 3,
        kSource = 1001,
        kBrowseSource,
        kDestination,
        kBrowseDestination,
        kAllProgress,
        kFileProgress,
        kSelectAll = 1014,
        kSelectNone,
        kSelectInvert,
        kFiles,
        kFileName,
        kStatus,
        kPreview = 1023,
        kAdjust,
        kCancelConvert = 1040,
        kCreateFolder = 1043,
        kForeign = 1044,
        kAbout = 1100,
    };

    CConvertDialog();
    ~CConvertDialog() override;

    void reject() override;  // asks first while files are converted
    void done(int result) override;

private:
    QLayout* MakeFiles();
    QLayout* MakeDestination();
    QLayout* MakeCommands();
    QWidget* MakeProgress();
    void AddHandlers();
    void SetShown(QWidget& pane, bool isShown);

    std::string Folder(int number) const;  // that stands in the field
    void SetFolder(int number, const std::string& folder);
    void KeepFolders() const;
    void OnBrowseSource();
    void OnBrowseDest();
    void FillFileList();
    void ShowForeign(const std::vector<std::string>& names);

    std::string FirstMarked() const;  // its path; empty when nothing is marked
    void SelectInvert();
    void UpdateButtons();

    // The first marked file as the sign will show it, wherever it is to be seen.
    bool IsSeen() const { return m_preview->isVisible() || m_adjust; }
    void HidePreview();
    void ShowSource();
    void PlaceArea();
    void KeepChoice();
    void OnAdjust();
    void BeginAdjusting();

    std::optional<SignSize> FindSign();  // that the destination is for; the person is told when there is none
    void OnConvert();
    bool HasDestination();
    void Begin(const ConvertOrder& order);
    void SetConverting(bool isConverting);
    void ShowProgress();

    CaptureChoice m_choice;  // for the picture on show
    CaptureArea m_placed;    // where it lies there; another one is a person's
    ConvertSettings m_settings;
    CAdjustDialog* m_adjust = nullptr;  // while it is open
    SourcePreview* m_preview;

    std::string m_listed;  // the folder that is, or will be, in the list
    platform::Topic m_listing{this};
    platform::WindowTimer m_typing{[this] { FillFileList(); }};
    platform::List<SourceFile>* m_files;

    std::shared_ptr<CConvertEngine> m_engine;  // while files are converted
    platform::WindowTimer m_watch{[this] { ShowProgress(); }};
    QWidget* m_progress;
};

}  // namespace converter
