// A computer on which the sign service is installed, and the remote and the group service, which need it. All of them
// do nothing.
#pragma once

#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include <gtest/gtest.h>

#include "libs/commondlg/signs/switch_service.h"
#include "platform/service/service_manager.h"
#include "platform/testing/test_root.h"

class ServicesTest : public testing::Test {
protected:
    ServicesTest() {
        const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "platform_service_testee";
        const std::vector<std::string> onSign = {"LxSign"};
        for (const auto& [name, needs] :
             {std::pair("LxSign", std::vector<std::string>()), {"LxRemote", onSign}, {"LxGroup", onSign}}) {
            const std::string own = root.Folder() / name;  // services are known by the names of their programs
            std::filesystem::create_symlink(program, own);
            platform::ServiceManager::Install({name, std::string("Orvid ") + name, own, needs});
        }
    }
    ~ServicesTest() override { StopServiceWithDependents("LxSign"); }

    platform::TestRoot root;
};
