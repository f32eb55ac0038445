// What tests of mirrors share.
#pragma once

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include <gtest/gtest.h>

#include "libs/mirror/worker.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"

namespace mirror {

// Leaves out MIRROR_BIDIRECTIONAL and the MIRROR_REG_ flags; a test that needs them adds them, as
// in kAll | MIRROR_BIDIRECTIONAL.
inline constexpr uint32_t kAll = MIRROR_ENABLED | MIRROR_RECURSIVE | MIRROR_COPY | MIRROR_DELETE;

inline CLxMirrorDef MirrorOf(const char* source, const char* destination, uint32_t flags = kAll) {
    CLxMirrorDef mirror;
    mirror.name = "Disk";
    mirror.flags = flags;
    mirror.source = source;
    mirror.destination = destination;
    mirror.extensions = "*";
    return mirror;
}

// A computer with two folders that may be mirrored. Its time is driven.
class MirrorTest : public testing::Test {
protected:
    // m_root is already built here, as members come before the body. The variable has to be set
    // before a test starts a worker, so that deleted files go to a trash inside the test's own
    // folder.
    MirrorTest() {
        setenv("XDG_DATA_HOME", (m_root.Folder() / "home").c_str(), 1);  // the trash
        for (const char* folder : {"C:\\From", "C:\\From\\Sub", "C:\\To"}) platform::MakeFolder(folder);
    }

    // May be called again in one test: the new worker is made before the assignment destroys the
    // former one. When Start() refuses, Run() is left out, but the worker stays in m_worker.
    void Start(const CLxMirrorDef& mirror) {
        m_worker = CLxMirrorWorker::Make(mirror, m_host);
        if (m_worker->Start()) m_worker->Run();
    }
    static CLxMirrorDef Disk(uint32_t flags, const char* extensions = "*") {
        CLxMirrorDef mirror = MirrorOf("C:\\From", "C:\\To\\", flags);
        mirror.extensions = extensions;
        return mirror;
    }

    // The time is in seconds of some hour that is over.
    static void Write(const std::string& path, std::string_view text, int time = 0) {
        // The text goes first, since writing would set a new time over the one chosen here.
        EXPECT_EQ(platform::WriteWhole(path, text), 0u) << path;
        EXPECT_EQ(platform::SetWriteTime(path, 0x01D0000000000000 + time * platform::kTicksPerSecond), 0u);
    }
    // All files with their contents, and empty folders.
    static std::string Tree(const std::string& folder) {
        // Sorted by name, so that the order of the listing does not matter. A folder with a file
        // "a" holding "1" and an empty folder "Sub" gives "Sub() a=1", as capitals sort first.
        std::string tree;
        auto entries = platform::Find(platform::Join(folder, "*.*"));
        std::ranges::sort(entries, {}, &platform::FileInfo::name);
        for (const platform::FileInfo& entry : entries) {
            std::string path = platform::Join(folder, entry.name), text;
            if (!entry.isFolder) platform::ReadWhole(path, text);
            tree += entry.name + (entry.isFolder ? "(" + Tree(path) + ")" : "=" + text) + " ";
        }
        // Drops the blank after the last entry. An empty folder gives an empty text, where nothing
        // is subtracted.
        return tree.substr(0, tree.size() - !tree.empty());
    }
    // Empties the log as well, so the next call gives only what was told since.
    std::vector<std::string> TakeLog() { return std::exchange(m_log, {}); }

    platform::TestRoot m_root;
    platform::DrivenClock m_clock;
    std::vector<std::string> m_log;
    bool m_toleratesFat = false;
    const MirrorHost m_host{
        .log = [this](const std::string& text,
                      LogKind kind) { m_log.push_back(std::to_string(static_cast<int>(kind)) + " " + text); },
        .usesFatTolerance = [this] { return m_toleratesFat; }};
    // Declared last and so destroyed first, while the host, the log, the clock and the folders
    // that it may use are still there.
    std::unique_ptr<CLxMirrorWorker> m_worker;
};

}  // namespace mirror
