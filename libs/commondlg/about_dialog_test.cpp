#include "libs/commondlg/about_dialog.h"

#include <QApplication>
#include <QLabel>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include <gmock/gmock.h>

#include "libs/commondlg/link_static.h"
#include "platform/store/settings.h"
#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

using namespace platform;

namespace {

std::string TextOf(const QWidget& window, int number) {
    return FromQt(Control<QLabel>(window, number)->text());
}

// A desktop that notes what it is asked to open in a file, and gives this result.
class FakeDesktop {
public:
    FakeDesktop(const std::filesystem::path& folder, int result)
        : m_opened(folder / "opened"), m_path(std::getenv("PATH")) {
        // The stream writes the path in double quotes, so the shell takes it as one word even with
        // spaces in it. printf adds no line end and leaves the argument as it came.
        std::ofstream(folder / "xdg-open")
            << "#!/bin/sh\nprintf %s \"$1\" > " << m_opened << "\nexit " << result << "\n";
        std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
        // The folder goes first, so this xdg-open is found before a real one; the old PATH stays
        // behind it for the other programs.
        setenv("PATH", (folder.string() + ":" + m_path).c_str(), 1);
    }
    ~FakeDesktop() { setenv("PATH", m_path.c_str(), 1); }

    std::string Opened() const {
        std::string text;
        std::getline(std::ifstream(m_opened), text);
        return text;
    }

private:
    std::filesystem::path m_opened;
    std::string m_path;
};

// Tests the condition before it waits, so one that already holds returns at once. There is no time
// limit: a condition that never comes true hangs the test.
template <class Condition>
void RunUntil(Condition condition) {
    while (!condition()) QApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

TEST(AboutBox, TellsAboutTheProgramItsMakerAndTheComputer) {
    TestRoot root;
    auto maker = *SettingsKey::Create(Hive::Machine, std::string(kProductKey) + "\\About");
    maker.SetText("Address", "Tavrion\n1 Main Street");
    maker.SetText("Legal Notice", "All rights reserved.");
    maker.SetText("Sales Mail", "mailto:sales@tavrion.example");
    maker.SetText("Web Page", "https://tavrion.example/");

    CLxCmnDlgAbout about("Orvid Shell", 5, 0x10, "Beta");
    EXPECT_EQ(FromQt(about.windowTitle()), "About Orvid Shell");
    EXPECT_EQ(TextOf(about, 1100), " 5.10");
    EXPECT_THAT(TextOf(about, 1026), testing::MatchesRegex("[0-9]+ KB"));
    EXPECT_THAT(TextOf(about, 1027), testing::MatchesRegex("[0-9]+ KB Free on C:"));
    EXPECT_EQ(about.Control<CLxCmnLinkStatic>(1278)->GetLinkTarget(), "mailto:sales@tavrion.example");
    // "Support Mail" was not set above, so its control was not made at all.
    EXPECT_FALSE(FindControl(about, 1279)) << "a link without a target";
    SavePicture(about, "about");
}

TEST(Link, OpensWithTheDesktop) {
    TestRoot root;
    FakeDesktop desktop(root.Folder(), 0);
    CLxCmnLinkStatic link;
    // The byte E9 has to arrive as the two UTF-8 bytes C3 A9 and the space as %20. That $(id)
    // arrives unchanged shows that no shell expanded it on the way.
    link.SetLinkTarget("https://tavrion.example/?q=caf\xE9 $(id)");
    link.Open();
    RunUntil([&] { return link.IsVisited(); });
    EXPECT_EQ(desktop.Opened(), "https://tavrion.example/?q=caf%C3%A9%20$(id)");
}

TEST(Link, SaysWhyItDoesNotOpen) {
    TestRoot root;
    FakeDesktop desktop(root.Folder(), 3);
    Answers answers;
    CLxCmnLinkStatic link;
    link.SetLinkTarget("gopher://tavrion.example/");
    link.Open();
    // The first message depends on the script's exit code 3, so events must run until it is there.
    // The other two targets are files, and their messages are expected without a further wait.
    RunUntil([&] { return !answers.Texts().empty(); });
    link.SetLinkTarget("C:\\Missing.txt");
    link.Open();
    link.SetLinkTarget("C:\\" + std::string(300, 'x'));
    link.Open();
    EXPECT_THAT(
        answers.Texts(),
        testing::ElementsAre(
            "Unable to open hyperlink:\n\nThere is no application associated\nwith the given filename extension.",
            "Unable to open hyperlink:\n\nThe specified file was not found.",
            "Unable to open hyperlink:\n\nUnknown Error (123) occurred."))
        << "the last one is no name";
    EXPECT_FALSE(link.IsVisited());
}

}  // namespace
