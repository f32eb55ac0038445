// Files that are edited, each in one or more windows inside the main window. A program derives its document and its
// view, and tells the DocumentWindow how they are made.
#pragma once

#include <QMdiArea>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/window/main_window.h"
#include "platform/window/recent_files.h"

namespace platform {

class View;

class Document : public CommandTarget {
public:
    // Both say themselves what went wrong, and return false.
    virtual bool Open(const std::string& path) = 0;
    virtual bool Save(const std::string& path) = 0;

    const std::string& Path() const { return m_path; }  // empty until it has a file
    void SetPath(std::string path);
    std::string Title() const;

    bool IsModified() const { return m_isModified; }
    void SetModified(bool modified = true);

    // Tells every view but the sender. What a hint means is up to the document and its views.
    void UpdateAllViews(const View* sender = nullptr, intptr_t hint = 0);
    const std::vector<View*>& Views() const { return m_views; }

private:
    friend class View;
    void TitleChanged();

    std::string m_path;
    bool m_isModified = false;
    std::vector<View*> m_views;
};

// The part of a view that is no widget: class PageView : public QAbstractScrollArea, public View.
class View : public CommandTarget {
public:
    explicit View(Document& document);
    ~View() override;
    View(const View&) = delete;
    View& operator=(const View&) = delete;

    Document& GetDocument() const { return m_document; }
    virtual void Update(const View* /*sender*/, intptr_t /*hint*/) {}

private:
    Document& m_document;
};

// Handles these commands; the program adds their texts and keys to its table.
enum DocumentCommand {
    kFileClose = 57602,
    kFileSave = 57603,
    kFileSaveAs = 57604,
    kFileExit = 57665,
    kCascade = 57650,
    kTileHorizontally = 57651,
    kTileVertically = 57652,
};

class DocumentWindow : public MainWindow {
public:
    struct Type {
        std::function<std::unique_ptr<Document>()> makeDocument;
        std::function<QWidget*(Document&)> makeView;
        int recentFiles = 4;
    };
    DocumentWindow(std::string_view title, Type type);
    ~DocumentWindow() override;

    // Brings a document to the front that is open already; null when it cannot be opened.
    Document* OpenDocument(const std::string& path);
    Document* NewDocument();
    bool SaveDocument(Document& document, bool underNewName = false);

    void AddView(Document& document, QWidget* view);  // another one, in a window of its own

    Document* ActiveDocument() const;
    View* ActiveView() const;
    std::vector<Document*> Documents() const;

protected:
    // Where to save a document that has no file yet, or another one; empty when the user gave up.
    virtual std::string AskPath(const Document& document);

    // Fills itself with the files opened last.
    QMenu* AddRecentFiles(QMenu& menu);

    bool MayClose() override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    class Frame;
    bool MayClose(Document& document);  // after offering to save it
    void Tile(Qt::Orientation direction);
    void Drop(Document& document);

    Type m_type;
    RecentFiles m_recentFiles;
    QMdiArea* m_area;
    std::vector<std::unique_ptr<Document>> m_documents;
};

}  // namespace platform
