// The settings of one page: what kind it is, how many cells it has, and which sign or data they are for.
#pragma once

#include <string>
#include <vector>

#include "apps/display/display_pages.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/facades/sign_calls.h"
#include "platform/window/posted_calls.h"

namespace display {

inline constexpr char kPageOfOthers[] = "The page has been changed elsewhere. It is shown as it is now.";

class CLxDsplyDlgEditPage : public CLxCmnDialog {
public:
    // Saving puts the page into that place of the group, from 0.
    CLxDsplyDlgEditPage(std::string group, int place, const std::string& name, bool isNew, QWidget* parent = nullptr);

    bool IsSaved() const { return m_isSaved; }

    void accept() override;
    void reject() override;  // asks what is to become of changes

private:
    struct Settings {
        std::string service;
        std::string sign;
        int type = 0;  // of kPageTypeNames
        int rows = 0;
        int columns = 0;
        std::string interface;
        int port = 0;

        bool operator==(const Settings&) const = default;
    };

    // What saving replaces.
    struct Stored {
        std::string place;  // the page that has it
        Settings settings;  // of this page

        bool operator==(const Stored&) const = default;
    };

    static Settings SettingsOf(const CLxFileDCPage& file);
    Stored ReadStored() const;
    Settings Shown() const;
    void ShowType();
    void FillSigns();
    bool CheckCellCount();
    void Save(const SignSetup* sign);
    void StopWaiting();
    bool MayClearCells();
    bool NeedsOtherCells(const SignSetup* sign) const;

    const std::string m_group;
    const int m_place;
    DisplayPage m_page;
    const bool m_isNew;
    bool m_isSaved = false;
    Settings m_loaded;
    Stored m_stored;
    SignSetup m_loadedSign;  // as its service has it; without an answer, as the page was made for it
    Settings m_settings;
    Settings m_untouched;           // what the dialog shows as long as nobody changes it
    platform::Topic m_setup{this};  // of the page's sign, with which it is saved
    bool m_isSaving = false;        // as soon as that is known
};

}  // namespace display
