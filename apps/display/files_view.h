// The files that signs can play: a tree of services, signs, file servers and libraries, with the groups of signs below
// them, and beside it what lies in the selected library.
#pragma once

#include <QSplitter>
#include <functional>
#include <string>

#include "apps/display/selection.h"
#include "libs/commondlg/branch_tree.h"
#include "libs/facades/remote_service.h"
#include "platform/window/list_pages.h"
#include "platform/window/lists.h"
#include "platform/window/posted_calls.h"
#include "platform/window/window_timer.h"

namespace display {

class FilesView : public QSplitter {
public:
    enum Number { kTree = 1037, kFileList = 1039 };

    // What the operator has done.
    struct Hears {
        std::function<void()> placeChanged;
        std::function<void()> fileChanged;
        std::function<void()> fileOpened;
    };
    explicit FilesView(Hears hears);

    // Looks for the services anew. The place is selected at once, and stays so while its service is away.
    void ShowServices(const Selection& place);

    struct Place {          // as far as selected
        std::string group;  // see group_branches.h
        std::string service;
        std::string sign;
        std::string server;
        std::string library;
    };
    Place SelectedPlace() const;

    enum class Part { Services, AllGroups, Group };
    Part SelectedPart() const;
    void ReadGroups();  // after a change of them, or of those that are connected

    // An empty folder has no files. `file` is selected if it is there.
    void ShowFolder(const std::string& folder, FileType type, bool withDetails, const std::string& file);
    std::string File() const;  // without its extension; empty when none is selected
    const std::string& Folder() const { return m_folder; }
    std::string FilePath() const;

private:
    void MakeList(FileType type);
    void ShowFiles(std::vector<SignFile> files, const std::string& file);
    void FindServices();
    void LookForMissing();
    static std::vector<Branch> WithGroups(std::vector<Branch> services);

    const Hears m_hears;
    BranchTree* m_tree;
    platform::ListPages* m_pages = nullptr;
    platform::List<SignFile>* m_list = nullptr;
    FileType m_type = FileType::Sequence;
    std::string m_folder;
    platform::Topic m_reading{this};
    std::function<void()> m_lookAgain;  // in a folder that was empty, perhaps because its disk was away
    std::function<void()> m_showLate;   // what somebody is about to click must not move
    platform::WindowTimer m_late{[this] { m_showLate(); }};
    std::vector<std::string> m_services;  // that were configured when they were looked for
    int m_looks = 0;
    platform::WindowTimer m_missing{[this] { LookForMissing(); }};
    CLxCmnRemoteThread m_dialled;  // tells when services are reached by dialling, or no more
};

}  // namespace display
