/*
 * Holds what a document knows of itself and passes changes on, to its views and to the one
 * listener for titles. Views enter and leave the document's list in their constructor and
 * destructor, so a document must outlive them.
 */
#include "platform/window/document.h"

#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"

namespace platform {

std::optional<std::string> StateOfFile(const std::string& path, bool isHeld) {
    std::string bytes;
    FileInfo info;
    // Both calls return an error, so a true condition here means that reading failed.
    if (isHeld ? GetInfo(path, info) : ReadWhole(path, bytes)) return {};
    return isHeld ? std::to_string(info.size) + " " + std::to_string(info.writeTime) : std::move(bytes);
}

void Document::SetPath(std::string path) {
    m_path = std::move(path);
    SetTitle(TitleOf(m_path));
}

void Document::RememberFile() {
    const auto read = [path = m_path, isHeld = IsHeld()] { return StateOfFile(path, isHeld).value_or(""); };
    m_remembered = ReadInTime(m_path, read);
}

std::string Document::TitleOf(const std::string& path) const {
    return std::string(FileName(path));
}

void Document::SetTitle(std::string title) {
    m_title = std::move(title);
    m_titleChanged();
}

void Document::SetModified(bool modified) {
    if (std::exchange(m_isModified, modified) != modified) m_titleChanged();
}

void Document::UpdateAllViews(const View* sender, intptr_t hint) {
    // The loop runs over a copy of the list, so a view made during an Update can't invalidate it.
    for (View* view : std::vector(m_views)) {
        if (view != sender) view->Update(sender, hint);
    }
}

View::View(Document& document) : m_document(document) {
    document.m_views.push_back(this);
}

View::~View() {
    std::erase(m_document.m_views, this);
}

}  // namespace platform
