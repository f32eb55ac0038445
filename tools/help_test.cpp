// Holds the pages of the help against the programs: whatever a dialog asks for is there, under the names that its
// controls have, and every link and picture leads somewhere.
#include <QCoreApplication>
#include <QDir>
#include <QDirIterator>
#include <QRegularExpression>
#include <QUrl>
#include <set>

#include <gtest/gtest.h>

#include "platform/window/help_page.h"

namespace platform {
namespace {

// ORVID_SOURCES has to be a string literal, because QStringLiteral takes nothing else. The paths
// in these tests all start from this folder.
const QDir kRoot(QStringLiteral(ORVID_SOURCES));

QString Read(const QString& path) {
    QFile file(path);
    // A file that doesn't open fails the test but doesn't end it: it reads as empty text, and the
    // run goes on to the other files.
    EXPECT_TRUE(file.open(QIODevice::ReadOnly)) << path.toStdString();
    return QString::fromUtf8(file.readAll());
}

// The sources below the folder, without tests, one after another.
QString Sources(const QString& folder) {
    QString text;
    QDirIterator files(kRoot.filePath(folder), {QStringLiteral("*.cpp"), QStringLiteral("*.h")}, QDir::Files,
                       QDirIterator::Subdirectories);
    // next() moves on and returns the path, and filePath() then names that same file. Tests are
    // left out so that a number or a label found only there counts for nothing.
    while (files.hasNext())
        if (!files.next().endsWith(QStringLiteral("_test.cpp"))) text += Read(files.filePath());
    return text;
}

// The form needs a group, since only the first one is kept. Matches that are alike fall together,
// and a match in which the group took no part adds an empty string.
std::set<QString> Found(const QString& text, const char* form) {
    std::set<QString> found;
    for (const auto& match : QRegularExpression(QString::fromUtf8(form)).globalMatch(text))
        found.insert(match.captured(1));
    return found;
}

// The pages for each folder: those of its programs, or of the libraries whose dialogs programs share.
std::map<QString, QStringList> PagesOfFolders() {
    // The search below covers only "apps", so the page for "libs" has to be entered by hand.
    std::map<QString, QStringList> pages = {{QStringLiteral("libs"), {QStringLiteral("Dialogs")}}};
    QDirIterator lists(kRoot.filePath(QStringLiteral("apps")), {QStringLiteral("CMakeLists.txt")}, QDir::Files,
                       QDirIterator::Subdirectories);
    while (lists.hasNext()) {
        // next() has to come before fileInfo(), which speaks of the file that next() has reached.
        const QString text = Read(lists.next());
        // One list may declare several programs, and their pages then stand under the same folder.
        // A list without a match adds no folder at all.
        for (const QString& program : Found(text, "orvid_program\\((\\w+) WINDOWS TITLE"))
            pages[kRoot.relativeFilePath(lists.fileInfo().path())] += program;
    }
    return pages;
}

TEST(Help, TellsOfEveryDialog) {
    const HelpPages pages = ReadHelpPages(kRoot.filePath(QStringLiteral("help")));
    const auto folders = PagesOfFolders();
    // Without this, a form that no longer fits the lists would leave next to nothing to check, and
    // the test would pass.
    ASSERT_GT(folders.size(), 10u);
    for (const auto& [folder, names] : folders) {
        // Zero counts as told from the start. The sections of all pages of a folder go into this
        // one set, so with two programs in a folder it is enough that either page tells of a
        // dialog.
        std::set<int> told = {0};
        for (const QString& name : names) {
            const auto page = pages.find(name);
            EXPECT_TRUE(page != pages.end()) << "There is no help/" << name.toStdString() << ".md";
            if (page == pages.end()) continue;
            for (const HelpSection& section : page->second.sections)
                told.insert(section.dialogs.begin(), section.dialogs.end());
        }
        // "CLxCmnDialog(130, ", "new Page(136)", or what a dialog says otherwise
        for (const QString& number : Found(Sources(folder),
                                           "(?:(?:Dialog|DllBase|Sheet|Page|sheet|dialog)\\(|"
                                           "HelpNumber\\(\\) const override \\{ return )(\\d+)[,);]"))
            EXPECT_TRUE(told.contains(number.toInt()))
                << "The help doesn't tell of " << number.toStdString() << " in " << folder.toStdString();
    }
}

// By their names a person finds them in the window.
TEST(Help, NamesControlsAsTheyAreNamed) {
    // Turns the map round, from folder with pages to page with folder, because the loop below
    // starts from the pages.
    std::map<QString, QString> folders;
    for (const auto& [folder, names] : PagesOfFolders())
        for (const QString& name : names) folders[name] = folder;
    const QString shared = Sources(QStringLiteral("libs")) + Sources(QStringLiteral("platform/window")) +
                           Sources(QStringLiteral("common"));
    for (const auto& [name, page] : ReadHelpPages(kRoot.filePath(QStringLiteral("help")))) {
        const auto folder = folders.find(name);
        // A page that belongs to no folder gets no sources and so no labels, and then every
        // command or control that it names fails.
        const QString sources = folder == folders.end() ? QString() : Sources(folder->second) + shared;
        // The first half of the form takes a quote in single quotes out of the way. Otherwise, in
        // '"', "Open" a text would begin at the lone quote and end before Open, and Open would be
        // lost.
        std::set<QString> labels;
        // No text goes beyond its line, and a quote that stands for itself begins none.
        for (const QString& text : Found(sources, "'\"'|\"((?:[^\"\\\\\n]|\\\\.)*)\"")) labels.insert(PlainLabel(text));
        // Only bold text right after "> " counts as a command: of "**File** > **Open**" this
        // checks Open, not File. Both sides go through PlainLabel, so that they compare in the
        // same form.
        for (const QString& command : Found(page.text, "> \\*\\*([^*]+)\\*\\*"))
            EXPECT_TRUE(labels.contains(PlainLabel(command))) << name.toStdString() << ".md: " << command.toStdString();
        for (const HelpSection& section : page.sections) {
            for (const auto& [label, sentence] : section.controls)
                EXPECT_TRUE(labels.contains(label))
                    << name.toStdString() << ".md, " << section.title.toStdString() << ": " << label.toStdString();
        }
    }
}

TEST(Help, LeadsSomewhereWithEveryLink) {
    const QDir folder(kRoot.filePath(QStringLiteral("help")));
    const HelpPages pages = ReadHelpPages(folder.path());
    std::set<QString> pictures;
    for (const auto& [name, page] : pages) {
        std::set<QString> anchors;
        // insert() reports false for an anchor that is already there. Two sections with one anchor
        // would leave it open where a link to it leads.
        for (const HelpSection& section : page.sections)
            EXPECT_TRUE(anchors.insert(section.anchor).second)
                << name.toStdString() << ".md has two " << section.title.toStdString();
        for (const QString& link : Found(page.text, "\\]\\(([^)]+)\\)")) {
            const QUrl to(link);
            // What has a path that doesn't end in ".md" is taken for a file below the help folder.
            // An empty path, as in "#keys", is a link within the page itself.
            if (!to.path().endsWith(QStringLiteral(".md")) && !to.path().isEmpty()) {
                EXPECT_TRUE(folder.exists(link)) << name.toStdString() << ".md shows " << link.toStdString();
                pictures.insert(link);
                continue;
            }
            // "Drawing.md#tools" has the path "Drawing.md", which less its last 3 characters is
            // the page "Drawing"; the fragment "tools" must then be an anchor there.
            const auto target = pages.find(to.path().isEmpty() ? name : to.path().chopped(3));
            const auto has = [&](const HelpSection& section) { return section.anchor == to.fragment(); };
            // The order matters: the sections may be looked at only once the target is known to
            // exist.
            EXPECT_TRUE(target != pages.end() &&
                        (!to.hasFragment() || std::ranges::any_of(target->second.sections, has)))
                << name.toStdString() << ".md leads to " << link.toStdString();
        }
    }
    // The other direction: each file in the folder needs a link written just as "pictures/" and
    // its name.
    for (const QString& picture : QDir(folder.filePath(QStringLiteral("pictures"))).entryList(QDir::Files))
        EXPECT_TRUE(pictures.contains(QStringLiteral("pictures/") + picture))
            << "No page shows " << picture.toStdString();
}

}  // namespace
}  // namespace platform
