// Main windows of programs that edit files. They have the standard commands for files, and ask before changes are lost.
// They also handle kPrintSetup, for programs that add it.
#pragma once

#include <QMdiArea>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/window/document.h"
#include "platform/window/main_window.h"
#include "platform/window/prompts.h"
#include "platform/window/recent_files.h"

namespace platform {

struct DocumentType {
    std::function<std::unique_ptr<Document>()> makeDocument;
    std::function<QWidget*(Document&)> makeView;  // a View, or a widget that holds some
    FileQuestion::Filter files = {};              // {"Schedules", "*.sdx"}, where the person chooses one
    int recentFiles = 4;
};

class DocumentWindow : public MainWindow {
public:
    DocumentWindow(std::string_view title, DocumentType type);

    // Brings a document to the front that is open already, unless somebody else has saved the file since; null when it
    // cannot be opened.
    Document* OpenDocument(const std::string& path);
    // The same for a path where the person wants a new file if there is none. Nobody else makes what isn't there: its
    // disk may only be away.
    Document* OpenOrCreate(const std::string& path);
    Document* NewDocument();

    // For the files that the program was started with. False when one does not open.
    bool OpenGivenFiles();

    // Asks for a name when there is none yet, or when its file may not be written.
    bool SaveDocument(Document& document, bool underNewName = false);

    std::vector<Document*> Documents() const;
    virtual Document* ActiveDocument() const = 0;
    View* ActiveView() const;

protected:
    // Nothing when the user gave up. Where there is no such file, the user has said that a new one is wanted.
    virtual std::vector<std::string> AskFilesToOpen();
    virtual std::string AskPath(const Document& document);  // where to save it

    // Offers to save what was changed.
    bool MayClose() override;
    bool MayClose(Document& document);
    bool HasChanges() const override;

    virtual bool MakeRoom() { return true; }  // for one more document; false when the user keeps the present one
    virtual void BeforePlace() {}             // the next document was opened; the present one is still there
    virtual void Place(Document& document, QWidget* view) = 0;
    virtual QWidget* ActiveWidget() const = 0;  // the one placed that is in use; null without a document
    virtual void BringToFront(Document& /*document*/) {}
    virtual void Remove(const Document& /*document*/) {}  // before another takes its place
    virtual void ShowTitles();
    void Drop(const Document& document);

    void changeEvent(QEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

    const DocumentType& Type() const { return m_type; }

private:
    Document* OpenDocument(const std::string& path, bool mayBeNew);
    Document* Add(std::unique_ptr<Document> document);

    std::string m_title;
    DocumentType m_type;
    RecentFiles m_recentFiles;
    std::vector<std::unique_ptr<Document>> m_documents;
    bool m_isAsking = false;  // whether to save changes
};

// One file at a time, which fills the window.
class SingleDocumentWindow : public DocumentWindow {
public:
    using DocumentWindow::DocumentWindow;
    ~SingleDocumentWindow() override;

    Document* ActiveDocument() const override;

protected:
    bool MakeRoom() override { return MayClose(); }
    void Place(Document& document, QWidget* view) override;
    QWidget* ActiveWidget() const override { return centralWidget(); }
};

// Several files, each in one or more windows inside the main window. Also handles kFileSaveAll and kNewWindow, for
// programs that add them.
class MultiDocumentWindow : public DocumentWindow {
public:
    MultiDocumentWindow(std::string_view title, DocumentType type);
    ~MultiDocumentWindow() override;

    // Another window of the document. The document closes with the last of them that is no side window; those go along.
    enum class Role { Main, Side };
    void AddView(Document& document, QWidget* view, Role role = Role::Main);

    bool SaveAll();  // false when one was not saved

    // The menu "&Window" also lists the windows.
    QMenu* AddMenu(std::string_view title, std::initializer_list<int> commands = {});

    Document* ActiveDocument() const override;

protected:
    // For the destructor of a window whose views ask it for something.
    void DeleteViews();

    void Place(Document& document, QWidget* view) override { AddView(document, view); }
    QWidget* ActiveWidget() const override;
    void BringToFront(Document& document) override;
    void Remove(const Document& document) override;
    void ShowTitles() override;

private:
    class Frame;
    Frame* ActiveFrame() const;
    Frame* FrameOf(const Document& document) const;
    std::vector<Frame*> Frames() const;  // in the order in which they were opened
    bool MayClose(Frame& frame);
    void ListWindows(QMenu& menu);
    void Cascade();
    void Tile(Qt::Orientation direction);
    void ArrangeIcons();

    QMdiArea* m_area;
};

}  // namespace platform
