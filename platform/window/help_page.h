// A page of the help: a text file in Markdown. Its sections tell of dialogs by number, and of their controls by label:
//
//     ## Go to a frame <!-- 3019 -->
//
//     Shows another frame of the sequence.
//
//     - **Go To Frame #:** the number of the frame, from 1 on.
#pragma once

#include <QString>
#include <QStringList>
#include <map>
#include <vector>

namespace platform {

struct HelpSection {
    int level;  // 1 for the page as a whole
    QString title;
    QString anchor;                       // by which links name it: "go-to-a-frame"
    std::vector<int> dialogs;             // that it tells of
    QStringList terms;                    // printed in bold, for the index
    std::map<QString, QString> controls;  // what each is for, by its PlainLabel
};

struct HelpPage {
    QString text;  // without the numbers
    std::vector<HelpSection> sections;

    const HelpSection* About(int dialog) const;  // null when no section is
};

HelpPage ReadHelpPage(const QString& markdown);

using HelpPages = std::map<QString, HelpPage>;  // by name
HelpPages ReadHelpPages(const QString& folder);

// What a person calls a control: without mnemonic, signs and remarks around it, in small letters.
QString PlainLabel(QString label);

}  // namespace platform
