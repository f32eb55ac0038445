// An editor of one of the log's tables: a record at a time, with a bar to go through them.
#pragma once

#include <QKeySequence>
#include <QLabel>
#include <QList>

#include "apps/runlog/record_form.h"
#include "platform/window/document.h"

namespace runlog {

// What the windows of an editor have in common. It has no file.
class CLxRTLDoc : public platform::Document {
public:
    explicit CLxRTLDoc(EditorKind kind) : kind(kind) { SetTitle(GetEditor(kind).title); }

    bool Open(const std::string& /*path*/) override { return false; }
    bool Save(const std::string& /*path*/) override { return true; }

    const EditorKind kind;
};

class CLxRTLRecordView : public QWidget, public platform::View {
public:
    // Both must live longer.
    CLxRTLRecordView(CLxRTLDoc& document, platform::Database& database, platform::Commands& commands);
    ~CLxRTLRecordView() override;

    // Writes what the person has changed. False when that doesn't do, which a message says. Who closes the window may
    // do without what can't be written, as the disk is full or has gone.
    enum class Saving { Told, Quiet, Closing };
    bool SaveRecord(Saving how = Saving::Told);

    void Activated();  // others may have changed what it shows

private:
    bool eventFilter(QObject* object, QEvent* event) override;
    void showEvent(QShowEvent* event) override;

    void HandleRecordCommands();
    void HandleEditCommands();
    QLayout* MakeNavBar(platform::Commands& commands);

    bool Open(bool quiet);
    std::string QuestionBefore(const CLxRTLSet::Changes& changes);  // are written; mostly none
    void GoTo(size_t position);
    void OnRecordAdd();
    bool MayDelete(std::string question, CLxRTLSet::Which records);
    void DeleteRecord();
    void DeleteAll();
    void Refresh();

    const LogEditor& m_editor;
    platform::Database& m_database;
    CLxRTLSet m_records;
    RecordForm* m_form;
    QLabel* m_position;
    QList<QKeySequence> m_recordKeys;
    bool m_isOpen = false;
    bool m_wasShown = false;
};

}  // namespace runlog
