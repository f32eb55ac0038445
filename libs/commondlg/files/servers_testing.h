// A computer with two file servers and what lies on them, for tests of the dialogs that deal with files.
#pragma once

#include <QTest>
#include <QTreeWidget>
#include <string>
#include <string_view>
#include <vector>

#include <gtest/gtest.h>

#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/testing/test_root.h"
#include "platform/window/loop.h"
#include "platform/window/qt_text.h"

// The rows that lie openly before the person, deeper ones after more blanks.
inline std::vector<std::string> OpenRows(const QTreeWidgetItem& parent) {
    std::vector<std::string> texts;
    for (int i = 0; i < parent.childCount(); ++i) {
        texts.push_back(platform::FromQt(parent.child(i)->text(0)));
        // Children of a closed row are left out, however deep they go. Each return from a deeper
        // call adds two more blanks, so a library below a sign folder and a server starts with
        // four.
        if (!parent.child(i)->isExpanded()) continue;
        for (const std::string& text : OpenRows(*parent.child(i))) texts.push_back("  " + text);
    }
    return texts;
}

// Waits for them.
inline void SeesRows(const QTreeWidget& tree, const std::vector<std::string>& rows) {
    const QTreeWidgetItem& root = *tree.invisibleRootItem();
    // Waiting lets the event loop run, so answers and folders read in the background can still
    // arrive. The rows are read again for the message, which shows the last state and not the
    // first.
    EXPECT_TRUE(QTest::qWaitFor([&] { return OpenRows(root) == rows; })) << testing::PrintToString(OpenRows(root));
}

class ServersTest : public testing::Test {
protected:
    ServersTest() {
        for (const char* folder : {"C:\\Orvid", "C:\\North"}) EXPECT_EQ(platform::MakeFolder(folder), 0u);
        EXPECT_TRUE(CLxRegistry::SetRegistryServers("C:\\Orvid\nC:\\North\n"));
        const std::string sign = "16x80.Mono1.I.Sign\\";
        for (const char* file : {"Welcome", "Intro", "Exit 52 closed"})
            Write(sign + "Default.Lib\\" + file + ".SQX", 5000);
        Write(sign + "Default.Lib\\Week.SDX", 100);
        Write(sign + "Games.Lib\\Goal.SQX", 90000);
        Write("32x160.RGB16M.L.Sign\\Default.Lib\\Clip.AVI", 2'000'000);
        Write("Palette.Mono1.I.Sign\\Default.Lib\\Grays.SPX", 300);
        Write("Morning.SCX", 40);
    }

    ~ServersTest() override { platform::FinishWork(); }

    // On the first server, with the folders above it.
    static void Write(const std::string& name, size_t size) {
        // Makes the folders from the top down: "Games.Lib" can only be made once the sign folder
        // above it is there. Results are ignored, as earlier files have often made the same
        // folders; a real failure shows when the file is written. "Morning.SCX" has no backslash
        // and needs no folder.
        for (size_t end = name.find('\\'); end != name.npos; end = name.find('\\', end + 1)) {
            platform::MakeFolder("C:\\Orvid\\" + name.substr(0, end));
        }
        EXPECT_EQ(platform::WriteWhole("C:\\Orvid\\" + name, std::string(size, 'x')), 0u) << name;
    }

    static void AddSign(const std::string& name, uint32_t rows, uint32_t columns) {
        EXPECT_TRUE(CLxRegistry::SetSignConfig(name, {.rows = rows, .columns = columns}));
    }

    // Built before the constructor's body writes the files, and destroyed after the destructor's
    // body has called FinishWork.
    platform::TestRoot m_root;
};
