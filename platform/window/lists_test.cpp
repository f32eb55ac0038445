#include "platform/window/lists.h"

#include <memory>

#include <gtest/gtest.h>

namespace platform {
namespace {

struct Sign {
    std::string name;
    int rows = 0;
};

TEST(Lists, RowsKeepTheirRecordsWhereverTheySortTo) {
    std::unique_ptr<QTreeWidget> list(MakeList(1033, {"Sign", "Rows"}));
    AddRow(*list, {"South", "16"}, Sign{"South", 16});
    AddRow(*list, {"North", "32"}, Sign{"North", 32});
    EXPECT_EQ(RecordOf<Sign>(*list->topLevelItem(0)).rows, 32);
    EXPECT_FALSE(OnlySelected(*list));
    list->setCurrentItem(list->topLevelItem(1));
    EXPECT_EQ(RecordOf<Sign>(*OnlySelected(*list)).name, "South");
}

}  // namespace
}  // namespace platform
