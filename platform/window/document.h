// A file that is edited, and what shows it. A program derives both and tells its DocumentWindow how they are made.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/window/commands.h"

namespace platform {

class View;

// What tells whether somebody else has saved a file since: all that it holds, or of one that is held, and may be large,
// its size and when it was written. Nothing when it can't be read.
std::optional<std::string> StateOfFile(const std::string& path, bool isHeld);

class Document : public CommandTarget {
public:
    // They say themselves what went wrong, and return false.
    virtual bool Open(const std::string& path) = 0;
    virtual bool Save(const std::string& path) = 0;
    // Begins a file that isn't there yet and that the person wants to have. Most programs name files when they save.
    virtual bool Create(const std::string& path) { return Open(path); }

    const std::string& Path() const { return m_path; }  // empty until it has a file
    void SetPath(std::string path);
    bool IsNew() const { return m_isNew; }  // it has a name, but no file of its own until it is saved
    void SetNew(bool isNew) { m_isNew = isNew; }
    // It keeps others from saving the file while it is open here. Some shares have no locks, though, and a stick may
    // have been elsewhere.
    virtual bool IsHeld() const { return false; }
    void RememberFile();                                                              // as it is now
    bool Remembers(const std::string& state) const { return state == m_remembered; }  // of then, see StateOfFile
    virtual std::string TitleOf(const std::string& path) const;  // which SetPath gives it: the file's name
    const std::string& Title() const { return m_title; }
    void SetTitle(std::string title);

    bool IsModified() const { return m_isModified; }
    void SetModified(bool modified = true);

    // Tells every view but the sender. What a hint means is up to the document and its views.
    void UpdateAllViews(const View* sender = nullptr, intptr_t hint = 0);
    const std::vector<View*>& Views() const { return m_views; }

    void OnTitle(std::function<void()> changed) { m_titleChanged = std::move(changed); }  // or whether it is modified

private:
    friend class View;

    std::string m_path;
    std::string m_remembered;  // the state of the file
    std::string m_title = "Untitled";
    bool m_isModified = false;
    bool m_isNew = false;
    std::vector<View*> m_views;
    std::function<void()> m_titleChanged = [] {};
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

}  // namespace platform
