// The window that shows the pages of the help, beside their contents and an index.
#pragma once

#include <QLineEdit>
#include <QListWidget>
#include <QTextBrowser>
#include <QTreeWidget>

#include "platform/window/help_page.h"

namespace platform {

class HelpWindow : public QWidget {
public:
    // The program's own page comes first.
    HelpWindow(HelpPages pages, const QString& folder, const QString& ownPage);

    // At the section about the dialog; the beginning when there is none, or for 0.
    void Open(const QString& page, int dialog);

private:
    void MoveAside();
    QWidget* MakeContents(const QString& ownPage);
    QWidget* MakeIndex();
    QWidget* MakeText();

    QUrl Address(const QString& page, const QString& anchor) const;
    void Follow(const QVariant& address);
    void PageShown(const QUrl& address);
    void ListTerms(const HelpPage& page);
    void FilterIndex();
    void StayReadable();

    bool event(QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

    HelpPages m_pages;
    QString m_folder;
    QString m_shown;  // page
    QTextBrowser* m_text;
    QTreeWidget* m_contents;
    QLineEdit* m_sought;
    QListWidget* m_index;
};

}  // namespace platform
