// The mirrors of a file as a tree, in which they are changed in place.
#pragma once

#include <QTreeWidget>
#include <optional>
#include <string>

#include "apps/mirror/mirror_doc.h"

namespace mirror {

// What the tree leaves to its window.
class TreeHost {
public:
    virtual void Changed() = 0;
    virtual void ReflectMirror(size_t slot) = 0;
    virtual void EditProperties(const std::string& name) = 0;
    virtual bool IsRunning() const = 0;

protected:
    ~TreeHost() = default;
};

class CLxMirrorTreeView : public QTreeWidget {
public:
    CLxMirrorTreeView(CLxMirrorDoc& document, TreeHost& host);

    void FillTree();

private:
    void AddMirror(const CLxMirrorDef& mirror);
    CLxMirrorDef* MirrorOf(const QTreeWidgetItem* item) const;
    void Change(const QTreeWidgetItem& item);
    void ChangedMirror();
    void Copy(const CLxMirrorDef& mirror);
    void Paste();
    void Delete(const std::string& name);
    void contextMenuEvent(QContextMenuEvent* event) override;

    CLxMirrorDoc& m_document;
    TreeHost& m_host;
    std::optional<CLxMirrorDef> m_copied;
    bool m_isFilling = false;
};

}  // namespace mirror
