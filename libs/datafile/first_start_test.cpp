/*
 * Runs the first start on an empty computer and on one whose data is already on a server, and
 * compares the registry and the disk afterwards.
 */
#include "libs/datafile/first_start.h"

#include <gmock/gmock.h>

#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"

namespace {

TEST(FirstStart, GivesAnEmptyComputerItsFoldersAndLeavesOthersAlone) {
    const struct {
        const char *chosen, *expected;
    } kCases[] = {{"", "C:\\Orvid\\Data"}, {"\\\\North\\Data", "\\\\North\\Data"}};
    for (const auto& [chosen, expected] : kCases) {
        const platform::TestRoot root;
        if (*chosen) CLxRegistry::SetFileLocations("C:\\Suite", chosen);
        // The second start must succeed as well and must not add the data folder to the servers
        // again.
        for (int start = 0; start < 2; ++start) EXPECT_TRUE(MakeSuiteFolders());
        std::string data;
        EXPECT_TRUE(CLxRegistry::GetDataPath(data));
        EXPECT_EQ(data, expected);
        // The default folder may appear only when nothing was chosen, which is when *chosen is the
        // terminating zero.
        EXPECT_EQ(platform::Exists("C:\\Orvid\\Data"), !*chosen);
        std::vector<std::string> servers;
        CLxRegistry::GetRegistryServers(servers);
        EXPECT_THAT(servers, testing::ElementsAre(expected));
    }
}

}  // namespace
