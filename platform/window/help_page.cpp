/*
 * Reads Markdown files into pages whose sections can be found by dialog number and whose controls
 * can be found by label. ReadHelpPage cuts the text at its headings, makes a section of each, and
 * gives the text beneath it to ReadControls and ReadTerms. Labels go through PlainLabel both when
 * they are stored and when they are sought, so the two forms meet.
 */
#include "platform/window/help_page.h"

#include <QDir>
#include <QRegularExpression>
#include <algorithm>

namespace platform {
namespace {

using Match = QRegularExpressionMatch;

// Each space becomes a hyphen of its own: "Its size & form" loses the sign, keeps both spaces
// around it and gives "its-size--form".
QString AnchorOf(const QString& title) {
    static const QRegularExpression dropped(QStringLiteral("[^\\w -]"), QRegularExpression::UseUnicodePropertiesOption);
    return title.toLower().remove(dropped).replace(u' ', u'-');
}

HelpSection ReadHeading(const Match& heading) {
    HelpSection section{static_cast<int>(heading.capturedLength(1)), heading.captured(2), {}, {}, {}, {}};
    section.anchor = AnchorOf(section.title);
    for (const QString& number : heading.captured(3).split(u' ', Qt::SkipEmptyParts))
        section.dialogs.push_back(number.toInt());
    return section;
}

// One entry of a list may tell of several controls: "- **Rows, Columns:** the size of the sign."
void ReadControls(const QString& text, HelpSection& section) {
    // The colon has to stand inside the bold part. Further lines belong to the entry while they
    // are indented by two spaces, and simplified() joins them to one.
    static const QRegularExpression entry(QStringLiteral("^- \\*\\*([^*]+):\\*\\* (.+(?:\\n  .+)*)"),
                                          QRegularExpression::MultilineOption);
    static const QRegularExpression link(QStringLiteral("\\[([^]]+)\\]\\([^)]+\\)")), bold(QStringLiteral("\\*\\*"));
    for (const Match& found : entry.globalMatch(text)) {
        const QString sentence = found.captured(2).simplified().replace(link, QStringLiteral("\\1")).remove(bold);
        for (const QString& label : found.captured(1).split(QStringLiteral(", ")))
            section.controls[PlainLabel(label)] = sentence;
    }
}

void ReadTerms(const QString& text, HelpSection& section) {
    static const QRegularExpression bold(QStringLiteral("\\*\\*([^*]+?):?\\*\\*"));
    // The lazy match leaves a closing colon out of the term, so "**Name...:**" gives "Name...".
    // Mnemonics and dots stay.
    for (const Match& found : bold.globalMatch(text)) section.terms += found.captured(1).split(QStringLiteral(", "));
    section.terms.removeDuplicates();
}

}  // namespace

QString PlainLabel(QString label) {
    // "Co&lumns:" becomes "columns", and "Rows (mm)" becomes "rows". A label that begins with a
    // bracket keeps it, as the remark needs something before it.
    static const QRegularExpression beside(QStringLiteral("^[<\\s]+|[>:.\\s]+$|(?<=\\S)\\s*\\(.*"));
    return label.remove(u'&').remove(beside).toLower();
}

const HelpSection* HelpPage::About(int dialog) const {
    const auto isAbout = [dialog](const HelpSection& section) {
        return std::ranges::find(section.dialogs, dialog) != section.dialogs.end();
    };
    // The first section that names the dialog wins. The pointer leads into the page's own vector
    // and holds only while that is unchanged.
    const auto found = std::ranges::find_if(sections, isAbout);
    return found == sections.end() ? nullptr : &*found;
}

HelpPage ReadHelpPage(const QString& markdown) {
    static const QRegularExpression heading(QStringLiteral("^(#+) (.+?)(?: <!-- ([\\d ]+) -->)?$"),
                                            QRegularExpression::MultilineOption);
    HelpPage page;
    qsizetype end = 0;  // of what was read
    const auto readUpTo = [&](qsizetype next) {
        const QString text = markdown.mid(end, next - end);
        // Text before the first heading has no section to go to; it is only shown.
        if (!page.sections.empty()) ReadControls(text, page.sections.back()), ReadTerms(text, page.sections.back());
        page.text += text;
        end = next;
    };
    for (const Match& found : heading.globalMatch(markdown)) {
        readUpTo(found.capturedStart());
        page.sections.push_back(ReadHeading(found));
        // Writes the heading again without its numbers. The text so keeps one heading for each
        // section, in the same order, as SetAnchors needs.
        page.text += found.captured(1) + u' ' + found.captured(2);
        end = found.capturedEnd();
    }
    readUpTo(markdown.size());
    return page;
}

HelpPages ReadHelpPages(const QString& folder) {
    HelpPages pages;
    for (const QFileInfo& info : QDir(folder).entryInfoList({QStringLiteral("*.md")})) {
        QFile file(info.filePath());
        // A file that can't be opened is left out, as if there were no such page.
        if (file.open(QIODevice::ReadOnly))
            pages[info.completeBaseName()] = ReadHelpPage(QString::fromUtf8(file.readAll()));
    }
    return pages;
}

}  // namespace platform
