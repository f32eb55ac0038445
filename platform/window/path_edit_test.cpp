/*
 * Checks what the path field makes of slashes, final separators, network paths and empty text,
 * pasted at once and typed key by key.
 */
#include "platform/window/path_edit.h"

#include <QTest>

#include <gtest/gtest.h>

#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/testing/test_root.h"
#include "platform/window/qt_text.h"

namespace platform {

namespace {

TEST(PathEdit, TakesWhatOtherProgramsShow) {
    TestRoot root;
    MakeFolder("C:\\Films");
    const std::string films = NativePath("C:\\Films")->string();
    const struct {
        std::string typed, shown;
    } cases[] = {
        {"C:\\Films", "C:\\Films"},
        {films, "C:\\Films"},
        {films + "/", "C:\\Films\\"},
        {"/home/anna/My films", "Z:\\home\\anna\\My films"},
        {"C:/Films/a.avi", "C:\\Films\\a.avi"},
        {"\\\\north\\data", "\\\\north\\data"},
        {"/", "Z:\\"},
        {"", ""},
    };
    for (const auto& c : cases) {
        PathEdit pasted, typed;
        pasted.insert(QString::fromStdString(c.typed));
        EXPECT_EQ(FromQt(pasted.text()), c.shown);
        // A path below the test folder maps to C: only as a whole. Typed, its first slash would at
        // once become "Z:\" and the rest be taken as a path below that.
        if (!c.typed.starts_with(films)) {
            QTest::keyClicks(&typed, QString::fromStdString(c.typed));
            EXPECT_EQ(FromQt(typed.text()), c.shown);
        }
    }
}

}  // namespace

}  // namespace platform
