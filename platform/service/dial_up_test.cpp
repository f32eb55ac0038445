#include "platform/service/dial_up.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include <gmock/gmock.h>

#include "platform/testing/test_root.h"

namespace {

using testing::HasSubstr;

TEST(DialUp, TellsTheDesktopAndSaysWhyItFailed) {
    platform::TestRoot root;
    const std::filesystem::path program = root.Folder() / "nmcli", told = root.Folder() / "told";
    std::ofstream(program) << "#!/bin/sh\nfor word; do echo \"$word\" >> " << told.string()
                           << "; done\ncase \"$4\" in Gone) exit 10;; Busy) exit 4;; esac\n";
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    const std::string path = std::getenv("PATH");
    setenv("PATH", (root.Folder().string() + ":" + path).c_str(), 1);
    EXPECT_EQ(platform::Dial("Phone to; Arena"), "");
    std::string words;
    std::getline(std::ifstream(told), words, '\0');
    EXPECT_EQ(words, "connection\nup\nid\nPhone to; Arena\n");
    EXPECT_THAT(platform::HangUp("Gone"), HasSubstr("no entry \"Gone\""));
    EXPECT_NE(platform::Dial("Busy"), "");
    setenv("PATH", path.c_str(), 1);
}

}  // namespace
