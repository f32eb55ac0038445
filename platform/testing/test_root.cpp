/*
 * Points ORVID_ROOT to a fresh temporary folder and puts the former value back at the end.
 * ForgetRootFolder follows each change of the variable.
 */
#include "platform/testing/test_root.h"

#include <cstdlib>

#include "platform/base/root.h"
#include "platform/files/path.h"

namespace platform {

TestRoot::TestRoot() {
    if (const char* former = std::getenv("ORVID_ROOT")) m_former = former;
    std::string folder = (std::filesystem::temp_directory_path() / "orvid-XXXXXX").string();
    // Writes the real name over the X's in place, so the folder is named correctly from here on.
    if (!mkdtemp(folder.data())) std::abort();
    m_folder = folder;
    setenv("ORVID_ROOT", folder.c_str(), 1);
    ForgetRootFolder();
    SetMediaFolders({folder + "/media/"});  // whatever is plugged in here
}

TestRoot::~TestRoot() {
    // A variable that was set but empty is removed as well.
    if (m_former.empty())
        unsetenv("ORVID_ROOT");
    else
        setenv("ORVID_ROOT", m_former.c_str(), 1);
    ForgetRootFolder();
    // Takes the errors, so that the destructor does not throw.
    std::error_code ignored;
    std::filesystem::remove_all(m_folder, ignored);
}

}  // namespace platform
